#pragma once

#include <cstdint>

namespace Verifier::SI
{
/// For loops over nails or rows of which the compiler takes several at once: so they need no rest.
constexpr std::int32_t RoundUp(std::int32_t count)
{
    constexpr std::int32_t kAtOnce = 4;
    return (count + kAtOnce - 1) / kAtOnce * kAtOnce;
}
} // namespace Verifier::SI
