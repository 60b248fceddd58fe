#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorOneSide.h"

#include <utility>

namespace Verifier
{
qdvSolidIntersectorOneSide::qdvSolidIntersectorOneSide(
    qdvHeightField2d& field, const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid)
    : qdvSolidIntersectorBase(options, std::move(solid), field.GetAxisX(), field.GetAxisY(), Sides::Lower),
      m_field(field)
{
}

void qdvSolidIntersectorOneSide::BeginPass(
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    m_writer.emplace(m_field, stamp, &context);
}

bool qdvSolidIntersectorOneSide::CutRow(
    std::int32_t row, double y, Hits hits, const SI::qdvSolidSweep& sweep, const SI::qdvSolidSweep* next)
{
    if (m_writer->NeedsUpperSide())
    {
        for (SI::qdvSolidSweep::Hit& hit : hits)
            if (sweep.Measure(hit, GetColumn(hit.column), y, next))
                m_writer->Fill(
                    hit.column, row, hit.low, hit.high, [&] { return -GetSurfaceNormal(sweep, hit, y, true); });
        return m_writer->HasChanged();
    }

    const float* const heights = m_writer->GetRow(row);
    for (SI::qdvSolidSweep::Hit& hit : hits)
    {
        if (!(heights[hit.column] > hit.low) || !sweep.Measure(hit, GetColumn(hit.column), y, next) ||
            !(heights[hit.column] > hit.low))
            continue;
        m_writer->Lower(hit.column, row, hit.low, GetSurfaceNormal(sweep, hit, y, false));
    }
    return m_writer->HasChanged();
}
} // namespace Verifier
