#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"

#include "foundation/qdException.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

namespace Verifier
{
qdvToolElementType ToToolElementType(std::int32_t index)
{
    if (index < 0 || index > 3)
        misc::ThrowException("Index out of range in qdvToolElementType::FromIndex!");
    return static_cast<qdvToolElementType>(index + 1);
}

const VerifierUtil::qdvToolElementBehavior& GetToolElementBehavior(
    const VerifierUtil::qdvToolBehavior& behavior, qdvToolElementType type)
{
    switch (type)
    {
    case qdvToolElementType::Flute:
        return behavior.Flute;
    case qdvToolElementType::Shaft:
        return behavior.Shaft;
    case qdvToolElementType::Arbor:
        return behavior.Arbor;
    case qdvToolElementType::Holder:
        return behavior.Holder;
    }
    misc::ThrowException("Unknown tool element type in GetToolElementBehavior!");
}
} // namespace Verifier
