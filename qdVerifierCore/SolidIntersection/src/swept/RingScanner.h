#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/StepScanner.h"

namespace Verifier::SI
{
/// Scans a step on an arc, about a line that is parallel to the solid's axis. Both lie at right angles to the nails. A
/// cylinder may also move along this line, on a helix.
///
/// The plane at right angles to the axis in which a nail lies cuts the solid in a disc. This disc moves from D1 to D2
/// about the centre C, and sweeps a part of a ring:
///
///                  | nail
///           .--""""|"--.
///         .'    .--|-.  '.
///        |     |   |  |   |
///       (  D1  ) C | (  D2  )
///                  |
///
/// The nail loses its intervals inside the ring, which can be on one side of the hole or on both, and inside the discs
/// D1 and D2. Each interval becomes a hit.
class RingScanner final : public StepScanner
{
public:
    explicit RingScanner(const qdvConvexSolid& solid) : StepScanner(solid) {}

    void Set(const StraightStep& step, bool hasUpperSide);

    void ScanRow(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const override;
    Vector GetNormal(const Hit& hit, double x, double y, bool isUpper) const override;

private:
    static constexpr float kAnyTime = -1; ///< the time of hits inside the ring; those of the discs have a single time

    template <bool kRises>
    void ScanNails(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const;
    Vector GetMiddle(double time) const;
    Range GetChord(const Vector& nail, double radius) const;

    Vector m_center;
    Vector m_bend; ///< see `StraightStep`
    double m_radius = 0;
    double m_turn = 0; ///< the angle of the arc
    double m_rise = 0; ///< how far the solid moves along its axis
};
} // namespace Verifier::SI
