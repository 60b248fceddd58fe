/*
 * Writes engine calls to the log and hands them on to LockedEngine. As a rule a function opens a
 * Recording, writes a command with its arguments and then makes the base call, so that comparisons
 * with the present targets, tools or handlers see the state before the change. The setters made by
 * QD_TARGETS turn this order round, because they log the result of the change. Splits and merges
 * also write to the log of the partner engine. Tools go into a second file as well, through
 * AddToToolFile.
 */
#include "foundation/qdException.h"
#include "qdVerifierCore/src/recording/RecordedColorScheme.h"
#include "qdVerifierCore/src/recording/qdvToolFile.h"
#include "settings/qdDebugSettings.h"

/// The calls that are recorded in ways of their own. `qdvBinPlayerOtherCalls.cpp` replays most of them.
namespace Verifier
{
namespace
{
// Compares tool objects by address, in order and including the length of the lists. Active tools
// A, B against given tools B, A yield false. The custom ids take no part in the comparison.
bool AreObjectsActive(const ActiveTools& active, const std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    return std::ranges::equal(
        active.GetAll(), tools, {}, [](const auto& tool) { return tool.tool->GetHostTool().Get(); },
        [](const auto& tool) { return tool.tool.Get(); });
}
} // namespace

VerifierUtil::QDV_ERRORCODE qdvRecordedEngine::Reset()
{
    const Recording recording(*this);
    if (!qdDebugSettings::GetDontLogReset())
        recording.RecordInOrder(LogCommand::Reset);
    const auto result = LockedEngine::Reset();
    // The log setting is applied again once the engine has been reset. The code returned is that
    // of the reset alone.
    TellLackOfMemory([&] { ApplyLogSetting(); });
    return result;
}

/// Targets that go are recorded as an empty list, unless there were none.
VerifierUtil::QDV_ERRORCODE qdvRecordedEngine::SetTargets(
    const std::vector<VerifierUtil::TargetData>& targets, bool pullDown, bool multiBody)
{
    const Recording recording(*this);
    // The count has to be read before the base call replaces the targets. With two targets set, an
    // empty list is logged; a second empty list after that is not, though the engine still gets
    // the call.
    if (!targets.empty() || GetTargetCount() > 0)
        recording.Record(LogCommand::SetTargets,
            [&](qdvCallWriter& writer) { CallFields::Targets(writer, targets, pullDown, multiBody); });
    return LockedEngine::SetTargets(targets, pullDown, multiBody);
}

void qdvRecordedEngine::ClearTargets()
{
    const Recording recording(*this);
    // Has to come before the base call: RecordTargets writes nothing once the target count is 0,
    // so the log would miss that the targets went.
    RecordTargets(recording, {LogCommand::SetTargets, "ClearTargets"}, {});
    LockedEngine::ClearTargets();
}

/// In place of those that there are, if any.
void qdvRecordedEngine::RecordTargets(const Recording& recording, const LogCommand::Command& call,
    const std::vector<VerifierUtil::TargetData>& targets) const
{
    if (GetTargetCount() > 0)
        recording.Record(call,
            [&](qdvCallWriter& writer) {
                // The caller passes no flags, so the present ones are written, and the logged
                // SetTargets keeps them as they are.
                CallFields::Targets(
                    writer, targets, m_gougeExcess.PullsTargetsDown(), m_gougeExcess.HasSeparateBodies());
            });
}

// A log can't change a target, but it can set the same ones again: it has their meshes already.

#define QD_TARGETS(operation, parameters, arguments)                                                                   \
    void qdvRecordedEngine::operation parameters                                                                       \
    {                                                                                                                  \
        const Recording recording(*this);                                                                              \
        LockedEngine::operation arguments;                                                                             \
        RecordTargets(recording, LogCommand::SetTargets, m_gougeExcess.GetTargets());                                  \
    }
// The engine changes first, so that GetTargets already returns the list with the new threshold or
// color. That whole list is then logged as a SetTargets call. Without targets the engine still
// gets the call, but the log stays as it is.
QD_TARGETS(SetGougeThreshold, (float threshold, int id), (threshold, id))
QD_TARGETS(SetExcessThreshold, (float threshold, int id), (threshold, id))
QD_TARGETS(SetTargetColor, (float red, float green, float blue, float alpha, int id), (red, green, blue, alpha, id))
#undef QD_TARGETS

/// No call of a log stands for it, and without it a replay would turn where the host mills. So the log gets the whole
/// state, and only where there is something to forget.
void qdvRecordedEngine::ResetTurningSpindleAutoMode()
{
    // Pending moves count as well, since they haven't reached the spindle state yet. CanTurn is
    // asked first and keeps the rest from being evaluated for a stock that can't turn.
    const auto hasTurned = [this]
    {
        return m_stock.CanTurn() &&
               (m_stock->GetSpindleState().WasLastChangeTurning() || m_moves.HasPendingMoves()); // which may turn
    };
    // The base call sits inside the function given to RecordLoad, so when there was no turning,
    // the engine isn't called either.
    if (Look(hasTurned))
        RecordLoad({LogCommand::LoadSimulation, "ResetTurningSpindleAutoMode"}, {},
            [&] { LockedEngine::ResetTurningSpindleAutoMode(); });
}

std::vector<VerifierUtil::GougeReport> qdvRecordedEngine::GetExcessList()
{
    const Recording recording(*this);
    recording.RecordInOrder(
        {LogCommand::GetGougeList, "GetExcessList"}); // players find the same regions for both lists
    return LockedEngine::GetExcessList();
}

float qdvRecordedEngine::GetCutterDepth()
{
    const Recording recording(*this);
    // Logged under the command of another query; the second string keeps the name of the function
    // that was really called.
    recording.RecordInOrder({LogCommand::GetEngagementVolumeAndAngles, "GetCutterDepth"});
    return LockedEngine::GetCutterDepth();
}

void qdvRecordedEngine::SetTool(ToolPointer tool, int customId)
{
    const Recording recording(*this);
    recording.Record(LogCommand::SetTool,
        [&](qdvCallWriter& writer)
        {
            // Must be worked out before the engine gets the tool, because afterwards the
            // comparison would be with the new tool itself.
            writer.areToolsActive = AreObjectsActive(m_tools, {{tool, customId}});
            CallFields::ToolWithId(writer, tool, customId);
        });
    // The tool file is brought up to date only while recording is on, and before the engine is
    // called, so it doesn't depend on how that call ends.
    if (recording.IsOn())
        TellLackOfMemory([&] { AddToToolFile({{tool, customId}}); });
    recording.Make("SetTool", [&] { LockedEngine::SetTool(tool, customId); });
}

void qdvRecordedEngine::SetTools(const std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    const Recording recording(*this);
    recording.Record(LogCommand::SetTools,
        [&](qdvCallWriter& writer)
        {
            // The flag holds for the list as a whole: one tool that differs, is missing or stands
            // in another place makes it false.
            writer.areToolsActive = AreObjectsActive(m_tools, tools);
            CallFields::Tools(writer, tools);
        });
    if (recording.IsOn())
        TellLackOfMemory([&] { AddToToolFile(tools); });
    recording.Make("SetTools", [&] { LockedEngine::SetTools(tools); });
}

/// The host works on without the file when it can't be written.
void qdvRecordedEngine::AddToToolFile(const std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    // There is no file object if none was set up, or after a write has failed.
    if (!m_toolFile)
        return;
    try
    {
        m_toolFile->Update(tools);
    }
    catch (const misc::qdException& exception)
    {
        // Dropping the object makes later calls return at the check above, so a failure is
        // reported once and not again for each new tool. Exceptions of other types pass through to
        // the caller, which wraps this call in TellLackOfMemory.
        m_toolFile.reset();
        LogLine() << "Can't write the tools beside the log: " << exception.GetMessage();
    }
}

void qdvRecordedEngine::LogCuttingResults(bool enable)
{
    // No command is written here. The follower for cutting results is switched within Change, like
    // other changes to the engine's state.
    Change(
        [&]
        {
            if (enable)
                m_followers.cuttingResults.SetForLog();
            else
                m_followers.cuttingResults.Clear();
        });
}

void qdvRecordedEngine::SetRefineNotifier(const misc::qdAutoPointer<VerifierUtil::RefineNotifier>& notifier)
{
    const Recording recording(*this);
    // Handlers are compared by address, and before the base call, which would make both sides
    // equal. Setting the same notifier again adds nothing to the log, but the engine still gets
    // it.
    if (notifier.Get() != m_refinement.GetSchedule().GetNotifier().Get())
        recording.Record(
            LogCommand::SetRefineNotifier, [&](qdvCallWriter& writer) { CallFields::Presence(writer, notifier); });
    LockedEngine::SetRefineNotifier(notifier);
}

void qdvRecordedEngine::SetNotificationHandler(const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& handler)
{
    const Recording recording(*this);
    // Same rule as for the refine notifier: a new entry needs a different object, and going from a
    // handler to none counts as different.
    if (handler.Get() != GetNotificationHandler().Get())
        recording.Record(
            LogCommand::SetNotificationHandler, [&](qdvCallWriter& writer) { CallFields::Presence(writer, handler); });
    LockedEngine::SetNotificationHandler(handler);
}

void qdvRecordedEngine::StartAutoRefine(int delay, const std::vector<VerifierUtil::RefineBox>& boxes)
{
    const Recording recording(*this);
    // One call of the host becomes two log entries, first the delay and then the boxes.
    recording.RecordInOrder(LogCommand::StartAutoRefine, delay);
    recording.RecordInOrder(LogCommand::UpdateAutoRefineLayout, boxes);
    LockedEngine::StartAutoRefine(delay, boxes);
}

void qdvRecordedEngine::ActivateThreads(qdThreadHandlerInterface& handler)
{
    const Recording recording(*this);
    // The log gets the handler's address as a number. It can tell handlers apart but holds nothing
    // of what they do.
    recording.RecordInOrder(LogCommand::ActivateThreadsWithHandler, reinterpret_cast<std::uint64_t>(&handler));
    LockedEngine::ActivateThreads(handler);
}

qdKinetraVerifierColorScheme* qdvRecordedEngine::GetColorScheme(VerifierUtil::WorkpieceDrawModes mode)
{
    const Recording recording(*this);
    recording.RecordInOrder(LogCommand::GetColorScheme, mode);
    qdKinetraVerifierColorScheme* const scheme = LockedEngine::GetColorScheme(mode); // several modes can share one
    // The wrappers are kept by the address of the engine's scheme. If two modes share a scheme,
    // both get the same wrapper, and it carries the mode that was asked for first. The host
    // receives a plain pointer, while m_colorSchemes keeps the ownership.
    auto& recordedScheme = m_colorSchemes[scheme];
    if (!recordedScheme)
        recordedScheme = std::make_unique<RecordedColorScheme>(*this, mode, *scheme);
    return recordedScheme.get();
}

void qdvRecordedEngine::SetCuttingResultCallback_And_GetTransformationInfo(
    VerifierUtil::CuttingResult_TransformationInfo& info, cadcam::qdToolPartSelector parts,
    std::vector<VerifierUtil::qdCuttingResultEntry>* zResults,
    std::vector<VerifierUtil::qdCuttingResultEntry>* yResults,
    std::vector<VerifierUtil::qdCuttingResultEntry>* xResults)
{
    const Recording recording(*this);
    // The last three values tell which lists are missing, in the order Z, Y, X. With just zResults
    // given they are false, true, true. The lists themselves aren't logged.
    recording.RecordInOrder(
        {LogCommand::SetCuttingResultCallback, "SetCuttingResultCallback_And_GetTransformationInfo"}, parts.arbor,
        parts.cutting, parts.holder, parts.nonCutting, !zResults, !yResults, !xResults);
    LockedEngine::SetCuttingResultCallback_And_GetTransformationInfo(info, parts, zResults, yResults, xResults);
}

// The log of each engine must tell what happened without the other one.

void qdvRecordedEngine::SplitOffClampedChunks(
    const std::vector<Point>& clampPositions, float tolerance, qdKinetraVerifier& partner)
{
    const Recording recording(*this);
    recording.Record(
        LogCommand::SplitOffClampedChunks, [&](qdvCallWriter& writer) { writer.Archive(clampPositions, tolerance); });
    LockedEngine::SplitOffClampedChunks(clampPositions, tolerance, partner);
    // Has to follow the split, since the partner's log takes the state that the split has left
    // there.
    RecordAsPartner(partner);
}

void qdvRecordedEngine::SplitOffChunksWithIds(const std::vector<int>& ids, qdKinetraVerifier& partner)
{
    const Recording recording(*this);
    recording.RecordInOrder(LogCommand::SplitOffChunksWithIds, ids);
    LockedEngine::SplitOffChunksWithIds(ids, partner);
    RecordAsPartner(partner);
}

void qdvRecordedEngine::MergeChunksAfterSplit(qdKinetraVerifier& partner)
{
    const Recording recording(*this);
    auto* const other = dynamic_cast<qdvRecordedEngine*>(&partner);
    // The partner's state is written ahead of the merge, while it still has what it brings in. An
    // engine that is merged with itself needs no such entry.
    if (other && other != this)
        recording.RecordWithState(LogCommand::MergeChunksAfterSplit, *other);
    LockedEngine::MergeChunksAfterSplit(partner);
    // The partner's own log has no entry for the merge, so it gets the stock that is left
    // afterwards.
    Recording(dynamic_cast<qdvRecordedEngine&>(partner)).RecordWithStock(LogCommand::SerializeMergeSource);
}

void qdvRecordedEngine::RecordAsPartner(qdKinetraVerifier& partner)
{
    // The partner must be a recording engine too, as the cast to a reference throws std::bad_cast
    // otherwise. It gets a Recording of its own, which lasts for this one statement, while the
    // caller still holds that of its own engine.
    auto& engine = dynamic_cast<qdvRecordedEngine&>(partner);
    Recording(engine).RecordWithState(LogCommand::SerializeSplitOffTarget, engine);
}

void qdvRecordedEngine::SetNailCallback(NailCallback* xy, NailCallback* yz, NailCallback* zx, std::uint64_t batchSize)
{
    const Recording recording(*this);
    // Callbacks are logged as addresses in the order XY, YZ, ZX; one that is null appears as 0.
    recording.RecordInOrder({LogCommand::SetNailCallbacks, "SetNailCallback"}, reinterpret_cast<std::uint64_t>(xy),
        reinterpret_cast<std::uint64_t>(yz), reinterpret_cast<std::uint64_t>(zx), batchSize);
    LockedEngine::SetNailCallback(xy, yz, zx, batchSize);
}
} // namespace Verifier
