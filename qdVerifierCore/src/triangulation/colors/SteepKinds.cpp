/*
 * Samples the swept surface between two feet coarsely, then again within each step whose kind
 * differs from the last part's, and stores the result as parts from the top down. `Find` weighs
 * these parts by their overlap with a window around a height.
 */
#include "qdVerifierCore/src/triangulation/colors/SteepKinds.h"

#include <algorithm>
#include <tuple>

namespace Verifier::Dual
{
SteepKinds::SteepKinds(SweptPlaces& swept, const Vector& upper, const Vector& lower, const MoveKind& findKind)
    : m_reach(Length(lower - upper))
{
    SweptPlaces::Places uncut;
    uncut.fill({swept.GetUncutTop() - upper.z, {0, 0, 1}});
    SweptPlaces::Places places = uncut;
    swept.Lower(upper, lower, places);
    const Vector step = (lower - upper) / static_cast<float>(places.size() - 1);
    m_parts.push_back({places.front().height, findKind(places.front().moveWord)});
    const auto add = [&](const SweptPlaces::Place& before, const SweptPlaces::Place& place)
    {
        // The drop to a place counts as its kind, so the new part starts at the height before.
        if (const SurfaceKind kind = findKind(place.moveWord); kind != m_parts.back().kind)
            m_parts.push_back({before.height, kind});
    };
    for (std::size_t i = 1; i < places.size(); ++i)
    {
        if (places[i].moveWord == places[i - 1].moveWord || findKind(places[i].moveWord) == m_parts.back().kind)
            continue;
        SweptPlaces::Places between = uncut; // they tell exactly where the kind changes
        const Vector start = upper + step * static_cast<float>(i - 1);
        swept.LowerAgain(start, start + step, between);
        for (std::size_t k = 1; k < between.size(); ++k)
            add(between[k - 1], between[k]);
    }
    m_parts.push_back({places.back().height, kAnyKind});
}

SurfaceKind SteepKinds::Find(float height) const
{
    // Without any overlap the topmost kind stays, and a tie keeps the upper part. With reach 1,
    // height 5 and tops 8, 5.5 and 0, the overlaps are 0.5 and 1.5, so the second kind wins.
    std::pair most(0.0f, m_parts.front().kind);
    for (std::size_t i = 0; i + 1 < m_parts.size(); ++i)
    {
        const float top = std::min(m_parts[i].top, height + m_reach);
        const float length = top - std::max(m_parts[i + 1].top, height - m_reach);
        if (length > most.first)
            most = {length, m_parts[i].kind};
    }
    return most.second;
}
} // namespace Verifier::Dual
