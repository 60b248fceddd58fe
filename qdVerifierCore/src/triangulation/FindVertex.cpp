#include "qdVerifierCore/src/triangulation/FindVertex.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

#include <algorithm>
#include <optional>

namespace Verifier::Dual
{
namespace
{
/// A plane that the stock lies behind.
struct Side
{
    Vector place;
    Vector normal;
};

/// Nails may miss what ends a thin crest. But level faces go on beside it, and nothing is outside of what the stock was
/// made from. Of such sides, if the whole patch is behind them, this is the one that the vertex has passed by most.
std::optional<Side> FindPassedSide(const qdvExtFieldWorkpiece& stock, const Place& nail,
    std::span<const Crossing> crossings, std::span<const CrossingCorner> patch, const Vector& vertex)
{
    constexpr float kLeast = 0.05f; // of the nails' distance
    constexpr std::int32_t kSight = 2;
    const float least = kLeast * stock.GetPrecision();
    const auto getEnd = [&](const CrossingCorner& corner) -> const Crossing& { return crossings[corner.crossing]; };
    geom::TAlignedBox3<float> ends;
    for (const CrossingCorner& corner : patch)
        ends.Extend(getEnd(corner).position);
    const auto isPassed = [&](const CrossingCorner& corner)
    { return Dot(vertex - getEnd(corner).position, getEnd(corner).normal) > least; };
    if (ends.Grown(least).Contains(vertex) && std::ranges::none_of(patch, isPassed))
        return std::nullopt;
    std::optional<Side> passed;
    float farthest = least;
    const auto look = [&](const Vector& place, const Vector& normal)
    {
        const auto isBehind = [&](const CrossingCorner& corner)
        { return Dot(getEnd(corner).position - place, normal) < least; };
        const float depth = Dot(vertex - place, normal);
        if (!(depth > farthest) || !std::ranges::all_of(patch, isBehind))
            return;
        passed = {place, normal};
        farthest = depth;
    };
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
                    if (std::abs(data.normal.z) == 1 || (data.flags & qdvVertexData::FlagInitial) != 0)
                        look(
                            util::FromNewZ(axis, Vector{board.GetFirstAxis().GetCoordinate(i),
                                                     board.GetSecondAxis().GetCoordinate(j), board.GetBase() + height}),
                            util::FromNewZ(axis, data.normal));
    }
    return passed;
}
} // namespace

Vector FindVertex(const qdvExtFieldWorkpiece& stock, const Place& nail, std::span<const Crossing> crossings,
    std::span<const CrossingCorner> patch, const PlaneSum& planes, const geom::TAlignedBox3<float>& box)
{
    constexpr int kMostSides = 3;
    constexpr float kWeight = 5; // the planes may not meet there, but the stock ends there
    Vector vertex = planes.FindMeetingPoint(box);
    PlaneSum all = planes;
    for (int i = 0; i < kMostSides && stock.HasLevelNails(); ++i)
    {
        const std::optional<Side> side = FindPassedSide(stock, nail, crossings, patch, vertex);
        if (!side)
            break;
        all.Add(side->place, side->normal * kWeight);
        vertex = all.FindMeetingPoint(box);
    }
    return vertex;
}
} // namespace Verifier::Dual
