/*
 * Searches random cuts for cases where the lines the engine draws change with the HOOKOLD
 * variable. A seed gives parallel passes of a ball mill along a curved surface; Lines cuts and
 * renders them, once with the variable set and once without, and sums the length of the lines away
 * from the border. Seeds whose two sums differ are printed with their settings.
 */
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include <random>
#include <map>
#include <cstdio>
#include <cstdlib>
#include <cmath>
using VerifierUtil::qdvRenderLine; using VerifierUtil::qdvRenderTriangle;
// Keeps the lines by group, as the engine updates or deletes them, and drops the triangles.
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override { lines.erase(g); }
    void UpdateTriangles(std::uint32_t, const qdvRenderTriangle*, std::size_t, const VerifierUtil::qdvRenderAttributeArrays&) override {}
    void UpdateLines(std::uint32_t g, const qdvRenderLine* a, std::size_t n) override { lines[g].assign(a, a + n); }
    std::map<std::uint32_t, std::vector<qdvRenderLine>> lines;
};
using P = MillingHost::Point;
struct Job { float nails; double ball; std::vector<std::array<P, 2>> moves; };
constexpr float kSize = 8;
float Lines(const Job& job, bool old)
{
    if (old) setenv("HOOKOLD", "1", 1); else unsetenv("HOOKOLD");
    MillingHost host({0, 0, 0}, {kSize, kSize, 12}, job.nails, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeBallMill(job.ball), 0);
    for (const auto& [a, b] : job.moves) host.engine->Cut(host.At(a.x, a.y, a.z), host.At(b.x, b.y, b.z));
    Renderer r; host.engine->Render(&r);
    float length = 0;
    // A line counts by its midpoint, more than 1 inside the sides and below 11, so that the edges
    // of the stock stay out of the sum.
    for (const auto& [g, all] : r.lines) for (const auto& l : all)
        { const P m = (l.start + l.end) / 2; if (m.x > 1 && m.x < kSize - 1 && m.y > 1 && m.y < kSize - 1 && m.z < 11) length += Length(l.end - l.start); }
    return length;
}
int main(int, char** w)
{
    for (int seed = atoi(w[1]); seed < atoi(w[2]); ++seed)
    {
        std::mt19937 g(seed);
        const auto r = [&](float a, float b) { return std::uniform_real_distribution<float>(a, b)(g); };
        const auto q = [&](float a, float b, float unit) { return std::round(r(a, b) / unit) * unit; };
        Job job{q(0.26f, 0.5f, 0.02f), 3, {}};
        const float a = q(0, 3.1f, 0.1f), u = q(-1.2f, 1.2f, 0.1f), v = q(-1.2f, 1.2f, 0.1f), c = q(-0.08f, 0.08f, 0.02f), e = c, step = q(0.2f, 0.6f, 0.05f), piece = q(1, 4, 0.5f);
        // Slope widens the gap between passes: u = 1.2 with v = 0 turns a step of 0.35 into about
        // 0.55, which is kept.
        if (step * std::sqrt(1 + u * u + v * v) > 0.635f || step * std::sqrt(1 + u * u + v * v) < 0.53f) continue;
        const auto f = [&](float x, float y) { return 6 + u * (x - 4) + v * (y - 4) + c * (x - 4) * (x - 4) + e * (y - 4) * (y - 4); };
        const P way{std::cos(a), std::sin(a), 0};
        // Half the diagonal of the square is 5.66, so passes from -6 to 6 reach over it at any
        // angle a.
        for (float s = -6; s < 6; s += step)
            for (float t = -6; t < 6; t += piece)
            {
                P p[2];
                for (int i = 0; i < 2; ++i) { const float q = t + i * piece; p[i] = P{4 + way.x * q - way.y * s, 4 + way.y * q + way.x * s, 0}; p[i].z = f(p[i].x, p[i].y); }
                job.moves.push_back({p[0], p[1]});
            }
        const float o = Lines(job, true);
        // Seeds with no lines or with many are dropped before the second run.
        if (o == 0 || o > 6) continue;
        const float n = Lines(job, false);
        if (n == o) continue;
        printf("%d: old %.3f new %.3f nails %.4f a %.3f u %.3f v %.3f c %.3f e %.3f step %.3f piece %.3f\n", seed, o, n, job.nails, a, u, v, c, e, step, piece);
        fflush(stdout);
        if (n > 0) continue;
    }
}
