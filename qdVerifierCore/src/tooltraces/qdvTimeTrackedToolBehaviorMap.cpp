/*
 * Finds the behavior of a tool at a move, or its last one, in the history kept by the base class,
 * and throws with the caller's name when there is none.
 */
#include "qdVerifierCore/src/tooltraces/qdvTimeTrackedToolBehaviorMap.h"

#include "foundation/Require.h"

namespace Verifier
{
namespace
{
// The lookups give a pointer that is null when nothing was found, so it is checked before it
// becomes a reference.
const VerifierUtil::qdvToolBehavior& Defined(const VerifierUtil::qdvToolBehavior* behavior, const char* message)
{
    misc::Require(behavior, message);
    return *behavior;
}
} // namespace

qdvTimeTrackedToolBehaviorMap::qdvTimeTrackedToolBehaviorMap() : ChangeMap("Verifier::qdvTimeTrackedToolBehaviorMap") {}

auto qdvTimeTrackedToolBehaviorMap::Get(std::int32_t toolIndex, std::uint64_t moveIndex) const -> const Behavior&
{
    return Defined(FindValue(toolIndex, moveIndex),
        "Verifier::qdvTimeTrackedToolBehaviorMap::Get: Tool behavior is not defined yet.");
}

auto qdvTimeTrackedToolBehaviorMap::GetLast(std::int32_t toolIndex) const -> const Behavior&
{
    return Defined(FindLastValue(toolIndex),
        "Verifier::qdvTimeTrackedToolBehaviorMap::GetLast: Tool behavior is not defined yet.");
}
} // namespace Verifier
