/*
 * Computes the bounds, volume and surface of a ball from its centre and radius.
 */
#include "meshes/shapes/qdSphere.h"

#include <numbers>

namespace cadcam
{
template <class T>
qd3dBoundingBox<T> qdSphere<T>::GetBoundingBox() const
{
    const Point reach{m_radius, m_radius, m_radius};
    return {m_center - reach, m_center + reach};
}

template <class T>
T qdSphere<T>::GetVolume() const
{
    // Area times a third of the radius is 4/3 pi r³, so the volume follows any change to the
    // area's formula.
    return GetSurfaceArea() * m_radius / 3;
}

template <class T>
T qdSphere<T>::GetSurfaceArea() const
{
    return 4 * std::numbers::pi_v<T> * m_radius * m_radius;
}

template class qdSphere<float>;
template class qdSphere<double>;
} // namespace cadcam
