// areas of contact of a leaning end mill that goes square to its axis, in short steps, near the origin and far from it
#include "tests/api/MillingHost.h"
#include <cstdio>
#include <cmath>
using Q = MATH::Quaternion<float>;
int main()
{
    for (int model : {1, 3}) for (float o : {0.f, 1000.f}) for (float step : {5.f, 0.5f, 0.1f, 0.03f})
    {
        MillingHost host({o, o, o}, {o + 40, o + 30, o + 20}, 0.25f, VerifierUtil::WorkpieceRepresentations(model));
        host.engine->SetTool(host.MakeEndMill(10, 15), 0); host.engine->EnableEngagementTracking(true);
        auto at = [&](float t) { return MATH::Frame<float>{{float(o - 5 + t * std::cos(0.35)), o + 15.1f, float(o + 14 + 5 - t * std::sin(0.35))}, Q::FromAxisAngle(0.35f * 57.29578f, {0, 1, 0})}; };
        host.engine->Cut(at(0), at(20)); float low = 1e9, high = 0, t = 20;
        for (int i = 0; i < 12; ++i, t += step) { std::vector<float> a; host.engine->Cut(at(t), at(t + step)); host.engine->GetEngagementAreas(a); low = std::min(low, a[0]); high = std::max(high, a[0]); if (t > 24) break; }
        std::printf("model %d at %g steps %g: %.1f to %.1f\n", model, o, step, low, high);
    }
}
