/*
 * Packs a point's move number and its deviation into single words, and derives a key of eight
 * integers from the data. The setters throw on values that don't fit.
 */
#include "qdVerifierCore/src/workpiece/qdvVertexData.h"

#include "foundation/qdException.h"
#include "qdverifiermath/PackFloat25.h"

#include <bit>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
constexpr int kTargetBits = 7;
}

void qdvVertexData::SetMove(std::int32_t move)
{
    if (move > kLastMove)
        misc::ThrowException("Verifier::qdvVertexData::SetMove: Cannot handle more than 1073741822 moves!");
    // A negative move is stored as 0, so real ones start at 1: move 5 becomes 6, which is 24 in
    // the word, plus the two lowest bits, which stay as they were.
    const std::uint32_t number = move < 0 ? 0 : static_cast<std::uint32_t>(move) + 1;
    moveWord = number << 2 | (moveWord & 3);
}

float qdvVertexData::GetDeviation() const
{
    // Shifted as unsigned, so that no sign bits come in from above.
    return HasDeviation() ? UnpackFloat25(static_cast<std::uint32_t>(gougeExcess) >> kTargetBits)
                          : std::numeric_limits<float>::quiet_NaN();
}

void qdvVertexData::SetGougeExcess(float deviation, std::uint32_t target)
{
    constexpr float kLargest = 8192;
    // Negated so that NaN fails as well.
    if (!(std::abs(deviation) <= kLargest))
        misc::ThrowException("Verifier::qdvVertexData::SetGougeExcess: Gouge excess overflow!");
    gougeExcess = static_cast<std::int32_t>(PackFloat25(deviation) << kTargetBits | (target & kLastTarget));
}

std::array<std::uint32_t, 8> qdvVertexData::GetKey() const
{
    // The extra value enters the key only if its flag is set.
    constexpr std::uint32_t kShownFlags = 0x1 | FlagExtraValue | FlagMarked;
    const auto toBits = [](float x) { return std::bit_cast<std::uint32_t>(x + 0.0f); }; // -0 becomes 0
    return {toBits(normal.x), toBits(normal.y), toBits(normal.z), moveWord, static_cast<std::uint32_t>(chunkId),
        static_cast<std::uint32_t>(gougeExcess), flags & kShownFlags, flags & FlagExtraValue ? extraValue : 0};
}
} // namespace Verifier
