#include "qdVerifierCore/SolidIntersection/src/HeightFieldWriter.h"

#include "qdVerifierCore/SolidIntersection/src/EarlierCuts.h"

namespace Verifier::SI
{
HeightFieldWriter::HeightFieldWriter(
    qdvHeightField2d& field, const qdvMoveConstantVertexData& stamp, const IntersectorCallContext* context)
    : m_field(field), m_stamp(stamp), m_removed(stamp), m_cuts(!context || (context->cuts && !context->adds))
{
    if (context && (context->reportsNails || !context->cuts) && !context->caller.IsEmpty())
        m_caller = &context->caller;
    if (context)
        m_earlierCuts = context->earlierCuts;
    if (context && context->checks)
        m_play = stamp.keepDistance;
    if (context && !context->cuts)
    {
        m_adds = context->adds;
        m_ceiling = context->options.m_clipBox.GetMaximum().z - field.GetBase();
    }
}

void HeightFieldWriter::Report(std::int32_t column, std::int32_t row, float height) const
{
    const std::size_t index = m_field.GetIndex(column, row);
    const qdvVertexData data = m_field.GetVertexData(index);
    const qdvNailChange change{height, m_field.GetHeight(index), &data, &data,
        m_cuts ? qdvNailChangeKind::NailLowered : qdvNailChangeKind::WouldLoseLowerPart};
    m_caller->NailChanged(column, row, change, change);
}

bool HeightFieldWriter::IsCutEarlier(std::int32_t column, std::int32_t row, float height) const
{
    const auto getPlace = [&](double z) -> EarlierCuts::Vector {
        return {m_field.GetAxisX().GetCoordinate(column), m_field.GetAxisY().GetCoordinate(row), z + m_field.GetBase()};
    };
    const EarlierCuts::Vector from = getPlace(height);
    const EarlierCuts::Vector top = getPlace(m_field.GetHeight(m_field.GetIndex(column, row)));
    const EarlierCuts::Vector left = m_earlierCuts->FindFirstCutBefore(getPlace(0), top); // nothing is left above
    return left.z <= from.z || m_earlierCuts->Contain(from, left);
}
} // namespace Verifier::SI
