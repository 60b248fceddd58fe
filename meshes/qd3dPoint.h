/*
 * Lets a single position stand wherever a curve is expected: visitors are sent to their overload
 * for points, and the start, the end and both corners of the box are that one position.
 */
#pragma once

#include "meshes/qd3dGeometry.h"

namespace cadcam
{
/// A point as a curve without length.
template <class T>
class QD_API qd3dPoint : public qd3dGeometry<T>
{
public:
    using Point = qdTPoint3d<T>;
    using qd3dGeometry<T>::AcceptVisitor;

    qd3dPoint() = default;
    explicit qd3dPoint(const Point& point) : m_point(point) {}

    const Point& GetPoint() const { return m_point; }
    void SetPoint(const Point& point) { m_point = point; }

    void AcceptVisitor(qd3dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd3dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
    // A box of size zero, as both corners are the same point.
    qd3dBoundingBox<T> GetBoundingBox() const override { return {m_point, m_point}; }
    Point GetStartPoint() const override { return m_point; }
    Point GetEndPoint() const override { return m_point; }
    bool IsValid() const override { return true; }
    T GetLength() const override { return 0; }

private:
    Point m_point;
};
} // namespace cadcam
