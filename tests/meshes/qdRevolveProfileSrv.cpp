/*
 * Checks the service that turns a flat profile round an axis into a ring of copies, for float and
 * double alike. The step count follows from the tolerance and the largest distance from the axis,
 * and Revolve then returns one turned copy per step. Which profile coordinate is the radius
 * depends on the axis: the second for X, the first for Y and Z.
 */
#include "meshes/qdRevolveProfileSrv.h"
#include "tests/meshes/MeshTesting.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace cadcam
{
namespace
{
// Empty on purpose: it only lets each test run once per number type.
template <class T>
class RevolvedProfiles : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(RevolvedProfiles, Precisions);

TYPED_TEST(RevolvedProfiles, TakeAsManyStepsAsTheToleranceAsks)
{
    using T = TypeParam;
    // Only the ratio of tolerance to radius decides, between 10 and 360 steps here. A tolerance of
    // 3 exceeds the radius 2 and still gives 10. The last ratio, 1e-17, vanishes beside 1 even in
    // double and must give 360 all the same.
    const struct
    {
        double tolerance;
        double radius;
        int count;
    } cases[] = {{0.01, 10, 350}, {0.1, 10, 110}, {1, 10, 30}, {5, 10, 10}, {0.001, 10, 360}, {0.05, 1, 45}, {3, 2, 10},
        {1e-11, 1e6, 360}};
    for (const auto& [tolerance, radius, count] : cases)
    {
        const qdRevolveProfileSrv<T> service{static_cast<T>(tolerance)};
        // Heights don't count, nor on which side of the axis the profile lies.
        const T r = static_cast<T>(radius);
        EXPECT_EQ(service.CalculateStepCount(qd2dPolyLine<T>({{0, 7}, {-r, 1e7}}), qdRevolutionAxis::Z), count);
        EXPECT_EQ(service.CalculateStepCount(qd2dPolyLine<T>({{7, 0}, {1e7, -r}}), qdRevolutionAxis::X), count);
    }
}

TYPED_TEST(RevolvedProfiles, LieRoundTheirAxis)
{
    using T = TypeParam;
    using Point = qdTPoint3d<T>;
    // The second point lies on the first, and the last on the axis.
    const qd2dPolyLine<T> profile({{3, 1}, {3, 1}, {3, 4}, {0, 4}});
    const qd2dPolyLine<T> swapped({{1, 3}, {1, 3}, {4, 3}, {4, 0}});
    const struct
    {
        qdRevolutionAxis axis;
        const qd2dPolyLine<T>& profile;
        // Indices into a 3D point: the coordinate on the axis, the one the profile's radius starts
        // in, and the one it turns towards.
        int along, across, aside;
    } cases[] = {{qdRevolutionAxis::X, swapped, 0, 1, 2}, {qdRevolutionAxis::Y, profile, 1, 0, 2},
        {qdRevolutionAxis::Z, profile, 2, 0, 1}};
    for (const auto& c : cases)
    {
        const auto copies = qdRevolveProfileSrv<T>(T(0.5)).Revolve(c.profile, c.axis);
        // A tolerance of 0.5 at radius 3 gives 25 copies; each has three points, since the
        // repeated one is dropped.
        ASSERT_EQ(copies.size(), 25);
        for (std::size_t i = 0; i < copies.size(); ++i)
        {
            const auto& points = copies[i].GetPoints();
            ASSERT_EQ(points.size(), 3);
            // Copy 0 is the profile itself and copy 6 is turned by 86.4 degrees; no copy repeats
            // the first at 360.
            const double angle = 2 * std::numbers::pi * i / copies.size();
            const Point& point = points[1];
            EXPECT_NEAR(point[c.across], 3 * std::cos(angle), 1e-6);
            EXPECT_NEAR(point[c.aside], 3 * std::sin(angle), 1e-6);
            EXPECT_EQ(point[c.along], 4);
            EXPECT_EQ(points[2], copies[0].GetPoints()[2]) << "points on the axis stay";
        }
    }
}

TYPED_TEST(RevolvedProfiles, NeedARadiusAndATolerance)
{
    using T = TypeParam;
    constexpr const char* kNoRadius = "Profile could not be revolved. ( maxRadius = 0)";
    constexpr const char* kNoTolerance = "Profile could not be revolved.(tolerance = 0)";
    const qd2dPolyLine<T> onAxis({{0, 1}, {0, 5}});
    // The same profile has no radius round Z but reaches 5 round X. NaN must be refused like zero,
    // though comparing it with zero yields false.
    const struct
    {
        T tolerance;
        qd2dPolyLine<T> profile;
        qdRevolutionAxis axis;
        const char* error;
    } cases[] = {{1, {}, qdRevolutionAxis::Z, kNoRadius}, {1, onAxis, qdRevolutionAxis::Z, kNoRadius},
        {1, onAxis, qdRevolutionAxis::X, "nothing thrown"}, {0, onAxis, qdRevolutionAxis::X, kNoTolerance},
        {std::numeric_limits<T>::quiet_NaN(), onAxis, qdRevolutionAxis::X, kNoTolerance}};
    for (const auto& c : cases)
        EXPECT_EQ(GetError([&] { qdRevolveProfileSrv<T>(c.tolerance).Revolve(c.profile, c.axis); }), c.error);
}
} // namespace
} // namespace cadcam
