#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"

#include <utility>

/// Cutting lines and arcs where they cross a directed segment. Crossings within 1e-6 of an end don't cut.
namespace cadcam
{
/// False for a point on the line.
template <class T>
bool IsPointRightOfLine(const qd2dLine<T>& line, const qdTPoint2d<T>& point);

/// Appends new pieces to the contours of their sides; what lies on the cut counts as left. False, with nothing
/// appended, when both lie on one endless line.
template <class T>
bool SplitLineByLine(const qd2dLine<T>& line, const qd2dLine<T>& cut, qd2dContour<T>& left, qd2dContour<T>& right);

/// The same for an arc, whose pieces meet exactly. One that only touches the cut stays whole, on its centre's side.
template <class T>
void SplitArcByLine(const qd2dArc<T>& arc, const qd2dLine<T>& cut, qd2dContour<T>& left, qd2dContour<T>& right);

/// The pieces before and after a point on the arc; throws when the point is one of its ends, or when they are the same.
template <class T>
std::pair<typename qd2dContour<T>::Element, typename qd2dContour<T>::Element> SplitArcAtPoint(
    const qd2dArc<T>& arc, const qdTPoint2d<T>& point);
} // namespace cadcam
