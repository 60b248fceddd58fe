/*
 * Replaces polylines by arcs and lines that stay within a tolerance. For a run of points, all
 * circles through its two ends are described by one number `s`; each vertex and segment allows a
 * set of such numbers, and any number left in the intersection gives an arc. The fitter estimates
 * generously how far a piece may reach, shortens it until a circle, line or arc fits, and goes on
 * from its last point. In contours, existing arcs are copied and the lines between them are fitted
 * run by run.
 */
#include "geometry2d/fitting/qdPolyLineArcFitter.h"

#include "foundation/qdException.h"
#include "geometry2d/fitting/qdIntervalSet.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dVectorAngles.h"
#include "geometry2d/qdGeometryCopy.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <span>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using Arc = qd2dArc<double>;
using Run = std::span<const Point>;

constexpr double kWholeTurn = 2 * std::numbers::pi;

/// The centres of all circles through both ends of a run: `middle + s * direction`. The direction is the chord, turned
/// left, so the squared radius is `chordSquared * (s² + 1/4)`.
struct CenterLine
{
    explicit CenterLine(Run run)
        : middle((run.front() + run.back()) / 2),
          direction{run.front().y - run.back().y, run.back().x - run.front().x},
          chordSquared(Dot(direction, direction))
    {
    }

    Point middle;
    // As long as the chord, so `s` counts in chord lengths. From (0, 0) to (2, 0) it is (0, 2);
    // `s` = 0.5 puts the centre at (1, 1), with squared radius 4 * (0.25 + 0.25) = 2.
    Point direction;
    double chordSquared;
};

/// Where the point lies within the tolerance of the circle.
qdIntervalSet GetVertexBandSet(const CenterLine& centers, const Point& start, const Point& point, double tolerance)
{
    const Point toPoint = point - centers.middle;
    // The distance to the centre may differ from the radius by the tolerance at most. Squared and
    // divided by twice the tolerance, this reads |constant + slope * s| <= radius, and squaring
    // again gives the quadratic below. The tolerance must not be zero.
    const double constant =
        (Dot(toPoint, toPoint) - centers.chordSquared / 4 - tolerance * tolerance) / (2 * tolerance);
    // Half the chord is perpendicular to the direction, so measuring from the start gives the same
    // as from the middle.
    const double slope = Dot(start - point, centers.direction) / tolerance;
    return SolveSquareInequality(
        centers.chordSquared - slope * slope, -2 * constant * slope, centers.chordSquared / 4 - constant * constant);
}

/// Where the circle's centre is so far to one side of the segment's endless line that the line cuts no deeper than the
/// tolerance. The distance is `constant + slope * s`.
qdIntervalSet GetLineClearanceSet(const CenterLine& centers, double constant, double slope)
{
    qdIntervalSet set = SolveSquareInequality(
        slope * slope - centers.chordSquared, 2 * constant * slope, constant * constant - centers.chordSquared / 4);
    // Squaring also lets in centres far away on the other side, where the distance is negative;
    // this removes them.
    set.Intersect(SolveLinearInequality(slope, constant));
    return set;
}

/// Where the foot of the perpendicular from the centre lies beside the segment: its ends decide then.
qdIntervalSet GetFootOutsideSet(const CenterLine& centers, const Point& start, const Point& end)
{
    const Point segment = end - start;
    const double slope = Dot(segment, centers.direction);
    const double toStart = Dot(segment, start - centers.middle);
    const double toEnd = Dot(segment, end - centers.middle);
    // The centre line is perpendicular to the segment, so the foot is the same for every `s`:
    // either all centres qualify or none.
    if (std::abs(slope) <= kRounding)
        return toStart > 0 || toEnd < 0 ? qdIntervalSet::MakeEverything() : qdIntervalSet();
    // With slope 2, `toStart` -1 and `toEnd` 3, the foot is on the segment for `s` from -0.5 to
    // 1.5. A negative slope swaps the two bounds, hence the sorting. The braces make minmax return
    // values; references to the temporary quotients would dangle.
    const auto [low, high] = std::minmax({toStart / slope, toEnd / slope});
    qdIntervalSet set = qdIntervalSet::MakeEverything();
    // Copied out, since the set is overwritten next.
    const auto [lowest, highest] = set.GetIntervals().front();
    set = {lowest, low};
    set.Add({high, highest});
    return set;
}

/// Where no part of the segment lies deeper than the tolerance within the circle.
qdIntervalSet GetSegmentClearanceSet(const CenterLine& centers, const Point& start, const Point& end, double tolerance)
{
    const Point along = Normalized(end - start);
    // The signed distance of the centre from the line is `constant + slope * s`. The centre may be
    // on either side, so the clearance is solved once for each sign and the results united.
    const double constant = Cross(along, centers.middle - start);
    const double slope = Cross(along, centers.direction);
    qdIntervalSet set = GetLineClearanceSet(centers, tolerance + constant, slope);
    set.Unite(GetLineClearanceSet(centers, tolerance - constant, -slope));
    set.Unite(GetFootOutsideSet(centers, start, end));
    return set;
}

/// The centres of the arcs that can replace the run.
qdIntervalSet GetFeasibleCenters(const CenterLine& centers, Run run, double tolerance, double maxRadius)
{
    // Follows from the squared radius: with a chord of 2 and a largest radius of 5, `s` may go up
    // to the root of 25 / 4 - 0.25 = 6. The maximum keeps rounding from putting a negative number
    // under the root.
    const double farthest = std::sqrt(std::max(0., maxRadius * maxRadius / centers.chordSquared - 0.25));
    qdIntervalSet set(-farthest, farthest);
    for (std::size_t i = 0; i < run.size() && !set.IsEmpty(); ++i)
        set.Intersect(GetVertexBandSet(centers, run.front(), run[i], tolerance));
    for (std::size_t i = 1; i < run.size() && !set.IsEmpty(); ++i)
        set.Intersect(GetSegmentClearanceSet(centers, run[i - 1], run[i], tolerance));
    return set;
}

/// How far the run turns about the centre, in radians; empty when it strays beyond its own ends on the way.
std::optional<double> GetTurn(Run run, const Point& center)
{
    constexpr double kSlack = 1e-9;
    double turn = 0;
    double lowest = 0;
    double highest = 0;
    for (std::size_t i = 1; i < run.size(); ++i)
    {
        turn += GetSignedAngle(run[i - 1] - center, run[i] - center);
        lowest = std::min(lowest, turn);
        highest = std::max(highest, turn);
    }
    // Turns of 0.3, 0.3 and -0.1 end at 0.5 but reached 0.6 on the way, so the run goes beyond its
    // end and no arc between its ends can stand for it.
    if (lowest < std::min(0., turn) - kSlack || highest > std::max(0., turn) + kSlack)
        return {};
    return turn;
}

std::optional<Arc> TryFitArc(Run run, double tolerance, double maxRadius)
{
    const CenterLine centers(run);
    // Coinciding ends define no centre line, and a chord longer than the largest diameter fits no
    // permitted circle.
    if (centers.chordSquared == 0 || centers.chordSquared > 4 * maxRadius * maxRadius)
        return {};
    const qdIntervalSet feasible = GetFeasibleCenters(centers, run, tolerance, maxRadius);
    if (feasible.IsEmpty())
        return {};

    // Any centre in the set would do; the middle of the first interval stays equally far from both
    // its limits.
    const auto [lower, upper] = feasible.GetIntervals().front();
    const Point center = centers.middle + centers.direction * ((lower + upper) / 2);
    const std::optional<double> turn = GetTurn(run, center);
    if (!turn || std::abs(*turn) >= kWholeTurn)
        return {};
    return Arc(center, run.front(), run.back(), *turn < 0);
}

bool IsWithinBand(const Arc& circle, const Point& point, double width)
{
    return std::abs(Length(point - circle.GetCenter()) - circle.GetRadius()) <= width;
}

/// The circle, when the run closes after going round it once and none of its segments strays from it.
std::optional<Arc> TryFitFullCircle(Run run, double tolerance, double maxRadius)
{
    if (run.front() != run.back())
        return {};
    // Without the closing point, as TryFitArc refuses runs whose ends coincide. The segment that
    // is left out this way is covered by the check of the whole run below.
    const std::optional<Arc> circle = TryFitArc(run.first(run.size() - 1), tolerance, maxRadius);
    if (!circle)
        return {};
    const Point center = circle->GetCenter();
    const double radius = circle->GetRadius();
    const auto strays = [&](const Point& a, const Point& b)
    {
        const double nearest = std::sqrt(qdMinSquaredDistance::CalculateToSegment(center, a, b).squaredDistance);
        // Checks the first point of each segment and how deep the segment cuts into the circle.
        // The last point needs no check, because it equals the first.
        return !IsWithinBand(*circle, a, tolerance) || radius - nearest > tolerance;
    };
    const std::optional<double> turn = GetTurn(run, center);
    // The turn must be one whole turn either way, so a run that goes round twice is refused.
    // adjacent_find serves to visit each segment and stops at the first that strays.
    if (!turn || std::abs(std::abs(*turn) - kWholeTurn) > 1e-6 || std::ranges::adjacent_find(run, strays) != run.end())
        return {};
    return Arc(center, radius, GetPolarAngleDeg(run.front() - center), std::copysign(360., *turn));
}

bool IsStraight(Run run, double tolerance)
{
    // Distances are taken to the segment rather than its endless line, so a run that overshoots
    // its own end isn't straight.
    const double limit = tolerance + kRounding;
    return std::ranges::all_of(run,
        [&](const Point& point) {
            return qdMinSquaredDistance::CalculateToSegment(point, run.front(), run.back()).squaredDistance <=
                   limit * limit;
        });
}

// Needs at least two points, and the first two must differ. For (0, 0), (1, 0), (2, 0), (2, 1) the
// result is 3; if no point is off the line, it is the number of points.
std::size_t CountPointsOnFirstLine(Run points)
{
    if (points[0] == points[1])
        throw qdcadcamException(Error::NullVector);
    const Point along = Normalized(points[1] - points[0]);
    const auto isOff = [&](const Point& point) { return std::abs(Cross(along, point - points[0])) > kRounding; };
    return std::ranges::find_if(points.subspan(2), isOff) - points.begin();
}

/// How many points one piece may cover at most.
std::size_t FindReach(Run points, double tolerance, double maxRadius)
{
    constexpr std::size_t kProbeCount = 5;
    std::optional<Arc> circle;
    const auto tryReach = [&](std::size_t end)
    {
        const auto arc = TryFitArc(points.first(end + 1), tolerance, maxRadius);
        if (arc)
            circle = arc;
        return arc.has_value();
    };

    std::size_t end = CountPointsOnFirstLine(points);
    // Tries a few lengths past the straight start even if some fail, since a longer run may fit
    // where a shorter one didn't. The last success stays in `circle`.
    for (std::size_t probe = 0; probe < kProbeCount && end < points.size(); ++probe, ++end)
        tryReach(end);
    // A point near the known circle is accepted without a new fit, which saves going through the
    // whole run each time. The result is therefore only an upper bound that the caller has to
    // verify.
    while (circle && end < points.size() && (IsWithinBand(*circle, points[end], 2 * tolerance) || tryReach(end)))
        ++end;
    return end;
}
} // namespace

Contour qdPolyLineArcFitter::Fit2dPolyline(const qd2dPolyLine<double>& polyLine, double tolerance) const
{
    constexpr std::size_t kFewPoints = 4;
    // Also takes in the empty polylines that the overload for contours may pass.
    if (tolerance == 0 || polyLine.GetPoints().size() <= kFewPoints)
        return CreateContourFromPoints(polyLine);

    Contour fitted;
    const auto appendPiece = [&](Run run)
    {
        // Closed runs come first, as TryFitArc can't handle them. Straightness is tested before a
        // partial arc, so that straight runs don't turn into very flat arcs.
        std::optional<Arc> arc = TryFitFullCircle(run, tolerance, m_maxRadius);
        const bool isStraight = !arc && IsStraight(run, tolerance);
        if (isStraight && m_joinLines)
            fitted.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(run.front(), run.back()));
        else if (isStraight)
            fitted.AddGeometries(CreateContourFromPoints(qd2dPolyLine<double>({run.begin(), run.end()})));
        else if (arc || (arc = TryFitArc(run, tolerance, m_maxRadius)))
            fitted.AddGeometry(misc::MakeAutoPointer<Arc>(*arc));
        return isStraight || arc;
    };
    for (Run points = polyLine.GetPoints(); points.size() > 1;)
    {
        std::size_t last = FindReach(points, tolerance, m_maxRadius) - 1;
        // Ends at two points at the latest, because they are always straight. FindReach covers at
        // least two, so `last` starts at 1 or more.
        while (!appendPiece(points.first(last + 1)))
            --last;
        // The last point of a piece is the first of the next, which keeps the contour connected:
        // of 10 points with `last` 6, four remain.
        points = points.subspan(last);
    }
    return fitted;
}

Contour qdPolyLineArcFitter::Fit2dPolyline(const Contour& contour, double tolerance) const
{
    if (tolerance == 0)
        return contour;

    Contour fitted;
    qd2dPolyLine<double> lines;
    for (const auto& element : contour.GetElements())
        if (IsArc(*element))
        {
            // The lines gathered so far have to go in before the arc to keep the order of the
            // contour.
            fitted.AddGeometries(Fit2dPolyline(lines, tolerance));
            lines = {};
            fitted.AddGeometry(qdGeometryCopy::Copy(*element));
        }
        else if (IsLine(*element))
            lines.AddLinePoints(*element);
        else
            misc::ThrowException("cadcam::qdPolyLineArcFitter::Fit2dPolyline: Can't process anything other than arc or "
                                 "line");
    // Adds the lines after the last arc, or all of them if there was none.
    fitted.AddGeometries(Fit2dPolyline(lines, tolerance));
    return fitted;
}
} // namespace cadcam
