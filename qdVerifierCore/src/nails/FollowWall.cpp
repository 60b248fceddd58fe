#include "qdVerifierCore/src/nails/FollowWall.h"

#include "qdverifiermath/qdTPoint2d.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>
#include <utility>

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

/// Where the wall passes between two neighbours, in nail distances.
struct Gap
{
    Point middle;
    Point way;        ///< away from the nail before the wall
    double width = 1; ///< where it may pass; none where that is known
};

enum class Shape
{
    Line,
    Arc
};

/// A round or straight line: where `bend * |place|^2 + slope * place + offset` is 0. Behind it that is positive.
struct Arc
{
    double bend = 0;
    Point slope;
    double offset = 0;

    double GetValue(const Point& place) const { return bend * Dot(place, place) + Dot(slope, place) + offset; }
    Point GetNormal(const Point& place) const { return slope + place * (2 * bend); }

    /// Whether it is so round that it as well may be a corner.
    bool IsCorner() const
    {
        constexpr double kLeastRadius = 4;
        return 2 * std::abs(bend) * kLeastRadius > GetSteepness();
    }

    /// Of the value across the line.
    double GetSteepness() const { return std::sqrt(std::max(Dot(slope, slope) - 4 * bend * offset, 0.0)); }

    /// Whether it has the nails at each gap on its both sides. Those that an arc touches may be on either.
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

    /// How far it gets along a way.
    double GetReach(const Point& way) const
    {
        const double across = Cross(slope, way);
        return bend == 0 ? std::numeric_limits<double>::infinity()
                         : (across * across / (2 * bend) - 2 * offset) / (Dot(slope, way) + GetSteepness());
    }

    /// Half of the way through a gap around 0 counts as 1/2.
    double FindPlace(const Point& way) const
    {
        const double along = Dot(slope, way);
        const double root = std::sqrt(std::max(along * along - 4 * bend * offset, 0.0));
        const double place = 0.5 - 2 * offset / (along + std::copysign(root, along));
        return place >= 0 ? std::min(place, 1.0) : 0;
    }
};

/// What passes the middles of the gaps most closely. The more a gap lies along the wall, the better it tells its place;
/// how the wall runs there is known from an arc that was found before.
Arc FitArc(std::span<const Gap> gaps, const Arc& before, Shape shape)
{
    const Point normal = Normalized(before.slope);
    constexpr double kLeast = 0.003;
    constexpr double kSingular = 1e-9; // of what it would be if the sums didn't depend on each other
    Sums bends{shape == Shape::Line ? 1.0 : 0.0, 0, 0};
    Sums turns;
    Sums offsets;
    Sums distances;
    for (const auto& [middle, way, width] : gaps)
    {
        const Point known = before.GetNormal(middle);
        const double across = Dot(known, way) * width;
        const double square = Dot(known, known);
        const double weight = square / (across * across + kLeast * square);
        const double bend = shape == Shape::Line ? 0 : Dot(middle, middle);
        const Sums share = Sums(bend, Cross(normal, middle), 1) * weight;
        bends += share * bend;
        turns += share * Cross(normal, middle);
        offsets += share;
        distances -= share * Dot(normal, middle);
    }
    const double determinant = Dot(bends, Cross(turns, offsets));
    if (std::abs(determinant) <= kSingular * bends.x * turns.y * offsets.z)
        return {0, normal, distances.z / offsets.z};
    const double turn = Dot(bends, Cross(distances, offsets)) / determinant;
    return {Dot(distances, Cross(turns, offsets)) / determinant, normal + Point{-normal.y, normal.x} * turn,
        Dot(bends, Cross(turns, distances)) / determinant};
}

/// The gaps through which a wall passes, to both sides of one of them.
class Trace
{
public:
    Trace(GridPoint way, const SideFinder& isBefore, std::int32_t sight, const PlaceFinder& findPlace) : m_sight(sight)
    {
        m_gaps[kMost] = {{}, ToPoint(way)};
        Follow(0, way, {way.y, -way.x}, isBefore, sight, findPlace);
        Follow(1, way, {-way.y, way.x}, isBefore, sight, findPlace);
    }

    /// What another one has seen behind one of its gaps.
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
    }

    /// That the wall keeps to around the first gap, as far as it can be seen. Near the end of an arc nobody can tell
    /// where the next one begins, so all that can't be longer have a say in it: the more, the farther they reach to
    /// both sides.
    Arc FindArc() const
    {
        constexpr double kStraight = 0.8; // so much of the longest one that isn't round
        constexpr double kLine = 8;       // so much more likely it is than an arc of the same length
        const Arc whole = Fit(m_reach, Shape::Arc);
        if (whole.Divides(GetGaps(m_reach), Shape::Arc))
            return whole;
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
    using Reach = std::array<std::int32_t, 2>; ///< gaps to each side

    /// A wall that runs along the grid tells its place only where it passes a nail. So it is followed farther, and of
    /// long runs only some gaps and the last one count.
    void Follow(int side, GridPoint way, GridPoint ahead, const SideFinder& isBefore, std::int32_t sight,
        const PlaceFinder& findPlace)
    {
        constexpr std::int32_t kStride = 8;
        constexpr std::int32_t kEnoughTurns = 3;
        constexpr std::int32_t kBend = 16; // so far round walls are followed
        const Point first = m_gaps[kMost].way;
        GridPoint nail{0, 0};
        std::int32_t turns = 0;
        std::int32_t run = 0;       // of gaps side by side
        std::int32_t straight = -1; // before the first turn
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
            const std::optional<bool> isNextBefore = isBefore(nail + ahead, nail, way);
            const std::optional<bool> isOtherBefore = isBefore(nail + way + ahead, nail, way);
            if (!isNextBefore || !isOtherBefore)
                return;
            if (*isNextBefore && !*isOtherBefore)
            {
                nail = nail + ahead;
                ++run;
            }
            else
            {
                if (isPassed())
                    addGap();
                nail = *isNextBefore ? nail + way + ahead : nail;
                std::swap(way, ahead);
                (*isNextBefore ? way : ahead) = (*isNextBefore ? way : ahead) * -1;
                straight = straight < 0 ? length - 1 : straight;
                turns += length > 1;
                run = 0;
            }
            if (findMiddle() == Point())
                return; // all around
            if (!isPassed())
                addGap();
        }
    }

    std::span<const Gap> GetGaps(const Reach& reach) const
    {
        return std::span(m_gaps).subspan(kMost - reach[0], reach[0] + 1 + reach[1]);
    }

    const Gap& GetGap(int side, std::int32_t index) const { return m_gaps[kMost + (side == 0 ? -index : index)]; }

    /// From its one end to the other one.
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

    /// A wall that runs along the grid passes no nail that tells its place. But it may go on in round corners, and lies
    /// as far out as these.
    Arc FitRun(const Reach& run) const
    {
        constexpr double kFarthest = 0.6; // what is no corner of this wall mostly gets farther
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
            sum += place * weight; // so nothing changes where the next gaps see it no more
            weights += weight;
        }
        return {0, way, -sum / std::max(weights, 1.0)};
    }

    /// That goes on where a run ends.
    Arc FitCorner(int side, std::int32_t end) const
    {
        const Trace corner(*this, side, end);
        Arc arc;
        corner.ForEachLongest(Shape::Arc, [&](const Reach& reach) { arc = corner.Fit(reach, Shape::Arc); });
        const Point place = GetGap(side, end).middle * -1.0;
        return {arc.bend, arc.GetNormal(place), arc.GetValue(place)};
    }

    /// The first gap lies in their reaches.
    template <class Use>
    void ForEachLongest(Shape shape, const Use& use) const
    {
        std::int32_t end = 0; // of the last one
        for (std::int32_t first = m_reach[0]; first >= 0 && end <= m_reach[1]; --first)
            if (const std::int32_t before = std::exchange(end, FindEnd(shape, first, end)); end != before)
                use(Reach{first, end - 1});
    }

    /// The first gap from one on that can't lie on one arc with all before it.
    std::int32_t FindEnd(Shape shape, std::int32_t first, std::int32_t end) const
    {
        while (end <= m_reach[1])
        {
            const Arc arc = Fit({first, end}, shape);
            if (!arc.Divides(GetGaps({first, end}), shape))
                break;
            do
                ++end;
            while (end <= m_reach[1] && arc.Divides(std::span(m_gaps).subspan(kMost + end, 1), shape));
        }
        return end;
    }

    Arc Fit(const Reach& reach, Shape shape) const
    {
        const Point& way = m_gaps[kMost].way;
        return FitArc(GetGaps(reach), FitArc(GetGaps(reach), {0, way, 0}, shape), shape);
    }

    /// Gaps at the end may belong to what comes next.
    Arc FitInner(Reach reach, Shape shape) const
    {
        constexpr std::int32_t kDoubtful = 2;
        for (const int side : {0, 1})
            if (reach[side] < m_reach[side])
                reach[side] = std::max(reach[side] - kDoubtful, 0);
        return Fit(reach, shape);
    }

    double m_sight;
    std::array<Gap, 2 * kMost + 1> m_gaps;
    Reach m_reach{};
};
} // namespace

WallPassage FollowWall(
    GridPoint way, const SideFinder& isBefore, std::int32_t sight, float scale, const PlaceFinder& findPlace)
{
    const Point across = ToPoint(way);
    const Arc arc = Trace(way, isBefore, sight, findPlace).FindArc();
    const double place = arc.FindPlace(across);
    const Point normal = Normalized(arc.GetNormal(across * (place - 0.5)));
    return {std::min(static_cast<float>(place) * scale, 1.0f),
        {static_cast<float>(normal.x), static_cast<float>(normal.y), 0}};
}
} // namespace Verifier
