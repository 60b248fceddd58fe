#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/StepScanner.h"

namespace Verifier::SI
{
/// Scans a step of a solid whose axis is parallel to the nails, on a straight path or an arc. `qdvUprightSweep` has the
/// formulas.
class UprightScanner final : public StepScanner
{
public:
    explicit UprightScanner(const qdvConvexSolid& solid) : StepScanner(solid) {}

    void Set(const StraightStep& step, bool hasUpperSide);

    Range GetRows(const Scan& scan) const override;
    void FindStretches(const Scan& scan, RowStretches& stretches) const override;
    void ScanRow(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const override;
    bool IsLowestAtStart(double x, double y) const override { return m_sweep.IsLowestAtStart(x, y); }
    void KeepStart(RowStretches& stretches) const override { m_sweep.KeepTimes(stretches, GetTimes(Start)); }

    const qdvUprightSweep& GetSweep() const { return m_sweep; }

private:
    SI::Range<std::int32_t> FindLater(double y, const GridColumns& columns, const Scan& scan) const;

    qdvUprightSweep m_sweep;
};
} // namespace Verifier::SI
