/*
 * Decides whether a nail ends in a rounding between wall and floor that is too narrow for the
 * nails around, and gives the floor's plane at that nail. It walks the way the surface leans until
 * two neighbours agree on a normal, then carries that plane back to the nail. The height above it
 * bounds the radius, and a look at the surface higher up rules out plain slopes.
 */
#include "qdVerifierCore/src/triangulation/NarrowFillets.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Dual
{
namespace
{
using Vector = cadcam::qdTPoint3d<double>; // whose squares are never too small for a number

constexpr double kSame = 0.98; ///< the cosine between surfaces that count as one
constexpr int kMostSteps = 3;
constexpr double kSteepest = 0.05; ///< surface of which the nail tells anything

const qdvSurfaceElement* FindEnd(const qdvListSurface& board, GridPoint nail, float height, bool isExit, float farthest)
{
    if (std::min(nail.x, nail.y) < 0 || nail.x >= board.GetFirstAxis().count || nail.y >= board.GetSecondAxis().count)
        return nullptr;
    const qdvNail& points = board.GetNail(nail.x, nail.y);
    // Entries and exits alternate along a nail, so steps of two stay with one sort.
    for (std::size_t i = isExit ? 1 : 0; i < points.size(); i += 2)
        if (std::abs(points[i].height - height) < farthest)
            return &points[i];
    return nullptr;
}
} // namespace

/// The normal leads from the wall to the floor. How far the nail ends above that tells the radius, and where slopes go
/// on upwards, fillets turn into the wall.
std::optional<FloorAtNail> FindFloorUnderFillet(const qdvExtFieldWorkpiece& stock, const qdvListSurface& board,
    GridPoint nail, const qdvSurfaceElement& end, bool isExit)
{
    constexpr double kLargestRadius = 1.9; // in nail distances
    constexpr double kLeastTurn = 0.1;
    const Vector normal(end.data.normal);
    if (std::abs(normal.z) > kSame || std::abs(normal.z) < kSteepest)
        return std::nullopt;
    const double steepest = std::max(std::abs(normal.x), std::abs(normal.y));
    // One of eight ways: (0.6, 0.2) gives (1, 0), but (0.6, 0.4) gives (1, 1).
    const GridPoint way{static_cast<std::int32_t>(std::lround(normal.x / steepest)),
        static_cast<std::int32_t>(std::lround(normal.y / steepest))};
    const auto& x = board.GetFirstAxis();
    const auto& y = board.GetSecondAxis();
    const qdvSurfaceElement* beside = &end;
    std::int32_t steps = 0;
    for (bool goesOn = false; !goesOn; ++steps)
    {
        const qdvSurfaceElement* const next =
            steps > kMostSteps ? nullptr : FindEnd(board, nail + way * (steps + 1), beside->height, isExit, x.spacing);
        if (!next)
            return std::nullopt;
        // A floor counts only once the nail behind it agrees. The decrement below then cancels the
        // loop's increment, so `steps` stays the distance to `beside`, from 1 to 3.
        goesOn = steps > 0 && Dot(Vector(next->data.normal), Vector(beside->data.normal)) > kSame;
        if (!goesOn)
            beside = next;
        else
            --steps;
    }
    const Vector floor(beside->data.normal);
    const double cosine = Dot(floor, normal);
    if (std::abs(floor.z) < kSteepest || cosine > kSame)
        return std::nullopt;
    // Follows the floor's plane back: two steps of length 1 along x with floor (0.6, 0, 0.8) add
    // 1.5.
    const double height =
        beside->height + steps * (floor.x * way.x * x.spacing + floor.y * way.y * y.spacing) / floor.z;
    // Measured along the floor's normal, where a rounding of radius r rises by r * (1 - cosine):
    // at cosine 0.5 and spacing 1, up to 0.95 passes.
    const double rise = (end.height - height) * floor.z;
    if (rise < 0 || rise > kLargestRadius * x.spacing * (1 - cosine))
        return std::nullopt;

    const auto toStock = [axis = board.GetDirection()](const Vector& vector)
    { return util::FromNewZ(axis, cadcam::qdTPoint3d<float>(vector)); };
    const Vector place{x.GetCoordinate(nail.x), y.GetCoordinate(nail.y), board.GetBase() + end.height};
    const Vector above = place + floor * x.spacing;
    // One nail distance off the floor, a slope would still have about the same cosine; a wall must
    // have turned farther.
    const auto wall = FindSurfaceData(stock, toStock(above), toStock(Normalized(normal - floor * cosine))).normal;
    if (Dot(Vector(wall), Vector(toStock(floor))) > cosine - kLeastTurn)
        return std::nullopt;
    // Both stay in the board's terms: its axes, and a height without its base.
    return FloorAtNail{beside->data.normal, static_cast<float>(height)};
}
} // namespace Verifier::Dual
