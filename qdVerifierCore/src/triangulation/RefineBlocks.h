#pragma once

#include "qdVerifierCore/src/triangulation/PlaceSet.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// A stock's grid in blocks of cells: so much of it at least gets a finer grid, and loses it again. With nails along Z
/// alone they reach from the bottom to the top.
class RefineBlocks
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;
    using Place = Dual::Place;

    static constexpr std::int32_t kCells = 16; ///< along each side; the outermost blocks differ a little

    struct Range
    {
        Place first;
        Place last;
    };

    RefineBlocks() = default;
    explicit RefineBlocks(const qdvExtFieldWorkpiece& stock);

    float GetSpacing() const { return m_axes[0].spacing; }
    std::int32_t GetCount() const { return m_counts[0] * m_counts[1] * m_counts[2]; }
    Range GetAll() const { return {{0, 0, 0}, {m_counts[0] - 1, m_counts[1] - 1, m_counts[2] - 1}}; }
    std::int32_t GetNumber(const Place& p) const { return p[0] + m_counts[0] * (p[1] + m_counts[1] * p[2]); }

    /// The block of a cell along an axis. Cells beside the grid belong to the nearest one.
    std::int32_t FindBlock(int axis, std::int32_t cell) const
    {
        return std::clamp((cell + kShift) / kCells, 0, m_counts[axis] - 1);
    }

    /// Those that share more than half a cell with the box.
    Range FindBlocks(const AlignedBox& box) const;

    /// Its sides lie in grid points.
    AlignedBox GetBox(const Range& range) const;

    /// Calls `use(place)`.
    template <class Use>
    static void ForEach(const Range& range, const Use& use)
    {
        Place place;
        for (place[2] = range.first[2]; place[2] <= range.last[2]; ++place[2])
            for (place[1] = range.first[1]; place[1] <= range.last[1]; ++place[1])
                for (place[0] = range.first[0]; place[0] <= range.last[0]; ++place[0])
                    use(place);
    }

private:
    static constexpr std::int32_t kShift = 1; ///< round numbers, where walls often are, lie within blocks

    std::array<VerifierUtil::qdFieldCoordinateScaling, 3> m_axes;
    Place m_counts{};
};
} // namespace Verifier
