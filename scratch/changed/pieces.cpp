// What the search for loose pieces costs around a cut of a ball mill: see README.md.
#include "qdVerifierCore/src/chunks/BlockConnections.h"
#include "qdVerifierCore/src/chunks/FindOnlyChunk.h"
#include "qdVerifierCore/src/chunks/MaterialPieces.h"
#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"
#include "qdVerifierCore/src/chunks/qdvMaterialBoard.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include <chrono>
#include <cstdio>
#include <cmath>
using namespace Verifier;
// Shapes a block as if rows had been milled over its top, then times single steps of the search
// for pieces on it, each with three sizes of box. Any argument turns Set3Ortho off; setting FLAT
// replaces the rows by a plane at 30.
int main(int argc, char** argv)
{
    const bool level = argc < 2;
    qdvExtFieldWorkpiece stock;
    stock.Set3Ortho(level);
    stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {100, 100, 40}), 0, {}, 0.5f, {});
    // Rows of a ball mill of 6, 1.7 apart
    const bool flat = std::getenv("FLAT");
    // Height of the surface at y, measured from the nearest row: at y = 1.7 it is 30, and halfway
    // to the next row, with d = 0.85, about 30.12.
    const auto low = [flat](float y) { if (flat) return 30.f; const float d = y - 1.7f * std::round(y / 1.7f); return 30 + 3 - std::sqrt(9 - d * d); };
    // The nails are written directly instead of cutting. All directions have to describe the same
    // surface, so each one gets it from the same rows in its own way.
    for (qdvListSurface& board : stock.GetSurfaces())
        for (int j = 0; j < board.GetSecondAxis().count; ++j)
            for (int i = 0; i < board.GetFirstAxis().count; ++i)
            {
                qdvNail& nail = board.GetNailForChange(board.GetIndex(i, j));
                const auto p = board.ToStock(i, j, 0);
                // Upright nails just end lower.
                if (board.GetDirection() == 2) { if (!nail.empty()) { nail.back().height = low(p.y); nail.back().data.normal = {0, 0, 1}; } }
                else if (board.GetDirection() == 0) { if (!nail.empty() && p.z > low(p.y)) NailOps::SubtractDefault(nail, -1, 1000); }
                else
                    for (int k = -1; k < 62; ++k)
                    {
                        const float c = 1.7f * k, h = p.z - 33;
                        // The ball reaches no lower than 30; going on from here would take the
                        // root of a negative number.
                        if (p.z <= 30) continue;
                        if (flat) { NailOps::SubtractDefault(nail, -1, 1000); continue; }
                        // Half the width of the ball at this height, and the full radius from its
                        // centre at 33 upwards. At z = 30.1 it is 0.77, which leaves a thin ridge
                        // between rows 1.7 apart; at z = 31 it is 2.24, so neighbours overlap and
                        // nothing remains.
                        const float w = h >= 0 ? 3 : std::sqrt(9 - h * h);
                        NailOps::SubtractDefault(nail, c - w, c + w);
                    }
            }
    // Nails were changed behind the back of the stock, so whatever was derived from them has to be
    // dropped before the first Update.
    stock.InvalidateEverything();
    qdvChunkDetection detection;
    detection.Update(stock, qdvChunkDetection::Numbering::KeepIds);
    std::printf("%zu chunks\n", detection.GetChunks().size());
    // Prints the shortest of 200 runs, which is the least disturbed one, and the result of the
    // last, to see that variants still find the same.
    const auto time = [](const char* name, const auto& f)
    {
        double best = 1e9;
        int r = 0;
        for (int k = 0; k < 200; ++k)
        {
            const auto t = std::chrono::steady_clock::now();
            r = f();
            best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - t).count());
        }
        std::printf("%-40s %8.1f us  (%d)\n", name, 1e6 * best, r);
    };
    for (float size : {2.f, 4.f, 8.f})
    {
        // A box one unit high, just above the lowest points of the surface.
        const geom::TAlignedBox3<float> box{{50, 50, 30}, {50 + size, 50 + size, 31}};
        std::printf("box %g\n", size);
        time("FindOnlyChunk", [&] { return FindOnlyChunk(stock, box); });



        time("ReadMaterial", [&] { return (int)ReadMaterial(stock, box.Grown(1)).size(); });
        if (level) time("BlockConnections", [&] { BlockConnections c(stock, {90, 90, 45}); return (int)c.Find(2, {10, 10, 0}, 0, 30); });
        MaterialBlocks blocks(stock);
        time("FindBlockMaterial", [&] { return (int)FindBlockMaterial(stock, blocks, {3, 3, level ? 1 : 0}).pieceCount; });
        // The marking is part of each run, here and for Update, so that every run has a change to
        // deal with.
        time("NoteChanges", [&] { stock.MarkChangedInBox(box); return (int)MaterialPieces::Of(stock).NoteChanges(stock).IsValid(); });
        time("Update", [&] { stock.MarkChangedInBox(box); detection.Update(stock, qdvChunkDetection::Numbering::KeepIds); return (int)detection.GetChunks().size(); });
    }
}
