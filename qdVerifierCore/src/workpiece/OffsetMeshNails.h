#pragma once

#include "meshes/FractedDeclaration.h"
#include "qdVerifierCore/src/nails/qdvNail.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <vector>

namespace Verifier
{
/// What triangles that are each grown by an offset of their own enclose along the nails of a board. Where the surface
/// comes from one of them, it has its tag as extra value. Throws `qdAbortedOperationException`.
std::vector<qdvNail> FindOffsetMaterial(const cadcam::qdTFractedMesh<float>& mesh, const qdvListSurface& board,
    qdKinetraVerifierProgressHandler* progressHandler);
} // namespace Verifier
