#include "qdVerifierCore/src/triangulation/cells/FindVertex.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/moves/SweptCorners.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

#include <algorithm>
#include <optional>

namespace Verifier::Dual
{
namespace
{
using Box = geom::TAlignedBox3<float>;

constexpr float kLeast = 0.05f; ///< the least distance that counts, in nail distances

Box GetBoxOfEnds(std::span<const Crossing> crossings, std::span<const CrossingCorner> patch)
{
    Box box;
    for (const CrossingCorner& corner : patch)
        box.Extend(crossings[corner.crossing].position);
    return box;
}

/// Returns the plane that a vertex has passed by most although the surface must end there; nothing if there is none.
/// Nails may miss what ends a thin crest or a narrow groove, and small bevels. But level faces go on beside a crest,
/// nothing is outside of what the stock was made from, and pictures know what upright tools have left there. Cuts are
/// nearly convex, so a groove doesn't reach behind the planes of its own surface beside it. Only planes count that have
/// the whole patch on the right side.
std::optional<PlaneSum> FindPassedPlane(const BlockCrossings& grid, const Place& cell,
    std::span<const Crossing> crossings, std::span<const CrossingCorner> patch, const Vector& vertex,
    SweptPlaces* swept)
{
    constexpr std::int32_t kSight = 2;
    constexpr float kWeight = 5; // other planes may not meet there, but the surface ends there
    const qdvExtFieldWorkpiece& stock = grid.GetStock();
    const Place nail = grid.GetFirstPoint() + cell;
    const float least = kLeast * stock.GetPrecision();
    const auto getEnd = [&](const CrossingCorner& corner) -> const Crossing& { return crossings[corner.crossing]; };
    const auto isPassed = [&](const CrossingCorner& corner)
    { return Dot(vertex - getEnd(corner).position, getEnd(corner).normal) > least; };
    if (GetBoxOfEnds(crossings, patch).Grown(least).Contains(vertex) && std::ranges::none_of(patch, isPassed))
        return std::nullopt;
    std::optional<PlaneSum> passed;
    float farthest = least;
    const auto look = [&](const Vector& place, const Vector& normal)
    {
        const auto isBehind = [&](const CrossingCorner& corner)
        { return Dot(getEnd(corner).position - place, normal) < least; };
        const float depth = Dot(vertex - place, normal);
        if (!(depth > farthest) || !std::ranges::all_of(patch, isBehind))
            return;
        passed.emplace().Add(place, normal * kWeight);
        farthest = depth;
    };
    if (swept && swept->HasMoves() && grid.HasSharpNails())
    {
        const Crossing left = FindSweptPlace(stock, vertex, *swept);
        const auto isAlike = [&](const CrossingCorner& corner)
        { return Dot(getEnd(corner).normal, left.normal) > kSmooth; };
        if (std::ranges::none_of(patch, isAlike))
            look(left.position, left.normal);
    }
    const qdvVertexData* const cut = grid.HasSharpNails() ? nullptr : getEnd(patch.front()).data;
    const auto* const whole = stock.HasInitialGeometry() ? &stock.GetInitialGeometry() : nullptr;
    for (const qdvListSurface& board : stock.GetSurfaces())
    {
        const auto axis = static_cast<int>(board.GetDirection());
        if (whole)
        {
            look(whole->GetBoundingBox().GetMinimum(), util::FromNewZ(axis, Vector{0, 0, -1}));
            look(whole->GetBoundingBox().GetMaximum(), util::FromNewZ(axis, Vector{0, 0, 1}));
        }
        for (std::int32_t i = nail[(axis + 1) % 3] - kSight; i <= nail[(axis + 1) % 3] + kSight + 1; ++i)
            for (std::int32_t j = nail[(axis + 2) % 3] - kSight; j <= nail[(axis + 2) % 3] + kSight + 1; ++j)
                for (const auto& [height, data] : board.FindNail(i, j))
                {
                    if (std::abs(board.GetBase() + height - vertex[axis]) > kSight * stock.GetPrecision())
                        continue;
                    if (std::abs(data.normal.z) == 1 || (data.flags & qdvVertexData::FlagInitial) != 0)
                        look(board.ToStock(i, j, height), util::FromNewZ(axis, data.normal));
                    if (cut && data.HasMove() && data.moveWord == cut->moveWord)
                        look(board.ToStock(i, j, height), util::FromNewZ(axis, -1.0f * data.normal));
                }
    }
    return passed;
}
} // namespace

Vector FindVertex(const BlockCrossings& grid, const Place& cell, std::span<const Crossing> crossings,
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
    const std::optional<PlaneSum> passed = FindPassedPlane(grid, cell, crossings, patch, vertex, swept);
    if (!passed)
        return vertex;
    planes.Add(*passed);
    return planes.FindMeetingPoint(space);
}
} // namespace Verifier::Dual
