// fresh MODEL NAILS FIRST COUNT [shrink]: random programs, drawn after each move, against a fresh engine that draws once.
#include "tests/api/MillingHost.h"
#include "tools/mills/qdBullMill.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
#include <vector>
using H = MillingHost;
using VerifierUtil::qdvRenderTriangle; using VerifierUtil::qdvRenderLine;
using Tri = std::array<float, 21>;
// Runs seeded random milling programs through two engines, one rendered after each move and one
// rendered once at the end, and reports the seeds whose final triangles differ. Program turns a
// seed into a list of Cut records, Draw replays them on a new engine, and R stores the latest
// triangles of each group so that All can flatten and sort them for comparison. main must set the
// shared model and nails before the first Draw. With an extra argument, main also shrinks a
// differing program by dropping moves while the difference remains.
struct R : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override { t.erase(g); l.erase(g); }
    void UpdateTriangles(std::uint32_t g, const qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[g].assign(a, a + n); }
    void UpdateLines(std::uint32_t g, const qdvRenderLine* a, std::size_t n) override { l[g].assign(a, a + n); }
    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> t; std::map<std::uint32_t, std::vector<qdvRenderLine>> l;
};
std::vector<Tri> All(const R& r)
{
    std::vector<Tri> v;
    for (auto& [g, all] : r.t) for (auto& q : all)
    {
        Tri t; int k = 0;
        for (auto& p : q.positions) { t[k++] = p.x + 0.f; t[k++] = p.y + 0.f; t[k++] = p.z + 0.f; }
        for (auto& p : q.normals) { t[k++] = p.x + 0.f; t[k++] = p.y + 0.f; t[k++] = p.z + 0.f; }
        t[18] = q.colors[0].red; t[19] = q.colors[0].green; t[20] = q.colors[0].blue;
        v.push_back(t);
    }
    // Sorting makes the comparison independent of group numbers and of the order within a group;
    // set_difference in main needs it too.
    std::ranges::sort(v);
    return v;
}
struct Cut { int tool; H::Point a, b; int kind; }; // kind: 0 line, 1 half circle, 2 rapid, 3 save, 4 back
static VerifierUtil::WorkpieceRepresentations model; static float nails; static const H::Point kStock{28, 24, 12};
H::Tool Make(int t)
{
    switch (t)
    {
    case 0: return H::MakeEndMill(8, 30);
    case 1: return H::MakeBallMill(6);
    case 2: return H::MakeEndMill(0.5, 30);
    case 3: return misc::MakeAutoPointer<cadcam::qdBullMill>(8, cadcam::MakeCylinderHolder(50, 30, H::kMetric), 80, 60, cadcam::MakeCylinderArbor(8, 4, H::kMetric), 2, cadcam::qdBullMill::Shoulder(8, 60, H::kMetric), H::kMetric);
    default: return H::MakeBallMill(2);
    }
}
std::vector<Tri> Draw(const std::vector<Cut>& cuts, bool each)
{
    // No tool has the number -1, so the first cut loads its tool.
    H h({0, 0, 0}, kStock, nails, model); auto& e = *h.engine; R r; int last = -1; int op = 1;
    for (auto& c : cuts)
    {
        if (c.tool != last) e.SetTool(Make(last = c.tool), c.tool), e.SetOperation(op++);
        if (c.kind == 2) e.SetRapidMode(true);
        // The centre is halfway between the ends and both ends take the height of a, so a half
        // circle stays level even where b.z differs.
        if (c.kind == 1) { auto m = (c.a + c.b) / 2; e.CircularCut({c.a, {}}, {{c.b.x, c.b.y, c.a.z}, {}}, {m.x, m.y, c.a.z}, {0, 0, 1}); }
        else e.Cut({c.a, {}}, {c.b, {}});
        if (c.kind == 2) e.SetRapidMode(false);
        if (each) e.Render(&r);
    }
    e.Render(&r); return All(r);
}
std::vector<Cut> Program(unsigned seed)
{
    // About half of the values are rounded to the nearest 0.5, which makes coinciding edges
    // likely: a draw of 437 between 0 and 28 gives 12.236, or 12 when rounded.
    std::mt19937 g(seed); auto rnd = [&](float lo, float hi) { float v = lo + (hi - lo) * (g() % 1000) / 1000.f; return g() % 2 ? std::round(v * 2) / 2 : v; };
    std::vector<Cut> cuts; H::Point at{rnd(0, 28), rnd(0, 24), 10}; int tool = 0; float level = 10;
    const int n = 30 + g() % 30;
    for (int i = 0; i < n; ++i)
    {
        if (g() % 4 == 0) tool = g() % 5;
        if (g() % 3 == 0) level = 10 - 0.15f * (g() % 8) + (tool == 1 ? 0.03f : 0);
        H::Point from = g() % 2 ? at : H::Point{rnd(0, 28), rnd(0, 24), level};
        float d = g() % 3 ? 8 : 30; H::Point to = from + H::Point{rnd(-d, d), rnd(-d, d), 0};
        from.z = level; to.z = g() % 3 ? level : level + rnd(-0.3f, 0.5f);
        // A half circle needs distinct ends, so one shorter than 1 becomes a line.
        int kind = g() % 6 == 0 ? 1 : g() % 12 == 0 ? 2 : 0; if (kind == 1 && Length(to - from) < 1) kind = 0;
        cuts.push_back({tool, from, to, kind}); at = to;
    }
    return cuts;
}
int main(int n, char** a)
{
    model = static_cast<VerifierUtil::WorkpieceRepresentations>(atoi(a[1])); nails = atof(a[2]);
    const unsigned first = strtoul(a[3], 0, 10), count = strtoul(a[4], 0, 10); int bad = 0;
    auto differ = [](const std::vector<Cut>& c) { return Draw(c, true) != Draw(c, false); };
    for (unsigned s = first; s < first + count; ++s)
    {
        auto cuts = Program(s);
        if (!differ(cuts)) continue;
        ++bad; std::printf("%u differs\n", s); std::fflush(stdout);
        if (n <= 5) continue;
        // Blocks of 8, 4, 2 and then 1 moves are tried. After a successful removal i stays put,
        // because the following moves have slid into its place.
        for (size_t step = 8; step; step /= 2)
            for (size_t i = 0; i < cuts.size();)
            { auto c = cuts; c.erase(c.begin() + i, c.begin() + std::min(i + step, c.size())); if (differ(c)) cuts = c; else i += step; }
        // Nine significant digits bring back the same float.
        for (auto& c : cuts) std::printf("{%d, {%.9gf, %.9gf, %.9gf}, {%.9gf, %.9gf, %.9gf}, %d},\n", c.tool, c.a.x, c.a.y, c.a.z, c.b.x, c.b.y, c.b.z, c.kind);
        auto p = Draw(cuts, true), q = Draw(cuts, false); std::vector<Tri> x, y; std::ranges::set_difference(p, q, std::back_inserter(x)); std::ranges::set_difference(q, p, std::back_inserter(y));
        for (auto* v : {&x, &y}) { std::printf("%zu\n", v->size()); for (size_t i = 0; i < v->size() && i < 6; ++i) { for (float f : (*v)[i]) std::printf("%.5g ", f); std::puts(""); } }
    }
    std::printf("%d of %u differ\n", bad, count);
}
