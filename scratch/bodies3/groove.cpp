// groove: where the surface of two grooves cuts itself, as made and simplified
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include <cstdio>
using namespace Verifier;
// Mills two crossing grooves into a small block and lists the places where the surface cuts
// itself. The same stock is looked at as made, simplified with a tolerance of 0.05, and as the
// engine's mesh. For each pair from FindCuts it prints the corners of both triangles and the depth
// of the cut.
int main()
{
    using Point = MillingHost::Point;
    qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e.SetPrecision(1);
    e.SetStockCube({0,0,0}, {20,20,10}, {0,0,0}, {20,20,10});
    e.SetTool(MillingHost::MakeBallMill(7), 0);
    e.Cut({Point{16.5f, 1, 3}, {}}, {Point{12, 10.5f, 5}, {}});
    e.SetTool(MillingHost::MakeBallMill(4.5), 0);
    // At y 10.5 this path is at x 12.19 and z 5.44, right beside the first path's end at (12,
    // 10.5, 5), so the grooves run into each other there.
    e.Cut({Point{16.5f, 15, 4.5f}, {}}, {Point{5, 3, 7}, {}});
    // A negative tolerance isn't passed on: it selects the engine's mesh instead of a
    // StockSurface.
    for (float tol : {0.0f, 0.05f, -1.0f})
    {
    const Dual::Surface s = tol < 0 ? Dual::ToSurface(*e.GetMesh(nullptr, 0, false)) : std::move(Dual::StockSurface(*e.GetActiveWorkpiece().FindExtended(), {.tolerance = tol}).Get());
    std::printf("tolerance %g\n", tol);
    // With NEAR set, triangles whose corners all lie within 1.3 of this point are listed. Facing
    // compares the winding with the stored normal: positive when they agree, negative when they
    // are opposed, and 9 for a triangle without area, where the division would fail.
    if (getenv("NEAR") && tol >= 0) for (auto& t : s.triangles) { bool in = true; for (auto c : t.corners) in = in && Length(s.vertices[c] - Dual::Vector{16.4, 14.7, 4.5}) < 1.3; if (!in) continue; const auto cr = Cross(s.vertices[t.corners[1]]-s.vertices[t.corners[0]], s.vertices[t.corners[2]]-s.vertices[t.corners[0]]); std::printf("%5u %5u %5u  area %.4f facing %.2f n (%.2f %.2f %.2f) ", t.corners[0], t.corners[1], t.corners[2], Length(cr)/2, Length(cr) > 0 ? Dot(cr, t.normal)/Length(cr) : 9, t.normal.x, t.normal.y, t.normal.z); for (auto c : t.corners) { auto p = s.vertices[c]; std::printf("(%.3f %.3f %.3f) ", p.x, p.y, p.z); } std::printf("\n"); }
    for (auto& [a, b] : Dual::FindCuts(s))
    {
        for (auto& t : {a, b}) { for (auto c : t) { auto p = s.vertices[c]; std::printf("(%.4f %.4f %.4f) ", p.x, p.y, p.z); } std::printf("\n"); }
        auto t = [&](const auto& c) { return std::array{cadcam::DoublePoint(s.vertices[c[0]]), cadcam::DoublePoint(s.vertices[c[1]]), cadcam::DoublePoint(s.vertices[c[2]])}; };
        std::printf("   depth %.4f\n", cadcam::GetDepthOfCut(t(a), t(b)));
    }
    }
}
