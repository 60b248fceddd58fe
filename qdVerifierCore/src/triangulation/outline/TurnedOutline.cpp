#include "qdVerifierCore/src/triangulation/outline/TurnedOutline.h"

#include "qdVerifierCore/src/triangulation/outline/ThreadOutline.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Verifier::Dual::Outline
{
namespace
{
bool IsWide(const TurnedEnds& ends)
{
    const End& own = ends.GetOwn();
    const auto isFarOn = [&](const End& end)
    { return ends.IsOn(end, own) && Length(end.place - own.place) >= ends.GetSpacing(); };
    return std::ranges::any_of(ends.Get(), isFarOn);
}

/// On a way along the outline, which is 1 or -1: the nearest end on another surface, or else the last one on this.
std::pair<const TurnedEnd*, bool> FindNext(const TurnedEnds& ends, const TurnedEnd& end, double way)
{
    constexpr double kLeast = 0.1;       // in nail distances; what is nearer tells nothing new
    constexpr double kLeastRadius = 2.5; // the same; small fillets have other surfaces beside them
    const double spacing = ends.GetSpacing();
    const TurnedEnd* next = nullptr;
    const TurnedEnd* last = &end;
    double nearest = std::numeric_limits<double>::max(); // squared
    double farthest = 0;
    for (const TurnedEnd& other : ends.Get())
    {
        const Vector gap = other.place - end.place;
        const double distance = Dot(gap, gap);
        if (distance >= nearest || way * GetTurn(end.normal + other.normal, gap) / 2 <= kLeast * spacing)
            continue;
        if (!ends.IsOn(other, end) && !end.IsOnArc(other, kLeastRadius * spacing, kBeyondArc))
            nearest = distance, next = &other;
        else if (distance > farthest)
            farthest = distance, last = &other;
    }
    return next ? std::pair(next, true) : std::pair(last, false);
}

/// How far a surface goes on towards another one: not at all if both are pieces of a small fillet, whose chord is
/// square to the sum of their normals. Where the stock crosses the axes, nails meet few of them. Beside threads,
/// narrow surfaces may only look so.
double GetWidth(const TurnedEnds& ends, const End& end, const End& next)
{
    const double spacing = ends.GetSpacing();
    const Vector way = next.place - end.place;
    const bool isFillet = ends.GetRise() == 0 && std::abs(Dot(way, end.normal + next.normal)) < kNear * spacing &&
                          Dot(way, next.normal) < 0 &&
                          Length(way) < kLargestFillet * spacing * Length(next.normal - end.normal);
    return isFillet ? 0 : std::min(end.GetReach(next), Length(way));
}

struct Side
{
    double width = 0; ///< of the surface at the end, up to there
    const End* next = nullptr;
};

/// A surface also counts as wide where it goes on until nothing else is within reach.
Side Follow(const TurnedEnds& ends, double way)
{
    const double spacing = ends.GetSpacing();
    const TurnedEnd* const own = &ends.GetOwn();
    Side side;
    double width = 0;
    double turn = 0;
    const TurnedEnd* first = own; // of a surface
    for (std::size_t i = 0; i < ends.Get().size(); ++i)
    {
        const auto [next, isOther] = FindNext(ends, *first, way);
        width += isOther ? GetWidth(ends, *first, *next) : Length(next->place - first->place);
        const End& from = ends.GetRise() == 0 ? *first : *own; // crests of a thread look like its roots
        const double nextTurn = isOther ? GetTurn(from.normal, next->normal) : 0;
        if (first == own)
        {
            side.width = width;
            turn = nextTurn;
        }
        else if (width >= kNarrow * spacing || turn * nextTurn < 0 ||
                 (!isOther && Length(next->place - own->place) > spacing))
        {
            const bool isTapering = ends.GetRise() != 0 && (width < kNarrow * spacing || ends.IsTurned(*first));
            const auto getLevel = [&](const TurnedEnd& end)
            { return ends.IsOn(end, *first) ? std::abs(end.normal.x) : 0; };
            const auto level = std::ranges::max_element(ends.Get(), {}, getLevel); // the first may rise into a fillet
            return {side.width, isTapering ? nullptr : getLevel(*level) > kSame ? &*level : first};
        }
        if (!isOther)
            break;
        width = GetWidth(ends, *next, *first);
        first = next;
    }
    return side;
}
std::optional<std::array<End, 2>> FindSides(const TurnedEnds& ends, bool runsAlong)
{
    if (!runsAlong && IsWide(ends))
        return std::nullopt;
    const Side one = Follow(ends, -1);
    const Side other = one.next ? Follow(ends, 1) : one;
    if (!other.next || one.width + other.width >= kMissed * ends.GetSpacing())
        return std::nullopt;
    return std::array{ends.ToStock(*one.next), ends.ToStock(*other.next)};
}

/// An arc rises over a plane that it touches by its radius times how far it turns. Inserts have chords instead, which
/// lie a bit outside. All ends on the fillet together tell it well, however near it ends.
double FindRadius(const TurnedEnds& ends, const std::array<End, 2>& sides)
{
    constexpr double kOutside = 0.0067; // in nail distances: on average
    constexpr double kStray = 0.03;     // the same, of ends from one arc
    const End& own = ends.GetOwn();
    double rises = 0;
    double turns = 0;
    for (const End& turned : ends.Get())
    {
        const End end = ends.ToStock(turned);
        const double stray = Dot(turned.place - own.place, turned.normal + own.normal);
        const auto isOnSide = [&](const End& side) { return Dot(end.normal, side.normal) > kSame; };
        if (std::abs(stray) > kStray * ends.GetSpacing() || std::ranges::any_of(sides, isOnSide))
            continue;
        for (const End& side : sides)
        {
            rises += std::abs(Dot(end.place - side.place, side.normal)) / ends.GetSpacing() - kOutside;
            turns += 1 - Dot(end.normal, side.normal);
        }
    }
    return rises / turns;
}

/// What an end shows between two faces square to the axis that are nearer to each other than the nails are, and where
/// it goes on a way. Some nails meet what is left of a fillet there, others miss it, so a wall ends the upper face. All
/// nails around the axis tell together where that is.
std::optional<End> FindInStep(TurnedEnds& ends, const Vector& way)
{
    constexpr int kTurns = 6;      // to each side
    constexpr double kApart = 3.3; // in nail distances, as all here: from one turn to the next
    constexpr double kLowest = 0.2;
    constexpr double kHighest = 1.75;
    constexpr double kLargest = 2; // fillet
    const double spacing = ends.GetSpacing();
    const TurnedEnd own = ends.GetOwn();
    const double upwards = std::copysign(1, own.normal.x);
    const auto getDistance = [&](const End& end) { return std::abs(end.place.y - own.place.y); };
    std::array<const TurnedEnd*, 2> faces{}; // the nearest ones below and above
    for (const TurnedEnd& end : ends.Get())
        if (const TurnedEnd*& face = faces[upwards * (end.place.x - own.place.x) > 0];
            upwards * end.normal.x > kSame && (!face || getDistance(end) < getDistance(*face)))
            face = &end;
    const auto [floor, top] = faces;
    const double height = floor && top ? std::abs(top->place.x - floor->place.x) / spacing : 0;
    if (!(height > kLowest && height < kHighest))
        return std::nullopt;
    std::vector<TurnedEnd> all;
    for (int i = -kTurns; i <= kTurns; ++i)
        ends.AddEnds(all, i * kApart * spacing / own.place.y, 0, true);
    const double side = std::copysign(1, floor->place.y - top->place.y);
    double rim = side * top->place.y;
    double next = side * floor->place.y;
    double foot = next;
    for (const TurnedEnd& end : all)
    {
        const double place = side * end.place.y;
        if (place < side * top->place.y || place > side * floor->place.y || !ends.IsTurned(end) ||
            upwards * end.normal.x < -kNear)
            continue;
        if (ends.IsOn(end, *top))
            rim = std::max(rim, place);
        else
            next = std::min(next, place);
        if (ends.IsOn(end, *floor))
            foot = std::min(foot, place);
    }
    const double width = (foot - rim) / spacing;
    if (rim > next || width * width + height * height > 2 * height * kLargest)
        return std::nullopt;
    const End wall{{0, side * (rim + next) / 2, 0}, {0, side, 0}, floor->data};
    return ends.MoveTo(way.x == 0 ? wall : *floor, way);
}
} // namespace

TurnedOutline::TurnedOutline(
    const qdvExtFieldWorkpiece& stock, const End& end, const Vector& way, bool runsAlong, const Axis& axis)
    : reach(runsAlong ? 3.3 : TurnedEnds::kReach) // at the border of a fillet also beyond the other one
{
    TurnedEnds ends(stock, end, reach, axis);
    const bool isTurned = ends.IsTurned(ends.GetOwn()) && !ends.GetOwn().IsLevel(); // mills leave floors, too
    const bool isOfThread = isTurned || (ends.GetOwn().isFlank && ends.GoesAround(ends.GetOwn()));
    isRound = ends.LookAround(isOfThread);
    if (isRound || isOfThread)
        shown = FindBesideThread(ends, isRound, way);
    if (isRound && !shown && ends.GetOwn().IsChamfer())
        shown = FindInStep(ends, ends.FromStock(way));
    if (!shown && (isRound || isTurned))
        sides = FindSides(ends, runsAlong);
    if (sides)
        radius = FindRadius(ends, *sides);
    isRound = isRound || sides;
    reach = std::max(reach, ends.GetFarthest());
}
} // namespace Verifier::Dual::Outline
