/*
 * Turns chords back into the arcs they came from. The arcs of the sources are gathered once, then
 * each contour element is compared with them and replaced by a piece of the first one that fits.
 * Finally, neighbouring pieces of the same circle are merged.
 */
#include "geometry2d/booleans/RestoreArcs.h"

#include "geometry2d/fitting/qd2dArcMerger.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "qdverifiermath/Rounding.h"

namespace cadcam
{
namespace
{
using Contour = qd2dContour<double>;
using Element = Contour::Element;
using Arc = qd2dArc<double>;

// Both ends must lie on the arc up to rounding, and the middle of the chord, where it is farthest
// from the arc, within the tolerance. With radius 10 and a chord of length 2 the middle is about
// 0.05 off, so a tolerance of 0.06 accepts it and 0.04 doesn't.
bool IsChord(const qd2dGeometry<double>& element, const Arc& arc, double tolerance)
{
    const auto start = element.GetStartPoint();
    const auto end = element.GetEndPoint();
    const double reach = 1.001 * tolerance; // chords may use it up
    return qdGeometryEvaluator::IsPointOnGeometry(arc, start, kRounding) &&
           qdGeometryEvaluator::IsPointOnGeometry(arc, end, kRounding) &&
           qdMinSquaredDistance::Calculate<double>((start + end) / 2, arc) <= reach * reach;
}
} // namespace

std::vector<Contour> RestoreArcs(
    const std::vector<Contour>& contours, const std::vector<Contour>& sources, double tolerance)
{
    std::vector<Element> arcs = CollectElementCopies(sources);
    std::erase_if(arcs, [](const Element& element) { return !misc::DynamicCast<Arc>(element); });
    std::vector<Contour> restored;
    for (Contour contour : contours)
    {
        for (Element& element : contour.GetElements())
            for (const Element& source : arcs)
                if (const auto arc = misc::DynamicCast<Arc>(source); IsChord(*element, *arc, tolerance))
                {
                    const auto center = arc->GetCenter();
                    // The direction comes from the element, as the contour may run against the
                    // source arc. The sign of the cross product picks the shorter way round: from
                    // (1, 0) to (0, 1) about the origin it is 1, so the arc runs counterclockwise.
                    const bool isClockwise =
                        Cross(element->GetStartPoint() - center, element->GetEndPoint() - center) < 0;
                    element = misc::MakeAutoPointer<Arc>(
                        center, element->GetStartPoint(), element->GetEndPoint(), isClockwise);
                    break;
                }
        // The start point is kept, so arcs that meet there stay apart.
        restored.push_back(qd2dArcMerger::MergeContourArcs(contour, true));
    }
    return restored;
}
} // namespace cadcam
