#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <array>
#include <span>

namespace Verifier::SI
{
/// The nails of one slice of a board, as a tool is scanned that passes them: some rows at a time, and only one nail of
/// those that lose the same.
class ScannedNails
{
public:
    using Axis = VerifierUtil::qdFieldCoordinateScaling;

    enum class Sides
    {
        Lower, ///< for height fields: only the underside of the tool matters, unless it adds material
        Both
    };

    /// All material lies between the two heights, now and later.
    ScannedNails(const Axis& firstAxis, const Axis& secondAxis, const Range<float>& heights, Sides sides,
        const qdvFieldInterleaving& slice);

    bool IsHeightField() const { return m_sides == Sides::Lower; }
    const GridColumns& GetColumns() const { return m_columns; }
    double GetRow(std::int32_t row) const { return m_rowAxis.GetCoordinate(row); }
    float GetSpacing() const { return m_spacing; } ///< the smaller of the two distances between nails
    const std::array<Range<double>, 3>& GetSpace() const { return m_space; } ///< the box of all nails

    /// Neighbouring rows and columns that lose exactly the same interval, since only the cylindrical part of the tool
    /// passes them. One is computed for all.
    struct Alike
    {
        Range<std::int32_t> rows{-1, -1};    ///< holds no row if there are none
        Range<std::int32_t> columns{-1, -1}; ///< negative if there are none
    };
    /// Those that are alike in all of the steps.
    Alike FindAlike(std::span<const qdvSolidSweep> steps, const qdvSolidSweep* next = nullptr) const;

    /// Rows that are scanned at once. Each entry of `rows` stands for one row, or for several that lose the same.
    struct Block
    {
        std::array<RowsOfSlice, RowStretches::kMost> rows;
        RowStretches stretches;
    };
    /// Calls `use` with the rows within a range of coordinates that have material, some at a time.
    template <class Use>
    void ForBlocks(
        const Range<double>& places, const geom::TAlignedBox3<float>& material, const Alike& alike, const Use& use)
    {
        const Range<std::int32_t> rows = FindRows(places, material);
        const std::int32_t end = std::min(rows.last, m_slice.GetEndRow() - 1);
        const std::int32_t step = m_slice.GetRowStep();
        std::int32_t& count = m_block.stretches.count;
        count = 0;
        for (std::int32_t first = m_slice.FindRow(rows.first), last; first <= end; first = last + step)
        {
            last = first;
            const bool isAlike = first >= alike.rows.first && first <= alike.rows.last;
            if (isAlike)
                last += (std::min(alike.rows.last, end) - first) / step * step;
            m_block.rows[count] = {first, last, step, !isAlike || alike.rows.first == alike.rows.last};
            // The same place in all slices, so that all threads compute the same.
            m_block.stretches.rows[count++] = GetRow(isAlike ? alike.rows.first : first);
            if (count < RowStretches::kMost && last + step <= end)
                continue;
            use(m_block);
            count = 0;
        }
    }

    /// A scan of all material.
    qdvSolidSweep::Scan MakeScan(const geom::TAlignedBox3<float>& material) const;

private:
    Range<std::int32_t> FindRows(const Range<double>& places, const geom::TAlignedBox3<float>& material) const;

    Axis m_rowAxis;
    GridColumns m_columns;
    float m_spacing;
    std::array<Range<double>, 3> m_space;
    Sides m_sides;
    qdvFieldInterleaving m_slice;
    Block m_block; ///< a member, so that it needn't be cleared for each short movement
};
} // namespace Verifier::SI
