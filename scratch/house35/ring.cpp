// Area of a ring-shaped wall 0.2 mm thin between two circular passes at one height, in the picture; and of its straight gaps.
#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include <map>
#include <cstdio>
#include <cmath>
using namespace VerifierUtil;
struct Renderer : qdvAbstractRenderer
{
    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> triangles;
    void DeleteGroup(std::uint32_t g) override { triangles.erase(g); }
    // Assigning replaces what the group held, so a group that is sent twice doesn't count twice.
    void UpdateTriangles(std::uint32_t g, const qdvRenderTriangle* all, std::size_t n, const qdvRenderAttributeArrays&) override { triangles[g].assign(all, all + n); }
    void UpdateLines(std::uint32_t, const qdvRenderLine*, std::size_t) override {}
};
int main()
{
    for (float w : {0.1f, 0.2f, 0.3f}) for (float tool : {10.f, 5.f, 2.f}) for (float inner : {30.f, 15.f, 5.f, 2.f})
    {
        MillingHost host({0, 0, 0}, {120, 120, 10}, 0.5f);
        host.engine->SetTool(MillingHost::MakeEndMill(2 * tool, 60), 0);
        const float x = 60.1f, y = 60.07f;
        // The tool's near side leaves radius inner, and its far side on the second pass reaches
        // inner - w. For inner 30, tool 10 and w 0.2 the center runs at 40 and 19.8, which leaves
        // 29.8 to 30. Where no circle fits inside, the second pass is left out.
        for (float way : {inner + tool, inner - w - tool})
            if (way > 0) host.engine->CircularSweepCut(host.At(x + way, y, 5), 360, {x, y, 5}, {0, 0, 1}, 0, 0);
        Renderer renderer; host.engine->Render(&renderer);
        double area = 0; std::size_t count = 0;
        for (auto& [g, all] : renderer.triangles) for (auto& t : all) { ++count;
            const auto& [a, b, c] = t.positions;
            // A corner belongs to the ring if it lies at the top and at most 0.1 beside the wall.
            const auto in = [&](const auto& p) { const float r = std::hypot(p.x - x, p.y - y); return std::abs(p.z - 10) < 0.01f && r > inner - w - 0.1f && r < inner + 0.1f; };
            if (in(a) && in(b) && in(c)) area += Length(Cross(b - a, c - a)) / 2; }
        // For inner 30 and w 0.2 the ring has 3.14159 * (900 - 888.04) = 37.57. Without the inner
        // pass there is no ring, and 0 is printed as the area to expect.
        std::printf("w %.1f tool %2.0f inner %2.0f: %.2f of %.2f, %zu triangles\n", w, tool, inner, area, inner - w - tool > 0 ? M_PI * (inner * inner - (inner - w) * (inner - w)) : 0, count);
    }
}
