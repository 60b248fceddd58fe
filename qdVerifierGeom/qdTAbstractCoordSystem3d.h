#pragma once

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
class qdTCSGetter3dIntf
{
public:
    virtual ~qdTCSGetter3dIntf() = default;

    virtual void Visit(const qdTijkCoordSystem3d<T>& system) = 0;
    virtual void Visit(const qdTijCoordSystem3d<T>& system) = 0;
};

/// Where a geometry lies in space: an origin and two or three axes, which are taken as they are given.
template <class T>
class qdTAbstractCoordSystem3d
{
public:
    using Vector = mathdef::qdTVector3<T>;

    explicit qdTAbstractCoordSystem3d(const Vector& origin) : m_origin(origin) {}
    virtual ~qdTAbstractCoordSystem3d() = default;

    /// A point in the coordinates of this system. Undoes `LocalToGlobal` when the axes are perpendicular unit vectors.
    virtual Vector ProjectOnAxes(const Vector& point) const = 0;
    virtual Vector LocalToGlobal(const Vector& local) const = 0;

    virtual misc::qdAutoPointer<qdTAbstractCoordSystem3d> Clone() const = 0;
    virtual void Accept(qdTCSGetter3dIntf<T>& getter) const = 0;

    void SetOrigin(const Vector& origin) { m_origin = origin; }
    const Vector& GetOrigin() const { return m_origin; }

private:
    Vector m_origin;
};
} // namespace geoDef
