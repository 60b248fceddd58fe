// nails NUMBER X Y Z X Y Z: ends of nails in a box, with their chunks (places count from the origin)
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
// Replays one generated program and lists the pieces of material on its nails that touch a box,
// with the chunk id at both ends of each. Chunks are marked before the nails are read, as the
// printed ids are about that marking. Box and printed places both count from the program's origin.
int main(int argc, char** argv)
{
    const unsigned n = std::strtoul(argv[1], 0, 10); Program p = DrawProgram(n); qdvRecordedEngine e; p.Simulate(e, L"4");
    e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); if (p.pause == Pause::Zoom) e.DecreaseZoom(); 
    std::printf("%s\n", p.GetText().c_str());
    e.MarkChunks(); std::vector<int> ids; e.GetChunks(ids); std::printf("%zu chunks\n", ids.size());
    Vector lo, hi; for (int i = 0; i < 3; ++i) lo[i] = std::atof(argv[2 + i]), hi[i] = std::atof(argv[5 + i]);
    for (const qdvBoard* b : e.GetActiveWorkpiece().GetBoards())
        for (int j = 0; j < b->GetSecondAxis().count; ++j) for (int i = 0; i < b->GetFirstAxis().count; ++i)
        {
            qdvBoard::Room room; const auto nail = b->ReadNail(b->GetIndex(i, j), room);
            // Ends come in pairs, where material begins and where it stops, hence the step of two.
            // An empty nail gives no pass.
            for (std::size_t k = 0; k + 1 < nail.size(); k += 2)
            {
                const Vector a = Vector(b->ToStock(i, j, nail[k].height)) - p.origin, c = Vector(b->ToStock(i, j, nail[k + 1].height)) - p.origin;
                // Overlap, not containment: a box from 2 to 5 lists a piece from 4 to 9. Touching
                // counts, and each low corner must not exceed its high one.
                bool in = true; for (int x = 0; x < 3; ++x) in &= c[x] >= lo[x] && a[x] <= hi[x];
                if (in) std::printf("%d: %s to %s chunk %d %d\n", int(b->GetDirection()), Print(a).c_str(), Print(c).c_str(), nail[k].data.chunkId, nail[k + 1].data.chunkId);
            }
        }
}
