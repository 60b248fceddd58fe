#pragma once

#include "qdVerifierCore/src/state/qdvTimeTrackedToolBehaviorMap.h"

namespace Verifier
{
class qdvTool;

/// What is computed once for each tool of the tool list, and how each tool behaves.
class qdvAdditionalToolData
{
public:
    void PrecomputeNewTool(const qdvTool& tool);
    void Reset() { *this = {}; }

    qdvTimeTrackedToolBehaviorMap& GetToolBehaviors() { return m_toolBehaviors; }
    const qdvTimeTrackedToolBehaviorMap& GetToolBehaviors() const { return m_toolBehaviors; }

private:
    qdvTimeTrackedToolBehaviorMap m_toolBehaviors;
};
} // namespace Verifier
