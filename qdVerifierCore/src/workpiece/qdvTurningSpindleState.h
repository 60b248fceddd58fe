#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
/// Whether the stock turns like on a lathe, and about which axis: X, Y or Z, always through the origin.
class qdvTurningSpindleState
{
public:
    using Axis = VerifierUtil::TurningRotaryAxis;
    using Mode = VerifierUtil::TurningSpindleMode;

    qdvTurningSpindleState() = default;
    explicit qdvTurningSpindleState(bool canTurn) : m_canTurn(canTurn) {}
    bool operator==(const qdvTurningSpindleState&) const = default;

    /// False for height fields: they never turn, whatever the host chooses.
    bool CanTurn() const { return m_canTurn; }

    bool IsOn() const;

    /// Whether the stock turns even if it isn't round, because the host has said so.
    bool IsAlwaysOn() const { return m_canTurn && m_mode == VerifierUtil::TURNING_SPINDLE_ON; }

    Mode GetMode() const { return m_mode; }
    void SetMode(Mode mode); ///< the setting `TurningSpindle` overrides it

    Axis GetTurningAxis() const { return m_turningAxis; }
    bool IsStockRotational() const { return m_stockIsRotational; }
    bool WasLastChangeTurning() const { return m_lastChangeWasTurning; }

    /// Sets the axis. If it has changed, checks whether the stock is round about it.
    void SetTurningAxis(Axis axis, const qdvWorkpiece& stock);

    void UpdateIsRotational(const qdvWorkpiece& stock) { m_stockIsRotational = IsRound(stock, m_turningAxis); }

    /// Chooses the axis about which the stock is round, if there is one.
    void DetectTurningAxis(const qdvWorkpiece& stock);

    /// Must be called after every move that has changed the stock.
    void OnStockCut(bool byMilling, bool byTurning);

    void ResetLastChangeWasTurning() { m_lastChangeWasTurning = false; }

    /// Restores a saved state.
    void Restore(Axis axis, Mode mode, bool isStockRotational, bool wasLastChangeTurning);

private:
    bool IsRound(const qdvWorkpiece& stock, Axis axis) const;

    bool m_canTurn = true;
    Mode m_mode = VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;
    Axis m_turningAxis = VerifierUtil::X_AXIS;
    bool m_stockIsRotational = false; ///< the stock was round about the axis, and wasn't milled since
    bool m_lastChangeWasTurning = false;
};
} // namespace Verifier
