#pragma once

#include "qdverifiermath/qdvCheck.h"

#include <cmath>
#include <type_traits>

namespace Verifier::Math
{
/// What counts as 0 in this library, where an operation names no other threshold.
template <class T = float>
constexpr T Epsilon()
{
    return std::is_same_v<T, float> ? T(1e-6) : T(1e-12);
}

/// Reports a negative argument, or one that is no number.
template <class T>
T Sqrt(T v)
{
    math::Check(v >= 0, std::is_same_v<T, float> ? "v >= 0" : "(double)v >= 0");
    return std::sqrt(v);
}
} // namespace Verifier::Math
