#pragma once

#include "qdVerifierGeom/qdTijCoordSystem3d.h"
#include "qdVerifierGeom/qdTijkCoordSystem3d.h"

namespace geoDef
{
/// Takes the origin and all three axes out of a system of any kind.
template <class T>
class qdTCSijkGetter : public qdTCSGetter3dIntf<T>
{
public:
    using Vector = mathdef::qdTVector3<T>;

    void Visit(const qdTijkCoordSystem3d<T>& system) override { Take(system, system.GetK()); }
    void Visit(const qdTijCoordSystem3d<T>& system) override { Take(system, Cross(system.GetI(), system.GetJ())); }

    Vector origin;
    Vector i;
    Vector j;
    Vector k;

private:
    void Take(const qdTAbstractCoordSystem3d<T>& system, const Vector& third)
    {
        origin = system.GetOrigin();
        i = system.GetI();
        j = system.GetJ();
        k = third;
    }
};
} // namespace geoDef
