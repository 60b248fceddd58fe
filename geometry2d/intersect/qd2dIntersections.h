#pragma once

#include "geometry2d/intersect/qd2dIntersectionResult.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPolyLine.h"

#include <vector>

/// Where lines, arcs and contours of them meet. Touching counts. What appends leaves the earlier entries alone and
/// returns whether it added any.
namespace cadcam
{
/// Neither sorted nor free of duplicates: lines that overlap give one result for each end that lies on both.
template <class T>
std::vector<qd2dIntersectionResult<T>> IntersectGeometries(const qd2dGeometry<T>& first, const qd2dGeometry<T>& second);

template <class T>
bool DoGeometriesIntersect(const qd2dGeometry<T>& first, const qd2dGeometry<T>& second);

template <class T>
bool AppendGeometriesIntersections(
    const qd2dGeometry<T>& first, const qd2dGeometry<T>& second, std::vector<qd2dIntersectionResult<T>>& results);

/// Only where on the first curve.
bool AppendIntersectionParameters(
    const qd2dGeometry<double>& first, const qd2dGeometry<double>& second, std::vector<double>& parameters);
bool AppendLineArcIntersectionParameters(
    const qd2dLine<double>& line, const qd2dArc<double>& arc, std::vector<double>& parameters);
bool AppendPolylineIntersectionParameters(
    const qd2dGeometry<double>& geometry, const qd2dPolyLine<double>& polyLine, std::vector<double>& parameters);

bool AppendLineIntersections(const qd2dLine<float>& line, const qd2dGeometry<float>& geometry,
    std::vector<qd2dIntersectionResult<float>>& results);

bool AppendContoursIntersections(const qd2dContour<double>& first, const qd2dContour<double>& second,
    std::vector<qd2dIntersectionResult<double>>& results);
} // namespace cadcam
