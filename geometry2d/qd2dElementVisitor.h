#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

namespace cadcam
{
/// For algorithms that look at one element after the other: contours are walked, polylines arrive as single lines.
template <class T>
class qd2dElementVisitor : public qd2dGeometryConstVisitor<T>
{
public:
    using qd2dGeometryConstVisitor<T>::Visit;

    void Visit(const qd2dPolyLine<T>& polyLine) override
    {
        for (auto line = polyLine.BeginLines(); line != polyLine.EndLines(); ++line)
            Visit(*line);
    }
    void Visit(const qd2dContour<T>& contour) override
    {
        for (const auto& element : contour.GetElements())
            element->AcceptVisitor(*this);
    }
};
} // namespace cadcam
