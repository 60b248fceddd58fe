/*
 * Keeps the most extreme point of each cell, then floods from every point not yet taken to its
 * neighbors, and lets the most extreme point met stand for the region. The sorting by cell serves
 * both the binary search for neighbors and the order of the regions.
 */
#include "qdVerifierCore/src/deviation/GrowRegions.h"

#include <algorithm>
#include <tuple>

namespace Verifier::ge
{
namespace
{
using Points = std::vector<DeviatingPoint>;

// The region is known by its most extreme point so far, so the tool id to match can change while
// it grows.
bool CanJoin(const DeviatingPoint& point, const DeviatingPoint& region, const GrowthRules& rules)
{
    return !rules.keepsOperationsApart || point.toolId == region.toolId || point.toolId == rules.anyOperation ||
           region.toolId == rules.anyOperation;
}

/// The number of points if there is none.
std::size_t Find(const Points& points, Cell cell, const Cell& step)
{
    for (int i = 0; i < 3; ++i)
        cell[i] += step[i];
    const auto found = std::ranges::lower_bound(points, cell, {}, &DeviatingPoint::cell);
    return found != points.end() && found->cell == cell ? found - points.begin() : points.size();
}
} // namespace

Points GrowRegions(Points points, const GrowthRules& rules)
{
    // Points that are equally far off come in any order, so the tool decides which of them stands for a cell.
    std::ranges::sort(points, {},
        [sign = rules.isGouge ? 1 : -1](const DeviatingPoint& point)
        {
            // The sign puts the most extreme point of a cell first, where `unique` keeps it:
            // excesses of 0.2 and 0.5 sort as -0.2 and -0.5, so 0.5 stays.
            return std::tuple(point.cell, sign * point.deviation, point.toolId, point.move, point.place.x,
                point.place.y, point.place.z);
        });
    const auto repeated = std::ranges::unique(points, {}, &DeviatingPoint::cell);
    points.erase(repeated.begin(), repeated.end());

    Points regions;
    std::vector<bool> isTaken(points.size());
    for (std::size_t seed = 0; seed < points.size(); ++seed)
    {
        if (isTaken[seed])
            continue;
        isTaken[seed] = true;
        // This reference holds because nothing is added to the regions until this one is complete.
        DeviatingPoint& region = regions.emplace_back(points[seed]);
        std::vector<std::size_t> reached{seed};
        // The list grows during the loop, so it is walked by index.
        for (std::size_t i = 0; i < reached.size(); ++i)
            for (const Cell& step : rules.neighbors)
            {
                const std::size_t neighbor = Find(points, points[reached[i]].cell, step);
                if (neighbor == points.size() || isTaken[neighbor] || !CanJoin(points[neighbor], region, rules))
                    continue;
                isTaken[neighbor] = true;
                const float deviation = points[neighbor].deviation;
                if (rules.isGouge ? deviation < region.deviation : deviation > region.deviation)
                    region = points[neighbor];
                reached.push_back(neighbor);
            }
    }
    return regions;
}
} // namespace Verifier::ge
