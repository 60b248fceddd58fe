// often RADIUS: draws after each of 100 moves in a relief finished by 40,000 short moves of a ball mill (nails 1)
#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include <chrono>
#include <cstdio>
#include <cmath>
#include <ctime>
// Throws the lines away, so the times are those of the engine and not of a display.
struct Renderer : VerifierUtil::qdvIndexedAbstractRenderer
{
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLineVertex*, std::size_t, bool, const std::uint32_t*, std::size_t) override {}
};
int main(int, char** w)
{
    MillingHost host({0, 0, 0}, {100, 100, 20}, 1);
    host.engine->SetTool(MillingHost::MakeBallMill(2 * std::atof(w[1])), 0);
    // Heights lie between 12 and 16. The moves timed later run at 11, below the finished relief.
    const auto z = [](float x, float y) { return 14 + 2 * std::sin(x / 9) * std::cos(y / 7); };
    // 200 rows of 200 moves. Steps of 0.5 are exact in float, so these counts are too.
    for (float y = 0; y < 100; y += 0.5f) for (float x = 0; x < 100; x += 0.5f) host.engine->BufferedCut(host.At(x, y, z(x, y)), host.At(x + 0.5f, y, z(x + 0.5f, y)));
    std::vector<VerifierUtil::VerificationResult> r; host.engine->SimulateBufferedCuts(r);
    // std::clock counts processor time, summed over threads on Linux, not time that passed.
    Renderer renderer; const auto start = std::clock(); host.engine->Render(&renderer); const auto middle = std::clock();
    // Every drawing follows a cut of its own, so the time of each next one includes that cut.
    for (int i = 0; i < 100; ++i) host.engine->Cut(host.At(40 + 0.2f * i, 50, 11), host.At(40.2f + 0.2f * i, 50, 11)), host.engine->Render(&renderer);
    // The factor 10 is 1000 ms divided by 100 drawings.
    std::printf("first %.1f ms, each next %.2f ms\n", (middle - start) * 1e3 / CLOCKS_PER_SEC, (std::clock() - middle) * 10. / CLOCKS_PER_SEC);
}
