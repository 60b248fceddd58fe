// scan: how long the upright lines on walls of stepped slots are, for turned and shifted slots. Build: see README.
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <map>
#include <vector>
using namespace VerifierUtil;
// Measures upright lines on slot walls and checks that the triangles close. R gathers what the
// engine renders: lines by group, where an update replaces the group's old ones, and a balance for
// each triangle edge. main cuts a slot and a second, slightly different cut into a new block for
// each turn and shift, renders into a new R and adds up the lines.
struct R : qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override { lines.erase(g); }
    void UpdateTriangles(std::uint32_t, const qdvRenderTriangle* all, std::size_t n, const qdvRenderAttributeArrays&) override
    {
        for (std::size_t i = 0; i < n; ++i) for (int k = 0; k < 3; ++k)
        {
            const auto &a = all[i].positions[k], &b = all[i].positions[(k + 1) % 3];
            const std::array<float, 3> p{a.x, a.y, a.z}, q{b.x, b.y, b.z};
            // An edge counts +1 one way and -1 the other, so two neighbours with the same winding
            // cancel to 0. Edges without length are left out.
            if (p != q) edges[std::minmax(p, q)] += p < q ? 1 : -1;
        }
    }
    std::map<std::pair<std::array<float, 3>, std::array<float, 3>>, int> edges;
    int Open() const { int n = 0; for (auto& [e, k] : edges) n += k != 0; return n; }
    void UpdateLines(std::uint32_t g, const qdvRenderLine* all, std::size_t n) override { lines[g].assign(all, all + n); }
    std::map<std::uint32_t, std::vector<qdvRenderLine>> lines;
};
using P = MillingHost::Point;
int main(int argc, char** argv)
{
    const int n = argc > 1 ? atoi(argv[1]) : 40;
    const char* names[] = {"deeper", "plunged", "ramp", "wedge", "wider above"};
    const int only = argc > 2 ? atoi(argv[2]) : -1; // scan I KIND: lists the lines of one
    for (int kind = std::max(only, 0); kind < (only < 0 ? 5 : only + 1); ++kind)
    {
        int bad = 0, open = 0; float sum = 0, worst = 0; int at = 0;
        for (int i = only < 0 ? 0 : n; i < n + (only >= 0); ++i)
        {
            // Every fourth slot stays unturned. The shift moves the walls against the nails: slot
            // 5 is turned by 1.85 and shifted by 0.0685.
            const float a = i % 4 == 0 ? 0 : 0.37f * i, o = 0.0137f * i;
            MillingHost host({0, 0, 0}, {46, 40, 30}, 0.25f);
            host.engine->SetTool(host.MakeEndMill(10, 60), 0);
            const P d{std::cos(a), std::sin(a), 0}, m{23 + o, 20 + o, 0}, side{-d.y, d.x, 0};
            const auto on = [&](float s, float z, float off = 0) { return MillingHost::Frame{m + d * s + side * off + P{0, 0, z}, {}}; };
            // 60 each way clears the block, whose half diagonal is 30.5.
            host.engine->Cut(on(-60, 20), on(60, 20));
            if (kind == 0) host.engine->Cut(on(0, 8), on(60, 8));
            if (kind == 1) host.engine->Cut(on(0, 32), on(0, 8));
            if (kind == 2) host.engine->Cut(on(0, 20), on(12, 8));
            // Falls 12 over a length of 12, a ramp of 45 degrees.
            if (kind == 3) host.engine->Cut(on(-60, 10, -0.6f), on(60, 10, 0.6f));
            if (kind == 4) host.engine->Cut(on(0, 10, 0.01f), on(60, 10, 0.01f));
            R r; host.engine->Render(&r);
            float length = 0; open += r.Open();
            for (auto& [g, all] : r.lines) for (auto& l : all)
            {
                const P c = (l.start + l.end) / 2;
                // Leaves out the block's own sides and lines that aren't nearly upright: one 2
                // high may lean by less than 0.2.
                if (c.x > 0.1f && c.x < 45.9f && c.y > 0.1f && c.y < 39.9f && std::hypot(l.end.x - l.start.x, l.end.y - l.start.y) < 0.1f * std::abs(l.end.z - l.start.z)) { length += std::abs(l.end.z - l.start.z); if (only >= 0) { const P w = c - m; std::printf("%.4f %.4f z %.2f %.2f: along %.4f aside %.4f | nails %.4f %.4f\n", c.x, c.y, l.start.z, l.end.z, Dot(w, d), Dot(w, side), c.x / 0.25f, c.y / 0.25f); } }
            }
            // Up to 0.5 in all doesn't make a slot bad, but still goes into the sum.
            bad += length > 0.5f; sum += length; if (length > worst) worst = length, at = i;
        }
        std::printf("%-12s %3d of %d with lines, %6.1f mm, most %5.1f at %d, %d open edges\n", names[kind], bad, n, sum, worst, at, open);
    }
}
