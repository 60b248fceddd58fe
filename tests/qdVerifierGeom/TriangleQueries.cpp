/*
 * Checks the overlap of triangles and boxes, rays against triangles, and planes. Triangle cases
 * run once as listed and once turned and moved together with the box, which must not change the
 * answer. Rays are tried against both windings of one triangle.
 */
#include "qdVerifierGeom/TriangleQueries.h"

#include "qdVerifierGeom/qdTPlane3d.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
using namespace Verifier::geom;
using Vector = Verifier::math::TVector3<float>;

TEST(TestTriangleBoxOverlap, FindsWhatSeparatesThem)
{
    const struct
    {
        // The box reaches from -1 to 1, so x + y + z is at most 3 at a corner: a triangle at 3.5
        // misses it and one at 2.5 cuts it. Along an edge x + y ends at 2, and the triangle beside
        // it lies at 2.1.
        const char* name;
        Triangle<float> triangle;
        bool overlaps;
    } cases[] = {
        {"inside", {{{0, 0, 0}, {0.5f, 0, 0}, {0, 0.5f, 0}}}, true},
        {"around the box", {{{-9, -9, 0}, {9, -9, 0}, {0, 9, 0}}}, true},
        {"beside a face", {{{2, 0, 0}, {3, 0, 0}, {2, 1, 0}}}, false},
        {"touching a face", {{{1, 0, 0}, {3, 0, 0}, {2, 1, 0}}}, true},
        {"beside a corner", {{{3.5f, 0, 0}, {0, 3.5f, 0}, {0, 0, 3.5f}}}, false},
        {"through a corner", {{{2.5f, 0, 0}, {0, 2.5f, 0}, {0, 0, 2.5f}}}, true},
        {"beside an edge", {{{2.5f, -0.4f, 5}, {-0.4f, 2.5f, 5}, {2.5f, -0.4f, -5}}}, false},
        {"without an area", {{{-2, 0, 0}, {0, 0, 0}, {2, 0, 0}}}, true},
    };
    const float h = std::sqrt(0.5f);
    const Verifier::math::TMatrix3<float> turn{{h, -h, 0}, {h, h, 0}, {0, 0, 1}};
    const Vector away{10, 20, 30};
    for (const auto& [name, triangle, overlaps] : cases)
    {
        const Triangle<float> turned{turn * triangle[0] + away, turn * triangle[1] + away, turn * triangle[2] + away};
        EXPECT_EQ(TestTriangleBoxOverlap(triangle, {{0, 0, 0}, {1, 1, 1}, {}}), overlaps) << name;
        // The slightly larger box keeps the touching case true despite rounding. The misses
        // survive it, as the edge now ends at 2.0002, still below 2.1.
        EXPECT_EQ(TestTriangleBoxOverlap(turned, {away, {1.0001f, 1.0001f, 1.0001f}, turn}), overlaps) << name;
    }
}

TEST(RayHitsTriangle, LooksForwardFromEitherSide)
{
    const Triangle<float> triangle{{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}};
    // Swapping two corners reverses the winding.
    const Triangle<float> reversed{triangle[0], triangle[2], triangle[1]};
    const struct
    {
        // Directions needn't have unit length. A hit behind the origin doesn't count, one at the
        // origin does, and a ray within the plane misses.
        Vector origin;
        Vector direction;
        bool hits;
    } cases[] = {
        {{0.25f, 0.25f, 1}, {0, 0, -3}, true}, {{0.25f, 0.25f, -1}, {0, 0, -3}, false},
        {{0.25f, 0.25f, -1}, {0, 0, 3}, true}, {{0.25f, 0.25f, 0}, {0, 0, 1}, true},
        {{1, 0, 1}, {0, 0, -1}, true},                                           // a corner
        {{0.6f, 0.6f, 1}, {0, 0, -1}, false}, {{-1, 0.1f, 0}, {1, 0, 0}, false}, // in the plane
    };
    for (const auto& [origin, direction, hits] : cases)
    {
        EXPECT_EQ(RayHitsTriangle(origin, direction, triangle), hits);
        EXPECT_EQ(RayHitsTriangle(origin, direction, reversed), hits);
    }
}

TEST(qdTPlane3d, RunsThroughItsPoint)
{
    using Plane = cadcam::qdTPlane3d<float>;
    const Plane plane({0, 0, 2}, {5, 5, 3});
    EXPECT_EQ(plane.normal, (Vector{0, 0, 1}));
    // The normal is brought to unit length first, so the offset is its product with the point: 1 *
    // 3.
    EXPECT_EQ(plane.offset, 3);
    EXPECT_EQ(plane.Project({1, 2, 9}), (Vector{1, 2, 3}));
    // A normal this short has no usable direction and is refused.
    EXPECT_EQ(GetError([] { Plane({1e-7f, 0, 0}, {}); }), "Can't build plane.");
}
} // namespace
