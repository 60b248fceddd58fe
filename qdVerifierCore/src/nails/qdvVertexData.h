#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>

namespace Verifier
{
/// What is known of the surface at a nail point.
struct qdvVertexData
{
    enum Flags : std::uint32_t
    {
        FlagExtraValue = 0x4, ///< `extraValue` holds something
        FlagMarked = 0x8,     ///< cut by a part of the tool that must not touch anything
        FlagInitial = 0x10,   ///< not touched since the stock was made
        FlagRound = 0x40      ///< stands for a round surface: the extra value says how that looks
    };

    static constexpr std::int32_t kNoMove = -1;
    static constexpr std::int32_t kLastMove = 1073741822;
    static constexpr std::int32_t kNone = -1;               ///< no chunk, no gouge or excess
    static constexpr std::int32_t kNoMaterial = 0x7FFFFFFF; ///< instead of a gouge or excess
    static constexpr std::uint32_t kLastTarget = 127;

    cadcam::qdTPoint3d<float> normal{0, 0, 1}; ///< in the nail's frame: z along the nail
    std::uint32_t moveWord = 0;                ///< bits 0 and 1: the part of the tool; above them the move number + 1
    std::int32_t chunkId = kNone;
    std::int32_t gougeExcess = kNone; ///< packed deviation and target
    std::uint32_t extraValue = 0;
    std::uint32_t flags = 0;

    std::int32_t GetMove() const { return static_cast<std::int32_t>(moveWord >> 2) - 1; }
    bool HasMove() const { return moveWord >> 2 != 0; }

    /// Keeps the part; a negative number stands for no move. Throws for a number above `kLastMove`.
    void SetMove(std::int32_t move);

    /// 0 flute, 1 shaft, 2 arbor, 3 holder.
    std::uint32_t GetPart() const { return moveWord & 3; }
    void SetPart(std::uint32_t part) { moveWord = (moveWord & ~3u) | (part & 3); }

    /// How far the point lies from the surface of a target, below 0 inside it; NaN where that isn't known or there is
    /// no material.
    float GetDeviation() const;
    std::uint32_t GetDeviationTarget() const { return static_cast<std::uint32_t>(gougeExcess) & kLastTarget; }
    bool HasDeviation() const { return gougeExcess != kNone && gougeExcess != kNoMaterial; }

    /// Throws for a distance beyond 8192.
    void SetGougeExcess(float deviation, std::uint32_t target);

    /// The normal to draw and to tell the host. Other than `normal` it doesn't fit the shape, but the one that a coarse
    /// mesh stands for. It looks to the same side of the nail.
    cadcam::qdTPoint3d<float> GetShownNormal() const;
    void SetShownNormal(const cadcam::qdTPoint3d<float>& unitNormal);

    void SetFlags(std::uint32_t mask, bool on) { flags = on ? flags | mask : flags & ~mask; }

    /// Whether the surface looks the same: an extra value that isn't set doesn't count, nor do the internal flags.
    friend bool operator==(const qdvVertexData& a, const qdvVertexData& b)
    {
        return a.normal == b.normal && a.GetKey() == b.GetKey();
    }

    /// An order without meaning that brings equal data together, also where a normal isn't a number.
    friend bool operator<(const qdvVertexData& a, const qdvVertexData& b) { return a.GetKey() < b.GetKey(); }

private:
    std::array<std::uint32_t, 8> GetKey() const;
};

static_assert(sizeof(qdvVertexData) == 32);
} // namespace Verifier
