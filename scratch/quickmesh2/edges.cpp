// edges FIRST COUNT: a hash of the edges that are chosen among random lines, to compare two builds
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
using namespace Verifier;
int main(int argc, char** argv)
{
    for (int seed = atoi(argv[1]); seed < atoi(argv[1]) + atoi(argv[2]); ++seed)
    {
        std::mt19937 r(seed); const auto u = [&](int n) { return float(r() % n); };
        const int side = 3 + r() % 12; std::map<std::pair<std::array<float,3>, std::array<float,3>>, float> all;
        // Makes 1 to 5 * side + 1 walks.
        for (int i = r() % 6 * side; i >= 0; --i) // walks over a grid
        {
            std::array<float,3> a{u(side), u(side), u(2)}; const float weight = 0.02f + (r() % 1000) * 0.0005f;
            // Every step goes one along x or y, and a third of the steps leave no line. The sorted
            // pair makes both directions the same edge, which keeps the weight it got first.
            for (int k = r() % 12; k >= 0; --k) { auto b = a; b[r() % 2] += r() % 2 ? 1 : -1; if (r() % 3) all.try_emplace(std::minmax(a, b), weight); a = b; }
        }
        PictureEdges::Strokes strokes;
        for (const auto& [e, w] : all) strokes.push_back({{PictureEdges::Point{e.first[0], e.first[1], e.first[2]}, {e.second[0], e.second[1], e.second[2]}}, w});
        // The map is sorted, so without this the choice would only be tried on ordered input. The
        // order depends on the standard library, so both builds need the same one.
        std::shuffle(strokes.begin(), strokes.end(), r);
        // The range stays within the strokes, and may be empty or hold all of them.
        const std::size_t first = r() % (strokes.size() + 1), count = r() % (strokes.size() - first + 1);
        std::uint64_t h = 0; std::size_t n = 0;
        for (const auto& s : PictureEdges::Choose(strokes, first, count)) { ++n; for (const auto& p : s.edge) h = h * 1000003 + std::uint64_t(p.x * 10007 + p.y * 101 + p.z + 50000); }
        printf("%d %zu of %zu %llx\n", seed, n, count, (unsigned long long)h);
    }
}
