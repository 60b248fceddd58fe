/*
 * Finds a move's boxes in three steps: describe the tool's elements, decide what turns, then
 * compute the boxes from both. The overload for a simulation list looks the move up and forwards
 * it, so both share the prepared elements and the result buffer.
 */
#include "qdVerifierCore/src/intersection/qdvSweptBoxFinder.h"

#include "qdVerifierCore/src/tooltraces/qdvTool.h"

namespace Verifier
{
const qdvSweptBoxFinder::Boxes& qdvSweptBoxFinder::Find(const Move& move, const qdvAdditionalToolData& toolData,
    const qdvWorkpiece& workpiece, bool includeInactiveElements)
{
    // Only the tool's address is compared, so the elements stay as they are until another tool
    // comes or `ForgetTool` resets the pointer.
    if (m_tool != &move.tool)
        m_elements = qdSweepBBox::DescribeElements(move.tool, toolData);
    // Set after the elements are ready: if describing them throws, the new tool isn't paired with
    // the elements of the old one.
    m_tool = &move.tool;
    const qdvMoveSpindle spindle = FindMoveSpindle(
        move.trace, move.parameters, move.tool, move.behavior, workpiece, move.turningAxis, move.eccentric);
    qdSweepBBox::Compute(m_boxes, move.trace, move.parameters, m_elements,
        {workpiece, move.behavior, move.safetyDistances, spindle, toolData.GetToolData(move.tool.GetIndex()).reach},
        includeInactiveElements);
    return m_boxes.elementBoxes;
}

const qdvSweptBoxFinder::Boxes& qdvSweptBoxFinder::Find(const qdvSimulationList& simulation, std::uint64_t index,
    const qdvWorkpiece& workpiece, bool includeInactiveElements, const EccentricSettings& eccentric)
{
    const auto [move, tool, behavior, tracked, number] = simulation.GetMove(index);
    return Find(
        {move.GetTrace(), move.GetParameters(), tool, behavior, tracked.safetyDistances, tracked.rotaryAxis, eccentric},
        simulation.GetAdditionalToolData(), workpiece, includeInactiveElements);
}
} // namespace Verifier
