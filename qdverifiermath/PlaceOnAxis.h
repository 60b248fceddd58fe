#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace cadcam
{
/// The point with a place on the X axis (0), Y (1) or Z (2), and the two coordinates of the plane on the other axes.
/// For any other axis it is the origin.
template <class T>
constexpr qdTPoint3d<T> PlaceOnAxis(int axis, T place, const qdTPoint2d<T>& inPlane)
{
    return axis == 0   ? qdTPoint3d<T>{place, inPlane.x, inPlane.y}
           : axis == 1 ? qdTPoint3d<T>{inPlane.x, place, inPlane.y}
           : axis == 2 ? qdTPoint3d<T>{inPlane.x, inPlane.y, place}
                       : qdTPoint3d<T>{};
}
} // namespace cadcam
