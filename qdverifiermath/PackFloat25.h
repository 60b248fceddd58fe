#pragma once

#include <cstdint>

namespace Verifier
{
/// Numbers in 25 bits: the sign, five bits of exponent and 19 of mantissa, from the top. What is too small or too large
/// becomes the nearest that fits; a result is never 0 unless the number was.
std::uint32_t PackFloat25(float value);

/// Higher bits don't count.
float UnpackFloat25(std::uint32_t word);
} // namespace Verifier
