/*
 * Maps a factor to a colour by its power of two, rounded down.
 */
#include "qdVerifierCore/src/rendering/GetColorOfFactor.h"

#include <algorithm>
#include <bit>
#include <iterator>

namespace Verifier
{
qdvColorData GetColorOfFactor(std::int32_t factor)
{
    constexpr qdvColorData kColors[] = {
        {104, 220, 241}, {112, 195, 28}, {32, 205, 28}, {52, 167, 241}, {32, 205, 28}, {1, 206, 28}, {44, 168, 241}};
    // Factor 5 gives power 2. Factors below 1 count as 1, and those from 64 on share the last
    // colour.
    const auto power = std::bit_width(static_cast<std::uint32_t>(std::max(factor, 1))) - 1;
    return kColors[std::min<std::size_t>(power, std::size(kColors) - 1)];
}
} // namespace Verifier
