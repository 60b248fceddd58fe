#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"

namespace cadcam
{
/// Calls the one of the functions that fits best, as `misc::Visit` does, for one line, arc or point of a curve after
/// the other: contours are walked, polylines arrive as single lines.
template <class T, class... Functions>
void ForEachElement(const qd2dGeometry<T>& geometry, const Functions&... functions)
{
    misc::Visit(
        geometry, &qd2dGeometry<T>::AcceptVisitor,
        [&](const qd2dPolyLine<T>& polyLine)
        {
            for (auto line = polyLine.BeginLines(); line != polyLine.EndLines(); ++line)
                ForEachElement<T>(*line, functions...);
        },
        [&](const qd2dContour<T>& contour)
        {
            for (const auto& element : contour.GetElements())
                ForEachElement<T>(*element, functions...);
        },
        functions...);
}
} // namespace cadcam
