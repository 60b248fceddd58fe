#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

#include <vector>

namespace cadcam
{
/// Whether a chain of lines and arcs meets itself elsewhere than at its joints. Elements without length and other kinds
/// throw.
class qd2dSelfIntersectionChecker
{
public:
    static bool HasSelfIntersections(const qd2dPolyLine<double>& polyLine);
    template <class T>
    static bool HasSelfIntersections(const qd2dContour<T>& contour);

    /// Also whether two of them meet.
    static bool HasSelfIntersections(const std::vector<qd2dPolyLine<double>>& polyLines);
};
} // namespace cadcam
