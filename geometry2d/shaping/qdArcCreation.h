#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"

namespace cadcam
{
/// Throws when the points lie on one line.
template <class T>
qdTPoint2d<T> GetCircleCenter(const qdTPoint2d<T>& p1, const qdTPoint2d<T>& p2, const qdTPoint2d<T>& p3);

/// A full circle when start and end are the same; points without a circle throw.
template <class T>
misc::qdAutoPointer<qd2dArc<T>> CreateArcThroughThreePoints(
    const qdTPoint2d<T>& start, const qdTPoint2d<T>& middle, const qdTPoint2d<T>& end);

/// A line when the arc would be nearly straight; empty when the middle lies on the line but not between the ends.
qd2dContour<double>::Element CreateArcOrLineThroughThreePoints(
    const qdTPoint2d<double>& start, const qdTPoint2d<double>& middle, const qdTPoint2d<double>& end);

bool IsArc(const qd2dGeometry<double>& geometry);
bool IsLine(const qd2dGeometry<double>& geometry);
} // namespace cadcam
