#pragma once

#include <cstdint>

namespace Verifier::geom
{
/// How the corners of a box are numbered.
enum class CornerOrder : std::int32_t
{
    TwoQuads,        ///< counter-clockwise around the face at min z, then around the one at max z
    LastAxisFastest, ///< bit 2 of the number takes the upper x, bit 1 the upper y, bit 0 the upper z
    FirstAxisFastest ///< bit 0 of the number takes the upper x, bit 1 the upper y, bit 2 the upper z
};
} // namespace Verifier::geom
