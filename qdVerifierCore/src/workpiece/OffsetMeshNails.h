#pragma once

#include "meshes/FractedDeclaration.h"
#include "qdVerifierCore/src/nails/qdvNail.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <vector>

namespace Verifier
{
/// The material that a mesh encloses along the nails of a board, if each triangle is thickened by its own offset.
/// Surface points store the tag of their triangle as extra value. Throws `qdAbortedOperationException`.
std::vector<qdvNail> FindOffsetMaterial(const cadcam::qdTFractedMesh<float>& mesh, const qdvListSurface& board,
    qdKinetraVerifierProgressHandler* progressHandler);
} // namespace Verifier
