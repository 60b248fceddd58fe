#pragma once

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <cstdint>

namespace Verifier
{
/// What a move stamps on every nail point that it makes.
struct qdvMoveConstantVertexData
{
    std::int32_t move = qdvVertexData::kNoMove;
    std::int32_t tool = -1;            ///< stands in place of the move, where the history of cuts is not kept
    std::uint32_t part = 1;            ///< 1 flute, 2 shaft, 3 arbor, 4 holder
    bool isMarked = false;             ///< the points get the mark
    bool keepsMarks = false;           ///< without the mark: the points keep the one they have, instead of losing it
    bool completes = false;            ///< only nails that already have the stamp change
    RemovedVolumes* removed = nullptr; ///< hears how much material the move takes, if somebody wants to know

    /// The packed word of move and part; throws when the move number is too large.
    std::uint32_t GetMoveWord() const;

    void ApplyTo(qdvVertexData& data) const;

    friend bool operator==(const qdvMoveConstantVertexData&, const qdvMoveConstantVertexData&) = default;
};
} // namespace Verifier
