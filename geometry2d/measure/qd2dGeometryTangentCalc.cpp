/*
 * Lets VisitPlace find the piece that holds the parameter and takes the direction there: end minus
 * start for a line, the radius turned by a quarter for an arc. Polylines and contours reach the
 * inner visitor only when they have no piece to offer, so there they throw.
 */
#include "geometry2d/measure/qd2dGeometryTangentCalc.h"

#include "foundation/qdException.h"
#include "geometry2d/measure/VisitPlace.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/qd2dPoint.h"

namespace cadcam
{
template <class T>
qdTPoint2d<T> qd2dGeometryTangentCalc<T>::CalculateDirection(const qd2dGeometry<T>& geometry, T parameter)
{
    // Negated so that NaN is refused too.
    if (!(parameter >= 0 && parameter <= 1))
        throw misc::qdRangeException<T>(0, 1, parameter, 0);
    qdTPoint2d<T> direction;
    const auto find = [&](const qd2dGeometry<T>& piece, T along)
    {
        misc::Visit(
            piece, &qd2dGeometry<T>::AcceptVisitor,
            [](const qd2dPolyLine<T>&) { misc::ThrowException("Can't determine tangent for empty polyline"); },
            [](const qd2dContour<T>&) { misc::ThrowException("Can't determine tangent for empty contour"); },
            [](const qd2dPoint<T>&) { ThrowNotImplemented(); },
            [&](const qd2dLine<T>& line) { direction = line.GetEndPoint() - line.GetStartPoint(); },
            [&](const qd2dArc<T>& arc)
            {
                const qdTPoint2d<T> outwards = qdGeometryEvaluator::GetPointFromParameter(arc, along) - arc.GetCenter();
                // A quarter turn counter-clockwise: outwards (1, 0) gives (0, 1), the travel at
                // the rightmost point. Clockwise arcs take the opposite.
                direction = {-outwards.y, outwards.x};
                if (arc.IsClockwise())
                    direction = -direction;
            });
    };
    VisitPlace(geometry, parameter, find);
    return direction;
}

template class qd2dGeometryTangentCalc<float>;
template class qd2dGeometryTangentCalc<double>;
} // namespace cadcam
