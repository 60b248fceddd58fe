#include "foundation/qdNotBuiltYet.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

/// The spindle that turns the stock. Only stocks with overhangs can turn; others just keep what the host chose.
namespace Verifier
{
void qdvEngine::SetTurningRotaryAxis(VerifierUtil::TurningRotaryAxis axis)
{
    ChangeParameters(
        [&]
        { m_parameters.m_turningRotaryAxis = axis; });
}

VerifierUtil::TurningRotaryAxis qdvEngine::GetTurningRotaryAxis() const
{
    return m_parameters.m_turningRotaryAxis;
}

void qdvEngine::SetTurningSpindleMode(VerifierUtil::TurningSpindleMode mode)
{
    m_parameters.m_turningSpindleMode = mode;
}

VerifierUtil::TurningSpindleMode qdvEngine::GetTurningSpindleMode() const
{
    return m_parameters.m_turningSpindleMode;
}

void qdvEngine::ResetTurningSpindleAutoMode()
{
    if (m_workpiece && m_workpiece->IsExtendedModel())
        QD_NOT_BUILT_YET("turning");
}

void qdvEngine::SetStockSpindleMode(VerifierUtil::StockSpindleMode mode)
{
    SetTurningSpindleMode(mode);
}

VerifierUtil::StockSpindleMode qdvEngine::GetStockSpindleMode() const
{
    return GetTurningSpindleMode();
}

void qdvEngine::ResetStockSpindleAutoMode()
{
    ResetTurningSpindleAutoMode();
}

void qdvEngine::SetStockSpindleAxis(VerifierUtil::StockSpindleAxis axis)
{
    SetTurningRotaryAxis(axis);
}

VerifierUtil::StockSpindleAxis qdvEngine::GetStockSpindleAxis() const
{
    return GetTurningRotaryAxis();
}

bool qdvEngine::GetStockIsRotationalSymmetric()
{
    if (m_workpiece && m_workpiece->IsExtendedModel())
        QD_NOT_BUILT_YET("finding out whether a stock is rotationally symmetric");
    return false;
}
} // namespace Verifier
