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
        : qdTAbstractCoordSystem3d<T>(origin), m_i(i), m_j(j)
    {
    }

    const Vector& GetI() const { return m_i; }
    const Vector& GetJ() const { return m_j; }

    /// Both ignore what stands perpendicular to the plane.
    Vector ProjectOnAxes(const Vector& point) const override
    {
        const Vector way = point - this->GetOrigin();
        return {Dot(way, m_i), Dot(way, m_j), 0};
    }
    Vector LocalToGlobal(const Vector& local) const override
    {
        return this->GetOrigin() + m_i * local.x + m_j * local.y;
    }

    misc::qdAutoPointer<qdTAbstractCoordSystem3d<T>> Clone() const override
    {
        return misc::MakeAutoPointer<qdTijCoordSystem3d>(*this);
    }
    void Accept(qdTCSGetter3dIntf<T>& getter) const override { getter.Visit(*this); }

private:
    Vector m_i;
    Vector m_j;
};
} // namespace geoDef
