#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include <cmath>
#include <functional>
#include <optional>

namespace Verifier
{
struct qdvVertexData;

/// How the surface runs from one nail to the next one, as the moves tell it. It looks at some places on the way
/// (`SweptPlaces`), finds those between which the surface breaks, that is, where it has an edge or a wall, and looks
/// again between these until the place is exact.
class SweptSection
{
public:
    using Point = SweptPlaces::Point;
    using Place = SweptPlaces::Place;

    /// How much a smooth surface may change from place to place. More is a break.
    struct Limits
    {
        float turn; ///< 1 - the cosine of the angle
        float fall;
        float end = 2;     ///< where the uncut material ends, as a share of the way
        bool bends = true; ///< whether to look for bends, which only the light of pictures needs
    };

    /// `base` is the foot of the first nail, from which heights count, and `way` leads to the next one. `uncut` is the
    /// plane of the uncut surface, above which nothing lies, given where the first nail stands.
    SweptSection(SweptPlaces& swept, const Point& base, const Point& way, const Place& uncut, const Limits& limits);

    /// How much a plane with that normal falls on a way.
    static float GetFall(const Point& normal, const Point& way);

    /// The surface beside a nail.
    struct Beside
    {
        Point way; ///< from the nail
        Point normal;
        const qdvVertexData* data = nullptr; ///< the data of that surface, for boards, whose nails show it
        bool isOther = false;                ///< whether the nail doesn't end in that face
    };

    /// Decides to which side of a ridge a nail belongs that stands just on it. Passes side by side turn a ridge bit by
    /// bit, so that some nails on it would show one side and some the other. This nail gets the side that it is more
    /// like, so that lines along the ridge are whole. Returns nothing where the nail stands on no ridge.
    ///
    /// `findBeside` tells what lies beside the nail on a way, if that may be a side of a ridge. What is wider than
    /// `widest` is a surface of its own.
    template <class FindBeside>
    static std::optional<Beside> FindSideOfRidge(
        const Point& normal, float widest, float leastTurn, const FindBeside& findBeside)
    {
        constexpr float kBetween = 0.2f; // both sides, and not in one of them, nor in a third one
        std::optional<Beside> side;
        float alike = 1 - leastTurn;
        for (const GridPoint way : {GridPoint{1, 0}, GridPoint{0, 1}})
        {
            const std::optional<Beside> before = findBeside(way * -1);
            const std::optional<Beside> behind = before ? findBeside(way) : std::nullopt;
            if (!behind)
                continue;
            const Point turn = behind->normal - before->normal;
            const auto getReach = [&](const Beside& beside) // of the nail's plane, up to that one in the same face
            {
                return beside.isOther ? 0
                                      : std::abs(Dot(beside.way, beside.normal)) / Length(Cross(normal, beside.normal));
            };
            const float cosine = Dot(before->normal, behind->normal);
            if (cosine >= alike || Dot(turn, behind->way - before->way) < 0 ||
                Dot(normal - before->normal, behind->normal - normal) < kBetween * (1 - cosine) ||
                getReach(*before) + getReach(*behind) > widest)
                continue;
            alike = cosine;
            side = Dot(normal, turn) < 0 ? before : behind;
        }
        return side;
    }

    bool IsKnown() const;

    /// Corrects both ends of the way by the nails there. A nail that just touches a wall, or the beginning of another
    /// cut, knows on which side of it it ends. Returns false if neither nail is as the moves say.
    bool Correct(const Place& start, const Place& end);

    const Place& GetStart() const { return m_places.front(); }
    const Place& GetEnd() const { return m_places.back(); }
    const Place& GetNearest(float place) const
    {
        return m_places[static_cast<std::size_t>(std::lround(place * static_cast<float>(m_places.size() - 1)))];
    }

    /// Where surfaces meet or a wall stands: between two places beside each other, given as shares of the way.
    struct Break
    {
        float from;
        float to;
        Place before;
        Place behind;
        bool isWall = false; ///< whether a wall stands there, and not a surface that gets steep
    };

    /// The direction from a wall to the tool that has left it, where that came nearest; 0 if that isn't known.
    Point FindInside(const Break& wall) const;

    struct Spot
    {
        float share; ///< of the way
        Place place;
    };

    /// Returns the spot with the normal of the surface that all passes there have left together, instead of that of a
    /// single pass.
    Spot Light(Spot spot) const;

    /// The spot at which a surface between two others bends, so that it is lit best; the first one if it hardly bends.
    Spot FindBend(const Spot& from, const Spot& to) const;

    /// Whether there is a groove in the surface that runs from one place over `bend` to a third one.
    bool HasGroove(const Spot& from, const Spot& bend, const Spot& to) const;

    using MoveFinder = std::function<bool(std::uint32_t moveWord)>;

    /// The place at which begins what has left the end, if others have left something behind a share of the way; else
    /// 0. Either may have touched a few places of the other one.
    std::size_t FindChange(float from, const MoveFinder& isLikeEnd) const;

    /// Exactly where that is.
    Break GetChange(std::size_t change, const MoveFinder& isLikeEnd) const;

    /// The steepest place between the nails, if it lies in a surface that neither of them meets.
    std::optional<Spot> FindHidden() const;

    /// Some of them may be the same.
    struct Breaks
    {
        Break first;
        Break highest;
        Break last;
    };

    /// Between surfaces with these normals, to which the nails at both ends belong.
    std::optional<Breaks> FindBreaks(const Point& from, const Point& to) const;

private:
    SweptPlaces::Places GetUncut(float from, float to) const;
    SweptPlaces::Places Look(float from, float to) const;
    float GetShare(std::size_t place) const { return static_cast<float>(place) / (m_places.size() - 1); }
    static bool IsEnd(const Place& a, const Place& b) { return (a.height > 0) != (b.height > 0); } ///< of the material
    bool IsSharp(const Point& a, const Point& b) const { return 1 - Dot(a, b) > m_limits.turn; }
    float GetDistance(const Place& plane, const Place& place, float share) const ///< of the way, behind the first one
    {
        return std::abs(Dot(m_way * share + Point{0, 0, place.height - plane.height}, plane.normal));
    }
    bool IsBreak(const Place& a, const Place& b, float step) const;
    bool IsWall(const Place& a, const Place& b, float step) const;
    std::optional<Breaks> FindSharpBreaks() const;
    bool Narrow(Break& found) const;

    SweptPlaces& m_swept;
    Point m_base;
    Point m_way;
    Place m_uncut;
    Limits m_limits;
    SweptPlaces::Places m_places;
};
} // namespace Verifier
