#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Verifier
{
class qdvExtFieldWorkpiece;
class qdvListSurface;

/// Finds the edges and corners of the stock between the nails. Where the nail beside a nail's end has no material, the
/// surface goes on to an edge that neither of them shows; the nails that run across tell how far. Where there are none,
/// walls stand half way to the next nail.
class EdgeFinder
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    explicit EdgeFinder(const qdvExtFieldWorkpiece& stock) : m_stock(stock) {}

    /// Appends points of the edges beside a stretch of material, which begins with that point of the nail in the column
    /// and row. Only what lies between two heights counts.
    void Find(const qdvListSurface& board, std::int32_t column, std::int32_t row, std::size_t entry, float low,
        float high, std::vector<Point>& edges) const;

private:
    static void FindWalls(const qdvListSurface& board, std::int32_t column, std::int32_t row, std::size_t entry,
        float low, float high, std::vector<Point>& edges);
    void FindAtEnd(const qdvListSurface& board, std::int32_t column, std::int32_t row, std::size_t point,
        std::vector<Point>& edges) const;
    struct End
    {
        float place; ///< on the axis
        Point normal;
    };
    std::optional<End> FindEnd(std::uint32_t axis, const Point& within, int side, const Point& normal) const;

    const qdvExtFieldWorkpiece& m_stock;
};
} // namespace Verifier
