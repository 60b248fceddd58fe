// fuzz FIRST COUNT [v]: pictures after each move of several tools in nearly the same face against ones made anew; and open edges
#include "api/qdVerifier.h"
#include "tests/api/MillingHost.h"
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
// Cuts a block with random tools and keeps one picture up to date from the changes the engine
// sends, then compares it with a picture drawn from nothing. The renderer stores triangles and
// line counts by group id, and the comparison goes corner by corner, so order matters as well as
// content. Each fresh picture is also searched for edges without a partner. One seed stands for
// one block with its tools and cuts, and a seed with a difference, an open edge or an exception is
// printed.
struct R : VerifierUtil::qdvAbstractRenderer
{
    using P = MillingHost::Point;
    std::map<std::uint32_t, std::vector<std::pair<P, float>>> g;
    std::map<std::uint32_t, std::size_t> l;
    void DeleteGroup(std::uint32_t i) override { g.erase(i); l.erase(i); }
    void UpdateLines(std::uint32_t i, const VerifierUtil::qdvRenderLine*, std::size_t n) override { l[i] = n; }
    void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t, const VerifierUtil::qdvRenderAttributeArrays&) override {}
    void UpdateTrianglesBasic(std::uint32_t i, const VerifierUtil::qdvRenderTriangle* t, std::size_t n) override
    {
        // An update replaces the whole group; without this the old triangles would stay beside the
        // new ones.
        g[i].clear();
        for (std::size_t k = 0; k < 3 * n; ++k)
            g[i].emplace_back(t[k / 3].positions[k % 3], t[k / 3].colors[k % 3].green);
    }
    // The map walks its ids in rising order, so two pictures with equal groups give equal lists
    // whatever order the updates came in.
    auto All() const { std::vector<std::pair<P, float>> a; for (auto& [i, c] : g) a.insert(a.end(), c.begin(), c.end()); return a; }
    std::size_t Lines() const { std::size_t n = 0; for (auto& [i, c] : l) n += c; return n; }
    // Neighbours in a closed surface run along their common edge in opposite directions, so the
    // counts cancel. An edge left over stands in the map twice, once above zero and once below,
    // and n counts both: a lone triangle gives 6. The printout shows only the positive one.
    bool show = false; int Open() const
    {
        std::map<std::array<float, 6>, int> e;
        const auto a = All();
        for (std::size_t i = 0; i < a.size(); i += 3)
            for (int k = 0; k < 3; ++k)
            {
                const P p = a[i + k].first, q = a[i + (k + 1) % 3].first;
                if (p == q) continue;
                ++e[{p.x + 0.f, p.y + 0.f, p.z + 0.f, q.x + 0.f, q.y + 0.f, q.z + 0.f}];
                --e[{q.x + 0.f, q.y + 0.f, q.z + 0.f, p.x + 0.f, p.y + 0.f, p.z + 0.f}];
            }
        int n = 0;
        for (auto& [k, c] : e) { n += c != 0; if (show && c > 0) std::printf("   %.9g %.9g %.9g -> %.9g %.9g %.9g  (%d)\n", k[0],k[1],k[2],k[3],k[4],k[5],c); }
        return n;
    }
};
int main(int, char** v)
{
    int bad = 0; setbuf(stdout, nullptr); double sum = 0;
    for (unsigned s = atoi(v[1]); s < unsigned(atoi(v[1]) + atoi(v[2])); ++s)
    {
        std::mt19937 r(s);
        const auto u = [&](float a, float b) { return a + (b - a) * float(r() % 100000) / 100000; };
        // The model follows from the seed, so three seeds in a row cover all three.
        const auto model = std::array{VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK, VerifierUtil::QDV_FM_EXTFIELD}[s % 3];
        MillingHost host({0, 0, 0}, {50, 40, 12}, u(0.3f, 0.6f), model);
        R inc;
        float z = 10;
        int fails = 0, open = 0;
        try {
        for (int i = 0; i < 14; ++i)
        {
            const int t = r() % 4;
            switch (r() % 3)
            {
            case 0: host.engine->SetTool(MillingHost::MakeBallMill(u(6, 12)), t); break;
            case 1: host.engine->SetTool(MillingHost::MakeEndMill(u(3, 12), 30), t); break;
            default: host.engine->SetTool(MillingHost::MakeBallMill(u(10, 30)), t); break;
            }
            const float x = u(-5, 55), y = u(-5, 45), d = u(-0.05f, 0.05f);
            // The bound is drawn anew before every pass: the first cut is certain, and there are
            // five at most. Taking the draw out of the condition would change what every seed
            // makes.
            for (int k = 0; k < 1 + int(r() % 5); ++k)
                host.engine->Cut(host.At(x, y + k * 1.2f, z + d), host.At(x + u(-40, 40), y + k * 1.2f + u(-20, 20), z + d));
            host.engine->Render(&inc);
            R anew;
            // About half of the steps go without a forced redraw, so that several updates in a row
            // can pile up in inc before it is compared.
            if (r() % 2 == 0) continue;
            host.engine->ForceRedraw();
            host.engine->Render(&anew);
            if (inc.All() != anew.All() || inc.Lines() != anew.Lines()) 
            {
                ++fails;
                // The argument list ends with a null pointer, so v[3] is null when only two
                // arguments are given.
                if (v[3])
                {
                    const auto a = inc.All(), b = anew.All();
                    std::printf("step %d: corners %zu %zu lines %zu %zu\n", i, a.size(), b.size(), inc.Lines(), anew.Lines());
                    for (std::size_t k = 0, n = 0; k < std::min(a.size(), b.size()) && n < 12; ++k)
                        if (a[k] != b[k])
                            ++n, std::printf("  %zu: %.4f %.4f %.4f  %.4f %.4f %.4f, green %g %g\n", k, a[k].first.x, a[k].first.y, a[k].first.z, b[k].first.x, b[k].first.y, b[k].first.z, a[k].second, b[k].second);
                }
            }
            anew.show = v[3]; if (v[3]) std::printf("step %d\n", i); open += anew.Open(); for (auto& [p, c] : anew.All()) sum += p.x * (1 + p.y);
        }
        } catch (const std::exception& e) { std::printf("%u: threw %s\n", s, e.what()); ++bad; }
        if (fails || open) { std::printf("%u: %d pictures differ, %d open edges\n", s, fails, open); ++bad; }
    }
    std::printf("%d bad %.9g\n", bad, sum);
}
