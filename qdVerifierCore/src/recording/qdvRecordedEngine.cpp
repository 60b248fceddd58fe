/*
 * Begins and ends the log of a host's calls and generates the recorded form of the calls in the
 * tables. Such a call makes a `Recording`, writes its arguments and then lets `LockedEngine` do
 * the work. The ways to start meet in `StartRecorder`, which writes the engine's state, installs
 * the recorder and then adds what the state leaves out. `SetRecorder` swaps the recorder under the
 * engine's mutex and keeps `m_isRecording` in step.
 */
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"

#include "foundation/files/qdPaths.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/recording/Recording.h"
#include "qdVerifierCore/src/recording/qdvToolFile.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "settings/GetLogFolder.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
// Put before a list in parentheses, it gives the contents with a leading comma: `(a, b)` becomes
// `, a, b`, and `()` becomes nothing, so a call without arguments gets no stray comma.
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
#undef QD_UNWRAP

qdvRecordedEngine::qdvRecordedEngine()
{
    ApplyLogSetting();
}

qdvRecordedEngine::~qdvRecordedEngine()
{
    StopRecord();
}

/// The setting ZrbLogEnabled records without the host's doing.
void qdvRecordedEngine::ApplyLogSetting()
{
    const bool isWanted = qdDebugSettings::GetZrbLogEnabled();
    const misc::qdstring location = GetLogFolder();
    // A log that the host began itself stays, because the flag is false for it. A new folder ends
    // the log here and begins another one below.
    if (IsRecording() && m_isRecordingBySetting && (!isWanted || location != m_logLocation))
        StopRecord();
    if (isWanted && !IsRecording())
    {
        StartRecord();
        // Must follow `StartRecord`, since `StartRecorder` clears the flag.
        m_isRecordingBySetting = true;
    }
    m_logLocation = location;
}

bool qdvRecordedEngine::FlushesRecord() const
{
    // A negative setting leaves the choice to the host: -1 gives `m_recordFlushing`, 0 gives false
    // and 1 gives true.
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
        // The tool file comes second because `StartRecorder` resets `m_toolFile`.
        Change([&] { StartRecorder(std::make_unique<qdvBinRecorder>(fileName, FlushesRecord())); });
        if (qdDebugSettings::GetToolLog())
            m_toolFile = std::make_unique<qdvToolFile>(fileName + L".tl");
    }
    catch (const misc::qdException& exception)
    {
        // The recorder may already be installed when the tool file fails, so it is taken out
        // again.
        SetRecorder(nullptr);
        LogLine() << "Can't open " << fileName << ": " << exception.GetMessage();
    }
}

void qdvRecordedEngine::StartRecord()
{
    // A running log goes on, whereas the other overloads replace it.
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
    // The state goes in before the recorder is installed, so no call can get ahead of it in the
    // log. If this throws, the previous recorder stays.
    recorder->Start([this](misc::qdBinOutputStream& stream) { WriteSimulation(stream, {}); });
    SetRecorder(std::move(recorder));
    m_toolFile.reset();
    m_isRecordingBySetting = false;
    const Recording recording(*this);
    // The empty values stand for a replay that has just loaded the state above.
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
    // Taken out first, so that new calls no longer find the recorder while it closes. Without a
    // log nothing happens.
    if (const auto recorder = SetRecorder(nullptr))
        misc::FinishOrReport([&] { recorder->Close(); });
}

std::unique_ptr<qdvBinRecorder> qdvRecordedEngine::SetRecorder(std::unique_ptr<qdvBinRecorder> recorder)
{
    const std::lock_guard lock(m_lock.GetMutex());
    m_isRecording = recorder != nullptr;
    return std::exchange(m_recorder, std::move(recorder));
}
} // namespace Verifier
