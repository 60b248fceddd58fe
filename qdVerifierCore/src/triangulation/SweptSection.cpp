/*
 * Examines the surface along a short way, at evenly spaced places that start on the uncut plane
 * and are lowered by the moves. Breaks are sought between neighbouring places, where the surface
 * has an edge or a step, and then narrowed by sampling that stretch again with only the moves
 * found on both sides. Positions are shares of the way, from 0 at the base to 1 at its end.
 */
#include "qdVerifierCore/src/triangulation/SweptSection.h"

#include "qdVerifierCore/src/nails/FollowWall.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
// `m_places` is filled from the members before it and then lowered while `m_isKnown` is set, so
// the members must be declared in this order. The section is known only if the moves could be
// followed and each place has got a height.
SweptSection::SweptSection(SweptPlaces& swept, std::span<const std::uint32_t> moveWords, std::uint32_t lastWord,
    const Point& base, const Point& way, const Place& uncut, const Limits& limits)
    : m_base(base),
      m_way(way),
      m_uncut(uncut),
      m_limits(limits),
      m_places(GetUncut(0, 1)),
      m_isKnown(swept.Lower(moveWords, lastWord, base, base + way, m_places) &&
                std::ranges::all_of(m_places, [](const Place& place) { return place.height < SweptPlaces::kUnknown; }))
{
}

SweptPlaces::Places SweptSection::GetUncut(float from, float to) const
{
    SweptPlaces::Places places;
    const float fall = GetFall(m_uncut);
    const float step = (to - from) / (places.size() - 1);
    for (std::size_t i = 0; i < places.size(); ++i)
    {
        places[i] = m_uncut;
        places[i].height -= fall * (from + step * static_cast<float>(i));
    }
    return places;
}

/// There only those moves count that have left the places beside.
SweptPlaces::Places SweptSection::Look(const Break& at) const
{
    SweptPlaces::Places places = GetUncut(at.from, at.to);
    // A place without a move is still uncut, which `GetUncut` has covered already. If both sides
    // have the same move, it is applied once.
    for (SweptPlaces::Move* const move : {at.before.move, at.behind.move == at.before.move ? nullptr : at.behind.move})
        if (move)
            SweptPlaces::Lower(*move, m_base + m_way * at.from, m_base + m_way * at.to, places);
    return places;
}

/// Of the plane at a place, on the whole way.
float SweptSection::GetFall(const Place& place) const
{
    // Positive where the surface goes down along the way. Normal (0.6, 0, 0.8) and way (1, 0, 0)
    // give 0.6 / 0.8 = 0.75, if 0.8 is above `kUprightWall`. That limit keeps the divisor from
    // vanishing at upright walls.
    return Dot(place.normal, m_way) / std::max(place.normal.z, kUprightWall);
}

bool SweptSection::IsBreak(const Place& a, const Place& b, float step) const
{
    if (std::max(a.height, b.height) >= SweptPlaces::kUnknown)
        return false;
    const float fall = a.height - b.height;
    const auto getGap = [&](const Place& known) { return std::abs(fall - GetFall(known) * step); };
    // Without a sharp edge it is a break only if neither plane explains the fall. If the height
    // falls by 0.5 where the planes predict 0.1 and 0.45, the gaps are 0.4 and 0.05, and 0.05 is
    // compared with the limit.
    return IsSharp(a, b) || std::min(getGap(a), getGap(b)) > m_limits.fall;
}

// Finds the place farthest in height from the straight line between two spots, which may come in
// either order. Returns `from` if no place between them is off that line.
SweptSection::Spot SweptSection::FindBend(const Spot& from, const Spot& to) const
{
    const std::size_t last = m_places.size() - 1;
    Spot bend = from;
    float most = 0;
    for (std::size_t i = 0; i <= last; ++i)
    {
        const float share = static_cast<float>(i) / last;
        // Leaves only places strictly between the spots. If both have the same share, it skips
        // every place, so the division below never gets a zero.
        if ((share - from.share) * (share - to.share) >= 0)
            continue;
        const float straight =
            std::lerp(from.place.height, to.place.height, (share - from.share) / (to.share - from.share));
        if (const float distance = std::abs(m_places[i].height - straight); distance > most)
        {
            most = distance;
            bend = {share, m_places[i]};
        }
    }
    return bend;
}

std::optional<std::pair<SweptSection::Break, SweptSection::Break>> SweptSection::FindBreaks() const
{
    const std::size_t end = m_places.size() - 1;
    const float step = 1.0f / end;
    const auto isBreak = [&](std::size_t i) { return IsBreak(m_places[i], m_places[i + 1], step); };
    const auto getBreak = [&](std::size_t i) -> Break {
        return {i * step, (i + 1) * step, m_places[i], m_places[i + 1]};
    };
    for (std::size_t i = 0; i < end; ++i)
    {
        Break first = getBreak(i);
        if (!isBreak(i) || (!Narrow(first, true) && !IsSharp(first.before, first.behind)))
            continue; // what only falls steeply is round there
        // Searches from the far end for the last break. If there is no other, `k` stops at `i` and
        // both results are the same break.
        std::size_t k = end - 1;
        while (k > i && !isBreak(k))
            --k;
        Break last = k > i ? getBreak(k) : first;
        if (k > i)
            Narrow(last, false);
        return std::pair(first, last);
    }
    return std::nullopt;
}

/// Places farther away tell better how the surfaces look beside it. Returns false if there is none from near.
bool SweptSection::Narrow(Break& found, bool isFirst) const
{
    constexpr float kMargin = 0.01f; // of a step: an edge may lie exactly at a place
    const float margin = kMargin * (found.to - found.from);
    found.from -= margin;
    found.to += margin;
    const SweptPlaces::Places places = Look(found);
    const std::size_t last = places.size() - 1;
    const float step = (found.to - found.from) / last;
    std::size_t i = isFirst ? 0 : last - 1;
    // Going backwards past 0, the unsigned `i` wraps to a huge value, which ends the loop and
    // counts as not found below.
    while (i < last && !IsBreak(places[i], places[i + 1], step))
        i += isFirst ? 1 : -1;
    if (i >= last)
        return false;
    found.from += step * i;
    found.to = found.from + step;
    found.before.height = places[i].height;
    found.behind.height = places[i + 1].height;
    return true;
}
} // namespace Verifier
