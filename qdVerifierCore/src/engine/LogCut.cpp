/*
 * Writes a readable record of one cut to the log, if two debug settings are both on. The general
 * part compares the start of the trace with the tool place given in `cut` and marks a difference
 * as unconnected. Traces of the old thread type then get a second block with their old frames,
 * pitch and offset.
 */
#include "qdVerifierCore/src/engine/LogCut.h"

#include "foundation/ClassicStream.h"
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <sstream>

namespace Verifier
{
namespace
{
std::string ToText(const qdvToolTrace::Vector& v)
{
    auto text = misc::ClassicStream<std::ostringstream>();
    // Counts significant digits, not decimals: 1234.56789 becomes 1234.5679.
    text.precision(8);
    text << "[" << v.x << ", " << v.y << ", " << v.z << "]";
    return text.str();
}

std::string GetOrientation(const qdvToolTrace::Frame& frame)
{
    auto text = misc::ClassicStream<std::ostringstream>();
    // Affects only the roll angle, as `ToText` formats the axis in a stream of its own.
    text.precision(8);
    text << ToText(frame.GetAxis()) << " / Roll " << frame.GetRollAngleDegrees();
    return text.str();
}
} // namespace

void LogCut(const qdvToolTrace& trace, const LoggedCut& cut)
{
    // Tested first, so that a disabled log costs no frames or texts.
    if (!qdDebugSettings::GetCutLog() || !qdDebugSettings::GetShowDebugMessages())
        return;
    const auto start = trace.GetStartPosition();
    const auto end = trace.GetEndPosition();
    // Position and rotation are compared separately: a tool that has only turned in between gets
    // the mark at its orientation, not at its position.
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
    // The pointer form of the cast gives null for other kinds of trace, which ends their record
    // here.
    const auto* const thread = dynamic_cast<const qdvOldThreadToolTrace*>(&trace);
    if (!thread)
        return;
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
