#include "qdVerifierCore/src/triangulation/UprightSides.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier::Dual
{
namespace
{
/// What falls together with a nail would do so with other places there, too.
float KeepBetween(float place)
{
    constexpr float kMargin = 0.01f;
    return std::clamp(place, kMargin, 1 - kMargin);
}

constexpr float kFar = std::numeric_limits<float>::infinity();
} // namespace

/// The places of a wall in the rows beside a nail's. Each is known only to a nail distance: the wall stands behind so
/// many nails of the row. But where that number changes, the wall passes a nail.
class UprightSides::Trace
{
public:
    std::int32_t GetLast(std::int32_t side) const { return m_last[side > 0]; }
    std::int32_t GetColumn(std::int32_t row) const { return m_columns[kReach + row]; }
    void Add(std::int32_t row, std::int32_t column)
    {
        m_columns[kReach + row] = column;
        m_last[row > 0] = row;
    }

    /// Smoothly, but as round as it is: like a parabola through as many rows as there are, up to seven.
    Wall Smooth() const
    {
        const std::int32_t reach = std::min({3, -m_last[0], m_last[1]});
        if (reach == 0)
            return {GetPlace(0), 0, 0};
        constexpr float kWeights[][4] = {
            {1, 0}, {17.0f / 35, 12.0f / 35, -3.0f / 35}, {7.0f / 21, 6.0f / 21, 3.0f / 21, -2.0f / 21}};
        constexpr float kSquares[] = {2, 10, 28};
        Wall wall{kWeights[reach - 1][0] * GetPlace(0), 0, reach};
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
            return bulge >= 1 ? middle : end - std::copysign(bulge, before) * 4 * share * (1 - share);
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

    std::array<std::int32_t, 2 * kReach + 1> m_columns{};
    std::array<std::int32_t, 2> m_last{};
};

bool UprightSides::IsFilled(Nail nail, float height)
{
    const UprightNails::Points points = m_nails.Get(nail.x, nail.y);
    std::size_t below = 0;
    while (below < points.size() && points[below].height <= height)
        ++below;
    if (below > 0)
        m_level.low = std::max(m_level.low, points[below - 1].height);
    if (below < points.size())
        m_level.high = std::min(m_level.high, points[below].height);
    return below % 2 != 0;
}

/// The nearest one above or below a height.
const qdvSurfaceElement* UprightSides::FindEnd(Nail nail, float height, bool isAbove)
{
    const UprightNails::Points points = m_nails.Get(nail.x, nail.y);
    const auto above =
        std::ranges::find_if(points, [height](const qdvSurfaceElement& point) { return point.height > height; });
    if (isAbove)
        return above == points.end() ? nullptr : &*above;
    return above == points.begin() ? nullptr : &above[-1];
}

/// From a nail in material whose neighbour on the way has none.
UprightSides::Wall UprightSides::FollowWall(Nail nail, Nail way, float height)
{
    const Nail side{std::abs(way.y), std::abs(way.x)};
    const auto isBefore = [&](std::int32_t row, std::int32_t column)
    {
        const Nail other = nail + side * row + way * column;
        return IsInside(other) ? std::optional(IsFilled(other, height)) : std::nullopt;
    };
    Trace trace;
    for (const std::int32_t step : {-1, 1})
        for (std::int32_t row = step, column = 0; std::abs(row) <= kReach; row += step)
        {
            const auto isWall = [&](std::int32_t next)
            { return std::abs(next) < kReach && isBefore(row, next) == true && isBefore(row, next + 1) == false; };
            const std::array nearest{column, column + 1, column - 1, column + 2, column - 2};
            const auto found = std::ranges::find_if(nearest, isWall);
            if (found == nearest.end())
                break;
            column = *found;
            trace.Add(row, column);
        }
    return trace.Smooth();
}

/// Walls that run nearly along the way are followed from one of the nails beside.
UprightSides::Known UprightSides::FindWall(Nail filled, Nail way, float height)
{
    m_level = {-kFar, kFar};
    const auto toVector = [](Nail nail) { return Vector{static_cast<float>(nail.x), static_cast<float>(nail.y), 0}; };
    const auto getNormal = [&](Nail across, const Wall& wall)
    {
        const Nail side{std::abs(across.y), std::abs(across.x)};
        return Normalized(toVector(across) - toVector(side) * wall.rise);
    };
    Wall wall = FollowWall(filled, way, height);
    Known best{m_level, wall.distance, getNormal(way, wall)};
    if (wall.reach > 0 && std::abs(wall.rise) <= 1)
        return best;
    for (const std::int32_t turn : {-1, 1})
    {
        const Nail across{turn * way.y, turn * way.x};
        if (!IsInside(filled + across) || IsFilled(filled + across, height))
            continue;
        const Wall other = FollowWall(filled, across, height);
        const float fall = -other.rise * static_cast<float>(way.x + way.y);
        if (other.reach > wall.reach || (other.reach == wall.reach && std::abs(other.rise) < std::abs(wall.rise)))
        {
            wall = other;
            best.place = fall > other.distance ? other.distance / fall : best.place;
            best.normal = getNormal(across, other);
        }
    }
    best.level = m_level;
    return best;
}

Crossing UprightSides::Find(int axis, const Place& edge, float height, bool isExit)
{
    const Nail first{m_first[0] + edge[0], m_first[1] + edge[1]};
    const Nail step{axis == 0, axis == 1};
    const Nail filled = isExit ? first : first + step;
    const Nail next = isExit ? step : step * -1;
    const Nail empty = filled + next;
    const float sign = isExit ? 1.0f : -1.0f;
    Vector position = GetPosition(filled);
    position.z = m_nails.GetBase() + height;
    const float way = GetPosition(empty)[axis] - position[axis];
    if (!IsInside(empty))
    {
        Vector outwards;
        outwards[axis] = sign;
        return {.position = position, .normal = outwards, .isExit = isExit};
    }

    // The surfaces in which the nails end, where they pass the height.
    struct Slope
    {
        float place = kFar;
        float fall = 0; ///< to the next nail
        const qdvSurfaceElement* end = nullptr;
    };
    const auto findSlope = [&](Nail nail, bool isAbove)
    {
        constexpr float kUpright = 1e-3f;
        Slope slope{.end = FindEnd(nail, height, isAbove)};
        if (!slope.end || std::abs(slope.end->data.normal.z) < kUpright)
            return slope;
        const Vector& normal = slope.end->data.normal;
        slope.fall = way * normal[axis] / normal.z; // of the plane along the way
        slope.place = (slope.end->height - height) / slope.fall;
        return slope;
    };
    constexpr float kLeastWall = 0.1f;
    std::array<Slope, 2> ofFilled;
    std::array<Slope, 2> ofEmpty;
    for (const bool isAbove : {false, true})
    {
        const Slope& a = ofFilled[isAbove] = findSlope(filled, isAbove);
        const Slope& b = ofEmpty[!isAbove] = findSlope(empty, !isAbove);
        if (!a.end || !b.end)
            continue;
        const float fall = a.end->height - b.end->height;
        const float most = isAbove ? std::max(a.fall, b.fall) : -std::min(a.fall, b.fall);
        if (std::abs(fall) > std::max(most, 0.0f) + kLeastWall * std::abs(way))
            continue;
        const bool isKnownByA = a.place >= 0 && a.place <= 1;
        const bool isKnownByB = b.place >= -1 && b.place <= 0;
        const bool isNearA = std::abs(a.end->height - height) < std::abs(b.end->height - height);
        const bool isOfA = isKnownByA == isKnownByB ? isNearA : isKnownByA;
        const float place = !isKnownByA && !isKnownByB ? (a.end->height - height) / fall
                            : isOfA                    ? a.place
                                                       : b.place + 1;
        const qdvVertexData& data = (isOfA ? a : b).end->data;
        position[axis] += way * KeepBetween(place);
        return {.position = position, .normal = data.normal, .isExit = isExit, .data = &data};
    }

    Known& known = m_known[(axis * PlaceSet::kSide + edge[1]) * PlaceSet::kSide + edge[0]];
    if (!(known.level.low <= height && height < known.level.high))
        known = FindWall(filled, next, height);
    float place = std::clamp(known.place, 0.0f, 1.0f);
    Crossing crossing{.position = position, .normal = known.normal, .isExit = isExit};
    const auto take = [&](const Slope& slope, float at)
    {
        place = at;
        crossing.normal = slope.end->data.normal;
        crossing.data = &slope.end->data;
    };
    for (const Slope& slope : ofFilled)
        if (slope.place > 0 && slope.place < place)
            take(slope, slope.place);
    for (const Slope& slope : ofEmpty)
        if (slope.place < 0 && slope.place + 1 > place)
            take(slope, slope.place + 1);
    crossing.position[axis] += way * KeepBetween(place);
    return crossing;
}
} // namespace Verifier::Dual
