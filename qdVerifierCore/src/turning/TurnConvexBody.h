#pragma once

#include "geometry2d/regions/qd2dRegion.h"
#include "qdVerifierCore/src/turning/qdvTurnedSpace.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>
#include <span>
#include <utility>

namespace Verifier
{
/// Lines between two corners each, among which are all edges of a convex body.
using qdvBodyEdges = std::span<const std::pair<std::uint32_t, std::uint32_t>>;

/// What a convex body passes when it is turned about the axis along which its corners have their x: an outline beside
/// the axis, ahead along the lower side and back along the upper one. It ends at the limits, and beyond their radius it
/// is rough; elsewhere curves stay within the tolerance.
cadcam::qd2dPolygon TurnConvexBody(std::span<const cadcam::qdTPoint3d<double>> corners, qdvBodyEdges edges,
    const qdvTurnedSpace& limits, double tolerance);
} // namespace Verifier
