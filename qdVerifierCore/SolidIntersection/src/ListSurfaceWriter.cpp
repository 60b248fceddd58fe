#include "qdVerifierCore/SolidIntersection/src/ListSurfaceWriter.h"

#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"
#include "qdVerifierGeom/ToAlignedBox.h"

#include <algorithm>

namespace Verifier::SI
{
namespace
{
constexpr float kSameNormal = 0.999f; ///< the cosine of the angle up to which normals count as the same
} // namespace

ListSurfaceWriter::ListSurfaceWriter(qdvListSurface& board, const cadcam::qd3dBoundingBox<float>& workspace,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
    : m_board(board),
      m_workspace(board.ToBoard(geom::ToAlignedBox(workspace))),
      m_parameters{
          board.GetNailTolerance(), board.GetNailTolerance(), kSameNormal, context.caller, context.renderProxy},
      m_play(context.cuts || context.adds ? 0 : board.GetNailTolerance()),
      m_cuts(context.cuts),
      m_adds(context.adds)
{
    stamp.ApplyTo(m_stampedData);
}

/// Cutting removes material and adding fills it in; both or neither only report what would be removed.
bool ListSurfaceWriter::Change(
    std::int32_t column, std::int32_t row, float low, float high, const Vector& lowNormal, const Vector& highNormal)
{
    qdvVertexData lowData = m_stampedData;
    qdvVertexData highData = m_stampedData;
    lowData.normal = lowNormal;
    highData.normal = highNormal;
    if (m_cuts && !m_adds)
        return m_board.Subtract(column, row, low, high, lowData, highData, m_parameters);
    if (IsFilling())
        return Add(column, row, low, high, lowData, highData);
    return m_board.ReportSubtract(column, row, low, high, lowData, highData, m_parameters);
}

/// The outermost nails bound the stock, so nothing may grow on them.
bool ListSurfaceWriter::Add(
    std::int32_t column, std::int32_t row, float low, float high, qdvVertexData& lowData, qdvVertexData& highData)
{
    const auto isInside = [](std::int32_t index, const qdvListSurface::Scaling& axis, float from, float to)
    {
        const float place = axis.GetCoordinate(index);
        return index > 0 && index < axis.count - 1 && place >= from && place <= to;
    };
    if (!isInside(column, m_board.GetFirstAxis(), m_workspace.min.x, m_workspace.max.x) ||
        !isInside(row, m_board.GetSecondAxis(), m_workspace.min.y, m_workspace.max.y))
        return false;
    const float bottom = std::max(low, m_workspace.min.z);
    const float top = std::min(high, m_workspace.max.z);
    if (bottom >= top)
        return false;
    lowData.normal = bottom > low ? Vector{0, 0, -1} : -lowData.normal;
    highData.normal = top < high ? Vector{0, 0, 1} : -highData.normal;
    return m_board.Add(column, row, bottom, top, lowData, highData, m_parameters);
}
} // namespace Verifier::SI
