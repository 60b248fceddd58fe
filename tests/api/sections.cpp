/*
 * Checks plane sections through stock, and the height of the stock over a region of such a plane,
 * against areas and heights worked out from the cuts. The fixture cuts one workpiece in its
 * constructor, so tests that use its host begin with the same groove and slope, while others build
 * hosts of their own. Sections come as one list of outlines for each level, with holes as children
 * of the outline around them and islands as children of holes.
 */
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"

#include <gtest/gtest.h>

#include <numbers>

namespace
{
using Point = MillingHost::Point;
using Node = VerifierUtil::qdPolyLine3dTreeNode;

/// Of a closed line in space, by the normal on whose side it runs counter-clockwise.
double GetArea(const Node& node, const Point& normal)
{
    const auto& points = node.polyLine.GetPoints();
    Point sum;
    // A fan of triangles from the first point. Where the outline is concave, triangles that turn
    // the other way cancel what lies outside. The repeated end point adds zero.
    for (std::size_t i = 1; i < points.size(); ++i)
        sum += Cross(points[i - 1] - points[0], points[i] - points[0]);
    return Dot(sum, Normalized(normal)) / 2;
}

Node MakeRectangle(const Point& low, const Point& high)
{
    return {cadcam::qd3dPolyLine<float>({low, {high.x, low.y, low.z}, high, {low.x, high.y, high.z}, low}), {}};
}

class Sections : public testing::TestWithParam<VerifierUtil::WorkpieceRepresentations>
{
protected:
    /// Stock with a ring-shaped groove 10 deep and a slope beside it.
    Sections()
    {
        // The mill is 10 wide and its centre runs on radius 15, so the groove reaches from radius
        // 10 to 20, with its floor at z = 30.
        m_host.engine->SetTool(m_host.MakeEndMill(10, 40), 0);
        m_host.engine->CircularCut(m_host.At(15, 30, 30), m_host.At(45, 30, 30), {30, 30, 30}, {0, 0, 1});
        m_host.engine->CircularCut(m_host.At(45, 30, 30), m_host.At(15, 30, 30), {30, 30, 30}, {0, 0, 1});
        m_host.engine->SetTool(m_host.MakeEndMill(2, 40), 0);
        for (float y = 0; y <= 60; y += 1)
            m_host.engine->Cut(m_host.At(60, y, 40), m_host.At(110, y, 30));
    }

    MillingHost m_host{{0, 0, 0}, {100, 60, 40}, 0.5f, GetParam()};
};

TEST_P(Sections, AreNestedLines)
{
    // Levels count in lengths of the direction, which need not be 1: with (0, 0, 2) the level 70.5
    // is the plane z = 35.25, and 1000 lies above the stock.
    const auto sections = m_host.engine->GetIntersectionPlanesStock({0, 0, 2}, {40, 70.5f, 1000});
    ASSERT_EQ(sections->size(), 3u);
    ASSERT_EQ((*sections)[0].size(), 1u);
    EXPECT_NEAR(GetArea((*sections)[0][0], {0, 0, 1}), 6000, 20);
    EXPECT_TRUE((*sections)[0][0].children.empty());
    EXPECT_TRUE((*sections)[2].empty());

    ASSERT_EQ((*sections)[1].size(), 1u);
    const Node& outline = (*sections)[1][0];
    ASSERT_EQ(outline.children.size(), 1u);
    const Node& groove = outline.children[0];
    ASSERT_EQ(groove.children.size(), 1u);
    EXPECT_NEAR(std::abs(GetArea(groove, {0, 0, 1})), std::numbers::pi * 400, 25);
    EXPECT_NEAR(std::abs(GetArea(groove.children[0], {0, 0, 1})), std::numbers::pi * 100, 15);
    for (const Point& point : groove.polyLine.GetPoints())
        EXPECT_NEAR(point.z, 35.25, 1e-4);

    // At x = 30 the plane crosses the ring twice, at y from 10 to 20 and from 40 to 50.
    const auto upright = m_host.engine->GetIntersectionPlanesStock({1, 0, 0}, {30});
    ASSERT_EQ((*upright)[0].size(), 1u);
    EXPECT_NEAR(GetArea((*upright)[0][0], {1, 0, 0}), 60 * 40 - 2 * 10 * 10, 10);
    EXPECT_TRUE(m_host.engine->GetIntersectionPlanesStock({1, 0, 0}, {})->empty());
}

TEST_P(Sections, HaveTheMaterialRightBelowAFace)
{
    MillingHost host({0, 0, 0}, {50, 40, 20}, 0.5f, GetParam());
    host.engine->SetTool(host.MakeEndMill(10, 40), 1);
    host.engine->Cut(host.At(-10, 20, 10), host.At(60, 20, 10));
    // The floor of the slot is at z = 10. The levels are only 0.01 off a face, far less than the
    // precision of 0.5.
    const auto sections = host.engine->GetIntersectionPlanesStock({0, 0, 1}, {9.99f, 10.01f, 19.99f});
    const std::array<std::size_t, 3> expected{1, 2, 2}; // with the floor of the slot, and beside it
    for (std::size_t i = 0; i < expected.size(); ++i)
        EXPECT_EQ((*sections)[i].size(), expected[i]) << i;
}

/// The mesh wavers there, more or less so with each precision.
TEST_P(Sections, ShowASlotWholeOrNotAtAllInItsWall)
{
    for (const float precision : {0.5f, 0.4f, 0.3f, 0.25f, 0.2f, 0.15f, 0.1f})
    {
        const MillingHost host({0, 0, 0}, {30, 40, 20}, precision, GetParam());
        host.engine->SetTool(host.MakeEndMill(10, 40), 1);
        host.engine->Cut(host.At(15, 15, 8), host.At(15, 25, 8));
        // Both planes lie exactly in a wall of the slot, which is 10 wide around x = 15.
        const auto sections = host.engine->GetIntersectionPlanesStock({1, 0, 0}, {10, 20});
        for (const auto& section : *sections)
        {
            ASSERT_EQ(section.size(), 1u);
            const double slot = 40 * 20 - GetArea(section[0], {1, 0, 0});
            // In the wall either answer will do, nothing or the full 10 by 12, but no part of it.
            // The 60 is half of 120 and picks the nearer one.
            EXPECT_NEAR(slot, slot > 60 ? 10 * 12 : 0, 15) << precision;
        }
    }
}

TEST_P(Sections, TellHowHighTheStockIsInThem)
{
    const auto getTop = [&](const Point& direction, float level, const std::vector<Node>& region)
    {
        Point point;
        const float height = m_host.engine->GetRemainingStockHeight(direction, level, region, point);
        return std::pair(height, point);
    };
    EXPECT_NEAR(getTop({0, 0, 1}, 0, {MakeRectangle({12, 28, 0}, {18, 32, 0})}).first, 30, 0.06);
    EXPECT_NEAR(getTop({0, 0, 1}, 2, {MakeRectangle({12, 28, 0}, {28, 32, 0})}).first, 38, 0.06);
    EXPECT_NEAR(getTop({0, 0, 2}, 4, {MakeRectangle({12, 28, 0}, {28, 32, 0})}).first, 38, 0.06);

    // On the slope it's the border of the region, be that far from all nails.
    const auto [height, point] = getTop({0, 0, 1}, 0, {MakeRectangle({80.1f, 20.1f, 0}, {80.2f, 20.2f, 0})});
    // The mill reaches 1 ahead of its centre, so the floor at x = 80.1 was cut with the centre at
    // 81.1, which is 21.1 beyond the start: 40 - 4.22 = 35.78.
    EXPECT_NEAR(height, 40 - 0.2 * 21.1, 0.05);
    EXPECT_NEAR(point.x, 80.1, 0.001);
    EXPECT_NEAR(point.z, height, 0.001);

    Node aroundIsland = MakeRectangle({17, 17, 0}, {43, 43, 0});
    EXPECT_NEAR(getTop({0, 0, 1}, 0, {aroundIsland}).first, 40, 0.06);
    // The hole reaches 11 from the centre, past the island's radius of 10, and the outer corners
    // 18.4, short of 20. Only the groove is left in the region.
    aroundIsland.children.push_back(MakeRectangle({19, 19, 0}, {41, 41, 0}));
    EXPECT_NEAR(getTop({0, 0, 1}, 0, {aroundIsland}).first, 30, 0.06);
}

TEST_P(Sections, NeedARegionWithClosedLines)
{
    // Begins with other values than the result, so that the reset to zero shows.
    Point point{1, 1, 1};
    EXPECT_EQ(m_host.engine->GetRemainingStockHeight({0, 0, 1}, 0, {}, point), -3e38f);
    EXPECT_EQ(point, Point());
    Node open = MakeRectangle({0, 0, 0}, {10, 10, 0});
    open.polyLine.GetPoints().pop_back();
    EXPECT_EQ(GetError(
                  [&] {
                      m_host.engine->GetRemainingStockHeight({0, 0, 1}, 0, {open}, point);
                  }),
        "Found an open polyline. Cannot check if points are inside / outside of this polyline.");
}

/// Triangles of fine parts reach into the larger cells beside them.
TEST(SectionsOfRefinedStock, AreWholeBesideFineParts)
{
    MillingHost host({0, 0, 0}, {100, 40, 10}, 2, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeBallMill(6), 0);
    host.engine->Cut(host.At(-10, 20, 6), host.At(110, 20, 6));
    host.engine->Cut(host.At(-10, 8, 6), host.At(110, 30, 6));
    host.engine->Refine({{{-1, -1, -1}, {101, 41, 11}, 8, 0}});
    host.engine->Cut(host.At(5, 5, 8), host.At(5, 15, 8)); // up to 29 it gets coarse again
    const auto sections = host.engine->GetIntersectionPlanesStock({1, 0, 0}, {28.5f});
    // The planes lie on both sides of x = 29 but should show nearly the same profile: the cut at x
    // = 5 is far away, and the slanted one moves by only about 0.14 in y between them.
    const auto besideParts = host.engine->GetIntersectionPlanesStock({1, 0, 0}, {29.25f});
    ASSERT_EQ((*besideParts)[0].size(), 1u);
    EXPECT_NEAR(GetArea((*besideParts)[0][0], {1, 0, 0}), GetArea((*sections)[0][0], {1, 0, 0}), 5);
}

/// Only the part of the bar that a question is about is turned into a mesh.
TEST(SectionsOfTurningStock, AreRoundWhateverElseIsAskedFor)
{
    const MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(100, 20, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    host.engine->SetTool(host.MakeEndMill(10, 60), 0);
    host.engine->Cut(host.At(15, 0, 110), host.At(15, 0, 50));
    // The mill has turned the bar down to radius 10 above z = 50. Levels on both sides of that
    // step are asked for one by one and then together, and must give the same circles.
    for (const std::vector<float>& levels : {std::vector<float>{0.5f}, {48}, {52}, {99.5f}, {0.5f, 48, 52, 99.5f}})
    {
        const auto sections = host.engine->GetIntersectionPlanesStock({0, 0, 1}, levels);
        for (std::size_t i = 0; i < levels.size(); ++i)
        {
            const double radius = levels[i] < 50 ? 20 : 10;
            ASSERT_EQ((*sections)[i].size(), 1u) << levels[i];
            EXPECT_NEAR(GetArea((*sections)[i][0], {0, 0, 1}) / (std::numbers::pi * radius * radius), 1, 0.02);
        }
    }
    const auto above = host.engine->GetIntersectionPlanesStock({0, 0, 1}, {120});
    EXPECT_TRUE((*above)[0].empty());
}

INSTANTIATE_TEST_SUITE_P(Models, Sections,
    testing::Values(VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK));
} // namespace
