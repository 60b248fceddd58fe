#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

/// Curves in the other precision. What was closed stays closed, and points that come to lie on the one before are left
/// out.
namespace cadcam::qdGeometryTypeConverter
{
/// A curve of the same kind, nested contours included.
qd2dContour<float>::Element Convert(const qd2dGeometry<double>& geometry);
qd2dContour<float> Convert(const qd2dContour<double>& contour);

template <class T, class U>
qd2dPolyLine<T> ConvertPolyLine(const qd2dPolyLine<U>& polyLine);
} // namespace cadcam::qdGeometryTypeConverter
