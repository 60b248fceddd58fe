#include "meshes/qd3dPolyLine.h"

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

template class qd3dPolyLine<float>;
template class qd3dPolyLine<double>;
} // namespace cadcam
