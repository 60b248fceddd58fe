#include "qdVerifierGeom/qdTHelix.h"

#include "qdVerifierGeom/qdTCSijkGetter.h"
#include "qdverifiermath/MATH.h"

namespace geoDef
{
template <class T, class CS>
mathdef::qdTVector3<T> qdTHelix<T, CS>::GetPoint(T angle) const
{
    const qdTHelixBase<T>& base = this->GetBase();
    return this->GetCoordSystem()->LocalToGlobal(
        {base.radius * MATH::Cos(angle), base.radius * MATH::Sin(angle), base.risePerRadian * angle});
}

qdTHelix<double> MakeHelixFromArc(
    const qdTArcCircle<double>& arc, double risePerRadian, const qdTHelix<double>::Location::Link& link)
{
    qdTCSijkGetter<double> axes;
    arc.GetCoordSystem()->Accept(axes);
    return {{arc.GetBase().radius, risePerRadian, arc.GetBase().sweepAngle},
        misc::MakeAutoPointer<qdTijkCoordSystem3d<double>>(axes.origin, axes.i, axes.j, axes.k), link};
}

template class qdTHelix<double>;
} // namespace geoDef
