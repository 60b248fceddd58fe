#pragma once

#include "geometry2d/qd2dLine.h"

#include <vector>

namespace cadcam
{
/// Whether any segments of chains meet elsewhere than at the joints of two. For many segments faster than comparing all
/// pairs.
template <class T>
bool HasSelfIntersectionsBySweep(std::vector<qd2dLine<T>> segments);
} // namespace cadcam
