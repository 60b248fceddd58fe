/*
 * Finds triangles that go through each other. The test for a pair first rules out neighbours and
 * triangles that lie wholly on one side of the other's plane, and only then checks side by side.
 * The two searches use a finder so that they needn't compare every pair: one takes all that are
 * near each other, the other also leaves out pairs that look to a common side.
 */
#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/triangulation/reduction/TriangleFinder.h"

#include <algorithm>
#include <numeric>
#include <ranges>

namespace Verifier::Dual
{
namespace
{
using Point = cadcam::qdTPoint3d<double>;
using Places = std::array<Point, 3>;

// This is six times the volume of the tetrahedron, positive if `d` lies where the normal of `a`,
// `b`, `c` points. For (0,0,0), (1,0,0), (0,1,0) and (0,0,2) it is 2. Only the sign matters to the
// caller.
double GetVolume(const Point& a, const Point& b, const Point& c, const Point& d)
{
    return Dot(Cross(b - a, c - a), d - a);
}

/// Returns how high corners lie above a triangle, all times the same positive number.
std::array<double, 3> GetHeights(const Places& corners, const Places& triangle)
{
    // The normal keeps its length, as only the signs of the heights count. If it is exactly 0, so
    // are all heights, and such a triangle cuts nothing.
    const Point normal = Cross(triangle[1] - triangle[0], triangle[2] - triangle[0]);
    const auto getHeight = [&](const Point& corner) { return Dot(normal, corner - triangle[0]); };
    return {getHeight(corners[0]), getHeight(corners[1]), getHeight(corners[2])};
}

// A height of 0 counts for both sides, so touching isn't crossing: 0, 0, 2 lie on one side, but
// -1, 0, 2 don't. Triangles in one plane, with heights of 0, drop out here as well.
bool LieOnOneSide(const std::array<double, 3>& heights)
{
    const auto [lowest, highest] = std::ranges::minmax(heights);
    return lowest >= 0 || highest <= 0;
}
} // namespace

bool CutEachOther(std::span<const Vector> vertices, const Corners& first, const Corners& second)
{
    const auto isIn = [](std::uint32_t corner, const Corners& corners)
    { return corner == corners[0] || corner == corners[1] || corner == corners[2]; };
    // Two common corners make a common side, and there the triangles only meet. Corners are
    // compared by index, so two vertices at the same place count as different.
    if (isIn(first[0], second) + isIn(first[1], second) + isIn(first[2], second) > 1)
        return false;
    const auto getPlaces = [&](const Corners& corners) {
        return Places{Point(vertices[corners[0]]), Point(vertices[corners[1]]), Point(vertices[corners[2]])};
    };
    const Places ofFirst = getPlaces(first);
    const Places ofSecond = getPlaces(second);
    const auto aboveSecond = GetHeights(ofFirst, ofSecond);
    if (LieOnOneSide(aboveSecond))
        return false;
    const auto aboveFirst = GetHeights(ofSecond, ofFirst);
    if (LieOnOneSide(aboveFirst))
        return false;

    const auto cuts = [&](const Corners& corners, const Places& places, const std::array<double, 3>& heights,
                          const Corners& others, const Places& triangle)
    {
        const auto& [a, b, c] = triangle;
        for (int i = 0; i < 3; ++i)
        {
            const int next = (i + 1) % 3;
            // The ends must lie strictly on different sides of the plane, as with heights 2 and
            // -1. A side that starts in a common corner meets the other triangle there, and
            // rounding could make that look like a cut.
            if (heights[i] * heights[next] >= 0 || isIn(corners[i], others) || isIn(corners[next], others))
                continue;
            // The side passes through the inside if it runs around all three sides of the triangle
            // in the same sense, so that the three volumes have one sign. A volume of 0 means that
            // it meets the border, which is no cut.
            const double side = GetVolume(places[i], places[next], a, b);
            if (side * GetVolume(places[i], places[next], b, c) > 0 &&
                side * GetVolume(places[i], places[next], c, a) > 0)
                return true;
        }
        return false;
    };
    // Both directions are needed: a narrow triangle can pierce a large one while no side of the
    // large one goes through the narrow one.
    return cuts(first, ofFirst, aboveSecond, second, ofSecond) || cuts(second, ofSecond, aboveFirst, first, ofFirst);
}

std::vector<std::pair<Corners, Corners>> FindCuts(const Surface& surface)
{
    const auto getHull = [&](std::uint32_t triangle)
    { return TriangleFinder::GetHull(surface.vertices, surface.triangles[triangle].corners); };
    std::vector<std::uint32_t> all(surface.triangles.size());
    std::iota(all.begin(), all.end(), 0);
    const TriangleFinder finder(all, getHull);
    // Each triangle has its own list, so the threads need no lock, and the lists are joined in the
    // order of the triangles.
    std::vector<std::vector<std::pair<Corners, Corners>>> cuts(all.size());
    misc::ParallelFor(static_cast<std::int32_t>(all.size()),
        [&](std::uint32_t triangle)
        {
            const Corners& corners = surface.triangles[triangle].corners;
            finder.AnyNear(getHull(triangle).box,
                [&](std::uint32_t other, const auto&)
                {
                    // A pair is kept only from its lower number, so 3 and 7 come up once, and no
                    // triangle is compared with itself.
                    if (const Corners& others = surface.triangles[other].corners;
                        other > triangle && CutEachOther(surface.vertices, corners, others))
                        cuts[triangle].emplace_back(corners, others);
                    return false;
                });
        });
    const auto joined = cuts | std::views::join;
    return {joined.begin(), joined.end()};
}

std::vector<std::pair<Corners, Corners>> FindCutsOfStock(const Surface& surface)
{
    // Each vertex ends up with the sides to which all its triangles look. Nothing left means that
    // the surface turns back there.
    std::vector<TriangleFinder::Sides> sides(surface.vertices.size(), TriangleFinder::kAllSides);
    std::vector<TriangleFinder::Hull> hulls;
    for (const auto& [corners, normal, kind] : surface.triangles)
    {
        hulls.push_back(TriangleFinder::GetHull(surface.vertices, corners));
        for (const std::uint32_t corner : corners)
            sides[corner] &= hulls.back().sides;
    }
    std::vector<std::uint32_t> all(surface.triangles.size());
    std::iota(all.begin(), all.end(), 0);
    const TriangleFinder finder(all,
        [&](std::uint32_t triangle)
        {
            const auto turnsBack = [&](std::uint32_t corner) { return sides[corner] == 0; };
            // Such a triangle gives up its sides, so that it has none in common with others and is
            // compared with them. The loop above must be finished by then, as a later triangle can
            // still take a side from a corner.
            if (std::ranges::any_of(surface.triangles[triangle].corners, turnsBack))
                hulls[triangle].sides = 0;
            return hulls[triangle];
        });
    std::vector<std::pair<Corners, Corners>> cuts;
    finder.ForEachOpposite(
        [&](std::uint32_t triangle, std::uint32_t other)
        {
            const Corners& corners = surface.triangles[triangle].corners;
            const Corners& others = surface.triangles[other].corners;
            if (CutEachOther(surface.vertices, corners, others))
                cuts.emplace_back(corners, others);
        });
    return cuts;
}
} // namespace Verifier::Dual
