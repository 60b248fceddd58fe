/*
 * Times how fast a ball is subtracted from a board of 300 x 300 nails. The ball's shape is
 * computed once as a list of offsets and depths, so the timed loops do little besides calling the
 * board. Each iteration cuts a new board, filled while the clock stands still.
 */
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

/// A ball finishes a board of 1000 x 1000 nails in lines that overlap, set down at every other nail: what the nails
/// cost a cut that knows at once where it meets them.
namespace
{
using namespace Verifier;

constexpr int kNails = 300;
constexpr int kRadius = 15;
constexpr int kLineDistance = 5;

// A nail's offset from the ball's center, and how far the ball reaches below its center there.
struct Hit
{
    int i;
    int j;
    float depth;
};

std::vector<Hit> MakeBall()
{
    std::vector<Hit> ball;
    // Nails exactly on the rim are left out, such as {15, 0} or {9, 12}, so offsets go no farther
    // than 14 and the cuts stay within the board.
    for (int j = -kRadius; j <= kRadius; ++j)
        for (int i = -kRadius; i <= kRadius; ++i)
            if (const int square = kRadius * kRadius - i * i - j * j; square > 0)
                ball.push_back({i, j, std::sqrt(static_cast<float>(square))});
    return ball;
}

void CutNails(benchmark::State& state)
{
    const qdvListSurface::Scaling axis{kNails, 1, kNails - 1, 0};
    const std::vector<Hit> ball = MakeBall();
    std::int64_t hits = 0;
    std::uint64_t bytes = 0;
    for (auto _ : state)
    {
        state.PauseTiming();
        qdvListSurface board(2);
        board.Initialize(axis, axis, 0, 100);
        board.FillBox({{0, 0, 0}, {kNails, kNails, 100}});
        qdvNailSetParameters parameters{0.001f, 0, 0.999f, {{}, board.GetNailDirection()}};
        state.ResumeTiming();

        for (int y = kRadius; y < kNails - kRadius; y += kLineDistance)
            for (int x = kRadius; x < kNails - kRadius; x += 2)
            {
                const float height = 80 + 5 * std::sin(x / 50.0f) * std::cos(y / 50.0f);
                for (const Hit& hit : ball)
                {
                    qdvVertexData low;
                    qdvVertexData high;
                    high.normal.z = -1;
                    // Removes the ball and all above it: with a height of 80, the middle nail
                    // loses what lies between 65 and 280.
                    board.Subtract(x + hit.i, y + hit.j, height - hit.depth, height + 200, low, high, parameters);
                }
                hits += static_cast<std::int64_t>(ball.size());
            }

        state.PauseTiming();
        // Read after the last cut, so it includes what the cuts added.
        bytes = board.GetMemorySize();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(hits);
    state.counters["bytesPerNail"] = static_cast<double>(bytes) / (kNails * kNails);
}
BENCHMARK(CutNails)->Unit(benchmark::kMillisecond);
} // namespace
