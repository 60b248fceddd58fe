/*
 * Rebuilds a curve as a single-level contour of copied elements.
 */
#include "geometry2d/shaping/qd2dContourFlattener.h"

#include "geometry2d/ForEachElement.h"
#include "geometry2d/qdGeometryCopy.h"

namespace cadcam
{
template <class T>
qd2dContour<T> qd2dContourFlattener<T>::Flatten(const qd2dGeometry<T>& geometry)
{
    qd2dContour<T> flat;
    ForEachElement(geometry, [&flat](const auto& element) { flat.AddGeometry(qdGeometryCopy::Copy(element)); });
    return flat;
}

// The definition is visible only in this source, so another number type needs its own line here.
template class qd2dContourFlattener<float>;
template class qd2dContourFlattener<double>;
} // namespace cadcam
