/*
 * Joins neighbouring arcs that lie on one circle. A candidate is built from the two arcs' outer
 * ends and the point halfway along them, then accepted only if it turns like both together and
 * stays near each. Lists are merged in one pass, and closed contours can first be rotated so that
 * no run of arcs is cut by the start point.
 */
#include "geometry2d/fitting/qd2dArcMerger.h"

#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/qd2dVectorAngles.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <cmath>

namespace cadcam::qd2dArcMerger
{
namespace
{
using Point = qdTPoint2d<double>;
using Arc = qd2dArc<double>;
using Elements = std::vector<qd2dContour<double>::Element>;

constexpr double kWholeTurn = 360;

// Measures against the whole circle, regardless of where the arc begins and ends.
bool IsNear(const Arc& circle, const Point& point, double tolerance)
{
    return std::abs(Length(point - circle.GetCenter()) - circle.GetRadius()) <= tolerance;
}

/// Halfway along two arcs that follow each other.
Point GetHalfwayPoint(const Arc& first, const Arc& second)
{
    // Sweeps of 30 and 90 degrees give a half of 60. That is twice the first sweep, so the point
    // lies on the second arc at 1 - 60 / 90 = 1/3, which is 30 degrees into it. Both sweeps must
    // be nonzero and of the same sign, which MergeTwoArcs checks beforehand.
    const double half = (first.GetSweepAngle() + second.GetSweepAngle()) / 2;
    const double onFirst = half / first.GetSweepAngle();
    return onFirst <= 1 ? qdGeometryEvaluator::GetPointFromParameter(first, onFirst)
                        : qdGeometryEvaluator::GetPointFromParameter(second, 1 - half / second.GetSweepAngle());
}

std::optional<Arc> CreateMergedArc(const Arc& first, const Arc& second)
{
    const Point start = first.GetStartPoint();
    const Point end = second.GetEndPoint();
    // Arcs with a common centre keep it as it is, without the rounding of a new construction.
    // Equal ends are left to the case below, as they alone don't tell a full turn from none.
    if (start != end && first.GetCenter() == second.GetCenter() && IsNear(first, second.GetStartPoint(), kRounding))
        return Arc(first.GetCenter(), start, end, first.IsClockwise());
    const Point halfway = GetHalfwayPoint(first, second);
    if (start == end)
    {
        // On a full circle the halfway point is opposite the start, so the centre is midway
        // between the two.
        const Point center = (start + halfway) / 2;
        return Arc(center, Length(start - center), GetPolarAngleDeg(start - center),
            first.IsClockwise() ? -kWholeTurn : kWholeTurn, start, end);
    }
    // Three points in a line give a line instead of an arc; the cast then fails and nothing is
    // merged.
    const auto arc = misc::DynamicCast<Arc>(CreateArcOrLineThroughThreePoints(start, halfway, end));
    return arc ? std::optional(*arc) : std::nullopt;
}

// Samples both ends and the quarter points of the arc.
bool IsNear(const Arc& circle, const Arc& arc, double tolerance)
{
    return std::ranges::all_of(std::initializer_list<double>{0, 0.25, 0.5, 0.75, 1}, [&](double parameter)
        { return IsNear(circle, qdGeometryEvaluator::GetPointFromParameter(arc, parameter), tolerance); });
}

const Arc* GetArc(const qd2dContour<double>::Element& element)
{
    return dynamic_cast<const Arc*>(element.Get());
}

std::optional<Arc> MergeTwoElements(
    const qd2dContour<double>::Element& first, const qd2dContour<double>::Element& second, double tolerance)
{
    return GetArc(first) && GetArc(second) ? MergeTwoArcs(*GetArc(first), *GetArc(second), tolerance) : std::nullopt;
}
} // namespace

std::optional<Arc> MergeTwoArcs(const Arc& first, const Arc& second, double tolerance)
{
    const double sweep = first.GetSweepAngle() + second.GetSweepAngle();
    // The product is also zero when one of the sweeps is, which rules out the divisions by zero in
    // GetHalfwayPoint.
    const bool sameDirection = first.GetSweepAngle() * second.GetSweepAngle() > 0;
    if (!sameDirection || std::abs(sweep) > kWholeTurn + 1 ||
        !(Length(second.GetStartPoint() - first.GetEndPoint()) <= tolerance))
        return std::nullopt;

    const std::optional<Arc> merged = CreateMergedArc(first, second);
    // The nearness tests only look at the circle, so they can't notice an arc that goes round the
    // other way. Arcs of 200 and 100 degrees sum to 300; the complementary arc of -60 is 360 off
    // and gets refused.
    const bool isSameTurn = merged && std::abs(merged->GetSweepAngle() - sweep) < kWholeTurn / 2;
    return isSameTurn && IsNear(*merged, first, tolerance) && IsNear(*merged, second, tolerance) ? merged
                                                                                                 : std::nullopt;
}

void MergeArcs(Elements& elements, double tolerance)
{
    Elements merged;
    for (const auto& element : elements)
    {
        // Compares with the last result, which may be merged already, so a run of any length
        // shrinks to one arc.
        const auto arc = merged.empty() ? std::nullopt : MergeTwoElements(merged.back(), element, tolerance);
        if (arc)
            merged.back() = misc::MakeAutoPointer<Arc>(*arc);
        else
            merged.push_back(element);
    }
    elements = std::move(merged);
}

qd2dContour<double> MergeContourArcs(const qd2dContour<double>& contour, bool keepStartPoint)
{
    constexpr double kShare = 1e-10;
    const double tolerance = kShare * qdScaleCalculator<double>::GetScale(contour);
    Elements elements = CollectElementCopies(contour);
    if (!keepStartPoint && elements.size() > 2 && contour.IsClosed())
        for (std::size_t i = 0; i < elements.size(); ++i)
        {
            if (!MergeTwoElements(elements.back(), elements.front(), tolerance))
                break;
            std::ranges::rotate(elements, elements.begin() + 1);
        }
    MergeArcs(elements, tolerance);

    qd2dContour<double> merged;
    for (const auto& element : elements)
        merged.AddGeometry(element);
    return merged;
}
} // namespace cadcam::qd2dArcMerger
