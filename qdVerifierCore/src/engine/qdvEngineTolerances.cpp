/*
 * Checks tolerances and distances and stores them in m_parameters, for the whole tool or for one
 * of its parts. A call for the whole tool also overwrites the values of all parts, so it has to
 * come before the calls for single parts. The getters for parts ask m_parameters for the resulting
 * values, and those for collision tolerances pass the definition of the stock along. The initial
 * stock tolerance and the switch for the history of cuts go further and also change a stock that
 * already exists.
 */
#include "foundation/streams/qdLogger.h"
#include "qdVerifierCore/src/engine/RequireNumber.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>

/// Tolerances and safety distances for collisions. Changes hold from the next move on.
namespace Verifier
{
// Checks and logs, but doesn't store. Callers run it before their assignment, so a number that is
// refused with an exception never gets into m_parameters. The operation is just the name for the
// check and the log, and can differ from the method: SetRapidCollisionTolerance passes
// "SetRapidTolerance".
void qdvEngine::TraceTolerance(const char* operation, float tolerance) const
{
    RequireNumber(operation, tolerance);
    GetLogger() << misc::qdstring(L"qdvEngine::") + misc::qdstring(operation) + L" tol="
                << misc::FormatNumber(tolerance, 6, true) << misc::qdEndOfLine();
}

void qdvEngine::SetCollisionTolerance(float tolerance)
{
    TraceTolerance("SetCollisionTolerance", tolerance);

    m_parameters.m_collisionTolerance = tolerance;
    // After SetHolderCollisionTolerance(0.5), a call with 0.1 leaves 0.1 for the holder as well.
    // In the opposite order the holder keeps 0.5 and the other parts have 0.1.
    m_parameters.m_partCollisionTolerances.fill(tolerance);
}

/// The same calls for each part of the tool.
#define QD_PART(part, index)                                                                                           \
    void qdvEngine::Set##part##CollisionTolerance(float tolerance)                                                     \
    {                                                                                                                  \
        TraceTolerance("Set" #part "CollisionTolerance", tolerance);                                                   \
        m_parameters.m_partCollisionTolerances[index] = tolerance;                                                     \
    }                                                                                                                  \
    float qdvEngine::Get##part##CollisionTolerance() const                                                             \
    {                                                                                                                  \
        return m_parameters.GetCollisionTolerances(m_stock.GetDefinition())[index];                                    \
    }                                                                                                                  \
    void qdvEngine::Set##part##SafetyDistance(float distance)                                                          \
    {                                                                                                                  \
        RequireNumber("Set" #part "SafetyDistance", distance);                                                         \
        m_parameters.m_partSafetyDistances[index] = distance;                                                          \
    }                                                                                                                  \
    float qdvEngine::Get##part##SafetyDistance() const                                                                 \
    {                                                                                                                  \
        return m_parameters.GetSafetyDistances()[index];                                                               \
    }
// The index is the place of the part in the arrays of m_parameters. Flute, shaft, arbor, holder is
// also the order in which the move modes and cutting parts are stored, so it can't be changed here
// alone. The setters touch only their own element and leave the value for the whole tool as it
// was.
QD_PART(Flute, 0)
QD_PART(Shaft, 1)
QD_PART(Arbor, 2)
QD_PART(Holder, 3)
#undef QD_PART

#define QD_TOLERANCE(operation, tracedAs, member)                                                                      \
    void qdvEngine::operation(float tolerance)                                                                         \
    {                                                                                                                  \
        TraceTolerance(tracedAs, tolerance);                                                                           \
        m_parameters.member = tolerance;                                                                               \
    }
QD_TOLERANCE(SetRapidCollisionTolerance, "SetRapidTolerance", m_rapidCollisionTolerance)
QD_TOLERANCE(SetRapidAccelerationTolerance, "SetRapidAccelerationTolerance", m_rapidAccelerationTolerance)
QD_TOLERANCE(SetCuttingTolerance, "SetCuttingTolerance", m_cuttingTolerance)
#undef QD_TOLERANCE

void qdvEngine::SetInitialStockTolerance(float tolerance)
{
    RequireNumber("SetInitialStockTolerance", tolerance);

    m_parameters.m_initialStockTolerance = tolerance;
    // The stored value alone wouldn't reach a stock that is already there, so that one is told
    // directly.
    if (m_stock)
        m_stock.Get()->ResetEpsilon(tolerance);
}

void qdvEngine::SetSafetyDistance(float distance)
{
    RequireNumber("SetSafetyDistance", distance);

    m_parameters.m_safetyDistance = distance;
    // Replaces distances set for single parts before, as SetCollisionTolerance does with
    // tolerances.
    m_parameters.m_partSafetyDistances.fill(distance);
}

void qdvEngine::SetWirePlaneInterpolation(Point point, float first, float second)
{
    RequireNumber("SetWirePlaneInterpolation", point);

    m_parameters.m_wirePlanePoint = point;
    // The host may give the heights in either order: 5 and 2 are stored as 2 and 5, so the first
    // is the lower one.
    m_parameters.m_wirePlaneHeights = {std::min(first, second), std::max(first, second)};
}

void qdvEngine::SetNoCutHistory(bool enable)
{
    // Repeating the current mode must have no effect, as the steps below would delete all restore
    // points.
    if (enable == m_parameters.GetNoCutHistory())
        return;
    // Runs while the old mode still holds: m_noCutHistory changes only after this and the removal
    // of the restore points. No restore point is carried over from one mode to the other.
    LeaveModesOfCutHistory();

    m_simulationRestore.RemoveAllRestorePoints(m_stock.Get());
    // Matters only when the history is switched on again. ForgetUnwantedHistory may have deleted
    // moves in the meantime, and the new history can't bring them back, so both the list of moves
    // and the stock have to record that earlier moves are unknown.
    if (!enable && m_simulation.HasForgottenMoves())
    {
        m_simulation.GetList().AddEvent(misc::MakeAutoPointer<UnknownMovesEvent>(), 0); // files must tell it, too
        if (m_stock)
        {
            m_stock.GetToChange().ForgetMoves();
            // Reported only after the moves are forgotten, so that whoever reacts finds the
            // changed stock.
            m_stock.OnChanged();
        }
    }
    m_parameters.m_noCutHistory = enable;
    m_gougeExcess.OnStockChanged(); // the lists name moves, which are unknown without history
    m_display.ChangeLook();         // and so do the colors
}
} // namespace Verifier
