/*
 * Gives an upper bound for the absolute coordinates of a geometry by taking the largest value over
 * its parts and descending into contours. An arc counts as its whole circle, so a short one may
 * stay well below the bound.
 */
#include "geometry2d/measure/qdScaleCalculator.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
template <class T>
T qdScaleCalculator<T>::GetScale(const qd2dGeometry<T>& geometry)
{
    T scale = 0;
    // A centre at (3, -7) with radius 2 gives 7 + 2 = 9; plain points pass radius 0.
    const auto reach = [&scale](const qdTPoint2d<T>& point, T radius)
    { scale = std::max(scale, std::max(std::abs(point.x), std::abs(point.y)) + radius); };
    misc::Visit(
        geometry, &qd2dGeometry<T>::AcceptVisitor,
        [&](const qd2dPolyLine<T>& polyLine)
        {
            for (const auto& point : polyLine.GetPoints())
                reach(point, 0);
        },
        [&](const qd2dContour<T>& contour)
        {
            for (const auto& element : contour.GetElements())
                scale = std::max(scale, GetScale(*element));
        },
        [&](const qd2dArc<T>& arc) { reach(arc.GetCenter(), arc.GetRadius()); },
        [&](const qd2dGeometry<T>& lineOrPoint)
        {
            reach(lineOrPoint.GetStartPoint(), 0);
            reach(lineOrPoint.GetEndPoint(), 0);
        });
    return scale;
}

template class qdScaleCalculator<float>;
template class qdScaleCalculator<double>;
} // namespace cadcam
