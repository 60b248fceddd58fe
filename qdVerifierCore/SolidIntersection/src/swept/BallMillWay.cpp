#include "qdVerifierCore/SolidIntersection/src/swept/BallMillWay.h"

namespace Verifier::SI
{
void BallMillWay::Set(const StraightStep& step, bool hasUpperSide)
{
    SetStep(step, hasUpperSide);
    const qdvConvexSolid::Wall& ball = m_solid.GetSolid().GetWalls().front();
    const Vector toCenter = GetAxis() * ball.centerHeight;
    m_sweep.SetWay(ball.arcRadius, GetAxis(), step.from + toCenter, step.to + toCenter, step.turn);
    SetLength(m_sweep.GetLength());
}

SweptWay::Range BallMillWay::GetRows(const Scan& scan) const
{
    Range rows = SweptWay::GetRows(scan);
    Keep(rows, m_sweep.FindRows(scan.columns, GetTimes(scan.parts), GetSide(scan)));
    return rows;
}

void BallMillWay::KeepRowsOfStart(Range& rows, const Range& columns) const
{
    Keep(rows, m_sweep.FindRows(columns, GetTimes(Start), Side::Low));
}

void BallMillWay::KeepStart(RowStretches& stretches) const
{
    m_sweep.KeepTimes(stretches, GetTimes(Start), Side::Low);
}

void BallMillWay::KeepWanted(const Scan& scan, RowStretches& stretches) const
{
    m_sweep.KeepTimes(stretches, GetTimes(scan.parts), GetSide(scan));
    if (scan.parts == Middle && m_hasUpperSide)
        m_sweep.DropHeldByEnds(stretches, scan.ceiling, m_overlap);
    m_sweep.KeepReached(stretches, scan.heights.last);
}

void BallMillWay::ComputeLow(const double* columns, double y, std::int32_t count, Passages& passages) const
{
    m_sweep.ComputeLow(columns, y, count, passages);
}

void BallMillWay::ComputeHigh(const double* columns, double y, std::int32_t count, Passages& passages) const
{
    m_sweep.ComputeHigh(columns, y, count, passages);
}

SweptWay::Vector BallMillWay::GetNormalAt(const Vector& point, double time, bool isUpper) const
{
    return m_sweep.GetNormal(point, time, isUpper);
}
} // namespace Verifier::SI
