/*
 * Groups the elements of a contour into parts, starting a new one when the next element can't
 * continue the shape. Both public functions share Split and hand it two rules: how to cut
 * clockwise arcs beforehand, and whether an element may follow the part built so far. Elements
 * keep their order, so the parts follow one another along the contour.
 */
#include "geometry2d/split/qd2dMonotoneContourConvexSplitter.h"

#include "foundation/qdException.h"
#include "geometry2d/measure/qd2dGeometryTangentCalc.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>

namespace cadcam::qd2dMonotoneContourConvexSplitter
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using Geometry = qd2dGeometry<double>;
using TangentCalc = qd2dGeometryTangentCalc<double>;

/// The contour's elements, but the clockwise arcs as pieces.
Contour GetElements(const Contour& contour, const auto& cutArc)
{
    Contour elements;
    const Contour flat = qd2dContourFlattener<double>::Flatten(contour);
    for (const auto& element : flat.GetElements())
        if (const auto* arc = dynamic_cast<const qd2dArc<double>*>(element.Get()); arc && arc->IsClockwise())
            elements.AddGeometries(cutArc(*arc));
        else
            elements.AddGeometry(element);
    return elements;
}

std::vector<Contour> Split(const Contour& contour, const auto& cutArc, const auto& canFollow)
{
    // An empty contour yields one empty part, whereas a contour without any element longer than
    // the gap yields no parts at all.
    if (contour.IsEmpty())
        return {contour};
    constexpr double kShare = 1e-6;
    const auto box = contour.GetBoundingBox();
    const double gap = kShare * std::max(box.GetWidth(), box.GetHeight());
    std::vector<Contour> parts;
    const Contour elements = GetElements(contour, cutArc);
    for (const auto& element : elements.GetElements())
    {
        // Leaving out one such element opens no more than the gap, so its neighbours can still
        // share a part.
        if (element->GetLength() <= gap)
            continue;
        const Point start = element->GetStartPoint();
        if (IsLine(*element) && start.y - kRounding > element->GetEndPoint().y)
            misc::ThrowException("Line is not y-monotone! Can't split contour into convex parts.");
        if (parts.empty() || Length(start - parts.back().GetEndPoint()) > gap || !canFollow(parts.back(), *element))
            parts.emplace_back();
        parts.back().AddGeometry(element);
    }
    return parts;
}
} // namespace

std::vector<Contour> SplitIntoConvexParts(const Contour& contour, double chordTolerance)
{
    const auto cutArc = [chordTolerance](const qd2dArc<double>& arc)
    { return CreateContourFromPoints(qd2dGeometryPolygonizer<double>::Polygonize(arc, chordTolerance)); };
    const auto canFollow = [](const Contour& part, const Geometry& next)
    {
        const Point arrival = TangentCalc::GetEndDirection(*part.GetElements().back());
        const auto turnsLeft = [&](const Point& direction)
        { return Cross(arrival, direction) >= -kRounding && Dot(arrival, direction) >= -kRounding; };
        // Both ends count, as an arc may start well and then bend too far. After arriving along
        // (0, 1), the direction (-1, 0) has cross product 1 and dot product 0 and may follow; (1,
        // 0) has cross product -1 and starts a new part.
        return turnsLeft(TangentCalc::GetStartDirection(next)) && turnsLeft(TangentCalc::GetEndDirection(next));
    };
    return Split(contour, cutArc, canFollow);
}

std::vector<Contour> SplitIntoYConvexParts(const Contour& contour)
{
    const auto runsTo = [](double side, const Geometry& element)
    {
        // An arc can run to the right at its start and to the left at its end, so it may match
        // both sides.
        return side * TangentCalc::GetStartDirection(element).x > kRounding ||
               side * TangentCalc::GetEndDirection(element).x > kRounding;
    };
    const auto canFollow = [&](const Contour& part, const Geometry& next)
    {
        const auto& elements = part.GetElements();
        const auto last = std::find_if(elements.rbegin(), elements.rend(),
            [&](const auto& element) { return runsTo(-1, *element) || runsTo(1, *element); }); // others run straight up
        // Refuses a rise of x after a fall, even with vertical elements in between. A part that
        // went right and then left still takes elements to the left, but one to the right begins
        // the next part.
        return last == elements.rend() || !runsTo(-1, **last) || !runsTo(1, next);
    };
    return Split(contour, qd2dGeometryXMonotoneSplitter<double>::Split, canFollow); // where x falls before it rises
}
} // namespace cadcam::qd2dMonotoneContourConvexSplitter
