#include "qdVerifierCore/src/workpiece/qdvTurningSpindleState.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/workpiece/IsRotational.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
qdvTurningSpindleState::Mode qdvTurningSpindleState::GetModeInForce() const
{
    if (!m_canTurn)
        return VerifierUtil::TURNING_SPINDLE_OFF;
    const int setting = qdDebugSettings::GetTurningSpindle();
    const bool isOverridden =
        setting >= VerifierUtil::TURNING_SPINDLE_OFF && setting <= VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;
    return isOverridden ? static_cast<Mode>(setting) : m_mode;
}

bool qdvTurningSpindleState::IsRound(const qdvWorkpiece& stock, Axis axis) const
{
    return m_canTurn && IsRotational(stock, axis);
}

bool qdvTurningSpindleState::IsOn() const
{
    switch (GetModeInForce())
    {
    case VerifierUtil::TURNING_SPINDLE_OFF:
        return false;
    case VerifierUtil::TURNING_SPINDLE_ON:
        return true;
    case VerifierUtil::TURNING_SPINDLE_AUTO_SELECT:
        return m_lastChangeWasTurning || m_stockIsRotational;
    }
    misc::ThrowException("Unknown turning mode in qdvTurningSpindleState::IsOn!");
}

void qdvTurningSpindleState::SetTurningAxis(Axis axis, const qdvWorkpiece& stock)
{
    if (axis == m_turningAxis)
        return;
    m_stockIsRotational = IsRound(stock, axis);
    m_turningAxis = axis;
}

void qdvTurningSpindleState::DetectTurningAxis(const qdvWorkpiece& stock)
{
    for (const Axis axis : {VerifierUtil::Z_AXIS, VerifierUtil::X_AXIS, VerifierUtil::Y_AXIS})
    {
        if (!IsRound(stock, axis))
            continue;
        constexpr const char* kNames[] = {"X_AXIS", "Y_AXIS", "Z_AXIS"};
        LogLine() << "detected " << kNames[axis];
        m_turningAxis = axis;
        m_stockIsRotational = true;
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
    m_mode = mode;
    m_stockIsRotational = isStockRotational;
    m_lastChangeWasTurning = wasLastChangeTurning;
}
} // namespace Verifier
