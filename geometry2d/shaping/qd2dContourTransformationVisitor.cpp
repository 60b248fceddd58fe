/*
 * Applies an affine matrix to contours by building new elements from moved points. The two
 * Transform overloads call each other: the one for contours goes through the elements, and the one
 * for elements returns to it for nested contours, so the order and nesting stay as they were.
 */
#include "geometry2d/shaping/qd2dContourTransformationVisitor.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"
#include "geometry2d/qd2dVectorAngles.h"

namespace cadcam
{
template <class T>
qd2dContour<T> qd2dContourTransformationVisitor<T>::Transform(
    const qd2dContour<T>& contour, const qdMatrix<T, 3, 3>& matrix)
{
    qd2dContour<T> moved;
    for (const auto& element : contour.GetElements())
        moved.AddGeometry(Transform(*element, matrix));
    return moved;
}

template <class T>
auto qd2dContourTransformationVisitor<T>::Transform(const qd2dGeometry<T>& geometry, const qdMatrix<T, 3, 3>& matrix)
    -> Element
{
    // The third column is the shift; the third row is never read.
    const auto move = [&m = matrix](const qdTPoint2d<T>& point) -> qdTPoint2d<T> {
        return {m(0, 0) * point.x + m(0, 1) * point.y + m(0, 2), m(1, 0) * point.x + m(1, 1) * point.y + m(1, 2)};
    };
    return misc::Visit(
        geometry, &qd2dGeometry<T>::AcceptVisitor,
        [&](const qd2dPolyLine<T>& polyLine) -> Element
        {
            const auto moved = misc::MakeAutoPointer<qd2dPolyLine<T>>();
            for (const auto& point : polyLine.GetPoints())
                moved->AddPoint(move(point));
            // The new polyline is built point by point, so closing it is a separate step, which a
            // single point doesn't get.
            if (moved->GetPoints().size() > 1 && polyLine.IsClosed())
                moved->Close();
            return moved;
        },
        [&](const qd2dContour<T>& contour) -> Element
        { return misc::MakeAutoPointer<qd2dContour<T>>(Transform(contour, matrix)); },
        [&](const qd2dArc<T>& arc) -> Element
        {
            const qdTPoint2d<T> center = move(arc.GetCenter());
            const qdTPoint2d<T> start = move(arc.GetStartPoint());
            // A negative determinant means mirroring, which reverses the turn: scaling x by -1 and
            // y by 1 compares 0 > -1, and a sweep of 90 becomes -90.
            const bool isMirrored = matrix(1, 0) * matrix(0, 1) > matrix(0, 0) * matrix(1, 1);
            // Radius and start angle are measured after the move, so scaling by 2 doubles the
            // radius. The ends are passed explicitly, so that they match those of neighbours that
            // shared them before.
            return misc::MakeAutoPointer<qd2dArc<T>>(center, Length(start - center), GetPolarAngleDeg(start - center),
                isMirrored ? -arc.GetSweepAngle() : arc.GetSweepAngle(), start, move(arc.GetEndPoint()));
        },
        [&](const qd2dLine<T>& line) -> Element
        { return misc::MakeAutoPointer<qd2dLine<T>>(move(line.GetStartPoint()), move(line.GetEndPoint())); },
        [](const qd2dPoint<T>&) -> Element { ThrowNotImplemented(); });
}

template class qd2dContourTransformationVisitor<float>;
template class qd2dContourTransformationVisitor<double>;
} // namespace cadcam
