#include "meshes/shapes/qdBox.h"

#include "qdverifiermath/Normalize.h"
#include "qdverifiermath/TransformationMatrices.h"

#include <cmath>

namespace cadcam
{
template <class T>
qd3dBoundingBox<T> qdBox<T>::GetBoundingBox() const
{
    const qdMatrix<T, 4, 4> rotation = GetRotationMatrix(Normalize(m_rotationAxis), m_rotationAngle);
    Point reach;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            reach[row] += std::abs(rotation(row, column) * m_size[column]) / 2;
    return {m_center - reach, m_center + reach};
}

template <class T>
T qdBox<T>::GetSurfaceArea() const
{
    return 2 * (m_size.x * m_size.y + m_size.y * m_size.z + m_size.z * m_size.x);
}

template class qdBox<float>;
template class qdBox<double>;
} // namespace cadcam
