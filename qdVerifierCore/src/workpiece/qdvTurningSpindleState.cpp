/*
 * Decides whether the stock spins. In automatic mode it does if the last cut came from turning or
 * if the stock counts as round; measuring the stock about an axis sets that second flag, and
 * milling clears it. In the other modes the flags are kept up to date but don't matter.
 */
#include "qdVerifierCore/src/workpiece/qdvTurningSpindleState.h"

#include "qdVerifierCore/src/workpiece/IsRotational.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
void qdvTurningSpindleState::SetMode(Mode mode)
{
    const int setting = qdDebugSettings::GetTurningSpindle();
    const bool isOverridden =
        setting >= VerifierUtil::TURNING_SPINDLE_OFF && setting <= VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;
    m_mode = isOverridden ? static_cast<Mode>(setting) : mode;
}

bool qdvTurningSpindleState::IsRound(const qdvWorkpiece& stock, Axis axis) const
{
    return m_canTurn && IsRotational(stock, axis);
}

bool qdvTurningSpindleState::IsOn() const
{
    const bool isAutomatic = m_mode == VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;
    return IsAlwaysOn() || (isAutomatic && (m_lastChangeWasTurning || m_stockIsRotational));
}

void qdvTurningSpindleState::SetTurningAxis(Axis axis, const qdvWorkpiece& stock)
{
    // An unchanged axis keeps the stored answer, so a stock that was milled isn't measured again
    // here.
    if (axis == m_turningAxis)
        return;
    m_stockIsRotational = IsRound(stock, axis);
    m_turningAxis = axis;
}

void qdvTurningSpindleState::DetectTurningAxis(const qdvWorkpiece& stock)
{
    // All axes are tried with the rough test before any gets the faceted one. An axis that passes
    // only the second is still chosen, but the stock doesn't count as round. If none passes,
    // nothing changes.
    for (const Roundness roundness : {Roundness::Rough, Roundness::Faceted})
        for (const Axis axis : {VerifierUtil::Z_AXIS, VerifierUtil::X_AXIS, VerifierUtil::Y_AXIS})
        {
            if (!m_canTurn || !IsRotational(stock, axis, roundness))
                continue;
            constexpr const char* kNames[] = {"X_AXIS", "Y_AXIS", "Z_AXIS"};
            LogLine() << "detected " << kNames[axis];
            m_turningAxis = axis;
            m_stockIsRotational = roundness == Roundness::Rough;
            return;
        }
}

void qdvTurningSpindleState::OnStockCut(bool byMilling, bool byTurning)
{
    if (byMilling)
        m_stockIsRotational = false;
    m_lastChangeWasTurning = byTurning;
}

void qdvTurningSpindleState::Restore(Axis axis, Mode mode, bool isStockRotational, bool wasLastChangeTurning)
{
    m_turningAxis = axis;
    // The debug setting also wins over a saved mode.
    SetMode(mode);
    m_stockIsRotational = isStockRotational;
    m_lastChangeWasTurning = wasLastChangeTurning;
}
} // namespace Verifier
