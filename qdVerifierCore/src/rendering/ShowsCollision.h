#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/Declarations.h"

namespace Verifier
{
/// Whether the surface there is a trace of a collision, for pictures, attributes and picks alike. The move is the one
/// that made it, if any.
bool ShowsCollision(
    const qdvVertexData& data, const qdvToolMove* move, const VerifierUtil::qdvCollisionColorMode& mode);
} // namespace Verifier
