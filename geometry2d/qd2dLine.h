/*
 * Represents a straight piece by its two ends alone. Box, length and direction are derived from
 * them on each call, so an end can be moved without anything else to update.
 */
#pragma once

#include "geometry2d/qd2dGeometry.h"

#include <utility>

namespace cadcam
{
/// The segment between two points, which may be the same.
template <class T>
class QD_API qd2dLine : public qd2dGeometry<T>
{
public:
    using Point = qdTPoint2d<T>;

    qd2dLine() = default;
    qd2dLine(const Point& start, const Point& end) : m_start(start), m_end(end) {}

    void SetStartPoint(const Point& point) { m_start = point; }
    void SetEndPoint(const Point& point) { m_end = point; }

    void AcceptVisitor(qd2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
    // The points are held by value, so copying the object is enough to share nothing.
    misc::qdAutoPointer<qd2dGeometry<T>> Clone() const override { return misc::MakeAutoPointer<qd2dLine>(*this); }
    qd2dBoundingBox<T> GetBoundingBox() const override { return {m_start, m_end}; }
    Point GetStartPoint() const override { return m_start; }
    Point GetEndPoint() const override { return m_end; }
    // There is no inner joint that could gape, so the tolerance plays no part and a line of length
    // zero passes too.
    bool IsValid(T) const override { return true; }
    T GetLength() const override { return Length(m_end - m_start); }
    void Reverse() override { std::swap(m_start, m_end); }

private:
    Point m_start;
    Point m_end;
};
} // namespace cadcam
