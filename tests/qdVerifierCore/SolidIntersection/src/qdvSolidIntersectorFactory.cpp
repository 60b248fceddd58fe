/*
 * Checks which heights a turned tool leaves in a height field and which convex solids its profile
 * is split into. One helper builds an intersector from options, a profile and a field, lets the
 * tool stand at one place and reads the nails from its axis outwards, so the expected heights
 * follow from the profile by simple geometry. The last two tests need no field: they ask for the
 * solids directly, with a negative offset that shrinks the element, and see whether neighbours
 * still meet or overlap.
 */
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorFactory.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
using namespace Verifier;
using Contour = cadcam::qd2dContour<double>;
using Point = cadcam::qdTPoint2d<double>;

Contour& operator<<(Contour& contour, const cadcam::qd2dLine<double>& line)
{
    contour.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(line));
    return contour;
}

Contour& operator<<(Contour& contour, const cadcam::qd2dArc<double>& arc)
{
    contour.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dArc<double>>(arc));
    return contour;
}

/// The heights that a tool with its tip at 5 leaves half a millimetre beside its axis, then a millimetre farther and so
/// on.
std::vector<float> StandIn(const Contour& profile, float offset = 0)
{
    const qdvHeightField2d::Scaling axis{21, 1, 20, 0};
    qdvHeightField2d field;
    field.Initialize(axis, axis, 0, 30);
    field.SetAllHeights(30);
    qdvSolidIntersectorStaticOptions options;
    options.m_offset = offset;
    options.m_cuttingTolerance = 1e-4f;
    const auto intersector =
        qdvSolidIntersectorFactory::CreateIntersector(options, qdvRevolvedToolElementProfileData(profile, {}), field);
    const IntersectorCallContext context{{}, true, qdvNailCallbackCaller({}, NailDirection(2, 0))};
    const float middle = axis.GetCoordinate(10);
    // Nail 10 is 0.5 from the tool's axis, nail 11 is 1.5 and so on. So no nail stands at a whole
    // radius, where the profiles below have their corners and rims.
    const qdvToolTrace::Vector tip{middle - 0.5f, middle, 5};
    // The way starts and ends at the same tip, so the heights show the tool's own outline.
    intersector->Intersect(qdvRevolvedLinearToolTrace(tip, {0, 0, 1}, tip, {0, 0, 1}), {}, context);

    std::vector<float> heights;
    for (int i = 10; i <= 20; ++i)
        heights.push_back(field.GetHeight(field.GetIndex(i, 10)));
    return heights;
}

void ExpectNear(const std::vector<float>& heights, const std::vector<double>& expected)
{
    // The expected list may be shorter than the 11 heights but not longer, or the loop would read
    // past their end.
    ASSERT_LE(expected.size(), heights.size());
    for (std::size_t i = 0; i < expected.size(); ++i)
        EXPECT_NEAR(heights[i], expected[i], 1e-4) << i;
}

TEST(qdvSolidIntersectorFactory, FollowsEveryKindOfProfile)
{
    Contour bullNose;
    bullNose << cadcam::qd2dLine<double>({0, 0}, {3, 0}) << cadcam::qd2dArc<double>({3, 2}, {3, 0}, {5, 2}, false)
             << cadcam::qd2dLine<double>({5, 2}, {5, 20});
    Contour taper;
    taper << cadcam::qd2dLine<double>({0, 0}, {2, 0}) << cadcam::qd2dLine<double>({2, 0}, {6, 8});
    Contour stepped; // a holder above a cutter, and one that narrows upwards
    stepped << cadcam::qd2dLine<double>({2, 0}, {2, 10}) << cadcam::qd2dLine<double>({6, 12}, {4, 20});
    Contour radiusMill;
    radiusMill << cadcam::qd2dArc<double>({7, 0}, {5, 0}, {7, 2}, true);
    // At 3.5 from the axis the corner of radius 2 has risen by 2 - sqrt(4 - 0.25). With the tip at
    // 5 that makes 7 - sqrt(3.75).
    ExpectNear(StandIn(bullNose), {5, 5, 5, 7 - std::sqrt(3.75), 7 - std::sqrt(1.75), 30});
    // An offset of 1 lowers the bottom to 4 and makes the corner's radius 3, so the nail at 5.5 is
    // met as well.
    ExpectNear(StandIn(bullNose, 1), {4, 4, 4, 7 - std::sqrt(8.75), 7 - std::sqrt(6.75), 7 - std::sqrt(2.75), 30});
    ExpectNear(StandIn(taper), {5, 5, 6, 8, 10, 12, 30});
    // No slope bridges the jump from (2, 10) to (6, 12): the nails from 2.5 to 5.5 all end at the
    // holder's underside, 5 + 12.
    ExpectNear(StandIn(stepped), {5, 5, 17, 17, 17, 17, 30});
    ExpectNear(StandIn(radiusMill), {5, 5, 5, 5, 5, 5 + std::sqrt(1.75), 5 + std::sqrt(3.75), 30});
}

TEST(qdvSolidIntersectorFactory, ShrunkElementsStillReachTheirNeighbours)
{
    // A cutter with a collar, shrunk by 1: a shaft of radius 3 goes on above it.
    Contour collar;
    collar << cadcam::qd2dLine<double>({0, 0}, {4, 0}) << cadcam::qd2dLine<double>({4, 0}, {4, 4})
           << cadcam::qd2dLine<double>({6, 4}, {6, 8});
    const qdvRevolvedToolElementProfileData profile(collar, {0, 0, 10, 3});
    double top = 0;
    double volume = 0;
    for (const SI::qdvConvexSolid& solid : SI::MakeSolidsOfElement(profile, -1, 1e-9))
    {
        const double radius = solid.GetLargestRadius();
        EXPECT_GE(solid.GetMiddle() - solid.GetHalfHeight(), 1 - 1e-9);
        top = std::max(top, solid.GetMiddle() + solid.GetHalfHeight());
        // Pi is left out here and in the expected sum. The shrunk cutter has radius 3 from 1 to 3
        // and goes on to the collar at 5; the collar has radius 5 up to 7, and the shaft radius 2
        // up to 10.
        volume += 2 * solid.GetHalfHeight() * radius * radius;
    }
    EXPECT_NEAR(top, 10, 1e-9);
    EXPECT_NEAR(
        volume, 2 * 9 + 2 * 9 + 2 * 25 + 3 * 4, 1e-6); // the cutter, its way to the collar, that, the shaft's way
}

/// Or rapid moves leave a film that each solid takes for one that it only touches.
TEST(qdvSolidIntersectorFactory, ShrunkSolidsOverlapByTheirPlay)
{
    Contour radiusMill;
    radiusMill << cadcam::qd2dArc<double>({7, 0}, {5, 0}, {7, 2}, true);
    constexpr double kPlay = 0.03;
    const SI::ConvexSolids solids =
        SI::MakeSolidsOfElement(qdvRevolvedToolElementProfileData(radiusMill, {}), -0.02, 0.01, kPlay);
    ASSERT_GT(solids.size(), 2u);
    // The solids are expected in order from the bottom up, so each one is compared with the next.
    for (std::size_t i = 0; i + 1 < solids.size(); ++i)
        EXPECT_GE(solids[i].GetMiddle() + solids[i].GetHalfHeight(),
            solids[i + 1].GetMiddle() - solids[i + 1].GetHalfHeight() + kPlay - 1e-9);
}
} // namespace
