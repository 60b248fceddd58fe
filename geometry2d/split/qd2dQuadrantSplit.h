#pragma once

#include "geometry2d/qd2dContour.h"

#include <vector>

namespace cadcam
{
/// Cuts the arc at its extreme points, so that each piece stays within the box of its ends. A piece at an end whose
/// chord would not be longer than the tolerance isn't cut off.
template <class T>
std::vector<qd2dArc<T>> SplitArcAtQuadrants(const qd2dArc<T>& arc, std::type_identity_t<T> tolerance);

/// A copy whose arcs are cut so. Only lines, arcs and points; anything else throws.
template <class T>
qd2dContour<T> SplitContour(const qd2dContour<T>& contour, std::type_identity_t<T> tolerance);

/// With a tolerance that suits the contour's size.
template <class T>
qd2dContour<T> SplitContour(const qd2dContour<T>& contour);
} // namespace cadcam
