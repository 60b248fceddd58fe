#pragma once

#include "qdVerifierGeom/qdTAbstractCoordSystem3d.h"

namespace geoDef
{
/// A plane in space; where a third axis is needed, it is i x j.
template <class T>
class qdTijCoordSystem3d : public qdTAbstractCoordSystem3d<T>
{
public:
    using Vector = mathdef::qdTVector3<T>;

    qdTijCoordSystem3d(const Vector& origin, const Vector& i, const Vector& j)
        : qdTAbstractCoordSystem3d<T>(origin, i, j, {})
    {
    }

    misc::qdAutoPointer<qdTAbstractCoordSystem3d<T>> Clone() const override
    {
        return misc::MakeAutoPointer<qdTijCoordSystem3d>(*this);
    }
    void Accept(qdTCSGetter3dIntf<T>& getter) const override { getter.Visit(*this); }
};
} // namespace geoDef
