/*
 * Checks the volume that a closed surface of triangles sweeps when it moves, and may turn, through
 * a step. A sweep is built from the surface and the step and adds its triangles to a set of nail
 * crossings, which then hands out, nail by nail, the intervals inside the volume. Each end of an
 * interval has a height and the number of the triangle it lies on, and with that number the sweep
 * gives the normal. The tests compare heights and normals with the exact shapes, join two steps,
 * and look at how gaps and layers thinner than the error are treated.
 */
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceSweep.h"

#include "qdVerifierCore/src/bodies/JoinTriangles.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <map>
#include <numbers>
#include <utility>

namespace
{
using namespace Verifier::SI;
using Vector = ClosedSurface::Vector;

/// A cylinder of radius 5 lies along Y and goes along X, over nails 0.5 apart.
TEST(SurfaceSweep, LeavesRoundSurfacesWhereFewFlatFacesStandForThem)
{
    const cadcam::DoubleMesh exact = cadcam::MakeCylinder(5, 0, 20, 24);
    cadcam::FloatMesh mesh(cadcam::kMetric);
    mesh.Assign(exact);
    const ClosedSurface surface = MakeClosedSurface(mesh, 0);
    const MATH::Quaternion<double> lying = MATH::Quaternion<double>::FromDirection({0, 1, 0});
    // The places in a step are those of the surface's middle. With 15.1 in Y the cylinder reaches
    // from 5.1 to 25.1, so its flat ends fall between two rows of nails.
    const SurfaceSweep sweep(surface, {lying, {10, 15.1, 10}, {25, 15.1, 10}});
    const NailCrossings::Scaling axis{81, 0.5f, 40, 0};
    NailCrossings crossings(axis, axis, {}, sweep.GetBox());
    sweep.AddTo(crossings);

    int nailCount = 0;
    crossings.TakeNails(
        [&](std::int32_t column, std::int32_t row, const auto& intervals)
        {
            ++nailCount;
            ASSERT_EQ(intervals.size(), 1u);
            const double x = axis.GetCoordinate(column);
            // The distance in X from the nearest place of the cylinder's axis, 0 between 10 and
            // 25. Near 5 the surface is almost upright and a tiny shift changes the height a lot,
            // so those nails are only counted.
            const double beside = x - std::clamp(x, 10.0, 25.0);
            if (std::abs(beside) > 4.9)
                return;
            const double height = std::sqrt(25 - beside * beside);
            const auto& [low, high] = intervals.front();
            EXPECT_NEAR(low.height, 10 - height, 0.2);
            EXPECT_NEAR(high.height, 10 + height, 0.2);
            const Vector place{x, axis.GetCoordinate(row), high.height};
            const Vector normal = sweep.GetNormal(high.triangle, place);
            // 0.998 allows about 3.6 degrees. The normal of a flat face, one of 24 around the
            // cylinder, would be off by up to 7.5 degrees, so the normals have to be smoothed
            // between the faces.
            EXPECT_GT(Dot(normal, Vector{beside / 5, 0, height / 5}), 0.998) << "at " << x;
        });
    // The 40 rows are those from 5.5 to 25.
    EXPECT_EQ(nailCount, 50 * 40);
}

/// A bar from radius 2 to 10 turns about Z while it rises: near the axis its way is steeper.
TEST(SurfaceSweep, LeavesWallsAlongItsWayAtEachRadius)
{
    constexpr double kTurn = 1;
    constexpr double kRise = 3;
    const ClosedSurface surface = MakeClosedSurface(cadcam::MakeBox<float>({2, -1, -1}, {10, 1, 1}), 0);
    const Vector end{6 * std::cos(kTurn), 6 * std::sin(kTurn), kRise};
    const SurfaceSweep sweep(surface, {{}, {6, 0, 0}, end, {0, 0, kTurn}});
    const NailCrossings::Scaling axis{81, 0.5f, -20, 0};
    NailCrossings crossings(axis, axis, {}, sweep.GetBox());
    sweep.AddTo(crossings);

    int wallCount = 0;
    crossings.TakeNails(
        [&](std::int32_t column, std::int32_t row, const auto& intervals)
        {
            for (const auto& interval : intervals)
            {
                // Numbers below the triangle count belong to the surface at the start of the step
                // and those up to twice the count to the surface at its end. The walls that the
                // motion leaves in between come after them.
                if (interval.high.triangle < 2 * surface.triangles.size())
                    continue;
                const Vector place{axis.GetCoordinate(column), axis.GetCoordinate(row), interval.high.height};
                // The way of a point at this place: the turn moves it by its radius times the
                // angle, while the rise is the same everywhere. At radius 2 it climbs 3 for every
                // 2 it travels round, at radius 10 only 3 for every 10. A wall has to contain this
                // direction, so its normal is square to it.
                const Vector way = cadcam::Normalized(Vector{-place.y * kTurn, place.x * kTurn, kRise});
                EXPECT_NEAR(Dot(sweep.GetNormal(interval.high.triangle, place), way), 0, 0.002)
                    << place.x << ' ' << place.y;
                ++wallCount;
            }
        });
    // Without this the test would pass even if no nail met a wall.
    EXPECT_GT(wallCount, 100);
}

/// A bar that is a hundred times as long as the stock turns above its middle while it rises.
TEST(SurfaceSweep, IsFineOnlyWhereItReachesTheStock)
{
    // Takes the place of the crossings in AddTo and counts the triangles. It hands the points back
    // unchanged.
    struct Counter
    {
        const std::vector<Vector>& Place(const std::vector<Vector>& points, const Vector&) const { return points; }
        void AddTriangle(const Vector&, const Vector&, const Vector&, std::uint32_t) { ++count; }

        int count = 0;
    };
    const ClosedSurface bar = MakeClosedSurface(cadcam::MakeBox<float>({-1000, -1.1f, -1}, {1000, 1.2f, 1}), 0);
    const SurfaceStep step{{}, {0, 0, -2}, {0, 0, 2}, {0, 0, 0.3}};
    const ScrewFineness::Box stock{{-11, -11, -11}, {11, 11, 11}};
    const NailCrossings::Scaling axis{41, 0.5f, 20, -10};
    const auto sweepNails = [&](const SurfaceSweep& sweep)
    {
        std::vector<float> ends;
        NailCrossings crossings(axis, axis, {}, stock);
        sweep.AddTo(crossings);
        crossings.TakeNails(
            [&](std::int32_t, std::int32_t, const auto& intervals)
            {
                for (const auto& [low, high] : intervals)
                    ends.insert(ends.end(), {low.height, high.height});
            });
        return ends;
    };
    constexpr double kError = 0.01;
    const SurfaceSweep whole(bar, step, {kError});
    // Knowing the stock, the sweep may be coarse where the bar is outside it. For an error of 0.01
    // a chord may span about 0.009 radians at radius 1000 but 0.085 at radius 11, so fineness for
    // the far ends would be wasted in the middle.
    const SurfaceSweep near(bar, step, {kError, stock});
    const std::vector<float> expected = sweepNails(whole);
    const std::vector<float> found = sweepNails(near);
    ASSERT_GT(expected.size(), 100u);
    // The ends are compared by index, so both sweeps have to give the same number of them.
    ASSERT_EQ(found.size(), expected.size());
    for (std::size_t i = 0; i < found.size(); ++i)
        EXPECT_NEAR(found[i], expected[i], 10 * kError); // the walls are steep
    Counter all;
    whole.AddTo(all);
    Counter few;
    near.AddTo(few);
    EXPECT_LT(few.count, all.count / 10);
}

/// A blade goes on a screw in two steps. Wherever a nail leaves the first one through the blade, it enters the other.
TEST(SurfaceSweep, GoesOnWhereTheLastStepEnded)
{
    constexpr double kError = 0.03;
    constexpr double kTurn = 0.5;
    ClosedSurface blade = MakeClosedSurface(cadcam::MakeBox<float>({-1, 2, -1}, {1, 10, 1}), 0);
    // Presses the box flat, so that the blade has no thickness. The normals still belong to the
    // box after that and have to be computed anew.
    for (Vector& point : blade.points)
        point.z = 0;
    ComputeNormals(blade);
    const NailCrossings::Scaling axis{401, 0.05f, -10, 0};
    std::map<std::pair<std::int32_t, std::int32_t>, int> ends;
    for (const int step : {0, 1})
    {
        const auto getPlace = [&](int steps) {
            return Vector{0.5 * steps, 6 * std::cos(steps * kTurn), 6 * std::sin(steps * kTurn)};
        };
        // The quaternion takes its angle in degrees, whereas the turn of the step is given in
        // radians.
        const auto turned = MATH::Quaternion<double>::FromAxisAngle(step * kTurn * 180 / std::numbers::pi, {1, 0, 0});
        const SurfaceSweep sweep(blade, {turned, getPlace(step), getPlace(step + 1), {kTurn, 0, 0}}, {kError});
        NailCrossings crossings(axis, axis, {}, sweep.GetBox(), 2 * kError);
        sweep.AddTo(crossings);
        // In the first step the blade at its end counts, which has the second set of triangle
        // numbers; in the second step it is the blade at its start, with the first set. Both are
        // the same blade in the same place.
        const std::size_t first = step == 0 ? blade.triangles.size() : 0;
        crossings.TakeNails(
            [&](std::int32_t column, std::int32_t row, const auto& intervals)
            {
                for (const auto& [low, high] : intervals)
                    for (const std::size_t triangle : {low.triangle, high.triangle})
                        if (triangle >= first && triangle < first + blade.triangles.size())
                            ends[{column, row}] += step == 0 ? 1 : -1;
            });
    }
    EXPECT_GT(ends.size(), 100u);
    for (const auto& [nail, count] : ends)
        EXPECT_EQ(count, 0) << nail.first << ' ' << nail.second;
}

TEST(NailCrossings, HaveNeitherGapsNorLayersThinnerThanTheErrorOfTheSurfaces)
{
    const NailCrossings::Scaling axis{11, 1, 10, 0};
    const auto countIntervals = [&](double error, double lean)
    {
        const auto turn = MATH::Quaternion<double>::FromAxisAngle(lean, {1, 0, 0});
        // The box has no width, so that a single nail, at (3, 3), is looked at.
        NailCrossings crossings(axis, axis, {}, {{3, 3, -50}, {3, 3, 50}}, error);
        for (const auto& [low, high] :
            {std::pair(1.f, 4.f), std::pair(4.005f, 6.f), std::pair(6.5f, 9.f), std::pair(9.5f, 9.5015f)})
        {
            const ClosedSurface layer = MakeClosedSurface(cadcam::MakeBox({-30, -30, low}, {30, 30, high}), 0);
            // The middle is turned about the origin as well, so the whole pile leans as one and
            // the gaps keep their width.
            const Vector middle = turn.Rotate(layer.middle);
            SurfaceSweep(layer, {turn, middle, middle}).AddTo(crossings);
        }
        std::size_t count = 0;
        crossings.TakeNails([&](std::int32_t, std::int32_t, const auto& intervals) { count += intervals.size(); });
        return count;
    };
    EXPECT_EQ(countIntervals(0, 0), 4u);
    // The gap of 0.005 closes and the layer of 0.0015 vanishes, which leaves 1 to 6 and 6.5 to 9.
    EXPECT_EQ(countIntervals(0.004, 0), 2u);
    // At 60 degrees the nail runs through twice the thickness, so the gap of 0.005 measures 0.01
    // along it and still has to close. The width across the layers is what counts.
    EXPECT_EQ(countIntervals(0.004, 60), 2u) << "where nails pass the gap askew";
}

/// Two blocks lean a trifle. The nails leave the lower one through its side, and then enter the upper one, 10 higher.
TEST(NailCrossings, KeepGapsBehindSteepWalls)
{
    const NailCrossings::Scaling axis{11, 1, 10, 0};
    const auto turn = MATH::Quaternion<double>::FromAxisAngle(-0.01, {0, 1, 0});
    // The lower block's side is at about 3 + x, next to the nail at 3. Over its height of 3 the
    // lean shifts the side by about 0.0005, so steps of 1e-4 make the nail leave through it
    // several times.
    for (double x = 0; x < 0.02; x += 1e-4)
    {
        NailCrossings crossings(axis, axis, {}, {{3, 3, -50}, {3, 3, 50}}, 0.004);
        for (const auto& [low, right] : {std::pair(0.f, 2.f), std::pair(13.f, 3.f)})
        {
            const ClosedSurface block = MakeClosedSurface(cadcam::MakeBox({-2, -2, low}, {right, 8, low + 3}), 0);
            const Vector middle = turn.Rotate(block.middle) + Vector{1 + x, 0, 0};
            SurfaceSweep(block, {turn, middle, middle}).AddTo(crossings);
        }
        crossings.TakeNails(
            [&](std::int32_t, std::int32_t, const auto& intervals)
            {
                // Each block is 3 high, so a longer interval means that the gap was closed.
                // Measured square to the leaning side, a gap of 10 is only about 0.0017 wide, less
                // than the error of 0.004, and yet it has to stay.
                for (const auto& [lower, upper] : intervals)
                    EXPECT_LT(upper.height - lower.height, 3.1) << x;
            });
    }
}
} // namespace
