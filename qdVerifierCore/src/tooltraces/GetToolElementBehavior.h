#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierUtil/src/Declarations.h"

namespace Verifier
{
/// What a part of the tool does. Throws for a part that doesn't exist.
const VerifierUtil::qdvToolElementBehavior& GetToolElementBehavior(
    const VerifierUtil::qdvToolBehavior& behavior, qdvToolElementType type);
} // namespace Verifier
