/*
 * Mills two rings with different tools at a range of precisions, then checks the lines drawn near
 * the top of what is left in the middle. The renderer collects lines per group during Render, and
 * main picks those near the circle of kRadius. For each precision it prints how many start off the
 * circle, and the total length beside the full circumference, about 100.5.
 */
#include <ranges>
#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include "tools/mills/qdRadMill.h"
#include <cstdio>
#include <cmath>
#include <map>
#include <vector>
#include <numbers>
using namespace VerifierUtil;
class Renderer : public VerifierUtil::qdvAbstractRenderer
{
public:
    void DeleteGroup(std::uint32_t group) override
    {
        triangles.erase(group);
        lines.erase(group);
    }
    void UpdateTriangles(std::uint32_t group, const qdvRenderTriangle* all, std::size_t count,
        const VerifierUtil::qdvRenderAttributeArrays&) override
    {
        triangles[group].assign(all, all + count);
    }
    void UpdateLines(std::uint32_t group, const qdvRenderLine* all, std::size_t count) override
    {
        lines[group].assign(all, all + count);
    }

    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> triangles;
    std::map<std::uint32_t, std::vector<qdvRenderLine>> lines;
};
// Goes round in two half turns about z, from right to left and back, so that no cut ends where it
// starts.
void MillCircle(MillingHost& host, float x, float y, float z, float radius)
{
    const auto left = MillingHost::At(x - radius, y, z);
    const auto right = MillingHost::At(x + radius, y, z);
    host.engine->CircularCut(right, left, {x, y, z}, {0, 0, 1});
    host.engine->CircularCut(left, right, {x, y, z}, {0, 0, 1});
}
int main()
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 16;
    for (const float precision : {0.3f, 0.4f, 0.5f, 0.6f, 0.7f, 0.8f, 0.9f, 1.0f, 1.2f})
    {
        // A new host for each precision, so that no cut carries over.
        MillingHost host({-24, -24, 0}, {24, 24, 20}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        MillCircle(host, 0, 0, 5, kRadius + 3 + 5);
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdRadMill>(4, cadcam::MakeCylinderHolder(40, 30, kMetric), 40, 6,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 3, cadcam::qdRadMill::Shoulder(10, 40, kMetric), kMetric), 1);
        MillCircle(host, 0, 0, 17, kRadius + 3 + 2);
        Renderer renderer; host.engine->Render(&renderer);
        float length = 0; int bad = 0;
        // A line is judged by its start alone: above 19 and within 18 of the axis. At precision
        // 0.5 the start may stray 0.1 from 16, so 16.15 is bad; its length is added all the same.
        for (auto& [g, l] : renderer.lines) for (auto& line : l)
            { const float e[6] = {line.start.x, line.start.y, line.start.z, line.end.x, line.end.y, line.end.z}; if (e[2] > 19 && std::hypot(e[0], e[1]) < kRadius + 2) { bad += std::abs(std::hypot(e[0], e[1]) - kRadius) > 0.2f * precision; length += std::hypot(e[0] - e[3], e[1] - e[4], e[2] - e[5]); } }
        std::printf("%g: bad %d length %g of %g\n", precision, bad, length, 2 * std::numbers::pi * kRadius);
    }
}
