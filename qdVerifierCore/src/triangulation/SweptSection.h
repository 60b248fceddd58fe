#pragma once

#include "qdVerifierCore/src/triangulation/SweptPlaces.h"

#include <cmath>
#include <optional>
#include <utility>

namespace Verifier
{
/// How the surface runs from one nail to the next one, as moves tell it.
class SweptSection
{
public:
    using Point = SweptPlaces::Point;
    using Place = SweptPlaces::Place;

    /// What one smooth surface doesn't do.
    struct Limits
    {
        float turn; ///< 1 less the cosine of the angle
        float fall;
    };

    /// Nothing lies higher than the plane of what wasn't cut; it is given where the first nail stands. The moves are
    /// sorted, later ones count up to the last word, and heights count from the nails' base.
    SweptSection(SweptPlaces& swept, std::span<const std::uint32_t> moveWords, std::uint32_t lastWord,
        const Point& base, const Point& way, const Place& uncut, const Limits& limits);

    bool IsKnown() const { return m_isKnown; }
    const Place& GetStart() const { return m_places.front(); }
    const Place& GetEnd() const { return m_places.back(); }
    const Place& GetNearest(float place) const
    {
        return m_places[static_cast<std::size_t>(std::lround(place * static_cast<float>(m_places.size() - 1)))];
    }

    /// Where surfaces meet, or a wall stands: places beside each other, as shares of the way.
    struct Break
    {
        float from;
        float to;
        Place before;
        Place behind;
    };
    struct Spot
    {
        float share; ///< of the way
        Place place;
    };

    /// The one farthest from the straight line between two others; the first one if there is none.
    Spot FindBend(const Spot& from, const Spot& to) const;

    /// The first and the last one, which may be the same.
    std::optional<std::pair<Break, Break>> FindBreaks() const;

private:
    SweptPlaces::Places GetUncut(float from, float to) const;
    SweptPlaces::Places Look(const Break& at) const;
    float GetFall(const Place& place) const;
    bool IsSharp(const Place& a, const Place& b) const { return 1 - Dot(a.normal, b.normal) > m_limits.turn; }
    bool IsBreak(const Place& a, const Place& b, float step) const;
    bool Narrow(Break& found, bool isFirst) const;

    Point m_base;
    Point m_way;
    Place m_uncut;
    Limits m_limits;
    SweptPlaces::Places m_places;
    bool m_isKnown;
};
} // namespace Verifier
