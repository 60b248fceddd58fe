#pragma once

#include "qdVerifierCore/src/engine/LockedEngine.h"

#include <atomic>
#include <map>
#include <memory>

namespace Verifier
{
namespace LogCommand
{
struct Command;
}
class qdvBinPlayer;
class qdvBinRecorder;
class qdvReplayProfile;
class qdvToolFile;

/// The engine that hosts get: it can record what a host calls, and replay such a log. The engine's own calls come
/// through here as well, but only the host's are recorded.
///
/// A `Recording` puts each call into the log. `qdvRecordedEngine.cpp` begins and ends logs and has the calls of the
/// table, `...Files.cpp` those that save or load, and `...OtherCalls.cpp` the rest. `...CurrentValues.cpp` tells a log
/// that begins in the middle of a job what the host has set. `...Replay.cpp` plays logs, with a `qdvBinPlayer`.
class qdvRecordedEngine : public LockedEngine
{
public:
    qdvRecordedEngine();
    ~qdvRecordedEngine() override;

    void StartRecord(misc::qdBinOutputStream& stream) override;
    void StartRecord(misc::qdstring fileName) override;
    void StartRecord() override;
    void SetRecordFlushing(bool enable) override { m_parameters.m_recordFlushing = enable; }
    void StopRecord() override;
    bool IsRecording() override { return m_isRecording; }
    void OpenPlayer(misc::qdBinInputStream& stream) override;
    void OpenPlayer(misc::qdstring fileName) override;
    bool IsPlaying() override { return m_player != nullptr; }
    misc::qdstring PlayNextStep() override;
    void ClosePlayer() override;

    misc::qdstring CreateRestorePoint() override { return CreateNamedRestorePoint({}); }

    /// Whether the next moves are rapid.
    bool IsRapid() const { return GetCurrentMoveParameters().isRapid; }

    /// What the steps of the last replay took, with the setting ZrbProfiling. It stays until another log is opened.
    std::shared_ptr<const qdvReplayProfile> GetReplayProfile() const { return m_replayProfile; }

#define QD_COMMAND(command, number, how, result, operation, parameters, arguments, replay, fields)                     \
    auto operation parameters->result override;
#define QD_REPLAY(...)
#include "qdVerifierUtil/src/interface/RecordedCalls.inc"
#include "qdVerifierUtil/src/interface/RecordedExperiments.inc"
#undef QD_COMMAND

    /// Lets the log have what moves remove, where a replay has no vectors of a host.
    void LogCuttingResults(bool enable);

    /// Changes what a save changes, but writes nothing.
    void ReplaySave(const misc::qdstring& fileName);
    void ReplaySavedPoint(const misc::qdstring& identifier);

    /// Loads what a log has of an engine; the file of the host isn't needed.
    void LoadState(misc::qdBinInputStream& stream);

    /// The requested identifier is taken if it is free.
    misc::qdstring CreateNamedRestorePoint(const misc::qdstring& requestedIdentifier);

    // Recorded in ways of their own.
    VerifierUtil::QDV_ERRORCODE Reset() override;
    VerifierUtil::QDV_ERRORCODE SetTargets(
        const std::vector<VerifierUtil::TargetData>& targets, bool pullDown, bool multiBody) override;
    void ClearTargets() override;
    void SetGougeThreshold(float threshold, int id) override;
    void SetExcessThreshold(float threshold, int id) override;
    void SetTargetColor(float red, float green, float blue, float alpha, int id) override;
    void ResetTurningSpindleAutoMode() override;
    std::vector<VerifierUtil::GougeReport> GetExcessList() override;
    float GetCutterDepth() override;
    void SetTool(ToolPointer tool, int customId) override;
    void SetTools(const std::vector<VerifierUtil::qdSetToolParameters>& tools) override;
    void SetRefineNotifier(const misc::qdAutoPointer<VerifierUtil::RefineNotifier>& notifier) override;
    void SetNotificationHandler(const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& handler) override;
    void StartAutoRefine(int delay, const std::vector<VerifierUtil::RefineBox>& boxes) override;
    void ActivateThreads(qdThreadHandlerInterface& handler) override;
    qdKinetraVerifierColorScheme* GetColorScheme(VerifierUtil::WorkpieceDrawModes mode) override;
    void SetCuttingResultCallback_And_GetTransformationInfo(VerifierUtil::CuttingResult_TransformationInfo& info,
        cadcam::qdToolPartSelector parts, std::vector<VerifierUtil::qdCuttingResultEntry>* zResults,
        std::vector<VerifierUtil::qdCuttingResultEntry>* yResults,
        std::vector<VerifierUtil::qdCuttingResultEntry>* xResults) override;

    void SplitOffClampedChunks(
        const std::vector<Point>& clampPositions, float tolerance, qdKinetraVerifier& partner) override;
    void SplitOffChunksWithIds(const std::vector<int>& ids, qdKinetraVerifier& partner) override;
    void MergeChunksAfterSplit(qdKinetraVerifier& partner) override;

    void SetNailCallback(NailCallback* xy, NailCallback* yz, NailCallback* zx, std::uint64_t batchSize) override;

#define QD_UNWRAP(...) __VA_OPT__(, ) __VA_ARGS__
#define QD_FILE(Stream, operation, parameters, ...)                                                                    \
    void operation(misc::Stream& file QD_UNWRAP parameters) override;                                                  \
    void operation(const misc::qdstring& file QD_UNWRAP parameters) override;
#include "qdVerifierUtil/src/interface/FileCalls.inc"
#undef QD_FILE
#undef QD_UNWRAP
    void LoadParameters(const misc::qdstring& fileName) override;

private:
    friend class qdvBinPlayer;

    auto& GetCallMutex() const
    {
        return m_lock.GetMutex();
    }

    class Recording;
    class RecordedColorScheme;

    /// What a saved state leaves out. Of the parameters these are the switches of parts and what concerns gouges,
    /// chunks, collision meshes, exported meshes and the picture.
    struct CurrentValues
    {
        std::uint64_t cutTool = 0;
        qdvAdditionalMoveParameters move;
        qdvParameters parameters;
    };

    void ApplyLogSetting();
    bool FlushesRecord() const;
    void StartRecorder(std::unique_ptr<qdvBinRecorder> recorder);
    void PrepareLogState();
    std::unique_ptr<qdvBinRecorder> SetRecorder(std::unique_ptr<qdvBinRecorder> recorder); ///< returns the previous one

    void OpenLog(auto& log);
    void LoadStart(misc::qdBinInputStream& stream);
    void AdoptSnapshot(qdvSerialization::EngineState state);

    void RecordCurrentValues(const Recording& recording, const CurrentValues& replayed);
    bool CanLoadPartSwitches() const;
    void RecordPartSwitches(const Recording& recording) const;
    void RecordLook(const Recording& recording) const;

    void RecordTargets(const Recording& recording, const LogCommand::Command& call,
        const std::vector<VerifierUtil::TargetData>& targets) const;
    void AddToToolFile(const std::vector<VerifierUtil::qdSetToolParameters>& tools);
    void RecordAsPartner(qdKinetraVerifier& partner);

    // `save` and `load` do what the call does. A `std::function` would need memory before `Recording::Make`, which
    // tells the host of a lack of it.
    template <class Save>
    void RecordSave(const LogCommand::Command& call, const misc::qdstring& fileName, const Save& save);
    template <class Load>
    void RecordLoad(const LogCommand::Command& call, const misc::qdstring& fileName, const Load& load);
    template <class Load>
    void RecordLoadedPoint(const LogCommand::Command& call, const misc::qdstring&, const Load& load);
    template <class Save>
    void RecordSavedPoint(const LogCommand::Command& call, const misc::qdstring&, const Save& save);

    std::unique_ptr<qdvBinRecorder> m_recorder; ///< while recording
    std::atomic<bool> m_isRecording = false;
    std::unique_ptr<qdvToolFile> m_toolFile; ///< beside the log, with the setting ToolLog
    std::shared_ptr<qdvBinPlayer> m_player;  ///< while replaying
    std::shared_ptr<const qdvReplayProfile> m_replayProfile;
    std::atomic<std::uint64_t> m_appliedSettings = 0; ///< as the count of their changes
    bool m_isRecordingBySetting = false;
    misc::qdstring m_logLocation; ///< of the setting, when it was last looked at
    std::map<const qdKinetraVerifierColorScheme*, std::unique_ptr<qdKinetraVerifierColorScheme>> m_colorSchemes;
};
} // namespace Verifier
