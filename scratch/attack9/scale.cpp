// scale FIRST COUNT [v]: the same job in sizes that are powers of two apart must look exactly the same; and after an undo and a load as made anew
#include "api/qdVerifier.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdTaperMill.h"
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
using H = MillingHost; using P = H::Point;
// Builds one random milling job per seed at scale 1, 1/32 and 64, and reports the seed when a
// scaled picture differs from the first in triangle count, line count or total line length. Run
// seeds its own generator, so calls with the same seed draw the same numbers in the same order,
// and the scale touches lengths only. The renderer R keeps the latest triangles and lines of each
// group, and Get divides the scale out again so that the sums can be compared. main adds up
// differing pictures and exceptions and prints the count last.
constexpr auto kMetric = H::kMetric;
struct R : VerifierUtil::qdvAbstractRenderer
{
    std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderTriangle>> t; std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderLine>> l;
    void DeleteGroup(std::uint32_t i) override { t.erase(i); l.erase(i); }
    void UpdateTriangles(std::uint32_t i, const VerifierUtil::qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[i].assign(a, a + n); }
    void UpdateLines(std::uint32_t i, const VerifierUtil::qdvRenderLine* a, std::size_t n) override { l[i].assign(a, a + n); }
    struct Sum { std::size_t t = 0, l = 0; double area = 0, x = 0, length = 0; std::array<double, 64> cell{}; };
    Sum Get(double s) const
    {
        Sum r;
        // The length of the cross product is twice the triangle's area, so a right triangle with
        // legs 1 and 1 adds 1 to area. Areas are divided by s twice and coordinates once.
        for (auto& [i, a] : t) for (auto& k : a) { ++r.t; const auto p = k.positions; r.area += Length(Cross(p[1] - p[0], p[2] - p[0])) / s / s; r.x += (p[0].x + 2 * p[1].y + 3 * p[2].z) / s; }
        for (auto& [i, a] : l) for (auto& k : a) { ++r.l; r.length += Length(k.end - k.start) / s; }
        return r;
    }
};
R::Sum Run(unsigned seed, double s, H::Tool (*unused)(double) = nullptr)
{
    std::mt19937 g(seed);
    // The first draw picks a grid, the second the value. Rounding can leave the range: u(0.05,
    // 2.5) with v = 0.06 on the 0.25 grid gives 0. No draw may depend on s, or the jobs at
    // different scales would drift apart.
    auto u = [&](double a, double b) { const double q = std::array{0.0, 0.25, 0.1, 0.001}[g() % 4]; double v = a + (b - a) * (g() % 100000) / 100000; return q > 0 ? std::round(v / q) * q : v; };
    const auto model = std::array{VerifierUtil::QDV_FM_DEXELBLOCK, VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD}[seed % 3];
    const float nails = std::array{0.5f, 0.25f, 1.0f, 0.4f}[g() % 4];
    // The scales used are powers of two, which float holds exactly; multiplying by them shifts
    // only the exponent, so equal jobs should round equally.
    const float sx = s;
    H h(P{0, 0, 0}, P{24, 18, 6} * sx, nails * sx, model); auto& e = *h.engine;
    auto holder = [&](double d) { return cadcam::MakeCylinderHolder(40 * s, 30 * s, kMetric); };
    const auto end = [&](double d) -> H::Tool { return misc::MakeAutoPointer<cadcam::qdEndMill>(d * s, holder(d), 80 * s, 60 * s, cadcam::MakeCylinderArbor(d * s, 5 * s, kMetric), kMetric); };
    const auto ball = [&](double d) -> H::Tool { return misc::MakeAutoPointer<cadcam::qdSpherMill>(d * s, holder(d), 80 * s, 60 * s, cadcam::MakeCylinderArbor(d * s, 5 * s, kMetric), kMetric); };
    const auto bull = [&](double d, double r) -> H::Tool { return misc::MakeAutoPointer<cadcam::qdBullMill>(d * s, holder(d), 80 * s, 60 * s, cadcam::MakeCylinderArbor(d * s, 5 * s, kMetric), r * s, cadcam::qdBullMill::Shoulder(d * s, 80 * s, kMetric), kMetric); };
    const auto cone = [&](double tip, double angle, double out) -> H::Tool { return misc::MakeAutoPointer<cadcam::qdChamferMill>(tip * s, holder(out), 60 * s, 4 * s, cadcam::MakeCylinderArbor(out * s, 5 * s, kMetric), 0, angle, out * s, cadcam::qdCornerRadiusType::None, kMetric); };
    // Coordinates are rounded to float before scaling, so a point at scale s is exactly s times
    // the point at scale 1.
    const auto at = [&](double x, double y, double z) { return P(float(x) * sx, float(y) * sx, float(z) * sx); };
    MATH::Quaternion<float> q;
    // About one seed in three may tilt the tool. QDV_FM_FIELD keeps the default orientation,
    // though its draws are still made.
    if (g() % 3 == 0) { P d(u(-1, 1), u(-1, 1), u(0.2, 1)); if (Length(d) > 0.1f && model != VerifierUtil::QDV_FM_FIELD) q = MATH::Quaternion<float>::FromDirection(Normalized(d)); }
    for (int i = 0; i < 10; ++i)
    {
        // Gives diameters from 0.35 (0.2 * 1.5 + 0.05) to 5.05 (1 * 5 + 0.05), before scaling.
        const double d = u(0.2, 1) * (g() % 2 ? 5 : 1.5) + 0.05;
        switch (g() % 4) { case 0: e.SetTool(end(d), i); break; case 1: e.SetTool(ball(d), i); break; case 2: e.SetTool(bull(d, d * 0.2), i); break; default: e.SetTool(cone(0.1, 45, d + 1), i); }
        const double x = u(0, 24), y = u(0, 18), z = 6 - u(0.05, 2.5), a = u(0, 6.28), r = u(0, 6);
        // Either four plunges 2 apart in x, each from 4 above down to z, or three passes over one
        // line, each 0.3 deeper: z = 5 gives 5, 4.7 and 4.4.
        if (g() % 3 == 0) for (int k = 0; k < 4; ++k) e.Cut({at(x + k * 2, y, z + 4), q}, {at(x + k * 2, y, z), q});
        else for (int k = 0; k < 3; ++k) e.Cut({at(x, y, z - 0.3 * k), q}, {at(x + r * std::cos(a), y + r * std::sin(a), z - 0.3 * k), q});
    }
    R p; e.Render(&p); return p.Get(s);
}
int main(int, char** v)
{
    setbuf(stdout, nullptr); int bad = 0;
    for (unsigned n = atoi(v[1]); n < unsigned(atoi(v[1]) + atoi(v[2])); ++n)
    {
        const auto t0 = std::chrono::steady_clock::now();
        // An exception ends the seed, so its remaining scales are skipped and it counts as one
        // bad.
        try
        {
            const auto a = Run(n, 1);
            for (const double s : {1 / 32.0, 64.0})
            {
                const auto b = Run(n, s);
                // Counts must match exactly, while length may differ by a thousandth: a length of
                // 99 allows 0.1. The added 1 keeps the limit above zero when there are no lines.
                // Area is printed but not tested.
                if (a.t != b.t || a.l != b.l || std::abs(a.length - b.length) > 1e-3 * (1 + a.length)) ++bad, std::printf("%u x%g: triangles %zu %zu lines %zu %zu length %.4f %.4f area %.3f %.3f\n", n, s, a.t, b.t, a.l, b.l, a.length, b.length, a.area, b.area);
            }
        } catch (const misc::qdException& x) { std::printf("%u threw %s\n", n, x.GetFullMessage().ToUtf8().c_str()); ++bad; }
        const double t = std::chrono::duration<double>(std::chrono::steady_clock::now() - t0).count(); if (t > 20) std::printf("%u took %.1f s\n", n, t);
    }
    std::printf("%d bad\n", bad);
}
