/*
 * Lets a single position stand where a curve is expected: start, end and both corners of the box
 * are that position. Reversing is left to the base class, which throws.
 */
#pragma once

#include "geometry2d/qd2dGeometry.h"

namespace cadcam
{
/// A point as a curve without length.
template <class T>
class QD_API qd2dPoint : public qd2dGeometry<T>
{
public:
    using Point = qdTPoint2d<T>;

    qd2dPoint() = default;
    explicit qd2dPoint(const Point& point) : m_point(point) {}

    const Point& GetPoint() const { return m_point; }
    void SetPoint(const Point& point) { m_point = point; }

    void AcceptVisitor(qd2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qd2dGeometry<T>> Clone() const override { return misc::MakeAutoPointer<qd2dPoint>(*this); }
    qd2dBoundingBox<T> GetBoundingBox() const override { return {m_point, m_point}; }
    Point GetStartPoint() const override { return m_point; }
    Point GetEndPoint() const override { return m_point; }
    // A lone position has no gaps. Within a contour its neighbours still have to meet it, because
    // the contour compares their ends with this point.
    bool IsValid(T) const override { return true; }
    T GetLength() const override { return 0; }

private:
    Point m_point;
};
} // namespace cadcam
