#pragma once

#include "qdverifiermath/qdTPoint3d.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
/// A vector of the same direction and of length 1. Takes those that `Normalized` finds too short, and throws
/// `qdcadcamError::NullVector` for the null vector.
template <class Point>
Point Normalize(const Point& v)
{
    if (v == Point{})
        throw qdcadcamException(Error::NullVector);
    return v / Length(v);
}
} // namespace cadcam
