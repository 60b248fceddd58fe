/*
 * Checks the convex parts into which a turned profile is divided, and solids that are grown or
 * shrunk by a distance. The first test builds outlines from straight lines and measures how far
 * the two resulting parts overlap. The second compares the changed solids with a brute-force
 * distance to thousands of outline points. Points count their height from the tip, whereas
 * GetRadius wants it from the middle, so both helpers convert between the two.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "tests/qdVerifierCore/SolidIntersection/src/swept/MakeShapes.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

namespace
{
using namespace Verifier::SI;

/// Radius and height above the tip of the tool.
struct Point
{
    double x;
    double y;
};

// The height must be tested as well, because GetRadius extends a straight wall beyond the flat
// ends instead of returning nothing there.
bool Contains(const qdvConvexSolid& solid, const Point& point)
{
    const double height = point.y - solid.GetMiddle();
    return std::abs(height) <= solid.GetHalfHeight() && point.x <= GetRadius(solid, height);
}

/// Many points on the outline of a solid, including its flat ends.
std::vector<Point> GetOutline(const qdvConvexSolid& solid)
{
    // On the long cylinder, neighbouring points are up to 20 * pi / 4000 = 0.016 apart. A distance
    // of 0.7 then comes out less than 0.0001 too large, well within the tolerance of 0.001.
    constexpr int kSteps = 4000;
    std::vector<Point> outline;
    for (int i = 0; i <= kSteps; ++i)
    {
        // More points near the ends, where round edges begin nearly flat.
        const double height = -std::cos(std::numbers::pi * i / kSteps) * solid.GetHalfHeight();
        outline.push_back({GetRadius(solid, height), height + solid.GetMiddle()});
        for (const double end : {-solid.GetHalfHeight(), solid.GetHalfHeight()})
            outline.push_back({GetRadius(solid, end) * i / kSteps, end + solid.GetMiddle()});
    }
    return outline;
}

/// Without this overlap, turning mills would leave slivers between their parts.
TEST(ConvexSolidsOfProfile, PartsReachIntoTheirWiderNeighbour)
{
    constexpr double kTolerance = 0.1;
    const struct
    {
        const char* name;
        std::vector<Point> corners;
        double radius; ///< of the outline, in the middle of the overlap
    } cases[] = {
        {"cone below a neck", {{0, 0}, {3, 0}, {1, 2}, {1, 9}, {0, 9}}, 1.05},
        {"neck below a cone", {{0, 0}, {1, 0}, {1, 2}, {3, 4}, {0, 4}}, 1},
        {"disc below a neck", {{0, 0}, {5, 0}, {5, 2}, {1, 2}, {1, 9}, {0, 9}}, 5},
        {"hourglass", {{0, 0}, {3, 0}, {1, 2}, {3, 4}, {0, 4}}, 1.05},
    };
    for (const auto& [name, corners, radius] : cases)
    {
        cadcam::qd2dContour<double> profile;
        for (std::size_t i = 0; i + 1 < corners.size(); ++i)
            profile.AddGeometry(
                misc::MakeAutoPointer<cadcam::qd2dLine<double>>(cadcam::qdTPoint2d<double>(corners[i].x, corners[i].y),
                    cadcam::qdTPoint2d<double>(corners[i + 1].x, corners[i + 1].y)));
        const ConvexSolids solids = DivideProfile(profile, kTolerance, kTolerance);
        ASSERT_EQ(solids.size(), 2u) << name;
        const double top = solids[0].GetMiddle() + solids[0].GetHalfHeight();
        const double bottom = solids[1].GetMiddle() - solids[1].GetHalfHeight();
        EXPECT_NEAR(top - bottom, kTolerance, 1e-9) << name;
        // In the first case the overlap should run from 1.9 to 2, so its middle is at 1.95. The
        // cone has the radius 3 - 1.95 = 1.05 there and the neck 1, and the larger one is the
        // outline.
        const double middle = (top + bottom) / 2;
        EXPECT_NEAR(std::max(GetRadius(solids[0], middle - solids[0].GetMiddle()),
                        GetRadius(solids[1], middle - solids[1].GetMiddle())),
            radius, 1e-9)
            << name;
    }
}

TEST(ConvexSolidsOfProfile, GrownAndShrunkSolidsKeepTheirDistance)
{
    constexpr double kDistance = 0.7;
    constexpr double kTolerance = 0.001;
    std::mt19937 random(1);
    for (const Shape& shape : MakeShapes())
    {
        const std::vector<Point> outline = GetOutline(shape.solid);
        const qdvConvexSolid grown = Grow(shape.solid, kDistance);
        const qdvConvexSolid shrunk = Shrink(shape.solid, kDistance);
        for (int i = 0; i < 300; ++i)
        {
            // The widest sample has the radius 5 and grows to 5.7, so radii up to 6 and the factor
            // 1.2 also give points outside of the grown solid.
            const Point point{std::uniform_real_distribution(0.0, 6.0)(random),
                shape.solid.GetMiddle() +
                    std::uniform_real_distribution(-1.2, 1.2)(random) * (shape.solid.GetHalfHeight() + kDistance)};
            double distance = 1e9;
            for (const Point& other : outline)
                distance = std::min(distance, std::hypot(other.x - point.x, other.y - point.y));
            // Rounding and the gaps between outline points could decide either way this close to
            // the border.
            if (std::abs(distance - kDistance) < kTolerance)
                continue;
            const bool isInside = Contains(shape.solid, point);
            EXPECT_EQ(Contains(grown, point), isInside || distance < kDistance)
                << shape.name << ' ' << point.x << ' ' << point.y;
            EXPECT_EQ(Contains(shrunk, point), isInside && distance > kDistance)
                << shape.name << ' ' << point.x << ' ' << point.y;
        }
    }
}
} // namespace
