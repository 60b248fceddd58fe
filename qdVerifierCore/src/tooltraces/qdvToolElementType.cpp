#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"

#include "foundation/qdException.h"

namespace Verifier
{
qdvToolElementType FromIndex(std::size_t index)
{
    if (index > 3)
        misc::ThrowException("Index out of range in qdvToolElementType::FromIndex!");
    return static_cast<qdvToolElementType>(index + 1);
}
} // namespace Verifier
