#pragma once

#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

namespace Verifier
{
/// Takes chunks out of the surface of their stock; the rest stays as it is. Each piece of the surface belongs to one
/// chunk, or to `qdvVertexData::kNone` where only finer parts know it. Where these show several as one, they are
/// divided: then it returns false, and wants to see the surface again as they show it now. It does so too when the
/// surface must reach farther to tell what stays.
bool RemoveFromSurface(Dual::Surface& surface, const qdvWorkpiece& stock, const std::set<std::int32_t>& ids,
    ChunkSelection selection, SurfaceWish& shown, cadcam::TriangleTree& undivided);
} // namespace Verifier
