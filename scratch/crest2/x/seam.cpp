/*
 * Mills the same round ridge with two ball mills, one beside the other, and counts how often the
 * colour changes across it in the picture. For each shift aside and low, main cuts a fresh block,
 * renders it into Renderer, which keeps the triangles by group, and slices them at one y. The
 * slices are sorted by x, so a walk from left to right finds the runs of equal colour. Each shift
 * prints its count of runs with the start and colour of each.
 */
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include "tools/mills/qdSpherMill.h"
#include <array>
#include <cmath>
#include <cstdio>
#include <map>
#include <set>
#include <vector>
using VerifierUtil::qdvRenderLine; using VerifierUtil::qdvRenderTriangle;
struct Renderer : VerifierUtil::qdvAbstractRenderer {
    void DeleteGroup(std::uint32_t g) override { t.erase(g); }
    void UpdateTriangles(std::uint32_t g, const qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[g].assign(a, a + n); }
    void UpdateLines(std::uint32_t, const qdvRenderLine*, std::size_t) override {}
    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> t;
};
int main()
{
    for (float aside = 0; aside < 0.24f; aside += 0.03f)
    for (float low : {0.0f, 0.06f, 0.12f, 0.18f})
    {
        MillingHost host({0, 0, 0}, {8, 4, 4}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetDrawMode(VerifierUtil::WDM_TOOL);
        constexpr float kRadius = 3;
        const auto cut = [&](int n, float radius, float from, float to, float step)
        {
            host.engine->SetTool(MillingHost::MakeBallMill(2 * radius), n);
            for (float d = from; d < to; d += step)
            {
                const float x = 1 + aside + d;
                // Puts the centre of the ball at the distance kRadius + radius from an axis along
                // y at height 0.5 - low, so balls of both sizes touch the same cylinder of radius
                // 3. At d = 0 with radius 3 and low 0, the tip is at 0.5 + 6 - 3 = 3.5.
                const float z = 0.5f - low + std::sqrt((kRadius + radius) * (kRadius + radius) - d * d) - radius;
                host.engine->Cut(host.At(x, -9, z), host.At(x, 15, z));
            }
        };
        cut(0, 3, 0, 5.6f, 0.35f);
        cut(1, 1.5f, 2, 4.2f, 0.2f);
        Renderer r; host.engine->Render(&r);
        std::vector<std::array<float, 3>> at; // x, end, color
        for (auto& [g, all] : r.t) for (auto& t : all) {
            float lo = 1e9, hi = -1e9; bool in = false; const float y0 = 2.03f;
            // An edge counts if its ends lie on different sides of y0, so b.y - a.y is not zero in
            // the division. Slices that lie only on the bottom or on the outer sides in x never
            // set in.
            for (int i = 0; i < 3; ++i) { auto a = t.positions[i], b = t.positions[(i + 1) % 3]; if ((a.y < y0) != (b.y < y0)) { float s = (y0 - a.y) / (b.y - a.y), x = a.x + s * (b.x - a.x), z = a.z + s * (b.z - a.z); if (z > 0.01f && x < 7.99f && x > 0.01f) in = true; lo = std::min(lo, x); hi = std::max(hi, x); } }
            if (in && hi > lo) at.push_back({lo, hi, t.colors[0].red + 3 * t.colors[0].green + 9 * t.colors[0].blue});
        }
        std::sort(at.begin(), at.end());
        int runs = 0; float last = -1; std::string s; float start = 0;
        // Only a change from the slice before opens a run, so a colour that comes back later
        // counts again.
        for (auto& a : at) if (a[2] != last) { char b[40]; std::snprintf(b, 40, " %.2f:%.1f", a[0], a[2]); s += b; ++runs; last = a[2]; }
        std::printf("%.2f %.2f %d%s\n", aside, low, runs, s.c_str());
    }
}
