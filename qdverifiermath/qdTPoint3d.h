/*
 * Provides the space vector with its arithmetic, products and normalisation, built like the one in
 * the plane. A new vector is zero, and the components are public and in the order x, y, z, which
 * brace initialisation relies on. Most operations are defined here and can run at compile time;
 * the two perpendiculars are defined elsewhere and take a square root.
 */
#pragma once

#include "qdverifiermath/qdTPoint2d.h"

namespace cadcam
{
/// A position or direction in space.
template <class T>
struct qdTPoint3d
{
    T x{};
    T y{};
    T z{};

    constexpr T& operator[](int n) { return const_cast<T&>(std::as_const(*this)[n]); }
    constexpr const T& operator[](int n) const
    {
        // A wrong index is reported, and the call goes on with x, for writing as well as reading.
        Verifier::math::Check(n >= 0 && n < 3, "(n >= 0) && (n<3)");
        return n == 2 ? z : n == 1 ? y : x;
    }

    constexpr qdTPoint3d& operator+=(const qdTPoint3d& b) { return *this = *this + b; }
    constexpr qdTPoint3d& operator-=(const qdTPoint3d& b) { return *this = *this - b; }
    constexpr qdTPoint3d& operator*=(T factor) { return *this = *this * factor; }

    friend constexpr qdTPoint3d operator+(const qdTPoint3d& a, const qdTPoint3d& b)
    {
        return {a.x + b.x, a.y + b.y, a.z + b.z};
    }
    friend constexpr qdTPoint3d operator-(const qdTPoint3d& a, const qdTPoint3d& b)
    {
        return {a.x - b.x, a.y - b.y, a.z - b.z};
    }
    friend constexpr qdTPoint3d operator-(const qdTPoint3d& a) { return {-a.x, -a.y, -a.z}; }
    friend constexpr qdTPoint3d operator*(const qdTPoint3d& a, T factor)
    {
        return {a.x * factor, a.y * factor, a.z * factor};
    }
    friend constexpr qdTPoint3d operator*(T factor, const qdTPoint3d& a) { return a * factor; }
    friend constexpr qdTPoint3d operator/(const qdTPoint3d& a, T divisor)
    {
        return {a.x / divisor, a.y / divisor, a.z / divisor};
    }
    friend constexpr bool operator==(const qdTPoint3d&, const qdTPoint3d&) = default;

    /// Perpendicular to this vector and of length 1. Made of its two largest components; when those are nearly 0, it is
    /// the axis of the smallest one.
    QD_API qdTPoint3d GetUnitOrthogonal() const;

    /// Perpendicular to this vector and as long.
    QD_API qdTPoint3d GetOrthogonal() const;

    // Has to be asked for by name, so that float and double vectors don't mix unnoticed.
    template <class U>
    explicit constexpr operator qdTPoint3d<U>() const
    {
        return {static_cast<U>(x), static_cast<U>(y), static_cast<U>(z)};
    }
};

template <class T>
constexpr T Dot(const qdTPoint3d<T>& a, const qdTPoint3d<T>& b)
{
    return T(0) + a.x * b.x + a.y * b.y + a.z * b.z; // never -0, as in the plane
}

// Right-handed: x cross y is z, and swapping the operands negates the result. Parallel vectors
// give zero, which callers must handle before they divide by the length.
template <class T>
constexpr qdTPoint3d<T> Cross(const qdTPoint3d<T>& a, const qdTPoint3d<T>& b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

template <class T>
T Length(const qdTPoint3d<T>& a)
{
    return std::sqrt(Dot(a, a));
}

template <class T>
qdTPoint3d<T> Normalized(const qdTPoint3d<T>& a)
{
    const T length = Length(a);
    // The same limit of 1e-12 serves float and double. (0, 3, 4) becomes (0, 0.6, 0.8), while a
    // shorter vector than the limit yields zero and not a unit vector.
    return length > kShortestDirection ? a * (1 / length) : qdTPoint3d<T>{};
}
} // namespace cadcam
