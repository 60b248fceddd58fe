#include "qdVerifierCore/src/triangulation/FindVertex.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

#include <algorithm>
#include <vector>

namespace Verifier::Dual
{
namespace
{
/// A plane that ends a patch, which lies behind it.
struct Side
{
    Vector place;
    Vector normal;
};

/// Nails may miss what ends a thin crest or a narrow groove. But beside it the same cut has left more of that, level
/// faces go on, and nothing is outside of what the stock was made from.
std::vector<Side> FindSides(const qdvExtFieldWorkpiece& stock, const Place& nail, std::span<const Crossing> crossings,
    std::span<const CrossingCorner> patch, float least, bool isSharp)
{
    constexpr std::int32_t kSight = 2;
    constexpr float kSame = 0.9f; // the cosine
    const auto getEnd = [&](const CrossingCorner& corner) -> const Crossing& { return crossings[corner.crossing]; };
    const Vector& flank = getEnd(patch.front()).normal;
    const auto getCosine = [&](const CrossingCorner& corner) { return Dot(getEnd(corner).normal, flank); };
    const Vector middle = Normalized(flank + getEnd(std::ranges::min(patch, {}, getCosine)).normal);
    const auto isOfSameCut = [&](const qdvVertexData& data, const Vector& normal)
    {
        const auto hasItsMove = [&](const CrossingCorner& corner)
        { return getEnd(corner).data && getEnd(corner).data->moveWord == data.moveWord; };
        return Dot(normal, middle) > kSame && Dot(normal, flank) < kSame && std::ranges::any_of(patch, hasItsMove);
    };
    std::vector<Side> sides;
    const auto add = [&](const Side& side)
    {
        const auto isBehind = [&](const CrossingCorner& corner)
        { return Dot(getEnd(corner).position - side.place, side.normal) < least; };
        if (std::ranges::all_of(patch, isBehind))
            sides.push_back(side);
    };
    const auto* const whole = stock.HasInitialGeometry() ? &stock.GetInitialGeometry() : nullptr;
    for (const qdvListSurface& board : stock.GetSurfaces())
    {
        const auto axis = static_cast<int>(board.GetDirection());
        if (whole)
        {
            add({whole->GetBoundingBox().GetMinimum(), util::FromNewZ(axis, Vector{0, 0, -1})});
            add({whole->GetBoundingBox().GetMaximum(), util::FromNewZ(axis, Vector{0, 0, 1})});
        }
        const float level = getEnd(patch.front()).position[axis] - board.GetBase();
        for (std::int32_t i = nail[(axis + 1) % 3] - kSight; i <= nail[(axis + 1) % 3] + kSight + 1; ++i)
            for (std::int32_t j = nail[(axis + 2) % 3] - kSight; j <= nail[(axis + 2) % 3] + kSight + 1; ++j)
                for (const auto& [height, data] : board.FindNail(i, j))
                {
                    if (std::abs(height - level) > kSight * stock.GetPrecision())
                        continue;
                    const Vector normal = util::FromNewZ(axis, data.normal);
                    const bool isOfCut = isOfSameCut(data, normal);
                    if (isOfCut || std::abs(data.normal.z) == 1 || (data.flags & qdvVertexData::FlagInitial) != 0)
                        add({board.ToStock(i, j, height), normal});
                    if (isOfCut && !isSharp)
                        add({board.ToStock(i, j, height), normal * -1.0f});
                }
    }
    return sides;
}
} // namespace

/// Of the sides that it has passed, the vertex first goes back to that which it has passed by most.
Vector FindVertex(const qdvExtFieldWorkpiece& stock, const Place& nail, std::span<const Crossing> crossings,
    std::span<const CrossingCorner> patch, const PlaneSum& planes, const geom::TAlignedBox3<float>& box, bool isSharp)
{
    constexpr int kMostSides = 3;
    constexpr float kWeight = 5;                      // the planes may not meet there, but the stock ends there
    const float least = 0.05f * stock.GetPrecision(); // that counts as passed
    geom::TAlignedBox3<float> ends;
    for (const CrossingCorner& corner : patch)
        ends.Extend(crossings[corner.crossing].position);
    Vector vertex = planes.FindMeetingPoint(box);
    const auto isPassed = [&](const CrossingCorner& corner)
    { return Dot(vertex - crossings[corner.crossing].position, crossings[corner.crossing].normal) > least; };
    if (!stock.HasLevelNails() || (ends.Grown(least).Contains(vertex) && std::ranges::none_of(patch, isPassed)))
        return vertex;
    PlaneSum all = planes;
    const std::vector<Side> sides = FindSides(stock, nail, crossings, patch, least, isSharp);
    const auto getDepth = [&](const Side& side) { return Dot(vertex - side.place, side.normal); };
    for (int i = 0; i < kMostSides && !sides.empty(); ++i)
    {
        const Side& side = std::ranges::max(sides, {}, getDepth);
        if (!(getDepth(side) > least))
            break;
        all.Add(side.place, side.normal * kWeight);
        vertex = all.FindMeetingPoint(box);
    }
    return vertex;
}
} // namespace Verifier::Dual
