#include "qdVerifierCore/src/nails/FollowWall.h"

#include "qdverifiermath/qdTPoint2d.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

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

/// A round or straight line: where `bend * |place|^2 + slope * place + offset` is 0. Behind it that is positive.
struct Arc
{
    double bend = 0;
    Point slope;
    double offset = 0;

    double GetValue(const Point& place) const { return bend * Dot(place, place) + Dot(slope, place) + offset; }
    Point GetNormal(const Point& place) const { return slope + place * (2 * bend); }

    /// Whether material is so round that it as well may have a corner.
    bool IsCorner() const
    {
        constexpr double kLeastRadius = 3;
        return 2 * bend * kLeastRadius > Length(slope);
    }

    /// Whether it has the nails at each gap on its both sides. Those that it touches may be on either.
    bool Divides(std::span<const Gap> gaps) const
    {
        constexpr double kTouch = 0.1;
        return std::ranges::all_of(gaps,
            [this](const Gap& gap)
            {
                const Point normal = GetNormal(gap.middle);
                const double beyond = std::abs(GetValue(gap.middle)) - Dot(normal, gap.way) * gap.width / 2;
                return beyond <= 0 || beyond * beyond <= kTouch * kTouch * Dot(normal, normal);
            });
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

/// The arc that passes the middles of the gaps most closely. The more a gap lies along the wall, the better it tells
/// its place; how the wall runs there is known from an arc that was found before.
Arc FitArc(std::span<const Gap> gaps, const Point& normal, const Arc& before)
{
    constexpr double kLeast = 0.003;
    constexpr double kSingular = 1e-9; // of what it would be if the sums didn't depend on each other
    Sums bends;
    Sums turns;
    Sums offsets;
    Sums distances;
    for (const auto& [middle, way, width] : gaps)
    {
        const Point known = before.GetNormal(middle);
        const double across = Dot(known, way) * width;
        const double square = Dot(known, known);
        const double weight = square / (across * across + kLeast * square);
        const Sums share = Sums(Dot(middle, middle), Cross(normal, middle), 1) * weight;
        bends += share * Dot(middle, middle);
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
    template <class IsBefore>
    Trace(GridPoint way, const IsBefore& isBefore, std::int32_t sight, const PlaceFinder& findPlace)
    {
        m_gaps[kMost] = {{}, ToPoint(way)};
        Follow(0, way, {way.y, -way.x}, isBefore, sight, findPlace);
        Follow(1, way, {-way.y, way.x}, isBefore, sight, findPlace);
    }

    /// That the wall keeps to around the first gap, as far as it can be seen. Near the end of an arc nobody can tell
    /// where the next one begins, so the longest ones to both sides have a say in it.
    Arc FindArc() const
    {
        const Arc whole = Fit(m_reach);
        if (whole.Divides(GetGaps(m_reach)))
            return whole;
        const Reach before = Extend(Extend({}, {1, 0}), {0, 1});
        const Reach behind = Extend(Extend({}, {0, 1}), {1, 0});
        if (before == behind)
            return FitInner(before);
        const Reach around = Extend(Extend(Extend({}, {1, 1}), {1, 0}), {0, 1});
        if (FitInner(around).IsCorner())
            return FitInner(GetLength(before) >= GetLength(behind) ? before : behind);
        Arc sum;
        for (const Reach& reach : {before, behind, around})
        {
            const Arc arc = FitInner(reach);
            const double weight = GetLength(reach) * GetLength(reach) / Length(arc.slope);
            sum.bend += arc.bend * weight;
            sum.slope += arc.slope * weight;
            sum.offset += arc.offset * weight;
        }
        return sum;
    }

private:
    static constexpr std::int32_t kMost = WallPassage::kFarSight;
    using Reach = std::array<std::int32_t, 2>; ///< gaps to each side

    /// A wall that runs along the grid tells its place only where it passes a nail. So it is followed farther, and of
    /// long runs only some gaps and the last one count.
    template <class IsBefore>
    void Follow(int side, GridPoint way, GridPoint ahead, const IsBefore& isBefore, std::int32_t sight,
        const PlaceFinder& findPlace)
    {
        constexpr std::int32_t kStride = 8;
        constexpr std::int32_t kEnoughTurns = 3;
        const Point first = m_gaps[kMost].way;
        GridPoint nail{0, 0};
        std::int32_t turns = 0;
        std::int32_t run = 0; // of gaps side by side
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
        for (std::int32_t length = 1; length <= (turns < kEnoughTurns ? sight : std::min(sight, WallPassage::kSight));
             ++length)
        {
            const std::optional<bool> isNextBefore = isBefore(nail + ahead);
            const std::optional<bool> isOtherBefore = isBefore(nail + way + ahead);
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

    static std::int32_t GetLength(const Reach& reach) { return reach[0] + 1 + reach[1]; }

    /// As far as one arc fits.
    Reach Extend(Reach reach, const Reach& sides) const
    {
        Arc arc{0, m_gaps[kMost].way, 0};
        for (;;)
        {
            Reach next{std::min(reach[0] + sides[0], m_reach[0]), std::min(reach[1] + sides[1], m_reach[1])};
            if (next == reach)
                return reach;
            arc = FitArc(GetGaps(next), GetNormal(next), arc);
            if (!arc.Divides(GetGaps(next)))
                return reach;
            const auto passes = [&](std::int32_t gap)
            { return arc.Divides(std::span(m_gaps).subspan(kMost + gap, 1)); };
            while (sides[0] > 0 && next[0] < m_reach[0] && passes(-next[0] - 1))
                ++next[0];
            while (sides[1] > 0 && next[1] < m_reach[1] && passes(next[1] + 1))
                ++next[1];
            reach = next;
        }
    }

    /// Roughly, by the gaps next to the first one.
    Point GetNormal(const Reach& reach) const
    {
        Point sum;
        for (const Gap& gap : GetGaps({std::min(reach[0], 1), std::min(reach[1], 1)}))
            sum += gap.way;
        return Normalized(sum);
    }

    Arc Fit(const Reach& reach) const
    {
        const Point normal = GetNormal(reach);
        return FitArc(GetGaps(reach), normal, FitArc(GetGaps(reach), normal, {0, normal, 0}));
    }

    /// Gaps at the end may belong to what comes next.
    Arc FitInner(Reach reach) const
    {
        constexpr std::int32_t kDoubtful = 2;
        for (const int side : {0, 1})
            if (reach[side] < m_reach[side])
                reach[side] = std::max(reach[side] - kDoubtful, 0);
        return Fit(reach);
    }

    std::array<Gap, 2 * kMost + 1> m_gaps;
    Reach m_reach{};
};
} // namespace

WallPassage FollowWall(GridPoint way, const std::function<std::optional<bool>(GridPoint way)>& isBefore,
    std::int32_t sight, float scale, const PlaceFinder& findPlace)
{
    const Point across = ToPoint(way);
    const Arc arc = Trace(way, isBefore, sight, findPlace).FindArc();
    const double place = arc.FindPlace(across);
    const Point normal = Normalized(arc.GetNormal(across * (place - 0.5)));
    return {std::min(static_cast<float>(place) * scale, 1.0f),
        {static_cast<float>(normal.x), static_cast<float>(normal.y), 0}};
}
} // namespace Verifier
