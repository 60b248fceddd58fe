/*
 * Tells whether a contour or a polyline meets itself, or whether any in a list of polylines meets
 * itself or another. Each case with a single chain ends in IsSelfIntersecting, which uses the
 * bounding boxes to pick pairs of elements and tests just those. Before that, the lengths and
 * types of the elements are checked, and unsuitable ones throw instead of giving an answer.
 * Polylines with more than two points are turned into contours and go the same way.
 */
#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"

#include "foundation/qdException.h"
#include "geometry2d/intersect/HasInnerIntersection.h"
#include "geometry2d/intersect/qd2dIntersections.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "geometry2d/intersect/qdBoundingBoxesTree.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>

namespace cadcam
{
namespace
{
// Borrowed pointers in the order of the chain; the contour has to outlive them.
template <class T>
using Elements = std::vector<const qd2dGeometry<T>*>;

/// Lengths so far apart that no tolerance suits both.
template <class T>
void ValidateGeometriesLengths(const Elements<T>& elements)
{
    constexpr double kLargestRatio = 1e12;
    if (elements.size() < 2)
        return;
    const auto getLength = [](const qd2dGeometry<T>* element) { return element->GetLength(); };
    const auto [shortest, longest] = std::ranges::minmax_element(elements, {}, getLength);
    // The test for 0 must come first, as it guards the division. Lengths of 1e-9 and 1e4 have a
    // ratio of 1e13 and throw; a single element is accepted whatever its length.
    if (getLength(*shortest) == 0 || getLength(*longest) / getLength(*shortest) > kLargestRatio)
        misc::ThrowException("cadcam::ValidateGeometriesLengths: qd2dSelfIntersectionChecker: Unsupported contour or "
                             "polyline. There are too big and too small geometries together.");
}

template <class T>
void CheckGeometriesTypes(const Elements<T>& elements)
{
    const auto isLineOrArc = [](const qd2dGeometry<T>* element)
    { return dynamic_cast<const qd2dLine<T>*>(element) || dynamic_cast<const qd2dArc<T>*>(element); };
    if (!std::ranges::all_of(elements, isLineOrArc))
        misc::ThrowException("qd2dSelfIntersectionChecker: Unsupported contour. Only Arc and Line geometries are "
                             "supported.");
}

/// Neighbours share an end; all others must not touch.
template <class T>
bool IsSelfIntersecting(const Elements<T>& chain)
{
    T scale = 0;
    for (const qd2dGeometry<T>* element : chain)
        scale = std::max(scale, qdScaleCalculator<T>::GetScale(*element));
    // Exact comparison: if the ends differ even by rounding, the chain counts as open, and its
    // first and last element are treated like strangers.
    const bool isClosed = !chain.empty() && chain.front()->GetStartPoint() == chain.back()->GetEndPoint();
    bool doMeet = false;
    // The margin keeps pairs whose boxes miss each other only by rounding.
    VisitOverlappingPairs(GetBoundingBoxes(chain), Verifier::Math::Epsilon<T>() * scale,
        [&](std::size_t i, std::size_t j)
        {
            // Relies on i being the smaller index. In a closed chain of five, 0 and 4 are
            // neighbours just like 3 and 4.
            const bool areNeighbours = j == i + 1 || (isClosed && i == 0 && j + 1 == chain.size());
            // Neighbours always touch at the shared end, so for them only a meeting elsewhere
            // counts. The visit can't be stopped, but once a meeting is found the costly tests are
            // skipped.
            doMeet = doMeet || (areNeighbours ? HasInnerIntersection(*chain[i], *chain[j])
                                              : DoGeometriesIntersect(*chain[i], *chain[j]));
        });
    return doMeet;
}

bool DoAnyPolylinesIntersect(const std::vector<qd2dPolyLine<double>>& polyLines)
{
    // Each pair is tested once, against later polylines only. Touching counts, while one lying
    // within another without contact doesn't.
    for (auto first = polyLines.begin(); first != polyLines.end(); ++first)
        if (std::any_of(
                first + 1, polyLines.end(), [&](const auto& other) { return DoPolylinesIntersect(*first, other); }))
            return true;
    return false;
}
} // namespace

template <class T>
bool qd2dSelfIntersectionChecker::HasSelfIntersections(const qd2dContour<T>& contour)
{
    Elements<T> elements;
    for (const auto& element : contour.GetElements())
        elements.push_back(&*element);
    ValidateGeometriesLengths(elements);
    CheckGeometriesTypes(elements);
    return IsSelfIntersecting(elements);
}

template bool qd2dSelfIntersectionChecker::HasSelfIntersections(const qd2dContour<float>&);
template bool qd2dSelfIntersectionChecker::HasSelfIntersections(const qd2dContour<double>&);

bool qd2dSelfIntersectionChecker::HasSelfIntersections(const qd2dPolyLine<double>& polyLine)
{
    // Up to two points make at most one segment, which can't cross itself; the answer is false
    // without the checks that may throw.
    return polyLine.GetPoints().size() > 2 && HasSelfIntersections(CreateContourFromPoints(polyLine));
}

bool qd2dSelfIntersectionChecker::HasSelfIntersections(const std::vector<qd2dPolyLine<double>>& polyLines)
{
    const auto crossesItself = [](const qd2dPolyLine<double>& polyLine) { return HasSelfIntersections(polyLine); };
    // Pairs are compared only after every polyline has passed on its own.
    return std::ranges::any_of(polyLines, crossesItself) || DoAnyPolylinesIntersect(polyLines);
}
} // namespace cadcam
