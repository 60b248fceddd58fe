#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/StepScanner.h"

namespace Verifier::SI
{
/// Scans a step in which a solid of any direction stands, or moves along the nails. It covers each nail from its lower
/// surface at the lowest position to its upper surface at the highest one.
class VerticalScanner final : public StepScanner
{
public:
    explicit VerticalScanner(const qdvConvexSolid& solid) : StepScanner(solid) {}

    static bool IsVertical(const StraightStep& step);
    void Set(const StraightStep& step, bool hasUpperSide);

    void FindStretches(const Scan& scan, RowStretches& stretches) const override;
    void ScanRow(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const override;
    Vector GetNormal(const Hit& hit, double x, double y, bool isUpper) const override;
    bool IsLowestAtStart(double, double) const override { return m_end.z >= m_start.z; }

private:
    qdvTiltedSolid::Motion m_motion; ///< for a single position, in the step that led there
    bool m_isOnPath = false;         ///< neither at the start nor at the end of the move
};
} // namespace Verifier::SI
