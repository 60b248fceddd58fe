#include "meshes/qd3dPolyLine.h"

#include "geometry2d/PointChain.h"

#include <algorithm>

namespace cadcam
{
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
    return IsChainClosed(m_points);
}

template <class T>
qd3dBoundingBox<T> qd3dPolyLine<T>::GetBoundingBox() const
{
    return GetChainBox<qd3dBoundingBox<T>>(m_points);
}

template <class T>
typename qd3dPolyLine<T>::Point qd3dPolyLine<T>::GetStartPoint() const
{
    CheckChainHasEnds(m_points);
    return m_points.front();
}

template <class T>
typename qd3dPolyLine<T>::Point qd3dPolyLine<T>::GetEndPoint() const
{
    CheckChainHasEnds(m_points);
    return m_points.back();
}

template <class T>
T qd3dPolyLine<T>::GetLength() const
{
    return GetChainLength(m_points);
}

template <class T>
void qd3dPolyLine<T>::Reverse()
{
    std::ranges::reverse(m_points);
}

template class qd3dPolyLine<float>;
template class qd3dPolyLine<double>;
} // namespace cadcam
