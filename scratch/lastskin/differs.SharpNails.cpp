#include "qdVerifierCore/src/triangulation/SharpNails.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/PlaceSet.h"

#include <cstdlib>
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>
#include <optional>

namespace Verifier::Dual
{
namespace
{
using Vector = cadcam::qdTPoint3d<double>; // whose squares are never too small for a number
using OfStock = cadcam::qdTPoint3d<float>; // in the frame of the stock

thread_local bool t_old = false;
constexpr double kSame = 0.9999; ///< the cosine between surfaces that count as one
constexpr double kFlat = 0.997;  ///< the same from one end to the next; where a floor rises into a fillet it turns more
constexpr double kRound = 0.98;  ///< the same on a round surface

constexpr std::array<GridPoint, 4> kWays{{{1, 0}, {-1, 0}, {0, 1}, {0, -1}}};

/// Follows the surface in a plane of the grid, from each line of the grid to the next one.
class Section
{
public:
    struct Place
    {
        OfStock position;
        OfStock normal;
        const qdvVertexData* data;
    };

    /// From an end of a nail, on a way of its board.
    Section(const qdvExtFieldWorkpiece& stock, const qdvListSurface& board, GridPoint nail, float height, bool isExit,
        GridPoint way)
        : m_stock(stock)
    {
        const auto axis = static_cast<int>(board.GetDirection());
        const auto& rows = stock.GetScaling()[axis];
        const float row = (height + board.GetBase() - rows.start) / rows.spacing;
        m_at.inside[axis] = static_cast<std::int32_t>(isExit ? std::floor(row) : std::ceil(row));
        m_at.inside[(axis + 1) % 3] = nail.x;
        m_at.inside[(axis + 2) % 3] = nail.y;
        m_at.outwards[axis] = isExit ? 1 : -1;
        m_at.way[(axis + 1) % 3] = way.x;
        m_at.way[(axis + 2) % 3] = way.y;
    }

    std::optional<Place> GoOn()
    {
        const auto& [inside, outwards, way] = m_at;
        const Step::Way inwards{-outwards[0], -outwards[1], -outwards[2]};
        const Step::Way back{-way[0], -way[1], -way[2]};
        for (const Step& next : {Step{inside + way, outwards, way}, {inside + way + outwards, back, outwards},
                 {inside, way, inwards}, {inside + outwards, inwards, back}})
            if (const std::optional<Place> found = Find(next))
            {
                m_at = next;
                return found;
            }
        return std::nullopt;
    }

private:
    /// The surface lies between a grid point in the material and the next one outwards.
    struct Step
    {
        using Way = Dual::Place;

        Dual::Place inside{};
        Way outwards{};
        Way way{};
    };

    std::optional<Place> Find(const Step& step) const
    {
        const int axis = step.outwards[0] != 0 ? 0 : step.outwards[1] != 0 ? 1 : 2;
        const qdvListSurface& board = m_stock.GetSurfaces()[axis];
        const auto& rows = m_stock.GetScaling()[axis];
        const float low = rows.GetCoordinate(step.inside[axis] + std::min(0, step.outwards[axis])) - board.GetBase();
        const std::int32_t i = step.inside[(axis + 1) % 3];
        const std::int32_t j = step.inside[(axis + 2) % 3];
        const qdvNail& nail = board.FindNail(i, j);
        for (std::size_t end = step.outwards[axis] > 0 ? 1 : 0; end < nail.size(); end += 2)
            if (const auto& [height, data] = nail[end];
                height >= low - board.GetNailTolerance() && height <= low + rows.spacing + board.GetNailTolerance())
                return Place{board.ToStock(i, j, height), util::FromNewZ(axis, data.normal), &data};
        return std::nullopt;
    }

    const qdvExtFieldWorkpiece& m_stock;
    Step m_at;
};

/// Where a nail enters or leaves the material.
struct End
{
    Vector place;
    Vector normal;
    const qdvVertexData* data;

    /// Whether it is on the surface at another one. There may be a step between two that look the same way.
    bool IsOn(const End& other, double leastCosine, double farthest) const
    {
        return Dot(normal, other.normal) > leastCosine && std::abs(Dot(place - other.place, other.normal)) < farthest;
    }

    /// How far its surface reaches, straight across it, before it meets another one.
    double GetReach(const End& other) const
    {
        return std::abs(Dot(other.place - place, other.normal)) / Length(Cross(normal, other.normal));
    }
};

/// The outline of a turned stock next to an end. All nails around the axis meet the same one, each at another place: so
/// they know surfaces that those beside the end miss, and how wide each is. All is told in the frame of the stock.
class TurnedOutline
{
public:
    TurnedOutline(const qdvExtFieldWorkpiece& stock, const End& end)
        : m_stock(stock), m_spacing(stock.GetPrecision()), m_ends{end}
    {
        m_along[static_cast<int>(stock.GetSpindleState().GetTurningAxis())] = 1;
        m_outwards = GetOutwards(end.place);
        m_aside = Cross(m_along, m_outwards);
        m_isRound = GoesAround(end.normal, Dot(end.place, m_outwards)) && LookAround();
    }

    /// Whether the stock is round there, or a thread.
    bool IsRound() const { return m_isRound; }

    /// How far from the end nails are asked, in their distances.
    static constexpr double kReach = 2.5;

    /// What lies beside the surface at the end, if that is narrow: on both sides the first one that isn't, or that ends
    /// at an edge where the stock turns the other way.
    std::optional<std::array<End, 2>> FindSides() const
    {
        if (IsWide())
            return std::nullopt;
        const Side one = Follow(-1);
        const Side other = one.next ? Follow(1) : one;
        if (!other.next || one.width + other.width >= kNarrow * m_spacing)
            return std::nullopt;
        return std::array{*one.next, *other.next};
    }

private:
    static constexpr double kRound = 0.01; ///< the most of a normal around the axis

    // In nail distances.
    static constexpr double kNarrow = 0.9;

    struct Side
    {
        double width = 0; ///< of the surface at the end, up to there
        const End* next = nullptr;
    };

    Vector GetOutwards(const Vector& place) const { return Normalized(place - m_along * Dot(place, m_along)); }

    /// Whether a surface is round or a flank of the thread there. Its normal is told where the first end is.
    bool GoesAround(const Vector& normal, double radius)
    {
        const double around = Dot(normal, m_aside);
        const double along = Dot(normal, m_along);
        if (std::abs(around) <= kRound)
            return true;
        if (m_rise == 0 && std::abs(around) < std::abs(along))
            m_rise = -around / along * radius;
        return std::abs(around + m_rise * along / radius) <= kRound;
    }

    /// Turns the ends of nails to where the first one is. Returns whether all surfaces go around the axis.
    bool LookAround()
    {
        const End own = m_ends.front();
        const double reach = kReach * m_spacing;
        const Vector corner{reach, reach, reach};
        const geom::TAlignedBox3<float> box{OfStock(own.place - corner), OfStock(own.place + corner)};
        for (const qdvListSurface& board : m_stock.GetSurfaces())
        {
            const geom::TAlignedBox3<float> space = board.ToBoard(box);
            const qdvNailRect nails = board.FindNails(space);
            for (std::int32_t j = nails.y0; j < nails.y1; ++j)
                for (std::int32_t i = nails.x0; i < nails.x1; ++i)
                    for (const auto& [height, data] : board.FindNail(i, j))
                    {
                        if (!(height >= space.min.z && height <= space.max.z))
                            continue;
                        const Vector place(board.ToStock(i, j, height));
                        const Vector outwards = GetOutwards(place);
                        const Vector aside = Cross(m_along, outwards);
                        const auto turnBack = [&](const Vector& vector) {
                            return m_along * Dot(vector, m_along) + m_outwards * Dot(vector, outwards) +
                                   m_aside * Dot(vector, aside);
                        };
                        if (Length(turnBack(place) - own.place) > reach)
                            continue;
                        const Vector normal = turnBack(Vector(util::FromNewZ(board.GetDirection(), data.normal)));
                        if (!GoesAround(normal, Dot(place, outwards)))
                            return false;
                        const double rise = Dot(normal, m_aside) * Dot(place, m_aside); // of a flank, square to it
                        m_ends.push_back({turnBack(place) + normal * rise, normal, &data});
                    }
        }
        return true;
    }

    bool IsOn(const End& end, const End& other) const
    {
        constexpr double kNear = 0.02; // in nail distances
        return end.IsOn(other, kFlat, kNear * m_spacing);
    }

    bool IsWide() const
    {
        const auto isFarOn = [&](const End& end)
        { return IsOn(end, m_ends[0]) && Length(end.place - m_ends[0].place) >= kNarrow * m_spacing; };
        return std::ranges::any_of(m_ends, isFarOn);
    }

    double GetTurn(const Vector& from, const Vector& to) const { return Dot(Cross(from, to), m_aside); }

    /// On a way along the outline, which is 1 or -1: the nearest end on another surface, or else the last one on this.
    std::pair<const End*, bool> FindNext(const End& end, double way) const
    {
        constexpr double kLeast = 0.1; // in nail distances; what is nearer tells nothing new
        const End* next = nullptr;
        const End* last = &end;
        double nearest = std::numeric_limits<double>::max(); // squared
        double farthest = 0;
        for (const End& other : m_ends)
        {
            const Vector gap = other.place - end.place;
            const double distance = Dot(gap, gap);
            if (distance >= nearest || way * GetTurn(end.normal + other.normal, gap) / 2 <= kLeast * m_spacing)
                continue;
            if (!IsOn(other, end))
                nearest = distance, next = &other;
            else if (distance > farthest)
                farthest = distance, last = &other;
        }
        return next ? std::pair(next, true) : std::pair(last, false);
    }

    /// A surface also counts as wide where the nails that would meet it again are out of reach.
    Side Follow(double way) const
    {
        const End* const own = &m_ends.front();
        Side side;
        double width = 0;
        double turn = 0;
        const End* first = own; // of a surface
        for (std::size_t i = 0; i < m_ends.size(); ++i)
        {
            const auto [next, isOther] = FindNext(*first, way);
            const double length = Length(next->place - first->place);
            width += isOther ? std::min(first->GetReach(*next), length) : length;
            const double nextTurn = isOther ? GetTurn(first->normal, next->normal) : 0;
            if (first == own)
            {
                side.width = width;
                turn = nextTurn;
            }
            else if (width >= kNarrow * m_spacing || turn * nextTurn < 0 ||
                     (!isOther && Length(next->place - own->place) > (kReach - 1) * m_spacing))
                return {side.width, first};
            if (!isOther)
                break;
            width = std::min(next->GetReach(*first), length);
            first = next;
        }
        return side;
    }

    const qdvExtFieldWorkpiece& m_stock;
    double m_spacing;
    Vector m_along;    ///< the axis
    Vector m_outwards; ///< from there to the end
    Vector m_aside;
    std::vector<End> m_ends; ///< the one in question comes first
    double m_rise = 0;       ///< of the thread along the axis, when it turns by 1
    bool m_isRound;
};

/// Finds where an end of a nail goes. Directions and places are in the frame of its board unless they say otherwise.
class EndMover
{
public:
    /// The block lies between the two heights.
    EndMover(const qdvExtFieldWorkpiece& stock, const qdvListSurface& board, GridPoint nail, std::size_t end, float low,
        float high)
        : m_stock(stock),
          m_board(board),
          m_spacing(board.GetFirstAxis().spacing),
          m_nail(nail),
          m_isExit(end % 2 != 0),
          m_low(low),
          m_high(high),
          m_entry(board.GetNail(nail.x, nail.y)[end - m_isExit]),
          m_exit(board.GetNail(nail.x, nail.y)[end - m_isExit + 1]),
          m_point(m_isExit ? m_exit : m_entry),
          m_end(MakeEnd(nail, m_point))
    {
        See(0, m_point.height);
    }

    /// None if it stays where it is, as it does where no material would be left.
    std::optional<qdvSurfaceElement> Find()
    {
        const float middle = std::midpoint(m_entry.height, m_exit.height);
        if (IsSliver())
            return qdvSurfaceElement{middle, m_point.data};
        const std::optional<qdvSurfaceElement> found = FindBesideNarrow();
        if (found && std::abs(found->height - m_point.height) < SharpNails::kFarthest * m_spacing &&
            (m_isExit ? found->height > middle : found->height < middle) && !IsShownBeside())
            return found;
        return std::nullopt;
    }

    /// As `SharpNails` tells it.
    std::int32_t GetSight() const
    {
        return std::max(m_steps, static_cast<std::int32_t>(std::ceil(m_beyond / m_spacing + SharpNails::kFarthest)));
    }

private:
    End MakeEnd(GridPoint nail, const qdvSurfaceElement& end) const
    {
        return {
            {m_board.GetFirstAxis().GetCoordinate(nail.x), m_board.GetSecondAxis().GetCoordinate(nail.y), end.height},
            Vector(end.data.normal), &end.data};
    }

    /// Looks at ends next to a height, so many steps from the nail.
    void See(std::int32_t steps, double height)
    {
        m_steps = std::max(m_steps, steps);
        m_beyond = std::max({m_beyond, m_low - height, height - m_high});
    }

    /// Beside one with that height and slope, and on the same side of the material.
    const qdvSurfaceElement* FindEnd(GridPoint nail, double height, double slope) const
    {
        const qdvNail& ends = m_board.FindNail(nail.x, nail.y);
        for (std::size_t i = m_isExit ? 1 : 0; i < ends.size(); i += 2)
            if (std::abs(ends[i].height - height) <= SharpNails::kFarthest * m_spacing &&
                ends[i].data.normal.z * slope > 0)
                return &ends[i];
        return nullptr;
    }

    End ToOwn(const End& end) const
    {
        const auto turn = [this](const Vector& vector)
        { return Vector(util::ToNewZ(m_board.GetDirection(), OfStock(vector))); };
        return {turn(end.place) - Vector{0, 0, m_board.GetBase()}, turn(end.normal), end.data};
    }

    /// Passes that just reach a side of the stock leave slivers between them. Walls have parallel sides, and what
    /// tapers off is thicker beside the nail.
    bool IsSliver()
    {
        constexpr float kThickest = 0.1f; // in nail distances
        const auto isThin = [&](const qdvSurfaceElement& low, const qdvSurfaceElement& high)
        { return (high.height - low.height) * std::abs(low.data.normal.z) < kThickest * m_spacing; };
        if (!isThin(m_entry, m_exit) || Dot(m_entry.data.normal, m_exit.data.normal) < -kSame)
            return false;
        See(1, m_entry.height);
        for (const std::int32_t x : {-1, 0, 1})
            for (const std::int32_t y : {-1, 0, 1})
            {
                const qdvNail& beside = m_board.FindNail(m_nail.x + x, m_nail.y + y);
                for (std::size_t i = 0; i < beside.size(); i += 2)
                    if (beside[i].height <= m_exit.height && beside[i + 1].height >= m_entry.height &&
                        !isThin(beside[i], beside[i + 1]))
                        return false;
            }
        return true;
    }

    bool IsOn(const End& end, const End& other, double leastCosine) const
    {
        constexpr double kNoStep = 0.25; // in nail distances
        return end.IsOn(other, leastCosine, kNoStep * m_spacing);
    }

    /// Whether the next nail on a way meets the same surface. Then that is as wide as the nails' distance.
    bool GoesOn(GridPoint way) const
    {
        const qdvSurfaceElement* const next = FindEnd(m_nail + way, m_point.height, m_end.normal.z);
        return next && IsOn(MakeEnd(m_nail + way, *next), m_end, kRound);
    }

    /// Whether the second nail on a way meets the same flat surface.
    bool IsWide(GridPoint way)
    {
        constexpr double kNear = 0.02; // in nail distances
        See(2, m_point.height);
        const GridPoint place = m_nail + way * 2;
        const qdvSurfaceElement* const second = FindEnd(place, m_point.height, m_end.normal.z);
        return second && MakeEnd(place, *second).IsOn(m_end, kFlat, kNear * m_spacing);
    }

    /// Whether an end is on a level ledge between a wall and a slope which other nails miss. The slope then goes on to
    /// the wall. The steeper it is, the farther away they meet.
    bool IsOnNarrowLedge(const End& one, const End& other) const
    {
        constexpr double kStraight = 0.2; // the sine between its borders; they may be round
        const double slope = std::max(std::abs(one.normal.z), std::abs(other.normal.z));
        return std::abs(m_end.normal.z) > kSame && std::abs(Cross(one.normal, other.normal).z) < kStraight &&
               m_end.GetReach(one) + m_end.GetReach(other) < slope * m_spacing;
    }

    /// The first surface on a way that isn't narrow, if the end is on a narrow one. One that ends at an edge where the
    /// stock turns the other way counts, too: low steps consist of little but their fillet.
    std::optional<End> FindBeside(GridPoint way)
    {
        constexpr int kMostSteps = 5;
        constexpr double kNarrow = 0.9;      // in nail distances
        constexpr double kNarrowAlone = 1.2; // the same along a slanting groove, or across a piece of a fillet
        Section section(m_stock, m_board, m_nail, m_point.height, m_isExit, way);
        End first = m_end;
        End last = m_end;
        Vector across; // square to the edge at which a surface begins
        double width = 0;
        double bend = 0; // at that edge: greater than 0 where the stock does
        bool isOwn = true;
        for (int i = 1; i <= kMostSteps; ++i)
        {
            See(i, last.place.z);
            const std::optional<Section::Place> found = section.GoOn();
            if (!found)
                return std::nullopt;
            const End next = ToOwn({Vector(found->position), Vector(found->normal), found->data});
            const bool goesOn = IsOn(next, last, kFlat);
            const double nextBend = Dot(next.place - last.place, next.normal - last.normal);
            if (goesOn)
                width += isOwn ? Length(next.place - last.place) : std::abs(Dot(next.place - last.place, across));
            else if (!isOwn)
                width += last.GetReach(next);
            if (!(width < (isOwn || (!goesOn && bend < 0) ? kNarrowAlone : kNarrow) * m_spacing))
                return isOwn || IsOn(first, m_end, kFlat) || (!t_old && !goesOn && bend > 0 && nextBend > 0)
                           ? std::nullopt
                           : std::optional(first);
            if (!goesOn)
            {
                if (bend * nextBend < 0)
                    return first;
                bend = nextBend;
                isOwn = false;
                first = next;
                across = Normalized(Cross(next.normal, Cross(next.normal, last.normal)));
                width = next.GetReach(last);
            }
            last = next;
        }
        return std::nullopt;
    }

    /// On both sides, if the end is on a narrow surface.
    std::optional<std::array<End, 2>> FindSides(GridPoint way)
    {
        if (!m_outline)
        {
            const Vector normal(util::FromNewZ(m_board.GetDirection(), m_point.data.normal));
            const Vector place(m_board.ToStock(m_nail.x, m_nail.y, m_point.height));
            m_outline.emplace(m_stock, End{place, normal, m_end.data});
            See(static_cast<std::int32_t>(std::ceil(TurnedOutline::kReach + SharpNails::kFarthest)), m_point.height);
        }
        if (m_outline->IsRound())
        {
            std::optional<std::array<End, 2>> sides = m_outline->FindSides();
            if (sides)
                sides = {ToOwn((*sides)[0]), ToOwn((*sides)[1])};
            return sides;
        }
        const std::optional<End> one = FindBeside(way);
        const std::optional<End> other = one ? FindBeside(way * -1) : std::nullopt;
        return other ? std::optional(std::array{*one, *other}) : std::nullopt;
    }

    /// How far the end is from a side, in nail distances. That may be a round wall on a level floor, met some nails
    /// aside where it has turned: the chord of an arc is square to the sum of the normals at its ends.
    double GetDepthFromRound(const End& side, const End& floor) const
    {
        constexpr double kMostTurned = 0.9; // the cosine
        const auto& [x, y, z] = floor.normal;
        const auto getPartAlongFloor = [&](const Vector& normal)
        { return normal - floor.normal * Dot(normal, floor.normal); };
        const Vector there = getPartAlongFloor(side.normal);
        const Vector here = getPartAlongFloor(m_end.normal);
        Vector normal = side.normal - there + here * (Length(there) / Length(here));
        if (std::max({std::abs(x), std::abs(y), std::abs(z)}) < kFlat || !(Dot(normal, side.normal) > kMostTurned))
            normal = side.normal;
        return Dot(m_end.place - side.place, normal + side.normal) / (1 + Dot(normal, side.normal)) / m_spacing;
    }

    /// Surfaces that are narrower than the nails' distance are left out, be they floors of grooves, chamfers or small
    /// fillets: those on both sides go on until they meet.
    std::optional<qdvSurfaceElement> FindBesideNarrow()
    {
        constexpr double kNear = 0.02;           // in nail distances, as are all that follow but cosines
        constexpr double kLargestFillet = 1.38;  // others are shown as they are
        constexpr double kLargestShallow = 1.75; // the same where they turn so little that they are narrow
        constexpr double kShallow = 0.6;         // the cosine between their sides there at least
        constexpr double kLargestRounding = 1.5; // of edges, whose chamfers may have legs of 0.88
        constexpr double kDeepest = 0.8;         // between walls that lean towards each other
        constexpr double kLargestRidge = 0.2;    // the same outside
        constexpr double kSharpest = -0.2;       // the cosine between other walls at least
        See(1, m_point.height);
        for (const GridPoint step : {GridPoint{1, 0}, {0, 1}})
        {
            if (m_outline && m_outline->IsRound()) // no other plane tells more
                return std::nullopt;
            const bool goesOn = GoesOn(step);
            const bool goesBack = GoesOn(step * -1);
            if (goesOn && goesBack)
                continue;
            const GridPoint way = goesBack ? step * -1 : step;
            if ((goesOn || goesBack) && IsWide(way)) // as most ends turn out to be
                continue;
            const std::optional<std::array<End, 2>> sides = FindSides(way);
            if (!sides)
                continue;
            const auto& [one, other] = *sides;
            const auto getDepth = [&](const End& side)
            { return Dot(m_end.place - side.place, side.normal) / m_spacing; };
            const auto [least, most] = std::minmax({getDepth(one), getDepth(other)});
            const double cosine = Dot(one.normal, other.normal);
            const double nearest = std::max(Dot(m_end.normal, one.normal), Dot(m_end.normal, other.normal));
            const bool isEdge = most < kNear;
            const bool isRidge = isEdge && cosine < kSharpest;
            const bool isLedge = least < kNear && most > -kNear && IsOnNarrowLedge(one, other);
            const bool isNarrow = isLedge || m_outline->IsRound();
            if (!isNarrow && (isEdge ? goesOn || goesBack : least < -kNear))
                continue;
            // What lies between two sides and looks nearly like one of them is near to that one, or a step.
            if (!isNarrow && nearest < kFlat &&
                std::min(std::abs(least), std::abs(most)) > kLargestShallow * (1 - nearest) + kNear)
                continue;
            // An arc rises over a plane that it touches by its radius times this. Where the surface turns back, both
            // sides together turn more than from one to the other.
            const double turn = 2 - Dot(m_end.normal, one.normal + other.normal);
            double largest = turn * (isEdge ? kLargestRounding : cosine > kShallow ? kLargestShallow : kLargestFillet);
            if (cosine < kSharpest)
                largest = std::min(largest, isEdge ? kLargestRidge : kDeepest);
            const double rise = GetDepthFromRound(one, other) + GetDepthFromRound(other, one);
            if (!isLedge && (turn > 1 - cosine + kNear || !(std::abs(rise) < largest)))
                continue;
            const auto getRise = [&](const End& side)
            {
                const double slope = side.normal.z * (m_end.normal.z > 0 ? 1 : -1);
                return slope > 0 ? std::abs(getDepth(side)) / slope : std::numeric_limits<double>::infinity();
            };
            // A nail that runs along one side is on the other one, but two surfaces are enough for the cells there.
            const auto [side, along] = std::ranges::minmax(one, other, {}, getRise);
            const bool runsAlong = !isEdge && std::abs(along.normal.z) < kNear && std::abs(getDepth(along)) < kNear;
            const End& shown = runsAlong ? along : side;
            qdvSurfaceElement found{m_point.height, *shown.data};
            if (!isRidge) // whose sides may meet far above it
                found.height -= static_cast<float>(getDepth(side) * m_spacing / side.normal.z);
            found.data.normal = OfStock(shown.normal);
            return found;
        }
        return std::nullopt;
    }

    /// Whether a nail beside meets the same surface where that isn't narrow, as at corners of strokes and faces.
    bool IsShownBeside()
    {
        if (m_outline->IsRound())
            return false;
        for (const GridPoint way : kWays)
        {
            if (!GoesOn(way))
                continue;
            const GridPoint nail = m_nail + way;
            const qdvSurfaceElement* const next = FindEnd(nail, m_point.height, m_end.normal.z);
            EndMover beside(m_stock, m_board, nail, next - m_board.GetNail(nail.x, nail.y).begin(), m_low, m_high);
            const bool isNarrow = beside.FindBesideNarrow().has_value();
            m_steps = std::max(m_steps, beside.m_steps + 1);
            m_beyond = std::max(m_beyond, beside.m_beyond);
            if (!isNarrow)
                return true;
        }
        return false;
    }

    const qdvExtFieldWorkpiece& m_stock;
    const qdvListSurface& m_board;
    double m_spacing;
    GridPoint m_nail;
    bool m_isExit;
    float m_low;
    float m_high;
    const qdvSurfaceElement& m_entry; ///< of the material that ends there
    const qdvSurfaceElement& m_exit;
    const qdvSurfaceElement& m_point;
    End m_end;
    std::optional<TurnedOutline> m_outline;
    std::int32_t m_steps = 0;                                   ///< to the farthest nail that was looked at
    double m_beyond = -std::numeric_limits<double>::infinity(); ///< the block: the farthest height, or below 0 inside
};
} // namespace

SharpNails::Points SharpNails::Get(const qdvListSurface& board, GridPoint place, float low, float high)
{
    const float reach = kFarthest * board.GetFirstAxis().spacing;
    const qdvNail& nail = board.GetNail(place.x, place.y);
    std::vector<qdvSurfaceElement>* changed = nullptr;
    for (std::size_t i = 0; i < nail.size(); ++i)
    {
        if (!(nail[i].height >= low - reach && nail[i].height <= high + reach))
            continue;
        EndMover mover(m_stock, board, place, i, low, high);
        static const bool isOld = std::getenv("LSOLD") != nullptr;
        if (std::getenv("ONLY"))
        {
            t_old = true;
            EndMover other(m_stock, board, place, i, low, high);
            const auto before = other.Find();
            t_old = false;
            EndMover now(m_stock, board, place, i, low, high);
            const auto after = now.Find();
            if (before.has_value() != after.has_value() || (before && std::abs(before->height - after->height) > 1e-4f))
                setenv("DIFF", "1", 1);
        }
        t_old = isOld;
        const std::optional<qdvSurfaceElement> moved = mover.Find();
        m_sight = std::max(m_sight, mover.GetSight());
        if (!moved)
            continue;
        if (!changed)
            changed = &m_changed.emplace_back(nail.begin(), nail.end());
        (*changed)[i] = *moved;
    }
    return changed ? Points(*changed) : Points(nail.begin(), nail.end());
}
} // namespace Verifier::Dual
