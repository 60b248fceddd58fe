#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <vector>

/// Queries that the Wild Magic library answers, for the system's own points.
namespace WMAdapter
{
/// The hull's triangles, three points each, counter-clockwise seen from outside, in ascending order of their points'
/// indices. Empty when all points lie in one plane within epsilon, or within four millionths of their extent.
template <class T>
void ConvexHull3d(
    const std::vector<cadcam::qdTPoint3d<T>>& points, std::vector<cadcam::qdTPoint3d<T>>& triangles, T epsilon);

} // namespace WMAdapter
