#pragma once

#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdverifiermath/Interval.h"

#include <limits>

namespace Verifier
{
/// What is known of neighbouring nails of a height field. Heights count from its base.
class qdvNailGroup_FieldWorkpiece
{
public:
    void Clear() { m_highest = std::numeric_limits<float>::lowest(); }

    /// Takes in nails that follow one another in a row.
    void Include(const qdvHeightField2d& field, std::size_t first, std::int32_t count)
    {
        for (const float height : field.GetHeights().subspan(first, count))
            m_highest = std::max(m_highest, height);
    }

    /// Of a nail; empty when it has no material.
    static Interval GetExtent(const qdvHeightField2d& field, std::size_t nail)
    {
        const float height = field.GetHeight(nail);
        return height > 0 ? Interval{0, height} : Interval{1, 0};
    }

    /// Between which of these heights there can be material; touching it doesn't count.
    Interval GetMaterial(const Interval& heights) const
    {
        const float low = std::max(heights.start, 0.0f);
        return m_highest > low ? Interval{low, std::min(heights.end, m_highest)} : Interval{1, 0};
    }

private:
    float m_highest = 0;
};
} // namespace Verifier
