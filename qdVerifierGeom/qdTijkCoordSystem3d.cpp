/*
 * Converts points between space and a system with three axes; the two directions undo each other
 * as long as the axes are perpendicular and of length 1.
 */
#include "qdVerifierGeom/qdTijkCoordSystem3d.h"

#include "qdVerifierGeom/qdTCSijkGetter.h"

namespace geoDef
{
template <class T>
mathdef::qdTVector3<T> qdTijkCoordSystem3d<T>::ProjectOnAxes(const Vector& point) const
{
    const Vector way = point - this->GetOrigin();
    // With axes of length 2 each coordinate would come out doubled, since nothing is divided by
    // the length here.
    return {Dot(way, m_i), Dot(way, m_j), Dot(way, m_k)};
}

template <class T>
mathdef::qdTVector3<T> qdTijkCoordSystem3d<T>::LocalToGlobal(const Vector& local) const
{
    return this->GetOrigin() + m_i * local.x + m_j * local.y + m_k * local.z;
}

template <class T>
misc::qdAutoPointer<qdTAbstractCoordSystem3d<T>> qdTijkCoordSystem3d<T>::Clone() const
{
    return misc::MakeAutoPointer<qdTijkCoordSystem3d>(*this);
}

template <class T>
void qdTijkCoordSystem3d<T>::Accept(qdTCSGetter3dIntf<T>& getter) const
{
    // Here *this has the concrete type, which selects the overload of Visit for three axes.
    getter.Visit(*this);
}

template class qdTijkCoordSystem3d<float>;
template class qdTijkCoordSystem3d<double>;
} // namespace geoDef
