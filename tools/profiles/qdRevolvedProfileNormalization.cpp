/*
 * Turns a revolved profile into the outline of what it encloses with the tool axis. GetLoops first
 * cuts the input into closed loops, and Outline then unites them, clips them at the axis, drops
 * holes, opens the outlines along the axis and chains them from the bottom up. Normalize and
 * AddProfile both take this path, while IsNormalized compares a profile with its normalized copy.
 * The loops have to be closed before Outline sees them, because its test for crossings compares
 * signed areas. Outline writes its result only after that test has passed for every loop.
 */
#include "tools/profiles/qdRevolvedProfileNormalization.h"

#include "foundation/qdstring.h"
#include "geometry2d/booleans/BooleanOperation.h"
#include "geometry2d/qd2dContourBoxes.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "tools/profiles/JoinPieces.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace cadcam::qdRevolvedProfileNormalization
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using Contours = std::vector<Contour>;

void Warn(const std::wstring& text)
{
    misc::WriteDebugLine(nullptr, L"cadcam::qdRevolvedProfileNormalization::" + text + L" !!");
}

/// Lets the path start and end at that distance from the axis: level lines lead there, unless it is within the
/// tolerance already.
Contour LeadTo(double x, const Contour& path, double tolerance)
{
    // The target keeps the height of the end. With x = 0, a path from (3, 0) to (5, 10) gets the
    // points (0, 0) and (0, 10) round it, and closing the gaps draws the two level lines.
    const auto getTarget = [x](const Point& end) { return misc::MakeAutoPointer<qd2dPoint<double>>(Point{x, end.y}); };
    Contour led;
    led.AddGeometry(getTarget(path.GetStartPoint()));
    led.AddGeometries(path);
    led.AddGeometry(getTarget(path.GetEndPoint()));
    return qd2dContourGapCloser::CloseGaps(led, tolerance, true);
}

/// Along the axis or left of everything, or straight when the path ends where it started in height. Empty when nothing
/// is longer than the tolerance.
Contour Close(const Contour& path, double tolerance)
{
    // Ends at one height, such as (2, 5) and (4, 5), need just a level line between them.
    // Otherwise the closing line is upright, and for a path that reaches x = -3 it stands at -3
    // instead of 0, so that it doesn't cut through the path.
    const bool isLevel = std::abs(path.GetEndPoint().y - path.GetStartPoint().y) <= tolerance;
    Contour closed = isLevel ? qd2dContourGapCloser::CloseGaps(path, tolerance, true)
                             : LeadTo(std::min(0., path.GetBoundingBox().GetMinX()), path, tolerance);
    // The comparison is exact: ends that are apart by less than the tolerance get a line too,
    // since the area of a loop needs a full round.
    if (!closed.IsEmpty() && closed.GetEndPoint() != closed.GetStartPoint())
        closed.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(closed.GetEndPoint(), closed.GetStartPoint()));
    return closed;
}

/// What rounding, and pieces that stick out beyond their joint, may change of the loop's area.
double GetAreaTolerance(const Contour& loop, double tolerance)
{
    // Moving an outline sideways by the tolerance changes its area by about length times
    // tolerance, so the allowance grows with the length. A loop 100 long with a tolerance of 1e-5
    // may be off by 0.004.
    return 4 * tolerance * loop.GetLength();
}

/// The area that the loop goes round isn't that of its outlines then, which run clockwise.
bool CrossesItself(const Contour& loop, const Contours& outlines, double tolerance)
{
    // Subtracting makes clockwise outlines count as positive and their holes as negative. In a
    // figure of eight with equal halves the loop's own signed area cancels to 0 while its outlines
    // still enclose something, and that difference gives it away.
    const double area = std::accumulate(outlines.begin(), outlines.end(), 0.,
        [](double sum, const Contour& outline) { return sum - GetSignedArea(outline); });
    return std::abs(std::abs(GetSignedArea(loop)) - area) > GetAreaTolerance(loop, tolerance);
}

/// What the profile goes round: each part that comes back to its start or to the axis, and all others, joined by lines.
Contours GetLoops(const Contour& profile, double tolerance)
{
    if (profile.IsEmpty())
        return {};
    Contours loops;
    Contour open;
    // A path no longer than the tolerance, such as a lone point, goes to the open ones even if it
    // comes back, so that it can still be a corner of the joined chain. Open paths are strung
    // together in the order in which JoinPieces returns them.
    for (const Contour& path : JoinPieces(profile, tolerance))
        if (ComesBack(path, tolerance) && path.GetLength() > tolerance)
            loops.push_back(Close(path, tolerance));
        else
            open.AddGeometries(path);
    if (!open.IsEmpty())
        loops.push_back(Close(open, tolerance));
    std::erase_if(loops, [](const Contour& loop) { return loop.IsEmpty(); });
    return loops;
}

/// Without what lies left of the axis.
Contours ClipAtAxis(const Contours& outlines, double tolerance)
{
    auto box = GetContoursBoundingBox(outlines);
    if (!(box.GetMinX() < -tolerance))
        return outlines;
    // The cutting rectangle has to stand clear of the outlines on its left, top and bottom, so
    // that only its edge at x = 0 cuts them.
    box.Inflate(1, 1);
    const qd2dPolyLine<double> left({{0, box.GetMinY()}, {0, box.GetMaxY()}, {box.GetMinX(), box.GetMaxY()},
        {box.GetMinX(), box.GetMinY()}, {0, box.GetMinY()}});
    return BooleanOperation(outlines, {CreateContourFromPoints(left)}, BooleanOperationType::Difference, tolerance);
}

/// An outline that runs along the axis opens there, unless it comes there again from a hollow.
void Open(Contour& outline, double tolerance)
{
    constexpr double kStraight = 1e-9;
    auto& elements = outline.GetElements();
    const auto isOnAxis = [tolerance](const Contour::Element& element)
    { return IsLine(*element) && element->GetBoundingBox().GetMaxX() <= tolerance; };
    // An outline may start in the middle of its run along the axis. Moving the leading axis lines
    // to the end makes that run one piece: axis, out, up, in, axis becomes out, up, in, axis,
    // axis.
    elements.splice(elements.end(), elements, elements.begin(), std::ranges::find_if_not(elements, isOnAxis));
    const auto hollow = std::ranges::find_if(elements, isOnAxis);
    // If anything else follows the first axis line, the outline meets the axis in several runs and
    // stays closed. One without an axis line stays closed as well.
    if (hollow != elements.end() && std::all_of(hollow, elements.end(), isOnAxis))
    {
        elements.erase(hollow, elements.end());
        outline = LeadTo(0, outline, tolerance);
    }
    qdParallelSegmentsEliminator::Eliminate(outline, kStraight);
}

// Replaces the profile by the outline of all loops. On a crossing it returns before touching the
// profile, and callers rely on that to keep the shape as drawn.
bool Outline(const Contours& loops, Contour& profile, double tolerance)
{
    using enum BooleanOperationType;
    Contours outlines;
    for (const Contour& loop : loops)
    {
        // Each loop is resolved alone, before it is united with the others, because overlapping
        // neighbours would spoil the comparison of areas.
        Contours area = BooleanOperation({loop}, Contours(), Union, tolerance);
        if (CrossesItself(loop, area, tolerance))
        {
            Warn(L"Normalize:\tWarning: input profile is self intersecting");
            Warn(L"Normalize:\tWarning: returning self intersecting profile");
            return false;
        }
        // Slivers go, but only beside a larger part. With a tolerance of 1e-5 and a loop 40 long
        // the limit is 0.0016; a loop whose parts are all below that is thin as a whole and keeps
        // them.
        const auto isExcess = [least = GetAreaTolerance(loop, tolerance)](const Contour& outline)
        { return std::abs(GetSignedArea(outline)) <= least; };
        if (!std::ranges::all_of(area, isExcess)) // thin parts are as small
            std::erase_if(area, isExcess);
        outlines = outlines.empty() ? area : BooleanOperation(outlines, area, Union, tolerance);
    }
    // Clipping comes before the holes are dropped: a hole that crosses the axis is by then a notch
    // in the outer outline and survives, while one that is still enclosed gets filled.
    outlines = ClipAtAxis(outlines, tolerance);
    std::erase_if(outlines, IsCounterClockwise); // holes
    for (Contour& outline : outlines)
        outline.Reverse();
    // A level line from (0, 5) to (8, 5) encloses nothing, so the union loses it, and the loops
    // themselves take over.
    if (outlines.empty())
        outlines = loops; // flat parts still have a width
    // This also removes loops that lie wholly left of the axis, which the fallback above has
    // brought back. The result may then be empty.
    std::erase_if(outlines, [tolerance](const Contour& outline)
        { return outline.GetBoundingBox().GetMaxX() <= tolerance; }); // what lies on the axis has none
    std::ranges::sort(outlines, {},
        [](const Contour& outline)
        { return std::pair(outline.GetBoundingBox().GetMinY(), outline.GetBoundingBox().GetMinX()); });
    for (Contour& outline : outlines)
        Open(outline, tolerance);
    // After sorting by lower edge, comparing neighbours is enough. Heights 0 to 10 and 10 to 12
    // are stacked, 0 to 10 and 8 to 12 are side by side.
    const auto areSideBySide = [tolerance](const Contour& lower, const Contour& upper)
    { return upper.GetBoundingBox().GetMinY() < lower.GetBoundingBox().GetMaxY() - tolerance; };
    const bool isJoined = std::ranges::adjacent_find(outlines, areSideBySide) == outlines.end();
    if (!isJoined)
        Warn(
            L"AddProfile:\tWarning: unconnected profile with " + std::to_wstring(outlines.size()) + L" disjoint parts");
    else if (outlines.size() > 1)
        for (Contour& outline : outlines)
            outline = LeadTo(0, outline, tolerance);
    profile = {};
    for (const Contour& outline : outlines)
        profile.AddGeometries(outline);
    // Stacked parts have been led to the axis, so the closing line between heights 4 and 6 runs
    // from (0, 4) to (0, 6). Parts side by side get no such line.
    if (isJoined)
        profile = qd2dContourGapCloser::CloseGaps(profile, tolerance, true);
    return isJoined;
}
} // namespace

Contour ToNormedProfile(const Contour& profile, double tolerance)
{
    Contour normed = profile;
    if (!Normalize(normed, tolerance))
        Warn(L"ToNormedProfile:\tWarning: the profile could not be normalized");
    return normed;
}

bool Normalize(Contour& profile, double tolerance)
{
    if (profile.IsEmpty())
        return true;
    const auto box = profile.GetBoundingBox();
    // This only warns. A flat profile still goes on and comes out as its flat loops.
    if (box.GetHeight() <= tolerance || box.GetMaxX() <= tolerance)
        Warn(L"NormalizeProfile:\tWarning: degenerated input profile with size below tolerance");
    return Outline(GetLoops(profile, tolerance), profile, tolerance);
}

bool AddProfile(Contour& composite, const Contour& profile, double tolerance)
{
    Contours loops = GetLoops(composite, tolerance);
    std::ranges::move(GetLoops(profile, tolerance), std::back_inserter(loops));
    // Outline overwrites this when it succeeds. If a loop crosses itself, the composite keeps both
    // profiles as drawn, one after the other.
    composite.AddGeometries(Contour(profile));
    return Outline(loops, composite, tolerance);
}

bool IsNormalized(const Contour& profile, double tolerance)
{
    Contour normed = profile;
    // Elements are compared in order, so the same shape drawn backwards or from another start
    // isn't normalized.
    const auto isSame = [tolerance](const Contour::Element& a, const Contour::Element& b)
    {
        return IsArc(*a) == IsArc(*b) && Length(a->GetStartPoint() - b->GetStartPoint()) <= tolerance &&
               Length(a->GetEndPoint() - b->GetEndPoint()) <= tolerance;
    };
    return Normalize(normed, tolerance) && std::ranges::equal(normed.GetElements(), profile.GetElements(), isSame);
}

bool IsSelfIntersecting(const Contour& profile)
{
    // Each loop is tested by itself, so two loops that overlap each other don't count as a
    // crossing.
    const auto crossesItself = [](const Contour& loop)
    {
        const Contours outlines = BooleanOperation({loop}, Contours(), BooleanOperationType::Union, kProfileTolerance);
        return CrossesItself(loop, outlines, kProfileTolerance);
    };
    return std::ranges::any_of(GetLoops(profile, kProfileTolerance), crossesItself);
}
} // namespace cadcam::qdRevolvedProfileNormalization
