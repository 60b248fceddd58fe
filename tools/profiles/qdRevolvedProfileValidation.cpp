/*
 * Answers single questions about a profile or one of its elements without changing it. Most tests
 * look for one offending element through HasElement, which sees only the top level; those that
 * must look deeper flatten the profile first or call themselves. IsClockwise differs: it makes a
 * polygon of the whole profile, closes it and goes by the sign of its area.
 */
#include "tools/profiles/qdRevolvedProfileValidation.h"

#include "geometry2d/measure/qd2dLength.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <cmath>

namespace cadcam::qdRevolvedProfileValidation
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using PolyLine = qd2dPolyLine<double>;

bool HasElement(const Contour& contour, const auto& isWanted)
{
    return std::ranges::any_of(contour.GetElements(), [&](const auto& element) { return isWanted(*element); });
}
} // namespace

bool IsNotDegenerated(const qd2dGeometry<double>& geometry, double tolerance)
{
    if (!geometry.IsValid(0))
        return false;
    const Point gap = geometry.GetEndPoint() - geometry.GetStartPoint();
    // Comparing squares saves the root. With a tolerance of 0.01, ends apart by (0.003, 0.004)
    // give 0.000025 against 0.0001 and count as degenerated, while ends that coincide exactly pass
    // as closed.
    return gap == Point{} || Dot(gap, gap) > tolerance * tolerance;
}

bool HasDegeneratedSegments(const qd2dGeometry<double>& geometry, double tolerance)
{
    // A contour is judged by its elements, not by its total length, so an empty one has no
    // degenerated segments.
    if (const auto* contour = dynamic_cast<const Contour*>(&geometry))
        return HasElement(*contour, [=](const auto& element) { return HasDegeneratedSegments(element, tolerance); });
    // A polyline of one point has no lines to measure and needs a check of its own.
    if (const auto* polyLine = dynamic_cast<const PolyLine*>(&geometry))
        return polyLine->GetPoints().size() == 1 ||
               std::any_of(polyLine->BeginLines(), polyLine->EndLines(),
                   [=](const auto& line) { return line.GetLength() <= tolerance; });
    const auto* arc = dynamic_cast<const qd2dArc<double>*>(&geometry);
    return arc ? IsNegligible(*arc, tolerance) : geometry.GetLength() <= tolerance;
}

bool HasNegativeX(const qd2dGeometry<double>& geometry, double tolerance)
{
    return geometry.GetBoundingBox().GetMinX() < -tolerance;
}

bool ContainsPoint(const Contour& profile)
{
    return HasElement(qd2dContourFlattener<double>::Flatten(profile),
        [](const auto& element) { return dynamic_cast<const qd2dPoint<double>*>(&element); });
}

bool ContainsNestedGeometry(const Contour& profile)
{
    // The top level is enough, because anything nested deeper sits in a contour that is found
    // here.
    return HasElement(profile, [](const auto& element)
        { return dynamic_cast<const Contour*>(&element) || dynamic_cast<const PolyLine*>(&element); });
}

bool IsLineOnAxis(const qd2dGeometry<double>& geometry, double tolerance)
{
    // Both ends on the axis put a whole line there, but an arc between such ends would bulge away
    // from it.
    return IsLine(geometry) && std::abs(geometry.GetStartPoint().x) <= tolerance &&
           std::abs(geometry.GetEndPoint().x) <= tolerance;
}

bool HasLineOnAxis(const Contour& profile, double tolerance)
{
    // A profile that reaches left of the axis gives false even if one of its lines runs along the
    // axis.
    return !profile.IsEmpty() && !HasNegativeX(profile, tolerance) &&
           HasElement(qd2dContourFlattener<double>::Flatten(profile),
               [=](const auto& element) { return IsLineOnAxis(element, tolerance); });
}

bool IsDescendingInPositiveX(const Contour& profile)
{
    return !HasElement(profile,
        [](const auto& element)
        {
            const Point start = element.GetStartPoint();
            const Point end = element.GetEndPoint();
            // Level elements pass, and so does a rise within kRounding, but x has no such
            // allowance.
            return start.x < 0 || end.x < 0 || end.y > start.y + kRounding;
        });
}

bool IsClockwise(const Contour& profile)
{
    constexpr double kNoArea = 1e-6f;
    PolyLine polyLine = qd2dGeometryPolygonizer<double>::Polygonize(
        ContainsPoint(profile) ? qd2dContourGapCloser::CloseGaps(profile, 1e-5, true) : profile, 0.01f);
    if (polyLine.GetPoints().empty())
        return false;
    // Both ends are copied now, since adding the corners below changes where the polyline ends.
    const Point start = polyLine.GetStartPoint();
    const Point end = polyLine.GetEndPoint();
    const Point step = end - start;
    // A single line encloses no area, so its direction decides: (0, 5) to (3, 5) counts as
    // clockwise, (0, 0) to (3, 3) doesn't.
    if (polyLine.GetPoints().size() <= 2)
        return (step.x >= -kRounding && step.y <= kRounding) || (step.x <= kRounding && step.y >= -kRounding);
    // At least one unit left of everything and of the axis, so that the closing lines can't cross
    // the profile. From (0, 10) by (5, 10) and (5, 0) to (0, 0) they add (-1, 0), (-1, 10) and (0,
    // 10), and the signed area is -60: clockwise.
    const double left = std::min(polyLine.GetBoundingBox().GetMinX() - 1, -1.);
    if (!polyLine.IsClosed())
        for (const Point& corner : {Point{left, end.y}, Point{left, start.y}, start})
            polyLine.AddPoint(corner);
    polyLine.Close();
    // An area too close to zero has no direction and isn't clockwise.
    return polyLine.GetSignedArea() < -kNoArea;
}
} // namespace cadcam::qdRevolvedProfileValidation
