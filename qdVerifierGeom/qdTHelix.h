#pragma once

#include "qdVerifierGeom/qdTArcCircle.h"

namespace geoDef
{
/// The shape of a helix around the z axis; angles in radians.
template <class T>
struct qdTHelixBase
{
    T radius = 0;
    T risePerRadian = 0;
    T sweepAngle = 0;
};

template <class T, class CS = qdTAbstractCoordSystem3d<T>>
class qdTHelix : public qdTSpaceLocation<CS>
{
public:
    using Location = qdTSpaceLocation<CS>;

    qdTHelix(const qdTHelixBase<T>& base, const typename Location::CoordSystem& coordSystem,
        const typename Location::Link& link = {})
        : Location(coordSystem, link), m_base(base)
    {
    }

    const qdTHelixBase<T>& GetBase() const { return m_base; }

    /// In the coordinates around its coordinate system.
    mathdef::qdTVector3<T> GetPoint(T angle) const;

private:
    qdTHelixBase<T> m_base;
};

/// Lifts an arc by the rise per radian, along the normal of its plane.
qdTHelix<double> MakeHelixFromArc(
    const qdTArcCircle<double>& arc, double risePerRadian, const qdTHelix<double>::Location::Link& link = {});
} // namespace geoDef
