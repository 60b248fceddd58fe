/*
 * Compares the level area that two full circular cuts leave on top of a 60 by 60 block with the
 * area computed by hand, for two values of p. Each round builds a host, sets the tool, cuts and
 * renders into a fresh Renderer. MeasureFloor reads what Render has put there, so it has to come
 * last.
 */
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
    void UpdateTriangles(std::uint32_t g, const qdvRenderTriangle* all, std::size_t n, const qdvRenderAttributeArrays&) override { triangles[g].assign(all, all + n); }
    void UpdateLines(std::uint32_t, const qdvRenderLine*, std::size_t) override {}
    float MeasureFloor(float height) const { float area = 0; for (auto& [g, all] : triangles) for (auto& t : all) { const auto& [a, b, c] = t.positions; const auto is = [&](auto& p) { return std::abs(p.z - height) < 0.01f; }; if (is(a) && is(b) && is(c)) area += Length(Cross(b - a, c - a)) / 2; } return area; }
};
int main()
{
    for (float p : {0.5f, 0.3f})
    {
        MillingHost host({0, 0, 0}, {60, 60, 10}, p);
        host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 0);
        // The tool is 10 wide, so the passes clear radii 15 to 25 and 4.8 to 14.8. A ring 0.2 thin
        // and a round island stay.
        for (const float way : {20.0f, 9.8f})
            host.engine->CircularSweepCut(host.At(30 + way, 30, 5), 360, {30, 30, 5}, {0, 0, 1}, 0, 0);
        Renderer r; host.engine->Render(&r);
        // 3600 - 596 * 3.14159 is about 1727.61.
        std::printf("%.1f: %.3f of %.3f\n", p, r.MeasureFloor(10), 3600 - M_PI * (25 * 25 - 15 * 15 + 14.8 * 14.8 - 4.8 * 4.8));
    }
}
