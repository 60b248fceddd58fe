#include "qdVerifierCore/src/intersection/qdvSweptBoxFinder.h"

#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalMoveParameters.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

#include <algorithm>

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
    const auto isChecked = [&move](const qdSweepBBox::SweptElement& element)
    {
        const VerifierUtil::qdvToolElementBehavior& ofPart = GetToolElementBehavior(move.behavior, element.type);
        return ofPart.IsCollisionChecked || ofPart.IsSafetyDistanceChecked;
    };
    return Find(move, workpiece, std::ranges::any_of(m_elements, isChecked));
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
    const qdvMoveSpindle spindle =
        FindMoveSpindle(move.trace, move.parameters, move.tool, move.behavior, workpiece, move.turningAxis);
    qdSweepBBox::Compute(m_boxes, move.trace, move.parameters, m_elements,
        {workpiece, move.behavior, move.safetyDistances, spindle}, includeInactiveElements);
    return m_boxes.elementBoxes;
}
} // namespace Verifier
