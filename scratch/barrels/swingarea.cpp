// areas of contact of an end mill in a slot that turns its axis a bit
#include "tests/api/MillingHost.h"
#include <cstdio>
#include <cmath>
using Q = MATH::Quaternion<float>;
int main()
{
    for (int model : {1, 3}) for (int steps : {1, 8}) for (float tilt : {0.f, 0.001f, 0.1f, 1.f, 5.f}) for (int about = 0; about < 3; ++about)
    {
        MillingHost host({0, 0, 0}, {40, 30, 20}, 0.25f, VerifierUtil::WorkpieceRepresentations(model));
        host.engine->SetTool(host.MakeEndMill(10, 15), 0); host.engine->EnableEngagementTracking(true);
        auto at = [&](float t) { return MATH::Frame<float>{{-10 + 30 * t, 15.1f, 14}, Q::FromAxisAngle(tilt * t, about == 0 ? VerifierUtil::TargetData().mesh ? MillingHost::Point{} : MillingHost::Point{1, 0, 0} : about == 1 ? MillingHost::Point{0, 1, 0} : MillingHost::Point{0, 0, 1})}; };
        // Each cut starts where the one before ended, and the turn grows with t, so 1 and 8 steps
        // describe the same travel: 8 steps are pieces of 3.75 mm.
        std::vector<float> areas; for (int i = 0; i < steps; ++i) host.engine->Cut(at(float(i) / steps), at(float(i + 1) / steps));
        host.engine->GetEngagementAreas(areas);
        // The number in brackets is the wall of a full slot without tilt: half the circumference
        // of the D10 mill times the depth of 20 - 14 = 6 mm, about 94.2.
        std::printf("model %d steps %d tilt %g about %c: %.1f (%.1f)\n", model, steps, tilt, "xyz"[about], areas[0], 3.14159 * 5 * 6);
    }
}
