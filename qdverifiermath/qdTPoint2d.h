/*
 * Provides the plane vector with its arithmetic, products and normalisation. The compound
 * operators and both index operators rest on one basic version each, so a change there reaches
 * them all. Length and normalisation build on `Dot`. The space vector includes this header and
 * shares its shortest direction.
 */
#pragma once

#include "qdverifiermath/qdvCheck.h"

#include <cmath>
#include <utility>

namespace cadcam
{
/// A position or direction in the plane.
template <class T>
struct qdTPoint2d
{
    T x{};
    T y{};

    // Reuses the range check of the const overload; casting const away is allowed since this
    // object isn't const.
    constexpr T& operator[](int n) { return const_cast<T&>(std::as_const(*this)[n]); }
    constexpr const T& operator[](int n) const
    {
        // A wrong index is reported, and the call goes on with x.
        Verifier::math::Check(n >= 0 && n < 2, "(n >= 0) && (n<2)");
        return n == 1 ? y : x;
    }

    constexpr qdTPoint2d& operator+=(const qdTPoint2d& b) { return *this = *this + b; }
    constexpr qdTPoint2d& operator-=(const qdTPoint2d& b) { return *this = *this - b; }
    constexpr qdTPoint2d& operator*=(T factor) { return *this = *this * factor; }

    friend constexpr qdTPoint2d operator+(const qdTPoint2d& a, const qdTPoint2d& b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr qdTPoint2d operator-(const qdTPoint2d& a, const qdTPoint2d& b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr qdTPoint2d operator-(const qdTPoint2d& a) { return {-a.x, -a.y}; }
    friend constexpr qdTPoint2d operator*(const qdTPoint2d& a, T factor) { return {a.x * factor, a.y * factor}; }
    friend constexpr qdTPoint2d operator*(T factor, const qdTPoint2d& a) { return a * factor; }
    friend constexpr qdTPoint2d operator/(const qdTPoint2d& a, T divisor) { return {a.x / divisor, a.y / divisor}; }
    friend constexpr bool operator==(const qdTPoint2d&, const qdTPoint2d&) = default;

    // Explicit, because going from double to float loses digits.
    template <class U>
    explicit constexpr operator qdTPoint2d<U>() const
    {
        return {static_cast<U>(x), static_cast<U>(y)};
    }
};

template <class T>
constexpr T Dot(const qdTPoint2d<T>& a, const qdTPoint2d<T>& b)
{
    return T(0) + a.x * b.x + a.y * b.y; // never -0, which would turn an arc tangent round
}

/// Positive when b lies to the left of a.
template <class T>
constexpr T Cross(const qdTPoint2d<T>& a, const qdTPoint2d<T>& b)
{
    // For a = (1, 0) and b = (0, 1) this is 1; swapping them gives -1.
    return a.x * b.y - a.y * b.x;
}

template <class T>
T Length(const qdTPoint2d<T>& a)
{
    return std::sqrt(Dot(a, a));
}

/// Vectors up to this length have no direction: normalised they become zero.
inline constexpr double kShortestDirection = 1e-12;

template <class T>
qdTPoint2d<T> Normalized(const qdTPoint2d<T>& a)
{
    const T length = Length(a);
    // (3, 4) has length 5 and becomes (0.6, 0.8). A length that is not a number fails the
    // comparison and also gives zero.
    return length > kShortestDirection ? a * (1 / length) : qdTPoint2d<T>{};
}
} // namespace cadcam
