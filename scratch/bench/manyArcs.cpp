// Peak memory of a host with many small arcs: manyArcs MODEL COUNT. Uses the tests' MillingHost.
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/api/MillingHost.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <malloc.h>
#include <sys/resource.h>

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

// Prints a line for one stage. The memory in use is what malloc has handed out, where hblkhd adds
// the large blocks that it maps on their own; the peak is that of the resident set and never falls
// from one stage to the next.
void Tell(const char* when)
{
    static const auto start = std::chrono::steady_clock::now();
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    // mallinfo2 counts bytes and ru_maxrss kilobytes, hence the different shifts to MB.
    std::printf("%-16s %6zu MB in use %6ld MB at most %8.1f s of processor\n", when,
        (mallinfo2().uordblks + mallinfo2().hblkhd) >> 20, usage.ru_maxrss >> 10, usage.ru_utime.tv_sec + usage.ru_utime.tv_usec * 1e-6);
    // Written out at once, so that the stages reached can be read even if a later one runs out of
    // memory.
    std::fflush(stdout);
}
} // namespace

int main(int, char** arguments)
{
    const auto model = static_cast<VerifierUtil::WorkpieceRepresentations>(std::atoi(arguments[1]));
    const int count = std::atoi(arguments[2]);
    MillingHost host({0, 0, 0}, {200, 200, 40}, 0.5f, model);
    host.engine->SetTool(MillingHost::MakeBallMill(6), 0);
    Tell("stock");
    std::vector<VerifierUtil::VerificationResult> results;
    constexpr int kPerPass = 1000;
    const int passes = count / kPerPass;
    for (int pass = 0; pass < passes; ++pass)
    {
        const float y = 5 + 190.0f * static_cast<float>(pass) / static_cast<float>(passes);
        // Depends on y alone, so a whole pass lies at one height and its arcs fit the normal {0,
        // 0, 1}.
        const float z = 30 + 3 * std::sin(y / 10);
        const auto at = [&](int i)
        { return MillingHost::At(5 + 0.19f * static_cast<float>(pass % 2 ? kPerPass - i : i), y, z); };
        for (int i = 0; i < kPerPass; ++i)
        {
            const MillingHost::Point middle = (at(i).position + at(i + 1).position) * 0.5f;
            // The centre lies 0.5 mm beside the middle of the chord, on alternating sides, so both
            // ends are equally far from it: with a chord of 0.19 mm the radius is about 0.509 mm.
            host.engine->BufferedCircularCut(at(i), at(i + 1), {middle.x, y + (i % 2 ? 0.5f : -0.5f), z}, {0, 0, 1});
        }
        // Once a pass, so that at most 1000 arcs wait in the buffer.
        host.engine->SimulateBufferedCuts(results);
    }
    Tell("moves");
    Renderer renderer;
    host.engine->Render(&renderer);
    Tell("first picture");
    host.engine->GetMesh(nullptr, 0, false);
    Tell("mesh");
}
