/*
 * Finds the lowest and the highest point of an oriented box within an upright column, without
 * building their common shape. The constructor works out the corners once. A query then clips the
 * edges of the box by the column's sides and the column's four upright lines by the box, and
 * merges the heights of both.
 */
#include "qdVerifierGeom/OrientedBoxColumnExtent.h"

#include <limits>

namespace Verifier::geom
{
namespace
{
constexpr float kFar = std::numeric_limits<float>::max();

void Extend(Range<float>& heights, const Range<float>& more)
{
    // An empty range such as {2, 1} would otherwise pull {5, 6} down to {2, 6}.
    if (!more.IsEmpty())
        heights = {std::min(heights.first, more.first), std::max(heights.last, more.last)};
}
} // namespace

OrientedBoxColumnExtent::OrientedBoxColumnExtent(const TBox3<float>& box) : m_box(box)
{
    // In this order corners whose numbers differ in one bit share an edge, and GetHeights finds
    // its edges that way.
    box.GetCorners(m_corners, CornerOrder::LastAxisFastest);
}

/// The highest and the lowest point lie where an edge of the box enters or ends in the column, or an edge of the column
/// the box.
Range<float> OrientedBoxColumnExtent::GetHeights(const Range<float>& x, const Range<float>& y) const
{
    Range<float> heights{kFar, -kFar};
    for (unsigned a = 0; a < m_corners.size(); ++a)
        for (const unsigned bit : {1u, 2u, 4u})
        {
            if (a & bit)
                continue;
            const auto& start = m_corners[a];
            const auto way = m_corners[a | bit] - start;
            Range<float> t{0, 1};
            Clip(t, start.x, way.x, x);
            Clip(t, start.y, way.y, y);
            if (!t.IsEmpty())
            {
                const auto [low, high] = std::minmax({start.z + way.z * t.first, start.z + way.z * t.last});
                Extend(heights, {low, high});
            }
        }
    // Needed when a wide box covers the whole rectangle and none of its edges enters the column.
    for (const float cornerX : {x.first, x.last})
        for (const float cornerY : {y.first, y.last})
            Extend(heights, GetHeightsOnLine(cornerX, cornerY));
    return heights;
}

Range<float> OrientedBoxColumnExtent::GetHeightsOnLine(float x, float y) const
{
    const math::TVector3<float> toPoint{x - m_box.center.x, y - m_box.center.y, 0};
    Range<float> heights{-kFar, kFar};
    for (int axis = 0; axis < 3; ++axis)
    {
        const auto direction = m_box.rotation.GetColumn(axis);
        Clip(heights, Dot(direction, toPoint), direction.z, {-m_box.extent[axis], m_box.extent[axis]});
    }
    return {heights.first + m_box.center.z, heights.last + m_box.center.z};
}
} // namespace Verifier::geom
