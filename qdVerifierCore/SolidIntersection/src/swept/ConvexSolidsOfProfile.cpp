#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"

#include "geometry2d/ForEachElement.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>
#include <utility>

namespace Verifier::SI
{
namespace
{
using Point = cadcam::qdTPoint2d<double>;
using Disc = qdvConvexSolid::Disc;
using Wall = qdvConvexSolid::Wall;

constexpr double kThinnest = 1e-6; ///< parts that are lower or narrower are dropped

/// A wall with the points where it begins and ends.
struct Piece
{
    Point bottom;
    Point top;
    Wall wall;
};

/// The rising walls of a profile.
std::vector<Piece> CollectWalls(const cadcam::qd2dContour<double>& profile, double tolerance)
{
    std::vector<Piece> pieces;
    const auto addLine = [&](const cadcam::qd2dLine<double>& line)
    {
        const Point bottom{std::max(line.GetStartPoint().x, 0.0), line.GetStartPoint().y};
        const Point top{std::max(line.GetEndPoint().x, 0.0), line.GetEndPoint().y};
        const double height = top.y - bottom.y;
        if (height <= kThinnest || std::max(bottom.x, top.x) <= kThinnest)
            return;
        const double sine = (bottom.x - top.x) / std::hypot(top.x - bottom.x, height);
        pieces.push_back({bottom, top, {sine, sine}});
    };
    const auto addArc = [&](const cadcam::qd2dArc<double>& arc)
    {
        const Point bottom = arc.GetStartPoint();
        const Point top = arc.GetEndPoint();
        const Point& center = arc.GetCenter();
        if (top.y - bottom.y <= kThinnest)
            return;
        if (arc.IsClockwise() || std::min(bottom.x, top.x) < -kThinnest)
        {
            // A quarter of the tolerance, as the edges between the walls are visible on the stock.
            const auto lines = cadcam::qd2dGeometryPolygonizer<double>::Polygonize(arc, tolerance / 4);
            for (auto line = lines.BeginLines(); line != lines.EndLines(); ++line)
                addLine(*line);
            return;
        }
        const auto sineAt = [&](const Point& point)
        { return std::clamp((point.y - center.y) / arc.GetRadius(), -1.0, 1.0); };
        const double distance = std::abs(center.x) <= kThinnest ? 0 : center.x;
        pieces.push_back({bottom, top, {sineAt(bottom), sineAt(top), arc.GetRadius(), distance, center.y}});
    };
    ForEachElement(profile, addLine, addArc, [](const cadcam::qd2dPoint<double>&) {});
    std::ranges::stable_sort(pieces, {}, [](const Piece& piece) { return piece.bottom.y; });
    return pieces;
}

/// Makes a solid of pieces that lie on each other. Small gaps are allowed, as very thin pieces have been dropped.
qdvConvexSolid Join(std::span<const Piece> pieces)
{
    std::vector<Disc> discs{{pieces.front().bottom.x, pieces.front().bottom.y}};
    std::vector<Wall> walls;
    for (const Piece& piece : pieces)
    {
        discs.back().radius = std::max(discs.back().radius, piece.bottom.x);
        discs.push_back({piece.top.x, piece.top.y});
        walls.push_back(piece.wall);
    }
    return {std::move(discs), std::move(walls)};
}

bool IsConvexJoint(const Piece& lower, const Piece& upper)
{
    constexpr double kSameSine = 1e-9;
    return std::abs(upper.bottom.x - lower.top.x) <= kThinnest && std::abs(upper.bottom.y - lower.top.y) <= kThinnest &&
           upper.wall.lowerSine >= lower.wall.upperSine - kSameSine;
}

/// Extends the narrower one of two neighbouring solids into the wider one, see `DivideProfile`. It keeps the direction
/// of its wall, and only grows as far as it stays inside its neighbour.
void Overlap(Piece& lower, Piece& upper, double depth)
{
    const bool goesDown = upper.bottom.x < lower.top.x + (upper.wall.IsArc() ? -kThinnest : kThinnest);
    Piece& inner = goesDown ? upper : lower;
    const Piece& outer = goesDown ? lower : upper;
    if (inner.wall.IsArc())
        return;
    const auto getSlope = [](const Piece& piece)
    { return (piece.top - piece.bottom) / (piece.top.y - piece.bottom.y); };
    const Point added = getSlope(inner) * std::min(depth, outer.top.y - outer.bottom.y);
    Point& end = goesDown ? inner.bottom : inner.top;
    const Point reached = goesDown ? end - added : end + added;
    if (reached.x >= 0 && reached.x <= outer.bottom.x + getSlope(outer).x * (reached.y - outer.bottom.y))
        end = reached;
}

/// The walls of a solid as pieces, with heights above the tip of the tool.
std::vector<Piece> GetPieces(const qdvConvexSolid& solid)
{
    std::vector<Piece> pieces;
    const auto& discs = solid.GetDiscs();
    for (std::size_t i = 0; i + 1 < discs.size(); ++i)
    {
        Wall wall = solid.GetWalls()[i];
        wall.centerHeight += solid.GetMiddle();
        pieces.push_back({{discs[i].radius, discs[i].height + solid.GetMiddle()},
            {discs[i + 1].radius, discs[i + 1].height + solid.GetMiddle()}, wall});
    }
    return pieces;
}

/// The unit vector that points up from the horizontal by an angle with this sine.
Point GetDirection(double sine)
{
    return {std::sqrt(1 - sine * sine), sine};
}

/// A side of a convex outline: an arc, or a straight line, which is stored as the tangent of a circle.
struct Side
{
    double first; ///< the angles of the normals at both ends, from the horizontal; equal for a straight side
    double last;
    Point center;
    double radius; ///< of the arc or the circle; negative if the line lies on the other side of the point

    static Point GetNormal(double angle) { return {std::cos(angle), std::sin(angle)}; }
    bool IsStraight() const { return first == last; }

    /// Whether a point is on the inner side of this one.
    bool Contains(const Point& point) const
    {
        const Point toPoint = point - center;
        const double angle = std::clamp(std::atan2(toPoint.y, toPoint.x), first, last);
        return Dot(GetNormal(angle), toPoint) <= radius + kThinnest; // a side that touches it must stay
    }

    /// The corner between this side and the next one.
    Point GetCorner(const Side& next) const
    {
        if (!IsStraight())
            return Meet(next, 1);
        if (!next.IsStraight())
            return next.Meet(*this, -1);
        const Point a = GetNormal(first);
        const Point b = GetNormal(next.first);
        const double distance = Dot(a, center) + radius;
        const double nextDistance = Dot(b, next.center) + next.radius;
        return Point{distance * b.y - nextDistance * a.y, nextDistance * a.x - distance * b.x} / Cross(a, b);
    }

private:
    /// Where an arc meets its neighbour: the next side for a turn of 1, the previous one for -1.
    Point Meet(const Side& other, double turn) const
    {
        Point direction = -GetNormal(other.first);
        double along = Dot(direction, other.center - center) - other.radius;
        if (!other.IsStraight())
        {
            const double distance = Length(other.center - center);
            if (distance <= kThinnest)
                return center + GetNormal(last) * radius;
            direction = (other.center - center) / distance;
            along = (distance + (radius - other.radius) * (radius + other.radius) / distance) / 2;
        }
        const double aside = turn * std::sqrt(std::max(radius * radius - along * along, 0.0));
        return center + direction * along + Point{-direction.y, direction.x} * aside;
    }
};

/// The sides of a solid's outline, moved inwards, in the order of their normals. The first and the last one are the
/// axis.
std::vector<Side> GetSides(const qdvConvexSolid& solid, double depth)
{
    constexpr double kUpwards = std::numbers::pi / 2;
    std::vector<Side> sides{{-2 * kUpwards, -2 * kUpwards, {}, 0}};
    const auto addLine = [&](double angle, const Point& center, double radius)
    {
        constexpr double kSameAngle = 1e-6;
        if (!sides.back().IsStraight() || angle > sides.back().last + kSameAngle)
            sides.push_back({angle, angle, center, radius});
    };
    const std::vector<Piece> pieces = GetPieces(solid);
    addLine(-kUpwards, pieces.front().bottom, -depth);
    for (const auto& [bottom, top, wall] : pieces)
    {
        const double first = std::asin(wall.lowerSine);
        const double last = std::asin(wall.upperSine);
        const Point center{wall.centerDistance, wall.centerHeight};
        const double radius = wall.arcRadius - depth;
        if (!wall.IsArc())
            addLine(first, bottom, -depth);
        else if (radius > kThinnest)
            sides.push_back({first, last, center, radius});
        else // the arc has vanished; its outermost normals still bound the solid
        {
            addLine(first, center, radius);
            addLine(last, center, radius);
        }
    }
    addLine(kUpwards, pieces.back().top, -depth);
    addLine(2 * kUpwards, {}, 0);
    return sides;
}

void AppendCylinder(ConvexSolids& solids, double radius, double bottom, double top)
{
    if (radius > kThinnest && top - bottom > kThinnest)
        solids.push_back({{{radius, bottom}, {radius, top}}, {{0, 0}}});
}
} // namespace

ConvexSolids DivideProfile(const cadcam::qd2dContour<double>& profile, double tolerance, double overlap)
{
    std::vector<Piece> pieces = CollectWalls(cadcam::qd2dGeometryYMonotoneSplitter<double>::Split(profile), tolerance);
    ConvexSolids solids;
    for (auto first = pieces.begin(); first != pieces.end();)
    {
        const auto joint = std::adjacent_find(
            first, pieces.end(), [](const Piece& a, const Piece& b) { return !IsConvexJoint(a, b); });
        const auto next = joint == pieces.end() ? joint : joint + 1;
        if (next != pieces.end())
            Overlap(*joint, *next, overlap);
        solids.push_back(Join({first, next}));
        first = next;
    }
    return solids;
}

qdvConvexSolid Grow(const qdvConvexSolid& solid, double distance)
{
    const std::vector<Piece> pieces = GetPieces(solid);
    std::vector<Piece> grown;
    double sine = -1;
    const auto turnAbout = [&](const Point& rim, double upperSine)
    {
        if (upperSine - sine > kThinnest)
            grown.push_back({rim + GetDirection(sine) * distance, rim + GetDirection(upperSine) * distance,
                {sine, upperSine, distance, rim.x <= kThinnest ? 0 : rim.x, rim.y}});
        sine = upperSine;
    };
    for (Piece piece : pieces)
    {
        turnAbout(piece.bottom, piece.wall.lowerSine);
        piece.bottom = piece.bottom + GetDirection(piece.wall.lowerSine) * distance;
        piece.top = piece.top + GetDirection(piece.wall.upperSine) * distance;
        if (piece.wall.IsArc())
            piece.wall.arcRadius += distance;
        grown.push_back(piece);
        sine = piece.wall.upperSine;
    }
    turnAbout(pieces.back().top, 1);
    return Join(grown);
}

qdvConvexSolid CutBottom(const qdvConvexSolid& solid, double height)
{
    std::vector<Piece> pieces = GetPieces(solid);
    std::erase_if(pieces, [height](const Piece& piece) { return piece.top.y <= height + kThinnest; });
    if (pieces.empty())
        return solid;
    auto& [bottom, top, wall] = pieces.front();
    if (bottom.y < height && wall.IsArc())
    {
        wall.lowerSine = (height - wall.centerHeight) / wall.arcRadius;
        bottom = Point{wall.centerDistance, wall.centerHeight} + GetDirection(wall.lowerSine) * wall.arcRadius;
    }
    else if (bottom.y < height)
        bottom += (top - bottom) * ((height - bottom.y) / (top.y - bottom.y));
    return Join(pieces);
}

qdvConvexSolid Shrink(const qdvConvexSolid& solid, double distance)
{
    constexpr double kMostShrinking = 0.99;
    const double deepest = kMostShrinking * std::min(solid.GetLargestRadius(), solid.GetHalfHeight());
    if (distance > deepest)
        LogLine() << "Warning: collision-tolerance " << distance << " too big for tool-element with radius "
                  << solid.GetLargestRadius() << " and height " << 2 * solid.GetHalfHeight() << "! Using tolerance "
                  << deepest;
    const double depth = std::min(distance, deepest);

    // Each side cuts off what lies outside of it. As the sides come in the order of their normals, this only concerns
    // the corners that were found last (the intersection of half-planes sorted by angle).
    std::vector<Side> sides;
    std::vector<Point> corners;
    for (const Side& side : GetSides(solid, depth))
    {
        while (!corners.empty() && !side.Contains(corners.back()))
        {
            corners.pop_back();
            sides.pop_back();
        }
        if (!sides.empty())
            corners.push_back(sides.back().GetCorner(side));
        sides.push_back(side);
    }

    std::vector<Piece> pieces;
    for (std::size_t i = 0; i + 1 < corners.size(); ++i)
    {
        const Point bottom{std::max(corners[i].x, 0.0), corners[i].y};
        const Point top{std::max(corners[i + 1].x, 0.0), corners[i + 1].y};
        if (!(top.y - bottom.y > kThinnest))
            continue;
        const auto& [first, last, center, radius] = sides[i + 1];
        if (first == last)
            pieces.push_back({bottom, top, {std::sin(first), std::sin(first)}});
        else
            pieces.push_back({bottom, top,
                {(bottom.y - center.y) / radius, (top.y - center.y) / radius, radius, center.x, center.y}});
    }
    return pieces.empty() ? solid : Join(pieces);
}

ConvexSolids MakeSolidsOfElement(
    const qdvRevolvedToolElementProfileData& profile, double offset, double tolerance, double play)
{
    const double lost = 2 * std::max(-offset, 0.0); // how much of the overlap vanishes when both neighbours shrink
    ConvexSolids solids = DivideProfile(profile, tolerance, std::max(tolerance, play) + lost);
    const qdvToolElementJoints& joints = profile.GetJoints();
    // If the flute ends exactly at the surface of the stock and the tool leans very slightly, the edge of the element
    // above it dips into the material. So this element begins a little higher.
    const double dip = std::min(std::abs(offset), tolerance);
    for (qdvConvexSolid& solid : solids)
    {
        if (offset > 0)
            solid = CutBottom(Grow(solid, offset),
                profile.GetLowestGrowth(static_cast<float>(offset)) + (joints.m_ledge > 0 ? dip : 0));
        else if (offset < 0)
            solid = Shrink(solid, -offset);
    }
    if (offset >= 0 || solids.empty())
        return solids;

    // Cylinders close the gaps that shrinking has left between the solids, and to the elements below and above.
    const auto getBottom = [](const qdvConvexSolid& solid) { return solid.GetMiddle() - solid.GetHalfHeight(); };
    const auto getTop = [](const qdvConvexSolid& solid) { return solid.GetMiddle() + solid.GetHalfHeight(); };
    ConvexSolids bridges;
    const qdvConvexSolid& lowest = solids.front();
    if (joints.m_lowerRadius > 0)
        AppendCylinder(bridges, std::min(lowest.GetDiscs().front().radius, joints.m_lowerRadius + offset),
            joints.m_lowerHeight + dip, getBottom(lowest));
    for (std::size_t i = 0; i + 1 < solids.size(); ++i)
        AppendCylinder(bridges, std::min(solids[i].GetDiscs().back().radius, solids[i + 1].GetDiscs().front().radius),
            getTop(solids[i]), getBottom(solids[i + 1]));
    const qdvConvexSolid& highest = solids.back();
    if (joints.m_upperRadius > 0)
        AppendCylinder(bridges, std::min(highest.GetDiscs().back().radius, joints.m_upperRadius + offset),
            getTop(highest), joints.m_upperHeight);
    solids.insert(solids.end(), bridges.begin(), bridges.end());
    return solids;
}
} // namespace Verifier::SI
