#pragma once

#include "meshes/qdTMesh.h"

/// Cuts meshes with planes across an axis.
namespace Verifier::MeshSplitter
{
enum class Side
{
    Below,
    Above
};

/// Keeps one side of the plane on which the axis (0 for x, 1 for y, 2 for z) has the value. The cut stays open, but
/// triangles in the plane belong to either side. Points that coincide become one.
void ClipMesh(cadcam::qdTMesh<float>& mesh, int axis, float value, Side keptSide);

/// Cuts a closed mesh at a height into two closed ones.
void SplitMeshAtZ(
    const cadcam::qdTMesh<double>& mesh, float height, cadcam::qdTMesh<double>& lower, cadcam::qdTMesh<double>& upper);
} // namespace Verifier::MeshSplitter
