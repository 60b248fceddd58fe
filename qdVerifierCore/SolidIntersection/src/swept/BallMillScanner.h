#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/StepScanner.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvBallSweep.h"

namespace Verifier::SI
{
/// Scans a step of a ball mill whose axis has any direction and may turn. No material may reach beyond the mill's upper
/// end. `qdvBallSweep` has the formulas, which are much shorter than those for other solids.
class BallMillScanner final : public StepScanner
{
public:
    explicit BallMillScanner(const qdvConvexSolid& solid) : StepScanner(solid) {}

    void Set(const StraightStep& step, bool hasUpperSide);

    void FindStretches(const Scan& scan, RowStretches& stretches) const override;
    void ScanRow(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const override;
    bool IsLowestAtStart(double x, double y) const override { return m_sweep.IsLowestAtStart(x, y); }
    void KeepStart(RowStretches& stretches) const override;

private:
    using Side = qdvBallSweep::Side;

    /// Which end of a nail's interval decides whether a scan wants the nail.
    Side GetSide(const Scan& scan) const { return (scan.parts & Middle) && m_hasUpperSide ? Side::Both : Side::Low; }

    qdvBallSweep m_sweep;
};
} // namespace Verifier::SI
