#pragma once

#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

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

    using GetNormal = qdvListSurface::GetNormal;

    // Return whether anything changes.
    bool Change(std::int32_t column, std::int32_t row, float low, float high, GetNormal getNormal)
    {
        return Change({{column, column}, {row, row, 1}}, low, high, getNormal);
    }
    bool Change(const NailBlock& nails, float low, float high, GetNormal getNormal)
    {
        return m_cuts && !m_adds ? m_board.Subtract(nails, low, high, getNormal, m_lowData, m_highData, m_parameters)
                                 : FillOrReport(nails, low, high, getNormal);
    }

private:
    static bool IsMet(const qdvNail& nail, float low, float high)
    {
        for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
            if (nail[i + 1].height > low)
                return nail[i].height < high;
        return false;
    }
    bool FillOrReport(const NailBlock& nails, float low, float high, GetNormal getNormal);
    bool Report(std::int32_t column, std::int32_t row, float low, float high, GetNormal getNormal);
    bool Add(std::int32_t column, std::int32_t row, float low, float high, GetNormal getNormal);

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
