#pragma once

#include "geometry2d/qdLineContainerConstIteratorConvertor.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace cadcam
{
/// What polylines in the plane and in space have in common. A closed one holds its first point again at the end.
template <class Geometry, class Line>
class QD_API PointChain : public Geometry
{
public:
    using Point = typename Geometry::Point;
    using Points = std::vector<Point>;
    using LineIterator = qdLineContainerConstIteratorConvertor<Point, Line>;

    PointChain() = default;
    explicit PointChain(Points points) : m_points(std::move(points)) {}

    Points& GetPoints() { return m_points; }
    const Points& GetPoints() const { return m_points; }

    /// First and last point are exactly equal. An empty polyline throws.
    bool IsClosed() const { return GetFilled(Error::EmptyContour).front() == GetFilled(Error::EmptyContour).back(); }

    /// The segments between the points.
    LineIterator BeginLines() const { return {m_points, 0}; }
    LineIterator EndLines() const { return {m_points, m_points.empty() ? 0 : m_points.size() - 1}; }

    auto GetBoundingBox() const -> decltype(std::declval<const Geometry&>().GetBoundingBox()) override
    {
        decltype(GetBoundingBox()) box;
        for (const Point& point : m_points)
            box.Extend(point);
        return box;
    }

    // An empty polyline throws.
    Point GetStartPoint() const override { return GetFilled(Error::EmptyPolylineHasNoEnds).front(); }
    Point GetEndPoint() const override { return GetFilled(Error::EmptyPolylineHasNoEnds).back(); }

    auto GetLength() const -> decltype(Point::x) override
    {
        decltype(Point::x) length = 0;
        for (std::size_t i = 1; i < m_points.size(); ++i)
            length += Length(m_points[i] - m_points[i - 1]);
        return length;
    }
    void Reverse() override { std::ranges::reverse(m_points); }

protected:
    Points m_points;

private:
    /// Throws the error when there is no point.
    const Points& GetFilled(Error error) const
    {
        if (m_points.empty())
            throw qdcadcamException(error);
        return m_points;
    }
};
} // namespace cadcam
