// anew FIRST COUNT: random shallow cuts of ball mills, drawn after every move; prints numbers whose edges look otherwise when all is drawn anew
#include "tests/api/MillingHost.h"
#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
#include <vector>
using namespace Verifier;
// Checks that drawing step by step ends in as many lines as drawing everything at once. Each seed
// mills its own block with up to eight cuts. After each cut, one Lines kept since the start takes
// the update, a fresh one takes a forced full redraw, and their sums are compared.
struct Lines : VerifierUtil::qdvAbstractRenderer
{
    std::map<std::uint32_t, std::size_t> counts;
    void DeleteGroup(std::uint32_t g) override { counts.erase(g); }
    // A group sent again replaces its old count, so 5 lines followed by 3 leave 3, not 8.
    void UpdateLines(std::uint32_t g, const VerifierUtil::qdvRenderLine*, std::size_t n) override { counts[g] = n; }
    void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t, const VerifierUtil::qdvRenderAttributeArrays&) override {}
    void UpdateTrianglesBasic(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t) override {}
    std::size_t Sum() const { std::size_t s = 0; for (auto& [g, n] : counts) s += n; return s; }
};
int main(int, char** w)
{
    int faults = 0, draws = 0;
    for (int seed = std::atoi(w[1]); seed < std::atoi(w[1]) + std::atoi(w[2]); ++seed)
    {
        std::mt19937 random(seed);
        const auto pick = [&](double a, double b) { return a + (b - a) * (random() % 1000) / 1000; };
        MillingHost host({0, 0, 0}, {300, 200, 20}, 1);
        host.engine->SetRenderOptions({.ShowColorEdges = false});
        Lines lines;
        host.engine->Render(&lines);
        for (int i = 0; i < 8; ++i)
        {
            // With d 100 and a factor of 0.1, z is 15, which is 5 below the block's top at 20.
            const double d = pick(40, 100), z = 20 - d / 2 * pick(0.08, 0.2);
            host.engine->SetTool(MillingHost::MakeBallMill(d), 1);
            const float x = pick(0, 300), y = pick(0, 200);
            const bool along = random() % 2;
            host.engine->Cut(host.At(x, y, z), host.At(along ? pick(0, 300) : x, along ? y : pick(0, 200), 20 - d / 2 * pick(0.02, 0.2)));
            host.engine->Render(&lines);
            Lines other;
            // Must come before the render into other, which starts empty and needs all groups, not
            // just the changed ones.
            host.engine->ForceRedraw();
            host.engine->Render(&other);
            ++draws;
            if (lines.Sum() != other.Sum())
            {
                ++faults;
                std::printf("%d after %d: %zu, anew %zu\n", seed, i, lines.Sum(), other.Sum());
                // Ends this seed only, so a seed adds at most one fault and the next starts on a
                // new block.
                break;
            }
        }
    }
    std::printf("%d faulty, %d drawn\n", faults, draws);
}
