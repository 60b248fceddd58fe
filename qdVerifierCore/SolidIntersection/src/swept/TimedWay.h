#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/SweptWay.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvBallSweep.h"

namespace Verifier::SI
{
/// Of a solid for which short formulas tell when each nail is lowest and highest, and how far that is.
class TimedWay : public SweptWay
{
public:
    void FindStretches(const Scan& scan, RowStretches& stretches) const override;
    void ScanRow(double y, const Range& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const override;
    Vector GetNormal(const Hit& hit, double x, double y, bool isUpper) const override;

protected:
    using Passages = qdvBallSweep::Passages;
    using Side = qdvBallSweep::Side;

    using SweptWay::SweptWay;

    void SetLength(double length) { m_timeOverlap = GetOverlap() / std::max(length, GetOverlap()); }
    Side GetSide(const Scan& scan) const { return (scan.parts & Middle) && m_hasUpperSide ? Side::Both : Side::Low; }

    /// Keeps at least the nails that the scan looks for.
    virtual void KeepWanted(const Scan& scan, RowStretches& stretches) const = 0;

    // The highs need what the lows find. There must be room for a few more columns behind the last.
    virtual void ComputeLow(const double* columns, double y, std::int32_t count, Passages& passages) const = 0;
    virtual void ComputeHigh(const double*, double, std::int32_t, Passages&) const {}

    /// Puts the lower or the upper end of one nail right, and its time, where what was computed is only near them.
    virtual void Correct(double, double, bool /*isUpper*/, double& /*time*/, double& /*end*/) const {}

    /// Points out of the solid where a nail is lowest or highest, at that time.
    virtual Vector GetNormalAt(const Vector& point, double time, bool isUpper) const = 0;

    bool m_isRough = false; ///< so that the nails at hand need corrections

private:
    double m_timeOverlap = 0; ///< as a share of the way
};
} // namespace Verifier::SI
