#pragma once

#include "geometry2d/qd2dContour.h"

/// Copies that are moved without being turned. Points throw.
namespace cadcam::qd2dTranslator
{
qd2dContour<double>::Element Translate(const qd2dGeometry<double>& geometry, const qdTPoint2d<double>& offset);
qd2dContour<double> Translate(const qd2dContour<double>& contour, const qdTPoint2d<double>& offset);
} // namespace cadcam::qd2dTranslator
