#pragma once

#include "geometry2d/PointChain.h"
#include "geometry2d/qd2dGeometry.h"
#include "geometry2d/qd2dLine.h"

namespace cadcam
{
/// A chain of points in the plane.
template <class T>
class QD_API qd2dPolyLine : public PointChain<qd2dGeometry<T>, qd2dLine<T>>
{
public:
    using typename PointChain<qd2dGeometry<T>, qd2dLine<T>>::Point;
    using PointChain<qd2dGeometry<T>, qd2dLine<T>>::PointChain;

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

    void AcceptVisitor(qd2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qd2dGeometry<T>> Clone() const override { return misc::MakeAutoPointer<qd2dPolyLine>(*this); }
    bool IsValid(T) const override { return !m_points.empty(); }

private:
    using PointChain<qd2dGeometry<T>, qd2dLine<T>>::m_points;
};

extern template class qd2dPolyLine<float>;
extern template class qd2dPolyLine<double>;
} // namespace cadcam
