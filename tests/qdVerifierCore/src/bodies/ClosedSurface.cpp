/*
 * Offsets solids whose exact result can be worked out by hand and checks the topology, volume,
 * distance and corner normals of what MakeClosedSurface returns. The surface holds points and
 * triangles that index them, so GetCorners and GetVolume turn it back into a plain mesh that the
 * cadcam helpers can measure. A positive offset grows the solid and a negative one shrinks it. The
 * hand-made solids wind their triangles counterclockwise as seen from outside.
 */
#include "qdVerifierCore/src/bodies/ClosedSurface.h"

#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <numbers>

namespace
{
using cadcam::FloatMesh;
using cadcam::FloatPoint;
using Verifier::SI::ClosedSurface;
using Verifier::SI::MakeClosedSurface;

std::vector<cadcam::Corners> GetCorners(const ClosedSurface& surface)
{
    std::vector<cadcam::Corners> corners;
    for (const auto& triangle : surface.triangles)
        corners.push_back(triangle.corners);
    return corners;
}

double GetVolume(const ClosedSurface& surface)
{
    return cadcam::GetVolume(cadcam::MakeMesh(surface.points, GetCorners(surface)));
}

/// Steiner's formula, which holds for all convex solids.
double GetGrownBoxVolume(const FloatPoint& size, double offset)
{
    // Faces add slabs, the twelve edges quarter cylinders and the eight corners one whole sphere.
    // For 10 x 6 x 4 grown by 0.5 that is 240 + 124 + 15.7 + 0.5 = 380.2.
    const double area = 2.0 * (size.x * size.y + size.y * size.z + size.z * size.x);
    const double edges = std::numbers::pi * (size.x + size.y + size.z);
    return size.x * size.y * size.z + area * offset + edges * offset * offset +
           4 * std::numbers::pi / 3 * std::pow(offset, 3);
}

TEST(ClosedSurface, GrowsRoundAndShrinksSharp)
{
    const FloatPoint size{10, 6, 4};
    const FloatMesh box = cadcam::MakeBox({}, size);
    for (const double offset : {0.01, 0.5, 3.0})
    {
        const ClosedSurface grown = MakeClosedSurface(box, offset);
        EXPECT_EQ(cadcam::GetTopology(GetCorners(grown)), (cadcam::Topology{.pieces = 1, .eulerNumber = 2}));
        const double volume = GetGrownBoxVolume(size, offset);
        // The bounds are lopsided: flat facets in place of the round parts may add up to 3 % but
        // must not lose volume beyond rounding.
        EXPECT_GT(GetVolume(grown), volume - 1e-3);
        EXPECT_LT(GetVolume(grown), 1.03 * volume);
        for (const auto& [corners, normal, cornerNormals] : grown.triangles)
        {
            const auto middle = (grown.points[corners[0]] + grown.points[corners[1]] + grown.points[corners[2]]) / 3;
            // Zero within the box, else the distance past its nearer end: for a length of 10, -3
            // gives 3, 4 gives 0 and 13 gives 3.
            const auto getDistance = [](double place, double length) {
                return std::max({0.0, -place, place - length});
            };
            EXPECT_GT(
                std::hypot(getDistance(middle.x, size.x), getDistance(middle.y, size.y), getDistance(middle.z, size.z)),
                0.98 * offset);
        }
    }
    // Each size loses 2. An offset of -100 goes far beyond half the smallest size, yet the surface
    // must not vanish or turn inside out.
    EXPECT_NEAR(GetVolume(MakeClosedSurface(box, -1)), 8 * 4 * 2, 1e-3);
    EXPECT_GT(GetVolume(MakeClosedSurface(box, -100)), 0);
}

TEST(ClosedSurface, GrowsInwardCornersToTheirFaces)
{
    const std::vector<FloatPoint> outline{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {6, 10, 0}, {6, 4, 0}, {0, 4, 0}};
    std::vector<FloatPoint> points = outline;
    for (const FloatPoint& p : outline)
        points.push_back({p.x, p.y, 5});
    // The bottom of the L, wound to face down; its copies on top swap two corners to face up.
    std::vector<cadcam::Corners> triangles{{0, 4, 1}, {0, 5, 4}, {1, 4, 3}, {1, 3, 2}};
    for (std::size_t i = 0; i < 4; ++i)
        triangles.push_back({triangles[i][0] + 6, triangles[i][2] + 6, triangles[i][1] + 6});
    for (std::uint32_t i = 0; i < 6; ++i)
    {
        const std::uint32_t next = (i + 1) % 6;
        triangles.push_back({i, next, next + 6});
        triangles.push_back({i, next + 6, i + 6});
    }
    const ClosedSurface grown = MakeClosedSurface(cadcam::MakeMesh(points, triangles), 1);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(grown)), (cadcam::Topology{.pieces = 1, .eulerNumber = 2}));
    // The walls x = 6 and y = 4 move by 1 to x = 5 and y = 5. The edge where they meet has two
    // ends, hence at least two points.
    const auto isInwardCorner = [](const ClosedSurface::Vector& p)
    { return std::abs(p.x - 5) < 1e-3 && std::abs(p.y - 5) < 1e-3; };
    EXPECT_GE(std::ranges::count_if(grown.points, isInwardCorner), 2);
}
/// Else pictures show what a drill leaves as if its tip were round.
TEST(ClosedSurface, KeepsTheSlopeOfConesUpToTheirTips)
{
    constexpr std::uint32_t kSides = 48;
    for (const float height : {2.0f, 5.0f, 20.0f})
    {
        std::vector<FloatPoint> points{{0, 0, height}, {0, 0, 0}};
        std::vector<cadcam::Corners> triangles;
        for (std::uint32_t i = 0; i < kSides; ++i)
        {
            const double angle = 2 * std::numbers::pi * i / kSides;
            points.emplace_back(static_cast<float>(5 * std::cos(angle)), static_cast<float>(5 * std::sin(angle)), 0.0f);
            const std::uint32_t next = (i + 1) % kSides;
            triangles.insert(triangles.end(), {{0, i + 2, next + 2}, {1, next + 2, i + 2}});
        }
        const ClosedSurface cone = MakeClosedSurface(cadcam::MakeMesh(points, triangles), 0);
        // One normal averaged around the tip would point straight up, and at height 5 its product
        // with a side's normal is only 5 / sqrt(50) = 0.71. Neighbouring sides differ by less than
        // 7.5 degrees, whose cosine is 0.991, so blending those passes.
        for (const auto& [corners, normal, cornerNormals] : cone.triangles)
            for (const std::uint32_t corner : cornerNormals)
                EXPECT_GT(Dot(ClosedSurface::Vector(cone.cornerNormals[corner]), normal), 0.99) << height;
    }
}
} // namespace
