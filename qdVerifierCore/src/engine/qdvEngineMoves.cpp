/*
 * Takes moves from the host, turns them into tool traces, and simulates them at once or with a
 * later batch. The direct and the buffered calls meet in AppendMove, which logs the trace and puts
 * it into the list of m_moves. Direct moves and whole motions are refused while buffered moves
 * wait, so that the stock is cut in the order of the calls. After a single move or a batch,
 * FinishRun updates the display, reports the chunks and calls the host's handlers.
 * OnSimulationEnded completes delayed work on the stock, while OnSimulationStopped goes straight
 * to the closing reports that both share.
 */
#include "foundation/AtEnd.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdException.h"
#include "foundation/streams/qdLogger.h"
#include "qdVerifierCore/src/engine/HostCode.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/engine/qdvMotionSimulation.h"
#include "qdVerifierCore/src/intersection/SamplingHistogram.h"
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvBenchmark.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "qdVerifierUtil/src/moves/qdLinearMove.h"
#include "qdVerifierUtil/src/moves/qdvCutStepInterpolator.h"
#include "settings/qdDebugSettings.h"
#include "tools/qdToolFamilyVisitor.h"

#include <cmath>

/// Moves: the host hands them in, they are appended to the simulation list, simulated, and their results returned.
namespace Verifier
{
namespace
{
using Frame = MATH::Frame<float>;

/// Creates a thread movement. Without `helix` the tool only leaves one mark for each pitch.
qdvOldThreadToolTrace MakeOldThread(const Frame& start, const Frame& end, float pitch, float startOffset,
    VerifierUtil::StockSpindleAxis axis, bool helix)
{
    MoveRunner::CheckPosition(start); // the thread doesn't use the orientation of these frames
    MoveRunner::CheckPosition(end);
    if (!std::isfinite(pitch) || !std::isfinite(startOffset))
        misc::ThrowException("The pitch and the offset of a thread must be finite numbers!");
    // The debug setting overrules the argument: with helix = false the thread has marks, unless
    // ForceHelixThreads is on.
    const bool hasMarks = !helix && !qdDebugSettings::GetForceHelixThreads();
    return {start, end, pitch, startOffset, axis, hasMarks};
}

/// Whether the host expects the move to cut all around the stock.
bool IsTurning(VerifierUtil::TurningSpindleMode mode, const qdvTool& tool)
{
    // In automatic mode the class of the tool decides, and only an extruded tool counts as
    // turning. Any mode other than these two means no turning.
    return mode == VerifierUtil::TURNING_SPINDLE_ON ||
           (mode == VerifierUtil::TURNING_SPINDLE_AUTO_SELECT && tool.GetToolClass() == cadcam::qdToolClass::Extruded);
}

/// Stores the steps, which the host then asks for one by one. Returns their number.
template <class Steps>
std::uint64_t KeepSteps(std::function<bool(Frame&, Frame&)>& next, Steps steps)
{
    // Read before the steps are moved into the function, as they can't be relied on afterwards.
    // The lambda is mutable because it owns the steps and advances them with each call.
    const std::uint64_t count = steps.GetStepCount();
    next = [steps = std::move(steps)](Frame& from, Frame& to) mutable { return steps.GetNextStep(from, to); };
    return count;
}
} // namespace

/// Each kind of cut has two calls: one simulates it at once, the other one with the next batch.
#define QD_CUT(operation, Move, parameters, arguments)                                                                 \
    bool qdvEngine::operation parameters                                                                               \
    {                                                                                                                  \
        m_cutMethodStats.Count(qdvCutMethodStats::operation);                                                          \
        return SimulateMove(VerifierUtil::Move arguments);                                                             \
    }                                                                                                                  \
    void qdvEngine::Buffered##operation parameters                                                                     \
    {                                                                                                                  \
        m_cutMethodStats.Count(qdvCutMethodStats::Buffered##operation);                                                \
        BufferMove(VerifierUtil::Move arguments);                                                                      \
    }
// Expands to Cut and BufferedCut, which build the same qdLinearMove(start, end) but are counted
// separately. The parentheses keep each list with its commas together as one macro argument.
QD_CUT(Cut, qdLinearMove, (const Frame& start, const Frame& end), (start, end))
QD_CUT(CircularCut, qdCircularMove, (const Frame& start, const Frame& end, const Point& center, const Point& normal),
    (start, end, center, normal))
QD_CUT(CircularSweepCut, qdCircularSweepMove,
    (const Frame& start, float angle, const Point& center, const Point& normal, float height, float radiusChange),
    (start, angle, center, normal, height, radiusChange))
#undef QD_CUT

#define QD_THREAD(parameters, thread)                                                                                  \
    bool qdvEngine::ThreadCut parameters                                                                               \
    {                                                                                                                  \
        return SimulateSingleMove(thread);                                                                             \
    }                                                                                                                  \
    void qdvEngine::BufferedThreadCut parameters                                                                       \
    {                                                                                                                  \
        AppendBufferedMove(thread);                                                                                    \
    }
QD_THREAD((const Frame& start, const Frame& end), qdvThreadToolTrace(start, end, GetStockSpindleAxis()))
QD_THREAD((const Frame& start, const Frame& end, float pitch, float startOffset, bool helix),
    MakeOldThread(start, end, pitch, startOffset, GetStockSpindleAxis(), helix))
#undef QD_THREAD

bool qdvEngine::SimulateMove(const VerifierUtil::qdMove& move)
{
    // Must come before the simulation, which would cut away the very material that the tool
    // collides with.
    LogCollisionTime(move);
    return SimulateSingleMove(m_traceCreator.CreateFromMove(move, GetStockSpindleAxis()));
}

void qdvEngine::BufferMove(const VerifierUtil::qdMove& move)
{
    LogCollisionTime(move);
    AppendBufferedMove(m_traceCreator.CreateFromMove(move, GetStockSpindleAxis()));
}

/// With the setting `CollisionTimes`, logs for every move when it collides.
void qdvEngine::LogCollisionTime(const VerifierUtil::qdMove& move)
{
    constexpr float kPrecision = 0.001f;
    if (!qdDebugSettings::GetCollisionTimes())
        return;
    // The search runs as soon as CollisionTimes is set, while the log line also needs
    // DebugCollisionTimes. Since FindToolCollisionTime throws without a stock, this setting makes
    // a move without a stock fail. The qualified name calls this class's own version even if the
    // method is overridden.
    const float time = qdvEngine::FindToolCollisionTime(move, GetActiveWorkpiece().GetRelativeEpsilon(kPrecision));
    if (qdDebugSettings::GetDebugCollisionTimes())
        LogLine() << "Collision time " << m_moves.GetOptions().moveNumber << ": " << time;
}

bool qdvEngine::SimulateSingleMove(const qdvToolTrace& trace)
{
    // A direct move would otherwise overtake the moves that were buffered before it.
    if (m_moves.HasPendingMoves())
        misc::ThrowException("There are buffered moves, that were not simulated yet. Can't simulate the current single "
                             "move directly, call SimulateBufferedMoves() first!");
    // Stands before the try block: if it throws, nothing has been appended yet, so there is
    // nothing to discard.
    m_chunks.PrepareIds();
    bool touchedStock = false;
    try
    {
        AppendMove(trace);
        touchedStock = m_moves.SimulateSingleMove();
    }
    catch (...)
    {
        m_moves.DiscardPendingMoves(); // otherwise single moves would be refused from now on
        throw;
    }
    // Runs only after success and outside the try block, so an exception from here doesn't discard
    // moves that a handler has buffered.
    FinishRun();
    return touchedStock;
}

void qdvEngine::AppendBufferedMove(const qdvToolTrace& trace)
{
    AppendMove(trace);
    // With this debug setting every buffered move is simulated right away, and its results are
    // dropped. The host's own call then finds no moves waiting.
    if (qdDebugSettings::GetForceSimulateBufferedCuts())
    {
        std::vector<VerifierUtil::VerificationResult> unused;
        qdvEngine::SimulateBufferedCuts(unused);
    }
}

void qdvEngine::AppendMove(const qdvToolTrace& trace)
{
    // Starts with the first move and runs until OnSimulationEnded, across a stop in between.
    if (!m_moveTimer)
        m_moveTimer.emplace();
    // Append must stay on the left of the ||, since the right side alone may decide and the move
    // would then never enter the list. With LogOnlyCuttingTools, only moves for which Append
    // returns true are logged.
    if (m_moves.Append(trace) || !qdDebugSettings::GetLogOnlyCuttingTools())
        m_ncLogger.Cut(trace, m_moves.GetOptions().isRapid);
    // What follows changes nothing about the move. It only tells the host, once, why a cut that is
    // expected to turn will not go around the stock.
    if (!m_stock || !IsTurning(m_parameters.m_turningSpindleMode, m_tools.GetCutTool()))
        return;
    if (!m_stock.CanTurn())
        m_notificationManager.NotifyOnce(0, L"A height field can't turn, so the tool cuts only where it stands. Call "
                                            L"ForceDataModel(QDV_FM_DEXELBLOCK) before the stock is set.");
    else if (m_moves.LiesAroundAnotherAxis())
        m_notificationManager.NotifyOnce(0, L"The spindle's axis passes beside the stock, so the stock stands still. "
                                            L"If it turns, call SetStockSpindleAxis.");
}

void qdvEngine::SimulateBufferedCuts(std::vector<VerifierUtil::VerificationResult>& results)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::SimulateBufferedCuts");
    m_cutMethodStats.Count(qdvCutMethodStats::SimulateBufferedCuts);
    try
    {
        m_chunks.PrepareIds();
    }
    catch (const qdAbortedOperationException&) // all moves go on waiting, as after a stop before the first
    {
        // Cleared so that the host doesn't take results of an earlier batch for those of this one.
        // FinishRun is skipped too, as nothing was simulated.
        results.clear();
        return;
    }
    m_moves.Simulate(MoveRunner::Extent::AllMoves, results);
    FinishRun();
}

bool qdvEngine::SimulateMotion(const VerifierUtil::qdMotions& motions,
    const VerifierUtil::qdSimulateMotionOptions& options, VerifierUtil::qdSimulateMotionResults& results)
{
    if (m_moves.HasPendingMoves())
        misc::ThrowException("There are buffered moves, that were not simulated yet. Can't simulate the "
                             "current motion directly, call SimulateBufferedCuts() first!");
    m_chunks.PrepareIds();
    const CallLock::AtWork pause(m_lock, false); // the motion simulation uses the engine like a host
    m_followers.OpenReport();
    // Closes the report on every way out, exceptions included. Being declared after pause, it is
    // destroyed first, so the report is closed before the pause ends.
    const misc::AtEnd close([this] { m_followers.CloseReport(); });
    try
    {
        return qdvMotionSimulation(*this, m_stock, m_tools, m_moves, m_meshCollisionChecker)
            .Simulate(motions, {options.stopOnCollision, m_parameters.m_collidingChunksEnabled}, results);
    }
    catch (...)
    {
        // As for a single move, leftovers would make every later single move and motion throw at
        // its first check.
        m_moves.DiscardPendingMoves();
        throw;
    }
}

/// Calls the host's handlers after moves were simulated. At this point they may ask for results and even make more
/// moves.
void qdvEngine::FinishRun()
{
    // The display and the chunks come first, so that handlers asking for results find them up to
    // date.
    m_display.OnMovesSimulated();
    m_chunks.ReportChanges();
    m_followers.cuttingResults.WriteToLog();
    // Walks over a copy, because a handler may add or remove handlers and thereby invalidate
    // iterators of the original set. If the first of two removes the second, the second is still
    // in the copy, but contains() skips it. One that is added meanwhile waits for the next run.
    for (VerifierUtil::qdvMoveFinishedHandler* handler : std::set(m_moveFinishedHandlers))
        if (m_moveFinishedHandlers.contains(handler)) // another handler may have removed this one
        {
            // Lives for a single call, so the engine's own code between two handlers runs outside
            // of it.
            const HostCode hostCode(m_lock);
            handler->OnMoveFinished();
        }
    // Must follow the handlers, which may still ask for results that rest on the history.
    ForgetUnwantedHistory();
    // Comes last, since an exception here would keep the handlers from being called and the
    // history from being dropped.
    m_followers.rawNails.RethrowFailure();
}

void qdvEngine::DiscardBufferedCuts()
{
    if (!m_moves.HasPendingMoves())
        return;
    // AppendMove has already written the waiting moves to the NC log. Discarding them would leave
    // cuts in the log that never happened. Without waiting moves the call returns earlier and
    // doesn't throw, even while logging.
    if (m_ncLogger.IsLogging())
        misc::ThrowException("Verifier::qdvEngine::DiscardBufferedCuts: Unable to discard cuts by active NC-Logging!");
    m_moves.DiscardPendingMoves();
}

float qdvEngine::FindToolCollisionTime(const VerifierUtil::qdMove& move, float tolerance)
{
    m_stock.GetForMoves(); // throws without a stock
    return m_moves.FindCollisionTime(m_traceCreator.CreateFromMove(move, GetStockSpindleAxis()), tolerance);
}

std::uint64_t qdvEngine::InterpolateCut(float stepLength, const Frame& start, const Frame& end)
{
    // InterpolateCircularCut uses the same member, so a new interpolation of either kind replaces
    // the former one, and steps not yet fetched are lost.
    return KeepSteps(m_nextCutStep, VerifierUtil::qdvLinearCutStepInterpolator(stepLength, start, end));
}

std::uint64_t qdvEngine::InterpolateCircularCut(float stepLength, const Frame& start, const Frame& end,
    const Point& center, const Point& normal, float chordTolerance)
{
    constexpr float kLargestStepAngle = 1;

    return KeepSteps(m_nextCutStep, VerifierUtil::qdvArcCutStepInterpolator(
                                        stepLength, start, end, center, normal, chordTolerance, kLargestStepAngle));
}

void qdvEngine::GetRemovedVolumes(std::vector<float>& volumes)
{
    m_stock.Settle();
    volumes = m_followers.removedVolumes.GetRemovedVolumes();
}

void qdvEngine::SetOperation(int operation)
{
    const qdvGlobalDataScope globalData(m_lock.GetData());
    // Only a change is logged, so a host may set the same operation before every move without
    // filling the log.
    if (operation != m_moves.GetOptions().operation)
        LogLine() << "SetOperation(" << operation << ")";
    m_moves.GetOptions().operation = operation;
}

void qdvEngine::OnSimulationEnded()
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::OnSimulationEnded");
    GetLogger() << L"qdvEngine::OnSimulationEnded" << misc::qdEndOfLine();
    // The order matters: delayed cuts and pending work on the stock are completed before the
    // finished cuts and their removed volumes are kept and before the closing reports are printed.
    m_stock.CatchUp();
    if (m_stock)
        qdvMoveSimulation::FlushPendingPostProcessing(*m_stock);
    m_simulation.KeepFinishedCuts(m_followers.removedVolumes.GetUntold());
    FinishSimulationRun();
    if (m_stock)
    {
        qdvWorkpiece& stock = *m_stock;
        // Judges the stock after the delayed cuts, so that the state fits its final shape.
        stock.GetSpindleState().UpdateIsRotational(stock);
        stock.GetSpindleState().ResetLastChangeWasTurning();
        m_chunks.ReportChanges(); // changes by delayed cuts
    }
    if (m_moveTimer)
        LogLine() << "Zorvex-simulation ended after " << m_moveTimer->GetElapsed() << "s.";
    // The next move then starts a new measurement in AppendMove.
    m_moveTimer.reset();
    m_cutMethodStats.Report();
}

void qdvEngine::OnSimulationStopped()
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::OnSimulationStopped");
    GetLogger() << L"qdvEngine::OnSimulationStopped" << misc::qdEndOfLine();
    // Unlike at the end of a simulation, delayed cuts aren't caught up with, the spindle state
    // stays as it is, and the timer and the cut statistics go on.
    FinishSimulationRun();
}

void qdvEngine::FinishSimulationRun()
{
    if (m_stock)
        m_stock.OnChanged();
    // Without registered meshes there were no checks against them to report.
    if (!m_meshCollisionChecker.GetRegistry().meshes.empty())
        m_meshCheckTimes.Report();
    qdvMoveIntersection::SamplingHistogram::Print();
    qdvBenchmark::PrintProfile();
    // Reset after printing, so that the next profile covers only what follows.
    qdvBenchmark::ResetProfile();
    if (qdDebugSettings::GetPrintMemorySizes())
        LogStockMemory();
}
} // namespace Verifier
