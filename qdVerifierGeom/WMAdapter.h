#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <vector>

/// Hulls, crossings and distances of points, segments and triangles.
namespace WMAdapter
{
/// The hull as a closed polyline: counter-clockwise, its first point again at the end. Empty when all points lie on one
/// line within epsilon. Throws for a point that isn't finite, as does `ConvexHull3d`.
void ConvexHull2d(const std::vector<cadcam::qdTPoint2d<double>>& points, std::vector<cadcam::qdTPoint2d<double>>& hull,
    double epsilon);

/// The hull's triangles, three points each, counter-clockwise seen from outside, in ascending order of their points'
/// indices. Empty when all points lie in one plane within epsilon, or within four millionths of their extent.
template <class T>
void ConvexHull3d(
    const std::vector<cadcam::qdTPoint3d<T>>& points, std::vector<cadcam::qdTPoint3d<T>>& triangles, T epsilon);

/// Whether the segment from p to q meets the triangle, give or take the tolerance, which is positive. A segment shorter
/// than that counts as a point; a point on an edge is outside when the triangle runs counter-clockwise, else inside.
bool IntersectSegmentTriangle2d(const cadcam::qdTPoint2d<float>& a, const cadcam::qdTPoint2d<float>& b,
    const cadcam::qdTPoint2d<float>& c, const cadcam::qdTPoint2d<float>& p, const cadcam::qdTPoint2d<float>& q,
    float tolerance);

/// Appends the point in which two segments cross and returns true. For segments on one line, overlapping or not, it
/// appends the ends of the first one and returns false; otherwise it returns false and appends nothing.
template <class T>
bool IntersectLines(const cadcam::qdTPoint2d<T>& startA, const cadcam::qdTPoint2d<T>& endA,
    const cadcam::qdTPoint2d<T>& startB, const cadcam::qdTPoint2d<T>& endB, std::vector<cadcam::qdTPoint2d<T>>& points);

/// Also finds the point of the segment that is closest to the triangle. No number when a coordinate isn't finite.
float GetSegmentTriangleSquaredDistance(const cadcam::qdTPoint3d<float>& start, const cadcam::qdTPoint3d<float>& end,
    const cadcam::qdTPoint3d<float>& v0, const cadcam::qdTPoint3d<float>& v1, const cadcam::qdTPoint3d<float>& v2,
    cadcam::qdTPoint3d<float>& closest);
} // namespace WMAdapter
