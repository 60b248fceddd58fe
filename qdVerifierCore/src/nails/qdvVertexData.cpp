/*
 * Packs the surface data of a nail point into 32-bit words and reads it back. A flag tells what
 * `extraValue` holds, so the setters write the value and its flags together and the getters check
 * both flags before they decode it. GetKey gathers the words that comparisons use.
 */
#include "qdVerifierCore/src/nails/qdvVertexData.h"

#include "foundation/Require.h"
#include "qdverifiermath/PackFloat25.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
// Seven bits hold targets up to 127 and leave 25 bits for the deviation.
constexpr int kTargetBits = 7;
constexpr float kShownNormalSteps = 32767; ///< the two coordinates across the nail are stored in 16 bits each
} // namespace

void qdvVertexData::SetMove(std::int32_t move)
{
    // The largest move plus 1 is 2^30 - 1, which just fills the 30 bits above the part.
    misc::Require(move <= kLastMove, "Verifier::qdvVertexData::SetMove: Cannot handle more than 1073741822 moves!");
    // Move 5 with part 2 is stored as 6 * 4 + 2 = 26, and 0 is left for no move.
    const std::uint32_t number = move < 0 ? 0 : static_cast<std::uint32_t>(move) + 1;
    moveWord = number << 2 | (moveWord & 3);
}

float qdvVertexData::GetDeviation() const
{
    // The unsigned shift fills with zeros, so a set top bit doesn't spread into the unpacked
    // value.
    return HasDeviation() ? UnpackFloat25(static_cast<std::uint32_t>(gougeExcess) >> kTargetBits)
                          : std::numeric_limits<float>::quiet_NaN();
}

void qdvVertexData::SetGougeExcess(float deviation, std::uint32_t target)
{
    constexpr float kLargest = 8192;
    // A NaN fails this comparison too.
    misc::Require(std::abs(deviation) <= kLargest, "Verifier::qdvVertexData::SetGougeExcess: Gouge excess overflow!");
    gougeExcess = static_cast<std::int32_t>(PackFloat25(deviation) << kTargetBits | (target & kLastTarget));
}

cadcam::qdTPoint3d<float> qdvVertexData::GetShownNormal() const
{
    constexpr std::uint32_t kHasOne = FlagExtraValue | FlagRound;
    if ((flags & kHasOne) != kHasOne)
        return normal;
    const float side = std::copysign(1.0f, normal.z);
    const float x = static_cast<std::int16_t>(extraValue & 0xffff) / kShownNormalSteps;
    const float y = static_cast<std::int16_t>(extraValue >> 16) / kShownNormalSteps;
    // Rounded coordinates can make the radicand slightly negative, which would give NaN without
    // the limit.
    return cadcam::qdTPoint3d<float>{x, y, std::sqrt(std::max(0.0f, 1 - x * x - y * y))} * side;
}

/// Stores the normal as if the surface looked up. So it turns together with `normal` when the surface is flipped.
void qdvVertexData::SetShownNormal(const cadcam::qdTPoint3d<float>& unitNormal)
{
    // With `normal.z` below 0, an x of 0.6 is stored as -19660, and GetShownNormal multiplies by
    // -1 again.
    const float steps = std::copysign(kShownNormalSteps, normal.z);
    const auto pack = [steps](float x) { return static_cast<std::uint16_t>(std::lround(x * steps)); };
    extraValue = pack(unitNormal.x) | std::uint32_t{pack(unitNormal.y)} << 16;
    SetFlags(FlagExtraValue | FlagRound, true);
}

float qdvVertexData::GetAddedLength() const
{
    constexpr std::uint32_t kHasOne = FlagExtraValue | FlagAdded;
    return (flags & kHasOne) == kHasOne ? std::bit_cast<float>(extraValue) : 0;
}

void qdvVertexData::SetAddedLength(float length)
{
    extraValue = std::bit_cast<std::uint32_t>(length);
    SetFlags(FlagExtraValue | FlagAdded, true);
}

std::array<std::uint32_t, 8> qdvVertexData::GetKey() const
{
    constexpr std::uint32_t kShownFlags = 0x1 | FlagExtraValue | FlagMarked;
    const auto toBits = [](float x) { return std::bit_cast<std::uint32_t>(x + 0.0f); }; // -0 becomes 0
    return {toBits(normal.x), toBits(normal.y), toBits(normal.z), moveWord, static_cast<std::uint32_t>(chunkId),
        static_cast<std::uint32_t>(gougeExcess), flags & kShownFlags, flags & FlagExtraValue ? extraValue : 0};
}
} // namespace Verifier
