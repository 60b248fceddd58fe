#include "qdVerifierCore/SolidIntersection/src/swept/CrosswiseWay.h"

namespace Verifier::SI
{
void CrosswiseWay::Set(const StraightStep& step, bool hasUpperSide)
{
    SetStep(step, hasUpperSide);
    m_sweep.SetWay(m_solid.GetSolid(), step.axis, step.from, step.to);
    SetLength(m_sweep.GetLength());
}

void CrosswiseWay::KeepTimes(RowStretches& stretches, const Range& times) const
{
    stretches.Replace(0, 0,
        [&](Range columns, double y)
        {
            m_sweep.KeepTimes(columns, y, times);
            return columns;
        });
}

void CrosswiseWay::ComputeLow(const double* columns, double y, std::int32_t count, Passages& passages) const
{
    m_sweep.Compute(columns, y, count, passages); // the highs, too
}

/// What a mill sweeps along its axis is square to the way and to the disc's edge there. So a rim, where two sides of
/// the solid meet, sweeps a side of its own.
SweptWay::Vector CrosswiseWay::GetNormalAt(const Vector& point, double time, bool isUpper) const
{
    if (const auto normal = m_sweep.FindWallNormal(point, time, isUpper))
        return *normal;
    const Vector contact = m_sweep.GetContact(point, time, isUpper);
    const Vector way = m_end - m_start;
    if (time <= 0 || time >= 1 || Dot(GetAxis(), way) == 0)
        return m_solid.GetNormal(contact);
    const Vector swept = Cross(Cross(GetAxis(), contact), way);
    const double length = Length(swept);
    return length > 0 ? swept / ((swept.z < 0) == isUpper ? -length : length) : m_solid.GetNormal(contact);
}
} // namespace Verifier::SI
