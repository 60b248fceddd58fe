#include "qdVerifierCore/src/deviation/GrowRegions.h"

#include <algorithm>
#include <queue>
#include <tuple>

namespace Verifier::ge
{
namespace
{
using Points = std::vector<DeviatingPoint>;

class RegionGrower
{
public:
    RegionGrower(Points points, const GrowthRules& rules) : m_points(std::move(points)), m_rules(rules)
    {
        // Points that are equally far off come in any order, so the tool decides which of them stands for a cell.
        std::ranges::sort(m_points, {},
            [sign = rules.isGouge ? 1 : -1](const DeviatingPoint& point)
            {
                return std::tuple(point.cell, sign * point.deviation, point.toolId, point.move, point.place.x,
                    point.place.y, point.place.z);
            });
        const auto repeated = std::ranges::unique(m_points, {}, &DeviatingPoint::cell);
        m_points.erase(repeated.begin(), repeated.end());
        m_isTaken.resize(m_points.size());
    }

    Points GrowAll()
    {
        Points regions;
        for (std::size_t seed = 0; seed < m_points.size(); ++seed)
            if (!m_isTaken[seed])
                regions.push_back(GrowFrom(seed));
        return regions;
    }

private:
    bool IsMoreExtreme(const DeviatingPoint& a, const DeviatingPoint& b) const
    {
        return m_rules.isGouge ? a.deviation < b.deviation : a.deviation > b.deviation;
    }

    bool CanJoin(const DeviatingPoint& point, const DeviatingPoint& region) const
    {
        return !m_rules.keepsOperationsApart || point.toolId == region.toolId || point.toolId == m_rules.anyOperation ||
               region.toolId == m_rules.anyOperation;
    }

    DeviatingPoint GrowFrom(std::size_t seed)
    {
        DeviatingPoint region = m_points[seed];
        std::queue<std::size_t> reached;
        m_isTaken[seed] = true;
        reached.push(seed);
        for (; !reached.empty(); reached.pop())
            for (const Cell& step : m_rules.neighbors)
            {
                const auto neighbor = Find(m_points[reached.front()].cell, step);
                if (neighbor == m_points.size() || m_isTaken[neighbor] || !CanJoin(m_points[neighbor], region))
                    continue;
                m_isTaken[neighbor] = true;
                if (IsMoreExtreme(m_points[neighbor], region))
                    region = m_points[neighbor];
                reached.push(neighbor);
            }
        return region;
    }

    /// The number of points if there is none.
    std::size_t Find(Cell cell, const Cell& step) const
    {
        for (int i = 0; i < 3; ++i)
            cell[i] += step[i];
        const auto found = std::ranges::lower_bound(m_points, cell, {}, &DeviatingPoint::cell);
        return found != m_points.end() && found->cell == cell ? found - m_points.begin() : m_points.size();
    }

    Points m_points; ///< by cell
    std::vector<bool> m_isTaken;
    const GrowthRules& m_rules;
};
} // namespace

Points GrowRegions(Points points, const GrowthRules& rules)
{
    return RegionGrower(std::move(points), rules).GrowAll();
}
} // namespace Verifier::ge
