// bores FIRST COUNT [v]: random bores on height fields; prints those whose wall isn't round: normals and places of its triangles, and lines on it.
// g++ -std=c++20 -O2 -I WORKTREE bores.cpp LIB/libqdVerifier.so.1 -Wl,-rpath,LIB -o bores
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include <map>
#include <random>
#include <cstdio>
#include <cmath>
#include <numbers>
// Mills random bores into a block and reports those whose wall, as rendered, isn't round. R keeps
// the latest triangles and lines of each group the engine sends. For each number main draws a
// bore, mills it by a helix, by full circles or by both, renders it into R and compares what lies
// on the wall with the ideal cylinder. Three measures decide: how far normals turn, how far
// corners lie off, and the height of lines drawn on the wall.
struct R : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override { t.erase(g), l.erase(g); }
    // Assigning replaces the group's old content, so a group sent again isn't counted twice.
    void UpdateTriangles(std::uint32_t g, const VerifierUtil::qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[g].assign(a, a + n); }
    void UpdateLines(std::uint32_t g, const VerifierUtil::qdvRenderLine* a, std::size_t n) override { l[g].assign(a, a + n); }
    std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderTriangle>> t; std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderLine>> l;
};
int main(int n, char** w)
{
    const unsigned first = atoi(w[1]), count = atoi(w[2]); int bad = 0;
    for (unsigned id = first; id < first + count; ++id)
    {
        std::mt19937 g(id); auto u = [&](float a, float b) { return std::uniform_real_distribution<float>(a, b)(g); };
        // Half of the values go to the nearest 0.5, a quarter to the nearest 0.01 and a quarter
        // stay as drawn: 3.274 becomes 3.5, 3.27 or 3.274.
        const auto round = [&](float v) { return g() % 2 ? std::round(v * 2) / 2 : g() % 2 ? std::round(v * 100) / 100 : v; };
        // The mill's centre runs on radius, so the wall stands half a mill further out, at r.
        const float spacing = u(0.1, 0.5), x = round(u(18, 22)), y = round(u(18, 22)), mill = round(u(3, 8)), radius = round(u(2, 9)), r = radius + mill / 2;
        // Kind 1 is circles alone and kind 2 a helix alone, both 0.3 through the bottom at z 0.
        // The others do both and leave a floor at a height of 1 to 8.
        const int kind = g() % 4; const float pitch = round(u(1, 4)), deep = kind == 1 || kind == 2 ? -0.3f : round(u(1, 8));
        MillingHost h({0, 0, 0}, {40, 40, 14}, spacing);
        h.engine->SetTool(h.MakeEndMill(mill, 40), 0);
        const float turns = (14 - deep) / pitch, a0 = round(u(0, 6));
        const auto at = [&](float a, float z) { return h.At(x + radius * std::cos(a), y + radius * std::sin(a), z); };
        if (kind != 1) h.engine->CircularSweepCut(at(a0, 14), 360 * turns, {x, y, 14}, {0, 0, 1}, deep - 14, 0);
        // The helix ends at a0 plus its whole turns, so the circle starts from that angle. It is
        // cut as two halves.
        if (kind != 2) { const float a = a0 + turns * 2 * std::numbers::pi_v<float>; h.engine->CircularCut(at(a, deep), at(a + 3.14159265f, deep), {x, y, deep}, {0, 0, 1}); h.engine->CircularCut(at(a + 3.14159265f, deep), at(a, deep), {x, y, deep}, {0, 0, 1}); }
        R s; h.engine->Render(&s);
        // A helix alone leaves a sloping end, so lines below z 5 don't count for it.
        float turn = 0, off = 0, line = 0, tx = 0, ty = 0; const float low = kind == 2 ? 5 : std::max(deep, 0.f) + 0.01f;
        // Only nearly upright triangles with some area that reach the top edge at z 14 are taken
        // as wall.
        for (auto& [k, v] : s.t) for (auto& t : v) { const auto& [a, b, c] = t.positions; const auto f = Cross(b - a, c - a); if (std::abs(f.z) > 0.3f * Length(f) || Length(f) < 1e-6f || std::max({a.z, b.z, c.z}) < 13.9f) continue;
            const float m = std::hypot((a.x + b.x + c.x) / 3 - x, (a.y + b.y + c.y) / 3 - y); if (std::abs(m - r) > 0.5f) continue;
            // The wall of a bore faces its axis, so the ideal normal points from the corner to the
            // centre. Turn is the length of the difference: 0.1 is about 6 degrees.
            for (int i = 0; i < 3; ++i) { auto p = t.positions[i]; const MillingHost::Point in = Normalized(MillingHost::Point{x - p.x, y - p.y, 0}); if (float e = Length(t.normals[i] - in); e > turn) turn = e, tx = p.x, ty = p.y; if (float o = std::abs(std::hypot(p.x - x, p.y - y) - r); o > off) { off = o; if (n > 4) std::printf("  off %.4f at %.4f %.4f %.4f\n", o, p.x, p.y, p.z); } } }
        for (auto& [k, v] : s.l) for (auto& t : v) if (std::abs(std::hypot(t.start.x - x, t.start.y - y) - r) < 0.5f) if (const auto m = (t.start + t.end) / 2; m.z > low && m.z < 13.99f) line += std::abs(t.end.z - t.start.z);
        // Any line on the wall between low and the top edge makes a bore bad. One argument after
        // COUNT prints each bore, and two also print its corners and lines.
        if (n>4) for (auto& [k, v] : s.l) for (auto& t : v) if (std::abs(t.start.z-t.end.z)>0.1 && std::abs(std::hypot(t.start.x - x, t.start.y - y) - r) < 0.5f) std::printf("   %.4f %.4f %.4f - %.4f %.4f %.4f\n", t.start.x,t.start.y,t.start.z,t.end.x,t.end.y,t.end.z); const bool isBad = turn > 0.1f || off > 0.1f * spacing || line > 0; bad += isBad;
        if (isBad || n > 3) std::printf("%u kind %d spacing %.4f at %g %g r %g: turn %.3f (%.3f %.3f) off %.4f (%.3f) line %.2f\n", id, kind, spacing, x, y, r, turn, tx, ty, off, off / spacing, line);
    }
    std::printf("%d bad\n", bad);
}
