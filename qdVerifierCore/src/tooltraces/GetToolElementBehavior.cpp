#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"

#include "foundation/qdException.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

namespace Verifier
{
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
