#pragma once

#include "geometry2d/intersect/qdBoundingBoxesTree.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

#include <cstdint>
#include <vector>

namespace cadcam
{
enum class qd2dLocation : std::int32_t
{
    Outside,
    Inside,
    OnBoundary ///< within the tolerance
};

/// An open polyline throws.
template <class T>
qd2dLocation GetPointLocation(
    const qdTPoint2d<T>& point, const qd2dPolyLine<T>& polygon, std::type_identity_t<T> tolerance);

/// The elements bound an area together. Arcs must have been split at their extreme points, else this throws; the form
/// with a tree doesn't check it.
qd2dLocation GetPointLocation(
    const qdTPoint2d<double>& point, const std::vector<qd2dContour<double>::Element>& boundary, double tolerance);
qd2dLocation GetPointLocation(
    const qdTPoint2d<double>& point, const qdBoundingBoxesTree<qd2dGeometry<double>>& boundary, double tolerance);

/// Both closed.
bool IsPolygonInsidePolygon(const qd2dPolyLine<double>& outer, const qd2dPolyLine<double>& inner);
} // namespace cadcam
