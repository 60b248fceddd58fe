/*
 * Offsets regions and single paths with one shared procedure. The region functions first orient
 * their contours and turn the sign of the distance; the side functions take the contours as they
 * run and let curves on the other side cut too. The Offset constructor prepares the source
 * elements and the tolerances, on which cutting, selection and chaining then rely. Candidates
 * remember the points they come from, so that the selection can judge the elements they belong to
 * more leniently than others.
 */
#include "geometry2d/offset/qd2dContourOffsetter.h"

#include "foundation/qdException.h"
#include "geometry2d/booleans/BooleanOperation.h"
#include "geometry2d/intersect/qd2dIntersections.h"
#include "geometry2d/intersect/qd2dPointLocation.h"
#include "geometry2d/intersect/qdBoundingBoxesTree.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "geometry2d/split/GetSubGeometry.h"
#include "geometry2d/split/qd2dQuadrantSplit.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

/// Everything that can be part of the result lies at the distance beside an element or round a corner. Those curves are
/// cut where they cross; a piece stays when nothing of the source comes nearer, and the pieces left over are chained.
namespace cadcam::qd2dContourOffsetter
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using Element = Contour::Element;
using Line = qd2dLine<double>;
using Arc = qd2dArc<double>;
using Box = qd2dBoundingBox<double>;

// Offsets up to this size return the input as it is, and an arc whose radius would shrink this far
// has no curve beside it.
constexpr double kNoDistance = 1e-12;
constexpr double kEpsilon = std::numeric_limits<double>::epsilon();

Point ToLeft(const Point& direction)
{
    return {-direction.y, direction.x};
}

/// A line or an arc, whichever it is.
struct Curve
{
    explicit Curve(const qd2dGeometry<double>& geometry)
    {
        qd2dArcOrLineConstVisitor<double> visitor;
        geometry.AcceptVisitor(visitor);
        line = visitor.GetLine();
        arc = visitor.GetArc();
    }

    /// The direction of travel at a point on the curve, of length 1.
    Point GetDirection(const Point& point) const
    {
        if (line)
            return (line->GetEndPoint() - line->GetStartPoint()) / line->GetLength();
        const Point outwards = (point - arc->GetCenter()) / arc->GetRadius();
        return arc->IsClockwise() ? -ToLeft(outwards) : ToLeft(outwards);
    }

    // One of the two is set for a line or an arc, and neither is owned: the geometry has to
    // outlive the curve.
    const Line* line;
    const Arc* arc;
};

/// Part of what can be the result.
struct Piece
{
    Element geometry;
    Point origins[2]; ///< the ends of the element beside it, or twice the corner that it goes round
};

/// Beside an element, to its left. None when that would lie beyond the centre of an arc.
std::optional<Piece> MakeBeside(const qd2dGeometry<double>& element, double distance)
{
    const Curve curve(element);
    const Point start = element.GetStartPoint();
    const Point end = element.GetEndPoint();
    // MakeCorner uses the same expression for the ends of its arcs, so neighbouring candidates
    // meet without a gap where the elements do.
    const Point newStart = start + ToLeft(curve.GetDirection(start)) * distance;
    const Point newEnd = end + ToLeft(curve.GetDirection(end)) * distance;
    if (curve.line)
        return Piece{misc::MakeAutoPointer<Line>(newStart, newEnd), {start, end}};

    const Arc& arc = *curve.arc;
    // The left of a counter-clockwise arc is its inside: radius 5 and distance 2 give 3, while
    // clockwise they give 7.
    const double radius = arc.GetRadius() + (arc.IsClockwise() ? distance : -distance);
    if (radius <= kNoDistance)
        return std::nullopt;
    return Piece{
        misc::MakeAutoPointer<Arc>(arc.GetCenter(), radius, arc.GetStartAngle(), arc.GetSweepAngle(), newStart, newEnd),
        {start, end}};
}

/// Round the corner between two elements. None where they run on smoothly, or turn towards the side of the result.
std::optional<Piece> MakeCorner(const qd2dGeometry<double>& before, const qd2dGeometry<double>& after, double distance)
{
    const Point corner = after.GetStartPoint();
    const Point arrival = Curve(before).GetDirection(before.GetEndPoint());
    const Point departure = Curve(after).GetDirection(corner);
    constexpr double kSmooth = 1e-9;
    // The cross product is positive for a left turn. Arriving along (1, 0) and leaving along (0,
    // -1) gives -1, so with distance 2 the curves on the left part, and a clockwise quarter circle
    // from (0, 2) to (2, 0) about the corner joins them.
    const double turn = arrival.x * departure.y - arrival.y * departure.x;
    // When the path turns straight back, the cross product is about 0 and its sign means nothing.
    // The dot product decides instead, and the tip gets a half circle.
    const bool turnsAway = turn * distance < 0 || (std::abs(turn) <= kSmooth && Dot(arrival, departure) < 0);
    // Nearly equal directions are ruled out even when the sign fits: the ends of the arc could
    // coincide, and a clockwise arc with equal ends is a full circle.
    if (!turnsAway || (std::abs(turn) <= kSmooth && Dot(arrival, departure) > 0))
        return std::nullopt;
    return Piece{misc::MakeAutoPointer<Arc>(
                     corner, corner + ToLeft(arrival) * distance, corner + ToLeft(departure) * distance, distance > 0),
        {corner, corner}};
}

class Offset
{
public:
    Offset(const std::vector<Contour>& contours, double distance) : m_distance(distance), m_radius(std::abs(distance))
    {
        double scale = 0;
        for (const Contour& contour : contours)
        {
            Contour flat = qd2dContourFlattener<double>::Flatten(contour);
            std::erase_if(flat.GetElements(), [](const Element& element) { return element->GetLength() == 0; });
            // Later steps take the last element of a closed contour and divide by lengths and
            // radii, so neither empty contours nor elements without length may get past here.
            if (flat.IsEmpty())
                continue;
            scale = std::max(scale, qdScaleCalculator<double>::GetScale(flat));
            m_contours.push_back(std::move(flat));
        }
        // The rounding error to expect at this size. Scale 90 and radius 10 give 100 * 2.2e-16 =
        // 2.2e-14, hence a tolerance of 1.3e-13 and a shortest length of about 1.9e-6.
        const double error = (scale + m_radius) * kEpsilon;
        m_tolerance = 6 * error;
        // Grows with the square root of the error, because where curves almost touch, a shift
        // across them moves their crossing along them by far more.
        m_shortest = 4 * std::sqrt((m_radius + error) * error);
        for (const Contour& contour : m_contours)
            for (const Element& element : contour.GetElements())
                m_sources.push_back({element, element->GetBoundingBox()});
    }

    /// With `isOneSided`, other contours and parts of them may come near from either side, and contours may be open.
    std::vector<Contour> Compute(bool isOneSided)
    {
        std::vector<Piece> pieces = MakePieces(m_distance);
        std::vector<Piece> cutters;
        if (isOneSided)
        {
            // The zone that is too close also ends at curves on the other side and at circles
            // round open ends. Pieces have to be cut there too, or a part could lie half inside
            // the zone and its midpoint would misjudge the rest.
            cutters = MakePieces(-m_distance);
            AddEndCircles(cutters);
        }
        // Marks where the cutters begin: they follow the pieces and never become part of the
        // result.
        const std::size_t pieceCount = pieces.size();
        pieces.insert(pieces.end(), cutters.begin(), cutters.end());
        return Chain(CutAndSelect(pieces, pieceCount));
    }

private:
    struct Source
    {
        Element geometry;
        Box box;
    };

    std::vector<Piece> MakePieces(double distance) const
    {
        std::vector<Piece> pieces;
        const auto add = [&pieces](std::optional<Piece> piece)
        {
            if (piece)
                pieces.push_back(std::move(*piece));
        };
        for (const Contour& contour : m_contours)
        {
            // A closed contour also has a corner between its last and first element; an open one
            // starts without a corner.
            const Element* before = contour.IsClosed() ? &contour.GetElements().back() : nullptr;
            for (const Element& element : contour.GetElements())
            {
                if (before)
                    add(MakeCorner(**before, *element, distance));
                add(MakeBeside(*element, distance));
                before = &element;
            }
        }
        return pieces;
    }

    // An open end has no corner arc, yet everything within the radius round it is too close, and
    // this circle bounds that zone.
    void AddEndCircles(std::vector<Piece>& pieces) const
    {
        for (const Contour& contour : m_contours)
            if (!contour.IsClosed())
                for (const Point& end : {contour.GetStartPoint(), contour.GetEndPoint()})
                    pieces.push_back({misc::MakeAutoPointer<Arc>(end, m_radius, 0, 360), {end, end}});
    }

    /// Cuts the first pieces where any two cross, and keeps what nothing of the source comes nearer to.
    std::vector<Element> CutAndSelect(const std::vector<Piece>& pieces, std::size_t count) const
    {
        std::vector<Box> boxes;
        for (const Piece& piece : pieces)
            boxes.push_back(piece.geometry->GetBoundingBox());

        std::vector<std::vector<qd2dPlace>> cuts(count);
        VisitOverlappingPairs(boxes, m_tolerance,
            [&](std::size_t i, std::size_t j)
            {
                // Counts on i being the smaller index: the pair then holds two cutters, whose
                // crossings don't matter.
                if (i >= count)
                    return;
                for (const auto& crossing : IntersectGeometries(*pieces[i].geometry, *pieces[j].geometry))
                {
                    cuts[i].push_back({crossing.m_firstParam, crossing.m_point});
                    if (j < count)
                        cuts[j].push_back({crossing.m_secondParam, crossing.m_point});
                }
            });

        std::vector<Element> selected;
        for (std::size_t i = 0; i < count; ++i)
            SelectParts(pieces[i], cuts[i], selected);
        return selected;
    }

    void SelectParts(const Piece& piece, std::vector<qd2dPlace>& cuts, std::vector<Element>& selected) const
    {
        const double length = piece.geometry->GetLength();
        // Turns the shortest length into a share of the piece, as parameters run from 0 to 1: 2e-6
        // on a length of 4 is 5e-7.
        const double margin = m_shortest / length;
        std::erase_if(
            cuts, [margin](const qd2dPlace& cut) { return cut.parameter <= margin || cut.parameter >= 1 - margin; });
        // The loop below goes from part to part, so it needs ascending cuts with the end of the
        // piece as the last.
        std::ranges::sort(cuts, {}, &qd2dPlace::parameter);
        cuts.push_back({1, piece.geometry->GetEndPoint()});

        // Neighbouring parts that both stay are one.
        qd2dPlace start{0, piece.geometry->GetStartPoint()};
        // Where the current run of staying parts began. With cuts at 0.3 and 0.6 and only the last
        // part too close, it holds 0 until the third pass, which adds one element from 0 to 0.6.
        std::optional<qd2dPlace> keptFrom;
        for (const qd2dPlace& cut : cuts)
        {
            // A cut right behind the previous one is passed over, and its sliver joins the next
            // part. The end at 1 is exempt, so even a very short piece gets tested.
            if (cut.parameter - start.parameter <= margin && cut.parameter < 1)
                continue;
            // Slivers aside, nothing crosses a part between its cuts, so its midpoint can answer
            // for all of it.
            const bool stays = !IsTooClose(piece, GetPointAt(*piece.geometry, (start.parameter + cut.parameter) / 2));
            if (stays && !keptFrom)
                keptFrom = start;
            if (!stays && keptFrom)
            {
                selected.push_back(GetSubGeometry(*piece.geometry, *keptFrom, start));
                keptFrom.reset();
            }
            start = cut;
        }
        if (keptFrom)
            selected.push_back(GetSubGeometry(*piece.geometry, *keptFrom, start));
    }

    static Point GetPointAt(const qd2dGeometry<double>& geometry, double parameter)
    {
        const Curve curve(geometry);
        if (curve.arc)
            return curve.arc->GetPointAtAngle(curve.arc->GetStartAngle() + parameter * curve.arc->GetSweepAngle());
        return geometry.GetStartPoint() + (geometry.GetEndPoint() - geometry.GetStartPoint()) * parameter;
    }

    /// Of what meets the piece's own element, only the inside counts; all else must keep the distance.
    bool IsTooClose(const Piece& piece, const Point& point) const
    {
        Box reach(point, point);
        reach.Inflate(m_radius + m_tolerance, m_radius + m_tolerance);
        // Exact comparison works because the origins are copies of element ends. It also catches
        // elements that only share an end with the piece's own.
        const auto isOrigin = [&piece](const Point& end) { return end == piece.origins[0] || end == piece.origins[1]; };
        return std::ranges::any_of(m_sources,
            [&](const Source& source)
            {
                Box common = reach;
                common.Intersect(source.box);
                if (!common.IsInitialized())
                    return false;
                const bool isNeighbour =
                    isOrigin(source.geometry->GetStartPoint()) || isOrigin(source.geometry->GetEndPoint());
                const double distance = std::sqrt(qdMinSquaredDistance::Calculate(point, *source.geometry));
                return isNeighbour ? distance < m_radius - m_tolerance : distance <= m_radius + m_tolerance;
            });
    }

    /// Joins elements whose ends nearly meet, the nearest first.
    std::vector<Contour> Chain(std::vector<Element> elements) const
    {
        std::erase_if(elements, [this](const Element& element) { return element->GetLength() <= m_shortest; });
        // Leaves room for the elements just dropped, each of which can open a gap of up to the
        // shortest length.
        const double widestGap = 15 * m_shortest;
        // Null when no element lies within the limit; otherwise the one found leaves the list, so
        // it can't be used twice.
        const auto takeNext = [&](const Point& end, bool forwards, double nearest) -> Element
        {
            auto best = elements.end();
            for (auto i = elements.begin(); i != elements.end(); ++i)
            {
                const double gap = Length((forwards ? (*i)->GetStartPoint() : (*i)->GetEndPoint()) - end);
                if (gap <= nearest)
                {
                    nearest = gap;
                    best = i;
                }
            }
            if (best == elements.end())
                return {};
            std::iter_swap(best, elements.end() - 1);
            Element next = elements.back();
            elements.pop_back();
            return next;
        };

        std::vector<Contour> contours;
        while (!elements.empty())
        {
            Contour& contour = contours.emplace_back();
            contour.AddGeometry(elements.back());
            elements.pop_back();
            const auto getOwnGap = [&contour] { return Length(contour.GetEndPoint() - contour.GetStartPoint()); };
            // A single element doesn't count as closed, since it may itself be shorter than the
            // widest gap.
            const auto isClosing = [&] { return contour.GetElements().size() > 1 && getOwnGap() <= widestGap; };
            // An open chain may have begun in its middle, so after growing the end, the next loop
            // grows the start. A closed chain skips that loop.
            while (!isClosing())
            {
                const Element next = takeNext(contour.GetEndPoint(), true, widestGap);
                if (!next)
                    break;
                contour.AddGeometry(next);
            }
            while (!isClosing())
            {
                const Element next = takeNext(contour.GetStartPoint(), false, widestGap);
                if (!next)
                    break;
                contour.GetElements().push_front(next);
            }
            CloseGaps(contour, isClosing());
            contour = SplitContour(contour, m_shortest);
        }
        return contours;
    }

    /// Lets every element start where the one before ends.
    static void CloseGaps(Contour& contour, bool closesContour)
    {
        // In a closed contour the first element is moved to the end of the last. Only starts move,
        // so that end is still in place when the loop gets there.
        Point end = closesContour ? contour.GetEndPoint() : contour.GetStartPoint();
        for (Element& element : contour.GetElements())
        {
            // Passing through the old midpoint keeps a rebuilt arc close to its former course.
            if (element->GetStartPoint() != end)
                element = CreateArcOrLineThroughThreePoints(end, GetPointAt(*element, 0.5), element->GetEndPoint());
            end = element->GetEndPoint();
        }
    }

    double m_distance; ///< to the left
    double m_radius;
    double m_tolerance; ///< of distances
    double m_shortest;  ///< what is shorter is left out
    std::vector<Contour> m_contours;
    std::vector<Source> m_sources;
};

/// Lets the region lie to the left of all contours. Where they overlap, a point is in the region when an odd number of
/// them goes round it.
std::vector<Contour> OrientRegion(const std::vector<Contour>& contours)
{
    constexpr double kChordTolerance = 1e-4;
    std::vector<Contour> region;
    for (const Contour& contour : contours)
    {
        if (contour.GetLength() == 0)
            continue;
        if (!contour.IsClosed())
            misc::ThrowException("cadcam::qd2dContourOffsetterImpl::ValidateInput: Doesn't support open contours.");
        const bool overlaps =
            std::ranges::any_of(region, [&](const Contour& other) { return DoContoursIntersect(contour, other); });
        // The symmetric difference takes the common part out, in line with the odd count. Contours
        // that merely lie inside one another stay as they are and get their role below.
        if (overlaps)
            region = BooleanOperation(
                region, std::vector{contour}, BooleanOperationType::SymmetricDifference, kChordTolerance);
        else
            region.push_back(contour);
    }

    // They don't cross, so any point of one tells whether another goes round all of it.
    std::vector<qd2dPolyLine<double>> polygons;
    for (const Contour& contour : region)
        polygons.push_back(qd2dGeometryPolygonizer<double>::Polygonize(contour, kChordTolerance));
    for (std::size_t i = 0; i < region.size(); ++i)
    {
        // Toggles for each contour that goes round this one. Three nested circles have 0, 1 and 2
        // round them from the outside in, so only the middle one is a hole.
        bool isHole = false;
        for (std::size_t j = 0; j < region.size(); ++j)
            isHole ^= j != i && GetPointLocation(region[i].GetStartPoint(), polygons[j], 0) == qd2dLocation::Inside;
        // For the region to lie on the left, outer boundaries have to run counter-clockwise and
        // holes clockwise.
        OrientContour(region[i], isHole);
    }
    return region;
}
} // namespace

std::vector<qd2dContour<double>> OffsetRegion(const std::vector<qd2dContour<double>>& contours, double distance)
{
    if (std::abs(distance) <= kNoDistance)
        return contours;
    // The region is on the left, so growing it means moving to the right: 2 becomes -2.
    return Offset(OrientRegion(contours), -distance).Compute(false);
}

std::vector<qd2dContour<double>> OffsetRegion(const std::vector<qd2dPolyLine<double>>& polyLines, double distance)
{
    return OffsetRegion(CreateContoursFromPolylines(polyLines), distance);
}

std::vector<qd2dContour<double>> OffsetToSide(const std::vector<qd2dContour<double>>& contours, double distance)
{
    if (std::abs(distance) <= kNoDistance)
        return contours;
    // The direction of travel chooses the side, so the contours must not be reoriented here.
    return Offset(contours, distance).Compute(true);
}

std::vector<qd2dContour<double>> OffsetToSide(const std::vector<qd2dPolyLine<double>>& polyLines, double distance)
{
    return OffsetToSide(CreateContoursFromPolylines(polyLines), distance);
}
} // namespace cadcam::qd2dContourOffsetter
