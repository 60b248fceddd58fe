// For nearly-aligned/volumeOfLastRow: what each size's volume is when it was asked before the cut (a kept sum) and when not,
// and what plain nails give by hand: each nail stands for its cell, and is cut if it stands in the slot.
#include "api/qdVerifier.h"
#include "meshes/qdTMesh.h"
#include "tools/mills/qdEndMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cmath>
#include <cstdio>
int main()
{
    constexpr auto M = measures::qdMeasurable::Units::Metric;
    for (const float precision : {0.5f, 0.25f, 0.1f, 0.05f})
    for (const float size : {25.0f, 25.4f, 50.8f, 76.2f, 101.6f})
    {
        float volume[2];
        for (int ask = 0; ask < 2; ++ask)
        {
            qdKinetraVerifier* e = CreateVerifier();
            e->ForceDataModel(VerifierUtil::QDV_FM_FIELD);
            e->SetPrecision(precision);
            e->SetStockCube({0, 0, 0}, {size, size, 20}, {0, 0, 0}, {size, size, 20});
            e->SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(20, cadcam::MakeCylinderHolder(50, 30, M), 60, 30,
                           cadcam::MakeCylinderArbor(20, 4, M), M), 1);
            if (ask) e->GetCurrentStockVolume();
            e->Cut({{-20, size - 8, 10}, {}}, {{size + 20, size - 8, 10}, {}});
            volume[ask] = e->GetCurrentStockVolume();
            FreeVerifier(e);
        }
        const double expected = double(size) * size * 20 - double(size) * 18 * 10;
        // Nails divide the block evenly, a hair beside their lines; each stands for what lies next to it.
        const double spacing = size / std::floor(size / precision + 1e-4);
        const double wall = size - 18.0; // nails from there on are cut
        const double nails = double(size) * size * 10 + size * 10 * (std::ceil(wall / spacing - 1e-3) - 0.5) * spacing;
        std::printf("%-5g %g (spacing %.4f): by hand %.0f, volume off by %.1f, without a kept sum %.1f, plain nails %.1f; half a nail distance of the wall: %.1f\n",
            precision, size, spacing, expected, volume[1] - expected, volume[0] - expected, nails - expected, size * 10 * spacing / 2);
    }
}
