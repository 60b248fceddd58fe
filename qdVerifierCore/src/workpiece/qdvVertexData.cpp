#include "qdVerifierCore/src/workpiece/qdvVertexData.h"

#include "foundation/qdException.h"

namespace Verifier
{
void qdvVertexData::SetMove(std::int32_t move)
{
    if (move > kLastMove)
        misc::ThrowException("Verifier::qdvVertexData::SetMove: Cannot handle more than 1073741822 moves!");
    const std::uint32_t number = move < 0 ? 0 : static_cast<std::uint32_t>(move) + 1;
    moveWord = number << 2 | (moveWord & 3);
}
} // namespace Verifier
