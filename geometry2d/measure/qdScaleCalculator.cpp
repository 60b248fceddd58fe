#include "geometry2d/measure/qdScaleCalculator.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
template <class T>
class qd2dScaleVisitor : public qd2dGeometryConstVisitor<T>
{
public:
    void Visit(const qd2dPolyLine<T>& polyLine) override
    {
        for (const auto& point : polyLine.GetPoints())
            Reach(point);
    }
    void Visit(const qd2dContour<T>& contour) override
    {
        for (const auto& element : contour.GetElements())
            element->AcceptVisitor(*this);
    }
    void Visit(const qd2dArc<T>& arc) override { Reach(arc.GetCenter(), arc.GetRadius()); }
    void Visit(const qd2dLine<T>& line) override
    {
        Reach(line.GetStartPoint());
        Reach(line.GetEndPoint());
    }
    void Visit(const qd2dPoint<T>& point) override { Reach(point.GetPoint()); }

    T scale = 0;

private:
    void Reach(const qdTPoint2d<T>& point, T radius = 0)
    {
        scale = std::max(scale, std::max(std::abs(point.x), std::abs(point.y)) + radius);
    }
};
} // namespace

template <class T>
T qdScaleCalculator<T>::GetScale(const qd2dGeometry<T>& geometry)
{
    qd2dScaleVisitor<T> visitor;
    geometry.AcceptVisitor(visitor);
    return visitor.scale;
}

template class qdScaleCalculator<float>;
template class qdScaleCalculator<double>;
} // namespace cadcam
