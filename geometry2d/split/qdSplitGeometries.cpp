/*
 * Cuts lines and arcs into pieces whose ends come from one common set of points. SplitLists
 * directs the work: GetMonotonePieces prepares each list, FindSplitPoints gathers the ends and
 * crossings of all lists, and a qdUniquePointsSet merges those that nearly coincide. FindPlaces
 * then orders the points that lie on a piece, and FitToEnds adjusts each part cut out between two
 * of them. The set has to be complete before the first cut, since a point from one list may cut a
 * piece of another.
 */
#include "geometry2d/split/qdSplitGeometries.h"

#include "geometry2d/intersect/qd2dIntersections.h"
#include "geometry2d/intersect/qdBoundingBoxesTree.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/split/GetSubGeometry.h"
#include "geometry2d/split/qd2dQuadrantSplit.h"
#include "geometry2d/split/qdUniquePointsSet.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>

namespace cadcam::qdSplitGeometries
{
namespace
{
using Point = qdTPoint2d<double>;
using Element = qd2dContour<double>::Element;
using Elements = std::vector<Element>;
using Line = qd2dLine<double>;
using Arc = qd2dArc<double>;

/// Without what has no length, and with arcs that don't turn back.
Elements GetMonotonePieces(const Elements& geometries, double tolerance)
{
    qd2dContour<double> contour;
    // A short geometry with two different ends is kept, as dropping it could leave a gap in a
    // chain. It vanishes in SplitLists if both ends become the same point.
    for (const Element& geometry : geometries)
        if (geometry->GetLength() > tolerance || geometry->GetStartPoint() != geometry->GetEndPoint())
            contour.AddGeometry(geometry);
    const qd2dContour<double> pieces = SplitContour(contour, tolerance);
    return {pieces.GetElements().begin(), pieces.GetElements().end()};
}

std::vector<Point> FindSplitPoints(const Elements& pieces, double tolerance)
{
    // The ends of piece i stand at 2 * i and 2 * i + 1, which isEnd relies on. Crossings are added
    // behind all ends, so these indices hold while the list grows.
    std::vector<Point> points;
    for (const Element& piece : pieces)
    {
        points.push_back(piece->GetStartPoint());
        points.push_back(piece->GetEndPoint());
    }
    VisitOverlappingPairs(GetBoundingBoxes(pieces), tolerance,
        [&](std::size_t i, std::size_t j)
        {
            // Crossings at an end are off by rounding, and the end is there already.
            const auto isEnd = [&](const Point& point)
            {
                return std::ranges::any_of(std::array{2 * i, 2 * i + 1, 2 * j, 2 * j + 1},
                    [&](std::size_t end) { return Length(points[end] - point) <= tolerance; });
            };
            for (const auto& crossing : IntersectGeometries(*pieces[i], *pieces[j]))
                if (!isEnd(crossing.m_point))
                    points.push_back(crossing.m_point);
        });
    return points;
}

/// Where a piece has to be cut, from its start to its end.
std::vector<qd2dPlace> FindPlaces(
    const qd2dGeometry<double>& piece, const qdUniquePointsSet<double>& points, double tolerance)
{
    const Point start = points.Find(piece.GetStartPoint());
    const Point end = points.Find(piece.GetEndPoint());
    const double rounding = qdScaleCalculator<double>::GetScale(piece) * std::numeric_limits<double>::epsilon();
    const double reach = rounding + std::numbers::sqrt2 * tolerance; // both coordinates may have moved
    auto box = piece.GetBoundingBox();
    box.Inflate(reach, reach);

    std::vector<qd2dPlace> places{{0, start}};
    // Any point of the set near the piece cuts it, not just its own crossings. That is how
    // overlaps are split: a line from (0, 0) to (10, 0) gets cuts at 0.4 and 0.6 from the ends of
    // another that runs from (4, 0) to (6, 0).
    for (const Point& point : points.GetPointsInBox(box))
    {
        const auto foot = qdMinSquaredDistance::CalculateFoot(point, piece);
        if (point != start && point != end && std::sqrt(foot.squaredDistance) <= reach)
            places.push_back({foot.parameter, point});
    }
    // Being stable, the sort leaves the start ahead of other points whose foot is at 0 too. The
    // end is added afterwards, so that it comes last even if another foot is at 1.
    std::ranges::stable_sort(places, {}, &qd2dPlace::parameter);
    places.push_back({1, end});
    return places;
}

/// The centre of an arc like the given one that has its ends exactly and stays in their box.
Point FitCenter(const Arc& arc)
{
    const Point start = arc.GetStartPoint();
    const Point end = arc.GetEndPoint();
    const Point chord = end - start;
    const Point middle = (start + end) / 2;
    Point center = arc.GetCenter();
    // Drops the centre onto the perpendicular bisector of the chord, so that both ends are equally
    // far from it. For ends (0, 0) and (2, 0) and centre (1.1, 1), aside is 0.05 and the centre
    // becomes (1, 1). The ends must differ, as the squared chord is the divisor.
    if (const double aside = Dot(center - middle, chord) / Dot(chord, chord); std::abs(aside) > kRounding)
        center -= chord * aside;

    const auto isBetween = [](double value, double a, double b) { return (value - a) * (value - b) < 0; };
    const auto getNearer = [](double value, double a, double b)
    { return std::abs(value - a) < std::abs(value - b) ? a : b; };
    // A centre between the ends in x would let the arc reach its top or bottom between them and
    // leave their box. It moves to the nearer end's x, and y follows along the bisector: with ends
    // (1, 0) and (0, 1), a centre at (0.1, 0.1) goes to (0, 0).
    if (isBetween(center.x, start.x, end.x))
    {
        center.x = getNearer(center.x, start.x, end.x);
        center.y = middle.y - (center.x - middle.x) * chord.x / chord.y;
    }
    else if (isBetween(center.y, start.y, end.y))
    {
        center.y = getNearer(center.y, start.y, end.y);
        center.x = middle.x - (center.y - middle.y) * chord.y / chord.x;
    }
    return center;
}

/// A part whose ends have moved: an arc as long as it bulges by more than the tolerance.
Element FitToEnds(const Element& part, double tolerance)
{
    const auto arc = misc::DynamicCast<Arc>(part);
    if (!arc)
        return part;
    const Point start = arc->GetStartPoint();
    const Point end = arc->GetEndPoint();
    // Compares the height of the arc over its chord with twice the tolerance: at 0.01, an arc that
    // rises by 0.015 becomes a line.
    if (Length(arc->GetMiddlePoint() - (start + end) / 2) <= 2 * tolerance)
        return misc::MakeAutoPointer<Line>(start, end);
    return misc::MakeAutoPointer<Arc>(FitCenter(*arc), start, end, arc->IsClockwise());
}
/// Each list by itself, but all where any of them meet.
std::vector<Elements> SplitLists(std::vector<Elements> lists, double tolerance, std::vector<Point>& splitPoints)
{
    Elements all;
    for (Elements& pieces : lists)
    {
        pieces = GetMonotonePieces(pieces, tolerance);
        all.insert(all.end(), pieces.begin(), pieces.end());
    }
    // Holds the ends of all pieces, which FindPlaces needs, because Find throws for a point that
    // isn't near one of them.
    const qdUniquePointsSet<double> points(FindSplitPoints(all, tolerance), tolerance);
    splitPoints = points.GetAllPoints();
    for (Elements& pieces : lists)
    {
        Elements parts;
        for (const Element& piece : pieces)
        {
            // Neighbouring places with the same point give no part, so a piece whose ends have
            // merged disappears unless another point lies between them.
            const std::vector<qd2dPlace> places = FindPlaces(*piece, points, tolerance);
            for (std::size_t i = 1; i < places.size(); ++i)
                if (places[i - 1].point != places[i].point)
                    parts.push_back(FitToEnds(GetSubGeometry(*piece, places[i - 1], places[i]), tolerance));
        }
        pieces = std::move(parts);
    }
    return lists;
}
} // namespace

Elements Split(const Elements& geometries, double tolerance)
{
    std::vector<Point> splitPoints;
    return Split(geometries, tolerance, splitPoints);
}

Elements Split(const Elements& geometries, double tolerance, std::vector<Point>& splitPoints)
{
    return SplitLists({geometries}, tolerance, splitPoints).front();
}

std::pair<Elements, Elements> SplitBoth(const Elements& first, const Elements& second, double tolerance)
{
    std::vector<Point> splitPoints;
    // One call for both lists makes them share a point set, so each is cut by the other as well as
    // by itself. The results keep the order of the arguments.
    std::vector<Elements> pieces = SplitLists({first, second}, tolerance, splitPoints);
    return {std::move(pieces.front()), std::move(pieces.back())};
}
} // namespace cadcam::qdSplitGeometries
