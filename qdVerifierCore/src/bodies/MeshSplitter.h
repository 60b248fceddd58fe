#pragma once

#include "meshes/qdTMesh.h"
#include "qdVerifierGeom/TAlignedBox3.h"

/// Cuts meshes with planes across an axis.
namespace Verifier::MeshSplitter
{
/// Keeps what lies in a box. The cuts stay open, but triangles in its sides belong to it. Points that coincide become
/// one.
void ClipMesh(cadcam::qdTMesh<float>& mesh, const geom::TAlignedBox3<float>& box);
} // namespace Verifier::MeshSplitter
