#pragma once

#include "foundation/Visitor.h"
#include "foundation/qdAutoPointer.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace mathdef
{
template <class T>
using qdTVector3 = cadcam::qdTPoint3d<T>;
}

namespace geoDef
{
template <class T>
class qdTijkCoordSystem3d;

template <class T>
class qdTijCoordSystem3d;

/// Is told which kind of system it has come to.
template <class T>
using qdTCSGetter3dIntf = misc::Visitor<const qdTijkCoordSystem3d<T>, const qdTijCoordSystem3d<T>>;

/// Where a geometry lies in space: an origin and two or three axes, which are taken as they are given.
template <class T>
class qdTAbstractCoordSystem3d
{
public:
    using Vector = mathdef::qdTVector3<T>;

    virtual ~qdTAbstractCoordSystem3d() = default;

    /// A point in the coordinates of this system. Undoes `LocalToGlobal` when the axes are perpendicular unit vectors.
    /// With two axes both ignore what stands perpendicular to their plane.
    Vector ProjectOnAxes(const Vector& point) const
    {
        const Vector way = point - m_origin;
        return {Dot(way, m_i), Dot(way, m_j), Dot(way, m_k)};
    }
    Vector LocalToGlobal(const Vector& local) const { return m_origin + m_i * local.x + m_j * local.y + m_k * local.z; }

    virtual misc::qdAutoPointer<qdTAbstractCoordSystem3d> Clone() const = 0;
    virtual void Accept(qdTCSGetter3dIntf<T>& getter) const = 0;

    void SetOrigin(const Vector& origin) { m_origin = origin; }
    const Vector& GetOrigin() const { return m_origin; }
    const Vector& GetI() const { return m_i; }
    const Vector& GetJ() const { return m_j; }

protected:
    qdTAbstractCoordSystem3d(const Vector& origin, const Vector& i, const Vector& j, const Vector& k)
        : m_origin(origin), m_i(i), m_j(j), m_k(k)
    {
    }

    Vector m_origin;
    Vector m_i;
    Vector m_j;
    Vector m_k; ///< null when there are only two axes
};
} // namespace geoDef
