// The loop of pictures DrawAfterEveryMove/100/1: loop ROUNDS prints the sum of each move's shortest time, for cuts and pictures.
#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include <time.h>
#include <cstdio>
#include <vector>
// These overrides are empty, so the measured time of Render holds no drawing of lines, only the
// work of making them.
struct Renderer : VerifierUtil::qdvIndexedAbstractRenderer
{
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLineVertex*, std::size_t, bool, const std::uint32_t*, std::size_t) override {}
};
// Processor time of the whole process in milliseconds, summed over its threads: 2 s and 500000 ns
// give 2000.5. Time spent waiting isn't in it.
static double Now() { timespec t; clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &t); return t.tv_sec * 1e3 + t.tv_nsec / 1e6; }
// Kept as a function of its own with a plain name, so a profiler can find the timed pictures apart
// from the untimed one. The empty asm after the call keeps it from becoming a jump, so Next stays
// on the call stack.
extern "C" __attribute__((noinline)) void Next(MillingHost& host, Renderer& renderer) { host.engine->Render(&renderer); asm(""); }
int main(int argc, char** argv)
{
    const int rounds = argc > 1 ? atoi(argv[1]) : 1;
    const float size = argc > 2 ? atoi(argv[2]) : 100;
    // Starts above any real time, as only the minimum over the rounds is kept for each move.
    std::vector<double> cuts(60, 1e9), draws(60, 1e9);
    for (int r = 0; r < rounds; ++r)
    {
        // A new stock each round, so that a move cuts the same material in each of them.
        MillingHost host({0, 0, 0}, {size, size, 40}, 0.5f, static_cast<VerifierUtil::WorkpieceRepresentations>(1));
        host.engine->SetTool(MillingHost::MakeEndMill(8, 60), 0);
        // For a size of 100 these are eight slanted rows, from y = 8 to y = 92, each running 5
        // beyond the stock on both sides.
        for (float y = 8; y < size; y += 12)
            host.engine->Cut(MillingHost::At(-5, y, 20), MillingHost::At(size + 5, y + 3, 20));
        Renderer renderer;
        // Drawn before the clock starts, so the picture of the rows isn't charged to the first
        // move.
        host.engine->Render(&renderer);
        for (int move = 0; move < 60; ++move)
        {
            // Thirty steps of 2 lead from x = 20 to 80. Move 30 begins again at x = 20, but at z =
            // 18.99 instead of 19, so the second pass still has a thin layer to cut.
            const auto x = static_cast<float>(20 + 2 * (move % 30));
            const auto z = 19 - 0.01f * static_cast<float>(move / 30);
            const double a = Now();
            host.engine->Cut(MillingHost::At(x, 30, z), MillingHost::At(x + 2, 30, z));
            const double b = Now();
            Next(host, renderer);
            const double c = Now();
            cuts[move] = std::min(cuts[move], b - a);
            draws[move] = std::min(draws[move], c - b);
        }
    }
    double cut = 0, draw = 0;
    for (int i = 0; i < 60; ++i) cut += cuts[i], draw += draws[i];
    if (getenv("ALL")) for (double d : draws) printf("%.4f ", d);
    // What is printed is the mean over the 60 moves of their shortest times.
    printf("cut %.3f draw %.3f ms\n", cut / 60, draw / 60);
}
