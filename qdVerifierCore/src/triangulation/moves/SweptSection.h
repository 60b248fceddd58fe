#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

namespace Verifier
{
struct qdvVertexData;

/// How the surface runs between two neighbouring nails, computed from the moves that have cut there:
/// 1. `SweptPlaces` computes height and normal at places that lie evenly on the line from one nail to the next.
/// 2. Where two neighbouring places can't lie in one smooth surface, there is a break between them: an edge or a wall.
/// 3. The stretch between these two is computed again, with as many places, to know the break exactly.
///
///     nail          nail
///      |__.__.        |       . place
///      |     |<-break |
///      |     |__.__.__|
///
/// Positions on the line are shares of it: 0 is the first nail, 1 the second one.
class SweptSection
{
public:
    using Point = SweptPlaces::Point;
    using Place = SweptPlaces::Place;

    /// How much a smooth surface may change from one place to the next. More is a break.
    struct Limits
    {
        float turn;        ///< of the normal: 1 - the cosine of the angle
        float fall;        ///< how far a place may lie above or below the plane of the other one
        float end = 2;     ///< the share of the line at which the uncut stock ended, if it did
        bool bends = true; ///< whether `FindBend` looks for bends, which only the light of pictures needs
    };

    /// Tells the surface of the uncut stock at a share of the line.
    using UncutFinder = std::function<Place(float share)>;

    /// `base` is the foot of the first nail, from which heights count; `way` leads to the foot of the second one.
    SweptSection(SweptPlaces& swept, const Point& base, const Point& way, UncutFinder findUncut, const Limits& limits);

    /// The same where the uncut stock is a plane. `uncut` is its place at the first nail.
    SweptSection(SweptPlaces& swept, const Point& base, const Point& way, const Place& uncut, const Limits& limits);

    /// How far a plane with that normal falls along a level vector.
    static float GetFall(const Point& normal, const Point& way);

    /// The surface in which the neighbour of a nail ends.
    struct Beside
    {
        Point way; ///< from the end of the nail to that of its neighbour
        Point normal;
        const qdvVertexData* data = nullptr; ///< what the neighbour knows of its surface; only three boards need it
        bool isOther = false;                ///< whether that surface surely isn't the one in which the nail ends
    };

    /// Decides to which side of a ridge a nail belongs that ends right on it. Passes side by side round a ridge a
    /// little, so the normals of such nails are any between those of both sides, and a line along the ridge would have
    /// gaps. The nail gets the side whose normal is more like its own. Returns nothing if it ends on no ridge.
    ///
    /// `findBeside` returns the surface of the neighbour in a direction of the grid, if that may be a side of a ridge.
    /// What is rounded more than `widest` across is a surface of its own.
    template <class FindBeside>
    static std::optional<Beside> FindSideOfRidge(
        const Point& normal, float widest, float leastTurn, const FindBeside& findBeside)
    {
        constexpr float kBetween = 0.2f; // how clearly the nail's normal lies between those of both sides
        std::optional<Beside> side;
        float bluntest = 1 - leastTurn; // cosine between both sides
        for (const GridPoint way : {GridPoint{1, 0}, GridPoint{0, 1}})
        {
            const std::optional<Beside> before = findBeside(way * -1);
            const std::optional<Beside> behind = before ? findBeside(way) : std::nullopt;
            if (!behind)
                continue;
            const Point turn = behind->normal - before->normal;
            const auto getWidth = [&](const Beside& beside) // of the nail's plane, up to where it meets the neighbour's
            {
                return beside.isOther ? 0
                                      : std::abs(Dot(beside.way, beside.normal)) / Length(Cross(normal, beside.normal));
            };
            const float cosine = Dot(before->normal, behind->normal);
            if (cosine >= bluntest || Dot(turn, behind->way - before->way) < 0 ||
                Dot(normal - before->normal, behind->normal - normal) < kBetween * (1 - cosine) ||
                getWidth(*before) + getWidth(*behind) > widest)
                continue;
            bluntest = cosine;
            side = Dot(normal, turn) < 0 ? before : behind;
        }
        return side;
    }

    /// Whether known moves, or the uncut stock, tell the surface at all places.
    bool IsKnown() const
    {
        return std::ranges::all_of(m_places, [](const Place& place) { return place.height < SweptPlaces::kUnknown; });
    }

    /// Whether nobody has cut anywhere on the line. The uncut stock may have edges of its own there.
    bool IsUncut() const
    {
        return std::ranges::all_of(m_places, [](const Place& place) { return place.moveWord == 0; });
    }

    /// Corrects the first and the last place by what the nails there know. A nail that just touches a wall, or the
    /// beginning of another cut, knows on which side of it it ends. Returns false if the moves are wrong at both nails.
    bool Correct(const Place& start, const Place& end);

    const Place& GetStart() const { return m_places.front(); }
    const Place& GetEnd() const { return m_places.back(); }
    const Place& GetNearest(float share) const
    {
        return m_places[static_cast<std::size_t>(std::lround(share * static_cast<float>(m_places.size() - 1)))];
    }

    /// An edge or a wall, between two neighbouring places.
    struct Break
    {
        float from; ///< the share at which the place before it lies
        float to;
        Place before;
        Place behind;
        bool isWall = false; ///< whether it is a wall, and no edge
    };

    /// The level direction from a wall to the tool that has cut it, when that was nearest; 0 if no tool is known.
    Point FindInside(const Break& wall) const;

    struct Spot
    {
        float share; ///< of the line, at which the place lies
        Place place;
    };

    /// Returns the spot with the normal for lighting it, which is that of a surface without scallops.
    Spot Light(Spot spot) const;

    /// Finds the spot between two others at which triangles of a curved surface should meet: light changes evenly on
    /// each triangle, and is then least wrong. Returns `from` if one triangle is good enough.
    Spot FindBend(const Spot& from, const Spot& to) const;

    /// Whether the surface lies clearly below the straight lines from one spot over `bend` to a third one.
    bool HasGroove(const Spot& from, const Spot& bend, const Spot& to) const;

    /// Whether the ends lie on two steps of tools that are flat but for small corners, which leave roundings there.
    bool IsBetweenSteps() const;

    /// Whether there are only steps between two breaks, each of which is lower than `high`, or has no ledge beside it
    /// that is wide enough to be seen. `across` is the level direction from one break to the other.
    bool HasOnlyLowSteps(const Break& first, const Break& last, const Point& across, float high) const;

    /// Whether what a move has left looks like the surface at the second nail, mostly by its colour.
    using MoveFinder = std::function<bool(std::uint32_t moveWord)>;

    /// Finds where the colour of the second nail begins. Returns the number of the first place that has it, or 0 if all
    /// places behind the share `from` have it. A few places on either side may have the colour of the other one.
    std::size_t FindChange(float from, const MoveFinder& isLikeEnd) const;

    /// Returns exactly where the colour changes, given the result of `FindChange`.
    Break GetChange(std::size_t change, const MoveFinder& isLikeEnd) const;

    /// The steepest of the places that lie neither in the plane of the first nail's end nor in that of the second one.
    std::optional<Spot> FindHidden() const;

    /// The breaks on the line that matter. They may be the same one.
    struct Breaks
    {
        Break first;
        Break highest;
        Break last;
    };

    /// `from` and `to` are the normals of the surfaces to which the nails belong, see `FindSideOfRidge`.
    std::optional<Breaks> FindBreaks(const Point& from, const Point& to) const;

private:
    static constexpr float kSteepest = 100; ///< fall of the steepest slope; round surfaces end upright, like walls

    /// How wide the flank of a step may be, as the corners of tools leave. What leans farther is a slope.
    float GetWidestFlank() const { return 2.5f * m_limits.fall; }
    SweptPlaces::Places GetUncut(float from, float to) const; ///< places on a part of the line, before all cuts
    SweptPlaces::Places Look(float from, float to) const;     ///< the same after them
    float GetShare(std::size_t place) const { return static_cast<float>(place) / (m_places.size() - 1); }
    /// Whether the material ends between two places.
    static bool IsEnd(const Place& a, const Place& b) { return (a.height > 0) != (b.height > 0); }
    bool IsSharp(const Point& a, const Point& b) const { return 1 - Dot(a, b) > m_limits.turn; }
    /// How far a place lies from the plane of another one. `share` leads from there to the place.
    float GetDistance(const Place& plane, const Place& place, float share) const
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
    UncutFinder m_findUncut;
    Limits m_limits;
    SweptPlaces::Places m_places;
};
} // namespace Verifier
