#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPolyLine.h"
#include "qdverifiermath/qdTPoint3d.h"

/// The shortest distance from a point to a curve, squared. Of equally near places the first wins.
namespace cadcam::qdMinSquaredDistance
{
/// The nearest place on a curve.
template <class T, class Point = qdTPoint2d<T>>
struct Foot
{
    T squaredDistance;
    T parameter; ///< from 0 at the start to 1 at the end
    Point point;
};

/// The nearest segment of a polyline, with the parameter along that segment.
template <class T>
struct SegmentFoot : Foot<T>
{
    std::size_t segment;
};

template <class T>
T Calculate(const qdTPoint2d<T>& point, const qd2dGeometry<T>& geometry);

/// Also where.
template <class T>
Foot<T> CalculateFoot(const qdTPoint2d<T>& point, const qd2dGeometry<T>& geometry);

/// An empty contour or polyline throws.
template <class T>
T CalculateToGeometry(const qdTPoint2d<T>& point, const qd2dContour<T>& contour);
template <class T>
SegmentFoot<T> CalculateToGeometry(const qdTPoint2d<T>& point, const qd2dPolyLine<T>& polyLine);

template <class T>
Foot<T> CalculateToLine(const qdTPoint2d<T>& point, const qd2dLine<T>& line);
template <class T>
Foot<T> CalculateToArc(const qdTPoint2d<T>& point, const qd2dArc<T>& arc);

/// These two are for points of the plane and of space.
template <class Point, class T = decltype(Point::x)>
Foot<T, Point> CalculateToSegment(const Point& point, const Point& start, const Point& end);
template <class Point>
constexpr auto CalculateToPoint(const Point& a, const Point& b)
{
    return Dot(b - a, b - a);
}
} // namespace cadcam::qdMinSquaredDistance
