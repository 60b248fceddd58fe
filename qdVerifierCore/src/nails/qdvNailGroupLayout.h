#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"
#include "qdverifiermath/Range.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>

namespace Verifier
{
/// A rectangle of neighbouring nails: columns from `x0` to `x1 - 1`, rows from `y0` to `y1 - 1`.
struct qdvNailRect
{
    std::int32_t x0 = 0;
    std::int32_t x1 = 0;
    std::int32_t y0 = 0;
    std::int32_t y1 = 0;

    bool IsEmpty() const { return x0 >= x1 || y0 >= y1; }
    bool Contains(std::int32_t x, std::int32_t y) const { return x >= x0 && x < x1 && y >= y0 && y < y1; }
    void Intersect(const qdvNailRect& other);
    void Extend(const qdvNailRect& other)
    {
        if (IsEmpty())
            *this = other;
        else if (!other.IsEmpty())
            *this = {std::min(x0, other.x0), std::max(x1, other.x1), std::min(y0, other.y0), std::max(y1, other.y1)};
    }

    /// Calls `use(x, y)`.
    template <class Use>
    void ForEach(const Use& use) const
    {
        for (std::int32_t y = y0; y < y1; ++y)
            for (std::int32_t x = x0; x < x1; ++x)
                use(x, y);
    }

    friend bool operator==(const qdvNailRect&, const qdvNailRect&) = default;
};

/// Divides the nails of a grid into groups of neighbours.
///
/// A nail stands for the grid cell between it and the next nails. So a box touches a nail if it touches this cell.
class qdvNailGroupLayout
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;
    using AlignedBox = geom::TAlignedBox3<float>;

    /// Groups are `groupSize` nails wide and deep.
    qdvNailGroupLayout(const Scaling& x, const Scaling& y, std::int32_t groupSize);

    std::int32_t GetGroupCountX() const { return m_groupCountX; }
    std::int32_t GetGroupCountY() const { return m_groupCountY; }
    std::size_t GetGroupCount() const { return static_cast<std::size_t>(m_groupCountX) * m_groupCountY; }
    std::size_t GetGroupIndex(std::int32_t a, std::int32_t b) const
    {
        return static_cast<std::size_t>(m_groupCountX) * b + a;
    }

    /// The nails that a box touches, whatever its heights.
    qdvNailRect FindNails(const AlignedBox& box) const;

    /// The groups that these nails belong to.
    qdvNailRect FindGroups(const qdvNailRect& nails) const;
    qdvNailRect GetNails(const qdvNailRect& groups) const;
    qdvNailRect GetNailsOfGroup(std::int32_t a, std::int32_t b) const { return GetNails({a, a + 1, b, b + 1}); }

    /// The range of coordinates that the nails' cells cover.
    Range<float> GetStretchX(const qdvNailRect& nails) const { return {m_x.GetLine(nails.x0), m_x.GetLine(nails.x1)}; }
    Range<float> GetStretchY(const qdvNailRect& nails) const { return {m_y.GetLine(nails.y0), m_y.GetLine(nails.y1)}; }

    std::size_t GetNailIndex(std::int32_t column, std::int32_t row) const
    {
        return static_cast<std::size_t>(m_x.count) * row + column;
    }

private:
    Scaling m_x;
    Scaling m_y;
    std::int32_t m_groupSize;
    std::int32_t m_groupCountX;
    std::int32_t m_groupCountY;
};
} // namespace Verifier
