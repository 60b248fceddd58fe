#include "geometry2d/intersect/qd2dSegmentIntersections.h"

#include <cmath>

#include <libwildmagic/Wm5IntrLine2Line2.h>
#include <libwildmagic/Wm5Segment2.h>

namespace cadcam
{
namespace
{
template <class T>
Wm5::Segment2<T> ToWildMagicSegment(const qd2dLine<T>& line)
{
    const qdTPoint2d<T> start = line.GetStartPoint();
    const qdTPoint2d<T> end = line.GetEndPoint();
    return {Wm5::Vector2<T>(start.x, start.y), Wm5::Vector2<T>(end.x, end.y)};
}
} // namespace

/// The library's own query for segments tells those on one line from others only when they overlap.
template <class T>
qd2dSegmentCrossing<T> Intersect2dSegments(const qd2dLine<T>& first, const qd2dLine<T>& second)
{
    using Intersector = Wm5::Intersector<T, Wm5::Vector2<T>>;
    const Wm5::Segment2<T> a = ToWildMagicSegment(first);
    const Wm5::Segment2<T> b = ToWildMagicSegment(second);

    T distances[2]; // from the centres
    const int kind = Wm5::IntrLine2Line2<T>::Classify(
        a.Center, a.Direction, b.Center, b.Direction, Wm5::Math<T>::ZERO_TOLERANCE, distances);
    if (kind == Intersector::IT_LINE)
        return {qd2dSegmentRelation::OnOneLine, {}};
    if (kind != Intersector::IT_POINT || !(std::abs(distances[0]) <= a.Extent && std::abs(distances[1]) <= b.Extent))
        return {qd2dSegmentRelation::Apart, {}};

    const Wm5::Vector2<T> point = a.Center + distances[0] * a.Direction;
    return {qd2dSegmentRelation::Crossing, {point.X(), point.Y()}};
}

template qd2dSegmentCrossing<float> Intersect2dSegments(const qd2dLine<float>&, const qd2dLine<float>&);
template qd2dSegmentCrossing<double> Intersect2dSegments(const qd2dLine<double>&, const qd2dLine<double>&);
} // namespace cadcam
