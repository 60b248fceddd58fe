/*
 * Derives the matrix of a transform from position, rotation and scale in the constructor; later
 * changes to these members don't reach it.
 */
#include "qdverifiermath/qdvTransform3d.h"

namespace Verifier
{
template <class T>
qdvTransform3<T>::qdvTransform3(const math::TVector3<T>& position, const math::TQuaternion<T>& rotation, T scale)
    : position(position), rotation(rotation), scale(scale), matrix(rotation.ToRotationMatrix4())
{
    for (int row = 0; row < 3; ++row)
    {
        // Only the linear part is scaled; the position stays as given.
        for (int column = 0; column < 3; ++column)
            matrix[row][column] *= scale;
        matrix[row][3] = position[row];
    }
}

template <class T>
qdvTransform3<T> qdvTransform3<T>::Interpolate(const qdvTransform3& a, const qdvTransform3& b, T t)
{
    const T s = 1 - t;
    // Blends the parts and builds the matrix anew, so it stays a scaled rotation. Scales 1 and 3
    // at t = 0.25 give 1.5.
    return {a.position * s + b.position * t, math::TQuaternion<T>::Slerp(a.rotation, b.rotation, t),
        a.scale * s + b.scale * t};
}

template struct qdvTransform3<float>;
template struct qdvTransform3<double>;
} // namespace Verifier
