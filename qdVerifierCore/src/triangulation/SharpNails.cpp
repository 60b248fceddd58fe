#include "qdVerifierCore/src/triangulation/SharpNails.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>
#include <tuple>

namespace Verifier::Dual
{
namespace
{
using Vector = cadcam::qdTPoint3d<double>; // whose squares are never too small for a number

constexpr double kSame = 0.9999; ///< the cosine between surfaces that count as one
constexpr double kFlat = 0.98;   ///< the same where a floor may be round
constexpr double kSharp = 0.9;   ///< the same at edges

struct Heights
{
    float low;
    float high;
};

/// An end of a nail in the frame of its board.
struct End
{
    GridPoint nail;
    Vector place;
    Vector normal;
    const qdvVertexData* data;
};

cadcam::qdTPoint3d<float> ToStock(const qdvListSurface& board, const Vector& vector)
{
    return util::FromNewZ(board.GetDirection(), cadcam::qdTPoint3d<float>(vector));
}

/// Follows a fillet along the nails of a board.
class Walker
{
public:
    static constexpr double kLargestRadius = 2.2; ///< of a fillet, in nail distances

    Walker(const qdvListSurface& board, bool isExit, const Heights& block)
        : m_board(board), m_spacing(board.GetFirstAxis().spacing), m_isExit(isExit), m_block(block)
    {
    }

    /// Looks at ends next to a height, so many steps from the first nail.
    void See(std::int32_t steps, double height)
    {
        const double beyond = std::max(m_block.low - height, height - m_block.high) / m_spacing;
        sight = std::max({sight, steps, static_cast<std::int32_t>(std::ceil(beyond + SharpNails::kFarthest))});
    }

    End MakeEnd(GridPoint nail, const qdvSurfaceElement& end) const
    {
        return {nail,
            {m_board.GetFirstAxis().GetCoordinate(nail.x), m_board.GetSecondAxis().GetCoordinate(nail.y), end.height},
            Vector(end.data.normal), &end.data};
    }

    /// The first end beyond the fillet.
    std::optional<End> FindFloor(End end, GridPoint step)
    {
        constexpr int kMostSteps = 6;
        bool isLast = false;
        for (int i = 1; i <= kMostSteps; ++i)
        {
            See(i, end.place.z);
            const GridPoint nail = end.nail + step;
            const qdvSurfaceElement* const found = FindEnd(nail, end.place.z, end.normal.z);
            if (!found)
                return std::nullopt;
            const End next = MakeEnd(nail, *found);
            const Vector turn = next.normal - end.normal;
            if (Dot(next.normal, end.normal) > kSame)
                return i == 1 ? std::nullopt : std::optional(next);
            // Ends on an arc lie as far from each other as their normals, times its radius.
            const double way = Dot(end.place - next.place, turn);
            if (isLast || way < 0)
                return std::nullopt;
            isLast = way > kLargestRadius * m_spacing * Dot(turn, turn);
            end = next;
        }
        return std::nullopt;
    }

    /// Whether its floor goes on at the other side of a ridge that two fillets leave.
    bool IsOnRidge(const End& end, const End& floor, GridPoint fromFloor)
    {
        constexpr double kNoStep = 0.5; // in nail distances
        const std::int32_t steps = std::lround(2 * kLargestRadius) + 1;
        See(steps, end.place.z);
        const GridPoint nail = end.nail + fromFloor * steps;
        const qdvSurfaceElement* const beyond = FindEnd(nail, end.place.z, end.normal.z);
        return beyond && Dot(Vector(beyond->data.normal), floor.normal) > kFlat &&
               std::abs(Dot(MakeEnd(nail, *beyond).place - floor.place, floor.normal)) < kNoStep * m_spacing;
    }

    /// Another surface next to that of an end.
    struct Neighbour
    {
        double distance; ///< at which they meet, in nail distances
        double height;   ///< over the end's nail
        Vector normal;
        const qdvVertexData* data;
        bool isFlat;
    };
    std::optional<Neighbour> FindNeighbour(GridPoint nail, const qdvSurfaceElement& end, GridPoint way)
    {
        constexpr int kMostSteps = 2;
        for (int i = 1; i <= kMostSteps; ++i)
        {
            const qdvSurfaceElement* const next = FindEnd(nail + way * i, end.height, end.data.normal.z);
            if (!next)
                return std::nullopt;
            if (Dot(next->data.normal, end.data.normal) > kSharp)
                continue;
            const qdvSurfaceElement* const beyond = FindEnd(nail + way * (i + 1), next->height, next->data.normal.z);
            See(i + 1, next->height);
            const auto getSlope = [&](const Vector& normal)
            { return -(normal.x * way.x + normal.y * way.y) / normal.z * m_spacing; };
            const Vector normal(next->data.normal);
            const double slope = getSlope(normal);
            const double height = next->height - i * slope;
            return Neighbour{(end.height - height) / (slope - getSlope(Vector(end.data.normal))), height, normal,
                &next->data, beyond && Dot(beyond->data.normal, next->data.normal) > kSame};
        }
        return std::nullopt;
    }

    std::int32_t sight = 0; ///< as `SharpNails` tells it

private:
    /// Beside one with that height and slope, and on the same side of the material.
    const qdvSurfaceElement* FindEnd(GridPoint nail, double height, double slope) const
    {
        const qdvNail& ends = m_board.FindNail(nail.x, nail.y);
        const float reach = SharpNails::kFarthest * m_board.GetFirstAxis().spacing;
        for (std::size_t i = m_isExit ? 1 : 0; i < ends.size(); i += 2)
            if (std::abs(ends[i].height - height) <= reach && ends[i].data.normal.z * slope > 0)
                return &ends[i];
        return nullptr;
    }

    const qdvListSurface& m_board;
    double m_spacing;
    bool m_isExit;
    Heights m_block;
};

/// Where a nail ends instead: the floor of a groove is left out where it is narrower than the nails' distance, so that
/// its sides meet.
std::optional<qdvSurfaceElement> FindBesideNarrow(
    Walker& walker, const qdvListSurface& board, GridPoint nail, const qdvSurfaceElement& point)
{
    constexpr double kNarrow = 0.9;              // in nail distances
    constexpr double kNarrowBetweenPlanes = 1.5; // else it may be a fillet
    constexpr double kNoStep = 0.02;
    for (const GridPoint step : {GridPoint{1, 0}, {0, 1}})
    {
        auto one = walker.FindNeighbour(nail, point, step);
        const auto other = one ? walker.FindNeighbour(nail, point, step * -1) : std::nullopt;
        const double widest = other && one->isFlat && other->isFlat ? kNarrowBetweenPlanes : kNarrow;
        if (!other || !(std::min(one->distance, other->distance) >= 0 && one->distance + other->distance < widest))
            continue;
        const auto getRise = [&](const Walker::Neighbour& neighbour)
        { return (neighbour.height - point.height) * (point.data.normal.z > 0 ? 1 : -1); };
        if (std::max(getRise(*one), getRise(*other)) > kNoStep * board.GetFirstAxis().spacing) // it's no groove
            continue;
        if (getRise(*other) > getRise(*one))
            one = other;
        return qdvSurfaceElement{static_cast<float>(one->height), *one->data};
    }
    return std::nullopt;
}

/// Where the nearest one of those nails ends that meet a surface most steeply. All is told in the frame of the stock.
std::optional<SurfacePoint> FindSurfacePoint(
    const qdvExtFieldWorkpiece& stock, const cadcam::qdTPoint3d<float>& place, const cadcam::qdTPoint3d<float>& normal)
{
    const auto getSlope = [&](const qdvListSurface& board) { return normal[static_cast<int>(board.GetDirection())]; };
    const auto getSteepness = [&](const qdvListSurface& board) { return std::abs(getSlope(board)); };
    const qdvListSurface& board = *std::ranges::max_element(stock.GetSurfaces(), {}, getSteepness);
    auto found = util::ToNewZ(board.GetDirection(), place);
    const std::int32_t i = SI::FindNearestLine(board.GetFirstAxis(), found.x);
    const std::int32_t j = SI::FindNearestLine(board.GetSecondAxis(), found.y);
    const qdvNail& nail = board.GetNail(i, j);
    const qdvSurfaceElement* const end =
        qdvBoard::FindEnd({nail.begin(), nail.end()}, found.z - board.GetBase(), getSlope(board) < 0);
    if (!end)
        return std::nullopt;
    found = {
        board.GetFirstAxis().GetCoordinate(i), board.GetSecondAxis().GetCoordinate(j), board.GetBase() + end->height};
    SurfacePoint point{util::FromNewZ(board.GetDirection(), found), end->data};
    point.data.normal = util::FromNewZ(board.GetDirection(), end->data.normal);
    return point;
}

/// A chamfer whose legs are shorter than the nails' distance together is shown as the corner that it breaks: the
/// surface beside it goes on over the nail, up to the one on its other side.
std::optional<qdvSurfaceElement> FindCornerOverChamfer(Walker& walker, const qdvExtFieldWorkpiece& stock,
    const qdvListSurface& board, GridPoint nail, const qdvSurfaceElement& point)
{
    constexpr double kSharpest = -0.2; // the cosine at a corner; else it's the top of a ridge
    const double spacing = board.GetFirstAxis().spacing;
    const End end = walker.MakeEnd(nail, point);
    const auto& [x, y, z] = end.normal;
    const GridPoint way = std::abs(x) > std::abs(y) ? GridPoint{x > 0 ? -1 : 1, 0} : GridPoint{0, y > 0 ? -1 : 1};
    const auto beside = walker.FindNeighbour(nail, point, way);
    const double rise = beside ? beside->height - end.place.z : 0;
    if (!beside || !beside->isFlat || std::abs(rise) > SharpNails::kFarthest * spacing)
        return std::nullopt;

    const auto toStock = [&](const Vector& vector) { return ToStock(board, vector); };
    const Vector place = end.place + Vector{0, 0, board.GetBase()};
    const Vector behind = place - beside->normal * spacing;
    walker.See(2, behind.z - board.GetBase());
    const Vector toOther = Normalized(end.normal - beside->normal * Dot(end.normal, beside->normal));
    const auto other = FindSurfacePoint(stock, toStock(behind), toStock(toOther));
    if (!other || Dot(other->data.normal, toStock(end.normal)) > kSharp ||
        Dot(other->data.normal, toStock(beside->normal)) < kSharpest)
        return std::nullopt;
    const double depth = rise * beside->normal.z;
    const double otherDepth = Dot(other->place - toStock(place), other->data.normal);
    if (!(depth > 0 && otherDepth > 0 && depth + otherDepth < spacing))
        return std::nullopt;
    return qdvSurfaceElement{static_cast<float>(beside->height), *beside->data};
}

/// The normal of what a fillet leads to from its floor, in the frame of the stock. None if that doesn't go on straight
/// behind the widest fillet: then the end is on a round surface that bends more and more, as the floor of a ramp does
/// up to its wall.
std::optional<Vector> FindWallOverFillet(Walker& walker, const qdvExtFieldWorkpiece& stock, const qdvListSurface& board,
    const End& end, const Vector& floor, const Vector& toWall)
{
    constexpr int kBehind = 3; // nail distances
    constexpr double kStraight = 0.01;
    const auto findNormal = [&](int distance)
    {
        const Vector place = end.place + floor * (distance * board.GetFirstAxis().spacing);
        walker.See(distance + 1, place.z);
        return Vector(
            FindSurfaceData(stock, ToStock(board, place + Vector{0, 0, board.GetBase()}), ToStock(board, toWall))
                .normal);
    };
    const Vector turn = findNormal(kBehind) - findNormal(kBehind + 1);
    return Dot(turn, Vector(ToStock(board, floor))) > kStraight ? std::nullopt : std::optional(findNormal(1));
}

/// The normal leads from the wall to the floor, along the axis on which it turns more. Where slopes go on upwards,
/// fillets turn into the wall.
std::optional<qdvSurfaceElement> FindFloorUnderFillet(Walker& walker, const qdvExtFieldWorkpiece& stock,
    const qdvListSurface& board, GridPoint nail, const qdvSurfaceElement& point)
{
    constexpr double kNoRise = 0.002;
    const double spacing = board.GetFirstAxis().spacing;
    const End end = walker.MakeEnd(nail, point);
    std::optional<End> floor;
    GridPoint toFloor{};
    double cosine = kSame;
    const auto tryWay = [&](double normal, GridPoint way)
    {
        constexpr double kStraight = 1e-3;
        if (std::abs(normal) < kStraight)
            return;
        const GridPoint step = way * (normal > 0 ? 1 : -1);
        const std::optional<End> found = walker.FindFloor(end, step);
        if (!found || Dot(found->normal, end.normal) >= cosine)
            return;
        floor = found;
        toFloor = step;
        cosine = Dot(found->normal, end.normal);
    };
    tryWay(end.normal.x, {1, 0});
    tryWay(end.normal.y, {0, 1});
    if (!floor)
        return std::nullopt;
    // An arc rises over the plane that it touches by its radius, times one less the cosine of its angle.
    const double rise = Dot(end.place - floor->place, floor->normal);
    if (!(rise > -kNoRise * spacing && rise < spacing * (kNoRise + Walker::kLargestRadius * (1 - cosine)) &&
            std::abs(rise) < SharpNails::kFarthest * spacing * std::abs(floor->normal.z)))
        return std::nullopt;

    const auto toStock = [&](const Vector& vector) { return ToStock(board, vector); };
    const Vector toWall = Normalized(end.normal - floor->normal * cosine);
    const std::optional<Vector> found = walker.IsOnRidge(end, *floor, toFloor * -1)
                                            ? Vector(toStock(toWall))
                                            : FindWallOverFillet(walker, stock, board, end, floor->normal, toWall);
    if (!found)
        return std::nullopt;
    const Vector& wall = *found;
    const double leastTurn = std::clamp(std::abs(cosine) / 2, 0.01, 0.1); // what is nearly a wall can't turn far
    if (Dot(wall, Vector(toStock(toWall))) < leastTurn ||
        Dot(wall, Vector(toStock(floor->normal))) > cosine - leastTurn)
        return std::nullopt;

    // The end is as far before the wall as it is above the floor, for its angle. What would go behind the wall is the
    // edge of a round surface.
    constexpr double kLeast = -0.4; // in nail distances: walls may be round, too
    const double radius = rise / (1 - cosine);
    const double move = -rise / floor->normal.z;
    const double beforeWall = radius * (1 - Dot(wall, Vector(toStock(end.normal)))) + move * wall[board.GetDirection()];
    if (beforeWall < kLeast * spacing)
        return std::nullopt;
    return qdvSurfaceElement{static_cast<float>(end.place.z + move), *floor->data};
}

/// Whether a nail meets the fillets at both sides of a ridge that has no width but theirs. As corners they leave
/// nothing.
bool IsThroughRidge(Walker& walker, const qdvExtFieldWorkpiece& stock, const qdvListSurface& board, GridPoint nail,
    const qdvSurfaceElement& entry, const qdvSurfaceElement& exit)
{
    constexpr double kWidth = 0.1; // in nail distances
    constexpr double kSlope = 0.3;
    const double spacing = board.GetFirstAxis().spacing;
    const double across = std::abs(entry.data.normal.z);
    const double acrossExit = std::abs(exit.data.normal.z);
    if (std::min(across, acrossExit) < kSlope ||
        exit.height - entry.height > spacing * (kWidth + Walker::kLargestRadius * (2 - across - acrossExit)))
        return false;
    const auto hasFloorBeside = [&](const qdvSurfaceElement& end, double way)
    {
        walker.See(2, end.height + way);
        const Vector place = walker.MakeEnd(nail, end).place + Vector{0, 0, board.GetBase() + way};
        const auto up = ToStock(board, Normalized(Vector{end.data.normal.x, end.data.normal.y, 0}));
        return Dot(FindSurfaceData(stock, ToStock(board, place), up).normal, up) > kFlat;
    };
    const double farthest = Walker::kLargestRadius * spacing;
    return hasFloorBeside(entry, -farthest) && hasFloorBeside(exit, farthest);
}

/// Passes that just reach a side of the stock leave slivers between them. Walls have parallel sides, and what tapers
/// off is thicker beside the nail.
bool IsSliver(Walker& walker, const qdvListSurface& board, GridPoint nail, const qdvSurfaceElement& entry,
    const qdvSurfaceElement& exit)
{
    constexpr float kThickest = 0.1f; // in nail distances
    const auto isThin = [&](const qdvSurfaceElement& low, const qdvSurfaceElement& high)
    { return (high.height - low.height) * std::abs(low.data.normal.z) < kThickest * board.GetFirstAxis().spacing; };
    if (!isThin(entry, exit) || Dot(entry.data.normal, exit.data.normal) < -kSame)
        return false;
    walker.See(1, entry.height);
    for (const std::int32_t x : {-1, 0, 1})
        for (const std::int32_t y : {-1, 0, 1})
        {
            const qdvNail& beside = board.FindNail(nail.x + x, nail.y + y);
            for (std::size_t i = 0; i < beside.size(); i += 2)
                if (beside[i].height <= exit.height && beside[i + 1].height >= entry.height &&
                    !isThin(beside[i], beside[i + 1]))
                    return false;
        }
    return true;
}
} // namespace

SharpNails::Points SharpNails::Get(const qdvListSurface& board, GridPoint place, float low, float high)
{
    const float reach = kFarthest * board.GetFirstAxis().spacing;
    const qdvNail& nail = board.GetNail(place.x, place.y);
    std::vector<qdvSurfaceElement>* changed = nullptr;
    for (std::size_t i = 0; i < nail.size(); ++i)
    {
        if (!(nail[i].height >= low - reach && nail[i].height <= high + reach))
            continue;
        const bool isExit = i % 2 != 0;
        Walker walker(board, isExit, {low, high});
        walker.See(0, nail[i].height);
        const float middle = std::midpoint(nail[i].height, nail[isExit ? i - 1 : i + 1].height);
        std::optional<qdvSurfaceElement> floor;
        const auto& [entry, exit] = std::tie(nail[i - isExit], nail[i - isExit + 1]);
        if (IsSliver(walker, board, place, entry, exit) || IsThroughRidge(walker, m_stock, board, place, entry, exit))
            floor = qdvSurfaceElement{middle, nail[i].data};
        else
        {
            if (std::abs(nail[i].data.normal.z) <= kSame)
                floor = FindFloorUnderFillet(walker, m_stock, board, place, nail[i]);
            if (!floor)
                floor = FindBesideNarrow(walker, board, place, nail[i]);
            if (!floor)
                floor = FindCornerOverChamfer(walker, m_stock, board, place, nail[i]);
            if (floor && (isExit ? floor->height <= middle : floor->height >= middle)) // no material would be left
                floor.reset();
        }
        m_sight = std::max(m_sight, walker.sight);
        if (!floor)
            continue;
        if (!changed)
            changed = &m_changed.emplace_back(nail.begin(), nail.end());
        (*changed)[i] = *floor;
    }
    return changed ? Points(*changed) : Points(nail.begin(), nail.end());
}
} // namespace Verifier::Dual
