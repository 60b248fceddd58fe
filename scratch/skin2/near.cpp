// near NUMBER X Y Z RADIUS: ends of nails and corners of the mesh near a place, each with its distance from the true surface
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "tests/meshes/MeshTesting.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
using P = cadcam::qdTPoint3d<float>;
// Replays one generated program, then prints what lies around a place in two forms: the ends of
// nails in the extended stock, and the corners of the mesh made from it. Both are given relative
// to the program's origin, so the lists can be set side by side. The second list also measures
// each corner against the program's own idea of where material is.
int main(int argc, char** argv)
{
    const Program program = DrawProgram(strtoul(argv[1], nullptr, 10));
    const P c(atof(argv[2]), atof(argv[3]), atof(argv[4])); const float r = atof(argv[5]);
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); if (program.pause == Pause::Zoom) e.DecreaseZoom(); e.MarkChunks();
    // Any stock without the extended form ends the run here with code 1.
    const auto* stock = e.GetActiveWorkpiece().FindExtended(); if (!stock) return 1;
    const float h = stock->GetPrecision(); std::printf("precision %g, origin %g %g %g\n", h, program.origin.x, program.origin.y, program.origin.z);
    const P o(program.origin);
    for (const auto& board : stock->GetSurfaces())
    {
        const int axis = board.GetDirection();
        std::printf("board axis %d spacing %g %g\n", axis, board.GetFirstAxis().spacing, board.GetSecondAxis().spacing);
        for (int j = 0; j < board.GetSecondAxis().count; ++j) for (int i = 0; i < board.GetFirstAxis().count; ++i)
        {
            int k = 0;
            for (const auto& [height, data] : board.FindNail(i, j))
            {
                const char* t = k++ % 2 ? "exit " : "entry";
                const P p = board.ToStock(i, j, height) - o, q = util::FromNewZ(axis, data.normal);
                // The part along the nail is dropped, so a nail passing within r is listed over
                // its whole length, however far its ends are from c.
                P d = p - c; d[axis] = 0;
                if (Length(d) < r) std::printf("  nail %d %d %s (%.4f %.4f %.4f) normal %.3f %.3f %.3f move %d part %d\n", i, j, t, p.x, p.y, p.z, q.x, q.y, q.z, data.HasMove() ? (int)data.GetMove() : -1, data.HasMove() ? (int)data.GetPart() : -1);
            }
        }
    }
    const auto mesh = e.GetMesh(nullptr, 0, false);
    for (const auto& point : mesh->GetPoints())
    {
        const P p = P(point) - o;
        // Here all three axes count, unlike for the nails above.
        if (Length(p - c) > r) continue;
        // The margin grows by 0.01 until FindMaterial no longer answers: a corner 0.034 off is
        // shown as 0.04. About 5 means that the search gave up.
        double off = 0; while (off < 5 && program.FindMaterial(cadcam::qdTPoint3d<double>(p), off)) off += 0.01;
        std::printf("  corner (%.4f %.4f %.4f) stray %.2f\n", p.x, p.y, p.z, off);
    }
}
