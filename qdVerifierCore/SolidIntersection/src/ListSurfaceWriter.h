#pragma once

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/RemovedVolumes.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <utility>

namespace Verifier::SI
{
/// Changes the nails of a board while one solid makes one movement. With `cuts` in the context it removes material,
/// with `adds` it adds some; with both or neither it only reports what would be removed.
class ListSurfaceWriter
{
public:
    using Vector = cadcam::qdTPoint3d<float>;

    /// Added material stays within the workspace.
    ListSurfaceWriter(
        qdvListSurface& board, const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);

    /// Whether material is added, so that also empty nails matter.
    bool IsFilling() const { return m_adds && !m_cuts; }

    /// Whether a solid that covers the nail between two heights may change it.
    bool CanChange(const qdvNail& nail, float low, float high) const
    {
        return IsFilling() || IsMet(nail, low + m_play, high - m_play);
    }

    /// Removes (adds, reports) the material between two heights, and returns whether there was any. `getNormal` returns
    /// the unit normal that the surface gets at the lower end, or at the upper one when it is called with true.
    template <class GetNormal>
    bool Change(std::int32_t column, std::int32_t row, float low, float high, const GetNormal& getNormal)
    {
        return Change({{column, column}, {row, row, 1}}, low, high, getNormal);
    }

    /// The same for a block of nails that all get the same normals.
    template <class GetNormal>
    bool Change(const NailBlock& nails, float low, float high, const GetNormal& getNormal)
    {
        const auto cut = [&](std::int32_t column, std::int32_t row, const auto& align) __attribute__((always_inline))
        {
            return m_board.GetTop(column, row) > nails.above &&
                   m_board.Subtract<true>(column, row, low, high, m_lower.data, m_upper.data, m_parameters, align);
        };
        if (m_isPlain && nails.IsSingle())
            return cut(nails.columns.first, nails.rows.first,
                [&](bool isUpper) { return (isUpper ? m_upper : m_lower).Align(getNormal); });
        m_lower.isKnown = m_upper.isKnown = false;
        const auto align = [&](bool isUpper)
        {
            Surface& surface = isUpper ? m_upper : m_lower;
            if (!std::exchange(surface.isKnown, true))
                surface.isSound = surface.Align(getNormal);
            return surface.isSound;
        };
        if (m_isPlain)
            return m_board.Subtract(nails, low, high, m_lower.data, m_upper.data, m_parameters, align);
        if (!m_cuts || m_adds)
            return FillOrReport(nails, low, high, getNormal(false), getNormal(true));
        bool changed = false;
        for (std::int32_t row = nails.rows.first; row <= nails.rows.last; row += nails.rows.step)
            for (std::int32_t column = nails.columns.first; column <= nails.columns.last; ++column)
                if (const qdvNail& nail = m_board.GetNail(column, row); CanChange(nail, low, high) &&
                                                                        (!m_completes || HasStamp(nail)) &&
                                                                        !IsCutEarlier(column, row, low, high))
                    changed |= cut(column, row, align);
        return changed;
    }

private:
    /// The new surface point at one end of the removed interval.
    struct Surface
    {
        bool isUpper;
        qdvVertexData data = {}; ///< the move and the tool part stay the same, the normal changes from nail to nail
        bool isKnown = false;    ///< whether `Align` was called for the present nails
        bool isSound = false;

        /// Sets the normal. Returns false if it doesn't point out of the remaining material.
        template <class GetNormal>
        bool Align(const GetNormal& getNormal)
        {
            data.normal = getNormal(isUpper);
            return NailOps::AlignNormal(data, isUpper ? -1 : 1);
        }
    };

    bool HasStamp(const qdvNail& nail) const;
    bool IsCutEarlier(std::int32_t column, std::int32_t row, float low, float high) const;
    bool IsMet(const qdvNail& nail, float low, float high) const
    {
        for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
            if (nail[i + 1].height > low && !(nail[i + 1].height - nail[i].height < m_thinnest))
                return nail[i].height < high;
        return false;
    }
    bool FillOrReport(const NailBlock& nails, float low, float high, const Vector& lowNormal, const Vector& highNormal);
    bool Add(std::int32_t column, std::int32_t row, float low, float high);

    qdvListSurface& m_board;
    const EarlierCuts* m_earlierCuts;
    const Leftovers* m_leftovers;
    const qdvIntersectorCache* m_waiting;
    geom::TAlignedBox3<float> m_workspace; ///< in the board's frame
    qdvNailRect m_growing;                 ///< the outermost nails bound the stock, so nothing may grow on them
    RemovedVolume m_removed;
    qdvNailSetParameters m_parameters;
    Surface m_lower{false};
    Surface m_upper{true};
    float m_play;     ///< how far a part that is checked may reach into the material: rounding must not be a collision
    float m_thinnest; ///< thinner intervals of material don't count
    bool m_completes; ///< only nails that this move has already cut change
    bool m_cuts;
    bool m_adds;
    bool m_isPlain; ///< nothing has to be asked before a nail is cut
};
} // namespace Verifier::SI
