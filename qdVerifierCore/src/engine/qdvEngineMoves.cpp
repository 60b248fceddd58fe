#include "foundation/qdException.h"
#include "foundation/streams/qdLogger.h"
#include "qdVerifierCore/src/engine/LogCut.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/intersection/SamplingHistogram.h"
#include "qdVerifierCore/src/simulation/qdvCollisionTime.h"
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvBenchmark.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "qdVerifierUtil/src/moves/qdLinearMove.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>

/// The way of a move: the host hands it in, it is appended to the simulation list, simulated, and reported.
namespace Verifier
{
namespace
{
using Box = cadcam::qd3dBoundingBox<float>;

bool Overlap(Box a, const Box& b)
{
    a.Intersect(b);
    return a.IsInitialized();
}

/// Without the helix the tool only leaves a mark once a pitch.
qdvOldThreadToolTrace MakeOldThread(const MATH::Frame<float>& start, const MATH::Frame<float>& end, float pitch,
    float startOffset, VerifierUtil::StockSpindleAxis axis, bool helix)
{
    if (!std::isfinite(pitch) || !std::isfinite(startOffset))
        misc::ThrowException("The pitch and the offset of a thread must be finite numbers!");
    const bool hasMarks = !helix && !qdDebugSettings::GetForceHelixThreads();
    return {start, end, pitch, startOffset, axis, hasMarks};
}
} // namespace

bool qdvEngine::Cut(const Frame& start, const Frame& end)
{
    m_cutMethodStats.Count(qdvCutMethodStats::Cut);
    return SimulateMove(VerifierUtil::qdLinearMove(start, end));
}

void qdvEngine::BufferedCut(const Frame& start, const Frame& end)
{
    m_cutMethodStats.Count(qdvCutMethodStats::BufferedCut);
    BufferMove(VerifierUtil::qdLinearMove(start, end));
}

bool qdvEngine::CircularCut(const Frame& start, const Frame& end, const Point& center, const Point& normal)
{
    m_cutMethodStats.Count(qdvCutMethodStats::CircularCut);
    return SimulateMove(VerifierUtil::qdCircularMove(start, end, center, normal));
}

void qdvEngine::BufferedCircularCut(const Frame& start, const Frame& end, const Point& center, const Point& normal)
{
    m_cutMethodStats.Count(qdvCutMethodStats::BufferedCircularCut);
    BufferMove(VerifierUtil::qdCircularMove(start, end, center, normal));
}

bool qdvEngine::CircularSweepCut(const Frame& start, float sweepAngle, const Point& center, const Point& normal,
    float axialDistance, float radialDistance)
{
    m_cutMethodStats.Count(qdvCutMethodStats::CircularSweepCut);
    return SimulateMove(
        VerifierUtil::qdCircularSweepMove(start, sweepAngle, center, normal, axialDistance, radialDistance));
}

void qdvEngine::BufferedCircularSweepCut(const Frame& start, float sweepAngle, const Point& center, const Point& normal,
    float axialDistance, float radialDistance)
{
    m_cutMethodStats.Count(qdvCutMethodStats::BufferedCircularSweepCut);
    BufferMove(VerifierUtil::qdCircularSweepMove(start, sweepAngle, center, normal, axialDistance, radialDistance));
}

bool qdvEngine::ThreadCut(const Frame& start, const Frame& end)
{
    return Call([&] { return SimulateSingleMove(qdvThreadToolTrace(start, end, GetStockSpindleAxis())); });
}

void qdvEngine::BufferedThreadCut(const Frame& start, const Frame& end)
{
    Call([&] { AppendBufferedMove(qdvThreadToolTrace(start, end, GetStockSpindleAxis())); });
}

bool qdvEngine::ThreadCut(const Frame& start, const Frame& end, float pitch, float startOffset, bool helix)
{
    CheckPosition(start); // the thread itself leaves out how they are turned
    CheckPosition(end);
    return Call([&]
        { return SimulateSingleMove(MakeOldThread(start, end, pitch, startOffset, GetStockSpindleAxis(), helix)); });
}

void qdvEngine::BufferedThreadCut(const Frame& start, const Frame& end, float pitch, float startOffset, bool helix)
{
    CheckPosition(start);
    CheckPosition(end);
    Call([&] { AppendBufferedMove(MakeOldThread(start, end, pitch, startOffset, GetStockSpindleAxis(), helix)); });
}

bool qdvEngine::SimulateMove(const VerifierUtil::qdMove& move)
{
    return Call(
        [&]
        {
            LogCollisionTime(move);
            return SimulateSingleMove(m_traceCreator.CreateFromMove(move, GetStockSpindleAxis()));
        });
}

void qdvEngine::BufferMove(const VerifierUtil::qdMove& move)
{
    Call(
        [&]
        {
            LogCollisionTime(move);
            AppendBufferedMove(m_traceCreator.CreateFromMove(move, GetStockSpindleAxis()));
        });
}

/// With the setting CollisionTimes every move is asked when it collides.
void qdvEngine::LogCollisionTime(const VerifierUtil::qdMove& move)
{
    constexpr float kPrecision = 0.001f;
    if (!qdDebugSettings::GetCollisionTimes())
        return;
    const float time = FindToolCollisionTime(move, GetActiveWorkpiece().GetRelativeEpsilon(kPrecision));
    if (qdDebugSettings::GetDebugCollisionTimes())
        LogLine() << "Collision time " << m_currentMoveParameters.moveNumber << ": " << time;
}

bool qdvEngine::SimulateSingleMove(const qdvToolTrace& trace)
{
    if (m_moveSimulator.HasPendingMoves())
        misc::ThrowException("There are buffered moves, that were not simulated yet. Can't simulate the current single "
                             "move directly, call SimulateBufferedMoves() first!");
    bool touchedStock = false;
    try
    {
        AppendMove(trace);
        touchedStock = SimulatePendingMoves(qdvBufferedMoveSimulator::Extent::NextMove, m_singleResult);
        if (qdDebugSettings::GetDisableMoveSimulation())
            SkipPendingMove();
        if (m_singleResult.size() != 1)
            misc::ThrowException("QD_ASSERT failed (resultsCount == 1)");
        m_lastVerificationResult = m_singleResult.front();
    }
    catch (...)
    {
        DiscardPendingMoves(); // or no single move would be accepted any more
        throw;
    }
    FinishRun();
    return touchedStock;
}

/// While the simulation is switched off, a single move only takes its tool along.
void qdvEngine::SkipPendingMove()
{
    const Frame position = GetCurrentCutToolPosition();
    DiscardPendingMoves();
    m_simulationPlayer.SetActiveToolPos(GetCutToolIndex(), position);
    m_singleResult.assign(1, {});
}

void qdvEngine::AppendBufferedMove(const qdvToolTrace& trace)
{
    AppendMove(trace);
    if (qdDebugSettings::GetForceSimulateBufferedCuts())
    {
        std::vector<VerifierUtil::VerificationResult> unused;
        SimulateBufferedCuts(unused);
    }
}

/// Farther away no coordinate is exact enough to say anything about a stock.
void qdvEngine::CheckPosition(const Frame& frame)
{
    constexpr float kFarthest = 1e12f;
    const auto& [x, y, z] = frame.position;
    if (!(frame.IsFinite() && std::max({std::abs(x), std::abs(y), std::abs(z)}) < kFarthest))
        misc::ThrowException("The positions of a move must be finite numbers below 1e12!");
}

/// Completes the host's options for the next move.
void qdvEngine::PrepareMoveParameters(const qdvToolTrace& trace)
{
    if (!HasCutTool())
    {
        const misc::qdException reason(0, L"No tool: call SetTool first.");
        throw misc::qdException(
            0, L"Cut-tool-index is not in range of current tools! Could not create new move!", &reason);
    }
    CheckPosition(trace.GetStartPosition());
    CheckPosition(trace.GetEndPosition());
    m_currentMoveParameters.cutToolIndex = static_cast<std::int64_t>(GetCutToolIndex());
    m_currentMoveParameters.moveNumber = static_cast<std::int32_t>(m_simulationList.GetMoveList().GetCount());
    m_currentMoveParameters.SetTurningDecision(m_parameters.m_turningSpindleMode);
    SyncTimeTrackedParameters(); // settings may have changed
}

void qdvEngine::AppendMove(const qdvToolTrace& trace)
{
    PrepareMoveParameters(trace);
    m_stock.LeaveZoomForCut();
    if (!m_moveTimer)
        m_moveTimer.emplace();
    if (m_currentMoveParameters.IsEngagementTrackingEnabled())
    {
        const auto& behaviors = m_simulationList.GetAdditionalToolData().GetToolBehaviors();
        qdvEngagementTracking::CheckBehavior(behaviors.GetLast(static_cast<std::int32_t>(GetCutToolIndex())).Flute);
    }
    const bool isOutsideStock = m_stock && !CanReachStock(trace);
    if (isOutsideStock)
        m_moveSimulator.AddMoveOutsideStock(m_currentMoveParameters);
    else
    {
        m_simulationList.AppendMove(trace, m_currentMoveParameters);
        m_moveSimulator.AddListedMove();
    }
    if (!isOutsideStock || !qdDebugSettings::GetLogOnlyCuttingTools())
        m_ncLogger.Cut(trace, m_currentMoveParameters.isRapid);
    m_removedVolumeTracking.AddMove(isOutsideStock, m_currentMoveParameters.IsVolumeTrackingEnabled());
    m_engagementTracking.AddMove(isOutsideStock, m_currentMoveParameters);
    m_chunkCollisions.AddMove(isOutsideStock);

    const std::uint64_t toolIndex = GetCutToolIndex();
    LogCut(trace, {m_simulationList.GetMoveList().GetCount(), m_currentMoveParameters.moveId, m_currentCutToolIndex,
                      m_simulationList.GetToolList().GetTool(toolIndex).GetCustomId(),
                      m_simulationPlayer.GetActiveToolPos(toolIndex), isOutsideStock});
    if (!m_positionsBeforePendingMoves.contains(toolIndex))
        m_positionsBeforePendingMoves.emplace(toolIndex, m_simulationPlayer.GetActiveToolPos(toolIndex));
    m_simulationPlayer.SetActiveToolPos(toolIndex, trace.GetEndPosition());
}

/// By the boxes around what the tool sweeps. Parts that are only checked for collisions count as well.
bool qdvEngine::CanReachStock(const qdvToolTrace& trace)
{
    const qdvTool& tool = m_simulationList.GetToolList().GetTool(GetCutToolIndex());
    const qdvAdditionalToolData& toolData = m_simulationList.GetAdditionalToolData();
    const qdvSweptBoxFinder::Move move{trace, m_currentMoveParameters, tool,
        toolData.GetToolBehaviors().GetLast(tool.GetIndex()),
        m_simulationList.GetParameterList().GetCurrentParameters().safetyDistances, m_parameters.m_turningRotaryAxis};
    const Box& stockBox = m_stock->GetStockBox();
    return std::ranges::any_of(m_sweptBoxes.FindForSimulation(move, toolData, *m_stock),
        [&](const Box& box) { return Overlap(box, stockBox); });
}

void qdvEngine::SimulateBufferedCuts(std::vector<VerifierUtil::VerificationResult>& results)
{
    Call(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::SimulateBufferedCuts");
            m_cutMethodStats.Count(qdvCutMethodStats::SimulateBufferedCuts);
            SimulatePendingMoves(qdvBufferedMoveSimulator::Extent::AllMoves, results);
            FinishRun();
        });
}

qdvMoveSimulation::BatchParameters qdvEngine::MakeBatchParameters()
{
    return {
        .workpiece = m_stock.Get(),
        .toolData = &m_simulationList.GetAdditionalToolData(),
        .callbacks = &m_nailCallbacks.Configure(*m_stock),
        .epsilon = m_stock->GetRelativeEpsilonOfInitialGeometry(1e-5f),
        .stopsOnCollision = m_parameters.GetStopOnCollision(),
        .keepsCollisionMarks = m_parameters.m_collisionColorMode.m_projectedCollisionColor,
    };
}

/// Returns whether the stock was touched.
bool qdvEngine::SimulatePendingMoves(
    qdvBufferedMoveSimulator::Extent extent, std::vector<VerifierUtil::VerificationResult>& results)
{
    if (!m_stock)
        misc::ThrowException("Cannot simulate Cut without a stock, please call SetMesh() or SetStock*() first!");
    m_stock.LeaveZoomForCut();

    const std::uint64_t first = m_simulationPlayer.GetNextMoveToSimulate();
    const qdvToolMoveSimulationResults total =
        m_moveSimulator.Simulate(extent, MakeBatchParameters(), m_stock.GetProgressHandler(), results);
    if (m_stock.GetPart())
        CutPart(first);
    m_removedVolumeTracking.SetReportCount(results.size());
    m_engagementTracking.SetReportCount(results.size());
    m_chunkCollisions.SetReportCount(results.size());
    if (qdDebugSettings::GetDebugEngagement())
        m_engagementTracking.LogLastContact();

    if (m_moveSimulator.HasPendingMoves())
        for (std::uint64_t i = first; i < m_simulationPlayer.GetNextMoveToSimulate(); ++i)
        {
            const qdvToolMove& move = m_simulationList.GetMoveList().GetMoveUnsafe(i);
            m_positionsBeforePendingMoves[move.GetParameters().cutToolIndex] = move.GetTrace().GetEndPosition();
        }
    else
        m_positionsBeforePendingMoves.clear();

    const bool touchedStock = total.flags & qdvToolMoveSimulationResults::Touched;
    if (touchedStock)
        m_stock.OnChanged(!(total.flags & qdvToolMoveSimulationResults::Added));
    return touchedStock;
}

/// The host's handlers come when all is done: they may ask for the results, and even go on cutting.
void qdvEngine::FinishRun()
{
    ReportChunkChanges();
    m_cuttingResults.WriteToLog();
    for (VerifierUtil::qdvMoveFinishedHandler* handler : std::set(m_moveFinishedHandlers))
        if (m_moveFinishedHandlers.contains(handler)) // one before it may have removed it
            handler->OnMoveFinished();
    if (m_parameters.GetNoCutHistory() && !m_moveSimulator.HasPendingMoves())
        ForgetHistory();
    m_rawNailAccess.RethrowFailure();
}

void qdvEngine::DiscardBufferedCuts()
{
    if (!m_moveSimulator.HasPendingMoves())
        return;
    if (m_ncLogger.IsLogging())
        misc::ThrowException("Verifier::qdvEngine::DiscardBufferedCuts: Unable to discard cuts by active NC-Logging!");
    Call([&] { DiscardPendingMoves(); });
}

/// The tools go back to where they stood before.
void qdvEngine::DiscardPendingMoves()
{
    m_moveSimulator.DiscardPendingMoves();
    m_removedVolumeTracking.Clear();
    m_engagementTracking.DiscardPendingMoves();
    m_chunkCollisions.Clear();
    m_simulationList.DiscardMoves(m_simulationPlayer.GetNextMoveToSimulate());
    for (const auto& [tool, position] : m_positionsBeforePendingMoves)
        if (tool >= m_simulationPlayer.GetActiveToolBase())
            m_simulationPlayer.SetActiveToolPos(tool, position);
    m_positionsBeforePendingMoves.clear();
}

float qdvEngine::FindToolCollisionTime(const VerifierUtil::qdMove& move, float tolerance)
{
    return Call(
        [&]
        {
            qdvWorkpiece& workpiece = GetActiveWorkpiece();
            const qdvToolTrace& trace = m_traceCreator.CreateFromMove(move, GetStockSpindleAxis());
            PrepareMoveParameters(trace);
            return qdvCollisionTime::FindFirstCollisionTime(workpiece,
                m_simulationList.GetToolList().GetTool(GetCutToolIndex()), m_simulationList.GetAdditionalToolData(),
                trace,
                {
                    .precision = std::min(tolerance, qdDebugSettings::GetCollisionTimesTolerance()),
                    .epsilon = workpiece.GetRelativeEpsilonOfInitialGeometry(1e-5f),
                    .cuttingTolerance = m_parameters.GetCuttingTolerance(),
                    .rotaryAxis = m_parameters.m_turningRotaryAxis,
                    .moveParameters = m_currentMoveParameters,
                    .safetyDistances = m_simulationList.GetParameterList().GetCurrentParameters().safetyDistances,
                });
        });
}

float qdvEngine::FindToolCollisionTime(const Frame& start, const Frame& end, float tolerance)
{
    return FindToolCollisionTime(VerifierUtil::qdLinearMove(start, end), tolerance);
}

std::uint64_t qdvEngine::InterpolateCut(float stepLength, const Frame& start, const Frame& end)
{
    return Call([&] { return KeepSteps(VerifierUtil::qdvLinearCutStepInterpolator(stepLength, start, end)); });
}

std::uint64_t qdvEngine::InterpolateCircularCut(float stepLength, const Frame& start, const Frame& end,
    const Point& center, const Point& normal, float chordTolerance)
{
    constexpr float kLargestStepAngle = 1;
    return Call(
        [&]
        {
            return KeepSteps(VerifierUtil::qdvArcCutStepInterpolator(
                stepLength, start, end, center, normal, chordTolerance, kLargestStepAngle));
        });
}

/// Whatever fails before leaves the former steps in place.
std::uint64_t qdvEngine::KeepSteps(CutSteps steps)
{
    m_cutSteps = std::move(steps);
    return std::visit(
        [](const auto& kept) -> std::uint64_t
        {
            if constexpr (std::is_same_v<decltype(kept), const std::monostate&>)
                return 0;
            else
                return kept.GetStepCount();
        },
        m_cutSteps);
}

bool qdvEngine::GetNextInterpolatedCutStep(Frame& from, Frame& to)
{
    return std::visit(
        [&](auto& steps)
        {
            if constexpr (std::is_same_v<decltype(steps), std::monostate&>)
                return false;
            else
                return steps.GetNextStep(from, to);
        },
        m_cutSteps);
}

void qdvEngine::GetVerificationResult(VerifierUtil::VerificationResult& result)
{
    result = m_lastVerificationResult;
}

std::uint32_t qdvEngine::GetVerificationResult()
{
    return m_lastVerificationResult.collisionFlags;
}

void qdvEngine::EnableVolumeTracking(bool enable)
{
    m_currentMoveParameters.EnableVolumeTracking(enable);
}

void qdvEngine::GetRemovedVolumes(std::vector<float>& volumes)
{
    volumes = m_removedVolumeTracking.GetRemovedVolumes();
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetRapidMode(bool rapid)
{
    m_currentMoveParameters.isRapid = rapid;
    return VerifierUtil::QDV_SUCCESS;
}

void qdvEngine::SetOperation(int operation)
{
    const qdvGlobalDataScope globalData(m_globalData);
    if (operation != m_currentMoveParameters.operation)
        LogLine() << "SetOperation(" << operation << ")";
    m_currentMoveParameters.operation = operation;
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetFeed(float)
{
    return VerifierUtil::QDV_SUCCESS; // no result depends on it
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetSpindleSpeed(float)
{
    return VerifierUtil::QDV_SUCCESS; // no result depends on it
}

void qdvEngine::SetMoveID(float id)
{
    m_currentMoveParameters.moveId = id;
}

void qdvEngine::SetMoveDescription(const misc::qdstring& description)
{
    m_currentMoveParameters.description = description;
}

void qdvEngine::RegisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler* handler)
{
    if (handler)
        m_moveFinishedHandlers.insert(handler);
}

void qdvEngine::UnregisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler* handler)
{
    m_moveFinishedHandlers.erase(handler);
}

void qdvEngine::OnSimulationEnded()
{
    Call(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::OnSimulationEnded");
            GetLogger() << L"qdvEngine::OnSimulationEnded" << misc::qdEndOfLine();
            if (m_stock)
                qdvMoveSimulation::FlushPendingPostProcessing(*m_stock);
            FinishSimulationRun();
            if (qdvExtFieldWorkpiece* const stock = m_stock.FindExtended())
            {
                stock->GetSpindleState().UpdateIsRotational(*stock);
                stock->GetSpindleState().ResetLastChangeWasTurning();
            }
            if (m_moveTimer)
                LogLine() << "Zorvex-simulation ended after " << m_moveTimer->GetElapsed() << "s.";
            m_moveTimer.reset();
            m_cutMethodStats.Report();
        });
}

void qdvEngine::OnSimulationStopped()
{
    Call(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::OnSimulationStopped");
            GetLogger() << L"qdvEngine::OnSimulationStopped" << misc::qdEndOfLine();
            FinishSimulationRun();
        });
}

void qdvEngine::FinishSimulationRun()
{
    if (m_stock)
    {
        m_stock->FlushChanges();
        m_stock.OnChanged();
    }
    qdvMoveIntersection::SamplingHistogram::Print();
    qdvBenchmark::PrintProfile();
    qdvBenchmark::ResetProfile();
    if (qdDebugSettings::GetPrintMemorySizes())
        LogStockMemory();
}
} // namespace Verifier
