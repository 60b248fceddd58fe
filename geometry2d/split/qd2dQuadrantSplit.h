#pragma once

#include "geometry2d/qd2dContour.h"

#include <vector>

namespace cadcam
{
/// Cuts the arc at an angle and at all that are whole steps away from it, also clockwise. A piece at an end whose chord
/// would not be longer than the tolerance isn't cut off.
template <class T>
std::vector<qd2dArc<T>> SplitArcAtAngles(const qd2dArc<T>& arc, std::type_identity_t<T> first,
    std::type_identity_t<T> step, std::type_identity_t<T> tolerance);

/// The same for all arcs of a curve. Lines and points are copied, polylines come as single lines, nested contours
/// opened up.
template <class T>
qd2dContour<T> SplitAtAngles(const qd2dGeometry<T>& geometry, std::type_identity_t<T> first,
    std::type_identity_t<T> step, std::type_identity_t<T> tolerance);

/// At the extreme points of arcs, so that each piece stays within the box of its ends.
template <class T>
qd2dContour<T> SplitContour(const qd2dContour<T>& contour, std::type_identity_t<T> tolerance)
{
    return SplitAtAngles(contour, 0, 90, tolerance);
}

/// With a tolerance that suits the contour's size.
template <class T>
qd2dContour<T> SplitContour(const qd2dContour<T>& contour);
} // namespace cadcam
