/*
 * Checks how smoothly FollowWall places a wall between two grid points when it can only ask which
 * points lie outside. One test runs along the straight upper wall of several pockets, the other
 * walks once around octagons that are turned against the grid. Both compute the exact distance of
 * the found place from the wall and limit how much it changes from one gap to the next.
 */
#include "qdVerifierCore/src/nails/FollowWall.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

using namespace Verifier;

namespace
{
/// A pocket whose walls run along the grid into round corners.
struct Pocket
{
    double halfWidth;
    double halfHeight;
    double radius;

    double GetDistance(double x, double y) const
    {
        // u and v are measured from the center of the corner's rounding. For a pocket of 20, 17
        // and radius 6, the point (0, 18) gives u = -14 and v = 7, so the distance is 7 - 6 = 1
        // outside.
        const double u = std::abs(x) - halfWidth + radius;
        const double v = std::abs(y) - halfHeight + radius;
        return std::hypot(std::max(u, 0.0), std::max(v, 0.0)) + std::min(std::max(u, v), 0.0) - radius;
    }
};
} // namespace

TEST(FollowWall, KeepsWallsAlongTheGridStraightUpToRoundCorners)
{
    constexpr int kView = 90;
    constexpr double kFarthest = 0.4;
    constexpr double kMostWaves = 0.15; // from one gap to the next
    for (const Pocket& pocket : {Pocket{20, 17, 6}, {20.4, 17.3, 6}, {30, 17.1, 10}, {30.5, 12.5, 8}, {40.2, 7.7, 7.7}})
    {
        double last = 0;
        // Only gaps over the straight part of the wall are asked: 20 - 6 = 14 gives x from -14 to
        // 14.
        const int end = static_cast<int>(pocket.halfWidth - pocket.radius);
        for (int x = -end; x <= end; ++x)
        {
            // The first row beyond the wall: 18 for a wall at 17 as well as at 17.3. A point
            // exactly on the wall counts as inside, so the gap below this row holds the wall.
            const int y = static_cast<int>(std::floor(pocket.halfHeight)) + 1;
            const auto isOutside = [&](GridPoint way)
            {
                // Beyond the view there is no answer, neither inside nor outside.
                return std::max(std::abs(x + way.x), std::abs(y + way.y)) < kView
                           ? std::optional(pocket.GetDistance(x + way.x, y + way.y) > 0)
                           : std::nullopt;
            };
            const WallPassage wall = FollowWall({0, -1}, AskEachNail(isOutside), WallPassage::kFarSight);
            const double distance = pocket.GetDistance(x, y - wall.place);
            EXPECT_NEAR(distance, 0, kFarthest) << pocket.halfWidth << " wide, at " << x;
            // The first gap has no neighbor yet and is compared with itself.
            EXPECT_NEAR(distance, x > -end ? last : distance, kMostWaves) << pocket.halfWidth << " wide, at " << x;
            last = distance;
        }
    }
}

TEST(FollowWall, KeepsWallsThatRunAcrossTheGridStraightUpToSharpCorners)
{
    constexpr int kSides = 8;
    constexpr double kMostWaves = 0.35; // from one gap to the next
    struct Octagon
    {
        double radius; ///< of the circle within
        double turn;
    };
    for (const auto& [radius, turn] : {Octagon{12.4, 0.1}, {15.8, 0.2}, {20.3, 0.3}})
    {
        struct Place
        {
            int side;
            double distance;
        };
        const auto findPlace = [&](double x, double y)
        {
            // For a convex shape the side with the greatest signed distance decides: positive for
            // any side means outside.
            Place nearest{-1, -100};
            for (int side = 0; side < kSides; ++side)
                if (const double angle = turn + side * 2 * std::numbers::pi / kSides,
                    distance = x * std::cos(angle) + y * std::sin(angle) - radius;
                    distance > nearest.distance)
                    nearest = {side, distance};
            return nearest;
        };
        const auto isOutside = [&](GridPoint nail) { return findPlace(nail.x, nail.y).distance > 0; };
        // Twice the radius lies clear of the corners, so the search starts outside and stops at
        // the last outside nail before the wall.
        GridPoint nail{static_cast<int>(std::ceil(2 * radius)), 0};
        while (isOutside(nail + GridPoint{-1, 0}))
            --nail.x;
        const GridPoint first = nail;
        GridPoint way{-1, 0};
        Place last{};
        // Throughout the walk nail lies outside and nail + way inside. A nail can border the shape
        // in several directions, so the round ends only when both the nail and the way are those
        // of the start.
        do
        {
            const WallPassage wall = FollowWall(
                way, AskEachNail([&](GridPoint next) { return isOutside(nail + next); }), WallPassage::kFarSight);
            const Place place = findPlace(nail.x + way.x * wall.place, nail.y + way.y * wall.place);
            // Places on different sides are not compared, as the line may bend at a corner.
            if (place.side == last.side)
            {
                EXPECT_NEAR(place.distance, last.distance, kMostWaves)
                    << radius << " wide, at " << nail.x << ", " << nail.y;
            }
            last = place;
            const GridPoint ahead{way.y, -way.x};
            if (!isOutside(nail + ahead))
                way = ahead;
            else if (nail = nail + ahead; isOutside(nail + way))
            {
                nail = nail + way;
                way = ahead * -1;
            }
        } while (nail.x != first.x || nail.y != first.y || way.x != -1);
    }
}
