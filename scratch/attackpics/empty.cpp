// A bar that is turned or drilled away: what volume is told, what the picture shows.
#include "tests/api/MillingHost.h"
#include <cstdio>
int main()
{
    for (float nails : {0.25f, 0.5f, 1.f})
        for (float r : {0.5f, 1.f, 4.f})
        {
            MillingHost h({0, 0, 0}, {2 * r, 2 * r, 3}, nails, VerifierUtil::QDV_FM_DEXELBLOCK);
            const float all = h.engine->GetCurrentStockVolume();
            h.engine->SetTool(h.MakeEndMill(4 * r, 30), 0);
            h.engine->Cut(h.At(r, r, 10), h.At(r, r, 1.5f)); const float half = h.engine->GetCurrentStockVolume();
            h.engine->Cut(h.At(r, r, 10), h.At(r, r, -1)); std::printf("nails %g: block of %g: %g, half %g, away %g\n", nails, r, all, half, h.engine->GetCurrentStockVolume());
        }
}
