/*
 * Sorts the relation of two segments into crossing, apart or on one line, from both the return
 * value and the points of WMAdapter::IntersectLines.
 */
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "qdVerifierGeom/WMAdapter.h"

namespace cadcam
{
template <class T>
qd2dSegmentCrossing<T> Intersect2dSegments(const qd2dLine<T>& first, const qd2dLine<T>& second)
{
    std::vector<qdTPoint2d<T>> points;
    if (WMAdapter::IntersectLines(
            first.GetStartPoint(), first.GetEndPoint(), second.GetStartPoint(), second.GetEndPoint(), points))
        return {qd2dSegmentRelation::Crossing, points.front()};
    // Points without a reported crossing mean a shared line; the crossing point is then left at
    // its default.
    return {points.empty() ? qd2dSegmentRelation::Apart : qd2dSegmentRelation::OnOneLine, {}};
}

template qd2dSegmentCrossing<float> Intersect2dSegments(const qd2dLine<float>&, const qd2dLine<float>&);
template qd2dSegmentCrossing<double> Intersect2dSegments(const qd2dLine<double>&, const qd2dLine<double>&);
} // namespace cadcam
