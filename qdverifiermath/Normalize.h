#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace cadcam
{
/// A vector of the same direction and of length 1. Takes those that `Normalized` finds too short, and throws
/// `qdcadcamException` 2189 for the null vector.
template <class Point>
Point Normalize(const Point& v);
} // namespace cadcam
