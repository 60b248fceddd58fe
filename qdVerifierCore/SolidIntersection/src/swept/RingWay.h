#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/SweptWay.h"

namespace Verifier::SI
{
/// On an arc about an axis that is parallel to the solid's own, while both lie across the nails. Cylinders may go along
/// that axis meanwhile.
///
/// Each nail meets one disc of the solid, which sweeps a piece of a ring. So a nail loses what lies in there, on either
/// side of the ring's hole, and in the discs at both ends of that piece.
class RingWay final : public SweptWay
{
public:
    explicit RingWay(const qdvConvexSolid& solid) : SweptWay(solid) {}

    void Set(const StraightStep& step, bool hasUpperSide);

    void ScanRow(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const override;
    Vector GetNormal(const Hit& hit, double x, double y, bool isUpper) const override;

private:
    static constexpr float kAnyTime = -1; ///< when the ring takes a nail, not one disc

    template <bool kRises>
    void ScanNails(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const;
    Vector FindPlace(double time) const;
    Range GetChord(const Vector& nail, double radius) const;

    Vector m_center;
    Vector m_bend;
    double m_radius = 0;
    double m_turn = 0;
    double m_rise = 0; ///< along the axis
};
} // namespace Verifier::SI
