#pragma once

#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

namespace Verifier::SI
{
/// Cuts the nails of a board during one pass, fills them, or only reports what would be removed.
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
        const qdvNail& nail = m_board.GetNail(column, row);
        Vector lowNormal{0, 0, 1};
        Vector highNormal{0, 0, -1};
        // Where the solid ends in the air, nobody will see its surface.
        if (m_adds || nail.front().height < low)
            lowNormal = getNormal(false);
        if (m_adds || nail.back().height > high)
            highNormal = getNormal(true);
        return Change(column, row, low, high, lowNormal, highNormal);
    }

private:
    static bool IsMet(const qdvNail& nail, float low, float high)
    {
        for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
            if (nail[i + 1].height > low)
                return nail[i].height < high;
        return false;
    }
    bool Change(std::int32_t column, std::int32_t row, float low, float high, const Vector& lowNormal,
        const Vector& highNormal);
    bool Add(
        std::int32_t column, std::int32_t row, float low, float high, qdvVertexData& lowData, qdvVertexData& highData);

    qdvListSurface& m_board;
    geom::TAlignedBox3<float> m_workspace; ///< in the board's frame
    qdvNailSetParameters m_parameters;
    qdvVertexData m_stampedData;
    float m_play; ///< how far a part that is only checked may reach into the material: rounding must not be a collision
    bool m_cuts;
    bool m_adds;
};
} // namespace Verifier::SI
