#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>

namespace Verifier
{
/// The data of the surface at a nail point.
struct qdvVertexData
{
    enum Flags : std::uint32_t
    {
        FlagExtraValue = 0x4, ///< `extraValue` holds something
        FlagMarked = 0x8,     ///< cut in a collision, by a part of the tool that must not touch the stock
        FlagInitial = 0x10,   ///< not touched since the stock was made
        FlagRound = 0x40,     ///< part of a round surface: `extraValue` holds the normal to show
        FlagAdded = 0x80      ///< the end of material that a tool has added: `extraValue` holds its length on the nail
    };

    static constexpr std::int32_t kNoMove = -1;
    static constexpr std::int32_t kLastMove = 1073741822;
    static constexpr std::int32_t kNone = -1;               ///< no chunk, no gouge or excess
    static constexpr std::int32_t kNoMaterial = 0x7FFFFFFF; ///< in `gougeExcess`: no material there
    static constexpr std::uint32_t kLastTarget = 127;

    cadcam::qdTPoint3d<float> normal{0, 0, 1}; ///< in the nail's frame: z along the nail
    std::uint32_t moveWord = 0;                ///< bits 0 and 1: the part of the tool; above them the move number + 1
    std::int32_t chunkId = kNone;
    std::int32_t gougeExcess = kNone; ///< deviation from a target part and the number of this target, packed
    std::uint32_t extraValue = 0;
    std::uint32_t flags = 0;

    std::int32_t GetMove() const { return static_cast<std::int32_t>(moveWord >> 2) - 1; }
    bool HasMove() const { return moveWord >> 2 != 0; }

    /// Sets the move and keeps the part. A negative number means no move. Throws for numbers above `kLastMove`.
    void SetMove(std::int32_t move);

    /// 0 flute, 1 shaft, 2 arbor, 3 holder.
    std::uint32_t GetPart() const { return moveWord & 3; }
    void SetPart(std::uint32_t part) { moveWord = (moveWord & ~3u) | (part & 3); }

    /// Distance from the surface of the target part, below 0 inside it. NaN if it isn't known or there is no material.
    float GetDeviation() const;
    std::uint32_t GetDeviationTarget() const { return static_cast<std::uint32_t>(gougeExcess) & kLastTarget; }
    bool HasDeviation() const { return gougeExcess != kNone && gougeExcess != kNoMaterial; }

    /// Throws for distances beyond 8192.
    void SetGougeExcess(float deviation, std::uint32_t target);

    /// The normal for pictures and for the host. Where a coarse mesh imitates a round surface, it is the normal of the
    /// round surface, while `normal` fits the triangles. Both point to the same side along the nail.
    cadcam::qdTPoint3d<float> GetShownNormal() const;
    void SetShownNormal(const cadcam::qdTPoint3d<float>& unitNormal);

    /// How far the material that ends here was added by a tool, along the nail. 0 if it was there from the beginning.
    float GetAddedLength() const;
    void SetAddedLength(float length);

    void SetFlags(std::uint32_t mask, bool on) { flags = on ? flags | mask : flags & ~mask; }

    /// Whether two surfaces look the same. An extra value that isn't set and internal flags don't matter.
    friend bool operator==(const qdvVertexData& a, const qdvVertexData& b)
    {
        return a.normal == b.normal && a.GetKey() == b.GetKey();
    }

    /// Any order that puts equal data side by side, also if a normal is NaN.
    friend bool operator<(const qdvVertexData& a, const qdvVertexData& b) { return a.GetKey() < b.GetKey(); }

private:
    std::array<std::uint32_t, 8> GetKey() const;
};

static_assert(sizeof(qdvVertexData) == 32);
} // namespace Verifier
