#pragma once

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <cstdint>

namespace Verifier
{
/// The data that a move writes to every nail point that it creates.
struct qdvMoveConstantVertexData
{
    std::int32_t move = qdvVertexData::kNoMove;
    std::int32_t tool = -1;            ///< stored instead of the move if the history of cuts isn't kept
    std::uint32_t part = 1;            ///< 1 flute, 2 shaft, 3 arbor, 4 holder
    bool isMarked = false;             ///< the points are marked as collisions
    bool keepsMarks = false;           ///< if `isMarked` is false: old collision marks stay
    bool completes = false;            ///< only nails that this move has already cut change
    RemovedVolumes* removed = nullptr; ///< gets the removed volume; null if nobody wants it

    /// Move and part, packed into one word. Throws if the move number is too large.
    std::uint32_t GetMoveWord() const;

    void ApplyTo(qdvVertexData& data) const;

    friend bool operator==(const qdvMoveConstantVertexData&, const qdvMoveConstantVertexData&) = default;
};
} // namespace Verifier
