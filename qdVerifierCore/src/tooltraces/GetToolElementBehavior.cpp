/*
 * Looks up an element type's behaviour, using the type's index as its place among the parts. A
 * type beyond the last part throws.
 */
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"

#include "foundation/qdException.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

namespace Verifier
{
const VerifierUtil::qdvToolElementBehavior& GetToolElementBehavior(
    const VerifierUtil::qdvToolBehavior& behavior, qdvToolElementType type)
{
    if (ToIndex(type) < behavior.GetParts().size())
        return *behavior.GetParts()[ToIndex(type)];
    misc::ThrowException("Unknown tool element type in GetToolElementBehavior!");
}
} // namespace Verifier
