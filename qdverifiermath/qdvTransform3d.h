#pragma once

#include "qdverifiermath/Frame.h"
#include "qdverifiermath/TMatrix4.h"
#include "qdverifiermath/TQuaternion.h"
#include "qdverifiermath/TVector3.h"

namespace Verifier
{
/// Scales, then rotates, then moves. The matrix that does the same is kept ready.
template <class T>
struct qdvTransform3
{
    qdvTransform3() = default;
    qdvTransform3(const math::TVector3<T>& position, const math::TQuaternion<T>& rotation, T scale = 1);

    static qdvTransform3 FromScale(T scale) { return {{}, {}, scale}; }

    /// Position and scale change evenly, the rotation takes the shortest way.
    static qdvTransform3 Interpolate(const qdvTransform3& a, const qdvTransform3& b, T t);

    math::TVector3<T> position;
    math::TQuaternion<T> rotation;
    T scale = 1;
    math::TMatrix4<T> matrix;
};

using qdvTransform3d = qdvTransform3<double>;
using qdvTransform3f = qdvTransform3<float>;

namespace math
{
inline qdvTransform3f MakeScaledTransform(
    const TVector3<float>& position, const TQuaternion<float>& rotation, float scale)
{
    return {position, rotation, scale};
}

inline TMatrix4<float> FrameToMatrix4(const MATH::Frame<float>& frame)
{
    return qdvTransform3f(frame.position, frame.rotation).matrix;
}

template <class T>
inline const qdvTransform3<T> IdentityTransform;

/// Turns the x axis into y, y into z and z into x.
template <class T>
inline const qdvTransform3<T> CyclicAxesTransform({}, {T(0.5), T(0.5), T(0.5), T(0.5)});

/// Turns the x axis into z, y into x and z into y.
template <class T>
inline const qdvTransform3<T> CyclicAxesInverseTransform({}, {T(0.5), T(-0.5), T(-0.5), T(-0.5)});
} // namespace math
} // namespace Verifier
