/*
 * Turns a position in a PerToolPart array back into its part, the reverse of ToIndex: 0 gives
 * Flute and 3 gives Holder.
 */
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"

#include "foundation/Require.h"

namespace Verifier
{
qdvToolElementType FromIndex(std::size_t index)
{
    misc::Require(index <= 3, "Index out of range in qdvToolElementType::FromIndex!");
    return static_cast<qdvToolElementType>(index + 1);
}
} // namespace Verifier
