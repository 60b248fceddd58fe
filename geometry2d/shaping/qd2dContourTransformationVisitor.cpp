#include "geometry2d/shaping/qd2dContourTransformationVisitor.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPolyLine.h"
#include "geometry2d/qd2dVectorAngles.h"

namespace cadcam
{
template <class T>
qd2dContour<T> qd2dContourTransformationVisitor<T>::Transform(
    const qd2dContour<T>& contour, const qdMatrix<T, 3, 3>& matrix)
{
    qd2dContourTransformationVisitor visitor(matrix);
    for (const auto& element : contour.GetElements())
        element->AcceptVisitor(visitor);
    return std::move(visitor.m_result);
}

template <class T>
typename qd2dContour<T>::Element qd2dContourTransformationVisitor<T>::Transform(
    const qd2dGeometry<T>& geometry, const qdMatrix<T, 3, 3>& matrix)
{
    qd2dContourTransformationVisitor visitor(matrix);
    geometry.AcceptVisitor(visitor);
    return visitor.m_result.GetElements().front();
}

template <class T>
void qd2dContourTransformationVisitor<T>::Visit(const qd2dPolyLine<T>& polyLine)
{
    auto moved = misc::MakeAutoPointer<qd2dPolyLine<T>>();
    for (const auto& point : polyLine.GetPoints())
        moved->AddPoint(Move(point));
    if (moved->GetPoints().size() > 1 && polyLine.IsClosed())
        moved->Close();
    m_result.AddGeometry(moved);
}

template <class T>
void qd2dContourTransformationVisitor<T>::Visit(const qd2dContour<T>& contour)
{
    m_result.AddGeometry(misc::MakeAutoPointer<qd2dContour<T>>(Transform(contour, m_matrix)));
}

template <class T>
void qd2dContourTransformationVisitor<T>::Visit(const qd2dArc<T>& arc)
{
    const qdTPoint2d<T> center = Move(arc.GetCenter());
    const qdTPoint2d<T> start = Move(arc.GetStartPoint());
    const T sweep = IsMirror() ? -arc.GetSweepAngle() : arc.GetSweepAngle();
    m_result.AddGeometry(misc::MakeAutoPointer<qd2dArc<T>>(
        center, Length(start - center), GetPolarAngleDeg(start - center), sweep, start, Move(arc.GetEndPoint())));
}

template <class T>
void qd2dContourTransformationVisitor<T>::Visit(const qd2dLine<T>& line)
{
    m_result.AddGeometry(misc::MakeAutoPointer<qd2dLine<T>>(Move(line.GetStartPoint()), Move(line.GetEndPoint())));
}

template <class T>
qdTPoint2d<T> qd2dContourTransformationVisitor<T>::Move(const qdTPoint2d<T>& point) const
{
    const auto& m = m_matrix;
    return {m(0, 0) * point.x + m(0, 1) * point.y + m(0, 2), m(1, 0) * point.x + m(1, 1) * point.y + m(1, 2)};
}

template <class T>
bool qd2dContourTransformationVisitor<T>::IsMirror() const
{
    return m_matrix(1, 0) * m_matrix(0, 1) > m_matrix(0, 0) * m_matrix(1, 1);
}

template class qd2dContourTransformationVisitor<float>;
template class qd2dContourTransformationVisitor<double>;
} // namespace cadcam
