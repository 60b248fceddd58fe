#pragma once

#include <cstdint>
#include <span>

namespace Verifier::geom
{
/// How the corners of a box are numbered.
enum class CornerOrder : std::int32_t
{
    TwoQuads,        ///< counter-clockwise around the face at min z, then around the one at max z
    LastAxisFastest, ///< bit 2 of the number takes the upper x, bit 1 the upper y, bit 0 the upper z
    FirstAxisFastest ///< bit 0 of the number takes the upper x, bit 1 the upper y, bit 2 the upper z
};

/// Lists the 4 or 8 corners between two opposite ones. An order that doesn't exist is reported, leaves the
/// list as it was and returns false.
template <class Vector>
bool ListCorners(const Vector& min, const Vector& max, CornerOrder order, std::span<Vector> corners);
} // namespace Verifier::geom
