#pragma once

#include "geometry2d/qd2dPolyLine.h"
#include "qdVerifierGeom/qd2dBoundingBox.h"

#include <cstdint>

namespace cadcam
{
/// What two boxes share. An empty box meets nothing.
enum BoxesIntersectionType : std::int32_t
{
    BoxesDisjoint,
    BoxesTouchAtPoint,
    BoxesTouchAlongEdge,
    BoxesOverlap
};

template <class T>
BoxesIntersectionType GetBoxesIntersectionType(const qd2dBoundingBox<T>& first, const qd2dBoundingBox<T>& second);

/// Boxes that come as close as the tolerance count as overlapping.
template <class T>
bool AreBoxesOverlapping(
    const qd2dBoundingBox<T>& first, const qd2dBoundingBox<T>& second, std::type_identity_t<T> tolerance);

bool ArePolyLinesOverlapping(const qd2dPolyLine<double>& first, const qd2dPolyLine<double>& second);
} // namespace cadcam
