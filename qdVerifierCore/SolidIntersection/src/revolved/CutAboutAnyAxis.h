#pragma once

#include "geometry2d/regions/qd2dRegion.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <span>

namespace Verifier::SI
{
/// As `CutRevolvedRegion`, for an axis that lies anywhere and in any direction. The region is given by its pieces,
/// as they follow each other: x along the axis, y the distance from it, which is nowhere below 0. The context's
/// material surrounds what it passes.
bool CutAboutAnyAxis(std::span<const cadcam::qd2dTrapezoid> region, const qdvSpindleAxis& axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);
} // namespace Verifier::SI
