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
    Vector ProjectOnAxes(const Vector& point) const override;
    Vector LocalToGlobal(const Vector& local) const override;

    misc::qdAutoPointer<qdTAbstractCoordSystem3d<T>> Clone() const override;
    void Accept(qdTCSGetter3dIntf<T>& getter) const override;

private:
    Vector m_i;
    Vector m_j;
};
} // namespace geoDef
