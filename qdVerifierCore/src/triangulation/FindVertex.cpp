#include "qdVerifierCore/src/triangulation/FindVertex.h"

#include "qdVerifierCore/src/triangulation/SweptCorners.h"
#include "qdVerifierCore/src/triangulation/SweptPlaces.h"

#include <algorithm>
#include <optional>

namespace Verifier::Dual
{
namespace
{
using Box = geom::TAlignedBox3<float>;

constexpr float kLeast = 0.05f; ///< that counts, in nail distances

Box GetBoxOfEnds(std::span<const Crossing> crossings, std::span<const CrossingCorner> patch)
{
    Box box;
    for (const CrossingCorner& corner : patch)
        box.Extend(crossings[corner.crossing].position);
    return box;
}

/// Nails may miss a small bevel, but pictures know what upright tools have left there. Returns the plane of that if the
/// whole patch is on the right side of it, and the vertex has passed it.
std::optional<PlaneSum> FindPassedPlane(const BlockCrossings& grid, std::span<const Crossing> crossings,
    std::span<const CrossingCorner> patch, const Vector& vertex, SweptPlaces* swept)
{
    constexpr float kWeight = 5; // other planes may not meet there, but the surface ends there
    if (!swept || !swept->HasMoves() || !grid.IsSharp())
        return std::nullopt;
    const float least = kLeast * grid.GetStock().GetPrecision();
    const auto getEnd = [&](const CrossingCorner& corner) -> const Crossing& { return crossings[corner.crossing]; };
    const auto isPassed = [&](const CrossingCorner& corner)
    { return Dot(vertex - getEnd(corner).position, getEnd(corner).normal) > least; };
    if (GetBoxOfEnds(crossings, patch).Grown(least).Contains(vertex) && std::ranges::none_of(patch, isPassed))
        return std::nullopt;
    const Crossing left = FindSweptPlace(grid.GetStock(), vertex, *swept);
    const auto isBehind = [&](const CrossingCorner& corner)
    {
        return Dot(getEnd(corner).normal, left.normal) <= kSmooth &&
               Dot(getEnd(corner).position - left.position, left.normal) < least;
    };
    if (!(Dot(vertex - left.position, left.normal) > least) || !std::ranges::all_of(patch, isBehind))
        return std::nullopt;
    PlaneSum plane;
    plane.Add(left.position, left.normal * kWeight);
    return plane;
}
} // namespace

Vector FindVertex(const BlockCrossings& grid, std::span<const Crossing> crossings,
    std::span<const CrossingCorner> patch, const PlaneSum& walls, const geom::TAlignedBox3<float>& box,
    SweptPlaces* swept)
{
    PlaneSum planes = walls;
    for (const CrossingCorner& corner : patch)
        planes.Add(crossings[corner.crossing].position, crossings[corner.crossing].normal);
    Box around = GetBoxOfEnds(crossings, patch);
    around.Extend(box.GetCenter());
    around.Intersect(box);
    Box space = box;
    const bool hasLevelNails = grid.GetStock().HasLevelNails();
    const auto isWall = [&](const CrossingCorner& corner) { return crossings[corner.crossing].normal.z == 0; };
    if (!hasLevelNails && std::ranges::any_of(patch, isWall)) // no nail tells how far others go on along it
    {
        space.min.z = around.min.z;
        space.max.z = around.max.z;
    }
    Vector vertex = planes.FindMeetingPoint(space);
    const auto isOff = [&](const CrossingCorner& corner)
    {
        const Crossing& end = crossings[corner.crossing];
        return std::abs(Dot(vertex - end.position, end.normal)) > kLeast * grid.GetStock().GetPrecision();
    };
    // Surfaces that don't meet in one place may nearly do so anywhere, unless a hidden wall ends them.
    if (walls.GetCount() == 0 && std::ranges::any_of(patch, isOff))
    {
        space = around;
        vertex = planes.FindMeetingPoint(space);
    }
    if (!hasLevelNails)
        return vertex;
    const std::optional<PlaneSum> passed = FindPassedPlane(grid, crossings, patch, vertex, swept);
    if (!passed)
        return vertex;
    planes.Add(*passed);
    return planes.FindMeetingPoint(space);
}
} // namespace Verifier::Dual
