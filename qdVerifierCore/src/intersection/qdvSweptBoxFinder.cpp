#include "qdVerifierCore/src/intersection/qdvSweptBoxFinder.h"

#include "qdVerifierCore/src/tooltraces/qdvTool.h"

namespace Verifier
{
const qdvSweptBoxFinder::Boxes& qdvSweptBoxFinder::FindForAllParts(
    const Move& move, const qdvAdditionalToolData& toolData, const qdvWorkpiece& workpiece)
{
    DescribeTool(move.tool, toolData);
    return Find(move, workpiece, true);
}

const qdvSweptBoxFinder::Boxes& qdvSweptBoxFinder::FindForSimulation(
    const Move& move, const qdvAdditionalToolData& toolData, const qdvWorkpiece& workpiece)
{
    DescribeTool(move.tool, toolData);
    return Find(move, workpiece, false);
}

void qdvSweptBoxFinder::DescribeTool(const qdvTool& tool, const qdvAdditionalToolData& toolData)
{
    if (m_tool == &tool)
        return;
    m_elements = qdSweepBBox::DescribeElements(tool, toolData);
    m_tool = &tool;
}

const qdvSweptBoxFinder::Boxes& qdvSweptBoxFinder::Find(
    const Move& move, const qdvWorkpiece& workpiece, bool includeInactiveElements)
{
    const qdvMoveSpindle spindle = FindMoveSpindle(
        move.trace, move.parameters, move.tool, move.behavior, workpiece, move.turningAxis, move.eccentric);
    qdSweepBBox::Compute(m_boxes, move.trace, move.parameters, m_elements,
        {workpiece, move.behavior, move.safetyDistances, spindle}, includeInactiveElements);
    return m_boxes.elementBoxes;
}
} // namespace Verifier
