#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"

#include "qdVerifierCore/src/nails/FollowWall.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdverifiermath/IsFinite.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;

constexpr std::int32_t kReach = 2; ///< how far from a wall a place may be, in nail distances
constexpr std::int32_t kSight = 4; ///< how far the wall is followed, in nail distances
constexpr float kFarthest = 2;     ///< how far the end of a nail may be from the place, in nail distances

/// How far from the place a surface that nails meet may be, in nail distances, before a wall is the likelier one.
constexpr float kFarthestSlope = 0.25f;

/// Whether a surface is so steep that vertical nails don't end in it, but only stand on both sides of it.
bool IsWall(const Point& normal)
{
    constexpr float kSteepest = 0.5f; // sine of 30 degrees to the vertical
    return std::abs(normal.z) < kSteepest;
}

/// A wall between a vertical nail that has material at some height and a neighbour that has none.
struct Wall
{
    GridPoint nail;
    GridPoint way; ///< from the nail to the neighbour
    Point place;   ///< the nearest point of the wall
};

/// Finds vertical walls near a place in a stock that only has vertical nails. These don't end in walls. But if one nail
/// has material at the height of the place and its neighbour has none, there is a wall between them. At corners, the
/// normal decides between the walls.
class WallSeeker
{
public:
    WallSeeker(const qdvWorkpiece& workpiece, const Point& place, const Point& normal = {})
        : m_board(*workpiece.GetBoards().back()),
          m_volumes(workpiece.GetNailVolumes()),
          m_place(place),
          m_normal(normal)
    {
    }

    /// The nail's material at the height of the place; null if there is none.
    const qdvSurfaceElement* FindMaterial(GridPoint nail)
    {
        return qdvBoard::FindMaterial(
            m_board.ReadNail(m_board.GetIndex(nail.x, nail.y), m_room), m_place.z - m_board.GetBase());
    }

    /// Whether the nail has material at this height; nothing outside of the stock.
    std::optional<bool> IsFilled(GridPoint nail)
    {
        const bool isKnown = m_board.Contains(nail.x, nail.y) && m_volumes.GetNail(2, nail.x, nail.y).area > 0;
        return isKnown ? std::optional(FindMaterial(nail) != nullptr) : std::nullopt;
    }

    std::optional<Wall> FindNearest(float reach)
    {
        const auto findLines = [reach](const auto& axis, float place) {
            return SI::FindLines(axis, {place - reach - axis.spacing, place + reach + axis.spacing});
        };
        const auto [firstX, lastX] = findLines(m_board.GetFirstAxis(), m_place.x);
        const auto [firstY, lastY] = findLines(m_board.GetSecondAxis(), m_place.y);
        std::optional<Wall> wall;
        for (std::int32_t j = firstY; j <= lastY; ++j)
            for (std::int32_t i = firstX; i <= lastX; ++i)
            {
                const auto [left, right] = m_volumes.GetReach(0, i);
                const auto [front, back] = m_volumes.GetReach(1, j);
                const auto [x, y, z] =
                    Point(std::clamp(m_place.x, left, right), std::clamp(m_place.y, front, back), m_place.z);
                if (Length(Point(x, y, z) - m_place) > reach || !IsFilled({i, j}).value_or(false))
                    continue;
                for (const Wall& side : {Wall{{i, j}, {-1, 0}, {left, y, z}}, Wall{{i, j}, {1, 0}, {right, y, z}},
                         Wall{{i, j}, {0, -1}, {x, front, z}}, Wall{{i, j}, {0, 1}, {x, back, z}}})
                {
                    // In nail distances: a wall at right angles to the wanted one counts as this much farther away.
                    constexpr float kCorner = 0.1f;
                    const float askew = std::abs(side.way.x * m_normal.y - side.way.y * m_normal.x);
                    const float distance =
                        Length(side.place - m_place) + kCorner * m_board.GetFirstAxis().spacing * askew;
                    if (distance > reach || (wall && distance == reach) ||
                        IsFilled(side.nail + side.way).value_or(false))
                        continue;
                    reach = distance;
                    wall = side;
                }
            }
        return wall;
    }

    /// Whether it is a wall, and not just a slope in which both nails end. At a wall, the upper nail ends above the
    /// other's plane, and the lower one below.
    bool IsUpright(const Wall& wall)
    {
        const GridPoint foot = wall.nail + wall.way;
        if (!IsFilled(foot).has_value())
            return true;
        const float height = m_place.z - m_board.GetBase();
        const qdvSurfaceElement* const material = FindMaterial(wall.nail);
        const std::array<qdvSurfaceElement, 2> ends{material[0], material[1]};
        const qdvBoard::Points beside = m_board.ReadNail(m_board.GetIndex(foot.x, foot.y), m_room);
        return std::ranges::none_of(ends,
            [&](const qdvSurfaceElement& end)
            {
                const qdvSurfaceElement* const other = qdvBoard::FindEnd(beside, height, &end == &ends.front());
                if (!other || (end.height < height) == (other->height < height) || IsWall(end.data.normal) ||
                    IsWall(other->data.normal))
                    return false;
                const Point way{wall.way.x * m_board.GetFirstAxis().spacing,
                    wall.way.y * m_board.GetSecondAxis().spacing, other->height - end.height};
                return Dot(way, end.data.normal) * Dot(way, other->data.normal) <= 0;
            });
    }

private:
    const qdvBoard& m_board;
    const NailVolumes& m_volumes;
    Point m_place;
    Point m_normal;
    qdvBoard::Room m_room;
};

/// Finds out which cut has made the surface at a place, and to which chunk it belongs. Nails store this at their ends,
/// so it is taken from a nail that ends near the place, in a surface that faces the same side as the given normal.
/// Where vertical nails are the only ones, `WallSeeker` finds the two nails beside a wall.
class SurfaceDataFinder
{
public:
    SurfaceDataFinder(const Point& place, const Point& normal)
        : result{.normal = normal}, m_place(place), m_normal(normal)
    {
    }

    /// Looks at the board whose nails meet the surface most directly. Close to an edge they may miss it, so the
    /// neighbours and then the other boards follow.
    void LookAt(const qdvWorkpiece& workpiece)
    {
        const qdvBoard& steepest = workpiece.GetSteepestBoard(m_normal);
        if (!workpiece.HasLevelNails())
        {
            if (!LookAtSlope(steepest))
                LookAtWall(workpiece, steepest);
            return;
        }
        constexpr float kAround = 0.5f;
        if (LookAlongNails(steepest, 0) || LookAlongNails(steepest, kAround))
            return;
        for (const qdvBoard* const board : workpiece.GetBoards())
            if (board != &steepest && LookAlongNails(*board, 0))
                return;
    }

    qdvVertexData result;

private:
    using Axis = VerifierUtil::qdFieldCoordinateScaling;

    /// Takes the data of the cut that has made the nearest wall. The original sides of the stock have no data. A
    /// refined part may have a wall that these nails don't show: then only the normal is known.
    void LookAtWall(const qdvWorkpiece& workpiece, const qdvBoard& board)
    {
        const GridPoint middle{SI::FindNearestLine(board.GetFirstAxis(), m_place.x),
            SI::FindNearestLine(board.GetSecondAxis(), m_place.y)};
        WallSeeker seeker(workpiece, m_place, m_normal);
        const Wall wall = seeker.FindNearest(kReach * workpiece.GetPrecision()).value_or(Wall{middle, {}, m_place});
        const auto isFilled = [&](GridPoint next) { return seeker.IsFilled(wall.nail + next); };
        result = {.normal = m_normal};
        qdvBoard::Room room;
        if (isFilled(wall.way).has_value())
        {
            const GridPoint foot = wall.nail + wall.way;
            result = board.FindWallData(board.ReadNail(board.GetIndex(wall.nail.x, wall.nail.y), room),
                board.GetIndex(foot.x, foot.y), m_place.z - board.GetBase());
            result.normal =
                wall.way == GridPoint() ? m_normal : FollowWall(wall.way, AskEachNail(isFilled), kSight).normal;
        }
        const qdvSurfaceElement* const material = seeker.FindMaterial(wall.nail);
        result.chunkId = material ? material->data.chunkId : qdvVertexData::kNone;
    }

    /// The four nails around the place may end in several surfaces. The place belongs to the one that passes closest to
    /// it. Returns false for vertical walls, in which no nail ends.
    bool LookAtSlope(const qdvBoard& board)
    {
        const Axis& x = board.GetFirstAxis();
        const Axis& y = board.GetSecondAxis();
        qdvBoard::Room room;
        constexpr float kShareOfWay = 0.1f; // prefers the nearest nail if all end in the same plane
        const Point place = m_place - Point{0, 0, board.GetBase()};
        float closest = kFarthest * x.spacing;
        for (const float stepY : {-y.spacing / 2, y.spacing / 2})
            for (const float stepX : {-x.spacing / 2, x.spacing / 2})
            {
                const std::int32_t i = SI::FindNearestLine(x, place.x + stepX);
                const std::int32_t j = SI::FindNearestLine(y, place.y + stepY);
                const qdvSurfaceElement* const end =
                    qdvBoard::FindEnd(board.ReadNail(board.GetIndex(i, j), room), place.z, m_normal.z < 0);
                if (!end)
                    continue;
                const Point way = place - Point{x.GetCoordinate(i), y.GetCoordinate(j), end->height};
                const Point normal = Normalized(end->data.GetShownNormal());
                const float distance = std::abs(Dot(way, normal)) + x.spacing * (1 - Dot(normal, m_normal)) +
                                       kShareOfWay * std::hypot(way.x, way.y);
                if (distance >= closest)
                    continue;
                closest = distance;
                result = end->data;
                result.normal = normal;
            }
        return !IsWall(m_normal) || (IsWall(result.normal) && closest <= kFarthestSlope * x.spacing);
    }

    /// Looks at the nails nearest to four points around the place, which are `beside` nail distances away along each
    /// axis.
    bool LookAlongNails(const qdvBoard& board, float beside)
    {
        const Point place = util::ToNewZ(board.GetDirection(), m_place);
        const float stepX = board.GetFirstAxis().spacing * beside;
        const float stepY = board.GetSecondAxis().spacing * beside;
        for (const float y : {place.y - stepY, place.y + stepY})
            for (const float x : {place.x - stepX, place.x + stepX})
                if (LookAlong(board, SI::FindNearestLine(board.GetFirstAxis(), x),
                        SI::FindNearestLine(board.GetSecondAxis(), y)))
                    return true;
        return false;
    }

    /// Takes the data of the nail's nearest end where the surface faces the same side as the given normal. Returns
    /// whether there is one near enough.
    bool LookAlong(const qdvBoard& board, std::int32_t i, std::int32_t j)
    {
        const float height = util::ToNewZ(board.GetDirection(), m_place).z - board.GetBase();
        const float slope = util::ToNewZ(board.GetDirection(), m_normal).z;
        const float farthest = kFarthest * board.GetFirstAxis().spacing;
        float distance = farthest;
        qdvBoard::Room room;
        for (const bool isEntry : {false, true})
        {
            const bool isOnSide = isEntry ? slope <= 0 : slope >= 0;
            const qdvSurfaceElement* const end =
                isOnSide ? qdvBoard::FindEnd(board.ReadNail(board.GetIndex(i, j), room), height, isEntry) : nullptr;
            if (!end || std::abs(end->height - height) >= distance)
                continue;
            distance = std::abs(end->height - height);
            result = end->data;
            result.normal = util::FromNewZ(board.GetDirection(), result.GetShownNormal());
        }
        return distance < farthest;
    }

    Point m_place;
    Point m_normal;
};

/// The end of a nail, and how far from a place the surface around it is.
struct NailEnd
{
    SurfacePoint point;
    float distance = std::numeric_limits<float>::infinity();
};

/// Each end of a nail stands for the surface around it, taken as a disc. The disc that passes nearest to the place
/// answers. Where several pass nearly as near, the distance of the ends themselves decides.
NailEnd FindNailEnd(const qdvWorkpiece& workpiece, const Point& place, float reach)
{
    constexpr float kRadius = 1.5f; // in nail distances: so far may the corner of a face be from all ends in it
    constexpr float kShareOfWay = 0.4f;
    const float radius = kRadius * workpiece.GetPrecision();
    float farthest = reach + radius;
    const geom::TAlignedBox3<float> around = geom::TAlignedBox3<float>{place, place}.Grown(farthest);
    NailEnd nearest;
    float least = std::numeric_limits<float>::infinity();
    qdvBoard::Room room;
    const auto lookAt = [&](const qdvBoard& board, const Point& end, const qdvVertexData& data)
    {
        const Point way = place - end;
        const float length = Length(way);
        if (length > farthest)
            return;
        const Point normal = Normalized(util::FromNewZ(board.GetDirection(), data.GetShownNormal()));
        const float above = Dot(way, normal);
        const float beside = std::max(0.0f, Length(way - normal * above) - radius);
        const float distance = std::hypot(above, beside);
        const float rank = std::hypot(distance, kShareOfWay * length);
        if (distance > reach || rank >= least)
            return;
        least = rank;
        farthest = std::min({farthest, least + radius, least / kShareOfWay});
        nearest = {{end, data}, distance};
        nearest.point.data.normal = normal;
    };
    for (const qdvBoard* const board : workpiece.GetBoards())
        board->FindNails(board->ToBoard(around))
            .ForEach(
                [&](std::int32_t i, std::int32_t j)
                {
                    for (const auto& [height, data] : board->ReadNail(board->GetIndex(i, j), room))
                        lookAt(*board, board->ToStock(i, j, height), data);
                });
    return nearest;
}

/// The nearest point on a vertical wall. Only for stocks that have vertical nails only: these don't end in walls.
std::optional<SurfacePoint> FindWallPoint(const qdvWorkpiece& workpiece, const Point& place, float reach)
{
    constexpr float kNear = 0.75f; // in nail distances: so near to the wall, the given place is more exact
    const float near = kNear * workpiece.GetPrecision();
    WallSeeker seeker(workpiece, place);
    const std::optional<Wall> wall = seeker.FindNearest(std::max(reach, near));
    if (!wall || !seeker.IsUpright(*wall))
        return std::nullopt;
    const Point found = Length(wall->place - place) < near ? place : wall->place;
    const Point normal(static_cast<float>(wall->way.x), static_cast<float>(wall->way.y), 0);
    return SurfacePoint{found, FindSurfaceData(workpiece, wall->place, normal)};
}
} // namespace

float GetReachOfSurfaceData(const qdvWorkpiece& workpiece)
{
    return (workpiece.HasLevelNails() ? kFarthest : kReach + kSight) * workpiece.GetPrecision();
}

qdvVertexData FindSurfaceData(const qdvWorkpiece& workpiece, const Point& place, const Point& normal)
{
    SurfaceDataFinder finder(place, normal);
    finder.LookAt(workpiece);
    return finder.result;
}

std::optional<SurfacePoint> FindSurfacePoint(const qdvWorkpiece& workpiece, const Point& place, float reach)
{
    if (!IsFinite(place))
        return std::nullopt;
    constexpr float kCurved = 0.1f; // in nail distances: so far may the surface stray from the plane at a nail's end
    reach = std::max(kCurved * workpiece.GetPrecision(), reach);
    const NailEnd end = FindNailEnd(workpiece, place, reach);
    const bool isNear = end.distance <= kFarthestSlope * workpiece.GetPrecision();
    if (!workpiece.HasLevelNails() && !isNear)
        if (const auto wall = FindWallPoint(workpiece, place, reach);
            wall && Length(wall->place - place) < end.distance)
            return wall;
    return end.distance <= reach ? std::optional(end.point) : std::nullopt;
}
} // namespace Verifier
