#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/triangulation/SweptPlaces.h"

#include <cmath>
#include <functional>
#include <optional>

namespace Verifier
{
struct qdvVertexData;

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
        float end = 2; ///< of what wasn't cut, as a share of the way
    };

    /// Nothing lies higher than the plane of what wasn't cut; it is given where the first nail stands. Heights count
    /// from the nails' base.
    SweptSection(SweptPlaces& swept, const Point& base, const Point& way, const Place& uncut, const Limits& limits);

    /// Of a plane on a way.
    static float GetFall(const Point& normal, const Point& way);

    struct Beside
    {
        Point way; ///< from the nail
        Point normal;
        const qdvVertexData* data = nullptr; ///< for boards, whose nails show it, too
        bool isOther = false;                ///< a face that the nail is none of
    };

    /// Passes side by side turn a ridge bit by bit. A nail that stands on it belongs to the side that it is more like,
    /// so that lines are whole whichever way the ridge passes. Returns nothing where it stands on none.
    /// `findBeside` tells what lies beside the nail on a way, if that may be a side. What is wider is a surface of its
    /// own.
    template <class FindBeside>
    static std::optional<Beside> FindSideOfRidge(
        const Point& normal, float widest, float leastTurn, const FindBeside& findBeside)
    {
        constexpr float kBetween = 0.2f; // both sides, and not in one of them, nor in a third one
        std::optional<Beside> side;
        float alike = 1 - leastTurn;
#pragma GCC unroll 2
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

    /// The nails at both ends know on which side of them a wall stands, or another cut begins, that they just touch.
    /// Returns false if neither is as the moves say.
    bool Correct(const Place& start, const Place& end);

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
        bool isWall = false; ///< and no surface that gets steep there
    };

    /// Straight to the tool that has left it, where that came nearest; none if that isn't known.
    Point FindInside(const Break& wall) const;

    struct Spot
    {
        float share; ///< of the way
        Place place;
    };

    /// As what all passes there have left together, and not the one that has left the spot.
    Spot Light(Spot spot) const;

    /// Through which a surface that bends between two others is lit best; the first one if it hardly does.
    Spot FindBend(const Spot& from, const Spot& to) const;

    /// Whether something is lower than the surface from one place over another one to a third one.
    bool HasGroove(const Spot& from, const Spot& bend, const Spot& to) const;

    using MoveFinder = std::function<bool(std::uint32_t moveWord)>;

    /// The place at which begins what has left the end, if others have left something behind a share of the way; else
    /// 0. Either may have touched a few places of the other one.
    std::size_t FindChange(float from, const MoveFinder& isLikeEnd) const;

    /// Exactly where that is.
    Break GetChange(std::size_t change, const MoveFinder& isLikeEnd) const;

    /// Of the steepest surface between the nails that neither of them meets.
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
