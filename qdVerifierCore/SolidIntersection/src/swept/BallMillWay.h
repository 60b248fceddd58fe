#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/TimedWay.h"

namespace Verifier::SI
{
/// Of a ball mill with no material above its upper end, at any angle.
class BallMillWay final : public TimedWay
{
public:
    explicit BallMillWay(const qdvConvexSolid& solid) : TimedWay(solid) {}

    void Set(const StraightStep& step, bool hasUpperSide);

    Range GetRows(const Scan& scan) const override;
    Range GetAlikeRows() const override { return m_sweep.GetAlikeRows(); }
    Range GetAlikeColumns() const override { return m_sweep.GetAlikeColumns(); }
    bool IsLowestAtStart(double x, double y) const override { return m_sweep.IsLowestAtStart(x, y); }
    void KeepRowsOfStart(Range& rows, const Range& columns) const override;
    void KeepStart(RowStretches& stretches) const override;

private:
    void KeepWanted(const Scan& scan, RowStretches& stretches) const override;
    void ComputeLow(const double* columns, double y, std::int32_t count, Passages& passages) const override;
    void ComputeHigh(const double* columns, double y, std::int32_t count, Passages& passages) const override;
    Vector GetNormalAt(const Vector& point, double time, bool isUpper) const override;

    qdvBallSweep m_sweep;
};
} // namespace Verifier::SI
