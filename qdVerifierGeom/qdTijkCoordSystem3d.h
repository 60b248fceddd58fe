/*
 * Adds a stored third axis to the common coordinate system, so k may differ from i x j, and
 * supplies the copy and visitor hooks for that type.
 */
#pragma once

#include "qdVerifierGeom/qdTAbstractCoordSystem3d.h"

namespace geoDef
{
/// A system with three axes.
template <class T>
class qdTijkCoordSystem3d : public qdTAbstractCoordSystem3d<T>
{
public:
    using Vector = mathdef::qdTVector3<T>;

    qdTijkCoordSystem3d(const Vector& origin, const Vector& i, const Vector& j, const Vector& k)
        : qdTAbstractCoordSystem3d<T>(origin, i, j, k)
    {
    }

    // The setters store the axis as given and leave the other two alone; a caller who turns the
    // system has to set all that change.
    void SetI(const Vector& i) { this->m_i = i; }
    void SetJ(const Vector& j) { this->m_j = j; }
    void SetK(const Vector& k) { this->m_k = k; }
    const Vector& GetK() const { return this->m_k; }

    misc::qdAutoPointer<qdTAbstractCoordSystem3d<T>> Clone() const override
    {
        return misc::MakeAutoPointer<qdTijkCoordSystem3d>(*this);
    }
    void Accept(qdTCSGetter3dIntf<T>& getter) const override { getter.Visit(*this); }
};
} // namespace geoDef
