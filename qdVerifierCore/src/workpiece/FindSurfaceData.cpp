#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"

#include "qdVerifierCore/src/nails/FollowWall.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;

constexpr std::int32_t kReach = 2; ///< of a wall, in nail distances
constexpr std::int32_t kSight = 4; ///< along it
constexpr float kFarthest = 2;     ///< of a place from the end of a nail that meets its surface, in nail distances

class SurfaceDataFinder
{
public:
    SurfaceDataFinder(const Point& place, const Point& normal) : m_place(place), m_normal(normal) {}

    /// Looks along the nails that meet the surface most steeply. Beside an edge they may miss it, while others don't.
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

    /// Along an axis of the grid: where the stock can be. Nails beyond know nothing.
    struct Extent
    {
        Extent(const qdvWorkpiece& workpiece, const Axis& axis, int i)
            : margin(0.01f * axis.spacing), first(axis.start), last(axis.start + axis.length)
        {
            const auto& space = workpiece.GetWorkspace();
            if (!space.IsValid())
                return;
            first = std::max(space.min[i], first);
            last = std::min(space.max[i], last);
        }

        bool IsAtEnd(float place) const { return place < first + margin || place > last - margin; }
        bool Contains(float place) const { return place > first - margin && place < last + margin; }

        float margin;
        float first;
        float last;
    };

    /// What made the wall has left its data on the nearest nail beside it.
    void LookAtWall(const qdvWorkpiece& workpiece, const qdvBoard& board)
    {
        const Axis& x = board.GetFirstAxis();
        const Axis& y = board.GetSecondAxis();
        const float height = m_place.z - board.GetBase();
        qdvBoard::Room room;
        const Extent alongX(workpiece, x, 0);
        const Extent alongY(workpiece, y, 1);
        const auto findChunk = [&](GridPoint nail) -> std::optional<std::int32_t>
        {
            const auto* const found =
                qdvBoard::FindMaterial(board.ReadNail(board.GetIndex(nail.x, nail.y), room), height);
            return found ? std::optional(found->data.chunkId) : std::nullopt;
        };
        const auto isKnown = [&](GridPoint nail)
        {
            return board.Contains(nail.x, nail.y) && alongX.Contains(x.GetCoordinate(nail.x)) &&
                   alongY.Contains(y.GetCoordinate(nail.y));
        };
        const GridPoint middle{SI::FindNearestLine(x, m_place.x), SI::FindNearestLine(y, m_place.y)};
        constexpr float kFar = std::numeric_limits<float>::infinity();
        std::array nearest{middle, middle}; // without material at that height, and with some
        std::array distances{kFar, kFar};
        std::int32_t chunk = qdvVertexData::kNone;
        for (std::int32_t i = -kReach; i <= kReach; ++i)
            for (std::int32_t k = -kReach; k <= kReach; ++k)
            {
                const GridPoint nail = middle + GridPoint{k, i};
                if (!isKnown(nail))
                    continue;
                const std::optional<std::int32_t> found = findChunk(nail);
                const float distance =
                    std::hypot(x.GetCoordinate(nail.x) - m_place.x, y.GetCoordinate(nail.y) - m_place.y);
                if (distance >= distances[found.has_value()])
                    continue;
                distances[found.has_value()] = distance;
                nearest[found.has_value()] = nail;
                chunk = found.value_or(chunk);
            }
        if (alongX.IsAtEnd(m_place.x) || alongY.IsAtEnd(m_place.y)) // a side that the stock has had from the beginning
            result = {.normal = m_normal};
        else
        {
            auto [foot, filled] = nearest;
            const std::size_t nail = board.GetIndex(foot.x, foot.y);
            const qdvSurfaceElement* const end = qdvBoard::FindEnd(board.ReadNail(nail, room), height, m_normal.z < 0);
            result = end ? end->data : board.GetLastCut(nail);
            if (const GridPoint corner{foot.x, filled.y}; foot.x != filled.x && foot.y != filled.y)
                (findChunk(corner) ? filled : foot) = corner;
            const GridPoint way = foot - filled;
            const auto isFilled = [&](GridPoint next)
            { return isKnown(filled + next) ? std::optional(findChunk(filled + next).has_value()) : std::nullopt; };
            result.normal = std::abs(way.x) + std::abs(way.y) == 1
                                ? FollowWall(way, AskEachNail(isFilled), kSight).normal
                                : m_normal;
        }
        result.chunkId = chunk;
    }

    /// The nails around a place may end in several surfaces. The place belongs to the one that passes it most closely.
    /// Returns false for upright walls, in which no nail ends.
    bool LookAtSlope(const qdvBoard& board)
    {
        const Axis& x = board.GetFirstAxis();
        const Axis& y = board.GetSecondAxis();
        qdvBoard::Room room;
        constexpr float kFarthest = 0.25f;  // of a steep slope, in nail distances
        constexpr float kShareOfWay = 0.1f; // lets the nearest nail tell of a plane
        const Point place = m_place - Point{0, 0, board.GetBase()};
        float closest = std::numeric_limits<float>::infinity();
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
        return !IsWall(m_normal) || (IsWall(result.normal) && closest <= kFarthest * x.spacing);
    }

    /// Those nearest to places beside this one, in nail distances.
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

    /// Keeps the nearest end. Returns whether it can belong to the surface at the place.
    bool LookAlong(const qdvBoard& board, std::int32_t i, std::int32_t j)
    {
        const float height = util::ToNewZ(board.GetDirection(), m_place).z - board.GetBase();
        const float slope = util::ToNewZ(board.GetDirection(), m_normal).z;
        qdvBoard::Room room;
        for (const bool isEntry : {false, true})
        {
            const bool isOnSide = isEntry ? slope <= 0 : slope >= 0;
            const qdvSurfaceElement* const end =
                isOnSide ? qdvBoard::FindEnd(board.ReadNail(board.GetIndex(i, j), room), height, isEntry) : nullptr;
            if (!end || std::abs(end->height - height) >= m_distance)
                continue;
            m_distance = std::abs(end->height - height);
            result = end->data;
            result.normal = util::FromNewZ(board.GetDirection(), result.GetShownNormal());
        }
        return m_distance <= kFarthest * board.GetFirstAxis().spacing;
    }

    Point m_place;
    Point m_normal;
    float m_distance = std::numeric_limits<float>::infinity(); ///< of the place from the end that was found
};

/// Looks for the nearest upright wall: it stands where a nail with material at that height has a neighbour without any.
class WallSeeker
{
public:
    WallSeeker(const Point& place, float reach) : m_place(place), m_distance(reach) {}

    void Seek(const qdvWorkpiece& workpiece)
    {
        const qdvBoard& board = *workpiece.GetBoards().back();
        const auto& x = board.GetFirstAxis();
        const auto& y = board.GetSecondAxis();
        qdvBoard::Room room;
        const auto isOpen = [&](std::int32_t i, std::int32_t j)
        {
            return !board.Contains(i, j) ||
                   !qdvBoard::FindMaterial(board.ReadNail(board.GetIndex(i, j), room), m_place.z - board.GetBase());
        };
        const auto findLines = [this](const auto& axis, float place)
        {
            const float reach = m_distance + axis.spacing;
            return SI::FindLines(axis, {place - reach, place + reach});
        };
        const auto [firstX, lastX] = findLines(x, m_place.x);
        const auto [firstY, lastY] = findLines(y, m_place.y);
        for (std::int32_t j = firstY; j <= lastY; ++j)
            for (std::int32_t i = firstX; i <= lastX; ++i)
            {
                if (isOpen(i, j))
                    continue;
                const auto [left, right] = workpiece.GetNailVolumes().GetReach(0, i);
                const auto [front, back] = workpiece.GetNailVolumes().GetReach(1, j);
                const Point nearest{std::clamp(m_place.x, left, right), std::clamp(m_place.y, front, back), m_place.z};
                if (isOpen(i - 1, j))
                    Offer({left, nearest.y, nearest.z}, {-1, 0, 0});
                if (isOpen(i + 1, j))
                    Offer({right, nearest.y, nearest.z}, {1, 0, 0});
                if (isOpen(i, j - 1))
                    Offer({nearest.x, front, nearest.z}, {0, -1, 0});
                if (isOpen(i, j + 1))
                    Offer({nearest.x, back, nearest.z}, {0, 1, 0});
            }
    }

    std::optional<std::pair<Point, Point>> wall; ///< with its normal

private:
    void Offer(const Point& place, const Point& normal)
    {
        const float distance = Length(place - m_place);
        if (distance > m_distance || (wall && distance == m_distance))
            return;
        m_distance = distance;
        wall = {place, normal};
    }

    Point m_place;
    float m_distance; ///< what lies farther away doesn't count any more
};
} // namespace

bool IsWall(const Point& normal)
{
    constexpr float kSteepest = 0.5f; // the sine of the angle of other surfaces to the upright
    return std::abs(normal.z) < kSteepest;
}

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

std::optional<SurfacePoint> FindWallPoint(const qdvWorkpiece& workpiece, const Point& place, float reach)
{
    if (workpiece.HasLevelNails())
        return std::nullopt;
    WallSeeker seeker(place, reach);
    seeker.Seek(workpiece);
    if (!seeker.wall)
        return std::nullopt;
    const auto [onWall, normal] = *seeker.wall;
    constexpr float kNear = 0.75f; // in nail distances: between the same nails the picture knows the wall better
    const bool isSame = Length(onWall - place) < kNear * workpiece.GetPrecision();
    return SurfacePoint{isSame ? place : onWall, FindSurfaceData(workpiece, onWall, normal)};
}
} // namespace Verifier
