/*
 * Packs a move's number, or its tool's if one is set, together with its part for storage in nail
 * points.
 */
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"

namespace Verifier
{
std::uint32_t qdvMoveConstantVertexData::GetMoveWord() const
{
    qdvVertexData data;
    data.SetMove(tool >= 0 ? tool : move);
    // Parts count from 1 but are stored from 0.
    data.SetPart(part - 1);
    return data.moveWord;
}

void qdvMoveConstantVertexData::ApplyTo(qdvVertexData& data) const
{
    data.moveWord = GetMoveWord();
    if (isMarked || !keepsMarks)
        data.SetFlags(qdvVertexData::FlagMarked, isMarked);
}
} // namespace Verifier
