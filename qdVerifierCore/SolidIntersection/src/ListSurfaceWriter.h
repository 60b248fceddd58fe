#pragma once

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <utility>

namespace Verifier::SI
{
/// Changes the nails of a board during one pass. Cutting removes material and adding fills it in; both or neither only
/// report what would be removed.
class ListSurfaceWriter
{
public:
    using Vector = cadcam::qdTPoint3d<float>;

    /// Added material stays within the workspace.
    ListSurfaceWriter(qdvListSurface& board, const cadcam::qd3dBoundingBox<float>& workspace,
        const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);

    /// Whether the pass adds material, so that it doesn't matter what the nails have.
    bool IsFilling() const { return m_adds && !m_cuts; }

    /// Whether something may happen to a nail between two heights.
    bool CanChange(const qdvNail& nail, float low, float high) const
    {
        return IsFilling() || IsMet(nail, low + m_play, high - m_play);
    }
    bool CanChangeAbove(const qdvNail& nail, float height) const
    {
        return IsFilling() || (!nail.empty() && nail.back().height > height + m_play);
    }

    /// Returns whether anything changes. `getNormal` gives the unit normal of the surface that a cut leaves at the
    /// lower end, or at the upper one when it gets true.
    template <class GetNormal>
    bool Change(std::int32_t column, std::int32_t row, float low, float high, const GetNormal& getNormal)
    {
        return Change({column, column}, {row, row, 1}, low, high, getNormal);
    }

    /// The same for all nails where the columns meet the rows, which get the same normals.
    template <class GetNormal>
    bool Change(
        const Range<std::int32_t>& columns, const RowsOfSlice& rows, float low, float high, const GetNormal& getNormal)
    {
        if (IsFilling())
            return Fill(columns, rows, low, high, getNormal);
        bool changed = false;
        bool isLowNormalKnown = false;
        bool isHighNormalKnown = false;
        const std::ptrdiff_t toNextRow = std::ptrdiff_t{rows.step} * m_board.GetFirstAxis().count;
        auto [bottoms, tops] = m_board.GetRowExtents(rows.first);
        for (std::int32_t row = rows.first; row <= rows.last; row += rows.step, bottoms += toNextRow, tops += toNextRow)
            for (std::int32_t column = columns.first; column <= columns.last; ++column)
            {
                if (!(low < tops[column] && high > bottoms[column]))
                    continue;
                const qdvNail& nail = m_board.GetNail(column, row);
                const NailOps::Removal removal = NailOps::FindRemoval(nail, low, high, m_parameters.tolerance);
                if (removal.IsNothing() || (m_play > 0 && !CanChange(nail, low, high)))
                    continue;
                if (removal.LeavesLowerSurface() && !std::exchange(isLowNormalKnown, true))
                    m_lowData.normal = getNormal(false);
                if (removal.LeavesUpperSurface() && !std::exchange(isHighNormalKnown, true))
                    m_highData.normal = getNormal(true);
                changed |= m_adds || !m_cuts
                               ? m_board.ReportSubtract(column, row, low, high, m_lowData, m_highData, m_parameters)
                               : m_board.Remove(column, row, removal, m_lowData, m_highData, m_parameters);
            }
        return changed;
    }

private:
    template <class GetNormal>
    bool Fill(
        const Range<std::int32_t>& columns, const RowsOfSlice& rows, float low, float high, const GetNormal& getNormal)
    {
        bool changed = false;
        for (std::int32_t row = rows.first; row <= rows.last; row += rows.step)
            for (std::int32_t column = columns.first; column <= columns.last; ++column)
            {
                m_lowData.normal = getNormal(false);
                m_highData.normal = getNormal(true);
                changed |= Add(column, row, low, high);
            }
        return changed;
    }

    static bool IsMet(const qdvNail& nail, float low, float high)
    {
        for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
            if (nail[i + 1].height > low)
                return nail[i].height < high;
        return false;
    }
    bool Add(std::int32_t column, std::int32_t row, float low, float high);

    qdvListSurface& m_board;
    geom::TAlignedBox3<float> m_workspace; ///< in the board's frame
    qdvNailSetParameters m_parameters;
    qdvVertexData m_lowData; ///< of the surfaces that the pass leaves; their normals change from nail to nail
    qdvVertexData m_highData;
    float m_play; ///< how far a part that is only checked may reach into the material: rounding must not be a collision
    bool m_cuts;
    bool m_adds;
};
} // namespace Verifier::SI
