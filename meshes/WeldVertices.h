#pragma once

#include "meshes/qdTMesh.h"

namespace cadcam
{
/// Joins points that have the same nearest place on a grid of the given step, or with a step of 0 the same place. Each
/// keeps the coordinates of the first one that a triangle uses; unused points go, triangles stay. Throws
/// `misc::qdIdxRangeException` for a triangle with a point that the mesh doesn't have.
void WeldVertices(qdTMesh<float>& mesh, float step);
} // namespace cadcam
