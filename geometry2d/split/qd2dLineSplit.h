#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"

#include <utility>

namespace cadcam
{
/// The pieces of curves on the two sides of a directed line, in the order in which they were cut.
template <class T>
struct qd2dSideLists
{
    typename qd2dContour<T>::Elements left; ///< also what lies on the line
    typename qd2dContour<T>::Elements right;
};

template <class T>
bool IsPointRightOfLine(const qd2dLine<T>& line, const qdTPoint2d<T>& point);

/// Cuts where the two segments cross. What isn't cut goes whole to the side of its middle. False, with nothing
/// appended, when both lie on one line.
template <class T>
bool SplitLineByLine(const qd2dLine<T>& line, const qd2dLine<T>& cut, qd2dSideLists<T>& sides);
template <class T>
void SplitArcByLine(const qd2dArc<T>& arc, const qd2dLine<T>& cut, qd2dSideLists<T>& sides);

/// The pieces before and after a point strictly between the arc's ends; their ends meet up to rounding only. Throws for
/// a full circle and for a point at the arc's end.
template <class T>
std::pair<typename qd2dContour<T>::Element, typename qd2dContour<T>::Element> SplitArcAtPoint(
    const qd2dArc<T>& arc, const qdTPoint2d<T>& point);
} // namespace cadcam
