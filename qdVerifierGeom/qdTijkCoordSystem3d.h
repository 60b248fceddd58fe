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
        : qdTAbstractCoordSystem3d<T>(origin), m_i(i), m_j(j), m_k(k)
    {
    }

    void SetI(const Vector& i) { m_i = i; }
    void SetJ(const Vector& j) { m_j = j; }
    void SetK(const Vector& k) { m_k = k; }
    const Vector& GetI() const { return m_i; }
    const Vector& GetJ() const { return m_j; }
    const Vector& GetK() const { return m_k; }

    Vector ProjectOnAxes(const Vector& point) const override
    {
        const Vector way = point - this->GetOrigin();
        return {Dot(way, m_i), Dot(way, m_j), Dot(way, m_k)};
    }
    Vector LocalToGlobal(const Vector& local) const override
    {
        return this->GetOrigin() + m_i * local.x + m_j * local.y + m_k * local.z;
    }
    misc::qdAutoPointer<qdTAbstractCoordSystem3d<T>> Clone() const override
    {
        return misc::MakeAutoPointer<qdTijkCoordSystem3d>(*this);
    }
    void Accept(qdTCSGetter3dIntf<T>& getter) const override { getter.Visit(*this); }

private:
    Vector m_i;
    Vector m_j;
    Vector m_k;
};
} // namespace geoDef
