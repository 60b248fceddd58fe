#pragma once

#include "meshes/qdTMesh.h"
#include "qdVerifierGeom/TAlignedBox3.h"

/// Cuts meshes with planes across an axis.
namespace Verifier::MeshSplitter
{
/// Removes all parts of the mesh outside of a box. The cuts stay open. Triangles that lie in the sides of the box are
/// kept. Coinciding points are merged.
void ClipMesh(cadcam::qdTMesh<float>& mesh, const geom::TAlignedBox3<float>& box);

/// Cuts a closed mesh at a height into two closed ones.
void SplitMeshAtZ(
    const cadcam::qdTMesh<double>& mesh, float height, cadcam::qdTMesh<double>& lower, cadcam::qdTMesh<double>& upper);
} // namespace Verifier::MeshSplitter
