#pragma once

#include "foundation/AtEnd.h"
#include "foundation/qdAutoPointer.h"
#include "foundation/qdPerformanceTimer.h"
#include "foundation/qdVerifierGlobalData.h"
#include "qdVerifierCore/src/collision/qdvMeshCollisionChecker.h"
#include "qdVerifierCore/src/deviation/qdvGEInterface.h"
#include "qdVerifierCore/src/engagement/ShowEngagement.h"
#include "qdVerifierCore/src/engine/ActiveTools.h"
#include "qdVerifierCore/src/engine/CallLock.h"
#include "qdVerifierCore/src/engine/CallStatistics.h"
#include "qdVerifierCore/src/engine/CurrentSimulation.h"
#include "qdVerifierCore/src/engine/MoveFollowers.h"
#include "qdVerifierCore/src/engine/MoveRunner.h"
#include "qdVerifierCore/src/engine/StockChunks.h"
#include "qdVerifierCore/src/engine/StockColors.h"
#include "qdVerifierCore/src/engine/StockCreator.h"
#include "qdVerifierCore/src/engine/StockDisplay.h"
#include "qdVerifierCore/src/engine/StockRefinement.h"
#include "qdVerifierCore/src/engine/qdNotificationManager.h"
#include "qdVerifierCore/src/ncprogram/qdvNcLogger.h"
#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/rendering/OpenGLDepths.h"
#include "qdVerifierCore/src/rendering/TargetPictures.h"
#include "qdVerifierCore/src/rendering/qdvView.h"
#include "qdVerifierCore/src/state/SimulationRestore.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceCreator.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdKinetraVerifier.h"

#include <functional>
#include <mutex>
#include <set>

namespace Verifier
{
namespace qdvSerialization
{
struct EngineState;
struct NamedStock;
} // namespace qdvSerialization
struct HostData;
struct OldParameters;
enum class MeshBoolean;

/// One simulation: the stock, the tools, the moves and everything that measures them.
///
/// Each subject has an object of its own, which only knows the objects that were passed to its constructor. The engine
/// owns all of them and passes the host's calls on. What concerns several subjects, like files and pictures, is done
/// here. Each source file `qdvEngine*.cpp` has the calls of one subject.
///
/// The functions here don't lock the engine: `LockedEngine` does that for all calls of the interface. Calls on one
/// engine must not overlap; different engines may work at the same time. Hosts get a `qdvHostEngine`, which also
/// records and replays calls and has an overlay.
class qdvEngine : public qdKinetraVerifier, public VerifierUtil::qdExperimentalMethods
{
public:
    using qdKinetraVerifier::MeshPointer; // both interfaces declare it

    qdvEngine();
    ~qdvEngine() override;

    qdvParameters& GetParameters() { return m_parameters; }
    const qdvParameters& GetParameters() const { return m_parameters; }
    qdVerifierGlobalData& GetGlobalData() const { return m_lock.GetData(); }

    bool HasWorkpiece() const { return static_cast<bool>(m_stock); }
    bool IsDrawnByHost() const { return m_display.IsDrawnByHost(); }
    const qdvSimulationList& GetSimulationList() const { return m_simulation.GetList(); }
    const qdvSimulationPlayer& GetSimulationPlayer() const { return m_simulation.GetPlayer(); }

    const qdvEngagementTracking& GetEngagementTracking() const { return m_followers.engagement; }

    /// The last engagement maps that the host has got, while the setting `ShowEngagementMaps` is on.
    const std::optional<EngagementMaps>& GetEngagementMaps() const { return m_engagementMaps; }
    const qdvBufferedMoveSimulator& GetMoveSimulator() const { return m_moves.GetSimulator(); }
    const qdvAdditionalMoveParameters& GetCurrentMoveParameters() const { return m_moves.GetOptions(); }

    /// The whole stock, also while the host has zoomed to a part of it. Throws if there is none.
    qdvWorkpiece& GetActiveWorkpiece() const { return m_stock.Require(); }

    /// The part that the host has zoomed to, or the whole stock. Null if there is none.
    const misc::qdAutoPointer<qdvWorkpiece>& GetShownWorkpiece() const { return m_stock.GetShown(); }

    /// Tries to lock the engine for code that isn't a call, like the overlay. The returned lock is empty while a call
    /// is at work, even on this thread.
    std::unique_lock<std::recursive_timed_mutex> TryToHold() const;

    /// Must be called before the engine is destroyed, as the host's objects may still call it here: ends the refinement
    /// for good, whose notifier may do so from another thread, and tells all others that the engine goes.
    void TakeLeave();

    /// Starts a new simulation on a new stock. Coordinates that are closer than `epsilon` count as equal. If the host
    /// stops it, it throws `qdAbortedOperationException` and changes nothing.
    void CreateStock(const StockForm& form, const VerifierUtil::qdvInitStockGeometry& definition, float epsilon);

    // The calls of both interfaces, declared by their tables. The source files are named after the subjects.
    using qdKinetraVerifier::SetMoveID;
#define QD_FORWARD(how, result, operation, parameters, arguments) auto operation parameters->result override;
#define QD_FORWARD_RECORDER(...)
#include "qdVerifierUtil/src/interface/Calls.inc"
#include "qdVerifierUtil/src/interface/ExperimentalCalls.inc"
#undef QD_FORWARD
#undef QD_FORWARD_RECORDER

protected:
    // The four ways to run a call. `Calls.inc` names one of them for each call.

    /// Calls that need no lock.
    template <class Work>
    static decltype(auto) AtOnce(const Work& work)
    {
        return work();
    }

    /// Calls that only read the engine.
    template <class Work>
    auto Look(const Work& work) const
    {
        return m_lock.Run(work);
    }

    /// Calls that change the engine. They are refused in the middle of another call.
    template <class Work>
    auto Change(const Work& work)
    {
        const misc::AtEnd end([this] { m_refinement.GetSchedule().NoteActivity(); });
        return m_lock.RunChange(work);
    }

    /// Calls that change a setting, which holds from the next move on.
    template <class Work>
    void Setting(const Work& work)
    {
        Change(
            [&]
            {
                work();
                m_simulation.TakeParameters();
            });
    }

    // Prepares the state for files and logs.
    void PrepareForSave();
    void PrepareSnapshot();
    misc::qdstring KeepState(qdvWorkpiece* nails, const misc::qdstring& requestedIdentifier = {});
    void WriteSimulation(misc::qdBinOutputStream& stream, const HostData& host);
    void AdoptState(qdvSerialization::EngineState state);
    void ReplaceOrEmpty(const std::function<void()>& replace); ///< empties the engine if memory runs out
    void ForgetRestorePointsOfStock();
    void ApplyGougeExcessSettings();
    void FinishSimulationRun();

private:
    /// The host's logger. Throws if the host has removed it.
    misc::qdLogger& GetLogger() const;

    void TraceTolerance(const char* operation, float tolerance) const;

    // Stock.
    StockCreator GetStockCreator() const
    {
        return {m_parameters, m_stock.GetProgressHandler()};
    }
    bool DefineStock(const VerifierUtil::qdvInitStockGeometry& definition, const Point& boxCorner,
        const Point& oppositeBoxCorner, float tolerance = 0);
    bool TryCreateStock(const StockForm& form, const VerifierUtil::qdvInitStockGeometry& definition, float epsilon);
    void StartSimulation(const CurrentStock::Workpiece& stock);
    void ReplaceStock(const CurrentStock::Workpiece& stock);
    void OnNewStock();
    void RemoveStock();
    void EndSimulation();
    void ResetInternal();
    void ExportStockOnReset() const;
    void LogStockMemory() const;
    bool CombineWithMesh(const MeshPointer& mesh, MeshBoolean how, const std::string& verb);
    void OnStockEvent(CurrentStock::Event event);
    void ThrowIfAborted(); ///< throws after the host has stopped an operation, if it wants an exception then

    // Saving and loading.
    void SaveStockTo(misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData);
    void LoadStockFrom(misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData);
    void SaveSimulationTo(misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData);
    void LoadSimulationFrom(misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData);
    void LoadCurrentStockFrom(misc::qdBinInputStream& stream);
    void SaveRestorePointTo(misc::qdBinOutputStream& stream);
    void LoadRestorePointFrom(misc::qdBinInputStream& stream);
    bool AdoptNamedStock(const qdvSerialization::NamedStock& saved); ///< false if the simulation doesn't belong to it
    void LoadMoveListFrom(misc::qdBinInputStream& stream);
    void PrepareLoadedStock(qdvWorkpiece& stock);
    void AdoptStock(const misc::qdAutoPointer<qdvWorkpiece>& stock);
    void AdoptSimulation(
        qdvSimulationList simulation, const StoredPlayer& player, const SimulationRestore::Points& restorePoints = {});
    void LeaveModesOfCutHistory(); ///< ends all modes that need the history of cuts
    HostData GetLoadData(const VerifierUtil::StaticSimulationData* staticData) const;
    void AdoptOldParameters(const OldParameters& old);
    void LoadOldSimulationFrom(const misc::qdstring& fileName);
    void GoBack(const misc::qdstring& identifier, const CurrentStock::Workpiece& stock);
    void FollowTools();

    // Drawing.
    std::optional<OpenGLOutput::ScreenPoint> FindPointOnScreen(int x, int y) const;
    bool DescribeSurface(const Point& position, float reach, Point* point, Point* normal, float* moveId,
        float* deviation, int* partId, int* toolId, qdvVertexData& data);
    void ActOnPick(const MeasuredPoint& point); ///< does what the selection mode says
    bool ToggleClipDisplay(const std::optional<OpenGLOutput::ScreenPoint>& picked, Point& place);
    void DrawAll();
    void DrawDebugShapes();
    virtual void DrawShapesOfOverlay() {}
    void DrawLabels();

    // Refinement.
    void LeaveZoomToRefine(const char* operation); ///< throws if the history of cuts isn't kept

    // Zoom.
    void ZoomToVisible();
    void ZoomTo(const geom::TAlignedBox3<float>& box);

    // Chunks.
    template <class Work>
    void ChangeBoth(qdKinetraVerifier& partner, const char* error, const Work& work);
    void CopySimulation(const qdvEngine& source);
    void SplitOffChunks(const std::set<std::int32_t>& ids, qdvEngine& target);
    std::uint64_t DeleteChunksAt(const std::vector<Point>& positions, float tolerance, ChunkSelection selection);
    std::uint64_t DeleteChunks(const std::function<std::set<std::int32_t>()>& find, ChunkSelection selection);

    /// Changes a setting that pictures depend on.
    template <class T>
    void SetLook(T& setting, const T& value)
    {
        if (value == setting)
            return;
        setting = value;
        m_display.ChangeLook();
    }

    // Moves.
    void LogCollisionTime(const VerifierUtil::qdMove& move);
    void AppendMove(const qdvToolTrace& trace);
    bool SimulateSingleMove(const qdvToolTrace& trace);
    void AppendBufferedMove(const qdvToolTrace& trace);
    void FinishRun();
    void ForgetUnwantedHistory();

protected:
    CallLock m_lock; ///< first member: it loads the settings that the others read
    qdvParameters m_parameters;
    CurrentStock m_stock{m_lock, [this](CurrentStock::Event event) { OnStockEvent(event); }};
    qdNotificationManager m_notificationManager;
    qdvMeshCollisionChecker m_meshCollisionChecker;

    CurrentSimulation m_simulation{m_parameters, m_stock};
    SimulationRestore m_simulationRestore{m_simulation.GetList(), m_simulation.GetPlayer()};
    ActiveTools m_tools{m_parameters, m_stock, m_simulation};
    MoveFollowers m_followers{m_simulation.GetList()};
    MoveRunner m_moves{m_parameters, m_stock, m_simulation, m_tools, m_followers};

    // The mutable members update their data when they are asked for it.
    mutable StockChunks m_chunks{*this, m_lock, m_stock, m_simulation};
    qdvGEInterface m_gougeExcess{m_simulation.GetList()};
    qdvView m_view{[this](const std::function<void()>& change)
        {
            m_lock.Run(
                [&]
                {
                    change();
                    m_display.ChangeLook();
                });
        }};
    StockColors m_colors{m_parameters, m_view, m_simulation.GetList(), m_chunks, m_gougeExcess};
    mutable StockDisplay m_display{m_parameters, m_view, m_stock, m_simulation, m_colors};

private:
    misc::qdAutoPointer<misc::qdLogger> m_logger;
    qdvNcLogger m_ncLogger;
    std::set<VerifierUtil::qdvMoveFinishedHandler*> m_moveFinishedHandlers;
    std::set<VerifierUtil::qdvResettable*> m_resettables;
    qdvCutMethodStats m_cutMethodStats;
    qdvCheckTimes m_meshCheckTimes;
    std::optional<misc::qdPerformanceTimer> m_moveTimer; ///< runs since the first move of the simulation

    std::optional<EngagementMaps> m_engagementMaps;
    qdvMeshCollisionChecker::Reports m_meshCollisionReports; ///< results of the last check
    TargetPictures m_targetPictures;
    /// Returns the steps of a cut that the host asks for one by one.
    std::function<bool(Frame& from, Frame& to)> m_nextCutStep;
    ToolTraceUtil::Creator m_traceCreator; ///< kept from move to move to save work

protected:
    /// Last member, so that its thread ends before the others are destroyed.
    StockRefinement m_refinement{m_lock, m_stock, m_simulation, m_display, m_notificationManager};
};
} // namespace Verifier
