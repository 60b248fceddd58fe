#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"

namespace cadcam
{
inline qd2dContour<double>::Element MakeProfileLine(const qdTPoint2d<double>& start, const qdTPoint2d<double>& end)
{
    return misc::MakeAutoPointer<qd2dLine<double>>(start, end);
}

inline bool ArePointsWithin(const qdTPoint2d<double>& a, const qdTPoint2d<double>& b, double tolerance)
{
    return Dot(a - b, a - b) <= tolerance * tolerance;
}

/// Points, lines and arcs too small to matter, at any depth.
bool HasDegeneratedSegments(const qd2dGeometry<double>& geometry, double tolerance);

/// These look into nested contours too.
bool ContainsPoint(const qd2dContour<double>& profile);
bool ContainsArc(const qd2dContour<double>& profile);
bool ContainsNestedGeometry(const qd2dContour<double>& profile); ///< contours or polylines

bool IsLineOnAxis(const qd2dGeometry<double>& geometry, double tolerance);
} // namespace cadcam
