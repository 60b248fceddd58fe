#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/SweptWay.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvBallSweep.h"

namespace Verifier::SI
{
/// Of a ball mill with no material above its upper end, at any angle: short formulas tell when each nail is lowest and
/// highest, and how far that is.
class BallMillWay final : public SweptWay
{
public:
    explicit BallMillWay(const qdvConvexSolid& solid) : SweptWay(solid) {}

    void Set(const StraightStep& step, bool hasUpperSide);

    void FindStretches(const Scan& scan, RowStretches& stretches) const override;
    void ScanRow(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const override;
    bool IsLowestAtStart(double x, double y) const override { return m_sweep.IsLowestAtStart(x, y); }
    void KeepStart(RowStretches& stretches) const override;

private:
    using Side = qdvBallSweep::Side;

    Side GetSide(const Scan& scan) const { return (scan.parts & Middle) && m_hasUpperSide ? Side::Both : Side::Low; }

    qdvBallSweep m_sweep;
};
} // namespace Verifier::SI
