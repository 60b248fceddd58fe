#pragma once

#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPolyLine.h"

#include <vector>

/// Segments and polylines against each other. Ends belong to a segment, so touching counts as meeting.
namespace cadcam
{
template <class T>
bool DoSegmentsIntersect(
    const qdTPoint2d<T>& a0, const qdTPoint2d<T>& a1, const qdTPoint2d<T>& b0, const qdTPoint2d<T>& b1);
template <class T>
bool DoLinesIntersect(const qd2dLine<T>& first, const qd2dLine<T>& second);
template <class T>
bool DoPolylinesIntersect(const qd2dPolyLine<T>& first, const qd2dPolyLine<T>& second);
bool DoLineAndPolylineIntersect(const qd2dLine<float>& line, const qd2dPolyLine<float>& polyLine);

enum class qd2dSegmentRelation
{
    Apart,
    Crossing, ///< in one point, which may be an end
    OnOneLine ///< whether they overlap or not; directions closer than 1e-8, or 1e-6 for floats, count as one
};

template <class T>
struct qd2dSegmentCrossing
{
    qd2dSegmentRelation relation;
    qdTPoint2d<T> point; ///< only of crossing segments
};

template <class T>
qd2dSegmentCrossing<T> Intersect2dSegments(const qd2dLine<T>& first, const qd2dLine<T>& second);

/// Where on a the endless lines through a and b meet.
template <class T>
T GetSegmentIntersectionParameter(
    const qdTPoint2d<T>& a0, const qdTPoint2d<T>& a1, const qdTPoint2d<T>& b0, const qdTPoint2d<T>& b1);

/// Where endless lines meet; false, with the outputs untouched, when they don't.
template <class T>
bool GetLinesIntersectionParameters(
    const qd2dLine<T>& first, const qd2dLine<T>& second, T& firstParameter, T& secondParameter);
template <class T>
bool GetLinesIntersectionPoint(const qd2dLine<T>& first, const qd2dLine<T>& second, qdTPoint2d<T>& point);

/// Appends where on the line each segment meets it; returns whether one does.
template <class T>
bool GetLinePolylineIntersectionParameters(
    const qd2dLine<T>& line, const qd2dPolyLine<T>& polyLine, std::vector<T>& parameters);

/// Appends where on the line vertices of the polyline lie.
void AppendVerticesOnLine(
    const qd2dLine<double>& line, const qd2dPolyLine<double>& polyLine, std::vector<double>& parameters);

/// Whether a piece of the polyline lies outside or inside the closed polygon.
bool IsSomePartOfPolylineOutside(const qd2dPolyLine<double>& polyLine, const qd2dPolyLine<double>& polygon);
bool IsSomePartOfPolylineInside(const qd2dPolyLine<double>& polyLine, const qd2dPolyLine<double>& polygon);
} // namespace cadcam
