#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam
{
/// A place on a curve, where other curves may want the point a little aside.
struct qd2dPlace
{
    double parameter; ///< from 0 at the start to 1 at the end
    qdTPoint2d<double> point;
};

/// The part of a line or arc between two places, the first of them before the second. It ends exactly at their points.
qd2dContour<double>::Element GetSubGeometry(
    const qd2dGeometry<double>& geometry, const qd2dPlace& from, const qd2dPlace& to);

/// These run backwards when the places are the wrong way round.
qd2dContour<double>::Element GetSubGeometry(const qd2dGeometry<double>& geometry, double from, double to);
qd2dContour<double>::Element GetSubGeometry(
    const qd2dGeometry<double>& geometry, const qdTPoint2d<double>& from, const qdTPoint2d<double>& to);
} // namespace cadcam
