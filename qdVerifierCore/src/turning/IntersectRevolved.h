#pragma once

#include "geometry2d/Declarations.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier::SI
{
class qdvRevolvedRegion;
}

namespace Verifier
{
/// Intersects the stock with the solid that a profile forms when it is revolved about X, Y or Z. Returns whether the
/// stock has changed. Throws for height fields, and if the profile makes no sense.
bool IntersectRevolved(qdvWorkpiece& workpiece, const cadcam::qd2dContour<float>& profile,
    VerifierUtil::TurningRotaryAxis axis, const qdvMoveConstantVertexData& stamp);
bool IntersectRevolved(qdvExtFieldWorkpiece& stock, const SI::qdvRevolvedRegion& region,
    VerifierUtil::TurningRotaryAxis axis, const qdvMoveConstantVertexData& stamp);
} // namespace Verifier
