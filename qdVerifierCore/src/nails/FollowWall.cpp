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

/// How much a gap tells of the place of a wall with that normal: the more, the more it lies along the wall.
double GetWeight(const Point& normal, const Point& way, double width)
{
    constexpr double kLeast = 0.003;
    const double across = Dot(normal, way) * width;
    const double square = Dot(normal, normal);
    return square / (across * across + kLeast * square);
}

/// Weighted sums over the middles of some gaps: all that a fit needs to know of them.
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
    Point timesX; ///< places, each times its own
    Point timesY;
    Point timesSquare; ///< of its distance
    double squares;    ///< of that square
};

/// What passes the middles of the gaps most closely and has nearly this normal.
Arc FitArc(const Moments& gaps, const Point& normal, Shape shape)
{
    constexpr double kSingular = 1e-9; // of what it would be if the sums didn't depend on each other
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

/// The gaps through which a wall passes, to both sides of one of them.
class Trace
{
public:
    Trace(GridPoint way, const SideFinder& findSides, std::int32_t sight, const PlaceFinder& findPlace) : m_sight(sight)
    {
        m_gaps[kMost] = {{}, ToPoint(way)};
        Follow(0, way, {way.y, -way.x}, findSides, sight, findPlace);
        Follow(1, way, {-way.y, way.x}, findSides, sight, findPlace);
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
        SumUp();
    }

    /// That the wall keeps to around the first gap, as far as it can be seen. Near the end of an arc nobody can tell
    /// where the next one begins, so all that can't be longer have a say in it: the more, the farther they reach to
    /// both sides.
    Arc FindArc()
    {
        constexpr double kStraight = 0.8; // so much of the longest one that isn't round
        constexpr double kLine = 8;       // so much more likely it is than an arc of the same length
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
    using Reach = std::array<std::int32_t, 2>; ///< gaps to each side

    /// A wall that runs along the grid tells its place only where it passes a nail. So it is followed farther, and of
    /// long runs only some gaps and the last one count.
    void Follow(int side, GridPoint way, GridPoint ahead, const SideFinder& findSides, std::int32_t sight,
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
        for (Reach reach{}; reach[1] <= m_reach[1] && IsOne(reach, shape); reach = {0, reach[1] + 1})
        {
            Extend(0, reach, shape);
            Extend(1, reach, shape);
            use(reach);
        }
    }

    bool IsOne(const Reach& reach, Shape shape) const { return Fit(reach, shape).Divides(GetGaps(reach), shape); }

    /// To one side, as far as the gaps can lie on one arc.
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

    /// From the first gap to each other one, so that those within a reach are known at once.
    void SumUp()
    {
        for (const int side : {0, 1})
        {
            KindsOfGaps sums{};
            m_sums[side].reserve(m_reach[side] + 1);
            for (std::int32_t i = 0; i <= m_reach[side]; ++i)
            {
                const auto& [middle, way, width] = GetGap(side, i);
                sums[width == 0 ? kKnown : way.x != 0 ? kAlongX : kAlongY].Add(middle, i >= side); // the first one once
                m_sums[side].push_back(sums);
            }
        }
    }

    /// A straight wall has one normal, so that only the kind of a gap tells how much it weighs.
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

    /// A straight one tells roughly how it runs.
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

    /// How much a gap weighs is known from an arc that was found before.
    Moments Sum(const Reach& reach, const Arc& known) const
    {
        Moments all{};
        for (const Gap& gap : GetGaps(reach))
            all.Add(gap.middle, GetWeight(known.GetNormal(gap.middle), gap.way, gap.width));
        return all;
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

    enum Kind
    {
        kAlongX,
        kAlongY,
        kKnown ///< where the wall passes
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
    return [isBefore](GridPoint nail, GridPoint way, GridPoint ahead)
    {
        const std::optional<bool> next = isBefore(nail + ahead);
        const std::optional<bool> other = isBefore(nail + ahead + way);
        return next && other ? std::optional(std::array{*next, *other}) : std::nullopt;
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
