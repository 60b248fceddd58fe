#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"

#include <type_traits>

/// Positions along curves, given as a parameter that runs from 0 at the start to 1 at the end: evenly along a line, by
/// angle along an arc, by length along polylines and contours.
namespace cadcam::qdGeometryEvaluator
{
/// The ends come back exactly. Beyond them lines and arcs go on, polylines and contours throw, as do curves without
/// length.
template <class T>
qdTPoint2d<T> GetPointFromParameter(const qd2dGeometry<T>& geometry, std::type_identity_t<T> parameter);

/// As above, but a line or arc without length gives its start for a parameter from 0 to 1.
template <class T>
qdTPoint2d<T> GetPointFromParameter(const qd2dLine<T>& line, std::type_identity_t<T> parameter);
template <class T>
qdTPoint2d<T> GetPointFromParameter(const qd2dArc<T>& arc, std::type_identity_t<T> parameter);

/// Throws when the point doesn't lie on the curve.
template <class T>
T GetParameterFromPoint(const qd2dGeometry<T>& geometry, const qdTPoint2d<T>& point);

/// The tolerance grows with the point's coordinates once they exceed 1.
template <class T>
bool IsPointOnGeometry(const qd2dGeometry<T>& geometry, const qdTPoint2d<T>& point, std::type_identity_t<T> tolerance);

/// Whether the point is exactly an end of the curve; then sets the parameter to 0 or 1. The start of a closed one wins.
template <class T>
bool GetEndPointParameter(const qd2dGeometry<T>& geometry, const qdTPoint2d<T>& point, T& parameter);

/// Where the perpendicular from the point meets the endless line from a to b; 0 when they are one point.
template <class T>
T GetProjectionPointParameter(const qdTPoint2d<T>& a, const qdTPoint2d<T>& b, const qdTPoint2d<T>& point);
template <class T>
T GetProjectionPointParameter(const qd2dLine<T>& line, const qdTPoint2d<T>& point);

/// The direction in which the point lies from the centre; above 1 on the part of the circle that the arc leaves out.
template <class T>
T GetProjectionPointParameter(const qd2dArc<T>& arc, const qdTPoint2d<T>& point);

/// The foot of the perpendicular on the endless line.
template <class T>
qdTPoint2d<T> GetProjectionPoint(const qd2dLine<T>& line, const qdTPoint2d<T>& point);
} // namespace cadcam::qdGeometryEvaluator
