#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace cadcam
{
/// Whether all coordinates are numbers.
template <class T>
bool IsFinite(const qdTPoint3d<T>& point)
{
    return std::isfinite(point.x) && std::isfinite(point.y) && std::isfinite(point.z);
}
} // namespace cadcam
