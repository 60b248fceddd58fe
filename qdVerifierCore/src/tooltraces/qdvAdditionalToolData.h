#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/qdvTimeTrackedToolBehaviorMap.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "tools/Declarations.h"

#include <cstdint>
#include <map>
#include <unordered_map>
#include <vector>

namespace Verifier
{
struct qdvToolElementJoints;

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

        float reach = 0; ///< from the tip to the farthest point; 3e38 for wires
    };

    /// In the frame of the tool.
    struct ToolElementData
    {
        float boundingRadius = 0; ///< about the tip
        cadcam::qd3dBoundingBox<float> box;
    };

    /// Replaces all that was known of the tool's index. Throws for solids that the engine can't cut with, and for those
    /// that stand beside the tool's axis or are turned against it; then nothing changes.
    void PrecomputeNewTool(const qdvTool& tool);

    /// These throw for a tool that wasn't precomputed.
    const ToolData& GetToolData(std::int32_t toolIndex) const;
    bool HasZOverlappingElements(std::int32_t toolIndex) const;
    float GetDownwardsTolerance(std::int32_t toolIndex) const;

    /// 0 for tools that are no wires.
    float GetWireDiameter(std::int32_t toolIndex) const;

    bool HasToolElementData(const qdvToolElementId& id) const { return FindElement(id); }
    bool HasToolElementProfileData(const qdvToolElementId& id) const;
    bool HasExtrudedToolElementData(const qdvToolElementId& id) const;

    /// Whether the element has no volume, like the arbor of a drill that sits right in its chuck.
    bool IsEmpty(const qdvToolElementId& id) const;

    /// Null for elements that aren't round. Equal tools that follow each other share it.
    misc::qdAutoPointer<const qdvRevolvedToolElementProfileData> FindToolElementProfile(
        const qdvToolElementId& id) const;

    /// These throw for an element that has no such data.
    const ToolElementData& GetToolElementData(const qdvToolElementId& id) const;
    const qdvRevolvedToolElementProfileData& GetToolElementProfileData(const qdvToolElementId& id) const;
    const cadcam::qdExtrudedSolidDefinition<double>& GetExtrudedToolElementData(const qdvToolElementId& id) const;

    qdvTimeTrackedToolBehaviorMap& GetToolBehaviors() { return m_behaviors; }
    const qdvTimeTrackedToolBehaviorMap& GetToolBehaviors() const { return m_behaviors; }

    /// By the host's number of a tool, how much finer than others it wants refined what the tool has cut.
    std::map<std::int32_t, std::int32_t>& GetRefinePredefinitions() { return m_refinePredefinitions; }
    const std::map<std::int32_t, std::int32_t>& GetRefinePredefinitions() const { return m_refinePredefinitions; }

    void Reset() { *this = {}; }

private:
    struct Element
    {
        ToolElementData data;
        misc::qdAutoPointer<const qdvRevolvedToolElementProfileData> profile;
        misc::qdAutoPointer<const cadcam::qdExtrudedSolidDefinition<double>> extruded;
    };
    struct Tool
    {
        const cadcam::qdGenericTool* definition = nullptr; ///< which equal tools share; the tool keeps it
        ToolData data;
        float wireDiameter = 0;
        std::vector<Element> elements;
    };

    static void AddElement(Tool& tool, const qdvToolElement& element, const qdvToolElementJoints& joints);
    static Tool Precompute(const qdvTool& tool);
    static ToolData ComputeToolData(const qdvTool& tool, const std::vector<Element>& elements);
    const Tool* FindTool(std::int32_t toolIndex) const;
    const Element* FindElement(const qdvToolElementId& id) const;

    std::unordered_map<std::int32_t, Tool> m_tools;
    qdvTimeTrackedToolBehaviorMap m_behaviors;
    std::map<std::int32_t, std::int32_t> m_refinePredefinitions;
};
} // namespace Verifier
