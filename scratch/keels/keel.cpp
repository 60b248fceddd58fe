/*
 * Measures how much of a ridge line is still drawn after a ball mill has dabbed at it. The mill
 * first cuts two flanks that meet in a ridge along x, then touches the ridge at 15 places. The
 * engine renders into a Renderer that keeps the lines, and main adds up the length of those that
 * run along the ridge.
 */
#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include "tools/mills/qdSpherMill.h"
#include <map>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <vector>
using namespace VerifierUtil;
// Keeps the latest lines of each group, as an update replaces what the group had before. Triangles
// are ignored.
struct Renderer : qdvAbstractRenderer
{
    std::map<std::uint32_t, std::vector<qdvRenderLine>> lines;
    void DeleteGroup(std::uint32_t g) override { lines.erase(g); }
    void UpdateTriangles(std::uint32_t, const qdvRenderTriangle*, std::size_t, const qdvRenderAttributeArrays&) override {}
    void UpdateLines(std::uint32_t g, const qdvRenderLine* a, std::size_t n) override { lines[g].assign(a, a + n); }
};
int main(int n, char** w)
{
    constexpr float kSlope = 0.35f;
    constexpr float kBall = 5;
    constexpr MillingHost::Point kTurn{0.08f, -0.1f, 0}; // of the surface in these nails
    // A ball resting on a slope has its lowest point above the surface there, because it touches
    // further up the slope. With radius 5 and slope 0.35 that is about 0.297.
    const float onFlank = kBall * (std::hypot(1.0f, kSlope) - 1);
    // Places the ball so that it meets the ridge off its lowest point, in the direction of kTurn,
    // and then 0.01 deeper. That comes to about -0.051.
    const float onRidge = kBall * (std::sqrt(1 - Dot(kTurn, kTurn)) - 1) - 0.01f;
    MillingHost host({0, 0, 0}, {520, 32, 20}, 0.5f); // on long ones, surfaces turn more within a triangle
    constexpr auto kMetric = MillingHost::kMetric;
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(2 * kBall, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45, cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric), 0);
    // Each pass climbs from 22 beside the ridge up to y 16, where both flanks reach a height of
    // 15.
    for (float x = 0; x <= 64; x += 0.5f)
        for (const float side : {-1.0f, 1.0f})
            host.engine->Cut(
                host.At(x, 16 + 22 * side, 15 + onFlank - 22 * kSlope), host.At(x, 16, 15 + onFlank));
    for (float x = 2; x < 62; x += 4)
    {
        const auto place = host.At(x + kBall * kTurn.x, 16 + kBall * kTurn.y, 15 + onRidge);
        host.engine->Cut(place, place);
    }
    Renderer r; host.engine->Render(&r);
    float sum = 0; int count = 0;
    // Both ends must be within 0.3 of the ridge in y. Lines that start at x 60 or beyond, near the
    // end of the cuts, are left out.
    for (auto& [g, all] : r.lines) for (auto& l : all) if (std::abs(l.start.y - 16) < 0.3f && std::abs(l.end.y - 16) < 0.3f && l.start.x < 60) sum += std::abs(l.end.x - l.start.x), ++count;
    std::printf("%.2f (%d) ", sum, count);
}
