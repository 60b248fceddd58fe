/*
 * Finds the stretches of an endless line inside a closed contour. The contour is cut along the
 * line into a left and a right part; wherever a part breaks off and goes on elsewhere, FindEnds
 * notes both places. Sorted along the line, these ends pair up to stretches, and those of both
 * sides are merged into one list.
 */
#include "geometry2d/intersect/qd2dScanLine.h"

#include "geometry2d/measure/qd2dGeometryTangentCalc.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/split/qd2dContourSplit.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace cadcam
{
namespace
{
template <class T>
using Crossings = std::vector<qd2dScanLineCrossing<T>>;

/// Where the part of a closed contour on one side of the line ends there: always an even number of times.
template <class T>
Crossings<T> FindEnds(const qd2dContour<T>& side, T tolerance)
{
    using Tangent = qd2dGeometryTangentCalc<T>;
    if (side.IsEmpty())
        return {};
    Crossings<T> ends;
    // Begins with the last element so that a gap between the end and the start of the list is
    // found, too.
    const qd2dGeometry<T>* before = &*side.GetElements().back();
    for (const auto& element : side.GetElements())
    {
        if (Length(element->GetStartPoint() - before->GetEndPoint()) > tolerance)
        {
            ends.push_back({before->GetEndPoint(), Tangent::GetEndDirection(*before)});
            ends.push_back({element->GetStartPoint(), Tangent::GetStartDirection(*element)});
        }
        before = &*element;
    }
    return ends;
}
} // namespace

/// Both sides of the line tell the same, but for edges on it and for points that touch it.
template <class T>
std::vector<qd2dScanLineCrossing<T>> FindScanLineCrossings(
    const qd2dContour<T>& contour, const qdTPoint2d<T>& origin, const qdTPoint2d<T>& direction)
{
    if (contour.IsEmpty())
        return {};
    const T scale = qdScaleCalculator<T>::GetScale(contour);
    const T tolerance = Verifier::Math::Epsilon<T>() * scale;
    const qdTPoint2d<T> along = Normalized(direction);
    // The split takes a line with ends, so they are moved out by the contour's scale and the
    // origin's distance; the 1 keeps the line from shrinking to a point when both are 0.
    const qdTPoint2d<T> reach = along * (2 * scale + Length(origin) + 1);
    qd2dContour<T> left;
    qd2dContour<T> right;
    intersect::qd2dContourSplit<T> split(
        left, right, qd2dLine<T>(origin - reach, origin + reach), intersect::ImpossibleSplitOption::Skip);
    for (const auto& element : contour.GetElements())
    {
        // Signed distance from the line, positive on the left. No point of an element is farther
        // from its start than its length, so one of length 3 that starts at height 5 stays on the
        // left.
        const T height = Cross(along, element->GetStartPoint() - origin);
        if (std::abs(height) > element->GetLength() + tolerance) // too short to come to the line
            (height > 0 ? left : right).AddGeometry(element);
        else
            element->AcceptVisitor(split);
    }

    const auto getPosition = [&](const qd2dScanLineCrossing<T>& crossing) { return Dot(crossing.point, along); };
    using Stretch = std::pair<qd2dScanLineCrossing<T>, qd2dScanLineCrossing<T>>;
    std::vector<Stretch> stretches;
    for (const qd2dContour<T>* const side : {&left, &right})
    {
        Crossings<T> ends = FindEnds(*side, tolerance);
        std::ranges::stable_sort(ends, {}, getPosition);
        // Ends at 0, 4, 6 and 10 give the stretches 0 to 4 and 6 to 10. A pair no wider than the
        // tolerance is a mere touch and is dropped.
        for (std::size_t i = 1; i < ends.size(); i += 2)
            if (getPosition(ends[i]) - getPosition(ends[i - 1]) > tolerance)
                stretches.emplace_back(ends[i - 1], ends[i]);
    }
    std::ranges::stable_sort(stretches, {}, [&](const Stretch& stretch) { return getPosition(stretch.first); });

    Crossings<T> crossings;
    // Needs the order by start. If one side gives 0 to 4 and the other 0 to 10, the second begins
    // within the first and moves its exit to 10; an equal stretch changes nothing.
    for (const auto& [entry, exit] : stretches)
        if (crossings.empty() || getPosition(entry) > getPosition(crossings.back()) + tolerance)
            crossings.insert(crossings.end(), {entry, exit});
        else if (getPosition(exit) > getPosition(crossings.back()))
            crossings.back() = exit;
    return crossings;
}

template std::vector<qd2dScanLineCrossing<float>> FindScanLineCrossings(
    const qd2dContour<float>&, const qdTPoint2d<float>&, const qdTPoint2d<float>&);
template std::vector<qd2dScanLineCrossing<double>> FindScanLineCrossings(
    const qd2dContour<double>&, const qdTPoint2d<double>&, const qdTPoint2d<double>&);
} // namespace cadcam
