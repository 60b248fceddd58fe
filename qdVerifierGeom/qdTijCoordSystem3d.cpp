/*
 * Converts points between space and a plane given by an origin and two axes, and lets visitors and
 * copies keep the concrete type.
 */
#include "qdVerifierGeom/qdTijCoordSystem3d.h"

#include "qdVerifierGeom/qdTCSijkGetter.h"

namespace geoDef
{
template <class T>
mathdef::qdTVector3<T> qdTijCoordSystem3d<T>::ProjectOnAxes(const Vector& point) const
{
    const Vector way = point - this->GetOrigin();
    // The distance from the plane is lost here. The dot products are coordinates only while the
    // axes are perpendicular and of length 1.
    return {Dot(way, m_i), Dot(way, m_j), 0};
}

template <class T>
mathdef::qdTVector3<T> qdTijCoordSystem3d<T>::LocalToGlobal(const Vector& local) const
{
    // Ignores local.z, so the result stays in the plane.
    return this->GetOrigin() + m_i * local.x + m_j * local.y;
}

template <class T>
misc::qdAutoPointer<qdTAbstractCoordSystem3d<T>> qdTijCoordSystem3d<T>::Clone() const
{
    return misc::MakeAutoPointer<qdTijCoordSystem3d>(*this);
}

template <class T>
void qdTijCoordSystem3d<T>::Accept(qdTCSGetter3dIntf<T>& getter) const
{
    getter.Visit(*this);
}

template class qdTijCoordSystem3d<float>;
template class qdTijCoordSystem3d<double>;
} // namespace geoDef
