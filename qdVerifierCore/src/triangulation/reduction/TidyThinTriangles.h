#pragma once

#include "qdVerifierCore/src/triangulation/reduction/SurfaceFans.h"
#include "qdVerifierCore/src/triangulation/reduction/TriangleFinder.h"

namespace Verifier::Dual
{
/// Removes triangles without an area from a surface, as far as it stays within the tolerance: a corner that lies on the
/// opposite side divides the triangle beyond that side (an edge flip). Those that must stay get a very small area.
void TidyThinTriangles(std::span<Vector> vertices, std::span<Triangle* const> triangles, SurfaceFans& fans,
    TriangleFinder& finder, float tolerance);
} // namespace Verifier::Dual
