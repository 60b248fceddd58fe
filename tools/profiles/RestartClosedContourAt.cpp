/*
 * Rotates the element list of a closed contour so that a given point becomes its start, cutting
 * the line or arc that holds the point in two.
 */
#include "tools/profiles/RestartClosedContourAt.h"

#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "tools/profiles/qdProfileElements.h"

#include <algorithm>

namespace cadcam
{
namespace
{
using Contour = qd2dContour<double>;

/// The parts before and after the point.
Contour::Elements SplitElement(const qd2dGeometry<double>& element, const qdTPoint2d<double>& point)
{
    // Whatever isn't an arc is replaced by two straight lines, so nested contours and polylines
    // have to be flattened before.
    const auto* arc = dynamic_cast<const qd2dArc<double>*>(&element);
    if (!arc)
        return {MakeProfileLine(element.GetStartPoint(), point), MakeProfileLine(point, element.GetEndPoint())};
    const auto [before, after] = arc->SplitAt(arc->GetSweepTo(point), point);
    return {misc::MakeAutoPointer<qd2dArc<double>>(before), misc::MakeAutoPointer<qd2dArc<double>>(after)};
}
} // namespace

bool RestartClosedContourAt(Contour& contour, const qdTPoint2d<double>& point)
{
    constexpr double kTolerance = 1e-12;
    if (contour.IsEmpty() || !contour.IsClosed())
        return false;

    contour = qd2dContourFlattener<double>::Flatten(contour);
    auto& elements = contour.GetElements();
    // An element that ends at the point leaves it to the next one.
    const auto holdsPoint = [&](const Contour::Element& element)
    {
        return qdGeometryEvaluator::IsPointOnGeometry(*element, point, kTolerance) &&
               !IsSamePoint(element->GetEndPoint(), point);
    };
    auto first = std::ranges::find_if(elements, holdsPoint);
    if (first != elements.end() && !IsSamePoint((*first)->GetStartPoint(), point))
    {
        // Both parts go in before the element, which is then erased; what precedes its successor
        // is the second part, the one that starts at the point.
        elements.splice(first, SplitElement(**first, point));
        first = std::prev(elements.erase(first));
    }
    // Moves what comes before the point to the end: a, b, c becomes c, a, b if c starts there.
    // When no element holds the point, the order stays and the result is still true.
    if (first != elements.end())
        elements.splice(elements.end(), elements, elements.begin(), first);
    return true;
}
} // namespace cadcam
