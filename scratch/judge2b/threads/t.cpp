/*
 * Turns a bevel and a thread on a bar and checks, in the rendered lines, how round the rim at the
 * top stays. Renderer collects what the engine sends, group by group, and offers measures of
 * lines, level areas and edges. The order in both tests is stock, bevel, thread tool, thread, then
 * Render into an empty Renderer. TurnBevel sets a tool of its own, so the thread tool must be set
 * after it.
 */
#include "geometry2d/qd2dLine.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/drills/qdDrill.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdRadMill.h"
#include "tools/mills/qdTaperMill.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"
#include "tools/turning/qdGenericExtrudedTool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <ranges>
#include <set>
#include <span>
#include <tuple>
#include <utility>

namespace
{
using VerifierUtil::qdvRenderLine;
using VerifierUtil::qdvRenderTriangle;

class Renderer : public VerifierUtil::qdvAbstractRenderer
{
public:
    // Lines and triangles use the same group numbers, so both must go, or old lines would still be
    // measured.
    void DeleteGroup(std::uint32_t group) override
    {
        triangles.erase(group);
        lines.erase(group);
    }
    void UpdateTriangles(std::uint32_t group, const qdvRenderTriangle* all, std::size_t count,
        const VerifierUtil::qdvRenderAttributeArrays&) override
    {
        // A group that is sent again replaces its former triangles instead of adding to them.
        triangles[group].assign(all, all + count);
    }
    void UpdateLines(std::uint32_t group, const qdvRenderLine* all, std::size_t count) override
    {
        lines[group].assign(all, all + count);
    }

    /// The length of the lines in the region, as far as they run in the direction.
    template <class IsInside>
    float MeasureLines(const MillingHost::Point& direction, const IsInside& isInside) const
    {
        float length = 0;
        for (const auto& [group, all] : lines)
            for (const qdvRenderLine& line : all)
                if (isInside((line.start + line.end) / 2))
                    length += std::abs(Dot(line.end - line.start, direction));
        return length;
    }

    /// The area of what lies level at a height.
    float MeasureFloor(float height, float left, float right) const
    {
        float area = 0;
        for (const qdvRenderTriangle& triangle : triangles | std::views::values | std::views::join)
        {
            const auto& [a, b, c] = triangle.positions;
            // A triangle that reaches beyond left or right with one corner is left out as a whole,
            // so the limits should lie where triangles end.
            const auto isThere = [&](const auto& p)
            { return std::abs(p.z - height) < 0.01f && p.x > left && p.x < right; };
            if (isThere(a) && isThere(b) && isThere(c))
                area += Length(Cross(b - a, c - a)) / 2;
        }
        return area;
    }

    // Triangles come with places and not with shared vertices, so corners at exactly the same
    // place are given one number first. Corners that differ by mere rounding stay apart, and the
    // edges between them don't match.
    std::size_t CountBadEdges() const
    {
        std::map<std::array<float, 3>, std::uint32_t> vertices;
        std::vector<cadcam::Corners> all;
        for (const qdvRenderTriangle& triangle : triangles | std::views::values | std::views::join)
            for (cadcam::Corners& corners = all.emplace_back(); const int corner : {0, 1, 2})
            {
                const auto& [x, y, z] = triangle.positions[corner];
                // emplace keeps the number of a place that is known already. A new one gets the
                // count so far: 0, 1, 2 and so on.
                corners[corner] = vertices.emplace(std::array{x, y, z}, vertices.size()).first->second;
            }
        return cadcam::GetTopology(all).badEdges;
    }

    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> triangles;
    std::map<std::uint32_t, std::vector<qdvRenderLine>> lines;
};

MillingHost::Tool MakeBallMill(double diameter)
{
    constexpr auto kMetric = MillingHost::kMetric;
    return misc::MakeAutoPointer<cadcam::qdSpherMill>(diameter, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
        cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric);
}

/// Of a turning tool, in its XZ plane.
MillingHost::Tool MakeInsert(std::span<const cadcam::qdTPoint2d<double>> corners)
{
    cadcam::qd2dContour<double> outline;
    // The remainder closes the outline: of four corners, the last line goes from 3 back to 0.
    for (std::size_t i = 0; i < corners.size(); ++i)
        outline.AddGeometry(
            misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % corners.size()]));
    using Part = cadcam::qdExtrudedSolidDefinition<double>;
    const Part insert({outline}, 1e-6, {0, 0, -3}, 0, MillingHost::kMetric);
    // The holder is given no outline.
    const Part nothing(MillingHost::kMetric);
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(insert),
        cadcam::qdHolderDefinition<double>(nothing), MillingHost::kMetric);
}

/// An insert for threads of 60 degrees. The tip is its width there.
MillingHost::Tool MakeThreadInsert(double depth, double tip)
{
    // Each flank leans 30 degrees, whose tangent is 1 / sqrt(3). For depth 1.1 and tip 0.22 this
    // is 0.11 + 0.635 = 0.745 to each side.
    const double side = tip / 2 + depth * std::numbers::inv_sqrt3;
    return MakeInsert(
        std::array<cadcam::qdTPoint2d<double>, 4>{{{0, -tip / 2}, {depth, -side}, {depth, side}, {0, tip / 2}}});
}

/// Of 45 degrees, on a bar around the Z axis that ends there.
void TurnBevel(MillingHost& host, float rim, float top)
{
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Holder(MillingHost::kMetric, Holder::InsertType::Diamond)}, 2.0, 0.4,
            6.35, 55.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // The tool moves 4 outward and 4 down, which makes the 45 degrees. For rim 5 and top 8 it goes
    // from x 4.066, z 9.5 to x 8.066, z 5.5.
    host.engine->Cut(at(rim - 0.934f, top + 1.5f), at(rim + 3.066f, top - 2.5f));
}
#include <cstdio>
// Tries 48 combinations of start, tip and nails and prints what it measures, but expects nothing.
// If BRIEF is set, even to nothing, just the totals are printed.
TEST(Rim, Try)
{
    double sum = 0; int bad = 0; const bool brief = getenv("BRIEF");
    constexpr float kTop = 8;
    for (const float start : {12.f, 11.5f}) for (const float tip : {0.18f, 0.22f}) for (const float nails : {0.185f, 0.1887f, 0.1923f, 0.196f, 0.2f, 0.204f, 0.208f, 0.213f, 0.217f, 0.22f, 0.24f, 0.25f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, nails, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(kTop, 6, {0, 0, 0}, {0, 0, 1}, {}, {});
        TurnBevel(host, 5, kTop);
        host.engine->SetTool(MakeThreadInsert(1.1, tip), 1);
        host.engine->ThreadCut({{4.93f, 0, start}, {}}, {{4.93f, 0, -3}, {}}, 1.75f, 0, true);
        Renderer renderer;
        host.engine->Render(&renderer);
        // The first line found replaces both start values, as the bar's radius is 6.
        float least = 9, most = 0, way = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (line.start.z == kTop)
            {
                const float place = std::hypot(line.start.x, line.start.y);
                // Both ends of a chord of a circle have the same distance from the axis, so a
                // round rim adds about 0 to way. Each step in or out adds its depth.
                least = std::min(least, place), most = std::max(most, place); if (line.end.z == kTop) way += std::abs(std::hypot(line.end.x, line.end.y) - place);
            }
        // The limits leave 0.02 around the thread's root at 4.93 and the rim at 5.
        sum += way; bad += most > 5.02f || least < 4.91f; if (!brief) std::printf("start %.1f tip %.2f nails %.4f least %.3f most %.3f way %.3f\n", start, tip, nails, least, most, way);
    }
    std::printf("SUM %.3f bad %d\n", sum, bad);
}
TEST(RenderedBoards, HaveARoundRimWhereAThreadBegins)
{
    constexpr float kTop = 8;
    struct Case
    {
        float nails;
        float radius;
        float rim;
        float root;
        float start;
        float pitch;
    };
    // In the first case the root at 6.08 is outside the rim at 6, so the thread doesn't reach it
    // at the top. In the others it cuts in, by 0.05 and 0.07.
    for (const auto& [nails, radius, rim, root, start, pitch] :
        {Case{0.25f, 7, 6, 6.08f, 11, 1.5f}, {0.1f, 5, 4.6f, 4.55f, 10, 2.4f}, {0.2f, 6, 5, 4.93f, 12, 1.75f}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, nails, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(kTop, radius, {0, 0, 0}, {0, 0, 1}, {}, {});
        TurnBevel(host, rim, kTop);
        host.engine->SetTool(MakeThreadInsert(1.1, 0.22), 1);
        // The thread starts above the bar's top and ends below its foot, so it runs through the
        // whole length.
        host.engine->ThreadCut({{root, 0, start}, {}}, {{root, 0, -3}, {}}, pitch, 0, true);
        Renderer renderer;
        host.engine->Render(&renderer);
        // Without a line at the top these values stay, and both checks below fail, since no rim is
        // near 9 or 0.
        float least = 9;
        float most = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (line.start.z == kTop)
            {
                const float place = std::hypot(line.start.x, line.start.y);
                least = std::min(least, place), most = std::max(most, place);
            }
        // The thread can move the rim inward to its root but not outward: 6 is expected in the
        // first case, 4.55 and 4.93 in the others.
        EXPECT_NEAR(least, std::min(rim, root), 0.02f);
        EXPECT_NEAR(most, rim, 0.02f);
    }
}
}
