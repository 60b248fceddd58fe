#include "qdVerifierGeom/OrientedBoxColumnExtent.h"

#include <limits>

namespace Verifier::geom
{
namespace
{
constexpr float kFar = std::numeric_limits<float>::max();

/// Keeps those t for which `offset + rate * t` lies in a range.
void Clip(Interval& t, float offset, float rate, const Interval& range)
{
    if (rate == 0)
    {
        if (!(offset >= range.start && offset <= range.end))
            t = {kFar, -kFar};
        return;
    }
    const auto [from, to] = std::minmax({(range.start - offset) / rate, (range.end - offset) / rate});
    t.Intersect({from, to});
}

void Extend(Interval& heights, const Interval& more)
{
    if (!more.IsEmpty())
        heights = {std::min(heights.start, more.start), std::max(heights.end, more.end)};
}
} // namespace

OrientedBoxColumnExtent::OrientedBoxColumnExtent(const TBox3<float>& box) : m_box(box)
{
    box.GetCorners(m_corners, CornerOrder::LastAxisFastest);
}

/// The highest and the lowest point lie where an edge of the box enters or ends in the column, or an edge of the column
/// the box.
Interval OrientedBoxColumnExtent::GetHeights(const Interval& x, const Interval& y) const
{
    Interval heights{kFar, -kFar};
    for (unsigned a = 0; a < m_corners.size(); ++a)
        for (const unsigned bit : {1u, 2u, 4u})
        {
            if (a & bit)
                continue;
            const auto& start = m_corners[a];
            const auto way = m_corners[a | bit] - start;
            Interval t{0, 1};
            Clip(t, start.x, way.x, x);
            Clip(t, start.y, way.y, y);
            if (!t.IsEmpty())
            {
                const auto [low, high] = std::minmax({start.z + way.z * t.start, start.z + way.z * t.end});
                Extend(heights, {low, high});
            }
        }
    for (const float cornerX : {x.start, x.end})
        for (const float cornerY : {y.start, y.end})
            Extend(heights, GetHeightsOnLine(cornerX, cornerY));
    return heights;
}

Interval OrientedBoxColumnExtent::GetHeightsOnLine(float x, float y) const
{
    const math::TVector3<float> toPoint{x - m_box.center.x, y - m_box.center.y, 0};
    Interval heights{-kFar, kFar};
    for (int axis = 0; axis < 3; ++axis)
    {
        const auto direction = m_box.rotation.GetColumn(axis);
        Clip(heights, Dot(direction, toPoint), direction.z, {-m_box.extent[axis], m_box.extent[axis]});
    }
    return {heights.start + m_box.center.z, heights.end + m_box.center.z};
}
} // namespace Verifier::geom
