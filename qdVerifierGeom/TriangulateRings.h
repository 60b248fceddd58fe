#pragma once

#include "qdverifiermath/qdTPoint2d.h"

#include <array>
#include <vector>

namespace Verifier::geom
{
using Ring = std::vector<cadcam::qdTPoint2d<double>>; ///< closed by the way from its last point to its first
using FlatTriangle = std::array<cadcam::qdTPoint2d<double>, 3>;

/// Covers what the rings surround with triangles between their points. Outlines and triangles run counter-clockwise,
/// holes clockwise. Rings may touch themselves and each other, also along an edge, and may run to a point and back.
/// Throws `qdWMException::CannotTriangulate` when they cross or overlap, and for a coordinate that isn't finite.
std::vector<FlatTriangle> TriangulateRings(const std::vector<Ring>& rings);
} // namespace Verifier::geom
