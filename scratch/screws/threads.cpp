// threads FIRST COUNT: random programs whose nails depend on the number of threads
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
// Compares what one program leaves behind when it is simulated on 1, 3 and 8 threads. For each
// number from FIRST on it draws a program and runs it on a single thread, which gives the
// reference; the other two runs are held against that, point by point and without tolerance.
int main(int argc, char** argv)
{
    const unsigned first = std::strtoul(argv[1], nullptr, 10), count = std::strtoul(argv[2], nullptr, 10);
    int faulty = 0;
    for (unsigned n = first; n < first + count; ++n)
    {
        Program program = DrawProgram(n);
        program.isBuffered = true;
        const auto simulate = [&](const wchar_t* threads)
        {
            // A new engine for each run, so that nothing of an earlier run gets into the nails.
            qdvRecordedEngine engine;
            program.Simulate(engine, threads);
            return ReadNails(engine, program.origin);
        };
        const auto a = simulate(L"1");
        for (const wchar_t* threads : {L"3", L"8"})
        {
            const auto b = simulate(threads);
            int differ = 0; double most = 0; Nail where{};
            for (std::size_t i = 0; i < a.size(); ++i)
                if (a[i].points != b[i].points)
                {
                    ++differ; where = a[i];
                    for (std::size_t k = 0; k < std::min(a[i].points.size(), b[i].points.size()); ++k)
                        most = std::max(most, std::abs(a[i].points[k] - b[i].points[k]));
                    // Without a partner for each point the difference has no meaning, so 99 marks
                    // nails that have another number of points.
                    if (a[i].points.size() != b[i].points.size()) most = 99;
                }
            // Counts pairs of program and threads: one that differs on both 3 and 8 adds two.
            if (differ)
                std::printf("%u on %ls threads: %d nails, by %g, one along %c at %g %g %g\n", n, threads, differ, most, "XYZ"[where.direction], where.foot.x, where.foot.y, where.foot.z), ++faulty, std::fflush(stdout);
        }
    }
    std::printf("done %u +%u: %d\n", first, count, faulty);
}
