#pragma once

#include "geometry2d/qd2dGeometryVisitor.h"

namespace cadcam
{
/// For algorithms that look at one place of a curve, given by the share of its length before it. They visit the line,
/// arc or point that holds the place, with the place's parameter along that.
template <class T>
class qd2dPlaceVisitor : public qd2dGeometryConstVisitor<T>
{
public:
    /// From 0 at the start to 1 at the end.
    explicit qd2dPlaceVisitor(T parameter) : m_parameter(parameter) {}

    using qd2dGeometryConstVisitor<T>::Visit;

    /// Pieces without length hold a place only when there are no others. Nothing is visited in what is empty.
    void Visit(const qd2dPolyLine<T>& polyLine) override;
    void Visit(const qd2dContour<T>& contour) override;

protected:
    T m_parameter; ///< along what is visited
};

extern template class qd2dPlaceVisitor<float>;
extern template class qd2dPlaceVisitor<double>;
} // namespace cadcam
