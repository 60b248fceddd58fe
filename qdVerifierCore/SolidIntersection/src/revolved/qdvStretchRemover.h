#pragma once

#include "qdVerifierCore/src/simulation/qdvNailSetParameters.h"
#include "qdVerifierCore/src/workpiece/qdvVertexData.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>

namespace Verifier
{
class qdvListSurface;
struct IntersectorCallContext;
struct qdvMoveConstantVertexData;
} // namespace Verifier

namespace Verifier::SI
{
/// Takes stretches off the nails of a board, all with the same stamp, or reports what would go.
class qdvStretchRemover
{
public:
    using Normal = cadcam::qdTPoint3d<float>;

    qdvStretchRemover(
        qdvListSurface& board, const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);

    /// The normals are those of the surface that stays, in the board's frame.
    bool Remove(
        std::int32_t i, std::int32_t j, float low, float high, const Normal& lowNormal, const Normal& highNormal);

private:
    qdvListSurface& m_board;
    bool m_cuts;
    qdvNailSetParameters m_parameters;
    qdvVertexData m_stampedData;
};
} // namespace Verifier::SI
