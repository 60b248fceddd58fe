/*
 * Cuts small solids with a plane at some level along a direction and checks the outlines by the
 * area they enclose. Each test sets the level first, then, where slight unevenness matters, calls
 * SpareFlatSides with a tolerance, and asks for the outlines last. The right area follows from the
 * measures of the solid, such as 200 for a box of 10 by 20.
 */
#include "meshes/MeshCut.h"

#include "tests/meshes/MeshTesting.h"

#include <cmath>
#include <numbers>

namespace
{
using cadcam::DoubleMesh;
using cadcam::MeshCut;

/// Along z.
double GetArea(const std::vector<MeshCut::Outline>& outlines)
{
    // Half the cross products of neighbouring points add up to the area only if an outline's last
    // point repeats its first. Clockwise outlines subtract.
    cadcam::DoublePoint area;
    for (const auto& outline : outlines)
        for (std::size_t i = 1; i < outline.size(); ++i)
            area += Cross(outline[i - 1], outline[i]) / 2.0;
    return area.z;
}

TEST(MeshCut, ClosesOutlinesAcrossHoles)
{
    const DoubleMesh box = cadcam::MakeBox<double>({0, 0, 0}, {10, 20, 30});
    for (const std::vector<int>& missingTriangles : {std::vector<int>{}, {4}, {4, 7}, {4, 5}})
    {
        DoubleMesh mesh = box;
        // Triangles 4 and 5 are the side at y = 0, and 7 is half of the side at y = 20. Three
        // equal corners shrink a triangle to a point, while the others keep their numbers. The
        // gaps lie on straight sides, so closing them still gives 10 * 20.
        for (const int triangle : missingTriangles)
            mesh.GetTriangles()[triangle].vertexIndices = {0, 0, 0};
        MeshCut cut(mesh, {0, 0, 2});
        cut.SetLevel(30);
        const auto outlines = cut.FindOutlines();
        ASSERT_EQ(outlines.size(), 1u);
        EXPECT_EQ(outlines[0].front(), outlines[0].back());
        EXPECT_NEAR(GetArea(outlines), 200, 1e-9);
    }
}

TEST(MeshCut, TakesAnUnevenSideWholeOrNotAtAll)
{
    DoubleMesh box = cadcam::MakeBox<double>({0, 0, 0}, {10, 20, 30});
    // The top now reaches from 29.99 at (0, 20) to 30.02 at (10, 0), so the levels 29.995 and
    // 30.015 both pass through it, where a plain cut would give only a part of the 200.
    for (cadcam::DoublePoint& point : box.GetPoints())
        if (point.z == 30)
            point.z += 0.002 * point.x - 0.0005 * point.y;
    MeshCut cut(box, {0, 0, 1});
    for (const auto& [level, area] : {std::pair(29.995, 200.0), {30.015, 0.0}, {29.5, 200.0}, {30.5, 0.0}})
    {
        cut.SetLevel(level);
        cut.SpareFlatSides(0.05);
        EXPECT_NEAR(GetArea(cut.FindOutlines()), area, 1e-9) << level;
    }
}

TEST(MeshCut, KeepsASideInThePlaneOfWhichOneCornerSticksOut)
{
    DoubleMesh box = cadcam::MakeBox<double>({0, 0, 0}, {10, 20, 30});
    // Both bottom triangles use this corner, so neither of them lies in the plane z = 0 any more.
    for (cadcam::DoublePoint& point : box.GetPoints())
        if (point == cadcam::DoublePoint(0, 0, 0))
            point.z = 0.02;
    MeshCut cut(box, {0, 0, 1});
    cut.SetLevel(0);
    cut.SpareFlatSides(0.05);
    EXPECT_NEAR(GetArea(cut.FindOutlines()), 200, 1e-9);
}

TEST(MeshCut, LeavesOutAFloorRightBelowItThatARampLeadsTo)
{
    const std::pair<double, double> outline[] = {
        {10, 10}, {0, 10}, {0, 0}, {50, 0}, {50, 12}, {10.4, 10.02}}; // x and z
    constexpr std::uint32_t kCount = 6;
    std::vector<cadcam::DoublePoint> points;
    std::vector<cadcam::Corners> triangles;
    for (std::uint32_t i = 0; i < kCount; ++i)
    {
        const auto& [x, z] = outline[i];
        points.insert(points.end(), {{x, 0, z}, {x, 20, z}});
        const std::uint32_t own = 2 * i;
        const std::uint32_t next = 2 * ((i + 1) % kCount);
        triangles.insert(triangles.end(), {{own, own + 1, next + 1}, {own, next + 1, next}});
        // The two ends are fans from (10, 10), the corner that points inwards, from which the
        // whole profile can be seen. The profile sides that touch it need no triangle.
        if (own > 0 && next > 0)
            triangles.insert(triangles.end(), {{0, own, next}, {1, next + 1, own + 1}});
    }
    MeshCut cut(cadcam::MakeMesh(points, triangles), {0, 0, 1});
    for (const double level : {10.0001, 10.01})
    {
        cut.SetLevel(level);
        cut.SpareFlatSides(0.03);
        // The cut may start anywhere between x = 10 and 10.4 and ends at 50, so it is 39.6 to 40
        // wide. The floor would add another 10.
        EXPECT_NEAR(GetArea(cut.FindOutlines()), 39.8 * 20, 0.2 * 20 + 1e-6) << level;
    }
}

TEST(MeshCut, GoesThroughGentleSlopesWhereTheyAre)
{
    constexpr int kSides = 24;
    constexpr int kRings = 100; // each 1 wider than the next, and 0.01 lower
    DoubleMesh::Points points;
    DoubleMesh::Triangles triangles;
    for (int ring = 0; ring <= kRings; ++ring)
        for (int side = 0; side < kSides; ++side)
        {
            const double angle = 2 * std::numbers::pi * side / kSides;
            points.push_back({ring * std::cos(angle), ring * std::sin(angle), -0.01 * ring});
            const auto next = static_cast<std::uint32_t>(ring * kSides + (side + 1) % kSides);
            const auto own = static_cast<std::uint32_t>(points.size() - 1);
            if (ring == 0)
                continue;
            triangles.push_back({.vertexIndices = {own - kSides, own, next}});
            triangles.push_back({.vertexIndices = {own - kSides, next, next - kSides}});
        }
    MeshCut cut(DoubleMesh(points, triangles, measures::qdMeasurable::Units::Metric), {0, 0, 1});
    // Halfway between rings 50 and 51. The tolerance of 0.05 spans about five rings each way, yet
    // the outline must stay at radius 50.5 and not move to a ring.
    cut.SetLevel(-0.505);
    cut.SpareFlatSides(0.05);
    EXPECT_NEAR(
        GetArea(cut.FindOutlines()), kSides / 2.0 * std::sin(2 * std::numbers::pi / kSides) * 50.5 * 50.5, 1e-6);
}
} // namespace
