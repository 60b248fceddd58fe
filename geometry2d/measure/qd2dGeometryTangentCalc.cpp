#include "geometry2d/measure/qd2dGeometryTangentCalc.h"

#include "foundation/qdException.h"
#include "geometry2d/measure/qd2dPlaceVisitor.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

namespace cadcam
{
namespace
{
template <class T>
class qdDirectionCalcVisitor : public qd2dPlaceVisitor<T>
{
public:
    using qd2dPlaceVisitor<T>::qd2dPlaceVisitor;
    using qd2dPlaceVisitor<T>::Visit;

    void Visit(const qd2dPolyLine<T>& polyLine) override
    {
        if (polyLine.GetPoints().size() < 2)
            misc::ThrowException("Can't determine tangent for empty polyline");
        qd2dPlaceVisitor<T>::Visit(polyLine);
    }
    void Visit(const qd2dContour<T>& contour) override
    {
        if (contour.IsEmpty())
            misc::ThrowException("Can't determine tangent for empty contour");
        qd2dPlaceVisitor<T>::Visit(contour);
    }
    void Visit(const qd2dLine<T>& line) override { direction = line.GetEndPoint() - line.GetStartPoint(); }
    void Visit(const qd2dArc<T>& arc) override
    {
        const qdTPoint2d<T> outwards =
            qdGeometryEvaluator::GetPointFromParameter(arc, this->m_parameter) - arc.GetCenter();
        direction = {-outwards.y, outwards.x};
        if (arc.IsClockwise())
            direction = -direction;
    }
    void Visit(const qd2dPoint<T>&) override { ThrowNotImplemented(); }

    qdTPoint2d<T> direction;
};
} // namespace

template <class T>
qdTPoint2d<T> qd2dGeometryTangentCalc<T>::CalculateDirection(const qd2dGeometry<T>& geometry, T parameter)
{
    if (!(parameter >= 0 && parameter <= 1))
        throw misc::qdRangeException<T>(0, 1, parameter, 0);
    qdDirectionCalcVisitor<T> visitor(parameter);
    geometry.AcceptVisitor(visitor);
    return visitor.direction;
}

template class qd2dGeometryTangentCalc<float>;
template class qd2dGeometryTangentCalc<double>;
} // namespace cadcam
