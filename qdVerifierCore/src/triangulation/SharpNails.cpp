#include "qdVerifierCore/src/triangulation/SharpNails.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/SweptCorners.h"
#include "qdVerifierCore/src/triangulation/SweptSection.h"
#include "qdVerifierCore/src/triangulation/outline/Section.h"
#include "qdVerifierCore/src/triangulation/outline/TurnedOutline.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>
#include <optional>
#include <tuple>

namespace Verifier::Dual
{
namespace
{
using namespace Outline;
using Outline::Vector;

constexpr std::array<GridPoint, 8> kWays{{{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {1, -1}, {-1, 1}, {-1, -1}}};

/// Of material on a nail.
bool IsThin(const qdvSurfaceElement& entry, const qdvSurfaceElement& exit, float spacing)
{
    constexpr float kThickest = 0.1f; // in nail distances
    return (exit.height - entry.height) * std::abs(entry.data.normal.z) < kThickest * spacing;
}

/// Whether an end of a nail lies in a plane with those around it, as most do.
bool IsInPlane(const qdvListSurface& board, GridPoint nail, std::size_t end)
{
    const float spacing = board.GetFirstAxis().spacing;
    const auto& [height, data] = board.GetNail(nail.x, nail.y)[end];
    const auto goesOn = [&](GridPoint way)
    {
        const qdvNail& next = board.FindNail(nail.x + way.x, nail.y + way.y);
        if (end >= next.size() || next[end].data.normal != data.normal)
            return false;
        const float rise = next[end].height - height;
        const float aside = (way.x * data.normal.x + way.y * data.normal.y) * spacing;
        return std::abs(rise) <= kBeside * spacing && std::abs(aside + rise * data.normal.z) < kStep * spacing;
    };
    return std::ranges::all_of(std::span(kWays).first<4>(), goesOn);
}

/// Finds where an end of a nail goes. Directions and places are in the frame of its board unless they say otherwise.
class EndMover
{
public:
    /// The block lies between the two heights.
    EndMover(const qdvExtFieldWorkpiece& stock, SweptPlaces& swept, const qdvListSurface& board, GridPoint nail,
        std::size_t end, float low, float high)
        : m_stock(stock),
          m_swept(swept),
          m_board(board),
          m_spacing(board.GetFirstAxis().spacing),
          m_nail(nail),
          m_isExit(end % 2 != 0),
          m_low(low),
          m_high(high),
          m_point(board.GetNail(nail.x, nail.y)[end]),
          m_behind(board.GetNail(nail.x, nail.y)[m_isExit ? end - 1 : end + 1]),
          m_end(MakeEnd(nail, m_point))
    {
        See(1, m_point.height);
    }

    /// None if it stays where it is. Where no material would be left, both ends go to the middle.
    std::optional<qdvSurfaceElement> Find()
    {
        const Crossing own = GetOfStock();
        if (m_swept.HasRoundings())
            if (const auto rounding = m_swept.FindRounding(own.position, own.normal, m_point.data.moveWord))
            {
                qdvSurfaceElement found = m_point;
                found.data.moveWord = rounding->moveWord; // another one than the nail's where it has taken only a film
                return found;
            }
        const float middle = std::midpoint(m_point.height, m_behind.height);
        if (IsSliver())
            return qdvSurfaceElement{middle, m_point.data};
        std::optional<qdvSurfaceElement> found = FindBesideThread();
        if (const auto normal = !found && IsBelowRim() ? FindNormalUpToRim(m_stock, own, m_swept) : std::nullopt)
        {
            found = m_point;
            found->data.normal = util::ToNewZ(m_board.GetDirection(), *normal);
            return found;
        }
        bool isBesideThread = found.has_value();
        if (!found)
            found = FindBesideNarrow();
        if (!found && m_outline && m_outline->shown)
        {
            found = Show(*m_outline->shown);
            isBesideThread = true;
        }
        if (found)
        {
            found->height = m_isExit ? std::max(found->height, middle) : std::min(found->height, middle);
            const bool isNear = std::abs(found->height - m_point.height) < SharpNails::kFarthest * m_spacing;
            if (isBesideThread || (isNear && !IsShownBeside()))
                return found;
        }
        if (!m_outline || isBesideThread || std::abs(m_end.normal.z) == 1) // on a wide surface, as most are, or level
            return std::nullopt;
        const std::optional<SweptSection::Beside> side = FindSideOfRidge();
        if (!side)
            return std::nullopt;
        found = qdvSurfaceElement{m_point.height, *side->data};
        found->data.normal = side->normal;
        return found;
    }

    /// As `SharpNails` tells it.
    std::int32_t GetSight() const
    {
        return std::max(m_steps, static_cast<std::int32_t>(std::ceil(m_beyond / m_spacing + kBeside)));
    }

private:
    static constexpr double kLeastSteep = 0.75;     ///< the cosine from a floor to its sides; fillets rise more gently
    static constexpr double kLargestRounding = 1.5; ///< of edges left out, in nail distances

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

    /// Of another nail, beside this one and on the same side of the material.
    const qdvSurfaceElement* FindEnd(GridPoint nail) const
    {
        const qdvNail& ends = m_board.FindNail(nail.x, nail.y);
        for (std::size_t i = m_isExit ? 1 : 0; i < ends.size(); i += 2)
            if (std::abs(ends[i].height - m_point.height) <= kBeside * m_spacing &&
                ends[i].data.normal.z * m_point.data.normal.z > 0)
                return &ends[i];
        return nullptr;
    }

    End ToOwn(const End& end) const
    {
        const auto turn = [this](const Vector& vector)
        { return Vector(util::ToNewZ(m_board.GetDirection(), OfStock(vector))); };
        return {turn(end.place) - Vector{0, 0, m_board.GetBase()}, turn(end.normal), end.data};
    }

    Crossing GetOfStock() const
    {
        return {m_board.ToStock(m_nail.x, m_nail.y, m_point.height),
            util::FromNewZ(m_board.GetDirection(), m_point.data.normal), Crossing::kNone, m_isExit, &m_point.data};
    }

    /// Whether no level nail above meets the same wall.
    bool IsBelowRim() const
    {
        const std::uint32_t axis = m_board.GetDirection();
        return axis != 2 && !FindEnd(m_nail + (axis == 0 ? GridPoint{0, 1} : GridPoint{1, 0}));
    }

    /// Passes that just reach a side of the stock leave slivers between them. Walls have parallel sides, and what
    /// tapers off is thicker beside the nail.
    bool IsSliver()
    {
        const float spacing = m_board.GetFirstAxis().spacing;
        const qdvSurfaceElement& entry = m_isExit ? m_behind : m_point;
        const qdvSurfaceElement& exit = m_isExit ? m_point : m_behind;
        if (!IsThin(entry, exit, spacing) || Dot(entry.data.normal, exit.data.normal) < -kSame)
            return false;
        See(1, entry.height);
        for (const GridPoint way : kWays)
        {
            const qdvNail& beside = m_board.FindNail(m_nail.x + way.x, m_nail.y + way.y);
            for (std::size_t i = 0; i < beside.size(); i += 2)
                if (beside[i].height <= exit.height && beside[i + 1].height >= entry.height &&
                    !IsThin(beside[i], beside[i + 1], spacing))
                    return false;
        }
        return true;
    }

    /// Beyond a ridge that a nail only grazes no other one of its board may end.
    std::optional<SweptSection::Beside> FindSideOfRidge() const
    {
        constexpr float kLeastTurn = 0.1f; // 1 less the cosine
        constexpr float kWidest = 0.7f;    // on roundings, which go on turning, it is 1
        constexpr double kBeyond = 0.1;
        constexpr double kLeastCosine = 0.89; // to what other boards meet, which may lie on a small rounding
        const auto findBeside = [&](GridPoint way) -> std::optional<SweptSection::Beside>
        {
            const qdvSurfaceElement* const next = FindEnd(m_nail + way);
            const std::optional<End> other =
                next ? std::nullopt : Section(m_stock, m_board, m_nail, m_point.height, m_isExit, way).GoOn();
            if (!next && !other)
                return std::nullopt;
            const End end = next ? MakeEnd(m_nail + way, *next) : ToOwn(*other);
            if ((other && Dot(end.normal, m_end.normal) < kLeastCosine) ||
                m_end.IsOnArc(end, kLargestRounding * m_spacing, kBeyond))
                return std::nullopt;
            return SweptSection::Beside{OfStock(end.place - m_end.place), OfStock(end.normal), end.data};
        };
        return SweptSection::FindSideOfRidge(
            m_point.data.normal, static_cast<float>(kWidest * m_spacing), kLeastTurn, findBeside);
    }

    /// Where a thread meets a chamfer. Then other moves have left what is beside the end.
    std::optional<qdvSurfaceElement> FindBesideThread()
    {
        constexpr int kReach = 2;
        Axis axis = FindAxis(m_stock, m_swept, *m_end.data);
        if (std::abs(m_end.normal.z) == 1 && axis.rise == 0)
            return std::nullopt;
        std::array<const qdvSurfaceElement*, 4> around;
        for (std::size_t i = 0; i < around.size(); ++i)
            around[i] = FindEnd(m_nail + kWays[i] * kReach);
        const auto isOther = [&](const qdvSurfaceElement* next)
        { return !next || next->data.moveWord != m_point.data.moveWord; };
        if (std::ranges::none_of(around, isOther))
            return std::nullopt;
        for (std::size_t i = 0; axis.rise == 0 && i < 2 * around.size(); ++i) // other tools have left a thread's crests
        {
            const qdvSurfaceElement* const next =
                i < around.size() ? around[i] : FindEnd(m_nail + kWays[i - around.size()]);
            if (next && isOther(next))
                axis = FindAxis(m_stock, m_swept, next->data);
        }
        const auto getCutter = [&](const qdvVertexData& end)
        { return m_swept.GetWays()->FindCut(end.moveWord).cutter; };
        const bool isOfThread = axis.rise != 0 && getCutter(*m_end.data) == axis.cutter;
        const auto mayBeChamfer = [&](const qdvSurfaceElement* next)
        {
            return !next || (isOfThread && getCutter(next->data) != axis.cutter) ||
                   (isOther(next) && TurnedEnd::IsSlanted(Dot(
                                         Vector(util::FromNewZ(m_board.GetDirection(), next->data.normal)), axis.way)));
        };
        if (std::ranges::none_of(around, mayBeChamfer))
            return std::nullopt;
        m_isAroundSpindle = axis.rise == 0;
        if (const Crossing own = GetOfStock();
            m_isAroundSpindle &&
            !MayHaveThreadOrStep(m_stock, {Vector(own.position), Vector(own.normal), own.data}, axis))
        {
            See(static_cast<std::int32_t>(std::ceil(TurnedEnds::kReach + SharpNails::kFarthest)), m_point.height);
            return std::nullopt;
        }
        m_around = LookAround(false, axis);
        See(static_cast<std::int32_t>(std::ceil(m_around->reach + SharpNails::kFarthest)), m_point.height);
        return m_around->shown ? Show(*m_around->shown) : std::nullopt;
    }

    /// On the nail, unless it is too far away.
    std::optional<qdvSurfaceElement> Show(const End& besideThread) const
    {
        const End shown = ToOwn(besideThread);
        if (!(std::abs(shown.place.z - m_end.place.z) < SharpNails::kFarthest * m_spacing))
            return std::nullopt;
        qdvSurfaceElement found{static_cast<float>(shown.place.z), *shown.data};
        found.data.normal = OfStock(shown.normal);
        found.data.SetFlags(SharpNails::kOnOutline, true);
        return found;
    }

    TurnedOutline LookAround(bool runsAlong, const Axis& axis) const
    {
        const Crossing own = GetOfStock();
        const End end{Vector(own.position), Vector(own.normal), own.data};
        Vector outwards;
        outwards[m_board.GetDirection()] = m_isExit ? 1 : -1;
        return {m_stock, end, outwards, runsAlong, axis};
    }

    /// Whether the nail so many steps on a way meets the same surface, but for a distance from it in nail distances.
    bool GoesOn(GridPoint way, std::int32_t steps, double leastCosine, double farthest)
    {
        m_steps = std::max(m_steps, steps);
        const GridPoint nail = m_nail + way * steps;
        const qdvSurfaceElement* const next = FindEnd(nail);
        return next && MakeEnd(nail, *next).IsOn(m_end, leastCosine, farthest * m_spacing);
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

    /// The same between a level face and a wall, as the move tells that has left the ledge.
    bool IsOnNarrowRebate(const End& one, const End& other) const
    {
        constexpr double kSteep = 0.5;  // the other side; grooves have two faces
        constexpr double kWidest = 1.2; // in nail distances, as in corners
        const auto& [face, wall] = one.normal.z > other.normal.z ? std::tie(one, other) : std::tie(other, one);
        if (m_board.GetDirection() != 2 || std::min(face.normal.z, m_end.normal.z) < kSame || wall.normal.z > kSteep ||
            !m_swept.Knows(m_end.data->moveWord))
            return false;
        const OfStock base{0, 0, m_board.GetBase()};
        const auto toStock = [&](const End& end) -> Crossing {
            return {OfStock(end.place) + base, OfStock(end.normal), Crossing::kNone, true, end.data};
        };
        const auto rim = FindSweptWall(m_stock, toStock(face), toStock(m_end), m_swept);
        return rim && std::abs(Dot(Vector(rim->position) - wall.place, wall.normal)) < kWidest * m_spacing;
    }

    /// The first surface on a way that isn't narrow, if the end is on a narrow one. One that ends at an edge where the
    /// stock turns the other way counts, too: low steps consist of little but their fillet.
    std::optional<End> FindBeside(GridPoint way)
    {
        constexpr int kMostSteps = 5;
        constexpr int kMostInHollow = 8;     // an engraved line has a round end
        constexpr double kAhead = 1.99;      // in nail distances; some ends lie a hair beside their nail
        constexpr double kNarrowAlone = 1.2; // the same along a slanting groove, or across a piece of a fillet
        constexpr double kWidestFillet = 4;  // its radius; floors of grooves around a drum rise more gently to a wall
        constexpr double kStray = 0.1;       // of its chords
        constexpr double kWidestRoot = 2;    // of a groove that has left only a narrow strip of a face
        Section section(m_stock, m_board, m_nail, m_point.height, m_isExit, way);
        End first = m_end;
        End last = m_end;
        Vector across; // square to the edge at which a surface begins
        double width = 0;
        double bend = 0; // at that edge: greater than 0 where the stock does
        bool isOwn = true;
        bool wasOnFillet = false;
        std::optional<End> side;
        for (int i = 1; i <= (bend < 0 ? kMostInHollow : kMostSteps); ++i)
        {
            const double distance = std::hypot(last.place.x - m_end.place.x, last.place.y - m_end.place.y);
            See(static_cast<std::int32_t>(distance / m_spacing + kAhead), last.place.z);
            const std::optional<End> found = section.GoOn();
            if (!found)
                return side;
            const End next = ToOwn(*found);
            const bool goesOn = next.IsOn(last, kFlat, kStep * m_spacing);
            const double nextBend = Dot(next.place - last.place, next.normal - last.normal);
            const bool isRound = !goesOn && std::min(bend, nextBend) > 0; // as a thin rod, which has no flat sides
            if (goesOn)
                width += isOwn ? Length(next.place - last.place) : std::abs(Dot(next.place - last.place, across));
            else if (!isOwn)
                width += last.GetReach(next);
            const bool isOnFillet = !goesOn && nextBend < 0 && last.IsOnArc(next, 0, kStray);
            const double widest = wasOnFillet && isOnFillet ? kWidestFillet : kNarrowAlone;
            const double ofFillet = std::min(widest, kWidestFillet * Length(next.normal - last.normal));
            const double narrow = isOwn ? kNarrowAlone : !goesOn && bend < 0 ? ofFillet : kNarrow;
            const bool mayBeRoot = bend > 0 && width < kWidestRoot * m_spacing;
            m_isBesideGroove =
                m_isBesideGroove || (mayBeRoot && nextBend < 0 && Dot(next.normal, last.normal) < kLeastSteep);
            if (!(width < narrow * m_spacing))
            {
                if (!isOwn && !isRound && !first.IsOn(m_end, kFlat, kStep * m_spacing))
                    side = first;
                if (!mayBeRoot || !goesOn)
                    return side;
            }
            if (!goesOn)
            {
                if (bend * nextBend < 0)
                    return first;
                bend = nextBend;
                m_isFlat = m_isFlat && isOwn;
                isOwn = false;
                wasOnFillet = isOnFillet;
                first = next;
                across = Normalized(Cross(next.normal, Cross(next.normal, last.normal)));
                width = next.GetReach(last);
            }
            last = next;
        }
        return side;
    }

    /// On both sides, if the end is on a narrow surface.
    std::optional<std::array<End, 2>> FindSides(GridPoint way)
    {
        constexpr double kAlong = 0.35; // the sine to the surface: small fillets turn so far while they are near a face
        if (!m_outline)
        {
            const bool runsAlong = std::abs(m_end.normal.z) < kAlong;
            const bool isKnown = m_around && !runsAlong && (m_around->shown || m_isAroundSpindle);
            m_outline = isKnown ? m_around : LookAround(runsAlong, FindSpindle(m_stock));
            See(static_cast<std::int32_t>(std::ceil(m_outline->reach + SharpNails::kFarthest)), m_point.height);
        }
        if (m_outline->isRound)
        {
            const auto& sides = m_outline->sides;
            return sides ? std::optional(std::array{ToOwn((*sides)[0]), ToOwn((*sides)[1])}) : std::nullopt;
        }
        m_isFlat = true;
        m_isBesideGroove = false;
        const std::optional<End> one = FindBeside(way);
        const std::optional<End> other = one ? FindBeside(way * -1) : std::nullopt;
        return other ? std::optional(std::array{*one, *other}) : std::nullopt;
    }

    /// Surfaces that are narrower than the nails' distance are left out, be they floors of grooves, chamfers or small
    /// fillets: those on both sides go on until they meet.
    std::optional<qdvSurfaceElement> FindBesideNarrow(bool mayBeJunction = true)
    {
        for (const GridPoint step : {GridPoint{1, 0}, {0, 1}})
        {
            if (m_outline && m_outline->isRound) // no other plane tells more
                return std::nullopt;
            const bool goesOn = GoesOn(step, 1, kRound, kStep);
            const bool goesBack = GoesOn(step * -1, 1, kRound, kStep);
            if (goesOn && goesBack)
                continue;
            const GridPoint way = goesBack ? step * -1 : step;
            if ((goesOn || goesBack) && GoesOn(way, 2, kFlat, kNear)) // as most do
                continue;
            m_sides = FindSides(way);
            if (!m_sides)
                continue;
            if (const auto found = LeaveOut((*m_sides)[0], (*m_sides)[1], goesOn || goesBack))
                return found;
        }
        return mayBeJunction ? FindAtJunction() : std::nullopt;
    }

    /// Where narrow floors meet, each goes on to nails beside, and only these tell that it is narrow.
    std::optional<qdvSurfaceElement> FindAtJunction()
    {
        if (Dot(m_point.data.normal, FindTool()) < kSame)
            return std::nullopt;
        const auto goesOn = [&](GridPoint way) { return GoesOn(way, 1, kRound, kStep); };
        const auto isWide = [&](GridPoint way) { return goesOn(way) && goesOn({way.x, 0}) && goesOn({0, way.y}); };
        if (std::any_of(kWays.begin() + 4, kWays.end(), isWide))
            return std::nullopt;
        for (const GridPoint way : kWays)
        {
            if (!goesOn(way))
                continue;
            const std::optional<EndMover> beside = FindNarrowBeside(way, false);
            if (!beside || !beside->m_isFloor)
                continue;
            m_outline = beside->m_outline;
            m_sides = beside->m_sides;
            m_isFlat = true;
            if (const auto found = LeaveOut((*m_sides)[0], (*m_sides)[1], true))
                return found;
        }
        return std::nullopt;
    }

    /// Of a nail that has an end there, if that is on a narrow surface.
    std::optional<EndMover> FindNarrowBeside(GridPoint way, bool mayBeJunction)
    {
        const GridPoint nail = m_nail + way;
        const auto end = FindEnd(nail) - m_board.GetNail(nail.x, nail.y).begin();
        EndMover beside(m_stock, m_swept, m_board, nail, end, m_low, m_high);
        const bool isNarrow = beside.FindBesideNarrow(mayBeJunction).has_value();
        m_steps = std::max(m_steps, beside.m_steps + 1);
        m_beyond = std::max(m_beyond, beside.m_beyond);
        return isNarrow ? std::optional(beside) : std::nullopt;
    }

    /// What the end shows if the surface between both sides is narrow. It may go on to one nail beside.
    std::optional<qdvSurfaceElement> LeaveOut(const End& one, const End& other, bool goesOn)
    {
        constexpr double kClear = 0.83;      // of a fillet: it seems smaller than that wherever a nail meets it
        constexpr double kSharpest = -0.2;   // the cosine between walls at least
        constexpr double kLeastShown = 1.73; // fillet of a turned part, in nail distances
        const bool isRound = m_outline->isRound;
        const auto [least, most] = std::minmax({GetDepth(one), GetDepth(other)});
        const double cosine = Dot(one.normal, other.normal);
        const double nearest = std::max(Dot(m_end.normal, one.normal), Dot(m_end.normal, other.normal));
        const bool isEdge = most < kNear;
        const bool isSharp = cosine < kSharpest;
        const bool isLedge =
            (least < kNear && most > -kNear && IsOnNarrowLedge(one, other)) || (isEdge && IsOnNarrowRebate(one, other));
        const bool isStrip = goesOn || std::abs(m_end.normal.z) == 1 || m_isBesideGroove;
        if (!isLedge && !isRound && (isEdge ? isStrip : least < -kNear))
            return std::nullopt;
        // Where the surface turns back, both sides together turn more than from one to the other.
        const double turn = 2 - Dot(m_end.normal, one.normal + other.normal);
        const bool turnsBack = turn > 1 - cosine + kNear;
        const double largest = GetLargest(turn, isEdge, isSharp, Length(one.normal + other.normal));
        const bool isSmall =
            std::abs(least + most) < largest || (isRound && !isEdge && !isSharp && m_outline->radius < kLeastShown);
        m_isClear = !isEdge && !isSharp && std::abs(least + most) < kClear * largest;
        // What lies outside of both sides and looks nearly like one of them is near to that one, or a step.
        const bool isStep = isEdge && !isRound && -most > kLargestFillet * (1 - nearest) + kNear;
        m_isFloor = m_isFlat && least > kNear && nearest < kLeastSteep; // which nails meet if it's wide
        const bool isWideFloor = m_isFloor && m_end.GetReach(one) + m_end.GetReach(other) >= m_spacing;
        if (!isLedge && (turnsBack || isWideFloor || isStep || !isSmall || (!isEdge && IsAroundTool(one, other))))
            return std::nullopt;
        return ShowSide(one, other, isEdge, isEdge && isSharp);
    }

    /// The axis of the tool that has left the end, or 0 if that isn't known.
    OfStock FindTool() const
    {
        const ToolWays* const ways = m_swept.GetWays();
        const auto move = static_cast<std::uint64_t>(m_end.data->GetMove());
        if (!ways || move >= ways->GetMoveCount())
            return {};
        const qdvToolTrace& trace = ways->GetMove(move)->GetTrace();
        return util::ToNewZ(m_board.GetDirection(), OfStock(trace.GetStartPosition().GetAxis()));
    }

    /// Whether an end is on what a tool has left around itself where its way ends, as at a narrow stroke, or under its
    /// round tip. Both sides don't meet there, or far away.
    bool IsAroundTool(const End& one, const End& other) const
    {
        constexpr double kCorner = -0.2; // the cosine between sides, seen along the tool; corners turn less
        constexpr double kStray = 0.4;   // of chords: where a stroke ends, tips are round both ways
        const ToolWays* const ways = m_swept.GetWays();
        const ToolWays::Cut cut = ways ? ways->FindCut(m_end.data->moveWord) : ToolWays::Cut();
        if (!cut.trace)
            return false;
        const Vector tool(util::ToNewZ(m_board.GetDirection(), cut.trace->GetStartPosition().GetAxis()));
        const auto isUnderTip = [&](const End& side)
        { return TurnedEnd::IsSlanted(Dot(side.normal, tool)) && m_end.IsOnArc(side, 0, kStray); };
        const auto isOfMove = [&](const End& side) { return side.data->moveWord == m_end.data->moveWord; };
        if (cut.cutter->part.profile->HasArcs() && (isOfMove(one) || isOfMove(other)) && isUnderTip(one) &&
            isUnderTip(other))
            return true;
        const double rise = Dot(m_end.normal, tool);
        const auto isAsSteep = [&](const End& side) { return std::abs(Dot(side.normal, tool) - rise) < kNear; };
        return isAsSteep(one) && isAsSteep(other) &&
               Dot(one.normal, other.normal) - rise * rise < kCorner * (1 - rise * rise);
    }

    /// The highest that is left out. An arc rises over a plane that it touches by its radius times how far it turns.
    double GetLargest(double turn, bool isEdge, bool isSharp, double both) const
    {
        constexpr double kLargestChamfer = 1.15; // 0.67 high; nails show wider ones whole where they are straight
        constexpr double kLargestMilled = 1.38;  // fillet, in nail distances as all here; others are shown
        constexpr double kDeepest = 0.839;       // between walls that lean towards each other
        constexpr double kLargestRidge = 0.2;    // the same outside
        if (!isSharp && isEdge)
            return turn * (m_isFlat ? kLargestChamfer : kLargestRounding);
        if (!isSharp)
            return turn * (m_outline->isRound ? kLargestFillet : kLargestMilled);
        // Tips that climb leave hollow floors, which rise towards the sides.
        return isEdge ? kLargestRidge : kDeepest * (m_outline->isRound ? 1 : turn / (2 - both));
    }

    /// How far the end is outside of a side, in nail distances.
    double GetDepth(const End& side) const { return Dot(m_end.place - side.place, side.normal) / m_spacing; }

    /// Where the side on which the end is goes on to its nail.
    qdvSurfaceElement ShowSide(const End& one, const End& other, bool isEdge, bool isRidge) const
    {
        const Vector outwards(0, 0, m_isExit ? 1 : -1);
        const auto getRise = [&](const End& side) { return m_end.GetRise(side, outwards, kNear * m_spacing); };
        const auto getDistance = [&](const End& side) { return std::abs(getRise(side)); };
        // A nail that runs along one side is on the other one, but two surfaces are enough for the cells there.
        const auto [side, along] = std::ranges::minmax(one, other, {}, getDistance);
        const bool runsAlong = !isEdge && std::abs(along.normal.z) < kNear && std::abs(GetDepth(along)) < kNear;
        const End& shown = runsAlong ? along : side;
        qdvSurfaceElement found{m_point.height, *shown.data};
        if (!isRidge) // whose sides may meet far above it
            found.height += static_cast<float>(getRise(side) * outwards.z);
        found.data.normal = OfStock(shown.normal);
        return found;
    }

    /// Whether an end is on the same fillet between both sides: it looks between them, and the chord of an arc is
    /// square to the sum of the normals at its ends.
    bool IsOnFillet(const End& end) const
    {
        constexpr double kLeast = 0.02; // that it looks away from each side
        constexpr double kNoStep = 0.5; // in nail distances
        const Vector both = (*m_sides)[0].normal + (*m_sides)[1].normal;
        return Dot(end.normal - both / 2, both) > kLeast &&
               std::abs(Dot(end.place - m_end.place, end.normal + m_end.normal)) < kNoStep * m_spacing;
    }

    /// Whether a nail beside meets the same surface where that isn't narrow, as at corners of strokes and faces. The
    /// fillet of a mill that goes askew to its axis is no arc: it seems larger or smaller, wherever a nail meets it.
    /// The floor beside a clearly small one may bend smoothly into it, but doesn't show it.
    bool IsShownBeside()
    {
        if (m_outline->isRound)
            return false;
        for (const GridPoint way : kWays)
        {
            const GridPoint nail = m_nail + way;
            const qdvSurfaceElement* const next = FindEnd(nail);
            if (!next)
                continue;
            const End end = MakeEnd(nail, *next);
            const auto isOnSide = [&](const End& side) { return end.IsOn(side, kRound, kStep * m_spacing); };
            if (m_isClear && std::ranges::any_of(*m_sides, isOnSide))
                continue;
            const bool isStraight = way.x == 0 || way.y == 0; // flat ones may only touch at a corner
            if (!(isStraight && end.IsOn(m_end, kRound, kStep * m_spacing)) && (m_isFloor || !IsOnFillet(end)))
                continue;
            if (!FindNarrowBeside(way, true))
                return true;
        }
        return false;
    }

    const qdvExtFieldWorkpiece& m_stock;
    SweptPlaces& m_swept;
    const qdvListSurface& m_board;
    double m_spacing;
    GridPoint m_nail;
    bool m_isExit;
    float m_low;
    float m_high;
    const qdvSurfaceElement& m_point;
    const qdvSurfaceElement& m_behind; ///< where the material there ends on its other side
    End m_end;
    std::optional<TurnedOutline> m_around; ///< the axis of a thread that may begin there
    bool m_isAroundSpindle = false;        ///< that of the stock
    std::optional<TurnedOutline> m_outline;
    std::optional<std::array<End, 2>> m_sides;                  ///< of a narrow surface
    bool m_isClear = false;                                     ///< whether it is a fillet far below the limit
    bool m_isFloor = false;                                     ///< whether it is flat between steep sides
    bool m_isFlat = false;                                      ///< as far as a narrow surface reaches: it's no fillet
    bool m_isBesideGroove = false;                              ///< whose root is narrow: it's no chamfer
    std::int32_t m_steps = 0;                                   ///< to the farthest nail that was looked at
    double m_beyond = -std::numeric_limits<double>::infinity(); ///< the block: the farthest height, or below 0 inside
};
} // namespace

SharpNails::Points SharpNails::Get(const qdvListSurface& board, GridPoint place, float low, float high)
{
    const float spacing = board.GetFirstAxis().spacing;
    const float reach = kFarthest * spacing;
    const qdvNail& nail = board.GetNail(place.x, place.y);
    std::vector<qdvSurfaceElement>* changed = nullptr;
    for (std::size_t i = 0; i < nail.size(); ++i)
    {
        if (!(nail[i].height >= low - reach && nail[i].height <= high + reach) ||
            (!m_swept.HasRoundings() && IsInPlane(board, place, i) &&
                !IsThin(nail[i / 2 * 2], nail[i / 2 * 2 + 1], spacing)))
            continue;
        EndMover mover(m_stock, m_swept, board, place, i, low, high);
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
