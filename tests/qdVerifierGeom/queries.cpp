/*
 * Holds the small geometric queries against values worked out by hand, mostly in tables of cases
 * with one loop of expectations. Most queries are structs that carry both input and results: a
 * test fills in the geometry, calls the query and then reads the distances, faces or closest
 * points from the same object. Results are therefore read only after the call, and only where a
 * hit was reported. The triangle query is also compared with a brute-force search over random
 * triangles.
 */
#include "qdVerifierGeom/CircleSegmentCount.h"
#include "qdVerifierGeom/PointDistances.h"
#include "qdVerifierGeom/Ray2Intersect.h"
#include "qdVerifierGeom/RayAlignedBoxQuery.h"
#include "qdVerifierGeom/RayPlaneQuery.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

namespace
{
using namespace Verifier::geom;
using Vector = Verifier::math::TVector3<float>;

// The sagitta decides first: for radius 10 and deviation 0.01 a chord may span 2 * acos(1 -
// 0.001), about 5.12 degrees, and 360 / 5.12 rounds up to 71. The bounds on the chord length then
// correct that: chords of at most 2 span 2 * asin(0.1), about 11.5 degrees, which gives 32.
// Results stay between 2 and 1000000000 here, even where the quotient would overflow an int.
TEST(CircleSegmentCount, KeepsTheDeviationWithinTheLengths)
{
    constexpr float kLongest = std::numeric_limits<float>::max();
    const struct
    {
        float radius, deviation, min, max;
        int count;
    } cases[] = {
        {10, 0.01f, 0.1f, 100, 71}, {10, 20, 0.1f, 100, 2}, // the whole circle is within the deviation
        {10, 0.01f, 25, 100, 2},                            // no chord is that long
        {10, 9, 0.1f, 2, 32},                               // the longest chord wins over the deviation
        {1e30f, 1e-5f, 1e-5f, kLongest, 1000000000},        // can't be counted in an int
    };
    for (const auto& c : cases)
        EXPECT_EQ(Verifier::math::CircleSegmentCount(c.radius, c.deviation, c.min, c.max), c.count);
}

// Faces are numbered by axis from 1, negative for the low side, so -3 is the face at the lowest z.
// Entry and exit count in multiples of the direction, which needn't have length 1: from z = 5 with
// direction 2, the box from -1 to 1 lies between (-1 - 5) / 2 = -3 and (1 - 5) / 2 = -2. A line
// that hits behind its origin is a hit too.
TEST(RayAlignedBoxQuery, FindsEntryAndExit)
{
    const struct
    {
        Vector origin, direction;
        bool isHit;
        float entry, exit;
        int entryFace, exitFace;
    } cases[] = {
        {{-5, 0, 0}, {1, 0, 0}, true, 4, 6, -1, 1}, {{5, 0, 0}, {-1, -0.0f, 0}, true, 4, 6, 1, -1},
        {{0, 0, 5}, {0, 0, 2}, true, -3, -2, -3, 3},      // behind the origin
        {{-1, 0, 5}, {0, 0, -1}, true, 4, 6, 3, -3},      // within the plane of a face
        {{-1.001f, 0, 5}, {0, 0, -1}, false, 0, 0, 0, 0}, // just beside it
        {{-5, 0, 3}, {1, 0, -0.25f}, false, 0, 0, 0, 0},
        {{-3, 1, 0}, {1, -1, 0}, true, 2, 2, -1, -2}, // touches an edge
    };
    for (const auto& c : cases)
    {
        RayAlignedBoxQuery query(c.origin, c.direction, {-1, -1, -1}, {1, 1, 1});
        EXPECT_EQ(query.Find(), c.isHit);
        // After a miss there is no entry or exit to compare; the zeros in the table only fill the
        // row.
        if (!c.isHit)
            continue;
        EXPECT_EQ(query.entry, c.entry);
        EXPECT_EQ(query.exit, c.exit);
        EXPECT_EQ(query.entryFace, c.entryFace);
        EXPECT_EQ(query.exitFace, c.exitFace);
    }
}

TEST(RayPlaneQuery, TellsTheSides)
{
    // The plane is z = 1, so the ray from z = 5 with direction -2 meets it at t = (1 - 5) / -2 =
    // 2.
    RayPlaneQuery query{{0, 0, 5}, {0, 0, -2}, {0, 0, 1}, 1};
    EXPECT_TRUE(query.Find(true) && query.FindForward());
    EXPECT_EQ(query.t, 2);
    query.direction = {0, 0, 2};
    EXPECT_FALSE(query.Find(true) || query.FindForward());
    // With the direction turned round, the line still meets the plane, but at t = -2. Only the
    // search without the restriction accepts that.
    EXPECT_TRUE(query.Find(false));
    query.direction = {1, 0, 0};
    EXPECT_FALSE(query.Find(false));
    // The direction is still parallel to the plane, but now the origin lies in it, which counts as
    // a hit at t = 0.
    query.origin.z = 1;
    EXPECT_TRUE(query.FindForward());
    EXPECT_EQ(query.t, 0);
}

// For overlapping rays both distances lead to the same common point: face to face, 5 along the
// first ray and 0 along the second are both (5, 0).
TEST(Ray2Intersect, CountsCommonPoints)
{
    const struct
    {
        Ray2Query query;
        int count;
        float distanceA, distanceB;
    } cases[] = {
        {{{0, 0}, {1, 0}, {2, -1}, {0, 1}}, 1, 2, 1}, {{{0, 0}, {1, 0}, {2, 1}, {0, 1}}, 0, 0, 0},
        {{{0, 0}, {1, 0}, {5, 1}, {1, 0}}, 0, 0, 0},             // parallel
        {{{0, 0}, {1, 0}, {5, 0}, {-1, 0}}, kRaysOverlap, 5, 0}, // face to face
        {{{0, 0}, {-1, 0}, {5, 0}, {1, 0}}, 0, 0, 0},            // back to back
        {{{7, 0}, {1, 0}, {5, 0}, {1, 0}}, kRaysOverlap, 0, 2},  // one behind the other
    };
    // Taken by value, because the query writes its distances into the struct.
    for (auto c : cases)
    {
        ASSERT_EQ(Ray2Intersect(c.query, 1e-6f), c.count);
        if (c.count == 0)
            continue;
        EXPECT_EQ(c.query.distanceA, c.distanceA);
        EXPECT_EQ(c.query.distanceB, c.distanceB);
    }
}

TEST(PointDistances, FindTheClosestPointOfABox)
{
    PointAlignedBox2Query query{{3, 4}, {{0, 0}, {1, 1}}, {}};
    // The closest corner is (1, 1), so the square is 2 * 2 + 3 * 3 = 13.
    EXPECT_EQ(SquaredDistancePointAlignedBox2(query), 13);
    EXPECT_EQ(query.closest, (Verifier::math::TVector2<double>{1, 1}));
}

/// Against the nearest of many points spread over the triangle.
TEST(PointDistances, FindTheClosestPointOfATriangle)
{
    // A fixed seed gives the same triangles in each run, so a failure can be repeated.
    std::mt19937 random(3);
    std::uniform_real_distribution<float> number(-2, 2);
    const auto vector = [&] { return Vector{number(random), number(random), number(random)}; };
    for (int i = 0; i < 200; ++i)
    {
        PointTriangle3Query query{vector(), {vector(), vector(), vector()}, {}};
        const auto& [a, b, c] = query.triangle;
        const float square = SquaredDistancePointTriangle3(query);
        const auto& w = query.barycentric;
        // The weights must lead to the same point as the one the query returns.
        EXPECT_LT(Length(a * w[0] + b * w[1] + c * w[2] - query.closest), 1e-5);
        EXPECT_NEAR(square, Dot(query.closest - query.point, query.closest - query.point), 1e-5);
        EXPECT_TRUE(w[0] >= 0 && w[1] >= 0 && w[2] >= 0);

        float nearest = std::numeric_limits<float>::max();
        constexpr int kSteps = 60;
        // Keeping s + t within kSteps keeps the grid points inside the triangle.
        for (int s = 0; s <= kSteps; ++s)
            for (int t = 0; s + t <= kSteps; ++t)
            {
                const Vector p = a + (b - a) * (float(s) / kSteps) + (c - a) * (float(t) / kSteps);
                nearest = std::min(nearest, Length(p - query.point));
            }
        // Grid points belong to the triangle, so none can be nearer than the true closest point,
        // apart from rounding.
        EXPECT_LE(std::sqrt(square), nearest + 1e-5);
        // An edge is at most 4 * sqrt(3), about 6.9, long, so grid neighbours are at most 0.12
        // apart and some grid point lies within 0.1 of the closest one.
        EXPECT_GE(std::sqrt(square), nearest - 0.1);
    }
}

TEST(PointDistances, TakeATriangleWithoutAreaForItsEdges)
{
    // All corners lie on the x axis, so the closest point is (1, 0, 0), at a distance of 2.
    PointTriangle3Query line{{1, 2, 0}, {{{0, 0, 0}, {1, 0, 0}, {4, 0, 0}}}, {}};
    EXPECT_EQ(SquaredDistancePointTriangle3(line), 4);
    PointTriangle3Query point{{1, 2, 2}, {}, {}};
    EXPECT_EQ(SquaredDistancePointTriangle3(point), 9);
}
} // namespace
