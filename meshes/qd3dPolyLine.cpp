#include "meshes/qd3dPolyLine.h"

#include "foundation/qdcadcamException.h"

#include <algorithm>

namespace cadcam
{
namespace
{
constexpr std::uint32_t kEmptyHasNoClosedness = 2190;
constexpr std::uint32_t kEmptyHasNoEnds = 2230;
} // namespace

template <>
const char* GetLineDereferenceName<qd3dLine<float>>()
{
    return "cadcam::qdLineContainerConstIteratorConvertor<struct cadcam::qdTPoint3d<float>,class "
           "cadcam::qd3dLine<float> >::operator *";
}

template <>
const char* GetLineDereferenceName<qd3dLine<double>>()
{
    return "cadcam::qdLineContainerConstIteratorConvertor<struct cadcam::qdTPoint3d<double>,class "
           "cadcam::qd3dLine<double> >::operator *";
}

template <class T>
bool qd3dPolyLine<T>::IsClosed() const
{
    if (m_points.empty())
        throw qdcadcamException(kEmptyHasNoClosedness);
    return m_points.front() == m_points.back();
}

template <class T>
qd3dBoundingBox<T> qd3dPolyLine<T>::GetBoundingBox() const
{
    qd3dBoundingBox<T> box;
    for (const Point& point : m_points)
        box.Extend(point);
    return box;
}

template <class T>
typename qd3dPolyLine<T>::Point qd3dPolyLine<T>::GetStartPoint() const
{
    if (m_points.empty())
        throw qdcadcamException(kEmptyHasNoEnds);
    return m_points.front();
}

template <class T>
typename qd3dPolyLine<T>::Point qd3dPolyLine<T>::GetEndPoint() const
{
    if (m_points.empty())
        throw qdcadcamException(kEmptyHasNoEnds);
    return m_points.back();
}

template <class T>
T qd3dPolyLine<T>::GetLength() const
{
    T length = 0;
    for (std::size_t i = 1; i < m_points.size(); ++i)
        length += Length(m_points[i] - m_points[i - 1]);
    return length;
}

template <class T>
void qd3dPolyLine<T>::Reverse()
{
    std::ranges::reverse(m_points);
}

template class qd3dPolyLine<float>;
template class qd3dPolyLine<double>;
} // namespace cadcam
