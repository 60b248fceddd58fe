#include "qdVerifierCore/src/nails/FollowWall.h"

#include "qdverifiermath/qdTPoint2d.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <utility>
#include <vector>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint2d<double>;
using Sums = cadcam::qdTPoint3d<double>;

Point ToPoint(GridPoint way)
{
    return {static_cast<double>(way.x), static_cast<double>(way.y)};
}

/// Two neighbouring nails with the wall between them. Coordinates are nail distances from the middle of the first gap.
struct Gap
{
    Point middle;
    Point way;        ///< from the nail before the wall to the one behind it
    double width = 1; ///< 1, or 0 where it is known exactly where the wall passes: then `middle` is that place
};

enum class Shape
{
    Line,
    Arc
};

/// A circular arc or a straight line: the points where `bend * |place|^2 + slope * place + offset` is 0. The value is
/// positive behind the wall.
struct Arc
{
    double bend = 0;
    Point slope;
    double offset = 0;

    double GetValue(const Point& place) const { return bend * Dot(place, place) + Dot(slope, place) + offset; }
    Point GetNormal(const Point& place) const { return slope + place * (2 * bend); }

    /// Whether the radius is so small that the wall may as well have a corner there.
    bool IsCorner() const
    {
        constexpr double kLeastRadius = 4;
        return 2 * std::abs(bend) * kLeastRadius > GetSteepness();
    }

    /// How fast the value rises across the line.
    double GetSteepness() const { return std::sqrt(std::max(Dot(slope, slope) - 4 * bend * offset, 0.0)); }

    /// Whether the line passes between the two nails of each gap. An arc may miss a gap slightly.
    bool Divides(std::span<const Gap> gaps, Shape shape) const
    {
        constexpr double kTouch = 0.1;
        return std::ranges::all_of(gaps,
            [&](const Gap& gap)
            {
                const Point normal = GetNormal(gap.middle);
                const double beyond = std::abs(GetValue(gap.middle)) - Dot(normal, gap.way) * gap.width / 2;
                const bool canTouch = shape == Shape::Arc || gap.width == 0;
                return beyond <= 0 || (canTouch && beyond * beyond <= kTouch * kTouch * Dot(normal, normal));
            });
    }

    /// The greatest distance that the arc reaches in a direction.
    double GetReach(const Point& way) const
    {
        const double across = Cross(slope, way);
        return bend == 0 ? std::numeric_limits<double>::infinity()
                         : (across * across / (2 * bend) - 2 * offset) / (Dot(slope, way) + GetSteepness());
    }

    /// Where the line crosses the first gap: from 0 at the nail before the wall to 1 at the one behind it.
    double FindPlace(const Point& way) const
    {
        const double along = Dot(slope, way);
        const double root = std::sqrt(std::max(along * along - 4 * bend * offset, 0.0));
        const double place = 0.5 - 2 * offset / (along + std::copysign(root, along));
        return place >= 0 ? std::min(place, 1.0) : 0;
    }
};

/// The weight of a gap in a fit. The better a gap is aligned with the wall, the more exactly it bounds the wall's
/// place.
double GetWeight(const Point& normal, const Point& way, double width)
{
    constexpr double kLeast = 0.003;
    const double across = Dot(normal, way) * width;
    const double square = Dot(normal, normal);
    return square / (across * across + kLeast * square);
}

/// Weighted sums over the middles of some gaps: all that `FitArc` needs.
struct Moments
{
    void Add(const Point& middle, double weight)
    {
        const Point share = middle * weight;
        const double square = Dot(middle, middle);
        Add({weight, share, share * middle.x, share * middle.y, share * square, square * square * weight}, 1);
    }

    void Add(const Moments& other, double weight)
    {
        count += other.count * weight;
        places += other.places * weight;
        timesX += other.timesX * weight;
        timesY += other.timesY * weight;
        timesSquare += other.timesSquare * weight;
        squares += other.squares * weight;
    }

    double count;
    Point places;
    Point timesX; ///< sum of x * (x, y)
    Point timesY;
    Point timesSquare; ///< sum of (x, y) * distance squared
    double squares;    ///< sum of distance to the fourth power
};

/// The arc or line that passes most closely by the middles of the gaps: an algebraic least-squares fit like Kasa's for
/// circles, but scaled by the part of the slope along `normal`, so that straight lines are possible, too.
Arc FitArc(const Moments& gaps, const Point& normal, Shape shape)
{
    constexpr double kSingular = 1e-9; // as a share of the determinant of independent equations
    const Point along{-normal.y, normal.x};
    const Point timesAlong = gaps.timesX * along.x + gaps.timesY * along.y;
    Sums bends{1, 0, 0};
    Sums turns{0, Dot(timesAlong, along), Dot(gaps.places, along)};
    Sums offsets{0, turns.z, gaps.count};
    Sums distances{0, -Dot(timesAlong, normal), -Dot(gaps.places, normal)};
    if (shape == Shape::Arc)
    {
        bends = {gaps.squares, Dot(gaps.timesSquare, along), gaps.timesX.x + gaps.timesY.y};
        turns.x = bends.y;
        offsets.x = bends.z;
        distances.x = -Dot(gaps.timesSquare, normal);
    }
    const double determinant = Dot(bends, Cross(turns, offsets));
    if (std::abs(determinant) <= kSingular * bends.x * turns.y * offsets.z)
        return {0, normal, distances.z / offsets.z};
    const double turn = Dot(bends, Cross(distances, offsets)) / determinant;
    return {Dot(distances, Cross(turns, offsets)) / determinant, normal + along * turn,
        Dot(bends, Cross(turns, distances)) / determinant};
}

/// The gaps through which a wall passes, followed from the first gap to both sides.
class Trace
{
public:
    Trace(GridPoint way, const SideFinder& findSides, std::int32_t sight, const PlaceFinder& findPlace) : m_sight(sight)
    {
        m_gaps[kMost] = {{}, ToPoint(way)};
        Follow(0, way, {way.y, -way.x}, findSides, sight, findPlace);
        Follow(1, way, {-way.y, way.x}, findSides, sight, findPlace);
    }

    /// The part of another trace from one of its gaps on, to one side.
    Trace(const Trace& other, int side, std::int32_t first) : m_sight(other.m_sight)
    {
        const Point& start = other.GetGap(side, first).middle;
        m_reach[side] = other.m_reach[side] - first;
        for (std::int32_t i = 0; i <= m_reach[side]; ++i)
        {
            Gap& gap = m_gaps[kMost + (side == 0 ? -i : i)];
            gap = other.GetGap(side, first + i);
            gap.middle -= start;
        }
        SumUp();
    }

    /// The arc on which the wall runs at the first gap.
    ///
    /// If one arc fits all gaps, that is it. Otherwise the wall consists of several arcs and lines, and near the end of
    /// one it isn't clear where the next begins. So all arcs and lines through the first gap that can't be made longer
    /// are averaged, and weigh more the farther they reach to both sides.
    Arc FindArc()
    {
        // A run of gaps side by side counts as a straight wall from this share of the longest arc or line on.
        constexpr double kStraight = 0.8;
        constexpr double kLine = 8; // weight of a line compared with an arc of the same length
        const Point& way = m_gaps[kMost].way;
        const Arc whole = FitClosely(m_reach, FitArc(Sum(m_reach, {0, way, 0}), way, Shape::Arc));
        if (whole.Divides(GetGaps(m_reach), Shape::Arc))
            return whole;
        SumUp();
        Arc sum;
        double width = 0;
        for (const Shape shape : {Shape::Arc, Shape::Line})
            ForEachLongest(shape,
                [&](const Reach& reach)
                {
                    const Arc arc = FitInner(reach, shape);
                    const double share = (reach[0] + 1) * (reach[1] + 1);
                    const double weight = share * share * (shape == Shape::Line ? kLine : 1) / Length(arc.slope);
                    sum.bend += arc.bend * weight;
                    sum.slope += arc.slope * weight;
                    sum.offset += arc.offset * weight;
                    width = std::max(width, GetWidth(reach));
                });
        const Reach run = FindRun();
        return GetWidth(run) >= kStraight * width ? FitRun(run) : sum;
    }

private:
    static constexpr std::int32_t kMost = WallPassage::kFarSight;
    using Reach = std::array<std::int32_t, 2>; ///< numbers of gaps to each side of the first one

    /// Follows the wall to one side, from gap to gap around the nails before it.
    ///
    /// Where a wall runs along the grid, only the places tell something where it passes from one row of nails to the
    /// next. So such walls are followed farther, and only some gaps of a long run are kept.
    void Follow(int side, GridPoint way, GridPoint ahead, const SideFinder& findSides, std::int32_t sight,
        const PlaceFinder& findPlace)
    {
        constexpr std::int32_t kStride = 8;
        constexpr std::int32_t kEnoughTurns = 3;
        constexpr std::int32_t kBend = 16; // how far walls are followed that turn often
        const Point first = m_gaps[kMost].way;
        GridPoint nail{0, 0};
        std::int32_t turns = 0;
        std::int32_t run = 0;       // number of gaps side by side
        std::int32_t straight = -1; // how far the wall went before its first turn
        const auto findMiddle = [&] { return ToPoint(nail) + (ToPoint(way) - first) / 2; };
        const auto addGap = [&]
        {
            Gap gap{findMiddle(), ToPoint(way)};
            if (const std::optional<float> place = findPlace ? findPlace(nail, way) : std::nullopt)
            {
                gap.middle += gap.way * (*place - 0.5);
                gap.width = 0;
            }
            ++m_reach[side];
            m_gaps[kMost + (side == 0 ? -m_reach[side] : m_reach[side])] = gap;
        };
        const auto isPassed = [&] { return run > kStride && run % kStride != 0; };
        for (std::int32_t length = 1; length <= (turns < kEnoughTurns ? sight : std::min(sight, straight + kBend));
             ++length)
        {
            const auto sides = findSides(nail, way, ahead);
            if (!sides)
                return;
            const auto [isNextBefore, isOtherBefore] = *sides;
            if (isNextBefore && !isOtherBefore)
            {
                nail = nail + ahead;
                ++run;
            }
            else
            {
                if (isPassed())
                    addGap();
                nail = isNextBefore ? nail + way + ahead : nail;
                std::swap(way, ahead);
                (isNextBefore ? way : ahead) = (isNextBefore ? way : ahead) * -1;
                straight = straight < 0 ? length - 1 : straight;
                turns += length > 1;
                run = 0;
            }
            if (findMiddle() == Point())
                return; // the wall has come back to the first gap
            if (!isPassed())
                addGap();
        }
    }

    std::span<const Gap> GetGaps(const Reach& reach) const
    {
        return std::span(m_gaps).subspan(kMost - reach[0], reach[0] + 1 + reach[1]);
    }

    const Gap& GetGap(int side, std::int32_t index) const { return m_gaps[kMost + (side == 0 ? -index : index)]; }

    /// The distance between the two ends.
    double GetWidth(const Reach& reach) const
    {
        return Length(GetGap(1, reach[1]).middle - GetGap(0, reach[0]).middle) + 1;
    }

    /// The gaps side by side around the first one.
    Reach FindRun() const
    {
        Reach run{};
        for (const int side : {0, 1})
            while (run[side] < m_reach[side] && Dot(GetGap(side, run[side] + 1).middle, m_gaps[kMost].way) == 0)
                ++run[side];
        return run;
    }

    /// The place of a wall that runs exactly along the grid. No nail bounds it, but round corners at its ends do: it
    /// lies as far out as they reach.
    Arc FitRun(const Reach& run) const
    {
        // In nail distances: arcs that reach farther mostly aren't corners of this wall.
        constexpr double kFarthest = 0.6;
        const Point& way = m_gaps[kMost].way;
        double sum = 0;
        double weights = 0;
        for (const int side : {0, 1})
        {
            const Arc corner = FitCorner(side, run[side]);
            const double place = corner.GetReach(way);
            if (!(std::abs(place) <= kFarthest) || corner.IsCorner())
                continue;
            if (corner.bend * Cross(way, corner.slope) * (side == 0 ? -1 : 1) > 0)
                return corner;
            const double weight = std::max(1 - Length(GetGap(side, run[side]).middle) / m_sight, 0.0);
            // Corners far away weigh less, so that the place doesn't jump where they get out of sight.
            sum += place * weight;
            weights += weight;
        }
        return {0, way, -sum / std::max(weights, 1.0)};
    }

    /// The arc that begins where a run of gaps ends.
    Arc FitCorner(int side, std::int32_t end) const
    {
        const Trace corner(*this, side, end);
        Arc arc;
        corner.ForEachLongest(Shape::Arc, [&](const Reach& reach) { arc = corner.Fit(reach, Shape::Arc); });
        const Point place = GetGap(side, end).middle * -1.0;
        return {arc.bend, arc.GetNormal(place), arc.GetValue(place)};
    }

    /// Calls `use` with each range of gaps around the first one that lies on one arc (or line) and can't be longer.
    template <class Use>
    void ForEachLongest(Shape shape, const Use& use) const
    {
        for (Reach reach{}; reach[1] <= m_reach[1] && IsOne(reach, shape); reach = {0, reach[1] + 1})
        {
            Extend(0, reach, shape);
            Extend(1, reach, shape);
            use(reach);
        }
    }

    bool IsOne(const Reach& reach, Shape shape) const { return Fit(reach, shape).Divides(GetGaps(reach), shape); }

    /// Extends a range to one side as far as its gaps can lie on one arc or line.
    void Extend(int side, Reach& reach, Shape shape) const
    {
        for (Reach longer = reach; longer[side] < m_reach[side]; reach = longer)
        {
            ++longer[side];
            const Arc arc = Fit(longer, shape);
            if (!arc.Divides(GetGaps(longer), shape))
                return;
            while (longer[side] < m_reach[side] && arc.Divides({&GetGap(side, longer[side] + 1), 1}, shape))
                ++longer[side];
        }
    }

    /// Adds up the moments from the first gap to every other one, so that those of any range are known at once.
    void SumUp()
    {
        for (const int side : {0, 1})
        {
            KindsOfGaps sums{};
            m_sums[side].reserve(m_reach[side] + 1);
            for (std::int32_t i = 0; i <= m_reach[side]; ++i)
            {
                const auto& [middle, way, width] = GetGap(side, i);
                // The first gap belongs to both sides, but counts once.
                sums[width == 0 ? kKnown : way.x != 0 ? kAlongX : kAlongY].Add(middle, i >= side);
                m_sums[side].push_back(sums);
            }
        }
    }

    /// The moments of a range for a straight wall: all gaps of the same kind have the same weight.
    Moments SumAlongLine(const Reach& reach, const Point& normal) const
    {
        Moments all{};
        const std::array weights{
            GetWeight(normal, {1, 0}, 1), GetWeight(normal, {0, 1}, 1), GetWeight(normal, Point(), 0)};
        for (const int side : {0, 1})
            for (const Kind kind : {kAlongX, kAlongY, kKnown})
                all.Add(m_sums[side][reach[side]][kind], weights[kind]);
        return all;
    }

    /// Fits twice: weights depend on the direction of the wall, which the first fit finds.
    Arc Fit(const Reach& reach, Shape shape) const
    {
        const Point& way = m_gaps[kMost].way;
        const Arc rough = FitArc(SumAlongLine(reach, way), way, shape);
        const Point normal = Normalized(rough.slope);
        return shape == Shape::Line ? FitArc(SumAlongLine(reach, normal), normal, shape) : FitClosely(reach, rough);
    }

    Arc FitClosely(const Reach& reach, const Arc& rough) const
    {
        return FitArc(Sum(reach, rough), Normalized(rough.slope), Shape::Arc);
    }

    /// The moments of a range, weighted for an arc that is already known roughly.
    Moments Sum(const Reach& reach, const Arc& known) const
    {
        Moments all{};
        for (const Gap& gap : GetGaps(reach))
            all.Add(gap.middle, GetWeight(known.GetNormal(gap.middle), gap.way, gap.width));
        return all;
    }

    /// Fits without the last gaps at each end, which may already belong to the next part of the wall.
    Arc FitInner(Reach reach, Shape shape) const
    {
        constexpr std::int32_t kDoubtful = 2;
        for (const int side : {0, 1})
            if (reach[side] < m_reach[side])
                reach[side] = std::max(reach[side] - kDoubtful, 0);
        return Fit(reach, shape);
    }

    enum Kind
    {
        kAlongX,
        kAlongY,
        kKnown ///< it is known where the wall passes
    };
    using KindsOfGaps = std::array<Moments, 3>;

    double m_sight;
    std::array<Gap, 2 * kMost + 1> m_gaps;
    std::array<std::vector<KindsOfGaps>, 2> m_sums;
    Reach m_reach{};
};
} // namespace

SideFinder AskEachNail(const std::function<std::optional<bool>(GridPoint nail)>& isBefore)
{
    return [isBefore](GridPoint nail, GridPoint way, GridPoint ahead) -> std::optional<std::array<bool, 2>>
    {
        const std::optional<bool> next = isBefore(nail + ahead);
        const std::optional<bool> other = isBefore(nail + ahead + way);
        if (!next || !other)
            return std::nullopt;
        if (*next || !*other)
            return std::array{*next, *other};
        int count = 0; // of nails around that stand before the wall
        for (const std::int32_t i : {-1, 0, 1, 2})
            for (const std::int32_t j : {-1, 0, 1, 2})
                count += isBefore(nail + way * i + ahead * j).value_or(false) ? 1 : -1;
        return std::array{count < 0, true};
    };
}

WallPassage FollowWall(
    GridPoint way, const SideFinder& findSides, std::int32_t sight, float scale, const PlaceFinder& findPlace)
{
    const Point across = ToPoint(way);
    const Arc arc = Trace(way, findSides, sight, findPlace).FindArc();
    const double place = arc.FindPlace(across);
    const Point normal = Normalized(arc.GetNormal(across * (place - 0.5)));
    return {std::min(static_cast<float>(place) * scale, 1.0f),
        {static_cast<float>(normal.x), static_cast<float>(normal.y), 0}};
}
} // namespace Verifier
