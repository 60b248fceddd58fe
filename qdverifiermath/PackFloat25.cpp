/*
 * Converts between floats and 25-bit words by moving the exponent to a smaller base and cutting
 * the mantissa, which rounds towards zero.
 */
#include "qdverifiermath/PackFloat25.h"

#include <bit>

namespace Verifier
{
namespace
{
constexpr std::uint32_t kExponentShift = 112; ///< between the exponents of both forms
constexpr std::uint32_t kLargestExponent = 30;
constexpr int kMantissaBits = 19;
constexpr int kDroppedBits = 4;
constexpr std::uint32_t kMantissaMask = (1u << kMantissaBits) - 1;
} // namespace

std::uint32_t PackFloat25(float value)
{
    const std::uint32_t bits = std::bit_cast<std::uint32_t>(value);
    const std::uint32_t exponent = bits >> 23 & 0xff;
    const std::uint32_t sign = bits >> 31 << 24;
    if (exponent == 0)
        return 0;
    // The smallest magnitude with this sign, 2^-14.
    if (exponent <= kExponentShift)
        return sign | 1u << kMantissaBits;
    // Infinities and NaN land here too and become ±65535.9375.
    if (exponent > kExponentShift + kLargestExponent)
        return sign | kLargestExponent << kMantissaBits | kMantissaMask;
    // For 1.0 the exponent 127 becomes 15 and the mantissa stays 0, which gives 0x780000.
    return sign | (exponent - kExponentShift) << kMantissaBits | (bits >> kDroppedBits & kMantissaMask);
}

float UnpackFloat25(std::uint32_t word)
{
    const std::uint32_t exponent = word >> kMantissaBits & 0x1f;
    if (exponent == 0)
        return 0;
    const std::uint32_t sign = word >> 24 & 1;
    return std::bit_cast<float>(
        sign << 31 | (exponent + kExponentShift) << 23 | (word & kMantissaMask) << kDroppedBits);
}
} // namespace Verifier
