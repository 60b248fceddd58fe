#pragma once

#include "geometry2d/qd2dPolyLine.h"

#include <array>
#include <vector>

namespace WMAdapter
{
template <class T>
struct Triangle2d
{
    std::array<cadcam::qdTPoint2d<T>, 3> corners; ///< counter-clockwise, each a point of the polylines
};

/// Covers what lies inside the first polyline and outside the others. All are closed and may run either way. They may
/// touch; when they cross, or a hole lies outside, it throws `qdWMException::CannotTriangulate`. When one of them has
/// no area, be it only a hole, the result is empty.
template <class T>
std::vector<Triangle2d<T>> TriangulateContours(const std::vector<cadcam::qd2dPolyLine<T>>& polyLines);
} // namespace WMAdapter
