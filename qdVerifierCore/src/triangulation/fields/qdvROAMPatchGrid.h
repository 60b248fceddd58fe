#pragma once

#include "qdVerifierCore/src/triangulation/fields/GridPart.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

namespace Verifier::Roam
{
/// A triangle with a right angle between equal sides. Its corners run counter-clockwise.
struct GridTriangle
{
    GridPoint start; ///< of the long side
    GridPoint end;
    GridPoint apex;

    /// Whether the triangle is half a cell of the grid, and can't be halved.
    bool IsSmallest() const { return (start.x + end.x) % 2 != 0; }
    GridPoint GetMiddle() const { return {(start.x + end.x) / 2, (start.y + end.y) / 2}; }
    GridTriangle GetFirstHalf() const { return {apex, start, GetMiddle()}; }
    GridTriangle GetSecondHalf() const { return {end, apex, GetMiddle()}; }
};

/// Divides a grid into triangles that are as small as they need to be in each place and meet edge to edge. The method
/// is known from terrains in landscapes (Duchaineau and others: ROAMing Terrain, 1997).
///
/// Each patch of the grid starts as two triangles. A triangle is halved between its apex and the middle of its long
/// side, always together with the one beyond that side. So it is enough to store which grid points are corners; the
/// triangles follow from that. Several such divisions can be stored at once: each has a bit of the points' marks.
class qdvROAMPatchGrid
{
public:
    /// Cells a side; a power of 2. Where triangles are halved, those beside them may have to follow, but only in the
    /// patches around: it takes one step of half a patch to a middle, and two of each smaller size to a side.
    static constexpr std::int32_t kPatchSize = 32;

    using Marks = GridPart<std::uint8_t>;
    /// For each patch what `Add` takes; null where it isn't known.
    using KnownPatches = std::vector<std::shared_ptr<const Marks>>;

    /// The patches cover all cells up to the point `last`. Only patches that reach between `low` and `high` may be
    /// asked for.
    qdvROAMPatchGrid(GridPoint last, GridPoint low, GridPoint high);

    std::int32_t GetPatchCount() const { return m_patchesX * m_patchesY; }
    GridPoint GetFirstPoint(std::int32_t patch) const
    {
        return {patch % m_patchesX * kPatchSize, patch / m_patchesX * kPatchSize};
    }

    /// Goes on to the halves of a triangle where `isHalved(triangle)`, from those that a patch starts as.
    template <class IsHalved>
    void Visit(std::int32_t patch, const IsHalved& isHalved) const
    {
        const GridPoint low = GetFirstPoint(patch);
        const GridPoint high = low + GridPoint{kPatchSize, kPatchSize};
        Visit({{high.x, low.y}, {low.x, high.y}, low}, isHalved);
        Visit({{low.x, high.y}, {high.x, low.y}, high}, isHalved);
    }

    /// Adds the corners that a patch and the cells around it need.
    void Add(const Marks& marks);

    /// Halves what else must be halved for the corners to fit together. To be called before triangles are asked for.
    void Close(std::uint8_t corner);

    std::pair<GridPoint, GridPoint> GetBounds() const { return m_marks.GetBounds(); }
    std::uint8_t& operator[](GridPoint point) { return m_marks[point]; }
    std::uint8_t operator[](GridPoint point) const { return m_marks[point]; }

    template <class Handler>
    void ForEachTriangle(std::int32_t patch, std::uint8_t corner, const Handler& handle) const
    {
        Visit(patch,
            [&](const GridTriangle& triangle)
            {
                const bool isHalved = !triangle.IsSmallest() && (m_marks[triangle.GetMiddle()] & corner);
                if (!isHalved)
                    handle(triangle);
                return isHalved;
            });
    }

private:
    template <class IsHalved>
    static void Visit(const GridTriangle& triangle, const IsHalved& isHalved)
    {
        if (!isHalved(triangle))
            return;
        Visit(triangle.GetFirstHalf(), isHalved);
        Visit(triangle.GetSecondHalf(), isHalved);
    }

    static constexpr std::int32_t kMargin = kPatchSize / 4; ///< of points without corners, to spare tests at the border

    std::int32_t m_patchesX;
    std::int32_t m_patchesY;
    GridPoint m_first; ///< of the patches that may be asked for
    GridPoint m_last;
    Marks m_marks; ///< corners of patches always are and needn't be marked
};
} // namespace Verifier::Roam
