#include "qdVerifierCore/src/triangulation/FollowWall.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Verifier
{
namespace
{
constexpr std::int32_t kSight = WallPassage::kSight;
constexpr std::int32_t kFarSight = WallPassage::kFarSight;
constexpr std::int32_t kSmooth = 3; ///< rows on each side that tell how the wall runs

/// A wall as it is seen from a nail: how far away it stands on the way to the next nail, and how much farther in the
/// next row. All in nail distances.
struct NailWall
{
    float distance;
    float rise;
    std::int32_t reach; ///< so many rows on each side have it, too, up to three

    /// Whether it stands across the way, as far as it can be seen, so that nobody needs to look from the side.
    bool IsClear() const { return reach == kSmooth && std::abs(rise) < 0.6f; }

    /// How well it is known. One that runs nearly along the way is better seen from the side.
    float GetWeight() const
    {
        const float seen = (static_cast<float>(reach) + 0.1f) / (1 + rise * rise);
        return seen * seen;
    }
};

/// The places of a wall in the rows beside a nail's. Each is known only to a nail distance: the wall stands behind so
/// many nails of the row. But where that number changes, the wall passes a nail.
class Trace
{
public:
    Trace() { m_columns[kFarSight] = 0; }

    std::int32_t GetColumn(std::int32_t row) const { return m_columns[kFarSight + row]; }

    /// Also to the rows up to there.
    void Add(std::int32_t row, std::int32_t column)
    {
        std::int32_t& last = m_last[row > 0];
        while (last != row)
        {
            last += row > 0 ? 1 : -1;
            m_columns[kFarSight + last] = column;
        }
    }

    /// Smoothly, but as round as it is: like a parabola through as many rows as there are, up to seven.
    NailWall Smooth() const
    {
        const std::int32_t reach = std::min({kSmooth, -m_last[0], m_last[1]});
        if (reach == 0)
            return {0.5f, 0, FindRun(0).GetLength() > kSmooth ? kSmooth : 0}; // up to a corner, if it is straight
        constexpr float kWeights[][4] = {
            {1, 0}, {17.0f / 35, 12.0f / 35, -3.0f / 35}, {7.0f / 21, 6.0f / 21, 3.0f / 21, -2.0f / 21}};
        constexpr float kSquares[] = {2, 10, 28};
        std::array<float, 2 * kSmooth + 1> places;
        Surroundings around = LookAround(-reach);
        for (std::int32_t row = -reach; row <= reach; ++row)
        {
            if (row > around.run.last)
                around = LookAround(row);
            places[kSmooth + row] = GetPlace(row, around);
        }
        NailWall wall{kWeights[reach - 1][0] * places[kSmooth], 0, reach};
        for (std::int32_t row = 1; row <= reach; ++row)
        {
            const float ahead = places[kSmooth + row];
            const float behind = places[kSmooth - row];
            wall.distance += kWeights[reach - 1][row] * (ahead + behind);
            wall.rise += static_cast<float>(row) * (ahead - behind) / kSquares[reach - 1];
        }
        return wall;
    }

private:
    /// Rows that follow each other with the wall behind the same nail.
    struct Run
    {
        std::int32_t first;
        std::int32_t last;

        float GetLength() const { return static_cast<float>(last - first + 1); }
    };

    /// A run with those beside it: how far the wall steps aside there, and the length of the longer one, unless that
    /// lies far away from a shorter run.
    struct Surroundings
    {
        Run run;
        float before;
        float behind;
        float beside;
    };

    Run FindRun(std::int32_t row) const
    {
        Run run{row, row};
        while (run.first > m_last[0] && GetColumn(run.first - 1) == GetColumn(row))
            --run.first;
        while (run.last < m_last[1] && GetColumn(run.last + 1) == GetColumn(row))
            ++run.last;
        return run;
    }

    Surroundings LookAround(std::int32_t row) const
    {
        const Run run = FindRun(row);
        Surroundings around{run, 0, 0, 0};
        const auto look = [&](std::int32_t next, float& step)
        {
            step = static_cast<float>(GetColumn(next) - GetColumn(row));
            around.beside = std::max(around.beside, FindRun(next).GetLength());
        };
        if (run.first > m_last[0])
            look(run.first - 1, around.before);
        if (run.last < m_last[1])
            look(run.last + 1, around.behind);
        around.beside = std::min(around.beside, std::max(run.GetLength(), static_cast<float>(kSight)));
        return around;
    }

    /// Between the ends of its run the wall is straight, or round if it comes back. A run that is much longer than
    /// those beside it is a flat wall.
    float GetPlace(std::int32_t row, const Surroundings& around) const
    {
        constexpr float kFlat = 1.55f; // what bulges more can't be round, even if its rows are miscounted by one
        const auto& [run, before, behind, beside] = around;
        const float middle = static_cast<float>(GetColumn(row)) + 0.5f;
        const float length = run.GetLength();
        const float share = (static_cast<float>(row - run.first) + 0.5f) / length; // of the way through the run
        if (before * behind > 0)
        {
            const float bulge = length * length / 4 / (beside * (length + beside));
            const float end = middle + (before + behind) / 4;
            const float place = end - std::copysign(std::min(bulge, 1.0f), before) * 4 * share * (1 - share);
            return bulge > kFlat ? middle : place;
        }
        if (length > 2 * beside + 1)
            return middle;
        const float seen = length / std::max(length, beside); // of a run that ends out of sight
        if (before == 0)
            return middle + behind * (0.5f - seen * (1 - share));
        if (behind == 0)
            return middle + before * (0.5f - seen * share);
        return middle + std::lerp(before, behind, share) / 2;
    }

    std::array<std::int32_t, 2 * kFarSight + 1> m_columns; ///< as far as they are known
    std::array<std::int32_t, 2> m_last{};
};

/// The function says whether a nail, by its row and its place on the way, lies on this side of the wall. Farther away
/// not every row is looked at.
template <class IsBefore>
NailWall SeeWall(const IsBefore& isBefore, std::int32_t sight)
{
    constexpr std::int32_t kStride = 8;
    Trace trace;
    for (const std::int32_t step : {-1, 1})
    {
        std::int32_t column = 0;
        std::int32_t runs = 0; // that have begun where the wall is known well enough
        for (std::int32_t row = step; std::abs(row) <= sight && runs < 2; row += step)
        {
            const auto isWall = [&](std::int32_t at, std::int32_t next)
            { return std::abs(next) < kSight && isBefore(at, next) == true && isBefore(at, next + 1) == false; };
            const std::array nearest{column, column + 1, column - 1, column + 2, column - 2, column + 3, column - 3};
            const auto* const found =
                std::ranges::find_if(nearest, [&](std::int32_t next) { return isWall(row, next); });
            if (found == nearest.end())
                break;
            while (std::abs(row) >= kSmooth && std::abs(row) + kStride <= sight && *found == column &&
                   isWall(row + kStride * step, column))
                row += kStride * step;
            runs += std::abs(row) > kSmooth && *found != column;
            column = *found;
            trace.Add(row, column);
        }
    }
    return trace.Smooth();
}
} // namespace

/// Also as the wall is seen from the sides, where the nails beside have no material either.
WallPassage FollowWall(
    GridPoint way, const std::function<std::optional<bool>(GridPoint way)>& isBefore, float scale, std::int32_t sight)
{
    WallPassage sum{};
    float weights = 0; // of the places
    const auto see = [&](GridPoint across, std::int32_t reach)
    {
        const GridPoint side{std::abs(across.y), std::abs(across.x)};
        return SeeWall(
            [&](std::int32_t row, std::int32_t column) { return isBefore(side * row + across * column); }, reach);
    };
    const auto add = [&](GridPoint across, const NailWall& wall, float place)
    {
        const float weight = wall.GetWeight();
        const GridPoint side{std::abs(across.y), std::abs(across.x)};
        const cadcam::qdTPoint3d<float> normal{static_cast<float>(across.x) - static_cast<float>(side.x) * wall.rise,
            static_cast<float>(across.y) - static_cast<float>(side.y) * wall.rise, 0};
        sum.normal += Normalized(normal) * weight;
        if (!(place >= 0 && place <= 1))
            return;
        sum.place += place * weight;
        weights += weight;
    };
    const NailWall wall = see(way, sight);
    add(way, wall, std::clamp(wall.distance * scale, 0.0f, 1.0f));
    for (const std::int32_t turn : {-1, 1})
    {
        const GridPoint across{turn * way.y, turn * way.x};
        if (wall.IsClear() || isBefore(across) != false)
            continue;
        const NailWall other = see(across, kSight);
        const float fall = -other.rise * static_cast<float>(way.x + way.y);
        add(across, other, fall > 0 ? other.distance / fall * scale : -1);
    }
    return {sum.place / weights, Normalized(sum.normal)};
}
} // namespace Verifier
