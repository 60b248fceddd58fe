#include "qdVerifierCore/src/triangulation/FieldWalls.h"

#include "qdVerifierCore/src/nails/GridRows.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
bool FieldWalls::StandBetween(const std::array<GridPoint, 3>& nails) const
{
    const auto& [a, b, c] = nails;
    return IsBetween(a, b) || IsBetween(b, c) || IsBetween(c, a);
}

bool FieldWalls::StandBetween(const std::array<Point, 3>& places) const
{
    return StandBetween(std::array{FindNail(places[0]), FindNail(places[1]), FindNail(places[2])});
}

/// Surfaces that meet between the nails fall no more than the steeper one of them, which may turn in between. The lower
/// one may be the foot of a wall and as good as upright itself.
bool FieldWalls::IsBetween(GridPoint a, GridPoint b) const
{
    constexpr float kSteepest = 0.05f;
    constexpr float kSteepestFoot = 0.2f;
    const float lowest = 0.1f * m_field.GetAxisX().spacing;
    const float fall = GetHeight(a) - GetHeight(b);
    if (fall < 0)
        return IsBetween(b, a);
    if (fall <= lowest || std::abs(a.x - b.x) + std::abs(a.y - b.y) > 1)
        return false;
    const Point way = GetWay(b - a);
    const auto getFall = [&](GridPoint nail, float steepest)
    {
        const Point normal = GetNormal(nail);
        return std::max(Dot(normal, way) / std::max(normal.z, steepest), Length(GetSlope(nail)) * Length(way));
    };
    return fall > std::max(getFall(a, kSteepest), getFall(b, kSteepestFoot)) + lowest;
}

/// A nail in a bend has the same wall on two sides: it counts where it goes on. At a corner it does so on neither.
FieldWalls::Point FieldWalls::Move(const Point& corner) const
{
    const GridPoint nail = FindNail(corner);
    const bool isOnNail =
        corner.x == m_field.GetAxisX().GetCoordinate(nail.x) && corner.y == m_field.GetAxisY().GetCoordinate(nail.y);
    const bool isBelowMaterial = corner.z <= m_field.GetBase() && GetHeight(nail) > 0;
    if (!isOnNail || isBelowMaterial)
        return corner;
    const std::optional<Wall> alongX = FindWall(nail, {1, 0});
    const std::optional<Wall> alongY = FindWall(nail, {0, 1});
    const auto getWay = [&](const Wall& wall) { return GetWay(wall.way) * wall.distance; };
    Point way;
    if (alongX && alongY && alongX->reach == 0 && alongY->reach == 0)
        way = (getWay(*alongX) + getWay(*alongY)) / 2;
    else if (alongX && (!alongY || alongX->reach >= alongY->reach))
        way = getWay(*alongX);
    else if (alongY)
        way = getWay(*alongY);
    way.z = Dot(GetSlope(nail), way);
    return corner + way;
}

/// Square to the line between the places where it passes the rows beside.
std::optional<FieldWalls::Point> FieldWalls::FindNormal(const Point& corner) const
{
    const GridPoint nail = FindNail(corner);
    const std::optional<Wall> alongX = FindWall(nail, {1, 0});
    const std::optional<Wall> alongY = FindWall(nail, {0, 1});
    const std::optional<Wall>& wall = alongX && (!alongY || alongX->reach >= alongY->reach) ? alongX : alongY;
    if (!wall || wall->reach == 0)
        return std::nullopt;
    const GridPoint way = wall->way;
    const auto findPlace = [&](std::int32_t row, std::int32_t last)
    {
        const GridPoint other{way.y * row + way.x * last, way.x * row + way.y * last};
        return GetWay(other) + GetWay(way) * Follow(nail + other, way).distance;
    };
    const Point along = findPlace(1, wall->next[0]) - findPlace(-1, wall->next[1]);
    const Point normal = Normalized(Point{along.y, -along.x, 0});
    const bool isHigh = GetHeight(nail) > GetHeight(nail + way);
    return (Dot(normal, GetWay(way)) > 0) == isHigh ? normal : -normal;
}

FieldWalls::Point FieldWalls::FindEnd(const Point& place) const
{
    const GridPoint nail = FindNail(place);
    return {m_field.GetAxisX().GetCoordinate(nail.x), m_field.GetAxisY().GetCoordinate(nail.y),
        m_field.GetBase() + GetHeight(nail)};
}

/// Before or behind the nail. The sides of the stock stay where they are, and so does what has walls on both sides.
std::optional<FieldWalls::Wall> FieldWalls::FindWall(GridPoint nail, GridPoint along) const
{
    const GridPoint next = nail + along;
    const GridPoint last = nail - along;
    if (!IsInField(next) || !IsInField(last))
        return std::nullopt;
    const bool isBehind = IsBetween(nail, next);
    if (isBehind == IsBetween(nail, last))
        return std::nullopt;
    return Follow(nail, isBehind ? along : GridPoint{} - along);
}

/// In the rows to both sides the wall stands a bit nearer or farther. Their average tells where it passes the nail's.
FieldWalls::Wall FieldWalls::Follow(GridPoint nail, GridPoint way) const
{
    constexpr std::int32_t kReach = 4;
    const GridPoint side{way.y, way.x};
    const Point slope = (GetSlope(nail) + GetSlope(nail + way)) / 2;
    const float level = (GetHeight(nail) + GetHeight(nail + way) - Dot(slope, GetWay(way))) / 2;
    const bool isHigh = GetHeight(nail) > GetHeight(nail + way);
    const auto isBehind = [&](std::int32_t row, std::int32_t steps) -> std::optional<bool>
    {
        const GridPoint offset{side.x * row + way.x * steps, side.y * row + way.y * steps};
        if (!IsInField(nail + offset))
            return std::nullopt;
        return (GetHeight(nail + offset) > level + Dot(slope, GetWay(offset))) != isHigh;
    };
    const auto goOn = [&](std::int32_t row, std::int32_t& steps) // to the last nail before the wall
    {
        for (const std::int32_t next : {steps, steps + 1, steps - 1, steps + 2, steps - 2})
            if (std::abs(next) <= kReach && isBehind(row, next) == false && isBehind(row, next + 1) == true)
            {
                steps = next;
                return true;
            }
        return false;
    };

    std::array<std::int32_t, 2> last{}; // nails before the wall, in the rows to both sides
    std::array<std::int32_t, 2> next{};
    std::int32_t reach = 0;
    std::int32_t sum = 0;
    std::int32_t weighted = 0; // near rows count more
    while (reach < kReach && goOn(reach + 1, last[0]) && goOn(-reach - 1, last[1]))
    {
        if (reach++ == 0)
            next = last;
        sum += last[0] + last[1];
        weighted += sum;
    }
    const std::int32_t weight = (reach + 1) * (reach + 1);
    return {way, 0.5f + static_cast<float>(weighted) / static_cast<float>(weight), reach, next};
}

FieldWalls::GridPoint FieldWalls::FindNail(const Point& place) const
{
    return {SI::FindNearestLine(m_field.GetAxisX(), place.x), SI::FindNearestLine(m_field.GetAxisY(), place.y)};
}

bool FieldWalls::IsInField(GridPoint nail) const
{
    return std::min(nail.x, nail.y) >= 0 && nail.x < m_field.GetAxisX().count && nail.y < m_field.GetAxisY().count;
}

float FieldWalls::GetHeight(GridPoint nail) const
{
    return std::max(m_field.GetHeight(m_field.GetIndex(nail.x, nail.y)), 0.0f);
}

FieldWalls::Point FieldWalls::GetNormal(GridPoint nail) const
{
    return Normalized(m_field.GetVertexData(m_field.GetIndex(nail.x, nail.y)).normal);
}

/// How much the surface rises along x and y, where an upright nail knows it well.
FieldWalls::Point FieldWalls::GetSlope(GridPoint nail) const
{
    constexpr float kSteepest = 0.5f;
    const Point normal = GetNormal(nail);
    return normal.z > kSteepest && GetHeight(nail) > 0 ? Point{-normal.x / normal.z, -normal.y / normal.z, 0} : Point();
}

FieldWalls::Point FieldWalls::GetWay(GridPoint way) const
{
    return {m_field.GetAxisX().spacing * static_cast<float>(way.x),
        m_field.GetAxisY().spacing * static_cast<float>(way.y), 0};
}
} // namespace Verifier
