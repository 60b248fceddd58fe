#include "qdVerifierCore/src/triangulation/FollowWall.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Verifier
{
namespace
{
constexpr std::int32_t kSmooth = 3; ///< rows on each side that tell how the wall runs

/// The places of a wall in the rows beside a nail's. Each is known only to a nail distance: the wall stands behind so
/// many nails of the row. But where that number changes, the wall passes a nail.
class Trace
{
public:
    std::int32_t GetColumn(std::int32_t row) const { return m_columns[NailWall::kSight + row]; }
    void Add(std::int32_t row, std::int32_t column)
    {
        m_columns[NailWall::kSight + row] = column;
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

    std::array<std::int32_t, 2 * NailWall::kSight + 1> m_columns{};
    std::array<std::int32_t, 2> m_last{};
};
} // namespace

float NailWall::GetWeight() const
{
    const float seen = (static_cast<float>(reach) + 0.1f) / (1 + rise * rise);
    return seen * seen;
}

NailWall FollowWall(const std::function<std::optional<bool>(std::int32_t row, std::int32_t column)>& isBefore)
{
    Trace trace;
    for (const std::int32_t step : {-1, 1})
    {
        std::int32_t column = 0;
        std::int32_t runs = 0; // that have begun where the wall is known well enough
        for (std::int32_t row = step; std::abs(row) <= NailWall::kSight && runs < 2; row += step)
        {
            const auto isWall = [&](std::int32_t next) {
                return std::abs(next) < NailWall::kSight && isBefore(row, next) == true &&
                       isBefore(row, next + 1) == false;
            };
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
} // namespace Verifier
