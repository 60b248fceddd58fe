// flat: pocket floor cut by many short moves of an end mill (trochoids), drawn whole and after each of 50 moves; and by long rows
#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include <cstdio>
#include <cmath>
#include <ctime>
// Drops the lines it gets, so the times below aren't those of a real drawing.
struct Renderer : VerifierUtil::qdvIndexedAbstractRenderer
{
    std::size_t n = 0;
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLineVertex*, std::size_t, bool, const std::uint32_t*, std::size_t) override {}
};
int main(int, char** w)
{
  // Kind 0 is the trochoids, 1 rows 4 apart with the same end mill, 2 rows 0.4 apart with a ball
  // mill.
  for (int kind = 0; kind < 3; ++kind) for (int round = 0; round < 3; ++round)
  {
    MillingHost host({0, 0, 0}, {100, 100, 20}, 0.15f);
    host.engine->SetTool(kind == 2 ? MillingHost::MakeBallMill(6) : MillingHost::MakeEndMill(10, 30), 0);
    float lx = 8, ly = 8; int moves = 0;
    // Both ends get the new z, so each move is level, and it starts where the last one ended.
    const auto go = [&](float x, float y, float z) { host.engine->BufferedCut(host.At(lx, ly, z), host.At(x, y, z)); lx = x, ly = y; ++moves; };
    // 100 turns in steps of 0.08 are about 7854 moves a row, and there are four rows.
    if (kind == 0) // trochoids of radius 8, 0.8 forward each turn
        for (float y = 14; y < 90; y += 22) for (float a = 0; a < 6.2832f * 100; a += 0.08f) go(10 + a * 0.8f / 6.2832f + 8 * std::cos(a), y + 8 * std::sin(a), 12);
    else for (float y = 8; y < 92; y += kind == 1 ? 4.f : 0.4f) go(8, y, 12), go(92, y, 12);
    std::vector<VerifierUtil::VerificationResult> r; host.engine->SimulateBufferedCuts(r);
    Renderer renderer; const auto start = std::clock(); host.engine->Render(&renderer); const auto middle = std::clock();
    // At z 11, one below the moves before, so these still find material; each is drawn before the
    // next.
    for (int i = 0; i < 50; ++i) host.engine->Cut(host.At(40 + 0.2f * i, 50, 11), host.At(40.2f + 0.2f * i, 50, 11)), host.engine->Render(&renderer);
    // Processor time, not time on the clock. The factor 20 is 1000 ms shared by the 50 moves, cut
    // and drawing together.
    std::printf("kind %d: %d moves, first %.1f ms, each next %.2f ms\n", kind, moves, (middle - start) * 1e3 / CLOCKS_PER_SEC, (std::clock() - middle) * 20. / CLOCKS_PER_SEC);
  }
}
