#pragma once

#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"

namespace Verifier
{
/// Finds the boxes around what the parts of a tool sweep, move after move. It keeps what it knows of the last tool.
class qdvSweptBoxFinder
{
public:
    using Boxes = std::vector<qdSweepBBox::Box>;

    struct Move
    {
        const qdvToolTrace& trace;
        const qdvAdditionalMoveParameters& parameters;
        const qdvTool& tool;
        const VerifierUtil::qdvToolBehavior& behavior;
        const qdvCollisionHandling::SafetyDistances& safetyDistances;
        VerifierUtil::TurningRotaryAxis turningAxis;
        EccentricSettings eccentric{};
    };

    /// Without the empty ones, and without those of parts that do nothing in the move unless they are wanted. They stay
    /// as they are until the next call.
    const Boxes& Find(const Move& move, const qdvAdditionalToolData& toolData, const qdvWorkpiece& workpiece,
        bool includeInactiveElements = false);
    const Boxes& Find(const qdvSimulationList& simulation, std::uint64_t index, const qdvWorkpiece& workpiece,
        bool includeInactiveElements = false, const EccentricSettings& eccentric = {});

    /// To be called when tools go: a new one may get the address of an old one.
    void ForgetTool() { m_tool = nullptr; }

private:
    const qdvTool* m_tool = nullptr;
    std::vector<qdSweepBBox::SweptElement> m_elements; ///< of the tool
    qdSweepBBox::SweptBoxes m_boxes;
};
} // namespace Verifier
