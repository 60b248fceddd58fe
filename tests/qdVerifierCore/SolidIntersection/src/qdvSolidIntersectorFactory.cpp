#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorFactory.h"

#include "foundation/qdException.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/simulation/qdvMoveConstantVertexData.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/workpiece/qdvHeightField2d.h"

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

/// The heights that a tool standing at (10, 10) with its tip at 5 leaves along the x axis, a millimetre apart.
std::vector<float> StandIn(const Contour& profile, float offset = 0)
{
    qdvHeightField2d field;
    field.Initialize({21, 1, 20, 0}, {21, 1, 20, 0}, 0);
    field.SetAllHeights(30);
    qdvSolidIntersectorStaticOptions options;
    options.m_offset = offset;
    const auto intersector = qdvSolidIntersectorFactory::CreateOld3axIntersectors(options, profile, field);
    const IntersectorCallContext context{options, true, qdvNailCallbackCaller({}, NailDirection(2, 0)), {}};
    intersector->Intersect(qdvRevolvedLinearToolTrace({10, 10, 5}, {0, 0, 1}, {10, 10, 5}, {0, 0, 1}), {}, context);

    std::vector<float> heights;
    for (int i = 10; i <= 20; ++i)
        heights.push_back(field.GetHeight(field.GetIndex(i, 10)));
    return heights;
}

void ExpectNear(const std::vector<float>& heights, const std::vector<double>& expected)
{
    ASSERT_LE(expected.size(), heights.size());
    for (std::size_t i = 0; i < expected.size(); ++i)
        EXPECT_NEAR(heights[i], expected[i], 1e-4) << i;
}

TEST(qdvSolidIntersectorFactory, FollowsEveryKindOfProfile)
{
    Contour bullNose;
    bullNose << cadcam::qd2dLine<double>({0, 0}, {3, 0}) << cadcam::qd2dArc<double>({3, 2}, {3, 0}, {5, 2}, false)
             << cadcam::qd2dLine<double>({5, 2}, {5, 20});
    ExpectNear(StandIn(bullNose), {5, 5, 5, 5, 7 - std::sqrt(3.0), 7, 30});
    ExpectNear(StandIn(bullNose, 1), {4, 4, 4, 4, 7 - std::sqrt(8.0), 7 - std::sqrt(5.0), 7, 30});

    Contour taper;
    taper << cadcam::qd2dLine<double>({0, 0}, {2, 0}) << cadcam::qd2dLine<double>({2, 0}, {6, 8});
    ExpectNear(StandIn(taper), {5, 5, 5, 7, 9, 11, 13, 30});

    // A holder above a cutter, and one that narrows upwards.
    Contour stepped;
    stepped << cadcam::qd2dLine<double>({2, 0}, {2, 10}) << cadcam::qd2dLine<double>({6, 12}, {4, 20});
    ExpectNear(StandIn(stepped), {5, 5, 5, 17, 17, 17, 17, 30});
}

TEST(qdvSolidIntersectorFactory, RefusesWhatIsNotConvexFromBelow)
{
    Contour radiusMill;
    radiusMill << cadcam::qd2dArc<double>({7, 0}, {5, 0}, {7, 2}, true);
    EXPECT_THROW(StandIn(radiusMill), misc::qdException);

    Contour falling;
    falling << cadcam::qd2dLine<double>({2, 5}, {2, 0});
    EXPECT_THROW(StandIn(falling), misc::qdException);
}
} // namespace
