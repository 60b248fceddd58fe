/*
 * Decides whether a pass may lower a nail of a height field, and records what it loses. `Lower` in
 * the header compares heights first and calls `Follow` only if the constructor found a reason to
 * look closer, such as a callback, a volume to sum up or a check against earlier cuts. `Follow`
 * asks `IsCutEarlier` before it counts and reports, and it reads the old height, so the new one
 * must be written afterwards.
 */
#include "qdVerifierCore/SolidIntersection/src/HeightFieldWriter.h"

#include "qdVerifierCore/SolidIntersection/src/EarlierCuts.h"
#include "qdVerifierCore/SolidIntersection/src/Leftovers.h"
#include "qdVerifierCore/src/nails/qdvIntersectorCache.h"

namespace Verifier::SI
{
// With both `cuts` and `adds`, or with neither, `m_cuts` and `m_adds` are both false, and `Lower`
// then reports without changing a height.
HeightFieldWriter::HeightFieldWriter(
    qdvHeightField2d& board, const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
    : m_field(board),
      m_stamp(stamp, board.GetNailTolerance()),
      m_removed(stamp),
      m_caller((context.reportsNails || !context.cuts) && !context.caller.IsEmpty() ? &context.caller : nullptr),
      m_earlierCuts(context.earlierCuts),
      m_leftovers(context.leftovers),
      m_waiting(context.cuts ? nullptr : context.waiting),
      m_growing(context.adds ? board.FindNails(context.workspace) : qdvNailRect()),
      m_ceiling(context.workspace.max.z - m_field.GetBase()),
      m_play(context.checks ? board.GetNailTolerance() : 0),
      m_adds(context.adds && !context.cuts),
      m_cuts(context.cuts && !context.adds),
      m_isFollowed(
          m_caller || m_earlierCuts || m_leftovers || m_waiting || stamp.completes || (m_cuts && m_removed.GetNails()))
{
}

bool HeightFieldWriter::Follow(std::int32_t column, std::int32_t row, float height)
{
    const std::size_t index = m_field.GetIndex(column, row);
    // An empty nail has nothing to count or report, but may still be lowered if the stamp allows
    // it.
    if (!m_field.CanChange(index, m_stamp) || !m_field.IsFilled(index))
        return m_field.CanChange(index, m_stamp);
    const float top = m_field.GetHeight(index);
    const float bottom = std::max(height, 0.0f);
    if ((m_earlierCuts || m_leftovers || m_waiting) && IsCutEarlier(column, row, bottom))
        return false;
    // Only material above the bottom counts: a nail of height 10 cut at -1, with widths of 0.5,
    // loses 0.5 · 0.5 · 10 = 2.5.
    if (const NailVolumes* volumes = m_cuts ? m_removed.GetNails() : nullptr)
        m_removed.Add(volumes->GetWidth(0, column) * volumes->GetWidth(1, row) * (static_cast<double>(top) - bottom));
    if (!m_caller)
        return true;
    const qdvVertexData data = m_field.GetVertexData(index);
    const qdvNailChange change{
        bottom, top, &data, &data, m_cuts ? qdvNailChangeKind::NailLowered : qdvNailChangeKind::WouldLoseLowerPart};
    m_caller->NailChanged(column, row, change, change);
    return true;
}

/// Whether other tool parts will have removed everything above `height` on this nail before the checked part arrives.
bool HeightFieldWriter::IsCutEarlier(std::int32_t column, std::int32_t row, float height) const
{
    float top = m_field.GetHeight(m_field.GetIndex(column, row));
    // A cut also takes what is above it: with a top of 10 and a waiting interval from 6 to 8, 6
    // remains.
    if (m_waiting)
        m_waiting->ForWaiting(column, row, [&](const Range<float>& taken) { top = std::min(top, taken.first); });
    if (!(top > height + m_play))
        return true;
    const auto getPlace = [&](double z) -> EarlierCuts::Vector {
        return {m_field.GetAxisX().GetCoordinate(column), m_field.GetAxisY().GetCoordinate(row), z + m_field.GetBase()};
    };
    if (m_earlierCuts && m_earlierCuts->ContainColumn(getPlace(height), getPlace(top), getPlace(0)))
        return true;
    // What has been at the lower end of the column should have removed all of it.
    const double end = std::min<double>(top, height + m_field.GetAxisX().spacing);
    // With a spacing of 0.5, a column from 2 to 10 is only tested from 2 to 2.5.
    return m_leftovers && m_leftovers->Contain(getPlace(height), getPlace(end));
}
} // namespace Verifier::SI
