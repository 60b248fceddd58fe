// cuts b|f|w: a ball mill finishes a wave on three boards, or an end mill walls at 45 degrees again and again, or upright walls: to count instructions
#include "tests/api/MillingHost.h"
#include <cmath>
#include <cstdio>
int main(int, char** arguments)
{
    const char kind = *arguments[1];
    MillingHost host({0, 0, 0}, {40, 40, 20}, 0.3f, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->EnableVolumeTracking(false);
    host.engine->SetTool(kind == 'b' ? MillingHost::MakeBallMill(6) : MillingHost::MakeEndMill(6, 30), 0);
    std::vector<VerifierUtil::VerificationResult> results;
    const auto cut = [&](MillingHost::Point from, MillingHost::Point to)
    { host.engine->BufferedCut(MillingHost::At(from.x, from.y, from.z), MillingHost::At(to.x, to.y, to.z)); };
    if (kind == 'b')
        for (int pass = 0; pass < 100; ++pass)
        {
            const auto at = [&](int i) { return MillingHost::Point{i * 0.4f, pass * 0.4f, 15 + std::sin(i / 10.f)}; };
            for (int i = 0; i < 100; ++i)
                cut(at(i), at(i + 1));
        }
    else
        for (int pass = 0; pass < 400; ++pass)
        {
            const float deeper = 0.002f * pass;
            if (kind == 'f')
                cut({-5 + deeper, 20 + deeper, 5}, {20 + deeper, 45 + deeper, 5});
            else
                cut({-5, 10 + deeper, 5}, {45, 10 + deeper, 5});
        }
    host.engine->SimulateBufferedCuts(results);
    std::printf("%f\n", host.engine->GetCurrentStockVolume());
}
