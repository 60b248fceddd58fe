#pragma once

#include "geometry2d/fitting/qdIntervalSet.h"
#include "geometry2d/intersect/qd2dPointLocator.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPolyLine.h"

namespace cadcam
{
/// Cuts a region of the plane out of lines and arcs.
class qd2dCutter
{
public:
    /// The region lies within a closed contour of lines and arcs.
    explicit qd2dCutter(const qd2dContour<double>& border);

    /// A rectangle: what lies beside the line, up to the distance. A line without length throws.
    static qd2dCutter MakeAroundLine(const qd2dLine<double>& line, double distance);
    static qd2dCutter MakeAroundPoint(const qdTPoint2d<double>& point, double distance);

    const qd2dContour<double>& GetBorder() const { return m_border; }

    /// Where a line or an arc runs outside the region or along its border, from 0 at its start to 1 at its end.
    qdIntervalSet GetRemainder(const qd2dGeometry<double>& piece) const;

private:
    qd2dContour<double> m_border;
    qd2dPointLocator m_locator;
    double m_tolerance;
};

/// Whether no point of the line or arc is as far from the polyline as the distance. Equal points in a row throw.
bool IsNearPolyline(const qd2dGeometry<double>& piece, const qd2dPolyLine<double>& polyLine, double distance);
} // namespace cadcam
