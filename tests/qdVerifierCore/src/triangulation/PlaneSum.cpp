/*
 * Checks that PlaneSum finds the point in a box that fits a set of planes best, that is, with the
 * smallest sum of squared distances. Planes are added one by one as a point and a normal, then
 * FindMeetingPoint solves for all of them. One test uses planes with a known answer, the other
 * compares random planes with a grid of places in the box.
 */
#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include "tests/meshes/MeshTesting.h"

#include <limits>
#include <random>

namespace
{
using Verifier::Dual::PlaneSum;
using Point = PlaneSum::Vector;

const PlaneSum::AlignedBox kBox{{10, 20, 30}, {11, 21, 32}};

TEST(PlaneSum, FindsCornersAndTheMiddlesOfEdgesAndFaces)
{
    constexpr float kNear = 1e-5f;
    const auto find = [](const std::vector<std::pair<Point, Point>>& planes)
    {
        PlaneSum sum;
        for (const auto& [point, normal] : planes)
            sum.Add(point, normal);
        return sum.FindMeetingPoint(kBox);
    };
    const std::pair<Point, Point> x{{10.2f, 20, 30}, {1, 0, 0}};
    const std::pair<Point, Point> y{{10, 20.4f, 30}, {0, 1, 0}};
    const std::pair<Point, Point> z{{10, 20, 31.6f}, {0, 0, -1}};
    EXPECT_LT(Length(find({x, y, z}) - Point(10.2f, 20.4f, 31.6f)), kNear) << "from the corner";
    // Two planes leave z open, and three of one direction would leave more. The open coordinates
    // come from the mean of the points added, here 30, and not from the middle of the box, which
    // would be 31.
    EXPECT_LT(Length(find({x, y}) - Point(10.2f, 20.4f, 30)), kNear) << "from the middle of the edge";
    EXPECT_LT(Length(find({z, {{10.8f, 20, 31.6f}, {0, 0, -1}}}) - Point(10.4f, 20, 31.6f)), kNear)
        << "from the middle of the face";

    const float noNumber = std::numeric_limits<float>::quiet_NaN();
    EXPECT_TRUE(kBox.Contains(find({x, {{10, 20, 30}, {noNumber, 0, 1}}})))
        << "a plane without a normal counts for nothing";
}

TEST(PlaneSum, StaysInTheBoxAtTheBestPlace)
{
    // A fixed seed makes each run use the same planes.
    std::mt19937 random(1);
    std::uniform_real_distribution<float> pick(-1, 1);
    for (int test = 0; test < 50; ++test)
    {
        std::vector<std::pair<Point, Point>> planes;
        PlaneSum sum;
        for (int i = 0; i < 4; ++i)
        {
            // The points spread up to 1 around the middle of the box and so also fall outside it.
            // Four such planes rarely share a point, and their best place may lie beyond the box.
            planes.emplace_back(Point{10.5f + pick(random), 20.5f + pick(random), 31 + pick(random)},
                cadcam::Normalized(Point{pick(random), pick(random), pick(random)}));
            sum.Add(planes.back().first, planes.back().second);
        }
        const auto getError = [&planes](const Point& point)
        {
            float error = 0;
            // The normals have length 1, so each product is the distance from the plane.
            for (const auto& [place, normal] : planes)
                error += Dot(point - place, normal) * Dot(point - place, normal);
            return error;
        };
        const Point found = sum.FindMeetingPoint(kBox);
        EXPECT_TRUE(kBox.Contains(found)) << "the place lies in the box";
        // The 11 steps in each direction include the faces of the box, where the best place lies
        // if the planes pull outwards. The small allowance covers rounding in float.
        for (int i = 0; i <= 10; ++i)
            for (int j = 0; j <= 10; ++j)
                for (int k = 0; k <= 10; ++k)
                    ASSERT_LE(getError(found), getError({10 + 0.1f * i, 20 + 0.1f * j, 30 + 0.2f * k}) + 0.003f)
                        << "no other place in the box is better";
    }
}
} // namespace
