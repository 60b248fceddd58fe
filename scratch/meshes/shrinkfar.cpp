/*
 * Shrinks a random milling job whose last cut changes what is drawn beyond x = 49, while keeping
 * that effect. Differs replays a list of cuts and compares a sum over the drawn triangles before
 * and after the last one. The main routine rebuilds the job from its seed, then drops cuts, rounds
 * numbers and tries other values of N, and keeps a change only if Differs still holds. The last
 * cut is never dropped, since it is the one being judged.
 */
#include "api/qdVerifier.h"
#include "tests/api/MillingHost.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <cstdio>
#include <cstdlib>
#include <random>
#include <map>
#include <cmath>
using H = MillingHost;
struct R : VerifierUtil::qdvAbstractRenderer { std::map<unsigned, std::vector<VerifierUtil::qdvRenderTriangle>> t; void DeleteGroup(std::uint32_t i) override { t.erase(i); } void UpdateTriangles(std::uint32_t i, const VerifierUtil::qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[i].assign(a, a + n); } void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
 double Sum() const { double s = 0; for (auto& [i, a] : t) for (auto& k : a) for (auto& p : k.positions) if (p.x > 49) s += p.z * (1 + p.y) * (1 + p.x); return s; } };
struct Cut { bool ball; float d; int slot; float a[3], b[3]; };
static float N;
static bool Differs(const std::vector<Cut>& cuts, bool show = false)
{
    H host({0, 0, 0}, {50, 40, 12}, N, VerifierUtil::QDV_FM_DEXELBLOCK); auto& e = *host.engine;
    const Cut* last = nullptr; double before = 0;
    for (auto& c : cuts)
    {
        // Comparing addresses finds the last cut only because c is a reference into cuts.
        if (&c == &cuts.back()) { R r; e.ForceRedraw(); e.Render(&r); before = r.Sum(); }
        if (!last || last->d != c.d || last->slot != c.slot) e.SetTool(c.ball ? H::MakeBallMill(c.d) : H::MakeEndMill(c.d, 30), c.slot);
        last = &c; e.Cut(host.At(c.a[0], c.a[1], c.a[2]), host.At(c.b[0], c.b[1], c.b[2]));
    }
    R r; e.ForceRedraw(); e.Render(&r); if (show) std::printf("%.9g %.9g\n", before, r.Sum());
    return before != r.Sum();
}
int main()
{
    // Bit i of steps decides whether round i cuts: 0x156 selects rounds 1, 2, 4, 6 and 8.
    const unsigned s = 5029; const unsigned steps = 0x156;
    std::mt19937 r(s); const auto u = [&](float a, float b) { return a + (b - a) * float(r() % 100000) / 100000; };
    N = u(0.3f, 0.6f); r(); std::vector<Cut> cuts;
    for (int i = 0; i < 9; ++i)
    {
        const int t = r() % 4; float d = 0; bool ball = true; switch (r() % 3) { case 0: d = u(6, 12); break; case 1: d = u(3, 12), ball = false; break; default: d = u(10, 30); }
        const bool on = steps >> i & 1; const float x = u(-5, 55), y = u(-5, 45), z = 10 + u(-0.05f, 0.05f);
        // The loop condition draws a new number on each pass, and the coordinates are drawn even
        // when the round is off; changing either would shift everything that follows in the random
        // sequence.
        for (int k = 0; k < 1 + int(r() % 5); ++k) { const float q = y + k * 1.2f + u(-20, 20), p = x + u(-40, 40); if (on) cuts.push_back({ball, d, t, {x, y + k * 1.2f, z}, {p, q, z}}); }
        const int what = r() % 8; if (what == 2) { u(-1, 1), u(-1, 1), u(-5, 20), r(); } if (what == 3) r(); r();
    }
    std::printf("%zu cuts, differs %d\n", cuts.size(), Differs(cuts, true));
    const auto isSame = [&](std::vector<Cut> c) { return Differs(c); };
    // only one of the last cuts
    for (std::size_t i = cuts.size() - 1; i-- > 0;) { auto c = cuts; c.erase(c.begin() + i); if (isSame(c)) cuts = c; }
    const auto tryValue = [&](float& v, float to) { const float old = v; v = to; if (old != to && !isSame(cuts)) v = old; };
    // Goes from coarse to fine: 10.37 is tried as 10, then as 10.4, and otherwise stays; once a
    // rounding is kept, the finer ones change nothing.
    for (int digits = 0; digits < 3; ++digits) for (auto& c : cuts) for (float* v : {&c.d, c.a, c.a + 1, c.a + 2, c.b, c.b + 1, c.b + 2}) { const float f = std::pow(10.f, digits); tryValue(*v, std::round(*v * f) / f); }
    const float n = N; for (float k : {0.5f, 0.49f, 0.495f}) { N = k; if (Differs(cuts)) break; N = n; }
    std::printf("nails %.9g\n", N); Differs(cuts, true);
    for (auto& c : cuts) std::printf("%s %.9g slot %d  %.9g %.9g %.9g  %.9g %.9g %.9g\n", c.ball ? "ball" : "end", c.d, c.slot, c.a[0], c.a[1], c.a[2], c.b[0], c.b[1], c.b[2]);
}
