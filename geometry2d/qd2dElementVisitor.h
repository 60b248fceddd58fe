#pragma once

#include "geometry2d/qd2dGeometryVisitor.h"

namespace cadcam
{
/// For algorithms that look at one element after the other: contours are walked, polylines arrive as single lines.
template <class T>
class qd2dElementVisitor : public qd2dGeometryConstVisitor<T>
{
public:
    using qd2dGeometryConstVisitor<T>::Visit;

    void Visit(const qd2dPolyLine<T>& polyLine) override;
    void Visit(const qd2dContour<T>& contour) override;
};

extern template class qd2dElementVisitor<float>;
extern template class qd2dElementVisitor<double>;
} // namespace cadcam
