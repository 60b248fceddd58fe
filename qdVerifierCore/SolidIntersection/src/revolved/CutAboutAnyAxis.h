#pragma once

#include "geometry2d/regions/qd2dRegion.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <span>

namespace Verifier::SI
{
/// Like `CutRevolvedRegion`, but for a turning axis in any position and direction. The region consists of trapezoids,
/// sorted by x: x runs along the axis, and y >= 0 is the distance from it. The context's material surrounds all that
/// the region passes.
///
/// Each trapezoid, turned about the axis, is a truncated cone with a smaller one cut out of it. A nail's interval in
/// the large cone, without its interval in the small one, is what the nail loses.
bool CutAboutAnyAxis(std::span<const cadcam::qd2dTrapezoid> region, const qdvSpindleAxis& axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);
} // namespace Verifier::SI
