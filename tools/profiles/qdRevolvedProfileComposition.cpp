/*
 * Joins two profiles of revolved parts into one path. Profiles at different heights are linked by
 * a line or, where they touch, at a shared point. A part that lies inside a ring with space
 * between them is only put before it, and whatever else shares a height goes through a boolean
 * union of closed copies. The outlines of that union are then joined by height in the same way.
 * After a result of false the pieces follow each other unconnected; a later union recognizes such
 * a composite by its gaps and gives up early.
 */
#include "tools/profiles/qdRevolvedProfileComposition.h"

#include "foundation/qdstring.h"
#include "geometry2d/booleans/BooleanOperation.h"
#include "geometry2d/fitting/qdPolyLineArcFitter.h"
#include "geometry2d/intersect/qd2dBoxRelations.h"
#include "geometry2d/intersect/qd2dIntersections.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "tools/profiles/RestartClosedContourAt.h"
#include "tools/profiles/qdProfileElements.h"
#include "tools/profiles/qdRevolvedProfileCleaning.h"
#include "tools/profiles/qdRevolvedProfileSegments.h"
#include "tools/profiles/qdRevolvedProfileValidation.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace cadcam::qdRevolvedProfileComposition
{
namespace
{
using namespace qdRevolvedProfileNormalization;
using namespace qdRevolvedProfileValidation;
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using PolyLine = qd2dPolyLine<double>;

// Serves as a length where x values are compared and as an area in `IsWithoutArea`.
constexpr double kEpsilon = 1e-12;

void Warn(const wchar_t* operation, const std::wstring& text)
{
    misc::WriteDebugLine(
        nullptr, std::wstring(L"cadcam::qdRevolvedProfileComposition::") + operation + L":\tWarning: " + text + L" !!");
}

// Adds no line between the two, so a caller that wants a connected path has to bridge the gap
// first.
Contour Concatenate(const Contour& first, const Contour& second)
{
    Contour both = first;
    both.AddGeometries(Contour(second));
    return both;
}

void AddBridge(Contour& profile, const Point& end)
{
    if (!IsSamePoint(profile.GetEndPoint(), end))
        profile.AddGeometry(MakeProfileLine(profile.GetEndPoint(), end));
}

/// A closed copy: an open profile is led to the left of everything and closed there.
Contour CloseProfile(const Contour& profile, double tolerance)
{
    Contour closed = profile;
    const Point start = profile.GetStartPoint();
    const Point end = profile.GetEndPoint();
    if (std::abs(end.y - start.y) > tolerance)
    {
        // The vertical line runs at least 1 to the left of both the axis and the profile, so it
        // can't touch either. A profile from (0, 0) to (0, 10) without negative x is led over (-1,
        // 10) and (-1, 0) back to (0, 0). `UniteProfiles` cuts off what this adds beyond the axis.
        const double left = std::min(0., profile.GetBoundingBox().GetMinX()) - 1;
        AddBridge(closed, {left, end.y});
        AddBridge(closed, {left, start.y});
    }
    if (start != end)
        closed.AddGeometry(MakeProfileLine(closed.GetEndPoint(), start));
    return closed;
}

/// One profile above the other: a line leads from the first to the second. A ring that meets a profile at the axis is
/// led there, too.
Contour StackProfiles(Contour lower, Contour upper, double tolerance)
{
    constexpr double kRotationTolerance = 1e-5;
    const auto reachesAxis = [tolerance](const Contour& profile)
    { return profile.GetBoundingBox().GetMinX() <= tolerance; };
    if (lower.IsClosed())
    {
        // A closed contour ends where it starts, so starting at the top makes the bridge leave
        // from there. If a ring ends at (5, 10) and the upper profile starts at (0, 12), the path
        // goes on over (0, 10).
        RotateToUpperLeftStart(lower, kRotationTolerance);
        if (reachesAxis(upper) && !reachesAxis(lower))
            AddBridge(lower, {0, lower.GetEndPoint().y});
    }
    if (upper.IsClosed())
    {
        RotateToLowerLeftStart(upper, kRotationTolerance);
        const Point start = upper.GetStartPoint();
        if (reachesAxis(lower) && !reachesAxis(upper))
            upper.GetElements().push_front(MakeProfileLine({0, start.y}, start));
    }
    AddBridge(lower, upper.GetStartPoint());
    return Concatenate(lower, upper);
}

/// The outermost point that both have.
std::optional<Point> FindCommonPoint(const Contour& first, const Contour& second)
{
    std::vector<qd2dIntersectionResult<double>> results;
    AppendContoursIntersections(first, second, results);
    std::optional<Point> common;
    for (const auto& result : results)
        if (!common || result.m_point.x > common->x + kEpsilon)
            common = result.m_point;
    return common;
}

/// The upper profile stands on the lower one: the path goes over from one to the other where they meet.
Contour StackTouchingProfiles(Contour lower, Contour upper, double tolerance)
{
    const auto common = FindCommonPoint(lower, upper);
    // The heights may touch although the contours share no point, for instance when one lies
    // further out; then a line has to connect them.
    if (!common)
        return StackProfiles(lower, upper, tolerance);

    const bool isLowerClosed = RestartClosedContourAt(lower, *common);
    const bool isUpperClosed = RestartClosedContourAt(upper, *common);
    AddBridge(lower, upper.GetStartPoint());
    Contour stacked = Concatenate(lower, upper);
    // Both loops now start and end at the common point, so the path runs through one after the
    // other and has to end where it began.
    if (isLowerClosed && isUpperClosed)
        AddBridge(stacked, stacked.GetStartPoint());
    RotateToLowerLeftStart(stacked, tolerance);
    CleanProfile(stacked, tolerance);
    return stacked;
}

/// Joins profiles that share no height, or only where they touch. Empty when they lie side by side.
std::optional<Contour> JoinAtDifferentHeights(const Contour& composite, const Contour& profile, double tolerance)
{
    const auto box = composite.GetBoundingBox();
    const auto added = profile.GetBoundingBox();
    // Real gaps are tested before contact. With a composite from 0 to 10 and a tolerance of 0.01,
    // a profile that begins at 10.5 is stacked with a line, one at 10.005 counts as touching, and
    // one from 5 to 20 gives an empty result, which leaves the decision to the caller.
    if (added.GetMinY() > box.GetMaxY() + tolerance)
        return StackProfiles(composite, profile, tolerance);
    if (box.GetMinY() > added.GetMaxY() + tolerance)
        return StackProfiles(profile, composite, tolerance);
    if (std::abs(added.GetMinY() - box.GetMaxY()) <= tolerance)
        return StackTouchingProfiles(composite, profile, tolerance);
    if (std::abs(box.GetMinY() - added.GetMaxY()) <= tolerance)
        return StackTouchingProfiles(profile, composite, tolerance);
    return {};
}

/// Closed polygons within 0.01.
PolyLine ToClosedPolyline(const Contour& profile)
{
    // The polygon only serves the tests for overlap, area and inclusion; the union itself works on
    // the contours with their arcs.
    PolyLine polyLine = qd2dGeometryPolygonizer<double>::Polygonize(profile, 0.01f);
    if (polyLine.GetPoints().size() > 1)
        polyLine.Close();
    return polyLine;
}

bool IsWithoutArea(const PolyLine& polyLine)
{
    return polyLine.GetPoints().empty() || std::abs(polyLine.GetSignedArea()) <= kEpsilon;
}

/// Arcs in the place of many short lines.
Contour FitArcsToProfile(const Contour& profile, double tolerance)
{
    // Half the diagonal bounds the radius: 25 for a box of 30 by 40. This keeps nearly straight
    // runs from becoming huge arcs, while a full circle still fits.
    const double maxRadius = profile.GetBoundingBox().GetDiagonalLength() / 2;
    return qd2dContourGapCloser::CloseGaps(
        qdPolyLineArcFitter(maxRadius, true).Fit2dPolyline(profile, tolerance), tolerance, true);
}

/// The outlines of what two closed profiles cover right of the axis, without holes.
std::vector<Contour> UniteProfiles(const Contour& first, const Contour& second, double tolerance)
{
    auto box = first.GetBoundingBox();
    box.Extend(second.GetBoundingBox());
    box.Inflate(1, 1);
    const PolyLine left({{0, box.GetMinY()}, {0, box.GetMaxY()}, {box.GetMinX(), box.GetMaxY()},
        {box.GetMinX(), box.GetMinY()}, {0, box.GetMinY()}});

    std::vector<Contour> outlines =
        BooleanOperation(std::vector{first}, std::vector{second}, BooleanOperationType::Union, tolerance);
    // The box was inflated by 1, so a value below -1 means that something reached beyond the axis.
    // Only then is the rectangle left of it subtracted.
    if (box.GetMinX() < -1)
        outlines =
            BooleanOperation(outlines, {CreateContourFromPoints(left)}, BooleanOperationType::Difference, tolerance);
    // Holes run counterclockwise at this point. They have to go before the outlines are reversed
    // below, since afterwards the outer ones run that way.
    std::erase_if(outlines, IsContourCounterClockwise);
    const bool hadArcs = ContainsArc(first) || ContainsArc(second);
    for (Contour& outline : outlines)
    {
        // Arcs are fitted only if the union lost those of its input; a profile drawn with lines
        // alone keeps its corners.
        if (hadArcs && !ContainsArc(outline))
            outline = FitArcsToProfile(outline, tolerance);
        outline.Reverse();
        StartAtAxis(outline, tolerance);
    }
    std::erase_if(outlines, [](const Contour& outline) { return outline.IsEmpty(); });
    return outlines;
}

/// Outlines of one union touch in single points at most. Uniting them again would give the same ones.
bool JoinOutlines(const std::vector<Contour>& outlines, Contour& combined, double tolerance)
{
    bool areJoined = true;
    for (const Contour& outline : outlines)
    {
        auto joined = combined.IsEmpty() ? outline : JoinAtDifferentHeights(combined, outline, tolerance);
        areJoined &= joined.has_value();
        // An outline that doesn't fit is still appended, so nothing gets lost, and the remaining
        // ones are tried as well.
        combined = joined ? std::move(*joined) : Concatenate(combined, outline);
    }
    return areJoined;
}
} // namespace

bool AddToCompositeProfile(Contour& composite, const Contour& profile, double tolerance)
{
    if (profile.IsEmpty())
        return true;
    if (composite.IsEmpty())
    {
        composite = Contour(profile);
        return true;
    }
    if (auto joined = JoinAtDifferentHeights(composite, profile, tolerance))
    {
        composite = std::move(*joined);
        return true;
    }

    // Only a closed outer profile counts, such as a ring from x = 8 to 10 around a shaft that ends
    // at x = 5.
    const auto isBeside = [tolerance](const Contour& outer, const Contour& inner)
    {
        return IsClosedWithin(outer, tolerance) &&
               inner.GetBoundingBox().GetMaxX() + kEpsilon < outer.GetBoundingBox().GetMinX();
    };
    const bool isInner = isBeside(composite, profile);
    // The composite is input and output at once, so a copy is handed in that stays intact while
    // the result is written.
    if (!isInner && !isBeside(profile, composite))
        return CombineOverlappingProfiles(Contour(composite), profile, composite, tolerance);
    composite = isInner ? Concatenate(profile, composite) : Concatenate(composite, profile);
    Warn(L"AddToCompositeProfile", L"horizontal non-overlapping profiles could not be connected");
    return false;
}

bool CombineOverlappingProfiles(const Contour& first, const Contour& second, Contour& combined, double tolerance)
{
    // Keeps both profiles in the result even though they don't connect.
    const auto giveUp = [&combined](const Contour& inner, const Contour& outer, const std::wstring& reason)
    {
        combined = Concatenate(inner, outer);
        Warn(L"CombineOverlappingProfiles", L"unconnected profile with " + reason);
        return false;
    };
    if (first.IsEmpty() || second.IsEmpty())
    {
        combined = Contour(first.IsEmpty() ? second : first);
        return true;
    }
    if (!first.IsValid(tolerance)) // pieces that didn't fit before
        return giveUp(first, second, L"disjoint parts");

    // The originals are still needed: they, and not the copies with their auxiliary lines, make up
    // the result when no union takes place.
    const Contour closedFirst = CloseProfile(first, tolerance);
    const Contour closedSecond = CloseProfile(second, tolerance);
    const PolyLine firstPolygon = ToClosedPolyline(closedFirst);
    const PolyLine secondPolygon = ToClosedPolyline(closedSecond);
    if (!ArePolyLinesOverlapping(firstPolygon, secondPolygon))
        return giveUp(first, second, L"disjoint parts");

    // A profile that encloses nothing, such as a single line, adds nothing to a union. If part of
    // it lies inside the other, the other alone is the result; if both are flat, the second takes
    // the role of the solid.
    const bool isFirstFlat = IsWithoutArea(firstPolygon);
    if (isFirstFlat || IsWithoutArea(secondPolygon))
    {
        const Contour& solid = isFirstFlat ? second : first;
        if (!(isFirstFlat ? IsSomePartOfPolylineInside(firstPolygon, secondPolygon)
                          : IsSomePartOfPolylineInside(secondPolygon, firstPolygon)))
            return giveUp(solid, isFirstFlat ? first : second, L"degenerated part");
        combined = Contour(solid);
        return true;
    }

    const std::vector<Contour> outlines = UniteProfiles(closedFirst, closedSecond, tolerance);
    // `JoinOutlines` adds to what it is given, so the former content has to go, but not before the
    // union has read its input.
    combined = {};
    if (JoinOutlines(outlines, combined, tolerance))
        return true;
    Warn(L"CombineOverlappingProfiles",
        L"unconnected profile with " + std::to_wstring(outlines.size()) + L" disjoint parts");
    return false;
}
} // namespace cadcam::qdRevolvedProfileComposition
