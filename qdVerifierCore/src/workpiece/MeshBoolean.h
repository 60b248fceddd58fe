#pragma once

#include "meshes/Declarations.h"
#include "meshes/FractedDeclaration.h"
#include "qdVerifierCore/src/names/Declarations.h"

namespace Verifier
{
enum class MeshBoolean
{
    Unite,
    Subtract
};

/// Adds the body that a mesh encloses to the stock, within the workspace, or removes it. Returns whether any nail
/// changed. The stock also counts a change that only finer nails may show. As height fields have no overhangs, removing
/// also removes what is above the mesh, and adding also fills what is below.
bool CombineWithMesh(qdvWorkpiece& stock, const cadcam::qdTMesh<float>& mesh, MeshBoolean how);

/// The same for a mesh whose triangles are each thickened by an offset.
bool CombineWithMesh(qdvExtFieldWorkpiece& stock, const cadcam::qdTFractedMesh<float>& mesh, MeshBoolean how);
} // namespace Verifier
