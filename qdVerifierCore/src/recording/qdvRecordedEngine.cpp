#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"

#include "foundation/files/qdPaths.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/recording/RecordedColorScheme.h"
#include "qdVerifierCore/src/recording/Recording.h"
#include "qdVerifierCore/src/recording/qdvBinPlayer.h"
#include "qdVerifierCore/src/recording/qdvToolFile.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "settings/GetLogFolder.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
/// What a saved state leaves out. Of the parameters these are the switches of parts and what concerns gouges, chunks,
/// collision meshes, exported meshes and the picture.
struct qdvRecordedEngine::CurrentValues
{
    std::uint64_t cutTool = 0;
    qdvAdditionalMoveParameters move;
    qdvParameters parameters;
};

#define QD_UNWRAP(...) __VA_OPT__(, ) __VA_ARGS__
#define QD_COMMAND(command, number, how, result, operation, parameters, arguments, replay, fields)                     \
    auto qdvRecordedEngine::operation parameters->result                                                               \
    {                                                                                                                  \
        const Recording recording(*this);                                                                              \
        recording.Record<result(qdKinetraVerifier::*) parameters>(                                                     \
            {LogCommand::command, #operation}, CallFields::fields QD_UNWRAP arguments);                                \
        return recording.Make(#operation, [&]() -> result { return LockedEngine::operation arguments; });              \
    }
#define QD_REPLAY(...)
#include "qdVerifierUtil/src/interface/RecordedCalls.inc"
#include "qdVerifierUtil/src/interface/RecordedExperiments.inc"
#undef QD_COMMAND

namespace
{
bool AreObjectsActive(const ActiveTools& active, const std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    return std::ranges::equal(
        active.GetAll(), tools, {}, [](const auto& tool) { return tool.tool->GetHostTool().Get(); },
        [](const auto& tool) { return tool.tool.Get(); });
}
} // namespace

qdvRecordedEngine::qdvRecordedEngine()
{
    ApplyLogSetting();
}

qdvRecordedEngine::~qdvRecordedEngine()
{
    StopRecord();
}

void qdvRecordedEngine::SetNailCallback(NailCallback* xy, NailCallback* yz, NailCallback* zx, std::uint64_t batchSize)
{
    const Recording recording(*this);
    recording.RecordInOrder({LogCommand::SetNailCallbacks, "SetNailCallback"}, reinterpret_cast<std::uint64_t>(xy),
        reinterpret_cast<std::uint64_t>(yz), reinterpret_cast<std::uint64_t>(zx), batchSize);
    LockedEngine::SetNailCallback(xy, yz, zx, batchSize);
}

/// A replay must give the point the same identifier.
misc::qdstring qdvRecordedEngine::CreateNamedRestorePoint(const misc::qdstring& requestedIdentifier)
{
    misc::qdstring identifier;
    RecordSavedPoint(LogCommand::CreateRestorePoint, {},
        [&] { identifier = Change([&] { return KeepState(m_stock.Get(), requestedIdentifier); }); });
    return identifier;
}

/// The setting ZrbLogEnabled records without the host's doing.
void qdvRecordedEngine::ApplyLogSetting()
{
    const bool isWanted = qdDebugSettings::GetZrbLogEnabled();
    const misc::qdstring location = GetLogFolder();
    if (IsRecording() && m_isRecordingBySetting && (!isWanted || location != m_logLocation))
        StopRecord();
    if (isWanted && !IsRecording())
    {
        StartRecord();
        m_isRecordingBySetting = true;
    }
    m_logLocation = location;
}

bool qdvRecordedEngine::FlushesRecord() const
{
    const int setting = qdDebugSettings::GetFlushZrbLog();
    return setting < 0 ? m_parameters.m_recordFlushing : setting > 0;
}

void qdvRecordedEngine::StartRecord(misc::qdBinOutputStream& stream)
{
    Change(
        [&]
        {
            LogLine() << "Start recording";
            StartRecorder(std::make_unique<qdvBinRecorder>(stream, FlushesRecord()));
        });
}

/// A host that can't write a log still wants to work.
void qdvRecordedEngine::StartRecord(misc::qdstring fileName)
{
    const qdvGlobalDataScope globalData(m_lock.GetData());
    if (fileName.empty())
    {
        LogLine() << "can't start record: StartRecord(empty string)";
        return;
    }
    LogLine() << "Start recording: " << fileName;
    try
    {
        Change([&] { StartRecorder(std::make_unique<qdvBinRecorder>(fileName, FlushesRecord())); });
        if (qdDebugSettings::GetToolLog())
            m_toolFile = std::make_unique<qdvToolFile>(fileName + L".tl");
    }
    catch (const misc::qdException& exception)
    {
        SetRecorder(nullptr);
        LogLine() << "Can't open " << fileName << ": " << exception.GetMessage();
    }
}

void qdvRecordedEngine::StartRecord()
{
    if (IsRecording())
        return;
    const misc::qdstring name =
        qdDebugSettings::GetZrbLogFileNameRoot() + L"verifier" + misc::ToString(m_lock.GetData().number) + L"_";
    StartRecord(misc::MakeUniqueFileName(GetLogFolder(), L".zrb", name));
}

void qdvRecordedEngine::StartRecorder(std::unique_ptr<qdvBinRecorder> recorder)
{
    ApplyGougeExcessSettings();
    PrepareLogState();
    recorder->Start([this](misc::qdBinOutputStream& stream) { WriteSimulation(stream, {}); });
    SetRecorder(std::move(recorder));
    m_toolFile.reset();
    m_isRecordingBySetting = false;
    const Recording recording(*this);
    RecordCurrentValues(recording, {});
    RecordLook(recording);
    if (IsIncrementalChunkDetectionEnabled())
        recording.Record<void (qdKinetraVerifier::*)(misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler>)>(
            LogCommand::EnableIncrementalChunkDetection, CallFields::Presence, m_chunks.GetHandler());
}

/// The next moves must cut here just what they cut in a replay, which begins with loaded nails.
void qdvRecordedEngine::PrepareLogState()
{
    PrepareSnapshot();
    if (m_stock && m_stock.GetForMoves().IsExtendedModel())
        for (qdvListSurface& board : m_stock.GetForMoves().FindExtended()->GetSurfaces())
            board.MeasureNails();
}

void qdvRecordedEngine::StopRecord()
{
    m_isRecordingBySetting = false;
    m_toolFile.reset();
    if (const auto recorder = SetRecorder(nullptr))
        misc::FinishOrReport([&] { recorder->Close(); });
}

std::unique_ptr<qdvBinRecorder> qdvRecordedEngine::SetRecorder(std::unique_ptr<qdvBinRecorder> recorder)
{
    const std::lock_guard lock(m_lock.GetMutex());
    m_isRecording = recorder != nullptr;
    return std::exchange(m_recorder, std::move(recorder));
}

/// As the calls that set what isn't as a replay has it.
void qdvRecordedEngine::RecordCurrentValues(const Recording& recording, const CurrentValues& replayed)
{
    const auto record = [&]<class T>(const LogCommand::Command& call, const T& value, const T& replayedValue)
    {
        if (value != replayedValue)
            recording.RecordInOrder(call, value);
    };
    if (m_followers.removedVolumes.IsAllTold())
        recording.RecordInOrder(LogCommand::GetRemovedVolumes);
    if (m_gougeExcess.HasSeparateBodies())
        RecordTargets(recording, LogCommand::SetTargets, m_gougeExcess.GetTargets());
    const qdvParameters& set = m_parameters;
    const qdvParameters& other = replayed.parameters;
    const VerifierUtil::GougeExcessSettings& gouges = set.m_gougeExcessSettings;
    const VerifierUtil::GougeExcessSettings& otherGouges = other.m_gougeExcessSettings;
    record(LogCommand::SetDeviationOffset, gouges.m_deviationOffset, otherGouges.m_deviationOffset);
    record(LogCommand::EnableZGouge, gouges.m_zGougeEnabled, otherGouges.m_zGougeEnabled);
    record(LogCommand::SetMaxGougeExcessReportSize, gouges.m_maxGougeExcessReportSize,
        otherGouges.m_maxGougeExcessReportSize);
    record(LogCommand::SetGougeReportMode, gouges.m_gougeReportMode, otherGouges.m_gougeReportMode);
    record(LogCommand::SetExcessReportMode, gouges.m_excessReportMode, otherGouges.m_excessReportMode);
    if (set.m_safetyDistance != std::ranges::max(set.m_partSafetyDistances)) // which is what a load makes of it
    {
        recording.RecordInOrder(LogCommand::SetSafetyDistance, set.m_safetyDistance);
        const auto& [flute, shaft, arbor, holder] = set.m_partSafetyDistances;
        recording.RecordInOrder(LogCommand::SetFluteSafetyDistance, flute);
        recording.RecordInOrder(LogCommand::SetShaftSafetyDistance, shaft);
        recording.RecordInOrder(LogCommand::SetArborSafetyDistance, arbor);
        recording.RecordInOrder(LogCommand::SetHolderSafetyDistance, holder);
    }
    record(LogCommand::SetDrawCollisionMeshes, set.m_drawCollisionMeshes, other.m_drawCollisionMeshes);
    record(LogCommand::SetCollidingChunksEnabled, set.m_collidingChunksEnabled, other.m_collidingChunksEnabled);
    record(LogCommand::SetMeshExportQuality, set.m_meshExportQuality, other.m_meshExportQuality);
    if (!(set.m_renderOptions == other.m_renderOptions))
        recording.Record<void (qdKinetraVerifier::*)(const VerifierUtil::RenderOptions&)>(
            LogCommand::SetRenderOptions, CallFields::RenderOptions, set.m_renderOptions);
    if (set.m_moveModes != other.m_moveModes || set.m_cuttingPart != other.m_cuttingPart || !CanLoadPartSwitches())
        RecordPartSwitches(recording);

    const qdvAdditionalMoveParameters& next = m_moves.GetOptions();
    const qdvAdditionalMoveParameters& otherNext = replayed.move;
    record(LogCommand::SetCurrentCutTool, m_tools.GetSelected(), replayed.cutTool);
    record(LogCommand::SetOperation, next.operation, otherNext.operation);
    record(LogCommand::SetMoveID, next.moveId, otherNext.moveId);
    record(LogCommand::SetMoveDescription, next.description, otherNext.description);
    record(LogCommand::SetRapidMode, next.isRapid, otherNext.isRapid);
    record(LogCommand::EnableEngagementTracking, next.IsEngagementTrackingEnabled(),
        otherNext.IsEngagementTrackingEnabled());
    record(LogCommand::EnableVolumeTracking, next.IsVolumeTrackingEnabled(), otherNext.IsVolumeTrackingEnabled());
    if (const qdvEngagementTracking& engagement = m_followers.engagement; engagement.IsSlicing())
        recording.Record(LogCommand::StartEngagementTracking,
            [&](qdvCallWriter& writer)
            {
                CallFields::EngagementTracking(writer, engagement.GetPrecision(), engagement.GetMinimumLength(),
                    engagement.GetMinimumBottomLength());
            });
    const auto& space = set.m_stocks.GetNext().constrainBox;
    const auto& otherSpace = other.m_stocks.GetNext().constrainBox;
    const Point minimum = space.GetMinimum();
    const Point maximum = space.GetMaximum();
    if (minimum != otherSpace.GetMinimum() || maximum != otherSpace.GetMaximum())
        recording.RecordInOrder(LogCommand::SetConstrainBox, space.IsInitialized(), minimum, maximum);
}

/// What a saved state leaves out of the picture, where it isn't that of a new engine.
void qdvRecordedEngine::RecordLook(const Recording& recording) const
{
    const qdvView unset([](const auto&) {});
    if (const OpenGLOutput::SectionPlane& plane = m_view.section.planes[0]; !(plane == unset.section.planes[0]))
        recording.Record(LogCommand::SetSectionPlane, [&](qdvCallWriter& writer)
            { CallFields::PointsInDoubles(writer, plane.normal, plane.distance, plane.isEnabled); });
    if (const qdvColorData color = m_view.visualizer.edgeColor; color != unset.visualizer.edgeColor)
    {
        const auto [red, green, blue, alpha] = color.ToFloats();
        recording.RecordInOrder(LogCommand::SetSharpEdgeColor, red, green, blue, alpha);
    }
    if (m_view.selectionMode != unset.selectionMode)
        recording.RecordInOrder(LogCommand::SetSelectionMode, m_view.selectionMode);
}

/// Whether the first behaviors of the active tools tell their switches, which is all that a load has.
bool qdvRecordedEngine::CanLoadPartSwitches() const
{
    const auto& behaviors = m_simulation.GetList().GetAdditionalToolData().GetToolBehaviors().GetAll();
    for (std::uint64_t i = m_simulation.GetPlayer().GetActiveToolBase();
         i < m_simulation.GetList().GetToolList().GetCount(); ++i)
    {
        const qdvTool& tool = m_simulation.GetList().GetToolList().GetTool(i);
        const qdvTool::PartSwitches& switches = tool.GetPartSwitches();
        qdvTool::PartSwitches loaded;
        FindPartSwitches(behaviors.at(i).front().second, loaded.moveModes, loaded.cuttingPart);
        if (loaded.moveModes != switches.moveModes || loaded.cuttingPart != switches.cuttingPart)
            return false;
    }
    return true;
}

/// They change what the tools do, which is as it should be already.
void qdvRecordedEngine::RecordPartSwitches(const Recording& recording) const
{
    const auto record = [&](const LogCommand::Command& call, const PerToolPart<bool>& parts)
    {
        const auto& [flute, shaft, arbor, holder] = parts;
        recording.RecordInOrder(call, flute, shaft, arbor, holder);
    };
    const auto recordBehavior = [&](const VerifierUtil::qdvToolBehavior& behavior, bool cutToolOnly)
    {
        recording.Record(LogCommand::SetToolBehavior,
            [&](qdvCallWriter& writer) { CallFields::ToolBehavior(writer, behavior, cutToolOnly); });
    };
    record(LogCommand::SetMoveModes, m_parameters.m_moveModes);
    record(LogCommand::SetCuttingPart, m_parameters.m_cuttingPart);
    recordBehavior(m_parameters.m_toolBehavior, false);
    const std::vector<ActiveTools::Tool> tools = m_tools.GetAll();
    for (std::uint64_t i = 0; i < tools.size(); ++i)
    {
        recording.RecordInOrder(LogCommand::SetCurrentCutTool, i);
        record(LogCommand::SetMoveModesForCutToolOnly, tools[i].tool->GetPartSwitches().moveModes);
        record(LogCommand::SetCuttingPartForCutToolOnly, tools[i].tool->GetPartSwitches().cuttingPart);
        recordBehavior(tools[i].behavior, true);
    }
    if (!tools.empty())
        recording.RecordInOrder(LogCommand::SetCurrentCutTool, m_tools.GetSelected());
}

/// A log begins with a new engine, on which it sets what a saved state leaves out.
void qdvRecordedEngine::LoadStart(misc::qdBinInputStream& stream)
{
    qdvParameters parameters;
    parameters.m_recordFlushing = m_parameters.m_recordFlushing;
    auto state = qdvSerialization::LoadStockAndSimulation(stream, {parameters, m_view}, {});
    m_moves.GetOptions() = {};
    m_followers.removedVolumes.ForgetReports();
    m_chunks.SetHandler({});
    m_gougeExcess.SetSettings(parameters.m_gougeExcessSettings); // later, they would change the log's targets
    AdoptSnapshot(std::move(state));
}

/// A log has the state of the engine wherever calls can't tell it.
void qdvRecordedEngine::LoadState(misc::qdBinInputStream& stream)
{
    const auto load = [&] {
        AdoptSnapshot(qdvSerialization::LoadStockAndSimulation(stream, {m_parameters, m_view}, {}));
    };
    RecordLoad(LogCommand::LoadSimulation, {}, [&] { Change(load); });
}

/// Takes the place of everything that the engine had. Moves that waited when the state was written wait again, with
/// their tools, which may be active no more.
void qdvRecordedEngine::AdoptSnapshot(qdvSerialization::EngineState state)
{
    const qdvSimulationList simulation = state.simulation.list;
    const std::uint64_t firstPending = state.simulation.player.nextMove;
    const auto adopt = [&]
    {
        AdoptState(std::move(state));
        m_simulation.GetList() = simulation; // with all that the host did between them
        m_moves.LetWaitAgain(firstPending);
    };
    ReplaceOrEmpty(adopt);
}

/// A recording of the replay needs the state with which the log starts.
void qdvRecordedEngine::OpenLog(auto& log)
{
    const auto open = [&]
    {
        m_player = std::make_shared<qdvBinPlayer>(*this, log);
        m_replayProfile = m_player->GetProfile();
    };
    RecordLoad({LogCommand::LoadSimulation, "OpenPlayer"}, {}, [&] { Change(open); });
}

void qdvRecordedEngine::OpenPlayer(misc::qdBinInputStream& stream)
{
    OpenLog(stream);
}

void qdvRecordedEngine::OpenPlayer(misc::qdstring fileName)
{
    OpenLog(fileName);
}

misc::qdstring qdvRecordedEngine::PlayNextStep()
{
    return Change(
        [this]() -> misc::qdstring
        {
            const CallLock::AtWork pause(m_lock, false); // the step makes calls of its own
            const auto player = m_player;                // a handler of the host may close it during the step
            if (!player)
                return {};
            misc::qdstring text;
            try
            {
                text = player->PlayStep();
            }
            catch (const misc::qdException& exception)
            {
                misc::FinishOrReport([this] { ClosePlayer(); });
                LogLine() << "EXCEPTION: " << exception.GetMessage();
                throw;
            }
            if (text.empty())
                ClosePlayer();
            if (!qdDebugSettings::GetHideZrb())
                LogLine() << "NextStep: " << (text.empty() ? L"Record end" : text);
            return text;
        });
}

void qdvRecordedEngine::ClosePlayer()
{
    Change(
        [this]
        {
            m_player.reset();
            FinishSimulationRun();
        });
}

VerifierUtil::QDV_ERRORCODE qdvRecordedEngine::Reset()
{
    const Recording recording(*this);
    if (!qdDebugSettings::GetDontLogReset())
        recording.RecordInOrder(LogCommand::Reset);
    const auto result = LockedEngine::Reset();
    TellLackOfMemory([&] { ApplyLogSetting(); });
    return result;
}

/// Targets that go are recorded as an empty list, unless there were none.
VerifierUtil::QDV_ERRORCODE qdvRecordedEngine::SetTargets(
    const std::vector<VerifierUtil::TargetData>& targets, bool pullDown, bool multiBody)
{
    const Recording recording(*this);
    if (!targets.empty() || GetTargetCount() > 0)
        recording.Record(LogCommand::SetTargets,
            [&](qdvCallWriter& writer) { CallFields::Targets(writer, targets, pullDown, multiBody); });
    return LockedEngine::SetTargets(targets, pullDown, multiBody);
}

void qdvRecordedEngine::ClearTargets()
{
    const Recording recording(*this);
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
QD_TARGETS(SetGougeThreshold, (float threshold, int id), (threshold, id))
QD_TARGETS(SetExcessThreshold, (float threshold, int id), (threshold, id))
QD_TARGETS(SetTargetColor, (float red, float green, float blue, float alpha, int id), (red, green, blue, alpha, id))
#undef QD_TARGETS

/// No call of a log stands for it, and without it a replay would turn where the host mills.
void qdvRecordedEngine::ResetTurningSpindleAutoMode()
{
    if (m_stock.CanTurn())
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
    recording.RecordInOrder({LogCommand::GetEngagementVolumeAndAngles, "GetCutterDepth"});
    return LockedEngine::GetCutterDepth();
}

void qdvRecordedEngine::SetTool(ToolPointer tool, int customId)
{
    const Recording recording(*this);
    recording.Record(LogCommand::SetTool,
        [&](qdvCallWriter& writer)
        {
            writer.areToolsActive = AreObjectsActive(m_tools, {{tool, customId}});
            CallFields::ToolWithId(writer, tool, customId);
        });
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
    if (!m_toolFile)
        return;
    try
    {
        m_toolFile->Update(tools);
    }
    catch (const misc::qdException& exception)
    {
        m_toolFile.reset();
        LogLine() << "Can't write the tools beside the log: " << exception.GetMessage();
    }
}

void qdvRecordedEngine::LogCuttingResults(bool enable)
{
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
    if (notifier.Get() != m_refinement.GetSchedule().GetNotifier().Get())
        recording.Record(
            LogCommand::SetRefineNotifier, [&](qdvCallWriter& writer) { CallFields::Presence(writer, notifier); });
    LockedEngine::SetRefineNotifier(notifier);
}

void qdvRecordedEngine::SetNotificationHandler(const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& handler)
{
    const Recording recording(*this);
    if (handler.Get() != GetNotificationHandler().Get())
        recording.Record(
            LogCommand::SetNotificationHandler, [&](qdvCallWriter& writer) { CallFields::Presence(writer, handler); });
    LockedEngine::SetNotificationHandler(handler);
}

void qdvRecordedEngine::StartAutoRefine(int delay, const std::vector<VerifierUtil::RefineBox>& boxes)
{
    const Recording recording(*this);
    recording.RecordInOrder(LogCommand::StartAutoRefine, delay);
    recording.RecordInOrder(LogCommand::UpdateAutoRefineLayout, boxes);
    LockedEngine::StartAutoRefine(delay, boxes);
}

void qdvRecordedEngine::ActivateThreads(qdThreadHandlerInterface& handler)
{
    const Recording recording(*this);
    recording.RecordInOrder(LogCommand::ActivateThreadsWithHandler, reinterpret_cast<std::uint64_t>(&handler));
    LockedEngine::ActivateThreads(handler);
}

qdKinetraVerifierColorScheme* qdvRecordedEngine::GetColorScheme(VerifierUtil::WorkpieceDrawModes mode)
{
    const Recording recording(*this);
    recording.RecordInOrder(LogCommand::GetColorScheme, mode);
    qdKinetraVerifierColorScheme* const scheme = LockedEngine::GetColorScheme(mode); // several modes can share one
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
    if (other && other != this)
        recording.RecordWithState(LogCommand::MergeChunksAfterSplit, *other);
    LockedEngine::MergeChunksAfterSplit(partner);
    Recording(dynamic_cast<qdvRecordedEngine&>(partner)).RecordWithStock(LogCommand::SerializeMergeSource);
}

void qdvRecordedEngine::RecordAsPartner(qdKinetraVerifier& partner)
{
    auto& engine = dynamic_cast<qdvRecordedEngine&>(partner);
    Recording(engine).RecordWithState(LogCommand::SerializeSplitOffTarget, engine);
}

template <class Save>
void qdvRecordedEngine::RecordSave(const LogCommand::Command& call, const misc::qdstring& fileName, const Save& save)
{
    const Recording recording(*this);
    recording.RecordInOrder(call, fileName);
    recording.Make(call.name, save);
}

void qdvRecordedEngine::ReplaySave(const misc::qdstring& fileName)
{
    RecordSave(LogCommand::SaveSimulation, fileName, [this] { Change([this] { PrepareForSave(); }); });
}

void qdvRecordedEngine::ReplaySavedPoint(const misc::qdstring& identifier)
{
    const auto save = [&]
    {
        KeepState(nullptr, identifier);
        ForgetRestorePointsOfStock();
    };
    RecordSavedPoint(LogCommand::SaveRestorePoint, {}, [&] { Change(save); });
}

template <class Load>
void qdvRecordedEngine::RecordLoad(const LogCommand::Command& call, const misc::qdstring& fileName, const Load& load)
{
    const Recording recording(*this);
    const CurrentValues replayed{0, m_moves.GetOptions(), m_parameters}; // a load selects the first tool
    const auto record = [&]
    {
        if (call == LogCommand::DeserializeCurrentStock)
            recording.RecordWithStock(call, fileName);
        else
            recording.RecordWithState(call, *this, fileName);
        RecordCurrentValues(recording, replayed);
    };
    try
    {
        recording.Make(call.name, load);
    }
    catch (...)
    {
        record(); // some loads fail and change something all the same
        throw;
    }
    record();
}

// Restore points go into the log by their identifiers in place of files. These are known only afterwards.

template <class Load>
void qdvRecordedEngine::RecordLoadedPoint(const LogCommand::Command& call, const misc::qdstring&, const Load& load)
{
    misc::qdstring identifier;
    RecordLoad(call, identifier,
        [&]
        {
            load();
            identifier = m_simulationRestore.GetCurrentIdentifier();
        });
}

template <class Save>
void qdvRecordedEngine::RecordSavedPoint(const LogCommand::Command& call, const misc::qdstring&, const Save& save)
{
    const Recording recording(*this);
    const auto lock = m_lock.Lock(); // or the current point may be that of another thread
    try
    {
        save();
    }
    catch (...) // it still did what every save does before it writes
    {
        recording.RecordInOrder(LogCommand::SaveSimulation, misc::qdstring());
        throw;
    }
    recording.Record(call, [&](qdvCallWriter& writer) { writer.Text(m_simulationRestore.GetCurrentIdentifier()); });
}

#define QD_RECORD(how, Target, name, command, operation, parameters, arguments)                                        \
    void qdvRecordedEngine::operation(Target& file QD_UNWRAP parameters)                                               \
    {                                                                                                                  \
        how({LogCommand::command, #operation}, name, [&] { LockedEngine::operation(file QD_UNWRAP arguments); });      \
    }
#define QD_FILE(Stream, operation, parameters, arguments, how, command)                                                \
    QD_RECORD(how, misc::Stream, {}, command, operation, parameters, arguments)                                        \
    QD_RECORD(how, const misc::qdstring, file, command, operation, parameters, arguments)
#include "qdVerifierUtil/src/interface/FileCalls.inc"
#undef QD_FILE
#undef QD_RECORD
#undef QD_UNWRAP

void qdvRecordedEngine::LoadParameters(const misc::qdstring& fileName)
{
    RecordLoad(
        {LogCommand::LoadSimulation, "LoadParameters"}, fileName, [&] { LockedEngine::LoadParameters(fileName); });
}
} // namespace Verifier
