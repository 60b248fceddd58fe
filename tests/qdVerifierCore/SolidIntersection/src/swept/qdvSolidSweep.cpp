/*
 * Compares what a moving solid removes from vertical nails with slower, independent calculations.
 * A nail is a line along z at a column's x and a row's y. A test gives a solid to a sweep, sets a
 * step and then scans rows, which yields hits with the lowest and highest end of what a nail
 * loses; such a hit also serves to ask for normals. The step must be set before scanning. Expected
 * values come from placing the solid at many moments, from distances to it, or from a second sweep
 * with another setup. Fixed seeds make random cases repeatable.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include "tests/qdVerifierCore/SolidIntersection/src/swept/MakeShapes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>
#include <random>

namespace
{
using namespace Verifier::SI;
using Vector = qdvSolidSweep::Vector;

/// Appends what the nails of a whole row lose.
void ScanRow(const qdvSolidSweep& sweep, double y, const GridColumns& columns, const qdvSolidSweep::Scan& scan,
    std::vector<qdvSolidSweep::Hit>& hits)
{
    // The stretches are computed for a list of one row, so index 0 is this row, and with the same
    // scan that is used afterwards. Hits are appended without clearing the vector, so a test can
    // collect the start, middle and end of a step in three calls.
    RowStretches stretches{1, {y}};
    sweep->FindStretches(scan, stretches);
    sweep->ScanRow(y, stretches.Get(0), columns, scan, hits);
}

/// The smallest value of a convex function between two numbers, which are moved to where it is (ternary search).
double Minimize(const std::function<double(double)>& function, double& low, double& high)
{
    // Each pass drops a third of the range. In a convex function, the minimum can't lie only in
    // the third next to the larger of the two values, so it isn't lost. A range of 20 takes about
    // 70 passes to shrink to 1e-11. The limit grows with the position, because neighbouring
    // doubles lie farther apart there.
    while (high - low > 1e-11 * (1 + std::abs(low)))
    {
        const double third = (high - low) / 3;
        if (function(low + third) <= function(high - third))
            high -= third;
        else
            low += third;
    }
    return function(low);
}

/// The interval of a nail inside a solid whose middle is the origin, found by searching along the nail.
qdvNailInterval FindInterval(const qdvConvexSolid& solid, const Vector& axis, double x, double y)
{
    // The solid lies within its bounding radius around the origin, so both ends of this search
    // range are outside of it.
    double low = -2 * solid.GetBoundingRadius();
    double high = -low;
    const auto heightAt = [&](double z) { return x * axis.x + y * axis.y + z * axis.z; };
    const auto excess = [&](double z)
    {
        const double height = heightAt(z);
        // GetRadius is asked for a height within the solid, and what lies beyond is added by the
        // second term below. For a cylinder with the radius 3 and half height 5, a point 2 from
        // the axis and 0.1 above the top gives max(2 - 3, 10 * 0.1) = 1. A point inside gives at
        // most 0.
        const double inside = std::clamp(height, -solid.GetHalfHeight(), solid.GetHalfHeight());
        // Pythagoras gives the distance from the axis, since the axis has the length 1. Rounding
        // can make the difference slightly negative for points on the axis.
        const double radius = std::sqrt(std::max(x * x + y * y + z * z - height * height, 0.0));
        return std::max(radius - GetRadius(solid, inside), 10 * std::abs(height - inside));
    };
    double from = low;
    double to = high;
    // Even the best point of the nail is outside, so it misses the solid. The margin of 1e-9 still
    // accepts a nail that touches it.
    if (Minimize(excess, from, to) > 1e-9)
        return {};
    const auto findEdge = [&](double outside, double inside)
    {
        // Sixty halvings shrink the range by 2^60, beyond the precision of a double. The inner end
        // stays on a point that was accepted, so the returned edge belongs to the solid.
        for (int i = 0; i < 60; ++i)
        {
            const double half = (outside + inside) / 2;
            (excess(half) > 1e-9 ? outside : inside) = half;
        }
        return inside;
    };
    return {findEdge(low, from), findEdge(high, from)};
}

/// What a nail loses on a straight path, found by placing the solid at many points of it.
qdvNailInterval FindSweptInterval(
    const qdvConvexSolid& solid, const Vector& axis, const Vector& from, const Vector& to, double x, double y)
{
    const auto at = [&](double t)
    {
        const Vector middle = from + (to - from) * t;
        qdvNailInterval interval = FindInterval(solid, axis, x - middle.x, y - middle.y);
        interval.low += middle.z;
        interval.high += middle.z;
        return interval;
    };
    // First, 61 evenly spaced places show roughly when the solid is lowest and when it is highest
    // on the nail. These moments can differ, so they are remembered and refined separately.
    constexpr int kPlaces = 60;
    qdvNailInterval result;
    double lowest = 0;
    double highest = 0;
    for (int i = 0; i <= kPlaces; ++i)
    {
        const double t = double(i) / kPlaces;
        const qdvNailInterval interval = at(t);
        if (interval.low < result.low)
            result.low = interval.low, lowest = t;
        if (interval.high > result.high)
            result.high = interval.high, highest = t;
    }
    if (result.IsEmpty())
        return result;
    // Looks one step to either side and halves the step, 18 times from 1/60 until it is below
    // 1e-7. The moves add up to less than 1/30, so the search stays near the coarse place it
    // started from. Times are kept between 0 and 1, where the path ends.
    const auto refine = [&](double t, const std::function<double(double)>& measure)
    {
        double best = measure(t);
        for (double step = 1.0 / kPlaces; step > 1e-7; step /= 2)
            for (const double other : {std::max(t - step, 0.0), std::min(t + step, 1.0)})
                if (const double value = measure(other); value < best)
                    best = value, t = other;
        return best;
    };
    result.low = refine(lowest, [&](double t) { return at(t).low; });
    result.high = -refine(highest, [&](double t) { return -at(t).high; });
    return result;
}

TEST(qdvSolidSweep, NailsLoseWhatTheSolidCoversAtManyPointsOfItsPath)
{
    std::mt19937 random(7);
    const auto pick = [&random](double from, double to)
    { return std::uniform_real_distribution<double>(from, to)(random); };
    for (const Shape& shape : MakeShapes())
        for (int run = 0; run < 60; ++run)
        {
            Vector axis{pick(-1, 1), pick(-1, 1), pick(-1, 1)};
            Vector path{pick(-6, 6), pick(-6, 6), pick(-6, 6)};
            // Seven of ten runs get a special position, in which parts of the axis or the path
            // vanish or both are aligned; the other three stay random. Some cases alternate by run
            // % 20: run 0 has the axis straight down, run 10 straight up.
            switch (run % 10)
            {
            case 0:
                axis = {0, 0, run % 20 ? 1.0 : -1.0};
                break;
            case 1:
                axis = {0, 0, 1}, path.z = 0;
                break;
            case 2:
                axis.z = 0;
                break;
            case 3:
                axis = path; // along the axis
                break;
            case 4:
                path = {0, 0, run % 20 < 10 ? path.z : 0.0}; // along the nails, or no movement
                break;
            case 5:
                path = Cross(axis, path); // across the axis
                break;
            case 6:
                axis = {0.6, 0, 0.8}, path = {run % 20 < 10 ? 3.0 : 0.0, 4, 0};
                break;
            default:
                break;
            }
            axis = cadcam::Normalized(axis);
            const Vector from{pick(-1, 1), pick(-1, 1), pick(-1, 1)};
            const Vector to = from + path;
            qdvSolidSweep sweep(shape.solid);
            sweep.SetStep({axis, from, to}, true);

            const GridColumns columns({4, 3.7f, 11.1f, static_cast<float>(pick(-8, -3))});
            const double y = pick(-8, 8);
            std::vector<qdvSolidSweep::Hit> hits;
            ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
            for (int i = 0; i < 4; ++i)
            {
                const auto expected = FindSweptInterval(shape.solid, axis, from, to, columns.GetPlace(i), y);
                qdvNailInterval lost;
                // A solid that moves straight without turning passes a convex volume, so what a
                // nail loses is a single interval, even if several hits contribute to it.
                for (const qdvSolidSweep::Hit& hit : hits)
                    if (hit.column == i)
                        lost.Unite(qdvNailInterval{hit.lowest, hit.highest});
                SCOPED_TRACE(testing::Message() << shape.name << " run " << run << " nail " << columns.GetPlace(i)
                                                << ' ' << y << " axis " << axis.x << ' ' << axis.y << ' ' << axis.z
                                                << " path " << path.x << ' ' << path.y << ' ' << path.z);
                ASSERT_EQ(lost.IsEmpty(), expected.IsEmpty()) << "whether the nail loses nothing";
                if (lost.IsEmpty())
                    continue;
                EXPECT_NEAR(lost.low, expected.low, 1e-4) << "lower end of what it loses";
                EXPECT_NEAR(lost.high, expected.high, 1e-4) << "upper end of what it loses";
            }
        }
}

/// The distance of a point from a solid, below 0 inside. It is the largest distance in the direction of any of the
/// solid's normals.
double GetDistance(const qdvConvexSolid& solid, double radius, double height)
{
    // Normals are angles in the plane of radius and height, from -pi / 2, straight down, over 0,
    // outwards, to pi / 2, straight up. For the middle of a cylinder with the radius 3 and half
    // height 5, the flat ends give -5 and the wall -3, so the result is -3.
    double farthest = -1e9;
    const auto look = [&](double r, double h, double arc, double from, double to)
    {
        // Along an arc or a corner, the distance is largest in the direction of the point. This
        // angle may lie outside of the range, and it wraps around behind the corner, where
        // clamping can choose the wrong end. So both ends are looked at as well.
        const double nearest = std::clamp(std::atan2(height - h, radius - r), from, to);
        for (const double angle : {from, nearest, to})
            farthest = std::max(farthest, (radius - r) * std::cos(angle) + (height - h) * std::sin(angle) - arc);
    };
    const auto& discs = solid.GetDiscs();
    double last = -std::numbers::pi / 2;
    for (std::size_t i = 0; i < solid.GetWalls().size(); ++i)
    {
        const qdvConvexSolid::Wall& wall = solid.GetWalls()[i];
        // A corner owns the normals between the wall below and the wall above it. The range ends
        // with the normal of the wall above, so a straight wall needs no look of its own. The
        // maximum keeps the angles from running backwards if the sines of neighbouring walls
        // overlap by rounding. At the tip of a ball, whose lower sine is -1, the range shrinks to
        // straight down.
        const double lower = std::max(std::asin(wall.lowerSine), last);
        look(discs[i].radius, discs[i].height, 0, last, lower);
        last = std::asin(wall.upperSine);
        if (wall.IsArc())
            look(wall.centerDistance, wall.centerHeight, wall.arcRadius, lower, last);
    }
    look(discs.back().radius, discs.back().height, 0, last, std::numbers::pi / 2);
    return farthest;
}

/// Parts are often clamped slightly tilted, and the lengths of axes are rounded.
TEST(qdvSolidSweep, NailsLoseWhatTheSolidPassesWhenAxesAndPathsAreNearlyParallelToThem)
{
    constexpr double kMillHeight = 400;
    constexpr double kMaterial = 50; ///< around the origin; the mill's end is far outside
    std::vector<Shape> shapes = MakeShapes();
    shapes.push_back({"ball mill", {{{0, 0}, {3, 3}, {3, kMillHeight}}, {{-1, 0, 3, 0, 3}, {0, 0}}}});
    std::mt19937 random(7);
    const auto pick = [&random](double from, double to)
    { return std::uniform_real_distribution<double>(from, to)(random); };
    // One time in three this is exactly 0, otherwise a random part of a power of ten between 1e-9
    // and 0.1. So exact parallels occur as well as errors of very different size.
    const auto pickSmall = [&] { return random() % 3 == 0 ? 0 : pick(-1, 1) * std::pow(10.0, -pick(1, 9)); };
    const auto disturb = [&](const Vector& vector) { return vector + Vector{pickSmall(), pickSmall(), pickSmall()}; };
    for (int run = 0; run < 2500; ++run)
    {
        // The ball mill comes last in the list of 11 and gets every third run, plus those in which
        // the remainder happens to choose it. Comparing addresses recognises it in both cases.
        const Shape& shape = run % 3 == 0 ? shapes.back() : shapes[run % shapes.size()];
        const bool isMill = &shape == &shapes.back();
        const Vector along = run % 2 ? Vector{1, 0, 0} : cadcam::Normalized(Vector{pick(-1, 1), pick(-1, 1), 0});
        const auto pickInPlane = [&] {
            // Rounded to whole numbers from -2 to 2, so that axis and path are often exactly
            // parallel or at right angles before they are disturbed.
            return along * std::round(pick(-2, 2)) + Vector{0, 0, std::round(pick(-2, 2))};
        };
        // The extra 0.01 gives the axis a direction if both rounded numbers are 0 and nothing is
        // disturbed.
        Vector axis = cadcam::Normalized(disturb(pickInPlane() + Vector{0, 0, 0.01}));
        Vector path = disturb(run % 5 == 0 ? axis * 10 : pickInPlane() * 10);
        // Axis and path swap their coordinates alike, so the angle between them stays, but the
        // nails meet them from another side. One turn makes the old z the new y.
        for (int turn = run % 3; turn > 0; --turn)
            axis = {axis.y, axis.z, axis.x}, path = {path.y, path.z, path.x};
        // The double just below 1, about 1 - 1.1e-16, makes the axis of every fourth run too short
        // by a rounding error.
        axis *= run % 4 ? 1 : 1 - 1e-16;

        // The mill's half height is 200, so its middle starts 197 along the axis and the centre of
        // its ball, 3 above the tip, at the origin among the nails. Its upper end is then almost
        // 400 away, which is why the step can be set without it.
        const Vector from = axis * (isMill ? shape.solid.GetHalfHeight() - 3 : 0);
        qdvSolidSweep sweep(shape.solid);
        sweep.SetStep({axis, from, from + path}, true, !isMill);
        const GridColumns columns({12, 2.5f, 27.5f, -13.5f});
        const double y = path.y * pick(0, 1) + std::round(pick(-4, 4));
        std::vector<qdvSolidSweep::Hit> hits;
        ScanRow(
            sweep, y, columns, {qdvSolidSweep::All, nullptr, {-kMaterial, kMaterial}, {-kMaterial, kMaterial}}, hits);
        for (int i = 0; i < 12; ++i)
        {
            // A nail without a hit gets the range from 0 to 0. No z lies strictly between these,
            // so it counts as not taken anywhere.
            const auto hit = std::ranges::find(hits, i, &qdvSolidSweep::Hit::column);
            const double low = hit == hits.end() ? 0 : hit->lowest;
            const double high = hit == hits.end() ? 0 : hit->highest;
            // One place is random, near the solid's way. The other four lie 0.001 below and above
            // both ends of the hit, so an end that is off by noticeably more fails at one of them.
            for (const double z : {path.z * pick(0, 1) + pick(-5, 5), low - 1e-3, low + 1e-3, high - 1e-3, high + 1e-3})
            {
                const auto getDistance = [&](double time)
                {
                    const Vector place = Vector{columns.GetPlace(i), y, z} - from - path * time;
                    const double height = Dot(place, axis);
                    return GetDistance(shape.solid, Length(place - axis * height), height);
                };
                double first = 0;
                double last = 1;
                // On a straight path, the distance from a convex solid is a convex function of
                // time. So the ternary search finds the closest moment, and the path needn't be
                // sampled.
                const double distance = Minimize(getDistance, first, last);
                constexpr double kRounding = 1e-4;
                const bool isTaken = z > low && z < high;
                if (std::abs(z) > kMaterial)
                    continue;
                ASSERT_TRUE(isTaken ? distance < kRounding : distance > -kRounding)
                    << (isTaken ? "removed beside the way: " : "left in the way: ") << shape.name << " run " << run
                    << " nail " << columns.GetPlace(i) << ' ' << y << ' ' << z << " off " << distance << " axis "
                    << axis.x << ' ' << axis.y << ' ' << axis.z << " path " << path.x << ' ' << path.y << ' ' << path.z;
            }
        }
    }
}

/// With fast turns on short paths as well as slow turns on long ones.
TEST(qdvSolidSweep, TurningSolidsRemoveWhatTheyPassAndNoMore)
{
    constexpr double kLeft = 0.05; // at most, where a nail is only grazed
    constexpr double kRounding = 2e-3;
    constexpr double kMaterial = 15; ///< around the origin; the mill's end is far outside
    std::mt19937 random(7);
    const auto pick = [&random](double from, double to)
    { return std::uniform_real_distribution<double>(from, to)(random); };
    const auto pickDirection = [&] { return cadcam::Normalized(Vector{pick(-1, 1), pick(-1, 1), pick(-1, 1)}); };
    std::vector<Shape> shapes = MakeShapes();
    shapes.push_back({"ball mill", {{{0, 0}, {3, 3}, {3, 60}}, {{-1, 0, 3, 0, 3}, {0, 0}}}});
    for (int run = 0; run < 800; ++run)
    {
        const bool isMill = run % 2;
        // Adding 500 to a direction of length 1 leaves a lean of at most about 1/500 of a radian,
        // adding 3 one of up to 19 degrees, the angle with the sine 1/3.
        const double upright = !isMill ? 0 : run % 4 == 1 ? 500 : 3; // nearly vertical, or leaning
        const auto& [name, solid] = isMill ? shapes.back() : shapes[run / 2 % (shapes.size() - 1)];
        const Vector axis = cadcam::Normalized(pickDirection() + Vector{0, 0, upright});
        const Vector path =
            (run % 4 == 0 ? Vector{0, 0, 1} : pickDirection()) * pick(0, isMill ? 4 : 2); // also along the nails
        // The cross product makes the turn perpendicular to the axis. The turn is the difference
        // between the axis at the end and at the start, so for such small ones its length is
        // nearly the angle.
        const Vector turn = cadcam::Normalized(Cross(axis, pickDirection())) * pick(0, isMill ? 0.005 : 0.02);
        // The axis at the start and at the end is this vector minus and plus half the turn.
        // Shortening it makes those two exactly 1 long: with a turn of 0.02, their squared length
        // is (1 - 0.0001) + 0.0001.
        const Vector common = axis * std::sqrt(1 - Dot(turn, turn) / 4);
        qdvSolidSweep sweep(solid);
        sweep.SetStep({axis, {}, path, 0, 1, turn}, true, !isMill);
        const GridColumns columns({20, 1, 20, -10});
        const double y = pick(-1, 1) * (isMill ? solid.GetLargestRadius() : solid.GetBoundingRadius());
        std::vector<qdvSolidSweep::Hit> hits;
        ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
        for (int i = 0; i < 20; ++i)
        {
            const auto hit = std::ranges::find(hits, i, &qdvSolidSweep::Hit::column);
            const double low = hit == hits.end() ? 0 : std::max<double>(hit->lowest, -kMaterial);
            const double high = hit == hits.end() ? 0 : std::min<double>(hit->highest, kMaterial);
            for (const double z : {pick(-5, 5), low, high})
            {
                double distance = 1e3;
                for (int time = 0; time <= 200; ++time)
                {
                    const Vector now = common + turn * (time / 200.0 - 0.5);
                    // The pivot, a point on the axis at the distance GetPivot from the middle,
                    // moves straight while the solid turns around it. It is at path * time + axis
                    // * pivot, and going back along the present axis gives the middle.
                    const Vector middle = path * (time / 200.0) + (axis - now) * solid.GetPivot();
                    const Vector place = Vector{columns.GetPlace(i), y, z} - middle;
                    const double height = Dot(place, now);
                    distance = std::min(distance, GetDistance(solid, Length(place - now * height), height));
                }
                // Here the ends count as taken, so they are tested as removed points. The test for
                // a hit is necessary, since without one low and high are both 0 and a z of 0 would
                // lie between them.
                const bool isTaken = hit != hits.end() && z >= low && z <= high;
                // The solid is looked at in 200 steps of time and moves by about Length(path) /
                // 200 between two of them, so a removed point may seem that much farther away than
                // it was.
                ASSERT_TRUE(isTaken ? distance < kRounding + Length(path) / 200 : distance > -kLeft)
                    << (isTaken ? "removed beside the way: " : "left in the way: ") << name << " run " << run
                    << " nail " << columns.GetPlace(i) << ' ' << y << ' ' << z << " off " << distance;
            }
        }
    }
}

/// The side of such a mill runs along the nails for a moment. Some of them are only covered between the start and the
/// end of the step, also if the turn moves the tip and the shaft in opposite directions.
TEST(qdvSolidSweep, MillsThatTurnAlongNailsRemoveThoseJustInsideTheirSide)
{
    const Shape mills[] = {{"end mill", {{{2, 0}, {2, 40}}, {{0, 0}}}},
        {"ball mill", {{{0, 0}, {2, 2}, {2, 40}}, {{-1, 0, 2, 0, 2}, {0, 0}}}}};
    for (const auto& [name, solid] : mills)
        for (const Vector& path : {Vector{}, Vector{-0.1, 0, 0.1}, Vector{0.1, 0, -0.1}})
            for (const double turn : {-0.03, 0.03})
            {
                // The axis lies in the plane of x and z, starts 0.7 radians above the horizontal
                // and swings by 0.03 in either direction during the step.
                const auto getAxis = [&](double time) -> Vector {
                    return {std::cos(0.7 + turn * time), 0, std::sin(0.7 + turn * time)};
                };
                const Vector axis = getAxis(0.5);
                // Places the pivot GetMiddle() + GetPivot() above the tip along the present axis,
                // so that the tip itself is at path * time.
                const auto getPivot = [&](double time)
                { return path * time + getAxis(time) * (solid.GetMiddle() + solid.GetPivot()); };
                const Vector toMiddle = axis * -solid.GetPivot();
                qdvSolidSweep sweep(solid);
                // The step wants the middle for the mean axis, so the pivots at both times are
                // moved back along that axis rather than along their own. The last argument is
                // true for the end mill alone, whose upper end then takes part in the sweep.
                sweep.SetStep({axis, getPivot(0) + toMiddle, getPivot(1) + toMiddle, 0, 1, getAxis(1) - getAxis(0)},
                    true, &solid == &mills[0].solid);
                const GridColumns columns({20, 1, 24, 5});
                // A plane this close to the side cuts a strip out of the mill that is only 2 *
                // sqrt(2^2 - 1.9995^2) = 0.09 wide. Far from the tip, a turn of 0.03 moves this
                // strip by more than its width, so a nail can be outside of it at both ends of the
                // step.
                constexpr double kAside = 2 - 5e-4;
                std::vector<qdvSolidSweep::Hit> hits;
                ScanRow(sweep, kAside, columns, {qdvSolidSweep::Middle}, hits);
                SCOPED_TRACE(testing::Message() << name << ", path " << path.x << ", turn " << turn);
                ASSERT_EQ(hits.size(), 20) << "nails that lose something";
                for (const qdvSolidSweep::Hit& hit : hits)
                    for (const double time : {0.0, 1.0})
                    {
                        const Vector middle = getPivot(time) - getAxis(time) * solid.GetPivot();
                        // What the solid covers at the start or at the end alone. The removed part
                        // must overlap or touch it at both times, or something would be left
                        // between the middle of the step and its ends. The row needs no shift, as
                        // the axis stays in the plane y = 0.
                        const qdvNailInterval there = qdvTiltedSolid(solid, getAxis(time))
                                                          .GetInterval(columns.GetPlace(hit.column) - middle.x, kAside);
                        EXPECT_LE(hit.lowest, there.high + middle.z) << "left above what was removed, at time " << time;
                        EXPECT_GE(hit.highest, there.low + middle.z) << "left below what was removed, at time " << time;
                    }
            }
}

TEST(qdvSolidSweep, WallsThatSwingingBallMillsGrazeFaceThem)
{
    const qdvConvexSolid solid{{{0, 0}, {3, 3}, {3, 60}}, {{-1, 0, 3, 0, 3}, {0, 0}}};
    const Vector axis{0, -1, 0};
    const Vector from = axis * -solid.GetPivot();
    qdvSolidSweep sweep(solid);
    sweep.SetStep({axis, from, from + Vector{0, 2, -2}, 0, 1, {0.003, 0, 0.0045}}, true, false);
    for (const float x : {-2.998f, 2.998f})
    {
        const GridColumns columns({2, 1e-4f, x + 1e-4f, x});
        std::vector<qdvSolidSweep::Hit> hits;
        ScanRow(sweep, -5, columns, {qdvSolidSweep::All}, hits);
        ASSERT_EQ(hits.size(), 2u) << "nails that the mill grazes";
        // The normal points out of the remaining material, towards the mill. At x = 2.998 its x
        // must be below -2.9 / 2.998 = -0.967, which allows about 15 degrees. Multiplying by x
        // makes one test serve both sides.
        for (const bool isUpper : {false, true})
            EXPECT_LT(sweep.GetSurfaceNormal(hits[0], x, -5, isUpper).x * x, -2.9)
                << (isUpper ? "upper" : "lower") << " wall at " << x << " should face the mill";
    }
}

/// A mill that moves along its axis, except for rounding errors, leaves a wall that touches it where the shaft begins.
TEST(qdvSolidSweep, WallsOfPlungingBallMillsFaceTheirAxis)
{
    const qdvConvexSolid solid{{{0, 0}, {3, 3}, {3, 60}}, {{-1, 0, 3, 0, 3}, {0, 0}}};
    const Vector axis = cadcam::Normalized(Vector{0.3, 0.4, 0.9});
    // Plunges by 20 towards the tip, with a sideways error of about two millionths, so that the
    // path is almost but not exactly parallel to the axis.
    const Vector end = axis * -20 + Vector{1e-6, -2e-6, 0};
    qdvSolidSweep sweep(solid);
    sweep.SetStep({axis, {}, end, 0, 1}, true, false);
    int count = 0;
    for (const double y : {-11.3, -9.0, -7.1, -4.6})
    {
        const GridColumns columns({30, 0.5f, 14.5f, -13});
        std::vector<qdvSolidSweep::Hit> hits;
        ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
        for (const qdvSolidSweep::Hit& hit : hits)
            for (const bool isUpper : {false, true})
            {
                const double x = columns.GetPlace(hit.column);
                const Vector place = Vector{x, y, isUpper ? hit.highest : hit.lowest} - end;
                const double height = Dot(place, axis);
                // Heights count from the middle at the end of the path, where the shaft begins at
                // -27. Ends on the ball and just above the joint are skipped, as are those in the
                // upper half. What remains lies on the cylindrical wall.
                if (height < solid.GetWalls().front().centerHeight + 0.1 || height > 0)
                    continue;
                const Vector normal(sweep.GetSurfaceNormal(hit, x, y, isUpper));
                // A point on this wall is 3 from the axis, so dividing by 3 gives the unit vector
                // that points away from it. The normal should be its opposite, which makes the sum
                // almost 0.
                EXPECT_LT(Length(normal + (place - axis * height) / 3), 0.01)
                    << (isUpper ? "upper" : "lower") << " wall at " << x << ", " << y << " should face the axis";
                ++count;
            }
    }
    // Without this count, the test would also pass if no end lay on the wall.
    EXPECT_GT(count, 30) << "walls looked at";
}

/// The search for the ends of a nail is given up where no material can be gained. This mustn't be too early if other
/// cuts have left only a little.
TEST(qdvSolidSweep, SolidsThatHardlyMoveWhileTheyTurnRemoveSmallRests)
{
    constexpr float kLeft = 0.05f;
    constexpr int kCount = 20;
    std::mt19937 random(7);
    const auto pick = [&random](double from, double to)
    { return std::uniform_real_distribution<double>(from, to)(random); };
    const auto pickDirection = [&] { return cadcam::Normalized(Vector{pick(-1, 1), pick(-1, 1), pick(-1, 1)}); };
    const std::vector<Shape> shapes = MakeShapes();
    int missedCount = 0;
    for (int run = 0; run < 2000; ++run)
    {
        const qdvConvexSolid& solid = shapes[run % shapes.size()].solid;
        const Vector axis = pickDirection();
        qdvSolidSweep sweep(solid);
        sweep.SetStep(
            {axis, {}, pickDirection() * 0.007, 0, 1, cadcam::Normalized(Cross(axis, pickDirection())) * 0.017}, true);
        const GridColumns columns({kCount, 1, kCount, -10});
        const double y = pick(-1, 1) * solid.GetBoundingRadius();
        std::vector<qdvSolidSweep::Hit> hits;
        ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
        for (const bool isUpper : {false, true})
        {
            std::array<float, kCount + GridColumns::kPadding> bottoms;
            std::array<float, kCount + GridColumns::kPadding> tops;
            // A bottom above the top means no material. Nails that the first scan didn't hit keep
            // this state, and so does the padding behind the last nail.
            bottoms.fill(100);
            tops.fill(-100);
            for (const qdvSolidSweep::Hit& hit : hits)
            {
                // The material now begins 0.05 below the upper end of the hit, or it ends 0.05
                // above the lower one. So a rest of at most 0.05 can be gained from this nail, and
                // the second scan should still report it.
                bottoms[hit.column] = isUpper ? hit.highest - kLeft : -100;
                tops[hit.column] = isUpper ? 100 : hit.lowest + kLeft;
            }
            std::vector<qdvSolidSweep::Hit> last;
            ScanRow(sweep, y, columns, {.bottoms = bottoms.data(), .tops = tops.data()}, last);
            missedCount += last.size() != hits.size();
        }
    }
    EXPECT_LT(missedCount, 20) << "rows with rests; an edge may only graze some";
}

/// Each thread only knows the material of its own nails, and the result mustn't depend on that.
TEST(qdvSolidSweep, TurningSolidsRemoveTheSameFromANailWhateverMaterialIsBesideIt)
{
    constexpr int kNails = 60;
    std::mt19937 random(11);
    const auto pick = [&random](double from, double to)
    { return std::uniform_real_distribution<double>(from, to)(random); };
    const auto pickDirection = [&] { return cadcam::Normalized(Vector{pick(-1, 1), pick(-1, 1), pick(-1, 1)}); };
    const std::vector<Shape> shapes = MakeShapes();
    for (int run = 0; run < 6000; ++run)
    {
        const auto& [name, solid] = shapes[run % shapes.size()];
        const Vector axis = pickDirection();
        const Vector path = cadcam::Normalized(axis + pickDirection() * pick(0, 2)) * pick(0, 2);
        qdvSolidSweep sweep(solid);
        sweep.SetStep({axis, {}, path, 0, 1, cadcam::Normalized(Cross(axis, pickDirection())) * pick(0, 0.02)}, true);
        const GridColumns columns({kNails, 0.25f, kNails * 0.25f, static_cast<float>(pick(-9, -6))});
        const double y = pick(-1, 1) * solid.GetBoundingRadius();
        // Limits the material in x to the nails from first to last. The margin of 0.1 is less than
        // the spacing of 0.25, so it excludes their neighbours. A nail without a hit keeps the
        // default range, which compares equal in both scans.
        const auto scan = [&](int first, int last)
        {
            std::vector<qdvSolidSweep::Hit> hits;
            ScanRow(sweep, y, columns,
                {qdvSolidSweep::Middle, nullptr, {columns.GetPlace(first) - 0.1, columns.GetPlace(last) + 0.1}}, hits);
            std::vector<Range<float>> lost(kNails);
            for (const qdvSolidSweep::Hit& hit : hits)
                lost[hit.column] = {hit.lowest, hit.highest};
            return lost;
        };
        const auto together = scan(0, kNails - 1);
        for (int i = 0; i < kNails; ++i)
        {
            const auto alone = scan(i, i);
            // Compared without a tolerance, because even a difference in rounding would show that
            // the neighbours' material has an influence.
            ASSERT_EQ(together[i].first, alone[i].first)
                << "lower end, scanned with others and alone: " << name << " run " << run << " nail " << i;
            ASSERT_EQ(together[i].last, alone[i].last)
                << "upper end, scanned with others and alone: " << name << " run " << run << " nail " << i;
        }
    }
}

/// If a solid moves nearly along its axis, its edge can reach a nail first, and be lowest on it just at this moment.
TEST(qdvSolidSweep, TurningMillsRemoveWhatTheirEdgesReachFirst)
{
    struct Case
    {
        double height;
        Vector from;
        Vector to;
        Vector startAxis;
        Vector endAxis;
        double x;
        double y;
        double lowest;
    };
    const Case cases[] = {
        {10, {11.8, 13.2, 10.2}, {12.1, 12.9, 11.4}, {-0.28612, 0.09511, -0.95346}, {-0.29392, 0.07138, -0.95316},
            8.0014, 12.0755, 1.834},
        {13, {3, 2, 6}, {3, 2.5556, 6}, {0, 1, 0}, {-0.01612, 0.99974, 0.01612}, 4.4705, 15.0639, 4.691},
    };
    for (const auto& [height, from, to, startAxis, endAxis, x, y, lowest] : cases)
    {
        const qdvConvexSolid solid{{{2, 0}, {2, height}}, {{0, 0}}};
        const Vector first = cadcam::Normalized(startAxis);
        const Vector last = cadcam::Normalized(endAxis);
        const Vector axis = cadcam::Normalized(first + last);
        // The cases give positions of the tip, but a step wants those of the middle, which is half
        // the height farther along the axis, 5 in the first case.
        const Vector toMiddle = axis * solid.GetMiddle(); // the tip moves straight
        qdvSolidSweep sweep(solid);
        sweep.SetStep({axis, from + toMiddle, to + toMiddle, 0, 1, last - first}, true);
        std::vector<qdvSolidSweep::Hit> hits;
        ScanRow(sweep, y, GridColumns({1, 1, 1, static_cast<float>(x)}), {qdvSolidSweep::Middle}, hits);
        ASSERT_EQ(hits.size(), 1) << "the mill meets the nail";
        EXPECT_NEAR(hits[0].lowest, lowest, 0.1) << "lower end of what is removed";
    }
}

/// If a mill moves along its axis, its wall slides along itself and doesn't show when the mill reaches farthest.
TEST(qdvSolidSweep, TurningMillsRemoveWhatTheirEndsPassAlongTheirAxis)
{
    const qdvConvexSolid solid({{3, 0}, {3, 10}}, {{0, 0}});
    qdvSolidSweep sweep(solid);
    sweep.SetStep({cadcam::Normalized(Vector{1, -1, 1}), {}, {2.01087, -2.09035, 2.04609}, 0, 1,
                      {0.00717854, -0.000918155, -0.00809669}},
        true);
    std::vector<qdvSolidSweep::Hit> hits;
    ScanRow(sweep, -2.49928, GridColumns({1, 1, 1, 1.00115f}), {qdvSolidSweep::Middle}, hits);
    ASSERT_EQ(hits.size(), 1) << "the mill meets the nail";
    EXPECT_NEAR(hits[0].highest, 5.2555, 0.02) << "upper end of what is removed";
}

/// The turn moves the contact far along the wall, and so beyond the end of the path.
TEST(qdvSolidSweep, TurningMillsRemoveWhatTheirWallsOnlyGraze)
{
    const qdvConvexSolid solid({{1.5, 0}, {1.5, 9.025}}, {{0, 0}});
    qdvSolidSweep sweep(solid);
    sweep.SetStep(
        {cadcam::Normalized(Vector{0.0083, 0.599, 0.8}), {}, {0.05, 0.463, -8.497}, 0, 1, {0.0168, -0.0014, 0.0009}},
        true);
    std::vector<qdvSolidSweep::Hit> hits;
    ScanRow(sweep, 2.0256, GridColumns({1, 1, 1, 1.5132f}), {qdvSolidSweep::Middle}, hits);
    ASSERT_EQ(hits.size(), 1) << "the mill meets the nail";
    // The nail at 1.5132 is just outside of the radius 1.5, so the mill barely cuts into it. The
    // end of such a shallow cut moves far with small changes, which is why 0.3 is tolerated.
    EXPECT_NEAR(hits[0].highest, 0.17, 0.3) << "upper end of what is removed";
}

TEST(qdvSolidSweep, RowsOfTurningSolidsIncludeWhatSwingsSideways)
{
    const qdvConvexSolid solid({{10, 0}, {10, 19}}, {{0, 0}});
    qdvSolidSweep sweep(solid);
    sweep.SetStep({{0, 0, 1}, {}, {0, 0, 17}, 0, 1, {0, 0.02, 0}}, true);
    // A straight lift would leave the last row at the radius 10. The axis leans by about 0.01 at
    // the start and at the end, and over the whole height of 19 this amounts to about 0.19.
    EXPECT_GE(sweep->GetRows({}).last, 10.18) << "last row that the solid reaches";
}

/// The contact then jumps from one side of the round edge to the other.
TEST(qdvSolidSweep, BullNosesMayMoveExactlyAtRightAnglesToTheirAxis)
{
    const qdvConvexSolid bullNose({{2, 0}, {4, 2}, {4, 11}}, {{-1, 0, 2, 2, 2}, {0, 0}});
    const Vector axis = cadcam::Normalized(Vector{0, 3, -1});
    const Vector end{13, 0, 0};
    qdvSolidSweep sweep(bullNose);
    sweep.SetStep({axis, {}, end}, true);
    const GridColumns columns({1, 1, 0, 6});
    for (double y = -8; y <= 8; y += 0.5)
    {
        std::vector<qdvSolidSweep::Hit> hits;
        ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
        // The axis has no x, so the bull nose reaches 4 to either side of its middle in x: up to 4
        // at the start, and from 9 on at the end. The nail at 6 is therefore met during the
        // movement.
        const auto expected = FindSweptInterval(bullNose, axis, {}, end, 6, y);
        ASSERT_EQ(hits.empty(), expected.IsEmpty()) << "whether the nail at " << y << " loses nothing";
        if (hits.empty())
            continue;
        EXPECT_NEAR(hits.front().lowest, expected.low, 1e-4) << "lower end of what the nail at " << y << " loses";
        EXPECT_NEAR(hits.front().highest, expected.high, 1e-4) << "upper end of what the nail at " << y << " loses";
    }
}

/// On small arcs, which the tool covers completely, and on large ones, to the left and to the right.
TEST(qdvSolidSweep, UprightToolsOnArcsRemoveWhatIsNearEnoughToTheirAxis)
{
    std::mt19937 random(5);
    const auto pick = [&random](double from, double to)
    { return std::uniform_real_distribution<double>(from, to)(random); };
    for (const Shape& shape : MakeShapes())
        for (int run = 0; run < 100; ++run)
        {
            const Vector center{pick(-2, 2), pick(-2, 2), 0};
            const double radius = run % 4 == 0 ? shape.solid.GetLargestRadius() : pick(0.5, 12);
            const double start = run % 3 == 0 ? run * std::numbers::pi / 2 : pick(0, 7);
            const double turn = run % 5 == 0 ? std::numbers::pi / 2 : pick(-2, 2);
            const auto at = [&](double angle) {
                return center + Vector{radius * std::cos(angle), radius * std::sin(angle), 1};
            };
            qdvSolidSweep sweep(shape.solid);
            // The bend is a vector at right angles to the arc's plane. Its length is the
            // curvature, 1 / radius, and its sign says whether the path turns left or right. The
            // two positions remain the ends of the arc.
            sweep.SetStep(
                {{0, 0, 1}, at(start), at(start + turn), 0, 1, {}, {0, 0, std::copysign(1 / radius, turn)}}, true);
            const GridColumns columns({80, 0.5f, 0, -20});
            const double y = run % 6 == 0 ? center.y : center.y + pick(-1.1, 1.1) * (radius + 5);
            std::vector<qdvSolidSweep::Hit> hits;
            for (const auto part : {qdvSolidSweep::Start, qdvSolidSweep::Middle, qdvSolidSweep::End})
                ScanRow(sweep, y, columns, {part}, hits);
            for (std::int32_t column = 0; column < 80; ++column)
            {
                const double x = columns.GetPlace(column);
                const double angle = std::atan2(y - center.y, x - center.x) - start - turn / 2;
                // Below 0 if the nail's direction from the centre lies within the arc. The
                // remainder brings the angle from the arc's middle into the range from -pi to pi.
                // With the start 0 and the turn 1, a nail at the angle 1.2 gives 0.7 - 0.5 = 0.2
                // and lies beyond the end.
                const double beyond = std::abs(std::remainder(angle, 2 * std::numbers::pi)) - std::abs(turn / 2);
                const double fromCenter = std::hypot(x - center.x, y - center.y);
                // Within the arc's sector, the closest point of the path is on the same ray from
                // the centre. Otherwise it is one of the two ends.
                const double distance = beyond < 0 ? std::abs(fromCenter - radius)
                                                   : std::min(std::hypot(x - at(start).x, y - at(start).y),
                                                         std::hypot(x - at(start + turn).x, y - at(start + turn).y));
                const auto hit = std::ranges::find(hits, column, &qdvSolidSweep::Hit::column);
                if (std::abs(distance - shape.solid.GetLargestRadius()) < 1e-3)
                    continue;
                ASSERT_EQ(hit != hits.end(), distance < shape.solid.GetLargestRadius())
                    << "whether the nail at " << x << ", " << y << " is met: " << shape.name << " run " << run;
                if (hit == hits.end())
                    continue;
                // What an upright solid covers of a nail depends on the distance from its axis
                // alone, and grows as this shrinks. So the moving solid must remove the same as
                // one that stands still at the smallest distance.
                qdvSolidSweep standing(shape.solid);
                standing.SetStep({{0, 0, 1}, {0, 0, 1}, {0, 0, 1}}, true);
                std::vector<qdvSolidSweep::Hit> expected;
                // The first place of a grid needn't be exactly its origin, so the offset is
                // measured and subtracted to put the nail at just this distance.
                const double besideLine = GridColumns({1, 0.5f, 0, 0}).GetPlace(0);
                ScanRow(
                    standing, 0, GridColumns({1, 0.5f, 0, static_cast<float>(distance - besideLine)}), {}, expected);
                ASSERT_EQ(expected.size(), 1u) << "a standing solid meets it, too";
                EXPECT_NEAR(hit->lowest, expected.front().lowest, 1e-4)
                    << "lower end, " << distance << " from the axis: " << shape.name << " run " << run;
                EXPECT_NEAR(hit->highest, expected.front().highest, 1e-4)
                    << "upper end, " << distance << " from the axis: " << shape.name << " run " << run;
                const auto normal = sweep.GetSurfaceNormal(*hit, x, y, false);
                // The z of a cross product, which is 0 if the horizontal part of the normal lies
                // on the line to the arc's centre. Beyond the ends, the wall is round about the
                // end of the path instead, so nothing is tested there. The tolerance grows with
                // the distance because the product does.
                const double askew = normal.x * (y - center.y) - normal.y * (x - center.x);
                EXPECT_NEAR(beyond < 0 ? askew : 0, 0, 1e-3 * fromCenter)
                    << "the wall should face the arc's centre or turn away from it: " << shape.name;
            }
        }
}

/// The nails are at right angles to the tool's axis.
TEST(qdvSolidSweep, ToolsOnArcsAtRightAnglesToTheirAxisRemoveRings)
{
    std::mt19937 random(5);
    const auto pick = [&random](double from, double to)
    { return std::uniform_real_distribution<double>(from, to)(random); };
    const GridColumns columns({80, 0.5f, 0, -20});
    for (const Shape& shape : MakeShapes())
        for (int run = 0; run < 200; ++run)
        {
            const int along = run % 2;
            const int aside = 1 - along;
            Vector axis;
            axis[along] = run % 4 < 2 ? 1 : -1;
            const double radius = run % 3 == 0 ? shape.solid.GetLargestRadius() : pick(0.5, 12);
            const double start = run % 5 == 0 ? run * std::numbers::pi / 10 : pick(0, 7);
            const double turn = run % 7 == 0 ? std::numbers::pi / 2 : pick(-2, 2);
            const auto at = [&](double time)
            {
                Vector place{1, 1, 0};
                place[aside] += radius * std::cos(start + time * turn);
                place.z += radius * std::sin(start + time * turn);
                return place;
            };
            Vector toSide;
            toSide[aside] = 1;
            qdvSolidSweep sweep(shape.solid);
            // The cross product is the normal of the arc's plane, about which a positive angle
            // turns from the side towards z, as the positions above do.
            const Vector bend = Cross(toSide, {0, 0, 1}) * std::copysign(1 / radius, turn);
            sweep.SetStep({axis, at(0), at(1), 0, 1, {}, bend}, true);
            const double y = pick(-12, 12);
            std::vector<qdvSolidSweep::Hit> hits;
            for (const auto part : {qdvSolidSweep::Start, qdvSolidSweep::Middle, qdvSolidSweep::End})
                ScanRow(sweep, y, columns, {part}, hits);
            for (std::int32_t column = 0; column < 80; ++column)
            {
                const Vector nail{columns.GetPlace(column), y, 0};
                const double height = Dot(nail - Vector{1, 1, 0}, axis);
                // The nail is at right angles to the axis, so its points share one height on the
                // solid, where the section is a disc. The solid removes what this disc passes on
                // its arc, which reduces the test to plane geometry. Beyond the flat ends, the
                // radius 0 stands for no disc.
                const double disc = std::abs(height) < shape.solid.GetHalfHeight() ? GetRadius(shape.solid, height) : 0;
                const double side = nail[aside] - 1;
                const auto fromArc = [&](double z) // to the point of the nail at this height
                {
                    const double half = std::remainder(std::atan2(z, side) - start - turn / 2, 2 * std::numbers::pi);
                    Vector point = nail;
                    point.z = z;
                    const auto from = [&](double time)
                    {
                        const Vector path = point - at(time);
                        return path - axis * Dot(path, axis);
                    };
                    // Within the arc, the nearest moment follows from the angle: with a turn of 1
                    // and an angle of 0.25 past the middle, it is 0.25 / 1 + 0.5 = 0.75. A turn of
                    // 0 doesn't get here, so nothing is divided by 0.
                    if (std::abs(half) < std::abs(turn / 2))
                        return from(half / turn + 0.5);
                    return Length(from(0)) < Length(from(1)) ? from(0) : from(1);
                };
                const bool isAtFlat = std::abs(std::abs(height) - shape.solid.GetHalfHeight()) < 1e-4;
                for (double z = -16; z < 16; z += 0.37)
                {
                    // An arc can pass a nail twice and leave material between, so the point may
                    // lie in any of several hits.
                    const bool isTaken = std::ranges::any_of(hits,
                        [&](const auto& hit) { return hit.column == column && z > hit.lowest && z < hit.highest; });
                    const double distance = Length(fromArc(z));
                    if (isAtFlat || std::abs(distance - disc) < 1e-4)
                        continue;
                    ASSERT_EQ(isTaken, distance < disc) << "whether " << nail.x << ", " << y << ", " << z
                                                        << " is removed: " << shape.name << " run " << run;
                }
                for (const auto& hit : hits)
                {
                    const Vector path = fromArc(hit.lowest);
                    if (hit.column != column || std::abs(Length(path) - disc) > 1e-4) // others lie inside another hit
                        continue;
                    const auto normal = sweep.GetSurfaceNormal(hit, nail.x, y, false);
                    EXPECT_NEAR(normal[aside] * path.z - normal.z * path[aside], 0, 0.02 * disc)
                        << "the wall should face the tool's axis: " << shape.name;
                }
            }
        }
}

/// Some nails are only passed by an end of the cylinder, which leaves a floor that rises along the path.
TEST(qdvSolidSweep, CylindersOnHelicesAtRightAnglesToNailsRemoveWhatTheyReach)
{
    constexpr int kPlaces = 400;
    const qdvConvexSolid solid{{{2, 0}, {2, 6}}, {{0, 0}}};
    const GridColumns columns({60, 0.25f, 0, -7.4f});
    for (const double rise : {-2.5, 1e-7, 4.0})
    {
        const auto at = [rise](double time) -> Vector {
            return {5 * std::cos(time * 2), rise * time, 5 * std::sin(time * 2)};
        };
        qdvSolidSweep sweep(solid);
        // The curvature is 1 / 5 for the radius 5. It is negative because the path turns from x
        // towards z, which is a negative turn about y.
        sweep.SetStep({{0, 1, 0}, at(0), at(1), 0, 1, {}, {0, -0.2, 0}}, true);
        for (double y = -5.45; y < 7; y += 1.3)
        {
            std::vector<qdvSolidSweep::Hit> hits;
            ScanRow(sweep, y, columns, {}, hits);
            for (std::int32_t column = 0; column < 60; ++column)
                for (double z = -6.9; z < 7.5; z += 0.3)
                {
                    double nearest = 100;
                    // The cylinder counts only at moments at which its length, 3 to either side of
                    // the middle, covers the row. If it never does, nearest stays 100 and nothing
                    // may be removed.
                    for (int i = 0; i <= kPlaces; ++i)
                        if (const Vector middle = at(double(i) / kPlaces); std::abs(y - middle.y) <= 3)
                            nearest = std::min(nearest, std::hypot(columns.GetPlace(column) - middle.x, z - middle.z));
                    const bool isTaken = std::ranges::any_of(hits,
                        [&](const auto& hit) { return hit.column == column && z > hit.lowest && z < hit.highest; });
                    if (std::abs(nearest - 2) < 0.02)
                        continue;
                    ASSERT_EQ(isTaken, nearest < 2) << "whether " << columns.GetPlace(column) << ", " << y << ", " << z
                                                    << " is removed, with the rise " << rise;
                }
            // Looks at lower ends that arose during the movement and are still exposed. Those from
            // time 0 or 1 show the standing solid, and an end inside another hit of the same nail
            // is no surface.
            for (const qdvSolidSweep::Hit& hit : hits)
                if (const double time = hit.lowTime; time > 0 && time < 1 &&
                                                     std::ranges::none_of(hits,
                                                         [&](const auto& other) {
                                                             return other.column == hit.column &&
                                                                    hit.lowest > other.lowest &&
                                                                    hit.lowest < other.highest;
                                                         }))
                {
                    const double x = columns.GetPlace(hit.column);
                    const auto normal = sweep.GetSurfaceNormal(hit, x, y, false);
                    // The derivative of the position by time, where the radius 5 times the angular
                    // speed 2 gives 10. The surface that a moving solid leaves contains this
                    // direction, so the normal must be perpendicular to it.
                    const Vector path{-10 * std::sin(time * 2), rise, 10 * std::cos(time * 2)};
                    EXPECT_NEAR(Dot(Vector(normal), path), 0, 1e-3) << "the surface should run along the path";
                }
        }
    }
}

/// Nails at right angles to the axis always end at the wall of a solid, never at its flat ends, even if the wall of a
/// cone is nearly as flat as these.
TEST(qdvSolidSweep, ConesOnArcsLeaveTheNormalOfTheirWallUpToTheirEnds)
{
    // The wall goes 3 outwards and 1 up, so its normal (1, -3) / sqrt(10) points mostly down, only
    // 18 degrees from that of the flat end.
    const double sine = -3 / std::sqrt(10);
    const qdvConvexSolid solid{{{1, 0}, {4, 1}}, {{sine, sine}}};
    qdvSolidSweep sweep(solid);
    for (const double up : {-1, 1})
    {
        const Vector axis{0, up, 0};
        sweep.SetStep({axis, {-6, 0, 0}, {6, 0, 0}, 0, 1, {}, {0, 1.0 / 6, 0}}, true);
        for (const double height : {-0.498, 0.0, 0.498})
        {
            const GridColumns columns({1, 0.5f, 0, 0});
            std::vector<qdvSolidSweep::Hit> hits;
            ScanRow(sweep, height * up, columns, {qdvSolidSweep::Middle}, hits);
            ASSERT_FALSE(hits.empty()) << "the cone meets the nail";
            for (const qdvSolidSweep::Hit& hit : hits)
                for (const bool isUpper : {false, true})
                {
                    const auto normal = sweep.GetSurfaceNormal(hit, columns.GetPlace(0), height * up, isUpper);
                    // The normal of the remaining material is opposite to that of the solid, hence
                    // the minus. It is expected to be 0.949, while a flat end would give 1 or -1.
                    EXPECT_NEAR(normal.y * up, -sine, 1e-3)
                        << (isUpper ? "upper" : "lower") << " normal of the wall, at the height " << height;
                }
        }
    }
}

/// On many nails, such a tool is lowest just before its steep wall leaves them.
TEST(qdvSolidSweep, UprightToolsOnHelicesRemoveWhatTheyReachAnywhere)
{
    std::mt19937 random(7);
    const auto pick = [&random](double from, double to)
    { return std::uniform_real_distribution<double>(from, to)(random); };
    constexpr int kDistances = 1000;
    constexpr int kPlaces = 400;
    constexpr double kAccuracy = 0.01;
    int count = 0;
    for (const Shape& shape : MakeShapes())
    {
        const double reach = shape.solid.GetLargestRadius();
        // The factor 1 - 1e-9 below keeps the outermost entry just inside the solid, since
        // rounding could make the nail miss it on the edge itself.
        std::array<double, kDistances + 1> heights; // of the solid's lower side, by the distance from its axis
        for (int i = 0; i <= kDistances; ++i)
            heights[i] = FindInterval(shape.solid, {0, 0, 1}, reach * (1 - 1e-9) * i / kDistances, 0).low;
        for (int run = 0; run < 60; ++run)
        {
            const double radius = run % 4 == 0 ? reach : pick(0.5, 12);
            const double start = pick(0, 7);
            const double turn = std::copysign(pick(0.1, 0.5), pick(-1, 1));
            const double drop = pick(-2, 2) * radius * turn;
            const auto at = [&](double time) -> Vector
            {
                const double angle = start + time * turn;
                return {radius * std::cos(angle), radius * std::sin(angle), time * drop};
            };
            qdvSolidSweep sweep(shape.solid);
            sweep.SetStep({{0, 0, 1}, at(0), at(1), 0, 1, {}, {0, 0, std::copysign(1 / radius, turn)}}, run % 2 == 0);
            const GridColumns columns({80, 0.5f, 0, -20});
            const double y = pick(-1, 1) * (radius + reach);
            std::vector<qdvSolidSweep::Hit> hits;
            for (const auto part : {qdvSolidSweep::Start, qdvSolidSweep::Middle, qdvSolidSweep::End})
                ScanRow(sweep, y, columns, {part}, hits);
            for (std::int32_t column = 0; column < 80; ++column)
            {
                double lowest = 1e9; // for a nail that is slightly farther from the axis
                for (int i = 0; i <= kPlaces; ++i)
                {
                    const Vector place = at(static_cast<double>(i) / kPlaces);
                    const double distance = std::hypot(columns.GetPlace(column) - place.x, y - place.y) + kAccuracy / 2;
                    // The index is rounded up, and the lower side of a convex solid doesn't sink
                    // outwards, so the table gives a height that isn't too low. With the reach 3,
                    // a distance of 1.5001 takes entry 501 instead of 500.
                    if (distance < reach)
                        lowest = std::min(lowest, place.z + heights[std::ceil(distance / reach * kDistances)]);
                }
                double found = 1e9;
                for (const auto& hit : hits)
                    if (hit.column == column)
                        found = std::min<double>(found, hit.lowest);
                // This tests one direction: the solid may not leave too much, but removing too
                // much isn't noticed here. Nails out of reach keep 1e9 and pass.
                EXPECT_LE(found, lowest + kAccuracy)
                    << "lower end of nail " << column << ": " << shape.name << " run " << run;
                count += lowest < 1e9;
            }
        }
    }
    EXPECT_GT(count, 3000) << "nails looked at";
}

TEST(qdvSolidSweep, BullNosesLeaveTheSameSurfaceForwardsAndBackwardsHoweverTheyLeanSideways)
{
    const GridColumns columns({1, 1, 0, 20});
    for (const double corner : {2.0, 4.0, 6.0, 7.0, 7.2})
        for (int i = 0; i < 200; ++i)
        {
            // The first 20 leans grow by 2e-7 each and stay in the size of rounding errors. The
            // others go in steps of 0.45 degrees from 9 degrees to just below 90.
            const double lean = i < 20 ? i * 2e-7 : i * std::numbers::pi / 400;
            const qdvConvexSolid mill(
                {{8 - corner, 0}, {8, corner}, {8, 60}}, {{-1, 0, corner, 8 - corner, corner}, {0, 0}});
            // The half height is 30, so the tip starts at the origin, and dividing this vector by
            // 30 gives the axis with the length 1.
            const Vector from{0, std::sin(lean) * 30, std::cos(lean) * 30};
            const Vector to = from + Vector{40, 0, 0};
            const auto findLowest = [&](const Vector& start, const Vector& end, double y)
            {
                qdvSolidSweep sweep(mill);
                sweep.SetStep({from / 30, start, end}, false);
                std::vector<qdvSolidSweep::Hit> hits;
                ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
                return hits.empty() ? 1e3f : hits.front().lowest;
            };
            for (double y = -7.9; y < 8; y += 1.1)
                ASSERT_NEAR(findLowest(from, to, y), findLowest(to, from, y), 1e-4)
                    << "forwards and backwards at " << y << ", corner " << corner << ", lean " << lean;
        }
}

/// At the height of the tip, the nail has a single moment in which it could be met, and the tip is far away then.
TEST(qdvSolidSweep, TipsRemoveNothingBesideTheirPath)
{
    for (double shrinking = 0; shrinking < 0.01; shrinking += 1e-4)
    {
        const qdvConvexSolid cone({{0, shrinking}, {2, 1 + shrinking}, {2, 12 - shrinking}},
            {{-2 / std::sqrt(5.0), -2 / std::sqrt(5.0)}, {0, 0}});
        qdvSolidSweep sweep(cone);
        sweep.SetStep({{-1, 0, 0}, {}, {-1, 6, 0}}, false);
        std::vector<qdvSolidSweep::Hit> hits;
        // The tip points to positive x. Halfway through the path it is level with this nail, but
        // only at y = 3 and so 1.5 away from it. After that, the nail is in front of the tip,
        // where the cone has nothing.
        ScanRow(sweep, 4.5, GridColumns({1, 1, 0, static_cast<float>(cone.GetHalfHeight() - 0.5)}),
            {qdvSolidSweep::All}, hits);
        EXPECT_TRUE(hits.empty()) << "the nail lies beside the path; shrinking " << shrinking;
    }
}

/// The mill begins right beside these nails and rises over them, so it is lowest on them at the very beginning.
TEST(qdvSolidSweep, AlmostSharpMillsRemoveNailsBesideTheStartOfTheirPath)
{
    constexpr double kRounding = 0.0003;
    const qdvConvexSolid mill(
        {{3 - kRounding, 0}, {3, kRounding}, {3, 10}}, {{-1, 0, kRounding, 3 - kRounding, kRounding}, {0, 0}});
    qdvSolidSweep sweep(mill);
    sweep.SetStep({{0, 0, 1}, {}, {-0.6, -1.6, 2}}, false);
    const GridColumns columns({1, 1, 0, -3});
    // At the start, the nail at x = -3 touches the radius 3 or is just outside: for y = 0.05, its
    // distance from the axis is 3.0004. The path leads towards it, so it is met almost at once,
    // while the mill has hardly risen.
    for (double y = 0; y < 0.05; y += 1e-4)
    {
        std::vector<qdvSolidSweep::Hit> hits;
        ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
        ASSERT_EQ(hits.size(), 1u) << "the mill meets the nail at " << y;
        EXPECT_NEAR(hits.front().lowest, -mill.GetHalfHeight(), 0.2) << "lower end of the nail at " << y;
    }
}

/// The mill rises nearly vertically while its axis turns, and some nails only graze its edge.
TEST(qdvSolidSweep, TurningMillsOnSteepPathsRemoveNothingBelowThem)
{
    const double sine = 1.5 / std::hypot(1.5, 3);
    const qdvConvexSolid mill({{3, 0}, {1.5, 3}}, {{sine, sine}});
    const GridColumns columns({1, 1, 0, 0});
    for (const double lean : {0.0, 0.2, 0.4})
        for (const double turn : {-0.015, 0.015})
        {
            qdvSolidSweep sweep(mill);
            const double upright = std::sqrt(1 - lean * lean);
            sweep.SetStep({{0, lean, upright}, {}, {0, 3e-5, 0.1}, 0, 1, {0, turn * upright, -turn * lean}}, false);
            for (double y = -4; y < 4; y += 1e-3)
            {
                std::vector<qdvSolidSweep::Hit> hits;
                ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
                // With the largest lean, the lower rim is about 1.5 * 0.917 + 3 * 0.4 = 2.6 below
                // the middle, and the small turn adds a few hundredths at most. So the mill can't
                // reach -3.
                for (const qdvSolidSweep::Hit& hit : hits)
                    EXPECT_GT(hit.lowest, -3)
                        << "removed below the mill at " << y << ", lean " << lean << ", turn " << turn;
            }
        }
}

TEST(qdvSolidSweep, TurningMillsReachFartherAfterTheirEdgeHasJustMetANail)
{
    const qdvConvexSolid endMill({{3, 0}, {3, 15}}, {{0, 0}});
    const Vector axis{0, 0.6, 0.8};
    const Vector turn{0, 0.04, -0.03};
    const Vector path{-1.5, 0, 0.8};
    const GridColumns columns({801, 0.02f, 8, -8});
    qdvSolidSweep sweep(endMill);
    sweep.SetStep({axis, {}, path, 0, 1, turn}, true);
    constexpr double kRow = -6.8978;
    std::vector<qdvSolidSweep::Hit> hits;
    ScanRow(sweep, kRow, columns, {qdvSolidSweep::Middle}, hits);
    ASSERT_FALSE(hits.empty()) << "the mill meets nails";
    for (const qdvSolidSweep::Hit& hit : hits)
    {
        // Starts with the end that was found and is lowered to what the solid covers at about 100
        // moments of the step. The difference is what was left, and a hit that is lower than these
        // samples passes.
        double lowest = hit.lowest;
        for (double time = 0; time <= 1; time += 0.01)
        {
            const Vector now = cadcam::Normalized(axis + turn * (time - 0.5));
            const Vector middle = path * time + (axis - now) * endMill.GetPivot();
            const double x = columns.GetPlace(hit.column) - middle.x;
            lowest = std::min(lowest, qdvTiltedSolid(endMill, now).GetInterval(x, kRow - middle.y).low + middle.z);
        }
        EXPECT_LT(hit.lowest - lowest, 0.05) << "left at " << columns.GetPlace(hit.column);
    }
}

/// If the upper end of a ball mill is far from all nails, shorter formulas are used.
TEST(qdvSolidSweep, BallMillsRemoveTheSameWithoutTheirUpperEnd)
{
    const qdvConvexSolid solid({{0, 0}, {3, 3}, {3, 400}}, {{-1, 0, 3, 0, 3}, {0, 0}});
    std::mt19937 random(5);
    // Multiples of 0.5 or 0.37 and sometimes 0, so that exact parallels and right angles occur as
    // well as oblique directions.
    const auto pick = [&random] { return std::uniform_int_distribution(-8, 8)(random) * (random() % 2 ? 0.5 : 0.37); };
    for (int run = 0; run < 20000; ++run)
    {
        Vector axis{pick(), pick(), pick()};
        Vector path{pick(), pick(), pick()};
        // Every fifth run sets one coordinate to 1 and then, if the run is even, clears the whole
        // axis. Further down, an empty axis is replaced by a vertical one, which brings in upright
        // mills.
        if (run % 5 == 0)
            (run % 3 == 0 ? axis.x : run % 3 == 1 ? axis.y : axis.z) = 1, axis = axis * (run % 2 ? 1.0 : 0.0);
        if (run % 7 == 0)
            path = axis * (run % 2 ? 1.0 : -1.0);
        axis = axis == Vector{} ? Vector{0, 0, 1} : cadcam::Normalized(axis);
        const Vector from = axis * 200 + Vector{pick(), pick(), pick()};
        const VerifierUtil::qdFieldCoordinateScaling axisOfGrid{20, 0.5f, 9.5f, -5};
        const double y = axisOfGrid.GetCoordinate(static_cast<std::int32_t>(random() % 20));
        const GridColumns columns(axisOfGrid);
        const auto scan = [&](bool hasUpperEnd)
        {
            qdvSolidSweep sweep(solid);
            const bool isUpright = axis.x == 0 && axis.y == 0 && axis.z > 0;
            sweep.SetStep({axis, from, from + path}, !isUpright, hasUpperEnd);
            std::vector<qdvSolidSweep::Hit> hits;
            ScanRow(sweep, y, columns, {qdvSolidSweep::All, nullptr, {-10, 10}, {-20, 20}}, hits);
            std::vector<qdvNailInterval> lost(20);
            for (const qdvSolidSweep::Hit& hit : hits)
            {
                qdvNailInterval part = qdvNailInterval{hit.lowest, hit.highest};
                // Cut to the scanned material from -20 to 20, so that differences beyond it don't
                // count. A part that lies outside becomes empty and is dropped.
                part = {std::max(part.low, -20.0), std::min(part.high, 20.0)};
                if (!part.IsEmpty())
                    lost[hit.column].Unite(part);
            }
            return lost;
        };
        const auto expected = scan(true);
        const auto found = scan(false);
        for (int i = 0; i < 20; ++i)
        {
            constexpr double kGrazed = 0.01; // rounding decides whether the mill meets a nail that it only touches
            const auto getLength = [](const qdvNailInterval& n) { return n.IsEmpty() ? 0 : n.high - n.low; };
            if (std::max(getLength(expected[i]), getLength(found[i])) < kGrazed)
                continue;
            SCOPED_TRACE(testing::Message()
                         << "run " << run << " nail " << columns.GetPlace(i) << ' ' << y << " axis " << axis.x << ' '
                         << axis.y << ' ' << axis.z << " path " << path.x << ' ' << path.y << ' ' << path.z << " from "
                         << from.x << ' ' << from.y << ' ' << from.z);
            ASSERT_NEAR(found[i].low, expected[i].low, 1e-4) << "lower end of what the nail loses";
            ASSERT_NEAR(found[i].high, expected[i].high, 1e-4) << "upper end of what the nail loses";
        }
    }
}

/// Two successive steps share the nails at their joint, and neighbours that lose the same are scanned once.
TEST(qdvSolidSweep, SuccessiveStepsRemoveTogetherWhatEachRemovesAlone)
{
    constexpr VerifierUtil::qdFieldCoordinateScaling kAxisOfGrid{60, 0.25f, 14.75f, -7.5f};
    const GridColumns columns(kAxisOfGrid);
    std::mt19937 random(17);
    const auto pick = [&random] { return std::uniform_int_distribution(-6, 6)(random) * (random() % 2 ? 0.5 : 0.11); };
    using Lost = std::vector<qdvNailInterval>;
    for (const Shape& shape : MakeShapes())
        for (int run = 0; run < 600; ++run)
        {
            const Vector axis = run % 3 == 0 ? Vector{1, 0, 0} : run % 3 == 1 ? Vector{0, 1, 0} : Vector{0, 0, 1};
            const auto goOn = [&](const Vector& from) -> StraightStep
            {
                Vector path{pick(), pick(), pick()};
                if (random() % 2)
                    return {axis, from, from + path};
                // A bent step runs across the axis, so the path loses its part along it.
                path -= axis * Dot(path, axis);
                // The lower limit of 0.1 avoids a division by 0 for a path without length, which
                // gets no bend in the next line.
                const double bend = pick() / 5 / std::max(Length(path), 0.1); // up to a quarter of a turn
                return {axis, from, from + path, 0, 1, {}, path == Vector{} ? Vector{} : axis * bend};
            };
            const StraightStep step = goOn({pick(), pick(), pick()});
            qdvSolidSweep first(shape.solid);
            qdvSolidSweep second(shape.solid);
            first.SetStep(step, true);
            second.SetStep(goOn(step.to), true);

            const double y = kAxisOfGrid.GetCoordinate(static_cast<std::int32_t>(random() % 60));
            const auto scan =
                [&](const qdvSolidSweep& sweep, std::uint32_t parts, const qdvSolidSweep* next, Lost& lost)
            {
                // Nails in this range lose the same, so one hit can stand for several of them. The
                // range is used if it holds more than one nail and there is no next step.
                // Otherwise, -1 to -1 is passed instead.
                const auto alike = columns.Find(sweep->GetAlike(0));
                std::vector<qdvSolidSweep::Hit> hits;
                const bool isAlike = !next && alike.first < alike.last;
                ScanRow(sweep, y, columns,
                    {.parts = sweep.GetOwnParts(parts),
                        .next = next,
                        .alike = isAlike ? alike : Range<std::int32_t>{-1, -1}},
                    hits);
                // The followers are the nails after the hit's column that lose the same: a hit at
                // column 5 with 3 followers is spread over the columns 5 to 8.
                for (const qdvSolidSweep::Hit& hit : hits)
                    for (std::int32_t i = hit.column; i <= hit.column + hit.followers; ++i)
                        lost[i].Unite(qdvNailInterval{hit.lowest, hit.highest});
            };
            Lost alone(60);
            Lost joined(60);
            scan(first, qdvSolidSweep::All, nullptr, alone);
            scan(second, qdvSolidSweep::All, nullptr, alone);
            // The end of the first step is scanned with the second one as its next, so the second
            // step leaves out its own start. The union must still be the same as that of two
            // complete scans.
            scan(first, qdvSolidSweep::Start | qdvSolidSweep::Middle, nullptr, joined);
            scan(first, qdvSolidSweep::End, &second, joined);
            scan(second, qdvSolidSweep::Middle | qdvSolidSweep::End, nullptr, joined);
            for (std::int32_t i = 0; i < 60; ++i)
            {
                SCOPED_TRACE(testing::Message() << shape.name << " run " << run << " nail " << i << " row " << y);
                ASSERT_EQ(joined[i].IsEmpty(), alone[i].IsEmpty()) << "whether the nail loses nothing";
                if (alone[i].IsEmpty())
                    continue;
                ASSERT_NEAR(joined[i].low, alone[i].low, 1e-4) << "lower end of what the nail loses";
                ASSERT_NEAR(joined[i].high, alone[i].high, 1e-4) << "upper end of what the nail loses";
            }
        }
}

/// A cut only scans the rows that `GetRows` returns, and only one of those that `GetAlike` returns.
TEST(qdvSolidSweep, BallMillsRemoveNothingOutsideOfTheirRowsAndTheSameInAlikeOnes)
{
    const qdvConvexSolid solid({{0, 0}, {3, 3}, {3, 400}}, {{-1, 0, 3, 0, 3}, {0, 0}});
    const GridColumns columns({20, 0.5f, 9.5f, -5});
    std::mt19937 random(11);
    const auto pick = [&random] { return std::uniform_int_distribution(-8, 8)(random) * (random() % 2 ? 0.5 : 0.37); };
    int alikeRows = 0;
    for (int run = 0; run < 20000; ++run)
    {
        Vector axis{pick(), pick(), pick()};
        if (run % 2 || axis == Vector{})
            axis = run % 3 == 0 ? Vector{1, 0, 0} : run % 3 == 1 ? Vector{0, 1, 0} : Vector{0, 0, 1};
        axis = cadcam::Normalized(axis);
        const Vector from = axis * 200 + Vector{pick(), pick(), pick()};
        const Vector joint = from + Vector{pick(), pick(), pick()};
        qdvSolidSweep sweep(solid);
        qdvSolidSweep next(solid);
        sweep.SetStep({axis, from, joint}, true, false);
        next.SetStep({axis, joint, joint + Vector{pick(), pick(), pick()}}, true, false);
        const bool isJoint = run % 5 < 2;
        const qdvSolidSweep::Scan scan{
            isJoint ? qdvSolidSweep::End : qdvSolidSweep::Middle, isJoint ? &next : nullptr, {-10, 10}, {-20, 20}};
        const auto measure = [&](double y)
        {
            std::vector<qdvSolidSweep::Hit> hits;
            ScanRow(sweep, y, columns, scan, hits);
            std::vector<qdvNailInterval> lost(20);
            for (const qdvSolidSweep::Hit& hit : hits)
                lost[hit.column] = qdvNailInterval{hit.lowest, hit.highest};
            return lost;
        };
        SCOPED_TRACE(testing::Message() << "run " << run);
        const double y = pick();
        const auto lost = measure(y);
        constexpr double kGrazed = 0.01;
        constexpr double kRounding = 1e-4;
        const auto rows = sweep->GetRows(scan);
        const bool isInRows = y >= rows.first - kRounding && y <= rows.last + kRounding;
        // Outside of the rows, a hit shorter than 0.01 is accepted, since rounding can decide
        // whether a nail is touched.
        for (const qdvNailInterval& nail : lost)
            ASSERT_TRUE(isInRows || nail.IsEmpty() || nail.high - nail.low < kGrazed)
                << "a nail outside of the rows loses something";

        const auto alike = sweep->GetAlike(1);
        // Both y and y + 1 must lie strictly inside the range to be comparable. At a joint the
        // next step takes part in the scan as well, so such runs are left out.
        if (isJoint || y <= alike.first || y + 1 >= alike.last)
            continue;
        ++alikeRows;
        const auto other = measure(y + 1);
        for (std::size_t i = 0; i < lost.size(); ++i)
        {
            // Equal without a tolerance, since the result of one such row is taken for the others.
            ASSERT_EQ(lost[i].low, other[i].low) << "lower end of nail " << i << " in alike rows";
            ASSERT_EQ(lost[i].high, other[i].high) << "upper end of nail " << i << " in alike rows";
        }
    }
    EXPECT_GT(alikeRows, 100) << "alike rows looked at";
}

/// Tools with a vertical axis have their own formulas, and those that lean by a rounding error have the general ones.
TEST(qdvSolidSweep, UprightToolsRemoveTheSameAsHardlyLeaningOnes)
{
    constexpr double kLean = 1e-7;
    std::mt19937 random(9);
    const auto pick = [&random](double from, double to)
    { return std::uniform_real_distribution<double>(from, to)(random); };
    for (const Shape& shape : MakeShapes())
        for (int run = 0; run < 2000; ++run)
        {
            const int up = run % 3;
            Vector axis;
            axis[up] = random() % 2 ? 1 : -1;
            Vector path{pick(-6, 6), pick(-6, 6), pick(-6, 6)};
            // With an axis along z the path is always at right angles to it, with the other two
            // axes in odd runs. Every fifth run also clears one of the coordinates across the
            // axis.
            if (up == 2 || run % 2)
                path[up] = 0;
            if (run % 5 == 0)
                path[(up + 1 + run % 2) % 3] = 0;
            const Vector from{pick(-1, 1), pick(-1, 1), pick(-1, 1)};
            const GridColumns columns({12, 1.5f, 16.5f, static_cast<float>(pick(-9, -7))});
            const double y = pick(-8, 8);
            const auto scan = [&](const Vector& lean)
            {
                qdvSolidSweep sweep(shape.solid);
                sweep.SetStep({cadcam::Normalized(axis + lean), from, from + path}, true);
                std::vector<qdvSolidSweep::Hit> hits;
                ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
                std::vector<qdvNailInterval> lost(12);
                for (const qdvSolidSweep::Hit& hit : hits)
                    lost[hit.column].Unite(qdvNailInterval{hit.lowest, hit.highest});
                return lost;
            };
            const auto found = scan({});
            const auto expected = scan({kLean, kLean, kLean});
            for (int i = 0; i < 12; ++i)
            {
                constexpr double kGrazed = 0.01;
                const auto getLength = [](const qdvNailInterval& n) { return n.IsEmpty() ? 0 : n.high - n.low; };
                if (std::max(getLength(expected[i]), getLength(found[i])) < kGrazed)
                    continue;
                SCOPED_TRACE(testing::Message()
                             << shape.name << " run " << run << " nail " << columns.GetPlace(i) << ' ' << y << " axis "
                             << axis.x << ' ' << axis.y << ' ' << axis.z << " path " << path.x << ' ' << path.y << ' '
                             << path.z << " from " << from.x << ' ' << from.y << ' ' << from.z);
                ASSERT_NEAR(found[i].low, expected[i].low, 1e-3) << "lower end of what the nail loses";
                ASSERT_NEAR(found[i].high, expected[i].high, 1e-3) << "upper end of what the nail loses";
            }
        }
}

/// The true normal follows from the ends of the neighbouring nails.
TEST(qdvSolidSweep, NormalsAreThoseOfTheSweptSurface)
{
    constexpr float kStep = 0.01f;
    std::mt19937 random(13);
    const auto pick = [&random](double from, double to)
    { return std::uniform_real_distribution<double>(from, to)(random); };
    std::array<int, 2> counts{}; // without and with a turn
    for (Shape& shape : MakeShapes())
        for (int run = 0; run < 6000; ++run)
        {
            const bool isTurning = run >= 3000;
            Vector axis{pick(-1, 1), pick(-1, 1), pick(-1, 1)};
            if (run % 4 > 0)
                axis = {run % 4 == 1 ? 1.0 : 0.0, run % 4 == 2 ? 1.0 : 0.0, run % 4 == 3 ? 1.0 : 0.0};
            Vector path{pick(-6, 6), pick(-6, 6), run % 4 == 3 ? 0 : pick(-6, 6)};
            const Vector from{pick(-1, 1), pick(-1, 1), pick(-1, 1)};
            axis = cadcam::Normalized(axis);
            const Vector swing{
                pick(-0.3, 0.3), pick(-0.3, 0.3), pick(-0.3, 0.3)}; // how far the turn moves the farthest points
            const Vector turn = isTurning ? Cross(axis, swing) / shape.solid.GetBoundingRadius() : Vector{};
            shape.solid.SetSpacing(kStep);
            qdvSolidSweep sweep(shape.solid);
            sweep.SetStep({axis, from, from + path, 0, 1, turn}, true);

            const GridColumns columns({3, kStep, 2 * kStep, static_cast<float>(pick(-5, 5))});
            const double y = pick(-5, 5);
            std::array<std::vector<qdvSolidSweep::Hit>, 3> rows;
            for (int i = 0; i < 3; ++i)
                ScanRow(sweep, y + (i - 1) * kStep, columns, {sweep.GetOwnParts(qdvSolidSweep::All)}, rows[i]);
            // More or fewer than three hits would also break the access by column below.
            if (std::ranges::any_of(rows, [](const auto& hits) { return hits.size() != 3; }))
                continue; // at the border of what is removed, or a joint of its parts
            for (const bool isUpper : {false, true})
            {
                const auto getEnd = [&](int row, int column)
                { return isUpper ? rows[row][column].highest : rows[row][column].lowest; };
                const float time = isUpper ? rows[1][1].highTime : rows[1][1].lowTime;
                if (isTurning && std::abs(time - 0.5f) > 0.4f)
                    continue; // this end shows the solid itself, at the start or the end of the path
                // The differences in height from the previous column and row to the middle nail.
                // The next vector has those from the middle nail onwards, and on a smooth surface
                // both are nearly equal.
                const Vector before{getEnd(1, 1) - getEnd(1, 0), getEnd(1, 1) - getEnd(0, 1), 0};
                const Vector behind{getEnd(1, 2) - getEnd(1, 1), getEnd(2, 1) - getEnd(1, 1), 0};
                constexpr double kSmooth = 0.01;
                if (Length(behind - before) > kSmooth * kStep)
                    continue; // at an edge
                const Vector rise = (before + behind) / (2 * kStep);
                // A surface z(x, y) has the normal (-dz/dx, -dz/dy, 1). The material below a cut
                // faces up and that above it down, hence the sign. A lower end that rises by 0.5
                // per unit of x should give (-0.447, 0, 0.894).
                const Vector expected = cadcam::Normalized(Vector{-rise.x, -rise.y, 1}) * (isUpper ? -1.0 : 1.0);
                const Vector found(sweep.GetSurfaceNormal(rows[1][1], columns.GetPlace(1), y, isUpper));
                ASSERT_GT(Dot(found, expected), isTurning ? 0.98 : 0.999)
                    << shape.name << " run " << run << " nail " << columns.GetPlace(1) << ' ' << y << " axis " << axis.x
                    << ' ' << axis.y << ' ' << axis.z << " path " << path.x << ' ' << path.y << ' ' << path.z
                    << " found " << found.x << ' ' << found.y << ' ' << found.z << " expected " << expected.x << ' '
                    << expected.y << ' ' << expected.z << (isUpper ? " upper" : " lower");
                ++counts[isTurning];
            }
        }
    // The smaller of both counts is tested, so neither steps with a turn nor those without can be
    // missing unnoticed.
    EXPECT_GT(std::ranges::min(counts), 5000) << "normals looked at";
}

/// The time at which a V bit passes a nail is less exact for a smaller tip. A slightly early one must still give the
/// normal of the flank, not that of the edge.
TEST(qdvSolidSweep, SmallTipsLeaveTheNormalOfTheirFlank)
{
    const qdvConvexSolid bit({{0.025, 0}, {0.864, 1}}, {{-0.643, -0.643}});
    // The flank widens by 0.839 per unit of height, so 0.04 above the tip its radius is 0.025 +
    // 0.04 * 0.839 = 0.0586, the x of this place. Its outward normal is (1, -0.839) divided by its
    // length of 1.305, which gives the 0.766 and -0.643 below.
    const Vector normal =
        qdvTiltedSolid::GetSweptNormal(bit, {0, 0, 1}, {0.0586, 0, 0.04}, {0.014, 0.07, 0}, false, true, 1e-3);
    EXPECT_GT(Dot(normal, Vector{0.766, 0, -0.643}), 0.98) << "the normal should be the flank's";
}

/// A sweep is reused for many steps, and these are others on each thread.
TEST(qdvSolidSweep, NormalsAtAPositionDontDependOnEarlierSteps)
{
    qdvConvexSolid mill({{5, 0}, {5, 10}}, {{0, 0}});
    mill.SetSpacing(1);
    const StraightStep standing{{0, 0, 1}, {}, {}, 1, 1, {}, {}, {1, 0, 0.5}, {0.02, 0, 0}};
    qdvSolidSweep expected(mill);
    expected.SetStep(standing, true);
    // This sweep gets another step first, once without and once with a turn. Anything kept from it
    // would make the normals differ from those of the sweep that has seen a single step.
    for (const Vector& turn : {Vector{}, Vector{0.1, 0, 0}})
    {
        qdvSolidSweep sweep(mill);
        sweep.SetStep({{0, 0.6, 0.8}, {}, {3, 0, 1}, 0, 1, turn}, true);
        sweep.SetStep(standing, true);
        const qdvSolidSweep::Hit hit{0, StepScanner::Place::Start, StepScanner::Place::Start, -5, 5};
        for (int i = 0; i < 1000; ++i) // from the rim inwards
        {
            const double x = 5 - i * mill.GetOverlap() / 2;
            ASSERT_EQ(sweep.GetSurfaceNormal(hit, x, 0, false), expected.GetSurfaceNormal(hit, x, 0, false))
                << "normal at " << x << " after a step with the turn " << turn.x;
        }
    }
}

/// The ends of nails are stored as floats, so they lie slightly above or below a flat end. The solid may be very thin.
TEST(TiltedSolid, HasTheNormalsOfItsFlatEndsInSpiteOfRounding)
{
    // The largest error of 5e-5 is a sixteenth of the smaller half height, so the opposite flat
    // end is close by and mustn't be taken instead.
    for (const double half : {5.0, 0.0008})
    {
        const qdvConvexSolid mill({{5, 0}, {5, 2 * half}}, {{0, 0}});
        const qdvTiltedSolid solid(mill, {0, 0, 1});
        for (const double error : {-2e-6, 0.0, 2e-6, 5e-5})
        {
            EXPECT_EQ(solid.GetNormal({3, 1, error - half}, false), (Vector{0, 0, -1}))
                << "lower end, off by " << error << ", of a solid " << 2 * half << " high";
            EXPECT_EQ(solid.GetNormal({3, 1, error + half}, true), (Vector{0, 0, 1}))
                << "upper end, off by " << error << ", of a solid " << 2 * half << " high";
        }
    }
}

/// A nail that only grazes an edge enters and leaves the solid at the same point, through different surfaces.
TEST(TiltedSolid, HasBothNormalsAtAnEdge)
{
    const qdvConvexSolid mill({{5, 0}, {5, 10}}, {{0, 0}});
    const Vector axis{0.6, 0, 0.8};
    const Vector outwards{-0.8, 0, 0.6};
    const qdvTiltedSolid solid(mill, axis);
    // The place is (-7, 0, -1), on the lower rim: 5 outwards and 5 back along the axis. The wall's
    // normal has the z 0.6 and faces up, so the nail leaves there. The flat end's has -0.8 and
    // faces down, where the nail enters.
    EXPECT_LT(Length(solid.GetNormal((outwards - axis) * 5.0, true) - outwards), 1e-6)
        << "the nail leaves through the wall";
    EXPECT_LT(Length(solid.GetNormal((outwards - axis) * 5.0, false) + axis), 1e-6)
        << "the nail enters through the flat end";
}

/// A mill that turns about a line in its flat end hardly moves there. The edge is farther away than it moves in the
/// step, so it doesn't leave the surface.
TEST(TiltedSolid, LeavesTheNormalOfItsFlatEndWhereThisHardlyMoves)
{
    qdvConvexSolid mill({{5, 0}, {5, 10}}, {{0, 0}});
    mill.SetSpacing(1);
    // Measured from the pivot, the place is in the lower flat end and 4.801 from the axis. The rim
    // is therefore about 0.2 away, ten times the 0.02 below.
    const Vector place{4.8, 0.1, -mill.GetHalfHeight() - mill.GetPivot()};
    EXPECT_EQ(
        qdvTiltedSolid::GetSweptNormal(mill, {0, 0, 1}, place, {0, 0, -0.02}, false, true, 0.01), (Vector{0, 0, -1}))
        << "the normal should be the flat end's";
}
} // namespace
