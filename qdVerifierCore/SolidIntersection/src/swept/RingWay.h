#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/SweptWay.h"

namespace Verifier::SI
{
/// On an arc about an axis that is parallel to the solid's own, while both lie across the nails.
///
/// Each nail meets one disc of the solid, which sweeps a piece of a ring. So a nail loses what lies in there, on either
/// side of the ring's hole, and in the discs at both ends of the arc.
class RingWay final : public SweptWay
{
public:
    explicit RingWay(const qdvConvexSolid& solid) : SweptWay(solid) {}

    void Set(const StraightStep& step, bool hasUpperSide);

    void ScanRow(double y, const Range& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const override;
    Vector GetNormal(const Hit& hit, double x, double y, bool isUpper) const override;

private:
    Range GetChord(const Vector& nail, const Vector& center, double radius) const;

    Vector m_center;
    double m_radius = 0;
    Vector m_aheadOfStart; ///< square to the lines from the centre
    Vector m_aheadOfEnd;
};
} // namespace Verifier::SI
