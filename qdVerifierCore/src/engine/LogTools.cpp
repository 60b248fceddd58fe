/*
 * Writes the tools, tool behaviors and moves that the engine receives into the log as lines of
 * text. Debug settings decide what appears, and each public function asks them first, so that
 * nothing is formatted in vain. A small visitor finds the kind of a tool, a larger one describes
 * its dimensions. Positions and orientations go through two shared helpers, so that they look
 * alike in all lines.
 */
#include "qdVerifierCore/src/engine/LogTools.h"

#include "foundation/ClassicStream.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"
#include "tools/qdToolBranchVisitor.h"
#include "tools/qdToolLoggerVisitor.h"
#include "tools/qdWireTool.h"

#include <sstream>

namespace Verifier
{
namespace
{
// After AcceptVisitor, `name` points to a literal, so it stays valid without a copy.
class FamilyNamer : public cadcam::qdToolBranchVisitor
{
public:
    void Visit(const cadcam::qdRevolvedTool&) override { name = "revolved"; }
    void Visit(const cadcam::qdExtrudedTool&) override { name = "extruded"; }
    void Visit(const cadcam::qdSawingTool&) override { name = "sawing"; }
    void Visit(const cadcam::qdGenericTool&) override { name = "generic"; }
    void Visit(const cadcam::qdOpticDiamondTool&) override { name = "optic diamond tool"; }
    void Visit(const cadcam::qdWireTool& tool) override { name = tool.HasInfiniteLength() ? "wire" : "laser(wire)"; }
    void Default() override { name = "unknown"; }

    // Stays when there is no tool to visit: LogTool(nullptr, 5) logs "SetTool(NULL, 5)".
    const char* name = "NULL";
};

std::string ToText(const qdvToolTrace::Vector& v)
{
    auto text = misc::ClassicStream<std::ostringstream>();
    // Eight digits instead of the stream's usual six: 123.45678 would otherwise appear as 123.457.
    text.precision(8);
    text << "[" << v.x << ", " << v.y << ", " << v.z << "]";
    return text.str();
}

std::string GetOrientation(const qdvToolTrace::Frame& frame)
{
    auto text = misc::ClassicStream<std::ostringstream>();
    text.precision(8);
    text << ToText(frame.GetAxis()) << " / Roll " << frame.GetRollAngleDegrees();
    return text.str();
}
} // namespace

void LogTool(const cadcam::qdTool* tool, std::int32_t customId)
{
    if (!qdDebugSettings::GetShowDebugMessages())
        return;
    FamilyNamer family;
    if (tool)
        tool->AcceptVisitor(family);
    LogLine() << "SetTool(" << family.name << ", " << customId << ")";
    if (!tool || !qdDebugSettings::GetToolLog())
        return;
    // A tool that can't be described must not stop the caller, so a qdException ends as a log
    // line. Other exceptions pass through.
    try
    {
        // The text is collected first and logged after the visit, so a failed visit leaves no half
        // description.
        auto text = misc::ClassicStream<std::wostringstream>();
        cadcam::qdToolLoggerVisitor logger(misc::MakeTxtOutputStream(&text));
        tool->AcceptVisitor(logger);
        LogLine() << text.str();
    }
    catch (const misc::qdException& exception)
    {
        LogLine() << "Tool not logable: " << exception.GetMessage();
    }
}

void LogToolBehavior(std::int32_t toolIndex, const VerifierUtil::qdvToolBehavior& behavior)
{
    // Unlike the other functions here, this one doesn't ask for ShowDebugMessages.
    if (!qdDebugSettings::GetDebugToolBehavior())
        return;
    if (toolIndex < 0)
        LogLine() << "Toolbehavior for all:";
    else
        LogLine() << "Toolbehavior for tool " << toolIndex << ":";

    // The number tells the part: 0 is the flute, 1 the shaft, 2 the arbor and 3 the holder. With
    // three lines for each, a call writes 13 lines.
    int i = 0;
    for (const auto& e : {behavior.Flute, behavior.Shaft, behavior.Arbor, behavior.Holder})
    {
        LogLine() << "i=" << i++ << ", e.RemovesMaterial=" << e.RemovesMaterial
                  << ", e.IsCollisionChecked=" << e.IsCollisionChecked
                  << ", e.IsSafetyDistanceChecked=" << e.IsSafetyDistanceChecked;
        LogLine() << "e.RapidCollisionReportSuppressed=" << e.RapidCollisionReportSuppressed
                  << ", e.SimulateHoles=" << e.SimulateHoles
                  << ", e.SimulateThicknessInTurning=" << e.SimulateThicknessInTurning;
        LogLine() << "e.AddMaterial=" << e.AddMaterial;
    }
}

void LogCut(const qdvToolTrace& trace, const LoggedCut& cut)
{
    if (!qdDebugSettings::GetCutLog() || !qdDebugSettings::GetShowDebugMessages())
        return;
    const auto start = trace.GetStartPosition();
    const auto end = trace.GetEndPosition();
    // If the tool stood at [0, 0, 5] and the trace starts at [0, 0, 6], the start is marked as
    // unconnected. Position and rotation are judged separately, as a tool can turn on the spot
    // between two moves.
    const bool continues = start.position == cut.toolPlace.position;
    const bool keepsOrientation = start.rotation == cut.toolPlace.rotation;
    LogLine() << "MoveNo/ID: " << cut.moveCount << "/" << cut.moveId;
    LogLine() << "   ToolNo: " << cut.toolIndex << "/" << cut.toolId;
    LogLine() << " startPos: " << ToText(start.position).c_str() << (continues ? "" : ", (unconnected)");
    LogLine() << "   endPos: " << ToText(end.position).c_str();
    LogLine() << "  tipDiff: " << ToText(trace.GetMoveVector()).c_str();
    LogLine() << " startOri: " << GetOrientation(start).c_str() << (keepsOrientation ? "" : ", (unconnected)");
    LogLine() << "   endOri: " << GetOrientation(end).c_str();
    LogLine() << " excluded: " << (cut.isOutsideStock ? "yes" : "no");
    // The pointer form of the cast gives null for other kinds of traces, whose entry ends here.
    const auto* const thread = dynamic_cast<const qdvOldThreadToolTrace*>(&trace);
    if (!thread)
        return;
    // From [0, 0, 10] to [5, 0, 10], tipDiffLinear is [5, 0, 0]. It comes from the old frames,
    // while tipDiff above comes from the trace itself.
    const auto& from = thread->GetOldStartFrame();
    const auto& to = thread->GetOldEndFrame();
    LogLine() << " startPosLinear: " << ToText(from.position).c_str();
    LogLine() << "   endPosLinear: " << ToText(to.position).c_str();
    LogLine() << "  tipDiffLinear: " << ToText(to.position - from.position).c_str();
    LogLine() << " startOriLinear: " << GetOrientation(from).c_str();
    LogLine() << "   endOriLinear: " << GetOrientation(to).c_str();
    LogLine() << "   circleApprox: " << (thread->HasMarks() ? 1 : 0);
    LogLine() << "          pitch: " << thread->GetPitch();
    LogLine() << "         offset: " << thread->GetOffset();
}
} // namespace Verifier
