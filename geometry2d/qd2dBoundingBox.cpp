/*
 * Tracks an extent as two corners, with an empty box marked by corners turned inside out at
 * kUnset. Extending needs no special case for that state, whereas asking for a size throws, and
 * shrinking too far leads back to it.
 */
#include "geometry2d/qd2dBoundingBox.h"

#include "foundation/qdException.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
template <class T>
qd2dBoundingBox<T>::qd2dBoundingBox(const Point& p, const Point& q)
    : m_minimum{std::min(p.x, q.x), std::min(p.y, q.y)}, m_maximum{std::max(p.x, q.x), std::max(p.y, q.y)}
{
}

template <class T>
bool qd2dBoundingBox<T>::IsInitialized() const
{
    return *this != qd2dBoundingBox();
}

template <class T>
void qd2dBoundingBox<T>::CheckInitialized() const
{
    if (!IsInitialized())
        misc::ThrowException("Uninitialized bounding box used");
}

template <class T>
T qd2dBoundingBox<T>::GetWidth() const
{
    CheckInitialized();
    return m_maximum.x - m_minimum.x;
}

template <class T>
T qd2dBoundingBox<T>::GetHeight() const
{
    CheckInitialized();
    return m_maximum.y - m_minimum.y;
}

template <class T>
T qd2dBoundingBox<T>::GetDiagonalLength() const
{
    CheckInitialized();
    return Length(m_maximum - m_minimum);
}

template <class T>
bool qd2dBoundingBox<T>::IsLine() const
{
    // The check comes first because the sizes throw for an empty box.
    return IsInitialized() && (GetWidth() == 0 || GetHeight() == 0);
}

template <class T>
void qd2dBoundingBox<T>::Extend(const Point& point)
{
    Extend(qd2dBoundingBox(point, point));
}

template <class T>
void qd2dBoundingBox<T>::Extend(const qd2dBoundingBox& box)
{
    // Coordinates between -kUnset and kUnset win against those of an empty box, so it takes over
    // the other box, and adding an empty one changes nothing.
    m_minimum = {std::min(m_minimum.x, box.m_minimum.x), std::min(m_minimum.y, box.m_minimum.y)};
    m_maximum = {std::max(m_maximum.x, box.m_maximum.x), std::max(m_maximum.y, box.m_maximum.y)};
}

template <class T>
void qd2dBoundingBox<T>::Inflate(T dx, T dy)
{
    if (!IsInitialized())
        return;
    m_minimum -= {dx, dy};
    m_maximum += {dx, dy};
    // Width 4 with a dx of -3 gives 4 - 6 = -2, for example.
    if (GetWidth() < 0 || GetHeight() < 0)
        *this = {};
}

template class qd2dBoundingBox<float>;
template class qd2dBoundingBox<double>;
} // namespace cadcam
