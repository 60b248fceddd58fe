/*
 * Intersects any pairing of lines, arcs and contours, and offers variants that only answer yes or
 * no or that append to a list of the caller. IntersectGeometries takes contours apart and calls
 * itself for each element until two plain elements are left, which IntersectElements hands to the
 * matching kernel. Wherever the curves trade places on the way, Swapped restores the order, so
 * that the first parameter belongs to the first argument. Parameters on a contour are fractions of
 * its whole length.
 */
#include "geometry2d/intersect/qd2dIntersections.h"

#include "geometry2d/intersect/qd2dIntersectionKernels.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qd2dGeometryVisitor.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
template <class T>
using Results = std::vector<qd2dIntersectionResult<T>>;

using Verifier::Math::Epsilon;

template <class T>
Results<T> IntersectElements(const qd2dGeometry<T>& first, const qd2dGeometry<T>& second)
{
    // The visitors find out the actual types. What is not a line is taken to be an arc, so
    // contours must have been taken apart before.
    qd2dArcOrLineConstVisitor<T> a;
    qd2dArcOrLineConstVisitor<T> b;
    first.AcceptVisitor(a);
    second.AcceptVisitor(b);
    if (a.GetLine() && b.GetLine())
        return IntersectLineLine(*a.GetLine(), *b.GetLine());
    if (a.GetLine())
        return IntersectLineArc(*a.GetLine(), *b.GetArc());
    // The kernel wants the line first, so the result has to be turned round for the caller.
    if (b.GetLine())
        return Swapped(IntersectLineArc(*b.GetLine(), *a.GetArc()));
    return IntersectArcArc(*a.GetArc(), *b.GetArc());
}

/// Where two elements join, only the end of the first counts. Joints that the elements themselves miss by rounding are
/// looked for once more.
template <class T>
Results<T> IntersectWithContour(const qd2dGeometry<T>& first, const qd2dContour<T>& contour)
{
    Results<T> results;
    if (contour.IsEmpty())
        return results;
    const T length = contour.GetLength();
    const bool isClosed = contour.IsClosed();
    T lengthBefore = 0;
    for (const auto& element : contour.GetElements())
    {
        const T elementLength = element->GetLength();
        bool isStartMet = false;
        for (const auto& [onFirst, onElement, point] : IntersectGeometries(first, *element))
        {
            // Turns the place on the element into one on the contour. Halfway along an element of
            // length 6 that follows one of length 2, this is (2 + 3) / 8 = 0.625.
            const T onContour = (lengthBefore + onElement * elementLength) / length;
            const bool isStart = std::abs(onElement) <= Epsilon<T>();
            isStartMet |= isStart;
            // A start is dropped if the last result has the same place on the contour, as the end
            // of the element before gives. In a closed contour, the joint between the last and the
            // first element can still appear both as 0 and as 1.
            if (!isStart || results.empty() || !(std::abs(onContour - results.back().m_secondParam) <= Epsilon<T>()))
                results.push_back({onFirst, onContour, point});
        }

        // The start of an open contour is a free end, not a joint, so there only the element's own
        // results count.
        const bool hasJointBefore = isClosed || element != contour.GetElements().front();
        const auto joint = qdMinSquaredDistance::CalculateFoot<T>(element->GetStartPoint(), first);
        // Added after the other results of the element, so the list isn't strictly sorted along
        // the contour.
        if (!isStartMet && hasJointBefore && joint.squaredDistance <= kSamePointSquared<T>)
            results.push_back({joint.parameter, lengthBefore / length, element->GetStartPoint()});
        // Has to come last, as the results above need the length up to the start of this element.
        lengthBefore += elementLength;
    }
    return results;
}

bool AppendFirstParameters(const Results<double>& results, std::vector<double>& parameters)
{
    for (const auto& result : results)
        parameters.push_back(result.m_firstParam);
    // Tells whether this call found anything, whatever the list held before.
    return !results.empty();
}
} // namespace

template <class T>
std::vector<qd2dIntersectionResult<T>> IntersectGeometries(const qd2dGeometry<T>& first, const qd2dGeometry<T>& second)
{
    // With two contours the second is taken apart first. Each of its elements then comes back here
    // with the first contour, which the next branch takes apart.
    if (const auto* contour = dynamic_cast<const qd2dContour<T>*>(&second))
        return IntersectWithContour(first, *contour);
    if (const auto* contour = dynamic_cast<const qd2dContour<T>*>(&first))
        return Swapped(IntersectWithContour(second, *contour));
    return IntersectElements(first, second);
}

template <class T>
bool DoGeometriesIntersect(const qd2dGeometry<T>& first, const qd2dGeometry<T>& second)
{
    return !IntersectGeometries(first, second).empty();
}

template <class T>
bool AppendGeometriesIntersections(
    const qd2dGeometry<T>& first, const qd2dGeometry<T>& second, std::vector<qd2dIntersectionResult<T>>& results)
{
    // Collected apart from the caller's list, so that the return value speaks only of the new
    // results.
    const auto added = IntersectGeometries(first, second);
    results.insert(results.end(), added.begin(), added.end());
    return !added.empty();
}

bool AppendIntersectionParameters(
    const qd2dGeometry<double>& first, const qd2dGeometry<double>& second, std::vector<double>& parameters)
{
    // Keeps the parameters on the first curve; those on the second and the points are dropped.
    return AppendFirstParameters(IntersectGeometries(first, second), parameters);
}

bool AppendLineArcIntersectionParameters(
    const qd2dLine<double>& line, const qd2dArc<double>& arc, std::vector<double>& parameters)
{
    return AppendFirstParameters(IntersectLineArc(line, arc), parameters);
}

bool AppendPolylineIntersectionParameters(
    const qd2dGeometry<double>& geometry, const qd2dPolyLine<double>& polyLine, std::vector<double>& parameters)
{
    // The extra search at the start of each line is made for arcs only.
    const bool isArc = IsArc(geometry);
    const std::size_t oldCount = parameters.size();
    for (auto line = polyLine.BeginLines(); line != polyLine.EndLines(); ++line)
    {
        const Results<double> results = IntersectGeometries<double>(geometry, *line);
        AppendFirstParameters(results, parameters);

        // The line may miss its own start by rounding.
        const auto isAtStart = [](const auto& result) { return std::abs(result.m_secondParam) <= Epsilon<double>(); };
        // A start that the intersection has already found must not be added once more by the
        // search below.
        if (!isArc || std::ranges::any_of(results, isAtStart))
            continue;
        // The nearest point on the arc stands in for the missed start if it is close enough to
        // count as the same point.
        const auto start = qdMinSquaredDistance::CalculateFoot((*line).GetStartPoint(), geometry);
        if (start.squaredDistance <= kSamePointSquared<double>)
            parameters.push_back(start.parameter);
    }
    // Compares sizes because parameters come from two places in the loop. A joint met by both of
    // its lines is listed twice.
    return parameters.size() > oldCount;
}

bool AppendLineIntersections(const qd2dLine<float>& line, const qd2dGeometry<float>& geometry,
    std::vector<qd2dIntersectionResult<float>>& results)
{
    return AppendGeometriesIntersections<float>(line, geometry, results);
}

bool AppendContoursIntersections(const qd2dContour<double>& first, const qd2dContour<double>& second,
    std::vector<qd2dIntersectionResult<double>>& results)
{
    // Both parameters of each result are fractions of the length of their contour.
    return AppendGeometriesIntersections<double>(first, second, results);
}

#define QD_INSTANTIATE(T)                                                                                              \
    template Results<T> IntersectGeometries(const qd2dGeometry<T>&, const qd2dGeometry<T>&);                           \
    template bool DoGeometriesIntersect(const qd2dGeometry<T>&, const qd2dGeometry<T>&);                               \
    template bool AppendGeometriesIntersections(const qd2dGeometry<T>&, const qd2dGeometry<T>&, Results<T>&);

// The templates above are defined in this file, so float and double have to be instantiated here
// for other files to link.
QD_INSTANTIATE(float)
QD_INSTANTIATE(double)
#undef QD_INSTANTIATE
} // namespace cadcam
