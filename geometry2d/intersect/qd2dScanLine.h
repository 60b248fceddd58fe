#pragma once

#include "geometry2d/qd2dContour.h"

#include <vector>

namespace cadcam
{
/// A place where a line enters or leaves a contour.
template <class T>
struct qd2dScanLineCrossing
{
    qdTPoint2d<T> point;
    qdTPoint2d<T> direction; ///< in which the contour runs there, of length 1; along an edge on the line that of the
                             ///< element by which the contour leaves the line
};

/// The stretches of an endless line that lie within a closed contour of lines and arcs: two crossings for each, in the
/// order along the line's direction. Edges on the line count as within, single points that only touch it don't.
template <class T>
std::vector<qd2dScanLineCrossing<T>> FindScanLineCrossings(
    const qd2dContour<T>& contour, const qdTPoint2d<T>& origin, const qdTPoint2d<T>& direction);
} // namespace cadcam
