#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/src/names/Declarations.h"

namespace Verifier
{
/// Makes the intersectors that cut a tool element.
namespace qdvSolidIntersectorFactory
{
/// Divides the element's profile into convex solids, grown or shrunk by the options' offset, and makes one intersector
/// for each. They are used together as one.
misc::qdAutoPointer<qdvSolidIntersectorInterface> CreateIntersector(
    const qdvSolidIntersectorStaticOptions& options, const qdvRevolvedToolElementProfileData& profile, qdvBoard& board);
} // namespace qdvSolidIntersectorFactory
} // namespace Verifier
