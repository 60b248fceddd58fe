/*
 * Prints the outlines in which eleven planes close to each other cut the stock of a program, then
 * the triangles of its mesh that reach the middle plane, to compare both at one level. It takes
 * the number of the program, an axis from 0 to 2 and a level.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "meshes/qdTMesh.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    const Program program = DrawProgram(strtoul(argv[1], nullptr, 10));
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    // The level is given from the program's origin, while planes and mesh count from the stock's
    // zero.
    const int axis = atoi(argv[2]); const float level = atof(argv[3]) + program.origin[axis];
    cadcam::qdTPoint3d<float> n; n[axis] = 1;
    // Planes lie 0.01 apart, from 0.05 below the level to 0.05 above: for 3 they go from 2.95 to
    // 3.05. This shows whether an outline changes suddenly near the level.
    for (int i = -5; i <= 5; ++i) { auto s = e.GetIntersectionPlanesStock(n, {level + 0.01f * i}); std::printf("%g: %zu outlines\n", level + 0.01f * i, s->front().size()); for (auto& node : s->front()) for (auto& p : node.polyLine.GetPoints()) std::printf("  (%g %g %g)", p.x, p.y, p.z); std::puts(""); }
    auto mesh = e.GetMesh(nullptr, 0, false);
    // A triangle counts if the level lies between its lowest and highest corner along the axis,
    // both included, so those that only touch the plane or lie in it are printed too.
    for (std::size_t i = 0; i < mesh->GetTrianglesCount(); ++i) { float lo = 1e9, hi = -1e9; for (int k = 0; k < 3; ++k) { auto p = mesh->GetTriangleVertex(i, k); lo = std::min(lo, p[axis]); hi = std::max(hi, p[axis]); } if (lo <= level && hi >= level) { for (int k = 0; k < 3; ++k) { auto p = mesh->GetTriangleVertex(i, k); std::printf(" (%g %g %g)", p.x, p.y, p.z); } std::puts(""); } }
}
