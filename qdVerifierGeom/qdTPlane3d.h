#pragma once

#include "foundation/qdException.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace cadcam
{
/// All points x with `normal · x = offset`.
template <class T>
struct qdTPlane3d
{
    qdTPlane3d() = default;

    /// The plane through a point. Throws for a normal no longer than 1e-6.
    qdTPlane3d(const qdTPoint3d<T>& direction, const qdTPoint3d<T>& point)
    {
        constexpr T kShortest = T(1e-6);
        const T length = Length(direction);
        if (!(length > kShortest))
            misc::ThrowException("Can't build plane.");
        normal = direction / length;
        offset = Dot(normal, point);
    }

    /// The foot of the perpendicular.
    constexpr qdTPoint3d<T> Project(const qdTPoint3d<T>& point) const
    {
        return point - normal * (Dot(normal, point) - offset);
    }

    qdTPoint3d<T> normal{0, 0, 1}; ///< of length 1
    T offset = 0;
};
} // namespace cadcam
