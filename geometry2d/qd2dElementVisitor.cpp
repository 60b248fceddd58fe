/*
 * Breaks compound curves down for a visitor: a polyline is passed on line by line, a contour
 * element by element. A contour inside a contour arrives at the same operation again, so any
 * nesting is walked in order.
 */
#include "geometry2d/qd2dElementVisitor.h"

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

namespace cadcam
{
template <class T>
void qd2dElementVisitor<T>::Visit(const qd2dPolyLine<T>& polyLine)
{
    for (auto line = polyLine.BeginLines(); line != polyLine.EndLines(); ++line)
        Visit(*line);
}

template <class T>
void qd2dElementVisitor<T>::Visit(const qd2dContour<T>& contour)
{
    for (const auto& element : contour.GetElements())
        element->AcceptVisitor(*this);
}

template class qd2dElementVisitor<float>;
template class qd2dElementVisitor<double>;
} // namespace cadcam
