/*
 * Builds a plane from a normal of any usable length and a point, for float and double.
 */
#include "qdVerifierGeom/qdTPlane3d.h"

#include "foundation/qdException.h"

namespace cadcam
{
template <class T>
qdTPlane3d<T>::qdTPlane3d(const qdTPoint3d<T>& direction, const qdTPoint3d<T>& point)
{
    constexpr T kShortest = T(1e-6);
    const T length = Length(direction);
    // Written as a negation so that a NaN length is refused too.
    if (!(length > kShortest))
        misc::ThrowException("Can't build plane.");
    normal = direction / length;
    // Needs the normal already at length 1: direction (0, 0, 2) through (0, 0, 3) gives offset 3,
    // not 6.
    offset = Dot(normal, point);
}

template struct qdTPlane3d<float>;
template struct qdTPlane3d<double>;
} // namespace cadcam
