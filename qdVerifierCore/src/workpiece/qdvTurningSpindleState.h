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

    /// Whether the model of the stock allows it. If not, it never does, whatever is chosen.
    bool CanTurn() const { return m_canTurn; }

    bool IsOn() const;

    /// Somebody has chosen that it turns, whatever the stock looks like.
    bool IsAlwaysOn() const { return m_canTurn && m_mode == VerifierUtil::TURNING_SPINDLE_ON; }

    Mode GetMode() const { return m_mode; }
    void SetMode(Mode mode); ///< the setting TurningSpindle overrides it

    Axis GetTurningAxis() const { return m_turningAxis; }
    bool IsStockRotational() const { return m_stockIsRotational; }
    bool WasLastChangeTurning() const { return m_lastChangeWasTurning; }

    /// Looks at the stock only when the axis is another one.
    void SetTurningAxis(Axis axis, const qdvWorkpiece& stock);

    void UpdateIsRotational(const qdvWorkpiece& stock) { m_stockIsRotational = IsRound(stock, m_turningAxis); }

    /// Turns about the axis that the stock is symmetric about, if there is one.
    void DetectTurningAxis(const qdvWorkpiece& stock);

    /// After every move that has changed the stock.
    void OnStockCut(bool byMilling, bool byTurning);

    void ResetLastChangeWasTurning() { m_lastChangeWasTurning = false; }

    /// As it was saved.
    void Restore(Axis axis, Mode mode, bool isStockRotational, bool wasLastChangeTurning);

private:
    bool IsRound(const qdvWorkpiece& stock, Axis axis) const;

    bool m_canTurn = true;
    Mode m_mode = VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;
    Axis m_turningAxis = VerifierUtil::X_AXIS;
    bool m_stockIsRotational = false; ///< about the axis, and no milling has changed it since
    bool m_lastChangeWasTurning = false;
};
} // namespace Verifier
