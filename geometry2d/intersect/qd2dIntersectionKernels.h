/*
 * Finds the points that two lines, a line and an arc, or two arcs share; the first parameter of
 * each result belongs to the first argument.
 */
#pragma once

#include "geometry2d/intersect/qd2dIntersectionResult.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"

#include <vector>

namespace cadcam
{
template <class T>
std::vector<qd2dIntersectionResult<T>> IntersectLineLine(const qd2dLine<T>& first, const qd2dLine<T>& second);
template <class T>
std::vector<qd2dIntersectionResult<T>> IntersectLineArc(const qd2dLine<T>& line, const qd2dArc<T>& arc);
template <class T>
std::vector<qd2dIntersectionResult<T>> IntersectArcArc(const qd2dArc<T>& first, const qd2dArc<T>& second);
} // namespace cadcam
