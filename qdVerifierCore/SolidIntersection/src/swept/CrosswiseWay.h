/*
 * Fits a sweep across the grid to the timed way's interface: Set prepares the sweep, which the
 * other methods then query.
 */
#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/TimedWay.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvCrosswiseSweep.h"

namespace Verifier::SI
{
/// Of a solid whose axis lies along the rows or the columns.
class CrosswiseWay final : public TimedWay
{
public:
    explicit CrosswiseWay(const qdvConvexSolid& solid) : TimedWay(solid) { m_isRough = true; }

    void Set(const StraightStep& step, bool hasUpperSide);

    Range GetAlikeRows() const override { return m_sweep.GetAlikeRows(); }
    Range GetAlikeColumns() const override { return m_sweep.GetAlikeColumns(); }
    bool IsLowestAtStart(double x, double y) const override { return m_sweep.IsLowestAtStart(x, y); }
    void KeepStart(RowStretches& stretches) const override { KeepTimes(stretches, GetTimes(Start)); }

private:
    // Positions reach the sweep unshifted, as the stretches are taken relative to 0, 0 and not to
    // the way's start.
    void KeepTimes(RowStretches& stretches, const Range& times) const;
    void KeepWanted(const Scan& scan, RowStretches& stretches) const override
    {
        KeepTimes(stretches, GetTimes(scan.parts));
    }
    void ComputeLow(const double* columns, double y, std::int32_t count, Passages& passages) const override;
    void Correct(double column, double y, bool isUpper, double& time, double& end) const override
    {
        m_sweep.Correct(column, y, isUpper, time, end);
    }
    // A wall's normal comes first. At time 0 or 1, or if the way is square to the axis, the
    // solid's own normal at the contact counts. Otherwise the sign is chosen so that upper normals
    // don't point down, nor lower ones up.
    Vector GetNormalAt(const Vector& point, double time, bool isUpper) const override;

    qdvCrosswiseSweep m_sweep;
};
} // namespace Verifier::SI
