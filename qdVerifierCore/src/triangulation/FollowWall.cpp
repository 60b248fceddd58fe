#include "qdVerifierCore/src/triangulation/FollowWall.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Verifier
{
namespace
{
constexpr std::int32_t kSight = WallPassage::kSight;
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
    std::int32_t GetColumn(std::int32_t row) const { return m_columns[kSight + row]; }
    void Add(std::int32_t row, std::int32_t column)
    {
        m_columns[kSight + row] = column;
        m_last[row > 0] = row;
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
        NailWall wall{kWeights[reach - 1][0] * GetPlace(0), 0, reach};
        for (std::int32_t row = 1; row <= reach; ++row)
        {
            const float ahead = GetPlace(row);
            const float behind = GetPlace(-row);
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

    Run FindRun(std::int32_t row) const
    {
        Run run{row, row};
        while (run.first > m_last[0] && GetColumn(run.first - 1) == GetColumn(row))
            --run.first;
        while (run.last < m_last[1] && GetColumn(run.last + 1) == GetColumn(row))
            ++run.last;
        return run;
    }

    /// Between the ends of its run the wall is straight, or round if it comes back. A run that is much longer than
    /// those beside it is a flat wall.
    float GetPlace(std::int32_t row) const
    {
        constexpr float kFlat = 1.5f; // what bulges more can't be round, even if its rows are miscounted by one
        const Run run = FindRun(row);
        const auto column = static_cast<float>(GetColumn(row));
        const float middle = column + 0.5f;
        const bool hasBefore = run.first > m_last[0];
        const bool hasBehind = run.last < m_last[1];
        const float before = hasBefore ? static_cast<float>(GetColumn(run.first - 1)) - column : 0;
        const float behind = hasBehind ? static_cast<float>(GetColumn(run.last + 1)) - column : 0;
        const float length = run.GetLength();
        const float lengthBefore = hasBefore ? FindRun(run.first - 1).GetLength() : 0;
        const float lengthBehind = hasBehind ? FindRun(run.last + 1).GetLength() : 0;
        const float beside = std::max(lengthBefore, lengthBehind);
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
        if (!hasBefore)
            return middle + behind * (0.5f - seen * (1 - share));
        if (!hasBehind)
            return middle + before * (0.5f - seen * share);
        return middle + std::lerp(before, behind, share) / 2;
    }

    std::array<std::int32_t, 2 * kSight + 1> m_columns{};
    std::array<std::int32_t, 2> m_last{};
};

/// The function says whether a nail, by its row and its place on the way, lies on this side of the wall.
template <class IsBefore>
NailWall SeeWall(const IsBefore& isBefore)
{
    Trace trace;
    for (const std::int32_t step : {-1, 1})
    {
        std::int32_t column = 0;
        std::int32_t runs = 0; // that have begun where the wall is known well enough
        for (std::int32_t row = step; std::abs(row) <= kSight && runs < 2; row += step)
        {
            const auto isWall = [&](std::int32_t next)
            { return std::abs(next) < kSight && isBefore(row, next) == true && isBefore(row, next + 1) == false; };
            const std::array nearest{column, column + 1, column - 1, column + 2, column - 2, column + 3, column - 3};
            const auto* const found = std::ranges::find_if(nearest, isWall);
            if (found == nearest.end())
                break;
            runs += std::abs(row) > kSmooth && *found != column;
            column = *found;
            trace.Add(row, column);
        }
    }
    return trace.Smooth();
}
} // namespace

/// Also as the wall is seen from the sides, where the nails beside have no material either.
WallPassage FollowWall(GridPoint way, const std::function<std::optional<bool>(GridPoint way)>& isBefore, float scale)
{
    WallPassage sum{};
    float weights = 0; // of the places
    const auto see = [&](GridPoint across)
    {
        const GridPoint side{std::abs(across.y), std::abs(across.x)};
        return SeeWall([&](std::int32_t row, std::int32_t column) { return isBefore(side * row + across * column); });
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
    const NailWall wall = see(way);
    add(way, wall, std::clamp(wall.distance * scale, 0.0f, 1.0f));
    for (const std::int32_t turn : {-1, 1})
    {
        const GridPoint across{turn * way.y, turn * way.x};
        if (wall.IsClear() || isBefore(across) != false)
            continue;
        const NailWall other = see(across);
        const float fall = -other.rise * static_cast<float>(way.x + way.y);
        add(across, other, fall > 0 ? other.distance / fall * scale : -1);
    }
    return {sum.place / weights, Normalized(sum.normal)};
}
} // namespace Verifier
