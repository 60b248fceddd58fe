#pragma once

#include "qdVerifierGeom/qdTArcCircle.h"
#include "qdverifiermath/MATH.h"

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
class qdTHelix : public qdTGeometry<qdTHelixBase<T>, CS>
{
public:
    using qdTGeometry<qdTHelixBase<T>, CS>::qdTGeometry;

    /// In the coordinates around its coordinate system.
    mathdef::qdTVector3<T> GetPoint(T angle) const
    {
        const qdTHelixBase<T>& base = this->GetBase();
        return this->GetCoordSystem()->LocalToGlobal(
            {base.radius * MATH::Cos(angle), base.radius * MATH::Sin(angle), base.risePerRadian * angle});
    }
};

/// Lifts an arc by the rise per radian, along the normal of its plane.
qdTHelix<double> MakeHelixFromArc(
    const qdTArcCircle<double>& arc, double risePerRadian, const qdTHelix<double>::Location::Link& link = {});
} // namespace geoDef
