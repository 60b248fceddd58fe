#pragma once

#include "geometry2d/qd2dPolyLine.h"

#include <initializer_list>

namespace cadcam
{
/// Through the points and back to the first one, without sides of no length. The polyline may have begun already.
inline qd2dPolyLine<double> MakeClosedPolyLine(
    std::initializer_list<qdTPoint2d<double>> points, qd2dPolyLine<double> polyLine = {})
{
    for (const qdTPoint2d<double>& point : points)
        polyLine.AddPoint(point);
    polyLine.Close();
    return polyLine;
}
} // namespace cadcam
