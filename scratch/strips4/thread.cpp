/*
 * Cuts a falling spiral around a cylinder and measures how far the lines near its top stray
 * inwards or outwards. Neighbouring cuts share a pose, so the path has no gaps. After the last cut
 * one Render fills the maps, and main adds up the change of radius between the ends of each chosen
 * line; a line whose ends are equally far from the axis adds 0.
 */
#include "tools/mills/qdChamferMill.h"
#include <ranges>
#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include "tools/mills/qdRadMill.h"
#include <cstdio>
#include <cstdlib>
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

int main(int argc, char** argv)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 12;
    // The host wants a box; the cylinder set next is the stock that is cut.
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(kTop, 10.2f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.04, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 6.93,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 30, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // Turns 10 degrees a step and falls 2.5 a turn, 8.6 from the axis, pointing outwards. Height
    // starts at 13.7, is 11.2 at step 36 and 8.7 at step 72, after two turns.
    const auto at = [](int step) -> MATH::Frame<float>
    {
        const float angle = static_cast<float>(step) * std::numbers::pi_v<float> / 18;
        const MillingHost::Point outwards{std::cos(angle), std::sin(angle), 0};
        return {outwards * 8.6f + MillingHost::Point{0, 0, kTop + 1.7f - 2.5f * static_cast<float>(step) / 36},
            MATH::Quaternion<float>::FromDirection(outwards, 0)};
    };
    for (int step = 0; step < 72; ++step)
        host.engine->Cut(at(step), at(step + 1));
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0;
    // Lines are chosen by their start: above 11.7 and less than 9.7 from the axis.
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const float radius = std::hypot(line.start.x, line.start.y);
                line.start.z > kTop - 0.3f && radius < 9.7f) {
                const float w = std::abs(std::hypot(line.end.x, line.end.y) - radius);
                way += w;
                // A line from radius 9 to 9.05 is printed, one to 9.02 only if there is an
                // argument; both count in way.
                if (w > 0.03 || argc > 1) std::printf("%.3f  %.3f %.3f %.3f > %.3f %.3f %.3f\n", w, line.start.x, line.start.y, line.start.z, line.end.x, line.end.y, line.end.z); }
    std::printf("way %g\n", way);
}
