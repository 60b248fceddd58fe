#pragma once

#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorBase.h"
#include "qdVerifierCore/src/simulation/qdvNailSetParameters.h"
#include "qdVerifierCore/src/workpiece/qdvVertexData.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
class qdvListSurface;
class qdvNail;

/// Cuts a board of the extended model, whose nails can lose something in their middle, or adds material to it.
class qdvSolidIntersectorTwoSides final : public qdvSolidIntersectorBase
{
public:
    qdvSolidIntersectorTwoSides(
        qdvListSurface& board, const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid);

private:
    void BeginPass(const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) override;
    bool CutRow(
        std::int32_t row, double y, Hits hits, const SI::qdvSolidSweep& sweep, const SI::qdvSolidSweep* next) override;

    bool CutNail(const qdvNail& nail, std::int32_t row, double y, const SI::qdvSolidSweep::Hit& hit,
        const SI::qdvSolidSweep& sweep);
    bool Add(
        std::int32_t column, std::int32_t row, float low, float high, qdvVertexData& lowData, qdvVertexData& highData);

    qdvListSurface& m_board;
    geom::TAlignedBox3<float> m_clipBox; ///< of added material, in the board's frame
    qdvNailSetParameters m_parameters;
    qdvVertexData m_stampedData;
    bool m_cuts = true;
    bool m_adds = false;
};
} // namespace Verifier
