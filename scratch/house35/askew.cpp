// Time of cuts and removed volumes with a tool that rounding leans by 5e-7 (second run) and one that stands upright.
#include "api/qdVerifier.h"
#include "tests/api/MillingHost.h"
#include <cstdio>
#include <cmath>
#include <ctime>
int main()
{
    for (float lean : {0.0f, 5e-7f})
    {
        MillingHost host({0, 0, 0}, {100, 100, 20}, 0.1f);
        host.engine->SetTool(MillingHost::MakeBallMill(10), 0);
        // A lean of 0 leaves the frame as At made it, so the upright run does no turning at all.
        const auto at = [&](float x, float y, float z) { auto f = host.At(x, y, z); if (lean) f.rotation = MATH::Quaternion<float>::FromDirection({lean, 0, 1}); return f; };
        std::printf("axis x %g ", at(0, 0, 0).GetAxis().x);
        // The clock runs until the volumes are fetched and summed, not just until the cuts are
        // simulated.
        const auto start = std::clock(); float lx = 10, ly = 10; double sum = 0; std::vector<VerifierUtil::VerificationResult> r;
        // 80 rows of 160 steps give 12800 cuts. A cut starts at the x and y where the last one
        // ended, but at height 15 again.
        for (float y = 10; y < 90; y += 1) for (float x = 10; x < 90; x += 0.5f) { host.engine->BufferedCut(at(lx, ly, 15), at(x, y, 15 + std::sin(x))); lx = x, ly = y; }
        host.engine->SimulateBufferedCuts(r);
        std::vector<float> v; host.engine->GetRemovedVolumes(v); for (float x : v) sum += x;
        std::printf("%.0f ms, %zu volumes, %.2f\n", (std::clock() - start) * 1e3 / CLOCKS_PER_SEC, v.size(), sum);
    }
}
