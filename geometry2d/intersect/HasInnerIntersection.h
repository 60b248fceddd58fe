#pragma once

#include "geometry2d/qd2dGeometry.h"

namespace cadcam
{
/// Whether two lines or arcs that may share ends meet anywhere else. Those without length don't.
template <class T>
bool HasInnerIntersection(const qd2dGeometry<T>& a, const qd2dGeometry<T>& b);
} // namespace cadcam
