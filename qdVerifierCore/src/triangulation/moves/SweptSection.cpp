/*
 * Examines the surface that moves have left along one line between two nails, to tell where it
 * breaks, bends, hides something or passes from one move to another. The constructor lowers evenly
 * spaced places from the uncut stock, and `Correct` can then fit both ends to the nails. The other
 * methods search these coarse places first and call `Look` for closer ones around what they have
 * found. As `Look` relies on what `m_swept` has kept from its last line, no other line may be
 * lowered there in the meantime.
 */
#include "qdVerifierCore/src/triangulation/moves/SweptSection.h"

#include "qdVerifierCore/src/nails/FollowWall.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace Verifier
{
// `GetUncut` already reads `m_findUncut` and `m_limits`, so both must be initialized before
// `m_places`.
SweptSection::SweptSection(
    SweptPlaces& swept, const Point& base, const Point& way, UncutFinder findUncut, const Limits& limits)
    : m_swept(swept),
      m_base(base),
      m_way(way),
      m_findUncut(std::move(findUncut)),
      m_limits(limits),
      m_places(GetUncut(0, 1))
{
    swept.Lower(base, base + way, m_places);
}

// Takes the uncut stock as a plane. With the normal (0.6, 0, 0.8) and the way (1, 0, 0), it falls
// by 0.6 / 0.8 = 0.75 on the whole line, so half-way it is 0.375 lower.
SweptSection::SweptSection(
    SweptPlaces& swept, const Point& base, const Point& way, const Place& uncut, const Limits& limits)
    : SweptSection(
          swept, base, way,
          [uncut, fall = GetFall(uncut.normal, way)](float share) -> Place {
              return {uncut.height - fall * share, uncut.normal};
          },
          limits)
{
}

SweptPlaces::Places SweptSection::GetUncut(float from, float to) const
{
    SweptPlaces::Places places;
    for (std::size_t i = 0; i < places.size(); ++i)
    {
        const float share = from + (to - from) * GetShare(i);
        places[i] = m_findUncut(share);
        // From `m_limits.end` on there is no stock above the line, whatever the finder says. The
        // normal stays.
        if (share >= m_limits.end)
            places[i].height = 0;
    }
    return places;
}

// Starts from the uncut stock again, as moves can only lower places. Shares outside 0 to 1 are
// allowed: they get the places at the ends, as does a share of exactly 0 or 1, so that a closer
// look agrees with what `Correct` has set there.
SweptPlaces::Places SweptSection::Look(float from, float to) const
{
    SweptPlaces::Places places = GetUncut(from, to);
    m_swept.LowerAgain(m_base + m_way * from, m_base + m_way * to, places);
    for (std::size_t i = 0; i < places.size(); ++i)
        if (const float share = std::lerp(from, to, GetShare(i)); share <= 0)
            places[i] = m_places.front();
        else if (share >= 1)
            places[i] = m_places.back();
    return places;
}

bool SweptSection::Correct(const Place& start, const Place& end)
{
    const auto correct = [this](Place& place, const Place& nail)
    {
        // The difference in height times normal.z is the distance from the surface: on a wall with
        // normal.z = 0.2, a nail that is 0.1 higher is only 0.02 away.
        const bool isRight = std::abs(place.height - nail.height) * place.normal.z <= m_limits.fall;
        // If the place fits the nail, it keeps its computed height and piece, and takes just the
        // normal and the move from the nail.
        if (!isRight || IsEnd(place, nail) || IsSharp(place.normal, nail.normal))
            place = nail;
        place.normal = nail.normal;
        place.moveWord = nail.moveWord;
        return isRight;
    };
    // Both ends must be corrected, so the first result is stored: with the operands of `||`
    // swapped, a right start would leave the end as it was.
    const bool isStartRight = correct(m_places.front(), start);
    return correct(m_places.back(), end) || isStartRight;
}

// The fall of a plane over the whole way. The lower bound for normal.z limits it at walls that are
// nearly upright.
float SweptSection::GetFall(const Point& normal, const Point& way)
{
    return Dot(normal, way) / std::max(normal.z, kUprightWall);
}

// Compares the places strictly between `from` and `to` with two straight lines that meet at
// `bend`. If `bend` equals `from`, only the second line is used, so neither division is by zero.
// Places above the lines don't matter.
bool SweptSection::HasGroove(const Spot& from, const Spot& bend, const Spot& to) const
{
    for (std::size_t i = 0; i < m_places.size(); ++i)
    {
        const float share = GetShare(i);
        if (share <= from.share || share >= to.share)
            continue;
        const auto& [start, end] = share < bend.share ? std::tie(from, bend) : std::tie(bend, to);
        const float height =
            std::lerp(start.place.height, end.place.height, (share - start.share) / (end.share - start.share));
        // Turns the vertical gap into a distance from the surface. The larger value counts, so a
        // level floor between steep ends is measured with its full depth.
        const float level = std::max(m_places[i].normal.z, std::min(start.place.normal.z, end.place.normal.z));
        if ((height - m_places[i].height) * level > m_limits.fall)
            return true;
    }
    return false;
}

bool SweptSection::IsBetweenSteps() const
{
    const auto isOnStep = [this](const Place& end)
    {
        if (end.moveWord == 0)
            return end.normal.z == 1;
        const ToolWays::Cutter* const cutter = m_swept.GetWays()->FindCutter(end.moveWord);
        // The cutter must reach as low near its rim as at 0, so that it leaves a level floor but
        // for a narrow flank. Uncut stock counts only if it is exactly level.
        return cutter && cutter->GetLeastHeight(cutter->radius - GetWidestFlank()) == cutter->GetLeastHeight(0);
    };
    return GetStart().height - GetEnd().height > m_limits.fall && isOnStep(GetStart()) && isOnStep(GetEnd());
}

// Walks down the line and joins breaks to steps, which are parted by level ledges. The answer is
// no if a ledge wider than `m_limits.fall` lies between two neighbouring steps that are both
// higher than `high`, or if a smooth flank gets too wide. Widths are measured along `across`.
bool SweptSection::HasOnlyLowSteps(const Break& first, const Break& last, const Point& across, float high) const
{
    constexpr float kLevel = 0.995f; // ledges along a helix lean a little
    const float width = std::abs(Dot(m_way, across));
    const auto isLevel = [](const Place& place) { return place.normal.z >= kLevel; };
    const auto isHigh = [high](const Break& step) { return step.before.height - step.behind.height > high; };
    Break above = first;
    Break step = first;
    bool isLedgeSeen = false;
    // Judges the ledge between the last two steps. The first call compares `first` with itself,
    // where the width isn't positive, so it finds none.
    const auto endStep = [&]
    {
        isLedgeSeen |= (step.from - above.to) * width > m_limits.fall && isHigh(above) && isHigh(step);
        above = step;
    };
    const auto add = [&](const Break& next)
    {
        if (isLevel(next.before))
        {
            endStep();
            step = next;
        }
        step.to = next.to; // a step goes on down its flank, up to the next ledge
        step.behind = next.behind;
    };
    float flank = 0;
    for (std::size_t i = 0; i + 1 < m_places.size(); ++i)
    {
        const Break next{GetShare(i), GetShare(i + 1), m_places[i], m_places[i + 1]};
        const bool isSmooth = !IsBreak(next.before, next.behind, GetShare(1));
        const bool isLedge = isSmooth && isLevel(next.before) && isLevel(next.behind);
        // Adds up the width of smooth, sloping stretches that follow each other. A break or a
        // ledge begins the sum anew.
        flank = isSmooth && !isLedge ? flank + GetShare(1) * width : 0;
        if (flank > GetWidestFlank())
            return false;
        if (!isLedge && next.from >= first.to && next.to <= last.from)
            add(next);
    }
    // The loop stops before the last break, so it is added here, and the step that it ends or
    // begins still has to be judged.
    add(last);
    endStep();
    return !isLedgeSeen;
}

bool SweptSection::IsBreak(const Place& a, const Place& b, float step) const
{
    // Where no known move has been, the height is only a mark, and a difference from it says
    // nothing.
    if (std::max(a.height, b.height) >= SweptPlaces::kUnknown)
        return false;
    return IsEnd(a, b) || IsSharp(a.normal, b.normal) || IsWall(a, b, step);
}

/// Whether neither of two places lies in the plane of the other one. `step` is the share of the line between them.
bool SweptSection::IsWall(const Place& a, const Place& b, float step) const
{
    const float fall = a.height - b.height;
    const auto isOffPlane = [&](const Place& known)
    {
        // The distance of one place from the plane of the other. With the normal (0.6, 0, 0.8),
        // the way (1, 0, 0) and a step of 0.1, a fall of 0.075 gives 0.06 - 0.06 = 0. The lower
        // bound keeps differences in height from vanishing when the normal is nearly horizontal.
        const float gap = fall * std::max(known.normal.z, 1 / kSteepest) - Dot(known.normal, m_way) * step;
        return std::abs(gap) > m_limits.fall;
    };
    return isOffPlane(a) && isOffPlane(b);
}

// Replaces the normal only where several passes have made the surface, so that their scallops
// count as one smooth surface. Otherwise the spot keeps its own.
SweptSection::Spot SweptSection::Light(Spot spot) const
{
    const Point point = m_base + m_way * spot.share + Point{0, 0, spot.place.height};
    if (const auto light = m_swept.FindLight(point, spot.place.normal, {Length(m_way)}); light && !light->isOfOnePass)
        spot.place.normal = light->normal;
    return spot;
}

// Returns the place at which the line should be split so that light changing evenly along both
// parts comes closest to the real one. `from` itself means that no split gains enough.
SweptSection::Spot SweptSection::FindBend(const Spot& from, const Spot& to) const
{
    if (!m_limits.bends || std::min(from.place.normal.z, to.place.normal.z) == 1) // between floors, light is even
        return from;
    const auto getLength = [this](const Spot& a, const Spot& b) {
        return Length(m_way * (b.share - a.share) + Point{0, 0, b.place.height - a.place.height});
    };
    const Spot start = Light(from);
    const Spot end = Light(to);
    const auto isBetween = [](const Spot& spot, const Spot& a, const Spot& b)
    { return (spot.share - a.share) * (spot.share - b.share) < 0; };
    bool isLit = false;              // whether there are scallops, which aren't lit one by one
    constexpr std::size_t kStep = 4; // the light changes less than the surface
    std::array<Spot, (std::tuple_size_v<SweptPlaces::Places> - 1) / kStep + 1> known;
    for (std::size_t i = 0; i < known.size(); ++i)
    {
        // Places outside the stretch keep their normals, so they can't set `isLit`.
        known[i] = {GetShare(kStep * i), m_places[kStep * i]};
        if (isBetween(known[i], from, to))
            known[i] = Light(known[i]);
        isLit |= known[i].place.normal != m_places[kStep * i].normal;
    }
    const auto getError = [&](const Spot& a, const Spot& b) // of the light, if it changes evenly from a to b
    {
        // Without scallops, the error is length times change of the normal. For a length of 1 and
        // a change of 0.4 that is 0.4; split in the middle into two changes of 0.2, it is 2 * 0.5
        // * 0.2 = 0.2. With scallops, it is the largest sum of deviations from an even change on
        // the way.
        float error = isLit ? 0 : getLength(a, b) * Length(b.place.normal - a.place.normal);
        Point sum; // scallops add up to nothing
        for (std::size_t i = 1; isLit && i < known.size(); ++i)
            if (isBetween(known[i], a, b))
            {
                const float before = getLength(a, known[i]);
                const float share = before / (before + getLength(known[i], b));
                const Point even = a.place.normal * (1 - share) + b.place.normal * share;
                sum += (known[i].place.normal - even) * getLength(known[i - 1], known[i]);
                error = std::max(error, Length(sum));
            }
        return error;
    };
    Spot bend = from;
    // A bend must beat the undivided line by this margin. If nothing is left after subtracting it,
    // the search doesn't even begin.
    float leastError = getError(start, end) - (isLit ? 0.5f : 2) * m_limits.fall;
    const auto look = [&](const SweptPlaces::Places& places, float first, float last)
    {
        for (std::size_t i = 0; i < places.size() && leastError > 0; ++i)
        {
            const Spot rough{std::lerp(first, last, GetShare(i)), places[i]};
            if (!isBetween(rough, from, to))
                continue;
            const Spot spot = isLit ? Light(rough) : rough;
            if (const float error = getError(start, spot) + getError(spot, end); error < leastError)
            {
                leastError = error;
                // The light serves only for comparing: the result keeps the normal of the surface.
                bend = rough;
            }
        }
    };
    look(m_places, 0, 1);
    // Searches again within one spacing on both sides of the rough bend. `leastError` stays, so a
    // closer place wins only if it is better.
    if (bend.share != from.share)
    {
        const float first = std::max(bend.share - GetShare(1), 0.0f);
        const float last = std::min(bend.share + GetShare(1), 1.0f);
        look(Look(first, last), first, last);
    }
    return bend;
}

// Finds a place that lies in the plane of neither end, and so belongs to a surface that the ends
// don't show. Of several such places the steepest is returned, and the first one of those equally
// steep.
std::optional<SweptSection::Spot> SweptSection::FindHidden() const
{
    std::optional<Spot> hidden;
    const auto isInPlane = [&](std::size_t i, const Place& end, float share)
    { return GetDistance(end, m_places[i], share) <= m_limits.fall; };
    for (std::size_t i = 1; i + 1 < m_places.size(); ++i)
        if (const float share = GetShare(i); !isInPlane(i, GetStart(), share) && !isInPlane(i, GetEnd(), share - 1) &&
                                             (!hidden || m_places[i].normal.z < hidden->place.normal.z))
            hidden = Spot{share, m_places[i]};
    return hidden;
}

// Returns the first place of the part that belongs to the end, or 0 if there is no change behind
// `from`. Stray places are outvoted: for moves A A A B A B B B B, the lead is 4 at place 5 and
// again 4 at place 3, which isn't more, so the result is 5. With a second B at place 2, the lead
// there is 5, and the result is 2.
std::size_t SweptSection::FindChange(float from, const MoveFinder& isLikeEnd) const
{
    const std::size_t last = m_places.size() - 1;
    const auto first = static_cast<std::size_t>(std::ceil(from * last));
    std::size_t change = 0;
    bool isLike = true;
    int lead = 0; // how many more places from here to the end look like the end than don't
    int most = 0;
    for (std::size_t i = last; i > first; --i)
    {
        lead += isLike ? 1 : -1;
        // `isLikeEnd` is asked only where the move changes, as its answer holds for the whole run.
        if (m_places[i - 1].moveWord != m_places[i].moveWord)
            isLike = isLikeEnd(m_places[i - 1].moveWord);
        if (isLike || lead <= most)
            continue;
        most = lead;
        change = i;
    }
    return change;
}

// Places the change exactly, between the places `change - 1` and `change`. So `change` must not be
// 0, which `FindChange` returns if it finds none.
SweptSection::Break SweptSection::GetChange(std::size_t change, const MoveFinder& isLikeEnd) const
{
    const SweptPlaces::Places places = Look(GetShare(change - 1), GetShare(change));
    std::size_t near = places.size() - 1;
    while (near > 1 && isLikeEnd(places[near - 1].moveWord))
        --near;
    const float share = std::lerp(GetShare(change - 1), GetShare(change), GetShare(near));
    return {share, share, places[near - 1], places[near]};
}

// Returns the horizontal direction from the foot of a wall to the nearest path of the tool that
// has cut it, which leads away from the material. Without a known piece, all pieces of the move
// are compared.
SweptSection::Point SweptSection::FindInside(const Break& wall) const
{
    using Pieces = std::span<const ToolWays::Piece>;
    const auto& [height, normal, piece, moveWord] = wall.behind; // without the piece if `Correct` has set the place
    const Point foot = m_base + m_way * wall.to;
    Point inside;
    for (const ToolWays::Piece& way : piece ? Pieces(piece, 1) : m_swept.GetWays()->FindCut(moveWord).pieces)
        if (const Point nearest = way.FindNearest(foot) - foot;
            inside == Point() || std::hypot(nearest.x, nearest.y) < Length(inside))
            inside = {nearest.x, nearest.y, 0};
    return Normalized(inside);
}

/// Passes side by side may have made a ridge of many small edges. Then it is one break, where the surface has turned by
/// half. If a single edge turns it by more than that, the break is there.
std::optional<SweptSection::Breaks> SweptSection::FindBreaks(const Point& from, const Point& to) const
{
    constexpr float kAside = 0.3f;     // sine of an angle: lines nearly along a ridge may seem to lead into a hollow
    constexpr float kRoundest = 1.75f; // nail distances: with a larger radius it isn't a ridge, but a round surface
    const std::optional<Breaks> sharp = FindSharpBreaks();
    const auto isRidge = [this](const Point& a, const Point& b)
    { return Dot(b - a, m_way) >= -kAside * std::hypot(b.x - a.x, b.y - a.y) * Length(m_way); };
    const auto isHollow = [&](const Break& found) { return !isRidge(found.before.normal, found.behind.normal); };
    if (std::ranges::count(m_places, 0u, &Place::moveWord) > 0 ||
        (sharp && (sharp->highest.isWall || isHollow(sharp->first) || isHollow(sharp->last))))
        return sharp;
    const bool isOnRidge = GetStart().normal != from || GetEnd().normal != to;
    if (!IsSharp(from, to))
        return isOnRidge ? std::nullopt : sharp;
    // Turns are compared by 1 - cosine. Between sides that are 90 degrees apart, a single edge
    // counts as the break if it turns by more than 60 degrees, since 2 * (1 - 0.5) = 1 - 0.
    if (!isRidge(from, to) ||
        (sharp && !isOnRidge && sharp->first.to >= sharp->last.to &&
            2 * (1 - Dot(sharp->first.before.normal, sharp->last.behind.normal)) > 1 - Dot(from, to)))
        return sharp;
    const auto findHalf = [&](const SweptPlaces::Places& places) // the last place that has turned by less than half
    {
        const auto isBehind = [&](const Place& place) { return Dot(place.normal, to - from) > 0; };
        // Leaving out the first and last place keeps the result between 0 and the last but one, so
        // there is always a next place.
        return std::find_if(places.begin() + 1, places.end() - 1, isBehind) - places.begin() - 1;
    };
    const std::size_t near = findHalf(m_places);
    const SweptPlaces::Places places = Look(GetShare(near), GetShare(near + 1));
    const std::size_t half = findHalf(places);
    const float share = std::lerp(GetShare(near), GetShare(near + 1), GetShare(half));
    const float depth = std::min(GetDistance({GetStart().height, from}, places[half], share),
        GetDistance({GetEnd().height, to}, places[half], share - 1));
    // The middle of an arc that turns by an angle a is r * (1 - cos(a / 2)) away from both sides,
    // or about r * (1 - cos a) / 4. So with sides 60 degrees apart, a depth of 0.25 lengths gives
    // a radius of 4 * 0.25 / 0.5 = 2 lengths, which is too round.
    if (4 * depth > kRoundest * Length(m_way) * (1 - Dot(from, to))) // radius of the circle that touches both sides
        return sharp;
    Break ridge{share, share, places[half], places[half]};
    ridge.before.normal = from;
    ridge.behind.normal = to;
    return Breaks{ridge, ridge, ridge};
}

// Searches for the first break from the start and for the last one from the end, then for the
// greatest fall from one to the other. If the highest is neither of these two, it isn't narrowed
// and spans a whole spacing.
std::optional<SweptSection::Breaks> SweptSection::FindSharpBreaks() const
{
    const std::size_t end = m_places.size() - 1;
    const float step = 1.0f / end;
    const auto isBreak = [&](std::size_t i) { return IsBreak(m_places[i], m_places[i + 1], step); };
    const auto getBreak = [&](std::size_t i) -> Break {
        return {GetShare(i), GetShare(i + 1), m_places[i], m_places[i + 1]};
    };
    const auto getFall = [&](std::size_t i) { return m_places[i].height - m_places[i + 1].height; };
    for (std::size_t i = 0; i < end; ++i)
    {
        Break first = getBreak(i);
        if (!isBreak(i) || (!Narrow(first) && !IsSharp(first.before.normal, first.behind.normal)))
            continue; // seen from nearby, it is a round surface that falls steeply
        std::size_t k = end - 1;
        Break last;
        while (k > i && !(isBreak(k) && Narrow(last = getBreak(k))))
            --k;
        if (k == i)
            last = first;
        std::size_t highest = i;
        for (std::size_t j = i + 1; j <= k; ++j)
            if (getFall(j) > getFall(highest))
                highest = j;
        return Breaks{first, highest == i ? first : highest == k ? last : getBreak(highest), last};
    }
    return std::nullopt;
}

/// Finds exactly where a break is, from places that lie closer together. Returns false if these show no break.
bool SweptSection::Narrow(Break& found) const
{
    constexpr float kMargin = 0.01f; // share of the stretch: an edge may lie exactly at its end
    const float from = found.from;
    const float to = found.to;
    const float start = from - kMargin * (to - from);
    const float end = to + kMargin * (to - from);
    const SweptPlaces::Places places = Look(start, end);
    const std::size_t last = places.size() - 1;
    const float step = (end - start) / last;
    const auto isBreak = [&](std::size_t i) { return IsBreak(places[i], places[i + 1], step); };
    std::size_t first = 0;
    while (first < last && !isBreak(first))
        ++first;
    if (first == last)
        return false;
    std::size_t behind = last;
    while (!isBreak(behind - 1))
        --behind;
    // The search began a little outside the stretch, so the result is brought back into it.
    found.from = std::clamp(start + step * first, from, to);
    found.to = std::clamp(start + step * behind, from, to);
    found.before = places[first];
    found.behind = places[behind];
    // A steep slope also falls between two places, so only what exceeds twice that makes a wall.
    // If the slopes fall by 1 on the whole way and the break is 0.02 wide, 0.04 is taken off: a
    // drop of 0.5 leaves 0.46 to compare with the limit.
    const float steepest = std::min(
        kSteepest * Length(m_way), std::max(GetFall(found.before.normal, m_way), GetFall(found.behind.normal, m_way)));
    found.isWall = found.before.height - found.behind.height - 2 * steepest * step * (behind - first) > m_limits.fall;
    // The point lies half-way up the wall. Below, it is shifted a fifth of the limit towards the
    // tool's path.
    const Point middle = m_base + m_way * found.to + Point(0, 0, (found.before.height + found.behind.height) / 2);
    if (found.isWall && found.behind.moveWord != 0) // later moves may have taken a thin film off the wall
        found.behind.moveWord =
            m_swept.FindFirst(middle + FindInside(found) * (m_limits.fall / 5), found.behind.moveWord, m_limits.fall);
    return true;
}
} // namespace Verifier
