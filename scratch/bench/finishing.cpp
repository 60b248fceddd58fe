// A finishing program on a height field of 200 x 200 mm, nails of 0.5 mm, ball mill D6: finishing MOVES EVERY
// Draws every EVERY moves (0: only at the end).
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/api/MillingHost.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <malloc.h>
#include <sys/resource.h>

namespace
{
// Discards what it is given, so that the time of a picture is what the engine spends on preparing
// and handing over its lines.
class Renderer : public VerifierUtil::qdvIndexedAbstractRenderer
{
public:
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLineVertex*, std::size_t, bool, const std::uint32_t*,
        std::size_t) override
    {
    }
};
// User time of the whole process, summed over its threads, without time spent in the kernel. Work
// that is spread over threads doesn't look faster here, as it would on a clock.
double Now()
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_utime.tv_sec + usage.ru_utime.tv_usec * 1e-6;
}
} // namespace

int main(int, char** arguments)
{
    const int count = std::atoi(arguments[1]);
    const int every = std::atoi(arguments[2]);
    MillingHost host({0, 0, 0}, {200, 200, 40}, 0.5f);
    host.engine->SetTool(MillingHost::MakeBallMill(6), 0);
    std::vector<VerifierUtil::VerificationResult> results;
    constexpr int kPerPass = 1000;
    // Full passes only: a count of 2500 gives 2 passes, and one below 1000 gives none.
    const int passes = count / kPerPass;
    Renderer renderer;
    double drawing = 0;
    const double start = Now();
    // Adds up its own time, which is taken off the total at the end, so that moves and pictures
    // are told apart.
    const auto draw = [&]
    {
        const double before = Now();
        host.engine->Render(&renderer);
        drawing += Now() - before;
    };
    for (int pass = 0; pass < passes; ++pass)
    {
        const float y = 200.0f * static_cast<float>(pass) / static_cast<float>(passes);
        // Odd passes run back from x = 200 to 0, so the mill goes to and fro.
        const auto at = [&](int i)
        {
            const float x = 0.2f * static_cast<float>(pass % 2 ? kPerPass - i : i);
            return MillingHost::At(x, y, 30 + 3 * std::sin(x / 10) * std::cos(y / 10));
        };
        for (int i = 0; i < kPerPass; ++i)
        {
            host.engine->BufferedCut(at(i), at(i + 1));
            // Counts moves from 1 across the passes. Zero has to be tested first, as a remainder
            // by zero is undefined.
            if (every && (pass * kPerPass + i + 1) % every == 0)
            {
                // The buffered cuts have to be carried out first, or the picture would lack them.
                host.engine->SimulateBufferedCuts(results);
                draw();
            }
        }
        host.engine->SimulateBufferedCuts(results);
    }
    const double moves = Now() - start - drawing;
    if (!every)
        draw();
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    std::printf("%d moves %.2f s, pictures %.2f s, at most %ld MB\n", count, moves, drawing, usage.ru_maxrss >> 10);
}
