#include "geometry2d/qd2dGeometryVisitor.h"

#include "foundation/qdException.h"

namespace cadcam
{
void ThrowNotImplemented()
{
    misc::ThrowException("Not implemented");
}

template <class T>
qd2dGeometryVisitorParam<T>::qd2dGeometryVisitorParam(std::function<void()> handler) : m_handler(std::move(handler))
{
}

template <class T>
qd2dGeometryConstVisitorParam<T>::qd2dGeometryConstVisitorParam(std::function<void()> handler)
    : m_handler(std::move(handler))
{
}

template class qd2dGeometryVisitorParam<float>;
template class qd2dGeometryVisitorParam<double>;
template class qd2dGeometryConstVisitorParam<float>;
template class qd2dGeometryConstVisitorParam<double>;
} // namespace cadcam
