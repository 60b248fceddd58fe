/*
 * Keeps only the two ends and works out box and length from them at each call, so the setters and
 * `Reverse` have nothing else to update.
 */
#pragma once

#include "meshes/qd3dGeometry.h"

#include <utility>

namespace cadcam
{
/// The segment between two points, which may be the same.
template <class T>
class QD_API qd3dLine : public qd3dGeometry<T>
{
public:
    using Point = qdTPoint3d<T>;
    using qd3dGeometry<T>::AcceptVisitor;

    qd3dLine() = default;
    qd3dLine(const Point& start, const Point& end) : m_start(start), m_end(end) {}

    void SetStartPoint(const Point& point) { m_start = point; }
    void SetEndPoint(const Point& point) { m_end = point; }

    // Picks the operation for lines. Overriding hides the inherited overloads for object visitors,
    // which the `using` above brings back.
    void AcceptVisitor(qd3dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd3dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
    qd3dBoundingBox<T> GetBoundingBox() const override { return {m_start, m_end}; }
    Point GetStartPoint() const override { return m_start; }
    Point GetEndPoint() const override { return m_end; }
    // Ends that coincide are allowed, too; the length is then 0.
    bool IsValid() const override { return true; }
    T GetLength() const override { return Length(m_end - m_start); }
    void Reverse() override { std::swap(m_start, m_end); }

private:
    Point m_start;
    Point m_end;
};
} // namespace cadcam
