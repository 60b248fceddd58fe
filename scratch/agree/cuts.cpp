// cuts FIRST COUNT: how many pairs of triangles cut each other, by depth, and how far corners stray, on three boards
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "meshes/TriangleTree.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs; using namespace Verifier::Dual;
using D = cadcam::qdTPoint3d<double>;
int main(int argc, char** argv)
{
    const unsigned first = strtoul(argv[1], nullptr, 10), count = strtoul(argv[2], nullptr, 10);
    long n[5]{}; long tri = 0; const double steps[] = {0, 0.005, 0.015, 0.03, 0.05};
    for (unsigned k = first; k < first + count; ++k)
    {
        Program program = DrawProgram(k);
        if (program.model != VerifierUtil::QDV_FM_DEXELBLOCK || program.moves.empty()) continue;
        qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        if (program.pause == Pause::Zoom) e.DecreaseZoom();
        e.MarkChunks();
        // The precision belongs to the workpiece that is active at this moment, so it is read
        // after the zoom has been undone. Depths are divided by it, which lets the limits in steps
        // serve coarse and fine programs alike.
        const double p = e.GetActiveWorkpiece().GetPrecision();
        const auto mesh = e.GetMesh(nullptr, 0, false);
        const auto& points = mesh->GetPoints(); tri += mesh->GetTrianglesCount();
        // The corners are indices into points, which refers into mesh, so mesh has to outlive this
        // lambda.
        const auto get = [&](const Corners& c) { return std::array<D, 3>{D(points[c[0]]), D(points[c[1]]), D(points[c[2]])}; };
        // A cut counts for each limit it exceeds, so the counts never rise from left to right.
        // With p = 0.5 a cut 0.01 deep gives d = 0.02, which adds one to n[0], n[1] and n[2] only.
        // A depth of exactly 0 is counted nowhere.
        for (auto& [a, b] : FindCuts(ToSurface(*mesh))) { const double d = cadcam::GetDepthOfCut(get(a), get(b)) / p; for (int i = 0; i < 5; ++i) n[i] += d > steps[i]; }
    }
    std::printf("%ld triangles, cuts deeper than 0, .005, .015, .03, .05: %ld %ld %ld %ld %ld\n", tri, n[0], n[1], n[2], n[3], n[4]);
}
