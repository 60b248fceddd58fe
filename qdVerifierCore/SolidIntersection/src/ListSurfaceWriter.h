#pragma once

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/RemovedVolumes.h"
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
    ListSurfaceWriter(
        qdvListSurface& board, const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);

    /// Whether the pass adds material, so that it doesn't matter what the nails have.
    bool IsFilling() const { return m_adds && !m_cuts; }

    /// Whether something may happen to a nail between two heights.
    bool CanChange(const qdvNail& nail, float low, float high) const
    {
        return IsFilling() || IsMet(nail, low + m_play, high - m_play);
    }

    /// Returns whether anything changes. `getNormal` gives the unit normal of the surface that a cut leaves at the
    /// lower end, or at the upper one when it gets true.
    template <class GetNormal>
    bool Change(std::int32_t column, std::int32_t row, float low, float high, const GetNormal& getNormal)
    {
        return Change({{column, column}, {row, row, 1}}, low, high, getNormal);
    }

    /// The same for several nails, which get the same normals.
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
    /// What the pass leaves at one end of what it takes.
    struct Surface
    {
        bool isUpper;
        qdvVertexData data = {}; ///< its normal changes from nail to nail
        bool isKnown = false;    ///< for the nails at hand
        bool isSound = false;

        /// Whether it looks out of the material.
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
    const qdvIntersectorCache* m_waiting;
    geom::TAlignedBox3<float> m_workspace; ///< in the board's frame
    qdvNailRect m_growing;                 ///< the outermost nails bound the stock, so nothing may grow on them
    RemovedVolume m_removed;
    qdvNailSetParameters m_parameters;
    Surface m_lower{false};
    Surface m_upper{true};
    float m_play;     ///< how far a part that is checked may reach into the material: rounding must not be a collision
    float m_thinnest; ///< of the stretches of material that count
    bool m_completes; ///< only nails that already have the stamp change
    bool m_cuts;
    bool m_adds;
    bool m_isPlain; ///< all that the pass reaches is cut
};
} // namespace Verifier::SI
