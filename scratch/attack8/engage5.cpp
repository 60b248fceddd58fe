// engage5: the same with tools that lean, three boards; area against that of ten times finer nails
#include "tests/api/MillingHost.h"
#include <cmath>
#include <cstdio>
using H = MillingHost; using Q = MATH::Quaternion<float>; using P = H::Point;
// Each case is one straight cut by a leaning end or ball mill into a block of 12, made with nails
// of 0.4 and again with 0.1. Run returns the last area, width and depth the engine reports, and
// main prints the coarse values beside the fine ones, which serve as the reference.
struct T { float a, w, d; };
T Run(int kind, float angle, float depth, int way, float nails)
{
    H h({0, 0, 0}, {12, 12, 12}, nails, VerifierUtil::QDV_FM_DEXELBLOCK); auto& e = *h.engine;
    e.SetTool(kind ? h.MakeBallMill(6) : h.MakeEndMill(6, 30), 0); e.EnableEngagementTracking(true);
    const Q q = Q::FromAxisAngle(angle, {0, 1, 0}); const P axis = q.Rotate({0, 0, 1}), side = q.Rotate({1, 0, 0});
    // Above 60 degrees the tool enters through the side at x = 12, otherwise through the top. The
    // tip ends depth below that point along the axis: at 90 degrees and depth 4 it stops at x = 8.
    const P top = angle > 60 ? P{12, 6.1f, 6.1f} : P{6.1f, 6.1f, 12}; const P tip = top - axis * depth;
    // Way 0 comes in along y, way 1 plunges along the axis, way 2 moves sideways in the plane of
    // the lean.
    const P from = way == 0 ? tip - P{0, 14, 0} : way == 1 ? tip + axis * 10.f : tip - side * 14.f;
    e.Cut({from, q}, {tip, q});
    std::vector<float> a, w, d; e.GetEngagementAreas(a); e.GetEngagementWidths(w); e.GetEngagementDepths(d); return {a.back(), w.back(), d.back()};
}
int main()
{
    for (int kind : {0, 1}) for (float angle : {0.f, 10.f, 30.f, 45.f, 60.f, 80.f, 90.f}) for (int way : {0, 1, 2}) for (float depth : {0.4f, 1.7f, 4.f})
    {
        const T t = Run(kind, angle, depth, way, 0.4f), f = Run(kind, angle, depth, way, 0.1f);
        std::printf("%s %g deg, way %d, depth %g: area %.2f (%.2f) %.0f%%  width %.2f (%.2f)  depth %.2f (%.2f)\n", kind ? "ball" : "end", angle, way, depth, t.a, f.a, 100 * t.a / f.a, t.w, f.w, t.d, f.d);
    }
}
