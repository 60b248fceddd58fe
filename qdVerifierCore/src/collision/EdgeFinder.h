#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Verifier
{
class qdvExtFieldWorkpiece;
class qdvListSurface;

/// Finds the edges and corners of a stock with nails along all axes. Where the nail beside a nail's end has no
/// material, the surface goes on to an edge that neither of them shows; the nails that run across tell how far.
class EdgeFinder
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    explicit EdgeFinder(const qdvExtFieldWorkpiece& stock) : m_stock(stock) {}

    /// Appends the corners of the material between an end of a nail and the edges beside it, if there are any.
    void Find(const qdvListSurface& board, std::int32_t column, std::int32_t row, std::size_t point,
        std::vector<Point>& corners) const;

private:
    struct End
    {
        float place; ///< on the axis
        Point normal;
    };
    std::optional<End> FindEnd(std::uint32_t axis, const Point& within, int side, const Point& normal) const;

    const qdvExtFieldWorkpiece& m_stock;
};
} // namespace Verifier
