#pragma once

#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

namespace Verifier
{
/// Takes chunks out of the surface of their stock; the rest stays as it is. Each piece of the surface belongs to one
/// chunk, or to `qdvVertexData::kNone` where only finer parts know it. Where these show several as one, a wall divides
/// them. Returns false if the surface must reach farther to tell what stays, and sets how far.
bool RemoveFromSurface(Dual::Surface& surface, const qdvWorkpiece& stock, const std::set<std::int32_t>& ids,
    ChunkSelection selection, geom::TAlignedBox3<float>& space);
} // namespace Verifier
