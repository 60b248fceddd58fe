#include "qdVerifierCore/src/triangulation/SharpNails.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/PlaceSet.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>
#include <numeric>
#include <optional>

namespace Verifier::Dual
{
namespace
{
using Vector = cadcam::qdTPoint3d<double>; // whose squares are never too small for a number
using OfStock = cadcam::qdTPoint3d<float>; // in the frame of the stock

constexpr double kSame = 0.9999; ///< the cosine between surfaces that count as one
constexpr double kFlat = 0.997;  ///< the same from one end to the next; where a floor rises into a fillet it turns more
constexpr double kRound = 0.98;  ///< the same on a round surface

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

/// The surface next to an end, as a plane cuts it. Where the stock is turned, all nails around the axis meet the same
/// outline, each at another place: so they know surfaces that those beside the end miss, and how wide each is. All is
/// told in the frame of the stock.
class Outline
{
public:
    Outline(const qdvExtFieldWorkpiece& stock, const End& end)
        : m_stock(stock), m_spacing(stock.GetPrecision()), m_ends{end}
    {
        m_along[static_cast<int>(stock.GetSpindleState().GetTurningAxis())] = 1;
        m_outwards = GetOutwards(end.place);
        m_aside = Cross(m_along, m_outwards);
        m_isRound =
            FindRise(end, m_outwards, true) && LookAround(0, kNext) && (IsWide() || LookAround(kAround, kReach));
    }

    /// Whether the stock is round there.
    bool IsRound() const { return m_isRound; }

    /// Where it isn't, a plane of the grid must do. Few nails lie in there, and it may cut the surface aslant.
    void LookAcross(int aside)
    {
        m_near = 0.25;
        m_least = 0.01;
        m_narrow = 1.2;
        m_aside = {};
        m_aside[aside] = 1;
        constexpr double kThin = 0.01; // in nail distances
        const Vector reach = (Vector{kReach, kReach, kReach} - m_aside * (kReach - kThin)) * m_spacing;
        m_ends.resize(1);
        const Vector place = m_ends.front().place;
        ForEachEnd({OfStock(place - reach), OfStock(place + reach)},
            [&](const End& end)
            {
                m_ends.push_back(end);
                return true;
            });
    }

    /// How far from the end nails have been asked, in their distances.
    double GetSight() const { return m_sight; }

    /// What lies beside the surface at the end, if that is narrow: on both sides the first one that isn't, or that ends
    /// at an edge where the stock turns the other way.
    std::optional<std::array<End, 2>> FindSides() const
    {
        if (m_isRound && IsWide())
            return std::nullopt;
        const Side one = Follow(-1);
        const Side other = one.next ? Follow(1) : one;
        if (!other.next || one.width + other.width >= m_narrow * m_spacing)
            return std::nullopt;
        return std::array{*one.next, *other.next};
    }

private:
    static constexpr double kRound = 0.01; ///< the most of a normal around the axis

    // In nail distances.
    static constexpr double kNext = 1.5;  ///< tells of most ends that they are on wide surfaces
    static inline const double kAround = std::getenv("EA") ? std::atof(std::getenv("EA")) : 2.5;  ///< the axis
    static inline const double kReach = std::getenv("ER") ? std::atof(std::getenv("ER")) : 2.5; ///< on the outline
    static constexpr double kNarrow = 0.9;

    struct Side
    {
        double width = 0; ///< of the surface at the end, up to there
        const End* next = nullptr;
    };

    Vector GetOutwards(const Vector& place) const { return Normalized(place - m_along * Dot(place, m_along)); }

    /// Turns the ends of nails to where the first one is. Returns whether all are of round surfaces.
    bool LookAround(double around, double reach)
    {
        m_sight = around + reach;
        const End own = m_ends.front();
        const double radius = Dot(own.place, m_outwards);
        const double angle = std::min(around * m_spacing / radius, std::numbers::pi);
        geom::TAlignedBox3<float> box;
        for (const double turn : {-angle, -angle / 2, 0.0, angle / 2, angle})
            box.Extend(OfStock(own.place + (m_outwards * (std::cos(turn) - 1) + m_aside * std::sin(turn)) * radius));
        box = box.Grown(static_cast<float>(reach * m_spacing));
        m_ends.resize(1);
        m_ends.reserve(64);
        return ForEachEnd(box,
            [&](const End& end)
            {
                const double height = Dot(end.place, m_along);
                const Vector across = end.place - m_along * height;
                const double radius = Length(across);
                const auto makeBack = [&](double along, double outwards) { return m_along * along + m_outwards * outwards; };
                Vector place = makeBack(height, radius);
                if (Dot(place - own.place, place - own.place) > reach * reach * m_spacing * m_spacing)
                    return true;
                const Vector outwards = across / radius;
                const std::optional<double> rise = FindRise(end, outwards, around == 0);
                if (!rise)
                    return false;
                if (*rise != 0)
                    place = place - m_along * (*rise * std::atan2(Dot(outwards, m_aside), Dot(outwards, m_outwards)));
                m_ends.push_back({place, Normalized(makeBack(Dot(end.normal, m_along), Dot(end.normal, outwards))), end.data});
                return true;
            });
    }

    /// How far the surface at an end moves along the axis when it turns, as threads do. None if it isn't round.
    std::optional<double> FindRise(const End& end, const Vector& outwards, bool isNear)
    {
        constexpr double kFlank = 0.3; // the least of its normal along the axis
        const double around = Dot(end.normal, Cross(m_along, outwards));
        if (m_rise == 0 && std::abs(around) <= kRound)
            return 0;
        const double radius = Dot(end.place, outwards);
        const double along = Dot(end.normal, m_along);
        if (isNear && m_rise == 0 && std::abs(along) > kFlank)
            m_rise = -around / along * radius;
        if (std::abs(around + m_rise * along / radius) <= kRound)
            return m_rise;
        return std::abs(around) <= kRound ? std::optional(0.0) : std::nullopt;
    }

    /// Until one is refused.
    template <class Use>
    bool ForEachEnd(const geom::TAlignedBox3<float>& box, const Use& use) const
    {
        for (const qdvListSurface& board : m_stock.GetSurfaces())
        {
            if (m_aside[static_cast<int>(board.GetDirection())] == 1)
                continue;
            const geom::TAlignedBox3<float> space = board.ToBoard(box);
            const qdvNailRect nails = board.FindNails(space);
            for (std::int32_t j = nails.y0; j < nails.y1; ++j)
                for (std::int32_t i = nails.x0; i < nails.x1; ++i)
                    for (const auto& [height, data] : board.FindNail(i, j))
                        if (height >= space.min.z && height <= space.max.z &&
                            !use(End{Vector(board.ToStock(i, j, height)),
                                Vector(util::FromNewZ(board.GetDirection(), data.normal)), &data}))
                            return false;
        }
        return true;
    }

    bool IsOn(const End& end, const End& other) const { return end.IsOn(other, kFlat, m_near * m_spacing); }

    bool IsWide() const
    {
        const End& own = m_ends.front();
        double least = 0;
        double most = 0;
        for (const End& end : m_ends)
            if (IsOn(end, own))
            {
                const double way = GetTurn(own.normal, end.place - own.place);
                least = std::min(least, way);
                most = std::max(most, way);
            }
        return most - least >= kNarrow * m_spacing;
    }

    double GetTurn(const Vector& from, const Vector& to) const { return Dot(Cross(from, to), m_aside); }

    /// On a way along the outline: 1 or -1.
    const End* FindNext(const End& end, double way) const
    {
        const End* next = nullptr;
        double nearest = kReach * kReach * m_spacing * m_spacing; // squared
        for (const End& other : m_ends)
        {
            const Vector gap = other.place - end.place;
            if (Dot(gap, gap) < nearest && way * GetTurn(end.normal + other.normal, gap) / 2 > m_least * m_spacing)
            {
                nearest = Dot(gap, gap);
                next = &other;
            }
        }
        return next;
    }

    Side Follow(double way) const
    {
        Side side;
        const End* first = &m_ends.front(); // of a surface
        const End* last = first;
        double width = 0;
        double turn = 0;
        for (std::size_t i = 0; i < m_ends.size(); ++i)
        {
            const End* const next = FindNext(*last, way);
            if (next && IsOn(*next, m_isRound ? *first : *last))
            {
                last = next;
                continue;
            }
            // No nail has met the wall of a step.
            const bool isStep = next && first == &m_ends.front() && Dot(first->normal, next->normal) > kFlat;
            width += next && !isStep ? std::min(first->GetReach(*next), Length(next->place - first->place))
                                     : Length(last->place - first->place);
            const double nextTurn = next ? GetTurn(first->normal, next->normal) : 0;
            if (first == &m_ends.front())
            {
                side.width = width;
                turn = nextTurn;
            }
            else if (width >= kNarrow * m_spacing || turn * nextTurn < 0)
                return {side.width, first};
            if (!next)
                break;
            width = std::min(next->GetReach(*first), Length(next->place - first->place));
            first = last = next;
        }
        return side;
    }

    const qdvExtFieldWorkpiece& m_stock;
    double m_spacing;
    Vector m_along;            ///< the axis
    Vector m_outwards;         ///< from there to the end
    Vector m_aside;            ///< out of the plane
    std::vector<End> m_ends;   ///< the one in question comes first
    double m_near = 0.02;      ///< so near to its plane a surface goes on, in nail distances as all that follow
    double m_least = 0.1;      ///< between two ends
    double m_narrow = kNarrow; ///< the surface at the end is, up to that width
    double m_sight = kReach;
    double m_rise = 0; ///< of the thread next to the end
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
            (m_isExit ? found->height > middle : found->height < middle))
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

    /// Whether so many nails more meet the surface at an end, one beside the other, however narrow it is.
    bool GoesOn(GridPoint nail, const End& end, GridPoint way, int count) const
    {
        for (const GridPoint aside : {GridPoint{0, 0}, {way.y, way.x}, {-way.y, -way.x}})
            if (const GridPoint place = nail + way + aside;
                const qdvSurfaceElement* const next = FindEnd(place, end.place.z, end.normal.z))
                if (const End found = MakeEnd(place, *next); IsOn(found, end, kRound))
                    return count == 1 || GoesOn(place, found, way, count - 1);
        return false;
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

    /// On both sides, if the end is on a narrow surface.
    std::optional<std::array<End, 2>> FindSides(GridPoint step)
    {
        if (!m_outline)
        {
            const Vector normal(util::FromNewZ(m_board.GetDirection(), m_point.data.normal));
            const Vector place(m_board.ToStock(m_nail.x, m_nail.y, m_point.height));
            m_outline.emplace(m_stock, End{place, normal, m_end.data});
            See(static_cast<std::int32_t>(std::ceil(m_outline->GetSight() + SharpNails::kFarthest)), m_point.height);
        }
        if (!m_outline->IsRound())
            m_outline->LookAcross((static_cast<int>(m_board.GetDirection()) + (step.x != 0 ? 2 : 1)) % 3);
        std::optional<std::array<End, 2>> sides = m_outline->FindSides();
        if (sides)
            sides = {ToOwn((*sides)[0]), ToOwn((*sides)[1])};
        return sides;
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
        constexpr double kDeepest = 1;           // between walls that lean towards each other
        constexpr double kLargestRidge = 0.2;    // the same outside
        constexpr double kSharpest = -0.2;       // the cosine between other walls at least
        constexpr int kLong = 4;                 // nails
        constexpr std::array<GridPoint, 4> kWays{{{1, 0}, {-1, 0}, {0, 1}, {0, -1}}};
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
            const std::optional<std::array<End, 2>> sides = FindSides(step);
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
            const auto isLong = [&](GridPoint to)
            {
                See(kLong, m_point.height);
                return GoesOn(m_nail, m_end, to, kLong);
            };
            if (!isNarrow && (isEdge ? goesOn || goesBack : least < -kNear))
                continue;
            // What lies between two sides and looks nearly like one of them is near to that one, or a step. Those that
            // nail after nail meets are shown.
            if (!isNarrow &&
                (nearest < kFlat ? std::min(std::abs(least), std::abs(most)) > kLargestShallow * (1 - nearest) + kNear
                                 : std::ranges::any_of(kWays, isLong)))
                continue;
            // An arc rises over a plane that it touches by its radius times this. Where the surface turns back, both
            // sides together turn more than from one to the other.
            const double turn = 2 - Dot(m_end.normal, one.normal + other.normal);
            double largest = turn * (isEdge ? kLargestRounding : cosine > kShallow ? kLargestShallow : kLargestFillet);
            if (cosine < kSharpest)
                largest = std::min(largest, isEdge ? kLargestRidge : kDeepest);
            if (!isLedge && (turn > 1 - cosine + kNear || !(std::abs(least + most) < largest)))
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
    std::optional<Outline> m_outline;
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
