#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <cmath>
#include <type_traits>

namespace cadcam
{
/// Up to this distance in each coordinate two points of a mesh are one.
template <class T>
inline constexpr T kMeshPrecision = std::is_same_v<T, float> ? T(1e-6) : T(1e-12);

/// Beyond this a coordinate counts as infinite.
template <class T>
inline constexpr T kLargestCoordinate = std::is_same_v<T, float> ? T(3e38) : T(1e308);

/// Throws `misc::qdException` 3514 for a point that is infinite or no number.
[[noreturn]] QD_API void ThrowInfinitePoint();

template <class T>
void CheckFinite(const qdTPoint3d<T>& point)
{
    const auto isFinite = [](T coordinate) { return std::abs(coordinate) <= kLargestCoordinate<T>; };
    if (!isFinite(point.x) || !isFinite(point.y) || !isFinite(point.z))
        ThrowInfinitePoint();
}

/// Whether two points differ by no more than the tolerance in any coordinate.
template <class T>
bool AreWithin(const qdTPoint3d<T>& a, const qdTPoint3d<T>& b, T tolerance)
{
    return std::abs(a.x - b.x) <= tolerance && std::abs(a.y - b.y) <= tolerance && std::abs(a.z - b.z) <= tolerance;
}
} // namespace cadcam
