#include "qdVerifierCore/src/triangulation/outline/TurnedOutline.h"

#include "qdVerifierCore/src/triangulation/outline/ThreadOutline.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Verifier::Dual::Outline
{
namespace
{
/// Whether the surface at the nail end in question goes on for a nail distance.
bool IsWide(const TurnedEnds& ends)
{
    const End& own = ends.GetOwn();
    const auto isFarOn = [&](const End& end)
    { return ends.IsOn(end, own) && Length(end.place - own.place) >= ends.GetSpacing(); };
    return std::ranges::any_of(ends.Get(), isFarOn);
}

/// Finds the next surface along the outline, in one direction (1) or the other (-1). Returns the nearest nail end on it
/// and true; or the last end on the same surface and false, if no other one is within reach.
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
        if (!other.IsOn(end, kFlat, kStep * spacing) && !end.IsOnArc(other, kLeastRadius * spacing, kBeyondArc))
            nearest = distance, next = &other;
        else if (distance > farthest)
            farthest = distance, last = &other;
    }
    return next ? std::pair(next, true) : std::pair(last, false);
}

/// The distance from a place on a surface to where the next surface begins.
double GetWidth(const End& end, const End& next)
{
    return std::min(end.GetReach(next), Length(next.place - end.place));
}

/// What lies on one side of the nail end in question.
struct Side
{
    double width = 0;          ///< from the nail end to where its surface ends
    const End* next = nullptr; ///< a nail end on the next surface that is wide; null if there is none
};

/// Follows the outline to one side, past all narrow surfaces. A surface that no other one ends within reach is wide.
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
        width += isOther ? GetWidth(*first, *next) : Length(next->place - first->place);
        const double nextTurn = isOther ? GetTurn(own->normal, next->normal) : 0; // crests and roots look the same way
        if (first == own)
        {
            side.width = width;
            turn = nextTurn;
        }
        else if (width >= kNarrow * spacing || turn * nextTurn < 0 ||
                 (!isOther && Length(next->place - own->place) > spacing))
        {
            const bool isTapering = width < kNarrow * spacing || ends.IsTurned(*first);
            return {side.width, isTapering ? nullptr : first};
        }
        if (!isOther)
            break;
        width = GetWidth(*next, *first);
        first = next;
    }
    return side;
}

/// Finds `TurnedOutline::sides`.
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
} // namespace

TurnedOutline::TurnedOutline(NailsInSight& nails, const End& end, const Vector& way, bool runsAlong, const Axis& axis)
{
    const double reach = runsAlong ? 3.3 : TurnedEnds::kReach; // at the border of a fillet also beyond the other one
    TurnedEnds ends(nails, end, reach, axis);
    const bool isTurned = ends.IsTurned(ends.GetOwn()) && !ends.GetOwn().IsLevel(); // mills leave floors, too
    const bool isOfThread = isTurned || (ends.GetOwn().isFlank && ends.GoesAround(ends.GetOwn()));
    const bool isRound = ends.LookAround(isOfThread);
    if (isRound || isOfThread)
        shown = FindBesideThread(ends, isRound, way);
    if (!shown && (isRound || isOfThread) && ends.GetRise() != 0)
        sides = FindSides(ends, runsAlong);
}
} // namespace Verifier::Dual::Outline
