/*
 * Checks the splitting of a region, an outline followed by its holes, into triangles. Most checks
 * add up the triangles' areas and compare the sum with the region's. The rest pin down which input
 * gives an empty result and which raises an error.
 */
#include "geometry2d/regions/TriangulateContours.h"

#include "qdVerifierGeom/qdWMException.h"
#include "tests/geometry2d/GeometryTesting.h"

namespace
{
using namespace cadcam;

template <class T>
std::vector<qd2dPolyLine<T>> MakeRing(T height)
{
    // With height 6 the outline covers 36 and the hole, from (1, 2) to (2, 3), covers 1, which
    // leaves 35.
    return {qd2dPolyLine<T>({{0, 0}, {0, height}, {6, height}, {6, 0}, {0, 0}}),
        qd2dPolyLine<T>({{1, height / 3}, {2, height / 3}, {2, height / 2}, {1, height / 2}, {1, height / 3}})};
}

template <class T>
T GetCoveredArea(const std::vector<qd2dPolyLine<T>>& polyLines)
{
    T area = 0;
    // The area is signed, so a triangle that runs clockwise would be subtracted and spoil the sum.
    for (const auto& [corners] : WMAdapter::TriangulateContours(polyLines))
        area += Cross(corners[1] - corners[0], corners[2] - corners[0]) / 2;
    return area;
}

TEST(TriangulateContours, CoversTheOutlineWithoutItsHolesWhicheverWayTheyRun)
{
    auto ring = MakeRing(6.0);
    EXPECT_EQ(GetCoveredArea(ring), 35);
    // The reversals add up: first only the outline is turned, then the hole as well, so the two
    // run both the same way and opposite ways.
    for (PolyLine& polyLine : ring)
    {
        polyLine.Reverse();
        EXPECT_EQ(GetCoveredArea(ring), 35);
    }
    EXPECT_EQ(GetCoveredArea(MakeRing(6.0f)), 35);
}

TEST(TriangulateContours, LeavesARegionEmptyWhenOnePolylineHasNoArea)
{
    EXPECT_EQ(GetCoveredArea<double>({}), 0);
    auto ring = MakeRing(6.0);
    ring.push_back(PolyLine({{3, 3}, {4, 4}, {3, 3}}));
    EXPECT_EQ(GetCoveredArea(ring), 0);
    ring.emplace(ring.begin(), PolyLine::Points{{0, 0}, {1, 1}});
    EXPECT_EQ(GetCoveredArea(ring), 0) << "before it sees that this one is open";

    // In float an outline of 6 by 1e-6 gives nothing while 6 by 1.1e-6 gives triangles. In double
    // the smaller one is still covered.
    const std::vector outline{MakeRing(1e-6f).front()};
    EXPECT_EQ(GetCoveredArea(outline), 0);
    EXPECT_GT(GetCoveredArea(std::vector{MakeRing(1.1e-6f).front()}), 0);
    EXPECT_GT(GetCoveredArea(std::vector{MakeRing(1e-6).front()}), 0);
}

TEST(TriangulateContours, RefusesWhatIsNoRegion)
{
    EXPECT_EQ(GetError(
                  [] {
                      GetCoveredArea<double>({PolyLine({{0, 0}, {1, 0}, {1, 1}})});
                  }),
        "Can't calculate area of unclosed polyline");
    auto ring = MakeRing(6.0);
    // The first polyline is taken as the outline, so after the swap the larger one stands where a
    // hole should be.
    std::swap(ring[0], ring[1]);
    try
    {
        GetCoveredArea(ring);
        ADD_FAILURE() << "took an outline for a hole";
    }
    catch (const qdWMException& e)
    {
        EXPECT_EQ(e.GetCode(), 7053u);
        EXPECT_EQ(e.GetFullMessage(), L"Contour triangulation error");
    }
}
} // namespace
