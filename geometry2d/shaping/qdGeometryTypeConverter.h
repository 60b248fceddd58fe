#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam::qdGeometryTypeConverter
{
qd2dContour<float>::Element Convert(const qd2dGeometry<double>& geometry);
qd2dContour<float> Convert(const qd2dContour<double>& contour);
} // namespace cadcam::qdGeometryTypeConverter
