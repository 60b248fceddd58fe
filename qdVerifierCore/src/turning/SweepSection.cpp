#include "qdVerifierCore/src/turning/SweepSection.h"

#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <optional>
#include <span>

namespace Verifier
{
namespace
{
using Point = qdvToolSection::Point;
using Polygon = cadcam::qd2dPolygon;
using Region = cadcam::qd2dRegion;
using Vector = qdvSpindleAxis::Vector;
using Frame = MATH::Frame<float>;

/// Position of a section's plane in the half-plane beside the axis.
struct Placement
{
    Point origin;
    Point right;
    Point up;

    Point operator()(const Point& point) const { return origin + right * point.x + up * point.y; }
    bool IsMirrored() const { return Cross(right, up) < 0; }
};

/// What a convex, counter-clockwise polygon sweeps on a straight line.
Polygon SweepConvex(const Polygon& polygon, const Point& way)
{
    const std::size_t count = polygon.size();
    const auto goesAhead = [&](std::size_t i) { return Cross(polygon[(i + 1) % count] - polygon[i], way) < 0; };
    Polygon swept;
    swept.reserve(count + 2);
    bool wasAhead = goesAhead(count - 1);
    for (std::size_t i = 0; i < count; ++i)
    {
        const bool isAhead = goesAhead(i);
        swept.push_back(wasAhead ? polygon[i] + way : polygon[i]);
        if (isAhead != wasAhead)
            swept.push_back(isAhead ? polygon[i] + way : polygon[i]);
        wasAhead = isAhead;
    }
    return swept;
}

/// Adds what the sides of a region sweep between two positions, if each corner moves in a straight line.
void AddPassed(const Region& from, const Region& to, Region& passed)
{
    const auto add = [&](Polygon piece)
    {
        if (cadcam::IsHole(piece))
            std::ranges::reverse(piece);
        passed.push_back(std::move(piece));
    };
    for (std::size_t i = 0; i < from.size(); ++i)
        for (std::size_t j = 0; j < from[i].size(); ++j)
        {
            const std::size_t next = (j + 1) % from[i].size();
            const Point& a = from[i][j];
            const Point& b = from[i][next];
            const Point& c = to[i][next];
            const Point& d = to[i][j];
            const double before = Cross(c - d, a - d);
            const double after = Cross(c - d, b - d);
            // The side turns about a point on itself.
            if (before * after < 0 && Cross(b - a, c - a) * Cross(b - a, d - a) < 0)
            {
                const Point pivot = a + (b - a) * (before / (before - after));
                add({a, pivot, d});
                add({pivot, b, c});
            }
            else
                add({a, b, c, d});
        }
}

/// The mirror image on the other side of the axis.
Polygon Mirror(const Polygon& polygon)
{
    Polygon mirrored(polygon.rbegin(), polygon.rend());
    for (Point& point : mirrored)
        point.y = -point.y;
    return mirrored;
}

/// Adds the polygon, and folds what lies beyond the axis to this side, as it cuts the turning stock, too.
void Fold(const Polygon& polygon, Region& region)
{
    std::ranges::move(ClipAboveZero({polygon}), std::back_inserter(region));
    if (std::ranges::any_of(polygon, [](const Point& point) { return point.y < 0; }))
        std::ranges::move(ClipAboveZero({Mirror(polygon)}), std::back_inserter(region));
}

/// Adds what the section sweeps on its way through several positions.
void SweepRegion(const qdvToolSection& section, std::span<const Placement> places, Region& region)
{
    const auto place = [&section](const Placement& placement)
    {
        Region placed = section.region;
        for (Polygon& polygon : placed)
        {
            for (Point& corner : polygon)
                corner = placement(corner);
            if (placement.IsMirrored())
                std::ranges::reverse(polygon);
        }
        return placed;
    };
    Region last = place(places.front());
    if (section.isConvex && places.size() == 2 && places.front().right == places.back().right)
    {
        for (const Polygon& polygon : last)
            Fold(SweepConvex(polygon, places.back().origin - places.front().origin), region);
        return;
    }
    Region swept = last;
    for (const Placement& placement : places.subspan(1))
    {
        Region next = place(placement);
        AddPassed(last, next, swept);
        last = std::move(next);
    }
    for (const Polygon& polygon : cadcam::Unite(swept))
        Fold(polygon, region);
}

/// The positions of a section whose tip moves straight while the section turns about it. There are so many that its
/// corners move nearly straight between them, and that a side which slides along itself meanwhile hardly reaches beyond
/// both of its positions.
std::vector<Placement> FindPlaces(const qdvToolSection& section, const Placement& atTip, const Point& tip,
    const Point& way, double turn, double tolerance)
{
    double reach = 0;
    for (const Polygon& polygon : section.region)
        for (const Point& corner : polygon)
            reach = std::max(reach, Length(atTip(corner)));
    const double swing = std::abs(turn) * (std::abs(turn) * reach + Length(way));
    const int steps = std::max(1, static_cast<int>(std::ceil(std::sqrt(swing / (4 * tolerance)))));
    std::vector<Placement> places;
    for (int step = 0; step <= steps; ++step)
    {
        const double share = static_cast<double>(step) / steps;
        const Point along{std::cos(turn * share), std::sin(turn * share)};
        const Point across{-along.y, along.x};
        const auto rotate = [&](const Point& point) { return along * point.x + across * point.y; };
        places.push_back({tip + way * share + rotate(atTip.origin), rotate(atTip.right), rotate(atTip.up)});
    }
    return places;
}

Vector Turn(const qdvSpindleAxis& axis, const Frame& frame, const Vector& direction)
{
    return axis.TurnToSpindle(SI::GetRotation(frame).Rotate(direction));
}

Vector Place(const qdvSpindleAxis& axis, const Frame& frame)
{
    return axis.ToSpindle(Vector(frame.position));
}

/// Converts a section at the distance `height` from the plane through the axis: its points turn farther away from the
/// axis.
Polygon Raise(const Polygon& polygon, double height, double tolerance)
{
    Polygon raised;
    for (std::size_t i = 0; i < polygon.size(); ++i)
    {
        const Point& from = polygon[i];
        const Point& to = polygon[(i + 1) % polygon.size()];
        AppendTurned({from.x, from.y, height}, {to.x, to.y, height}, tolerance, raised);
    }
    return raised;
}

/// If an insert stands above or below the axis, only its outline cuts, not its body behind. Returns the outline's
/// distance from the plane through the axis; 0 if the part is thick enough to contain this plane, and nothing if the
/// part moves up or down.
std::optional<double> FindHeightOfOutline(const qdvToolSection& section, double height, double rise, double tolerance)
{
    const auto holdsAxis = [&](double plane)
    { return plane + section.lowest <= tolerance && plane + section.highest >= -tolerance; };
    if (holdsAxis(height) && holdsAxis(height + rise))
        return 0;
    if (std::abs(rise) > tolerance)
        return {};
    return std::abs(height);
}

bool SweepFlat(const qdvToolSection& section, const qdvSpindleAxis& axis, const Frame& start, const Frame& end,
    double tolerance, Region& region)
{
    constexpr double kLargestSlope = 0.05;
    constexpr double kSamePlane = 1e-5;
    const Vector normal = Turn(axis, start, section.normal);
    if (std::abs(normal.x) > kLargestSlope || Length(Turn(axis, end, section.normal) - normal) > kSamePlane)
        return false;
    const Vector upwards = Normalized(Vector{0, normal.y, normal.z});
    const Vector outwards{0, -upwards.z, upwards.y};
    const Vector tip = Place(axis, start);
    const Vector way = Place(axis, end) - tip;
    const std::optional<double> height = FindHeightOfOutline(
        section, Dot(tip + Turn(axis, start, section.origin), upwards), Dot(way, upwards), tolerance);
    if (!height)
        return false;

    const auto toPlane = [&outwards](const Vector& vector) { return Point{vector.x, Dot(vector, outwards)}; };
    const Placement atTip{toPlane(Turn(axis, start, section.origin)), toPlane(Turn(axis, start, section.right)),
        toPlane(Turn(axis, start, section.up))};
    const Point rightAtEnd = toPlane(Turn(axis, end, section.right));
    const double turn = std::atan2(Cross(atTip.right, rightAtEnd), Dot(atTip.right, rightAtEnd));
    const std::size_t first = region.size();
    SweepRegion(section, FindPlaces(section, atTip, toPlane(tip), toPlane(way), turn, tolerance), region);
    if (*height > 0)
        for (std::size_t i = first; i < region.size(); ++i)
            region[i] = Raise(region[i], *height, tolerance);
    return true;
}

/// Adds what a round part sweeps; only its distance from the axis matters. This changes evenly if the part moves
/// towards the axis, and along a curve otherwise. Returns false for hollow parts that don't lie on the axis:
/// `SweepBody` must do these.
bool SweepRound(const qdvToolSection& section, const qdvSpindleAxis& axis, const Frame& start, const Frame& end,
    double tolerance, Region& region)
{
    const Vector from = Place(axis, start);
    const Vector way = Place(axis, end) - from;
    const Point across{from.y, from.z};
    const Point acrossWay{way.y, way.z};
    const Point farther = Length(across) > Length(across + acrossWay) ? across : across + acrossWay;
    const double farthest = Length(farther);
    const double past = farthest == 0 ? 0 : std::abs(Cross(across, acrossWay)) / farthest;
    if (past > tolerance || (farthest > tolerance && !section.isFilled))
        return false;
    const Point outwards = farthest == 0 ? Point{1, 0} : farther / farthest;
    const Point along{Turn(axis, start, section.up).x > 0 ? 1.0 : -1.0, 0};
    const auto place = [&](double length, const Point& beside) -> Placement {
        return {{length, Dot(beside, outwards)}, {0, 1}, along};
    };
    SweepRegion(
        section, std::array<Placement, 2>{place(from.x, across), place(from.x + way.x, across + acrossWay)}, region);
    return true;
}
} // namespace

Region ClipAboveZero(const Region& region)
{
    Region above;
    for (const Polygon& polygon : region)
    {
        Polygon clipped;
        for (std::size_t i = 0; i < polygon.size(); ++i)
        {
            const Point& from = polygon[i];
            const Point& to = polygon[(i + 1) % polygon.size()];
            if (from.y >= 0)
                clipped.push_back(from);
            if ((from.y > 0 && to.y < 0) || (from.y < 0 && to.y > 0))
                clipped.push_back({from.x + (to.x - from.x) * from.y / (from.y - to.y), 0});
        }
        if (clipped.size() > 2)
            above.push_back(std::move(clipped));
    }
    return above;
}

void AppendTurned(const Vector& from, const Vector& to, double tolerance, Polygon& polygon, int depth)
{
    constexpr int kDeepest = 20;
    const auto turn = [](const Vector& place) { return Point{place.x, std::hypot(place.y, place.z)}; };
    const Vector middle = (from + to) / 2;
    const Point start = turn(from);
    const Point way = turn(to) - start;
    if (depth < kDeepest && std::abs(Cross(way, turn(middle) - start)) > tolerance / 2 * Length(way))
    {
        AppendTurned(from, middle, tolerance, polygon, depth + 1);
        AppendTurned(middle, to, tolerance, polygon, depth + 1);
        return;
    }
    polygon.push_back(start);
}

bool SweepSection(const qdvToolSection& section, const qdvSpindleAxis& axis, const Frame& start, const Frame& end,
    double tolerance, Region& region)
{
    if (section.shape == qdvToolSection::Shape::Flat)
        return SweepFlat(section, axis, start, end, tolerance, region);
    return section.shape == qdvToolSection::Shape::Round && start.rotation == end.rotation &&
           SweepRound(section, axis, start, end, tolerance, region);
}
} // namespace Verifier
