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

/// Adds to the stock what a mesh encloses, as far as the workspace reaches, or takes it away. Returns whether anything
/// changed. In a height field what was above the mesh goes with it, and what was below it is filled.
bool CombineWithMesh(qdvWorkpiece& stock, const cadcam::qdTMesh<float>& mesh, MeshBoolean how);

/// The same with what grown triangles enclose.
bool CombineWithMesh(qdvExtFieldWorkpiece& stock, const cadcam::qdTFractedMesh<float>& mesh, MeshBoolean how);
} // namespace Verifier
