#pragma once

#include "meshes/Declarations.h"

#include <cstddef>

namespace Verifier
{
/// Joins patches of a mesh whose borders are closer than `width`, or than a small share of the mesh's size. Afterwards
/// they share the points and sides of their seam. Other meshes that share the same lists of points and triangles aren't
/// changed. Returns how many sides of triangles still have no neighbour.
std::size_t SewSeams(cadcam::qdTMesh<float>& mesh, float width);

/// The same, but no wider ones.
std::size_t SewNarrowSeams(cadcam::qdTMesh<float>& mesh, float width);
} // namespace Verifier
