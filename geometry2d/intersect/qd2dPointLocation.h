#pragma once

#include "geometry2d/qd2dPolyLine.h"

#include <cstdint>

namespace cadcam
{
enum class qd2dLocation : std::int32_t
{
    Outside,
    Inside,
    OnBoundary ///< within the tolerance
};

/// An open polyline throws. For lines and arcs there is `qd2dPointLocator`.
template <class T>
qd2dLocation GetPointLocation(
    const qdTPoint2d<T>& point, const qd2dPolyLine<T>& polygon, std::type_identity_t<T> tolerance);

template <class T>
qd2dLocation GetPointLocation(
    const qdTPoint2d<T>& point, const qd2dBoundingBox<T>& box, std::type_identity_t<T> tolerance);

/// Both closed.
bool IsPolygonInsidePolygon(const qd2dPolyLine<double>& outer, const qd2dPolyLine<double>& inner);
} // namespace cadcam
