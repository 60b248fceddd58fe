#pragma once

#include <cstdint>

namespace Verifier::SI
{
/// Rounds a number of nails or rows up to a multiple of 4. Loops up to there are vectorized without a remainder loop;
/// their arrays have room for the additional elements.
constexpr std::int32_t RoundUp(std::int32_t count)
{
    constexpr std::int32_t kAtOnce = 4;
    return (count + kAtOnce - 1) / kAtOnce * kAtOnce;
}
} // namespace Verifier::SI
