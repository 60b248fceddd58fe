#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/Declarations.h"

namespace Verifier
{
/// Whether a point of the surface is shown as the trace of a collision, in pictures, attributes and picks alike. `move`
/// is the move that has left the point, or null.
bool ShowsCollision(
    const qdvVertexData& data, const qdvToolMove* move, const VerifierUtil::qdvCollisionColorMode& mode);
} // namespace Verifier
