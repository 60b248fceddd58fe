// engage: what shallow and narrow passes of an end mill and a ball mill tell against their exact area, width and depth; prints what is off
#include "tests/api/MillingHost.h"
#include <cmath>
#include <cstdio>
#include <numbers>
using H = MillingHost; constexpr float kPi = std::numbers::pi_v<float>;
int main(int n, char**)
{
    for (auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (float off : {0.f, 0.13f})
            for (int kind : {0, 1, 2})          // slot, side pass of 25%, second pass beside the first one
                for (float depth : {0.001f, 0.01f, 0.05f, 0.3f, 0.5f, 1.f, 1.01f, 1.9f, 2.f, 2.1f, 3.f, 5.f})
                {
                    const float r = 5, nails = 0.5f;
                    H h({0, 0, 0}, {40, 30, 20}, nails, model); auto& e = *h.engine;
                    e.SetTool(h.MakeEndMill(2 * r, 30), 0); e.EnableEngagementTracking(true);
                    const float z = 20 - depth; float width = 2 * r, angle = kPi;
                    if (kind == 0) e.Cut(h.At(-10, 15 + off, z), h.At(20, 15 + off, z));
                    else if (kind == 1) { width = 2.5f + off; angle = std::acos(1 - width / r); e.Cut(h.At(-10, width - r, z), h.At(20, width - r, z)); }
                    else { e.Cut(h.At(-10, 10 + off, z), h.At(50, 10 + off, z)); width = 2; angle = std::acos(1 - width / r); e.Cut(h.At(-10, 12 + off, z), h.At(20, 12 + off, z)); }
                    std::vector<float> a, w, d; e.GetEngagementAreas(a); e.GetEngagementWidths(w); e.GetEngagementDepths(d);
                    const float share = a.back() / (angle * r * depth);
                    if (n > 1 || std::abs(share - 1) > 0.3f || std::abs(w.back() - width) > 2 * nails || std::abs(d.back() - depth) > 0.1f * nails)
                        std::printf("model %d off %g kind %d depth %5g: area %.3f of it, width %g (%g), depth %g\n", model, off, kind, depth, share, w.back(), width, d.back());
                }
}
