#pragma once

#include "qdverifiermath/qdTPoint3d.h"
#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
/// A vector of the same direction and of length 1. Takes those that `Normalized` finds too short, and throws
/// `qdcadcamException` 2189 for the null vector.
template <class Point>
Point Normalize(const Point& v)
{
    constexpr std::uint32_t kNullVector = 2189;
    if (v == Point{})
        throw qdcadcamException(kNullVector);
    return v / Length(v);
}
} // namespace cadcam
