/*
 * Computes the corners, bounds and surface of a turned box. The bounds enclose its eight turned
 * corners, so they are parallel to the coordinate axes even when the box isn't.
 */
#include "meshes/shapes/qdBox.h"

#include "geometry2d/shaping/qdPointTransforms.h"
#include "qdverifiermath/Normalize.h"
#include "qdverifiermath/TransformationMatrices.h"

namespace cadcam
{
template <class T>
auto qdBox<T>::GetCorner(bool hasLargerX, bool hasLargerY, bool hasLargerZ) const -> Point
{
    const Point half = m_size / 2;
    // The offset is turned before the centre is added, so the box turns about its own centre.
    const Point offset{hasLargerX ? half.x : -half.x, hasLargerY ? half.y : -half.y, hasLargerZ ? half.z : -half.z};
    return m_center + GetTransformedPoint(offset, GetRotationMatrix(Normalize(m_rotationAxis), m_rotationAngle));
}

template <class T>
qd3dBoundingBox<T> qdBox<T>::GetBoundingBox() const
{
    qd3dBoundingBox<T> box;
    // Each of the three bits picks a side: corner 5 has the larger x, the smaller y and the larger
    // z.
    for (int corner = 0; corner < 8; ++corner)
        box.Extend(GetCorner(corner & 1, corner & 2, corner & 4));
    return box;
}

template <class T>
T qdBox<T>::GetSurfaceArea() const
{
    return 2 * (m_size.x * m_size.y + m_size.y * m_size.z + m_size.z * m_size.x);
}

template class qdBox<float>;
template class qdBox<double>;
} // namespace cadcam
