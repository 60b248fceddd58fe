#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/src/names/Declarations.h"

namespace Verifier
{
/// Makes the intersectors that cut a tool element.
namespace qdvSolidIntersectorFactory
{
/// Has one for every convex solid of the element. The options' offset grows or shrinks them.
misc::qdAutoPointer<qdvSolidIntersectorInterface> CreateIntersector(
    const qdvSolidIntersectorStaticOptions& options, const qdvRevolvedToolElementProfileData& profile, qdvBoard& board);
} // namespace qdvSolidIntersectorFactory
} // namespace Verifier
