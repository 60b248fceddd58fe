/*
 * Checks and bounds a ring given by two centres on its axis. The centres lie half a tube's
 * thickness to either side of the middle, so discs there enclose the ring.
 */
#include "meshes/shapes/qdClosedTorus.h"

#include "meshes/shapes/GetFrustumBox.h"
#include "qdverifiermath/qdvReal.h"

namespace cadcam
{
template <class T>
qdClosedTorus<T>::qdClosedTorus(const Point& center1, const Point& center2, T radius)
    : m_center1(center1), m_center2(center2), m_radius(radius)
{
    CheckCentersDiffer(center1, center2, Verifier::Math::Epsilon<T>());
}

template <class T>
qd3dBoundingBox<T> qdClosedTorus<T>::GetBoundingBox() const
{
    // This is the distance from the axis to the outer rim. The default ring has 100 + 50 / 2 =
    // 125.
    const T reach = m_radius + GetTubeRadius();
    return GetFrustumBox(m_center1, reach, m_center2, reach);
}

template <class T>
T qdClosedTorus<T>::GetVolume() const
{
    misc::ThrowException("This function is not implemented yet.");
}

template <class T>
T qdClosedTorus<T>::GetSurfaceArea() const
{
    misc::ThrowException("This function is not implemented yet.");
}

template class qdClosedTorus<float>;
template class qdClosedTorus<double>;
} // namespace cadcam
