#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/state/qdvTimeTrackedToolBehaviorMap.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"

#include <cstdint>
#include <unordered_map>

namespace Verifier
{
class qdvRevolvedToolElementProfileData;
class qdvTool;

/// What every move asks of a tool, computed once when the tool comes. Threads that cut only read it.
class qdvAdditionalToolData
{
public:
    struct ToolData
    {
        /// Solids stand beside each other instead of on each other.
        bool hasZOverlappingElements = false;

        /// How far the tool reaches beside its cutting part: above 0 for other parts within it, below 0 for wider ones.
        float downwardsTolerance = 0;
    };

    /// In the frame of the tool.
    struct ToolElementData
    {
        float boundingRadius = 0; ///< about the tip
        cadcam::qd3dBoundingBox<float> box;
    };

    void PrecomputeNewTool(const qdvTool& tool);

    /// These throw for a tool or element that wasn't precomputed.
    const ToolData& GetToolData(std::int32_t toolIndex) const;
    const ToolElementData& GetToolElementData(const qdvToolElementId& id) const;
    const qdvRevolvedToolElementProfileData& GetToolElementProfileData(const qdvToolElementId& id) const;

    bool HasToolElementData(const qdvToolElementId& id) const { return m_elements.contains(id); }
    bool HasToolElementProfileData(const qdvToolElementId& id) const { return m_profiles.contains(id); }

    /// 0 for tools that are no wires.
    float GetWireDiameter(std::int32_t toolIndex) const;

    qdvTimeTrackedToolBehaviorMap& GetToolBehaviors() { return m_behaviors; }
    const qdvTimeTrackedToolBehaviorMap& GetToolBehaviors() const { return m_behaviors; }

    void Reset() { *this = {}; }

private:
    class SolidDispatcher;

    ToolData ComputeToolData(const qdvTool& tool) const;

    std::unordered_map<std::int32_t, ToolData> m_tools;
    std::unordered_map<qdvToolElementId, ToolElementData> m_elements;
    std::unordered_map<qdvToolElementId, misc::qdAutoPointer<const qdvRevolvedToolElementProfileData>> m_profiles;
    std::unordered_map<std::int32_t, float> m_wireDiameters;
    qdvTimeTrackedToolBehaviorMap m_behaviors;
};
} // namespace Verifier
