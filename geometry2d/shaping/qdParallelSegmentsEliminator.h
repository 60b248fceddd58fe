#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

/// Removes the vertices at which nothing turns.
namespace cadcam::qdParallelSegmentsEliminator
{
/// Leaves as few of the points as keep all others within the tolerance of the new segments. A closed polyline may come
/// to start at another of its points.
template <class T>
void Eliminate(qd2dPolyLine<T>& polyLine, std::type_identity_t<T> tolerance);

/// The same for runs of lines. Before that arcs on one circle are merged, and those that bulge by no more than the
/// tolerance become lines. Nested contours are opened up. A gap between elements throws.
void Eliminate(qd2dContour<double>& contour, double tolerance);
} // namespace cadcam::qdParallelSegmentsEliminator
