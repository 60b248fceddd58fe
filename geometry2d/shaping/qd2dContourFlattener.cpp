#include "geometry2d/shaping/qd2dContourFlattener.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qdGeometryCopy.h"

namespace cadcam
{
namespace
{
template <class T>
class CollectVisitor : public qd2dElementVisitor<T>
{
public:
    void Visit(const qd2dArc<T>& arc) override { result.AddGeometry(qdGeometryCopy::Copy(arc)); }
    void Visit(const qd2dLine<T>& line) override { result.AddGeometry(qdGeometryCopy::Copy(line)); }
    void Visit(const qd2dPoint<T>& point) override { result.AddGeometry(qdGeometryCopy::Copy(point)); }

    qd2dContour<T> result;
};
} // namespace

template <class T>
qd2dContour<T> qd2dContourFlattener<T>::Flatten(const qd2dGeometry<T>& geometry)
{
    CollectVisitor<T> visitor;
    geometry.AcceptVisitor(visitor);
    return std::move(visitor.result);
}

template class qd2dContourFlattener<float>;
template class qd2dContourFlattener<double>;
} // namespace cadcam
