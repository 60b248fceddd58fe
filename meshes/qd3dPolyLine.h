#pragma once

#include "geometry2d/qdLineContainerConstIteratorConvertor.h"
#include "meshes/qd3dLine.h"

#include <vector>

namespace cadcam
{
/// A chain of points in space. A closed one holds its first point again at the end.
template <class T>
class QD_API qd3dPolyLine : public qd3dGeometry<T>
{
public:
    using Point = qdTPoint3d<T>;
    using Points = std::vector<Point>;
    using LineIterator = qdLineContainerConstIteratorConvertor<Point, qd3dLine<T>>;
    using qd3dGeometry<T>::AcceptVisitor;

    qd3dPolyLine() = default;
    explicit qd3dPolyLine(Points points) : m_points(std::move(points)) {}

    Points& GetPoints() { return m_points; }
    const Points& GetPoints() const { return m_points; }

    /// First and last point are exactly equal. An empty polyline throws.
    bool IsClosed() const;

    /// The segments between the points.
    LineIterator BeginLines() const { return {m_points, 0}; }
    LineIterator EndLines() const { return {m_points, m_points.empty() ? 0 : m_points.size() - 1}; }

    void AcceptVisitor(qd3dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd3dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
    qd3dBoundingBox<T> GetBoundingBox() const override;
    Point GetStartPoint() const override; ///< an empty polyline throws
    Point GetEndPoint() const override;   ///< an empty polyline throws
    bool IsValid() const override { return !m_points.empty(); }
    T GetLength() const override;
    void Reverse() override;

private:
    Points m_points;
};

extern template class qd3dPolyLine<float>;
extern template class qd3dPolyLine<double>;
} // namespace cadcam
