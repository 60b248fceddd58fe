#pragma once

#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
/// Takes chunks out of the surface of their stock; the rest stays as it is. Each piece of the surface belongs to one
/// chunk. Only where finer parts show several as one they are cut apart, the same way for all. Returns false when the
/// surface must reach farther than the space to tell what stays.
bool RemoveFromSurface(Dual::Surface& surface, const qdvWorkpiece& stock, const std::set<std::int32_t>& ids,
    ChunkSelection selection, const geom::TAlignedBox3<float>& space);
} // namespace Verifier
