#pragma once

#include "geometry2d/qd2dGeometry.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qdLineContainerConstIteratorConvertor.h"

#include <vector>

namespace cadcam
{
/// A chain of points. A closed one holds its first point again at the end.
template <class T>
class QD_API qd2dPolyLine : public qd2dGeometry<T>
{
public:
    using Point = qdTPoint2d<T>;
    using Points = std::vector<Point>;
    using LineIterator = qdLineContainerConstIteratorConvertor<Point, qd2dLine<T>>;

    qd2dPolyLine() = default;
    explicit qd2dPolyLine(Points points) : m_points(std::move(points)) {}

    Points& GetPoints() { return m_points; }
    const Points& GetPoints() const { return m_points; }

    /// First and last point are exactly equal. An empty polyline throws.
    bool IsClosed() const;

    /// Ends the polyline exactly where it starts, dropping last points that lie there already.
    void Close();

    /// Returns the index of the point that followed.
    std::size_t RemovePoint(std::size_t index);

    /// Lets a closed polyline start at another of its points.
    void SetBegin(std::size_t index);

    /// Of a closed polyline; positive when it runs counter-clockwise.
    T GetSignedArea() const;

    /// Appends a point unless it lies on the last one.
    void AddPoint(const Point& point);

    /// The same for the two ends of any curve.
    void AddLinePoints(const qd2dGeometry<T>& geometry);

    /// The segments between the points.
    LineIterator BeginLines() const { return {m_points, 0}; }
    LineIterator EndLines() const { return {m_points, m_points.empty() ? 0 : m_points.size() - 1}; }

    void AcceptVisitor(qd2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
    qd2dBoundingBox<T> GetBoundingBox() const override;
    Point GetStartPoint() const override;
    Point GetEndPoint() const override;
    bool IsValid(T) const override { return !m_points.empty(); }
    T GetLength() const override;
    void Reverse() override;

private:
    Points m_points;
};

extern template class qd2dPolyLine<float>;
extern template class qd2dPolyLine<double>;
} // namespace cadcam
