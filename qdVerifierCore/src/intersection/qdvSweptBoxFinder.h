#pragma once

#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"

namespace Verifier
{
/// Computes the boxes around what the parts of a tool sweep, for one move after the other. Successive moves of the same
/// tool are faster, as the tool's data is only prepared once.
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

    /// The boxes of a move. Empty boxes are left out, and so are those of parts that do nothing in this move, unless
    /// `includeInactiveElements` is set. The result is valid until the next call.
    const Boxes& Find(const Move& move, const qdvAdditionalToolData& toolData, const qdvWorkpiece& workpiece,
        bool includeInactiveElements = false);
    const Boxes& Find(const qdvSimulationList& simulation, std::uint64_t index, const qdvWorkpiece& workpiece,
        bool includeInactiveElements = false, const EccentricSettings& eccentric = {});

    /// Must be called when tools are deleted: a new one may get the address of an old one.
    void ForgetTool() { m_tool = nullptr; }

private:
    const qdvTool* m_tool = nullptr;
    std::vector<qdSweepBBox::SweptElement> m_elements; ///< elements of the last tool
    qdSweepBBox::SweptBoxes m_boxes;
};
} // namespace Verifier
