#include "geometry2d/shaping/qdArcCreation.h"

#include "foundation/qdException.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "geometry2d/qd2dLine.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
/// The middle lies opposite the point where the circle closes.
template <class T>
misc::qdAutoPointer<qd2dArc<T>> CreateCircle(const qdTPoint2d<T>& start, const qdTPoint2d<T>& middle)
{
    return misc::MakeAutoPointer<qd2dArc<T>>((start + middle) / 2, Length(middle - start) / 2, T(0), T(360));
}
} // namespace

template <class T>
qdTPoint2d<T> GetCircleCenter(const qdTPoint2d<T>& p1, const qdTPoint2d<T>& p2, const qdTPoint2d<T>& p3)
{
    const auto getBisector = [&p1](const qdTPoint2d<T>& p)
    {
        const qdTPoint2d<T> middle = (p1 + p) / 2;
        return qd2dLine<T>(middle, middle + qdTPoint2d<T>{p.y - p1.y, p1.x - p.x});
    };
    qdTPoint2d<T> center;
    if (!GetLinesIntersectionPoint(getBisector(p2), getBisector(p3), center))
        misc::ThrowException("GetCircleCenter trough tree points failed.");
    return center;
}

template <class T>
misc::qdAutoPointer<qd2dArc<T>> CreateArcThroughThreePoints(
    const qdTPoint2d<T>& start, const qdTPoint2d<T>& middle, const qdTPoint2d<T>& end)
{
    if (start == end)
        return CreateCircle(start, middle);
    if (start == middle || middle == end)
        misc::ThrowException("Impossible to create arc through three points where some points coincide.");
    const bool isClockwise = Cross(start - end, middle - end) < 0;
    return misc::MakeAutoPointer<qd2dArc<T>>(GetCircleCenter(start, middle, end), start, end, isClockwise);
}

qd2dContour<double>::Element CreateArcOrLineThroughThreePoints(
    const qdTPoint2d<double>& start, const qdTPoint2d<double>& middle, const qdTPoint2d<double>& end)
{
    constexpr double kNearlyStraight = 1000; // radii in the size of the coordinates
    if (start == end)
        return middle == start ? qd2dContour<double>::Element() : CreateCircle(start, middle);

    const double size = std::max({std::abs(start.x), std::abs(start.y), std::abs(middle.x), std::abs(middle.y),
        std::abs(end.x), std::abs(end.y)});
    const double tolerance = (size * size + 1) * kRounding;
    if (std::abs(Cross(middle - start, end - start)) > tolerance)
    {
        const auto arc = CreateArcThroughThreePoints(start, middle, end);
        if (arc->GetRadius() <= kNearlyStraight * size)
            return arc;
    }
    else if (Dot(middle - start, end - start) < -tolerance || Dot(middle - end, start - end) < -tolerance)
        return {};
    return misc::MakeAutoPointer<qd2dLine<double>>(start, end);
}

bool IsArc(const qd2dGeometry<double>& geometry)
{
    return dynamic_cast<const qd2dArc<double>*>(&geometry);
}

bool IsLine(const qd2dGeometry<double>& geometry)
{
    return dynamic_cast<const qd2dLine<double>*>(&geometry);
}

#define QD_INSTANTIATE(T)                                                                                              \
    template qdTPoint2d<T> GetCircleCenter(const qdTPoint2d<T>&, const qdTPoint2d<T>&, const qdTPoint2d<T>&);          \
    template misc::qdAutoPointer<qd2dArc<T>> CreateArcThroughThreePoints(                                              \
        const qdTPoint2d<T>&, const qdTPoint2d<T>&, const qdTPoint2d<T>&);

QD_INSTANTIATE(float)
QD_INSTANTIATE(double)
#undef QD_INSTANTIATE
} // namespace cadcam
