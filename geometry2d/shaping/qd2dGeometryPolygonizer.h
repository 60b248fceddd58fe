#pragma once

#include "geometry2d/qd2dPolyLine.h"

#include <vector>

namespace cadcam
{
/// In radians, the angle of a chord that strays from a circle by the tolerance.
template <class T>
T GetArcStepAngle(T tolerance, T radius);

template <class T>
class qd2dGeometryPolygonizer
{
public:
    /// Replaces arcs by chords that stay within the tolerance, and throws when that takes too many. Points that lie on
    /// the one before are left out; a closed contour gives a closed polyline.
    static qd2dPolyLine<T> Polygonize(const qd2dGeometry<T>& geometry, T tolerance);

    /// Leaves out what comes down to a single point.
    static std::vector<qd2dPolyLine<T>> PolygonizeAll(const std::vector<qd2dPolyLine<T>>& polyLines, T tolerance);
};
} // namespace cadcam
