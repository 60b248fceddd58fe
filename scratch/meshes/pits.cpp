/*
 * Tries ReduceSurface on random terrain and reports where it leaves its tolerance. Each seed makes
 * a grid of heights with four sunken discs, which is reduced at three tolerances, each time from a
 * fresh copy. Edges of the result are measured against the original, and original vertices against
 * the result, so both added and lost shape can show up. The first argument is the first seed, the
 * second the one after the last.
 */
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include "meshes/TriangleTree.h"
#include <random>
#include <cstdio>
#include <cmath>
using namespace Verifier::Dual; using cadcam::TriangleTree;
int main(int, char** v)
{
    int bad = 0;
    for (unsigned seed = atoi(v[1]); seed < atoi(v[2]); ++seed)
    {
        std::mt19937 r(seed); auto pick = [&](double a, double b) { return std::uniform_real_distribution(a, b)(r); };
        constexpr int n = 30; std::vector<std::array<double, 4>> pits; for (int i = 0; i < 4; ++i) pits.push_back({pick(0, n), pick(0, n), pick(1, 4), pick(0.5, 6)});
        Surface s;
        // Where pits overlap, the deepest one wins.
        for (int y = 0; y <= n; ++y) for (int x = 0; x <= n; ++x) { double h = 0; for (auto& [a, b, c, d] : pits) if (std::hypot(x - a, y - b) < c) h = std::min(h, -d); s.vertices.emplace_back(x, y, h); }
        // f is the cell's first corner and o the opposite one: for x = y = 0 the triangles are 0,
        // 1, 32 and 0, 32, 31, both counter-clockwise from above.
        for (std::uint32_t y = 0; y < n; ++y) for (std::uint32_t x = 0; x < n; ++x) { std::uint32_t f = y * (n + 1) + x, o = f + n + 2; s.triangles.push_back({{f, f + 1, o}, {0, 0, 1}}); s.triangles.push_back({{f, o, o - 1}, {0, 0, 1}}); }
        auto tree = [](const Surface& s) { std::vector<TriangleTree::Triangle> t; for (auto& q : s.triangles) t.push_back({{s.vertices[q.corners[0]], s.vertices[q.corners[1]], s.vertices[q.corners[2]]}, 0}); return TriangleTree(t); };
        const auto before = tree(s);
        for (float tol : {0.5f, 1.0f, 1.5f})
        {
            Surface q = s; ReduceSurface(q, {tol, 1}, 1);
            double worst = 0, lack = 0; const auto after = tree(q);
            for (auto& t : q.triangles) for (int i = 0; i < 3; ++i) { Vector a = q.vertices[t.corners[i]], w = q.vertices[t.corners[(i + 1) % 3]] - a; for (int k = 0; k <= 16; ++k) worst = std::max(worst, before.FindNearest(TriangleTree::ExactPoint(a + w * (k / 16.f)))->distance); }
            for (auto& v : s.vertices) { double l = after.FindNearest(TriangleTree::ExactPoint(v))->distance; if (l > lack) { lack = l; if (l > 1.01*tol) std::printf("%g,%g,%g\n", v.x, v.y, v.z); } }
            if (worst > 1.01 * tol || lack > 1.01 * tol) ++bad, std::printf("%u tol %g: %.3f lack %.3f (%zu)\n", seed, tol, worst / tol, lack / tol, q.triangles.size());
        }
    }
    std::printf("%d bad\n", bad);
}
