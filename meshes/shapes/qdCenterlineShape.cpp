/*
 * Measures solids between two discs, from cylinders to cones, with one set of formulas. The chosen
 * faces affect only the surface area; volume and bounds are those of the whole solid.
 */
#include "meshes/shapes/qdCenterlineShape.h"

#include "meshes/shapes/GetFrustumBox.h"

#include <cmath>
#include <numbers>

namespace cadcam
{
template <class T>
qdCenterlineShape<T>::qdCenterlineShape(
    const Point& bottomCenter, T bottomRadius, const Point& topCenter, T topRadius, std::uint32_t faces)
    : m_bottomCenter(bottomCenter),
      m_topCenter(topCenter),
      m_bottomRadius(bottomRadius),
      m_topRadius(topRadius),
      m_faces(faces)
{
    // The bounding box divides by the distance between the centres, so it must not be 0.
    CheckCentersDiffer(bottomCenter, topCenter, T(1e-12));
}

template <class T>
qd3dBoundingBox<T> qdCenterlineShape<T>::GetBoundingBox() const
{
    return GetFrustumBox(m_bottomCenter, m_bottomRadius, m_topCenter, m_topRadius);
}

template <class T>
T qdCenterlineShape<T>::GetVolume() const
{
    // Equal radii r give 3r², and the division by 3 leaves a cylinder's volume. A radius of 0
    // leaves r² and so a cone's third.
    const T squares = m_bottomRadius * m_topRadius + m_bottomRadius * m_bottomRadius + m_topRadius * m_topRadius;
    return GetHeight() * std::numbers::pi_v<T> * squares / 3;
}

template <class T>
T qdCenterlineShape<T>::GetSurfaceArea() const
{
    constexpr T kPi = std::numbers::pi_v<T>;
    T area = 0;
    if (m_faces & BottomCap)
        area += kPi * m_bottomRadius * m_bottomRadius;
    if (m_faces & TopCap)
        area += kPi * m_topRadius * m_topRadius;
    // The `hypot` is the slant height. Radii 3 and 0 with height 4 give a slant of 5 and an area
    // of 15 pi.
    if (m_faces & LateralFace)
        area += kPi * (m_bottomRadius + m_topRadius) * std::hypot(m_topRadius - m_bottomRadius, GetHeight());
    return area;
}

template class qdCenterlineShape<float>;
template class qdCenterlineShape<double>;
} // namespace cadcam
