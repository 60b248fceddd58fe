#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/api/MillingHost.h"

#include <benchmark/benchmark.h>

/// A host draws after every move of 2 mm in a milled plate. The time of a picture doesn't grow with the stock, whose
/// sides the first argument tells; the second one tells the model.
namespace
{
class Renderer : public VerifierUtil::qdvIndexedAbstractRenderer
{
public:
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLineVertex*, std::size_t, bool, const std::uint32_t*,
        std::size_t) override
    {
    }
};

void DrawAfterEveryMove(benchmark::State& state)
{
    const auto size = static_cast<float>(state.range(0));
    MillingHost host(
        {0, 0, 0}, {size, size, 40}, 0.5f, static_cast<VerifierUtil::WorkpieceRepresentations>(state.range(1)));
    host.engine->SetTool(MillingHost::MakeEndMill(8, 60), 0);
    for (float y = 8; y < size; y += 12)
        host.engine->Cut(MillingHost::At(-5, y, 20), MillingHost::At(size + 5, y + 3, 20));
    Renderer renderer;
    host.engine->Render(&renderer);
    int move = 0;
    const auto next = [&]
    {
        constexpr int kMovesPerRow = 30;
        const auto x = static_cast<float>(20 + 2 * (move % kMovesPerRow));
        const auto z = 19 - 0.01f * static_cast<float>(move / kMovesPerRow);
        host.engine->Cut(MillingHost::At(x, 30, z), MillingHost::At(x + 2, 30, z));
        host.engine->Render(&renderer);
        ++move;
    };
    for (int i = 0; i < 3; ++i)
        next();
    for ([[maybe_unused]] auto _ : state)
        next();
}
BENCHMARK(DrawAfterEveryMove)
    ->Iterations(60) // so that all builds draw after the same moves
    ->ArgsProduct({{100, 200, 400}, {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK}})
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
} // namespace
