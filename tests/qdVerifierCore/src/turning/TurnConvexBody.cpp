/*
 * Turns rods and cylinders, given as corners and the edges between them, about the X axis and
 * checks the outline that TurnConvexBody returns. GetRadius reads the lower or upper side of that
 * outline at one place along the axis. The expected radius comes straight from the edges, as the
 * hypotenuse of y and z where they pass that place.
 */
#include "qdVerifierCore/src/turning/TurnConvexBody.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>
#include <vector>

namespace
{
using namespace Verifier;
using Point = cadcam::qdTPoint2d<double>;
using Vector = cadcam::qdTPoint3d<double>;

constexpr double kTolerance = 0.01;

/// Of the lower or the upper side of an outline.
double GetRadius(const cadcam::qd2dPolygon& outline, double place, bool isUpper)
{
    // The first half of the outline is the lower side with x rising, and the second half leads
    // back along the upper one. Reading from the end therefore gives the upper side with x rising
    // too, as the search below needs.
    const auto count = static_cast<std::ptrdiff_t>(outline.size() / 2);
    std::vector<Point> side(outline.begin(), outline.begin() + count);
    if (isUpper)
        side.assign(outline.rbegin(), outline.rbegin() + count);
    // Leaving out the first and the last point means that next has a neighbour before it and is
    // never the end, even for a side of two points. A place beyond the side extends its outermost
    // piece.
    const auto next = std::ranges::upper_bound(side.begin() + 1, side.end() - 1, place, {}, &Point::x);
    const Point& last = *(next - 1);
    return last.y + (next->y - last.y) * (place - last.x) / (next->x - last.x);
}

/// Where the rod is sampled first it lies beyond the material.
TEST(TurnConvexBody, FindsARodThatPassesTheAxisOnItsWay)
{
    // On this rod y is x - 10, so its ends are 10 and 30 away from the axis, but at x = 10 it
    // comes as near as 1.
    const Vector ends[] = {{0, -10, 1}, {40, 30, 1}};
    const std::pair<std::uint32_t, std::uint32_t> edge[] = {{0, 1}};
    const auto outline = TurnConvexBody(ends, edge, {0, 40, 5}, kTolerance);
    for (const double place : {7., 10., 12.})
        for (const bool isUpper : {false, true})
            EXPECT_NEAR(GetRadius(outline, place, isUpper), std::hypot(place - 10, 1), 2 * kTolerance) << place;
}

/// However long it is, nothing passes between it and the axis.
TEST(TurnConvexBody, ReachesTheAxisWhereARodCrossesIt)
{
    const Vector ends[] = {{0, -30.1, 0}, {60, 29.9, 0}};
    const std::pair<std::uint32_t, std::uint32_t> edge[] = {{0, 1}};
    constexpr double kFine = 0.001;
    EXPECT_LT(GetRadius(TurnConvexBody(ends, edge, {0, 60, 50}, kFine), 30.1, false), 2.1 * kFine);
}

/// Upper sides bulge where the rims are farthest out, and sag between.
TEST(TurnConvexBody, FollowsRodsWithRoundEndsWhereverTheyLie)
{
    constexpr std::uint32_t kSides = 40;
    std::vector<std::pair<std::uint32_t, std::uint32_t>> edges;
    for (std::uint32_t i = 0; i < kSides; ++i)
    {
        const std::uint32_t next = (i + 1) % kSides;
        edges.insert(edges.end(), {{i, next}, {i + kSides, next + kSides}, {i, i + kSides}});
    }
    std::mt19937 random(1);
    const auto pick = [&](int low, int high) -> double { return std::uniform_int_distribution(low, high)(random); };
    for (int rod = 0; rod < 200; ++rod)
    {
        SCOPED_TRACE(rod);
        const Vector middle{0, pick(-9, 9), pick(-9, 9)};
        const Vector way{pick(1, 20), pick(-9, 9), pick(-9, 9)};
        // The way has an x of at least 1, so it is never parallel to the other vector and the
        // product can be normalized.
        const Vector right = Normalized(Cross(way, Vector{0, 1, 0.5})) * pick(1, 5);
        const Vector up = Cross(Normalized(way), right);
        std::vector<Vector> corners;
        for (std::uint32_t i = 0; i < 2 * kSides; ++i)
        {
            const double angle = 2 * std::numbers::pi * i / kSides;
            // The angle runs round twice, and the whole-number division is 0 for the first rim and
            // 1 for the second: corner 45 is corner 5 moved along the way.
            corners.push_back(middle + right * std::cos(angle) + up * std::sin(angle) + way * (i / kSides));
        }
        const auto outline = TurnConvexBody(corners, edges, {-100, 100, 100}, kTolerance);
        const double first = outline.front().x;
        const double length = outline[outline.size() / 2].x - first;
        for (int i = 1; i < 40; ++i)
        {
            const double place = first + length * i / 40;
            double highest = 0;
            for (const auto& [from, to] : edges)
            {
                const Vector& a = corners[from];
                const Vector along = corners[to] - a;
                // In a convex body the farthest point at any place lies on an edge. Edges square
                // to the axis divide by zero here, and the infinite share then fails the range
                // check.
                const double share = (place - a.x) / along.x;
                if (share >= 0 && share <= 1)
                    highest = std::max(highest, std::hypot(a.y + along.y * share, a.z + along.z * share));
            }
            EXPECT_NEAR(GetRadius(outline, place, true), highest, 3 * kTolerance) << place;
        }
    }
}
} // namespace
