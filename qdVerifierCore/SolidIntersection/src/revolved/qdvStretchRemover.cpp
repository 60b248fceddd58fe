/*
 * Subtracts height ranges from single nails of a board, or only reports what would go when the
 * context doesn't ask for cuts. The constructor writes the stamp into a template once, and each
 * removal copies it and fills in its own two normals. The board is held by reference, so it must
 * outlive the remover.
 */
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvStretchRemover.h"

#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/src/simulation/qdvMoveConstantVertexData.h"
#include "qdVerifierCore/src/workpiece/qdvListSurface.h"

namespace Verifier::SI
{
namespace
{
// A cosine of 0.999 is an angle of about 2.6 degrees.
constexpr float kSameNormal = 0.999f; ///< the cosine of the angle up to which normals count as the same
} // namespace

qdvStretchRemover::qdvStretchRemover(
    qdvListSurface& board, const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
    : m_board(board),
      m_cuts(context.cuts),
      m_parameters{board.GetNailTolerance(), board.GetNailTolerance(), kSameNormal, context.caller, context.renderProxy}
{
    stamp.ApplyTo(m_stampedData);
}

bool qdvStretchRemover::Remove(
    std::int32_t i, std::int32_t j, float low, float high, const Normal& lowNormal, const Normal& highNormal)
{
    qdvVertexData lowData = m_stampedData;
    qdvVertexData highData = m_stampedData;
    lowData.normal = lowNormal;
    highData.normal = highNormal;
    return m_cuts ? m_board.Subtract(i, j, low, high, lowData, highData, m_parameters)
                  : m_board.ReportSubtract(i, j, low, high, lowData, highData, m_parameters);
}
} // namespace Verifier::SI
