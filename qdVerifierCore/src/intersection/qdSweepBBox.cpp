/*
 * Computes boxes that enclose what the parts of a tool sweep during one move. DescribeElements
 * reduces a tool to simple shapes, and its result serves for all moves of that tool. For each
 * move, Compute replaces the trace by straight pieces, picks the elements that matter and joins
 * their boxes. ComputeForToolElement chooses the kind of sweep by the spindle's mode and adds the
 * margin last.
 */
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalMoveParameters.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvCollisionHandling.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

namespace Verifier::qdSweepBBox
{
namespace
{
/// How much larger than the swept shape the box must be.
float GetMargin(float tolerance, const SweptElement& element, const SweepContext& context)
{
    // The tolerance applies to every element, because the straight pieces may leave the real trace
    // by that much. With a tolerance of 0.01 and a checked safety distance of 2, the margin is
    // 2.01.
    const bool isChecked = GetToolElementBehavior(context.behavior, element.type).IsSafetyDistanceChecked;
    return isChecked ? tolerance + context.safetyDistances.GetForToolElement(element.type) : tolerance;
}

qdvDebugDrawGroup& GetDebugGroup()
{
    return qdvDebugDrawGroup::Get("sweepBBoxes");
}

/// Draws the element's box at both ends of the movement (yellow), the swept box (red), and the number of the tool part.
void Show(const SweptElement& element, const Pieces& pieces, const Box& swept)
{
    qdvDebugDrawGroup& group = GetDebugGroup();
    const std::wstring part = std::to_wstring(ToIndex(element.type));
    group.AddBox(swept, qdvDebugDrawGroup::kRed);
    group.AddText(swept.max, part, qdvDebugDrawGroup::kRed);
    if (!element.box.IsValid())
        return;
    // The first piece's start and the last piece's end are the ends of the whole move, so there
    // must be at least one piece.
    for (const Frame& frame : {pieces.front().GetStartPosition(), pieces.back().GetEndPosition()})
    {
        group.AddBox(element.box, qdvDebugDrawGroup::kYellow, 1, frame);
        group.AddText(frame.Transform(element.box.max), part, qdvDebugDrawGroup::kYellow);
    }
}
} // namespace

std::vector<SweptElement> DescribeElements(const qdvTool& tool, const qdvAdditionalToolData& toolData)
{
    std::vector<SweptElement> elements;
    for (const qdvToolElement& element : tool.GetElements())
    {
        const qdvToolElementId id = element.GetId();
        // Elements without data are left out, so an index into the result need not match one into
        // the tool's elements.
        if (!toolData.HasToolElementData(id))
            continue;
        SweptElement& swept = elements.emplace_back();
        swept.type = element.GetType();
        swept.box = toolData.GetToolElementData(id).box;
        // A profile takes precedence: a diameter of 10, a lowest height of 2 and a span of 30 give
        // a cylinder of radius 5 from 2 to 32. The box stays set beside it, but
        // ComputeElementSweep prefers a cylinder whose radius is above zero. Only an element with
        // neither profile nor valid box counts as a wire.
        if (toolData.HasToolElementProfileData(id))
        {
            const qdvRevolvedToolElementProfileData& profile = toolData.GetToolElementProfileData(id);
            const float bottom = profile.GetLowestHeight();
            swept.cylinder = {profile.GetDiameter() / 2, bottom, bottom + profile.GetHeightSpan()};
        }
        else if (!swept.box.IsValid())
            swept.wireDiameter = toolData.GetWireDiameter(tool.GetIndex());
    }
    return elements;
}

void Compute(SweptBoxes& result, const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters,
    std::span<const SweptElement> elements, const SweepContext& context, bool includeInactiveElements)
{
    // Reset before the check of the move number, so that a rejected move does not keep the boxes
    // of the one before.
    result.box = {};
    result.elementBoxes.clear();
    result.pieces.clear();
    if (parameters.moveNumber < 0)
    {
        LogLine() << "moveNumber must not be smaller 0!";
        return;
    }

    const float tolerance =
        ToolTraceUtil::ConvertToGeneralLinearToolTrace(trace, result.pieces, context.workpiece, context.reach);
    const bool isShown = qdDebugSettings::GetDebugSweepBBoxes();
    if (isShown)
        GetDebugGroup().Clear(); // only the last move is of interest
    for (const SweptElement& element : elements)
    {
        const VerifierUtil::qdvToolElementBehavior& ofPart = GetToolElementBehavior(context.behavior, element.type);
        // The first two conditions depend on whether the move is rapid, so the same element can
        // count in one move and be skipped in the next.
        const bool isActive = ofPart.GetMode(parameters.isRapid) != VerifierUtil::qdvMaterialMode::None ||
                              ofPart.MustNotTouch(parameters.isRapid) || ofPart.IsSafetyDistanceChecked;
        if (!isActive && !includeInactiveElements)
            continue;
        const Box box = ComputeForToolElement(result.pieces, tolerance, element, context);
        if (!box.IsValid())
            continue;
        // Skipped elements leave no gap here, so the position of a box does not tell which element
        // it belongs to.
        result.elementBoxes.push_back(box);
        result.box.Extend(box);
        if (isShown)
            Show(element, result.pieces, box);
    }
}

Box ComputeForToolElement(
    const Pieces& pieces, float tolerance, const SweptElement& element, const SweepContext& context)
{
    const Box& stockBox = context.workpiece.GetStockBox();
    const qdvMoveSpindle& spindle = context.spindle;
    // An eccentric sweep comes back already turned about the tool's spindle axis, while the
    // turning below is about a stock axis through the origin.
    Box box = spindle.mode == qdvMoveMode::EccentricTurning ? ComputeEccentricElementSweep(pieces, element, stockBox,
                                                                  spindle.toolAxisPosition, spindle.toolAxisDirection)
                                                            : ComputeElementSweep(pieces, element, stockBox);
    if (spindle.mode == qdvMoveMode::Turning)
        box = ComputeTurnedBox(box, spindle.stockAxis);
    // The margin must come after the turning, or it would grow with the diagonal. Turning a box
    // from 0 to 3 and 0 to 4 about Z gives the radius 5, and a margin of 1 makes it 6; added
    // first, it would give about 6.4.
    const float margin = GetMargin(tolerance, element, context);
    return box.Grown(margin);
}
} // namespace Verifier::qdSweepBBox
