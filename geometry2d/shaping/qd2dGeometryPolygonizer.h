#pragma once

#include "geometry2d/qd2dPolyLine.h"

#include <vector>

namespace cadcam
{
/// Replaces arcs by chords that stay within the tolerance.
template <class T>
class qd2dGeometryPolygonizer
{
public:
    /// Without points that lie on the one before; a closed contour gives a closed polyline.
    static qd2dPolyLine<T> Polygonize(const qd2dGeometry<T>& geometry, T tolerance);

    /// Leaves out what comes down to a single point.
    static std::vector<qd2dPolyLine<T>> PolygonizeAll(const std::vector<qd2dPolyLine<T>>& polyLines, T tolerance);
};
} // namespace cadcam
