// plunge: a ball mill of 6 straight down: half a sphere at most, on all models
#include "tests/api/MillingHost.h"
#include <cmath>
#include <cstdio>
using H = MillingHost;
// A ball mill of diameter 6 plunges to five depths on three models and two nail sizes, and the
// reported engagement is printed beside the exact one.
int main()
{
    for (auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (float nails : {0.4f, 0.1f}) for (float depth : {1.f, 2.f, 3.f, 4.f, 8.f})
        {
            H h({0, 0, 0}, {12, 12, 12}, nails, model); auto& e = *h.engine;
            e.SetTool(h.MakeBallMill(6), 0); e.EnableEngagementTracking(true); e.Cut(h.At(6.1f, 6.1f, 20), h.At(6.1f, 6.1f, 12 - depth));
            std::vector<float> a, w, d; e.GetEngagementAreas(a); e.GetEngagementWidths(w); e.GetEngagementDepths(d);
            // The exact area is that of a spherical cap, 2 * pi * 3 * z, and the width is its
            // chord. Depth 1 gives 18.85 and 4.47. From depth 3 on the half sphere is full, so z
            // stops there and the width stays 6.
            const float z = std::min(depth, 3.f); std::printf("model %d nails %g depth %g: area %.1f%% width %g (%g) depth %g\n", model, nails, depth, 100 * a.back() / (2 * 3.14159f * 3 * z), w.back(), 2 * std::sqrt(9 - (3 - z) * (3 - z)), d.back());
        }
}
