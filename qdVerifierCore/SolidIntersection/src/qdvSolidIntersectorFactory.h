#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorCollection.h"

namespace Verifier
{
class qdvBoard;
class qdvRevolvedToolElementProfileData;

/// Makes the intersectors that cut a tool element.
namespace qdvSolidIntersectorFactory
{
/// One intersector for every convex solid of the element. The options' offset grows or shrinks them.
misc::qdAutoPointer<qdvSolidIntersectorCollection> CreateIntersectors(
    const qdvSolidIntersectorStaticOptions& options, const qdvRevolvedToolElementProfileData& profile, qdvBoard& board);
} // namespace qdvSolidIntersectorFactory
} // namespace Verifier
