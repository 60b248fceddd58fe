/*
 * Finds where walls stand between neighbouring nails of a height field, and from that where a
 * corner on a nail should lie and which way a wall faces. IsBetween compares the fall between two
 * nails with what their surfaces explain. FindWall uses it to pick the side of the wall and lets
 * FollowWall trace it through the nails around; Move and FindNormal turn the result into a place
 * and a direction. The methods only read the field and can be called in any order.
 */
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
    // With a spacing of 1 and two level surfaces, a fall above 0.1 is a wall; where both fall at
    // 45 degrees along the way, it has to exceed 1.1.
    const float lowest = 0.1f * m_field.GetAxisX().spacing;
    const float fall = GetHeight(a) - GetHeight(b);
    if (fall < 0)
        return IsBetween(b, a);
    // Nails on a diagonal don't count, so of a triangle between three neighbours only its two
    // short sides can have a wall.
    if (fall <= lowest || std::abs(a.x - b.x) + std::abs(a.y - b.y) > 1)
        return false;
    const Point way = GetWay(b - a);
    const auto getFall = [&](GridPoint nail, float steepest)
    {
        const Point normal = GetNormal(nail);
        // The limits keep the division finite: an upright surface that faces along a way of 1
        // explains a fall of 20 at the upper nail, but only 5 at the lower one.
        return std::max(Dot(normal, way) / std::max(normal.z, steepest), Length(GetSlope(nail)) * Length(way));
    };
    return fall > std::max(getFall(a, kSteepest), getFall(b, kSteepestFoot)) + lowest;
}

/// A nail in a bend has the same wall on two sides: it counts where it goes on. At a corner it does so on neither.
FieldWalls::Point FieldWalls::Move(const Point& corner) const
{
    const GridPoint nail = FindNail(corner);
    // Compared exactly, so a corner that has been moved off its nail normally stays where it is.
    const bool isOnNail =
        corner.x == m_field.GetAxisX().GetCoordinate(nail.x) && corner.y == m_field.GetAxisY().GetCoordinate(nail.y);
    const bool isBelowMaterial = corner.z <= m_field.GetBase() && GetHeight(nail) > 0;
    if (!isOnNail || isBelowMaterial)
        return corner;
    const std::optional<Wall> alongX = FindWall(nail, {1, 0});
    const std::optional<Wall> alongY = FindWall(nail, {0, 1});
    const auto getWay = [&](const Wall& wall)
    { return GetWay(wall.way) * std::clamp(wall.place.distance, 0.0f, 1.0f); };
    Point way;
    // At a corner both walls count by half: distances of 0.4 and 0.6 at a spacing of 1 give a move
    // of (0.2, 0.3). Otherwise the wall with more weight decides, and x wins a tie.
    if (alongX && alongY && alongX->place.reach == 0 && alongY->place.reach == 0)
        way = (getWay(*alongX) + getWay(*alongY)) / 2;
    else if (alongX && (!alongY || alongX->place.GetWeight() >= alongY->place.GetWeight()))
        way = getWay(*alongX);
    else if (alongY)
        way = getWay(*alongY);
    // Moves the corner along the nail's own surface, so that a slope stays a slope up to the wall.
    way.z = Dot(GetSlope(nail), way);
    return corner + way;
}

std::optional<FieldWalls::Point> FieldWalls::FindNormal(const Point& corner, const Point& normal) const
{
    const GridPoint nail = FindNail(corner);
    const GridPoint outside{
        static_cast<std::int32_t>(std::lround(normal.x)), static_cast<std::int32_t>(std::lround(normal.y))};
    // Rounding the normal gives the neighbour it points to. If that is out of the field, the
    // corner is on a side of the stock, whose normal has to stay.
    if (!IsInField(nail + outside))
        return std::nullopt;
    Point sum;
    for (const GridPoint along : {GridPoint{1, 0}, GridPoint{0, 1}})
    {
        const std::optional<Wall> wall = FindWall(nail, along);
        if (!wall || wall->place.reach == 0)
            continue;
        const Point side = GetWay({along.y, along.x}) * wall->place.rise;
        const bool isHigh = GetHeight(nail) > GetHeight(nail + wall->way);
        // The way less the rise across it is square to the wall: at a spacing of 1, way (1, 0) and
        // rise 0.5 give (1, -0.5). The way leads to the lower nail if this one is high, else the
        // weight's sign turns it round, so both walls add up towards the lower side.
        sum += Normalized(GetWay(wall->way) - side) * (isHigh ? wall->place.GetWeight() : -wall->place.GetWeight());
    }
    return sum == Point() ? std::nullopt : std::optional(Normalized(sum));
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
    const GridPoint way = isBehind ? along : GridPoint{} - along;
    const Point slope = (GetSlope(nail) + GetSlope(nail + way)) / 2;
    // Halfway between both nails once the slope is taken out: heights 10 and 4 with a rise of 2
    // give 6 here and 8 at the neighbour, which leaves 4 above and 4 below.
    const float level = (GetHeight(nail) + GetHeight(nail + way) - Dot(slope, GetWay(way))) / 2;
    const bool isHigh = GetHeight(nail) > GetHeight(nail + way);
    const auto isBefore = [&](std::int32_t row, std::int32_t column) -> std::optional<bool>
    {
        // Rows run along the wall and columns towards it. The answer tells whether a nail is on
        // the same side of the level as the starting one.
        const GridPoint offset{along.y * row + way.x * column, along.x * row + way.y * column};
        if (!IsInField(nail + offset))
            return std::nullopt;
        return (GetHeight(nail + offset) > level + Dot(slope, GetWay(offset))) == isHigh;
    };
    return Wall{way, FollowWall(isBefore)};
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
    // Surfaces that lean 60 degrees or more, and empty nails, count as level, since a normal
    // beside a wall says little about the slope. A normal of (0.6, 0, 0.8) gives -0.75 along x.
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
