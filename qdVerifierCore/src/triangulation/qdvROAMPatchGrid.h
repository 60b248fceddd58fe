#pragma once

#include "qdVerifierCore/src/triangulation/GridPart.h"

#include <atomic>
#include <cstddef>
#include <cstdint>

namespace Verifier::Roam
{
/// A triangle with a right angle between equal sides. Its corners run counter-clockwise.
struct GridTriangle
{
    GridPoint start; ///< of the long side
    GridPoint end;
    GridPoint apex;

    /// Whether it is half a cell of the grid.
    bool IsSmallest() const { return (start.x + end.x) % 2 != 0; }
    GridPoint GetMiddle() const { return {(start.x + end.x) / 2, (start.y + end.y) / 2}; }
    GridTriangle GetFirstHalf() const { return {apex, start, GetMiddle()}; }
    GridTriangle GetSecondHalf() const { return {end, apex, GetMiddle()}; }
};

/// Divides a grid into triangles that are as small as they need to be in each place and meet edge to edge.
///
/// Each patch of the grid starts as two triangles. A triangle is halved between its apex and the middle of its long
/// side, always together with the one beyond that side. So the triangles follow from the grid points that are corners,
/// and nothing else is kept.
class qdvROAMPatchGrid
{
public:
    /// Cells a side; a power of 2. Where triangles are halved, those beside them may have to follow, but only in the
    /// patches around: it takes one step of half a patch to a middle, and two of each smaller size to a side.
    static constexpr std::int32_t kPatchSize = 32;

    /// A grid of patches that covers the cells up to a last point. Only patches that reach between two of its points
    /// may be refined and asked for.
    qdvROAMPatchGrid(GridPoint last, GridPoint low, GridPoint high);

    std::int32_t GetPatchCount() const { return m_patchesX * m_patchesY; }
    GridPoint GetFirstPoint(std::int32_t patch) const
    {
        return {patch % m_patchesX * kPatchSize, patch / m_patchesX * kPatchSize};
    }

    /// Halves the triangles of a patch as long as `isTooLarge(triangle)`, which also sees the smallest ones that are
    /// left. Threads may refine different patches.
    template <class IsTooLarge>
    void Refine(std::int32_t patch, const IsTooLarge& isTooLarge)
    {
        Refine(GetLowerHalf(patch), isTooLarge);
        Refine(GetUpperHalf(patch), isTooLarge);
    }

    void AddCorner(GridPoint point)
    {
        // Two patches may add a corner on their common side at once.
        std::atomic_ref(m_isCorner[point]).store(1, std::memory_order_relaxed);
    }

    /// Halves what else must be halved for the corners to fit together. To be called before triangles are asked for.
    void Close();

    bool Contains(GridPoint point) const { return m_isCorner.Contains(point); }
    bool IsCorner(GridPoint point) const { return m_isCorner[point]; }

    template <class Handler>
    void ForEachTriangle(std::int32_t patch, const Handler& handle) const
    {
        ForEachTriangle(GetLowerHalf(patch), handle);
        ForEachTriangle(GetUpperHalf(patch), handle);
    }

private:
    GridTriangle GetLowerHalf(std::int32_t patch) const
    {
        const GridPoint low = GetFirstPoint(patch);
        return {low + GridPoint{kPatchSize, 0}, low + GridPoint{0, kPatchSize}, low};
    }
    GridTriangle GetUpperHalf(std::int32_t patch) const
    {
        const GridTriangle lower = GetLowerHalf(patch);
        return {lower.end, lower.start, lower.start + lower.end - lower.apex};
    }

    template <class IsTooLarge>
    void Refine(const GridTriangle& triangle, const IsTooLarge& isTooLarge)
    {
        if (!isTooLarge(triangle) || triangle.IsSmallest())
            return;
        AddCorner(triangle.GetMiddle());
        Refine(triangle.GetFirstHalf(), isTooLarge);
        Refine(triangle.GetSecondHalf(), isTooLarge);
    }

    template <class Handler>
    void ForEachTriangle(const GridTriangle& triangle, const Handler& handle) const
    {
        if (triangle.IsSmallest() || !IsCorner(triangle.GetMiddle()))
        {
            handle(triangle);
            return;
        }
        ForEachTriangle(triangle.GetFirstHalf(), handle);
        ForEachTriangle(triangle.GetSecondHalf(), handle);
    }

    static constexpr std::int32_t kMargin = kPatchSize / 4; ///< of points without corners, to spare tests at the border

    std::int32_t m_patchesX;
    std::int32_t m_patchesY;
    GridPoint m_first; ///< of the patches that may be asked for
    GridPoint m_last;
    GridPart<std::uint8_t> m_isCorner; ///< corners of patches always are and needn't be marked
};
} // namespace Verifier::Roam
