#include "qdVerifierCore/src/triangulation/crossings/SharpNails.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/moves/SweptSection.h"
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

/// Whether the material between two ends of a nail is only a film.
bool IsThin(const qdvSurfaceElement& entry, const qdvSurfaceElement& exit, float spacing)
{
    constexpr float kThickest = 0.1f; // in nail distances
    return (exit.height - entry.height) * std::abs(entry.data.normal.z) < kThickest * spacing;
}

/// Whether an end of a nail lies on one surface with those around it, as most do.
bool GoesOn(const qdvListSurface& board, GridPoint nail, std::size_t end)
{
    const float spacing = board.GetFirstAxis().spacing;
    const qdvNail* const own = &board.GetNail(nail.x, nail.y);
    const auto& [height, data] = (*own)[end];
    if (!board.Contains(nail.x - 1, nail.y - 1) || !board.Contains(nail.x + 1, nail.y + 1))
        return false;
    const auto goesOn = [&](std::ptrdiff_t way, float lean)
    {
        const qdvNail& next = own[way];
        if (end >= next.size() || !(Dot(next[end].data.normal, data.normal) > static_cast<float>(kRound)))
            return false;
        const float rise = next[end].height - height;
        return std::abs(rise) <= kBeside * spacing && std::abs(lean * spacing + rise * data.normal.z) < kStep * spacing;
    };
    const std::ptrdiff_t row = board.GetFirstAxis().count;
    return goesOn(1, data.normal.x) && goesOn(-1, -data.normal.x) && goesOn(row, data.normal.y) &&
           goesOn(-row, -data.normal.y);
}

/// Finds what a picture shows at an end of a nail, see `SharpNails`. Directions and places are in the frame of its
/// board unless they say otherwise.
class EndMover
{
public:
    EndMover(NailsInSight& nails, SweptPlaces& swept, const qdvListSurface& board, GridPoint nail, std::size_t end,
        bool mayHaveThread)
        : m_nails(nails),
          m_swept(swept),
          m_board(board),
          m_spacing(board.GetFirstAxis().spacing),
          m_nail(nail),
          m_isExit(end % 2 != 0),
          m_mayHaveThread(mayHaveThread),
          m_point(board.GetNail(nail.x, nail.y)[end]),
          m_behind(board.GetNail(nail.x, nail.y)[m_isExit ? end - 1 : end + 1]),
          m_end(MakeEnd(nail, m_point))
    {
    }

    /// Returns nothing if the end stays as it is. Where no material would be left, both ends go to the middle.
    std::optional<qdvSurfaceElement> Find()
    {
        if (m_swept.HasRoundings())
        {
            const Crossing own = GetOfStock();
            if (const auto rounding = m_swept.FindRounding(own.position, own.normal, m_point.data.moveWord))
            {
                qdvSurfaceElement found = m_point;
                found.data.moveWord = rounding->moveWord; // another one than the nail's where it has taken only a film
                return found;
            }
        }
        if (IsSliver())
            return qdvSurfaceElement{std::midpoint(m_point.height, m_behind.height), m_point.data};
        if (IsOnWideSurface()) // as most are
            return std::nullopt;
        if (const std::optional<qdvSurfaceElement> found = FindBesideThread())
            return KeepMaterial(*found);
        if (const std::optional<qdvSurfaceElement> found = FindOnThread())
            return KeepMaterial(*found);
        if (const std::optional<qdvSurfaceElement> found = FindSideOfCorner())
            return KeepMaterial(*found);
        const std::optional<SweptSection::Beside> side =
            std::abs(m_end.normal.z) == 1 ? std::nullopt : FindSideOfRidge();
        if (!side)
            return std::nullopt;
        qdvSurfaceElement found{m_point.height, *side->data};
        found.data.normal = side->normal;
        return found;
    }

private:
    static constexpr double kLargestRounding = 1.5; ///< of edges left out, in nail distances

    /// Keeps a moved end from passing the middle of its material.
    qdvSurfaceElement KeepMaterial(qdvSurfaceElement found) const
    {
        const float middle = std::midpoint(m_point.height, m_behind.height);
        found.height = m_isExit ? std::max(found.height, middle) : std::min(found.height, middle);
        return found;
    }

    End MakeEnd(GridPoint nail, const qdvSurfaceElement& end) const
    {
        return {
            {m_board.GetFirstAxis().GetCoordinate(nail.x), m_board.GetSecondAxis().GetCoordinate(nail.y), end.height},
            Vector(end.data.normal), &end.data};
    }

    /// Returns the end of another nail that lies beside this one on the same side of the material, or null.
    const qdvSurfaceElement* FindEnd(GridPoint nail) const
    {
        const auto reach = static_cast<float>(kBeside * m_spacing);
        const qdvNail& ends = m_nails.Find(m_board, nail, m_point.height - reach, m_point.height + reach);
        for (std::size_t i = m_isExit ? 1 : 0; i < ends.size(); i += 2)
            if (std::abs(ends[i].height - m_point.height) <= reach && ends[i].data.normal.z * m_point.data.normal.z > 0)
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

    /// Whether the material is a sliver, as passes that just reach a side of the stock leave between them. Walls have
    /// parallel sides, and what tapers off is thicker beside the nail.
    bool IsSliver()
    {
        const float spacing = m_board.GetFirstAxis().spacing;
        const qdvSurfaceElement& entry = m_isExit ? m_behind : m_point;
        const qdvSurfaceElement& exit = m_isExit ? m_point : m_behind;
        if (!IsThin(entry, exit, spacing) || Dot(entry.data.normal, exit.data.normal) < -kSame)
            return false;
        for (const GridPoint way : kWays)
        {
            const qdvNail& beside = m_nails.Find(m_board, m_nail + way, entry.height - spacing, exit.height + spacing);
            for (std::size_t i = 0; i < beside.size(); i += 2)
                if (beside[i].height <= exit.height && beside[i + 1].height >= entry.height &&
                    !IsThin(beside[i], beside[i + 1], spacing))
                    return false;
        }
        return true;
    }

    /// Returns the next end in a direction, and whether it is one of another board.
    std::pair<std::optional<End>, bool> FindBeside(GridPoint way) const
    {
        if (const qdvSurfaceElement* const next = FindEnd(m_nail + way))
            return {MakeEnd(m_nail + way, *next), false};
        const std::optional<End> other = Section(m_nails, m_board, m_nail, m_point.height, m_isExit, way).GoOn();
        return {other ? std::optional(ToOwn(*other)) : std::nullopt, true};
    }

    /// Leaves out the rounding that the nose of an insert has left in a corner, if it is so small that few nails meet
    /// it: the sides of the corner go on until they meet.
    std::optional<qdvSurfaceElement> FindSideOfCorner() const
    {
        if (m_swept.IsMilled(m_end.data->moveWord)) // by no insert
            return std::nullopt;
        const auto findSide = [&](GridPoint way)
        {
            const std::optional<End> side = FindBeside(way).first;
            const bool isSide = side && GetDepth(*side) > 0 && !m_end.IsOnArc(*side, kStep * m_spacing, kBeyondArc);
            return isSide ? side : std::nullopt;
        };
        for (const GridPoint way : {GridPoint{1, 0}, {0, 1}})
        {
            const std::optional<End> one = findSide(way);
            const std::optional<End> other = one ? findSide(way * -1) : std::nullopt;
            if (other && m_end.GetReach(*one) + m_end.GetReach(*other) < kStep * m_spacing)
                return LeaveOut(*one, *other);
        }
        return std::nullopt;
    }

    /// Returns the side of a ridge to which an end belongs that only grazes it. Beyond the ridge no other nail of its
    /// board may end, so nails of other boards count, too.
    std::optional<SweptSection::Beside> FindSideOfRidge() const
    {
        constexpr float kLeastTurn = 0.1f; // 1 - cosine
        constexpr float kWidest = 0.7f;    // on roundings, which go on turning, it is 1
        constexpr double kBeyond = 0.1;
        constexpr double kLeastCosine = 0.89; // to what other boards meet, which may lie on a small rounding
        const bool isMilled = m_swept.IsMilled(m_end.data->moveWord); // else cells show small roundings as they are
        const double leastRadius = (isMilled ? kLargestRounding : kStep) * m_spacing;
        const double beyond = isMilled ? kBeyond : kBeyondArc;
        const auto findBeside = [&](GridPoint way) -> std::optional<SweptSection::Beside>
        {
            const auto [end, isOfOther] = FindBeside(way);
            if (!end || (isOfOther && Dot(end->normal, m_end.normal) < kLeastCosine) ||
                m_end.IsOnArc(*end, leastRadius, beyond))
                return std::nullopt;
            return SweptSection::Beside{OfStock(end->place - m_end.place), OfStock(end->normal), end->data};
        };
        return SweptSection::FindSideOfRidge(
            m_point.data.normal, static_cast<float>(kWidest * m_spacing), kLeastTurn, findBeside);
    }

    /// Ends of nails around this one; null where a nail has none there.
    using EndsAround = std::array<const qdvSurfaceElement*, 4>;

    /// Finds what the end shows where a thread meets a chamfer. Other moves have left the surface on one side then.
    std::optional<qdvSurfaceElement> FindBesideThread()
    {
        constexpr int kReach = 2;
        const Axis& axis = FindAxis(m_nails.GetStock(), m_swept, *m_end.data);
        m_isAroundSpindle = axis.rise == 0;
        if (m_isAroundSpindle && (!m_mayHaveThread || std::abs(m_end.normal.z) == 1))
            return std::nullopt;
        EndsAround around;
        for (std::size_t i = 0; i < around.size(); ++i)
            around[i] = FindEnd(m_nail + kWays[i] * kReach);
        if (std::ranges::none_of(around, [this](const qdvSurfaceElement* next) { return IsOfOtherMove(next); }))
            return std::nullopt;
        if (!MayHaveChamfer(around, axis))
            return std::nullopt;
        m_around = LookAround(false, axis);
        return m_around->shown ? Show(*m_around->shown) : std::nullopt;
    }

    /// Whether another move has left an end than this one, or there is none.
    bool IsOfOtherMove(const qdvSurfaceElement* next) const
    {
        return !next || next->data.moveWord != m_point.data.moveWord;
    }

    /// Whether one of the ends around may lie on a chamfer that the thread around an axis meets.
    bool MayHaveChamfer(const EndsAround& around, const Axis& axis) const
    {
        const auto isOfThread = [&](const qdvVertexData& end)
        { return m_swept.GetWays()->FindCutter(end.moveWord) == axis.cutter; };
        const bool isOnThread = axis.rise != 0 && isOfThread(*m_end.data);
        const auto isSlanted = [&](const qdvVertexData& end)
        { return TurnedEnd::IsSlanted(Dot(Vector(util::FromNewZ(m_board.GetDirection(), end.normal)), axis.way)); };
        const auto mayBeChamfer = [&](const qdvSurfaceElement* next)
        { return !next || (isOnThread && !isOfThread(next->data)) || (IsOfOtherMove(next) && isSlanted(next->data)); };
        return std::ranges::any_of(around, mayBeChamfer);
    }

    /// Moves the end along its nail to a surface beside a thread, unless that is too far away.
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
        return {m_nails, end, outwards, runsAlong, axis};
    }

    /// Whether the nail so many steps away ends in the same surface, which may be off by `farthest` nail distances.
    bool GoesOn(GridPoint way, std::int32_t steps, double leastCosine, double farthest)
    {
        const GridPoint nail = m_nail + way * steps;
        const qdvSurfaceElement* const next = FindEnd(nail);
        return next && MakeEnd(nail, *next).IsOn(m_end, leastCosine, farthest * m_spacing);
    }

    /// Whether the surface goes on to both sides, or far to one.
    bool IsOnWideSurface()
    {
        const auto isWide = [this](GridPoint step)
        {
            const bool goesOn = GoesOn(step, 1, kRound, kStep);
            const bool goesBack = GoesOn(step * -1, 1, kRound, kStep);
            return (goesOn && goesBack) ||
                   ((goesOn || goesBack) && GoesOn(goesBack ? step * -1 : step, 2, kFlat, kNear));
        };
        return isWide({1, 0}) && isWide({0, 1});
    }

    /// Roots and crests of a thread that are narrower than the nails' distance are left out: the flanks on both sides
    /// go on until they meet.
    std::optional<qdvSurfaceElement> FindOnThread()
    {
        constexpr double kAlong = 0.35; // the sine to the surface: small fillets turn so far while they are near a face
        if (!m_mayHaveThread)
            return std::nullopt;
        const bool runsAlong = std::abs(m_end.normal.z) < kAlong;
        const bool isKnown = m_around && !runsAlong && (m_around->shown || m_isAroundSpindle);
        const TurnedOutline outline = isKnown ? *m_around : LookAround(runsAlong, FindSpindle(m_nails.GetStock()));
        if (outline.sides)
            if (const auto found = LeaveOut(ToOwn((*outline.sides)[0]), ToOwn((*outline.sides)[1])))
                return found;
        return outline.shown ? Show(*outline.shown) : std::nullopt;
    }

    /// Returns what the end shows if its own surface is small enough to be left out between two others.
    std::optional<qdvSurfaceElement> LeaveOut(const End& one, const End& other) const
    {
        constexpr double kSharpest = -0.2; // the largest cosine between sides that lean towards each other
        constexpr double kDeepest = 0.839; // the deepest groove with such sides, in nail distances
        constexpr double kHighest = 0.2;   // the highest crest with such sides
        const auto [least, most] = std::minmax({GetDepth(one), GetDepth(other)});
        const double cosine = Dot(one.normal, other.normal);
        const bool isCrest = most < kNear;
        const bool isSharp = cosine < kSharpest;
        // Where the surface turns back, both sides together turn more than from one to the other.
        const double turn = 2 - Dot(m_end.normal, one.normal + other.normal);
        const double largest = isSharp   ? (isCrest ? kHighest : kDeepest)
                               : isCrest ? turn * kLargestRounding // as high does an arc rise over a plane
                                         : std::numeric_limits<double>::infinity();
        if (turn > 1 - cosine + kNear || std::abs(least + most) >= largest)
            return std::nullopt;
        const qdvSurfaceElement found = ShowSide(one, other, isCrest, isCrest && isSharp);
        const bool isNear = std::abs(found.height - m_point.height) < SharpNails::kFarthest * m_spacing;
        return isNear ? std::optional(found) : std::nullopt;
    }

    /// How far the end is outside of a side, in nail distances.
    double GetDepth(const End& side) const { return Dot(m_end.place - side.place, side.normal) / m_spacing; }

    /// Moves the end along its nail to the side that goes on there.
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

    NailsInSight& m_nails;
    SweptPlaces& m_swept;
    const qdvListSurface& m_board;
    double m_spacing;
    GridPoint m_nail;
    bool m_isExit;
    bool m_mayHaveThread; ///< around the spindle
    const qdvSurfaceElement& m_point;
    const qdvSurfaceElement& m_behind; ///< where the material there ends on its other side
    End m_end;
    std::optional<TurnedOutline> m_around; ///< the outline around the end, if a thread may be near
    bool m_isAroundSpindle = false;        ///< whether that outline was seen around the spindle
};
} // namespace

SharpNails::SharpNails(const qdvExtFieldWorkpiece& stock, SweptPlaces& swept, const geom::TAlignedBox3<float>& part)
    : m_nails(stock), m_swept(swept), m_part(part)
{
}

bool SharpNails::MayHaveThread() const
{
    constexpr float kReach = kFarthest + 1.1f * static_cast<float>(TurnedEnds::kReach);
    if (!m_mayHaveThread)
    {
        NailsInSight around(m_nails.GetStock()); // which matter only to each end that is asked in `Get`
        const float reach = kReach * m_nails.GetStock().GetPrecision();
        m_mayHaveThread = Outline::MayHaveThread(around, m_swept, m_part.Grown(reach));
    }
    return *m_mayHaveThread;
}

SharpNails::Points SharpNails::Get(const qdvListSurface& board, GridPoint place, float low, float high)
{
    const float spacing = board.GetFirstAxis().spacing;
    const float reach = kFarthest * spacing;
    const qdvNail& nail = board.GetNail(place.x, place.y);
    std::vector<qdvSurfaceElement>* changed = nullptr;
    const auto isNearThread = [&](std::size_t end) // alike for all blocks that know the nail
    {
        const Outline::Vector own(board.ToStock(place.x, place.y, nail[end].height));
        return MayHaveThread() && Outline::MayHaveThread(m_nails, m_swept, own);
    };
    const auto goesOn = [&](std::size_t end)
    {
        constexpr float kGrazing = 0.5f; // the normal along the nail; others meet what is round there better
        const qdvVertexData& data = nail[end].data;
        return GoesOn(board, place, end) ||
               (std::abs(data.normal.z) < kGrazing && !m_swept.IsMilled(data.moveWord) && !isNearThread(end));
    };
    for (std::size_t i = 0; i < nail.size(); ++i)
    {
        if (!(nail[i].height >= low - reach && nail[i].height <= high + reach) ||
            (!m_swept.HasRoundings() && goesOn(i) && !IsThin(nail[i / 2 * 2], nail[i / 2 * 2 + 1], spacing)))
            continue;
        EndMover mover(m_nails, m_swept, board, place, i, isNearThread(i));
        const std::optional<qdvSurfaceElement> moved = mover.Find();
        if (!moved)
            continue;
        if (!changed)
            changed = &m_changed.emplace_back(nail.begin(), nail.end());
        (*changed)[i] = *moved;
    }
    return changed ? Points(*changed) : Points(nail.begin(), nail.end());
}
} // namespace Verifier::Dual
