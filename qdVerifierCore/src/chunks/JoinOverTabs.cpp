#include "qdVerifierCore/src/chunks/JoinOverTabs.h"

#include "qdVerifierCore/src/workpiece/WireCuts.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

#include <array>
#include <cmath>
#include <utility>
#include <vector>

namespace Verifier
{
namespace
{
using Point = qdvWorkpiece::Point;

/// Finds the material on the nails around a place that no slit parts from it. Returns false if there is air beside it
/// that no wire has made: then the tab may be gone, too.
bool FindAround(const qdvExtFieldWorkpiece& stock, const Point& place, const FindMaterial& findMaterial,
    std::vector<std::uint32_t>& found)
{
    const std::array axes = stock.GetNailAxes();
    Dual::Place cell;
    for (int axis = 0; axis < 3; ++axis)
        cell[axis] = static_cast<std::int32_t>(std::floor((place[axis] - axes[axis].start) / axes[axis].spacing));
    const WireCuts& wires = stock.GetWireCuts();
    const bool isInStock =
        stock.HasInitialGeometry() && qdvWorkpiece::Box(stock.GetInitialGeometry().GetBoundingBox()).Contains(place);
    const auto isBesideStock = [&](const Point& point)
    { return isInStock && !qdvWorkpiece::Box(stock.GetInitialGeometry().GetBoundingBox()).Contains(point); };

    for (int axis = stock.HasLevelNails() ? 0 : 2; axis < 3; ++axis)
        for (const auto& [sideNext, sideLast] : {std::pair(0, 0), std::pair(1, 0), std::pair(0, 1), std::pair(1, 1)})
            for (const auto& [stepNext, stepLast] : {std::pair(0, 0), std::pair(1, 0), std::pair(0, 1)})
            {
                const int next = (axis + 1) % 3;
                const int last = (axis + 2) % 3;
                Dual::Place nail = cell;
                nail[next] += sideNext + (2 * sideNext - 1) * stepNext;
                nail[last] += sideLast + (2 * sideLast - 1) * stepLast;
                Point point = place;
                point[next] = axes[next].GetCoordinate(nail[next]);
                point[last] = axes[last].GetCoordinate(nail[last]);
                const std::uint32_t material = findMaterial(axis, nail, place[axis]);
                const bool isNearest = stepNext == 0 && stepLast == 0;
                if (isNearest && material == kNoMaterial && !isBesideStock(point) && !wires.HaveTaken(point))
                    return false;
                if (material >= kUnknownMaterial || wires.HavePassed(std::array{place, point}))
                    continue;
                found.push_back(material);
                if (stock.HasLevelNails())
                    break; // they also show narrow slots of other tools, which may part the next nail from this one
            }
    return true;
}
} // namespace

void JoinOverTabs(
    const qdvExtFieldWorkpiece& stock, const qdvWorkpiece::Box& space, const FindMaterial& findMaterial, qdvDsu& sets)
{
    constexpr int kLevels = 8; // tabs may have been cut down from above or below
    if (stock.GetWireCuts().IsEmpty() || !space.IsValid())
        return;
    const float height = (space.max.z - space.min.z) / kLevels;
    qdvWorkpiece::Box part = space;
    for (int level = 0; level < kLevels; ++level)
    {
        part.min.z = space.min.z + static_cast<float>(level) * height;
        part.max.z = part.min.z + height;
        for (const Point& place : stock.GetWireCuts().FindPlacesBehind(part))
        {
            std::vector<std::uint32_t> around;
            if (!stock.GetWireCuts().HaveTaken(place) && FindAround(stock, place, findMaterial, around))
                for (const std::uint32_t material : around)
                    sets.Unite(around.front(), material);
        }
    }
}
} // namespace Verifier
