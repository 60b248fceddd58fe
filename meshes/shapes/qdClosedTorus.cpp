#include "meshes/shapes/qdClosedTorus.h"

#include "meshes/shapes/GetFrustumBox.h"

namespace cadcam
{
template <class T>
qdClosedTorus<T>::qdClosedTorus(const Point& center1, const Point& center2, T radius)
    : m_center1(center1), m_center2(center2), m_radius(radius)
{
    CheckCentersDiffer(center1, center2, std::is_same_v<T, float> ? T(1e-6) : T(1e-12));
}

template <class T>
qd3dBoundingBox<T> qdClosedTorus<T>::GetBoundingBox() const
{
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
