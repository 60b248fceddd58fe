#pragma once

#include "qdVerifierCore/src/history/ChangeMap.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

namespace Verifier
{
/// Which behavior each tool of the tool list had from which move on.
class qdvTimeTrackedToolBehaviorMap : public ChangeMap<VerifierUtil::qdvToolBehavior>
{
public:
    using Behavior = VerifierUtil::qdvToolBehavior;

    qdvTimeTrackedToolBehaviorMap();

    /// Both throw for a tool that had no behavior by then. The references hold until the map changes.
    const Behavior& Get(std::int32_t toolIndex, std::uint64_t moveIndex) const;
    const Behavior& GetLast(std::int32_t toolIndex) const;
};
} // namespace Verifier
