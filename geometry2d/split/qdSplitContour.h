#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam
{
/// Cuts arcs at 0, 90, 180 and 270 degrees, so that the box of each piece is that of its ends. No piece gets a chord
/// shorter than the tolerance, which by default follows from the contour's size. Nested contours throw.
template <class T>
qd2dContour<T> SplitContour(const qd2dContour<T>& contour, std::type_identity_t<T> tolerance);
template <class T>
qd2dContour<T> SplitContour(const qd2dContour<T>& contour);
} // namespace cadcam
