#include "qdVerifierCore/src/triangulation/cells/PutOnRim.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/colors/KindBorders.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Verifier::Dual
{
namespace
{
constexpr float kNearEnd = 0.25f; ///< nail distances from an end of the stock
constexpr float kTurned = 0.01f;  ///< how far normals of turned surfaces lean around the spindle, at most

float GetRadius(int spindle, const Vector& place)
{
    return std::hypot(place[(spindle + 1) % 3], place[(spindle + 2) % 3]);
}

bool IsTurned(int spindle, const Crossing& end)
{
    return std::abs(Cross(end.position, end.normal)[spindle]) < kTurned * GetRadius(spindle, end.position);
}

bool IsOfStock(const Crossing& end)
{
    return end.data && (end.data->flags & qdvVertexData::FlagInitial) != 0;
}

/// Finds the rim of an end of the stock, from all nails along the spindle near a distance from there. Returns the
/// radius of the last nails beyond the rim, and that of the last ones in the face.
std::optional<std::array<float, 2>> FindRim(
    NailsInSight& nails, int spindle, const Place& nail, const Crossing& face, float radius)
{
    constexpr float kAside = 2;     // in nail distances; other rims may be farther away
    constexpr float kLevel = 0.01f; // the same
    const float spacing = nails.GetStock().GetPrecision();
    const float reach = kAside * spacing;
    const qdvListSurface& board = nails.GetStock().GetSurfaces()[spindle];
    const float level = face.position[spindle] - board.GetBase();
    const auto find = [&](GridPoint at) -> std::optional<SortedNail>
    {
        const float there =
            std::hypot(board.GetFirstAxis().GetCoordinate(at.x), board.GetSecondAxis().GetCoordinate(at.y));
        if (std::abs(there - radius) < reach)
            for (const auto& [height, data] : nails.Find(board, at, level - reach, level + reach))
            {
                const Crossing end{.position = board.ToStock(at.x, at.y, height),
                    .normal = util::FromNewZ(spindle, data.normal),
                    .data = &data};
                const float step = std::abs((end.position - face.position)[spindle]) / spacing;
                if (step < (IsOfStock(end) ? kNearEnd : kAside) && IsTurned(spindle, end))
                    return SortedNail(there, IsOfStock(end) || (std::abs(data.normal.z) == 1 && step < kLevel));
            }
        return std::nullopt;
    };
    return FindCircle({nail[(spindle + 1) % 3], nail[(spindle + 2) % 3]}, find);
}
} // namespace

Vector PutOnRim(NailsInSight& nails, const BlockCrossings& crossings, const Place& cell,
    std::span<const CrossingCorner> own, std::span<const CrossingCorner> all, const Vector& vertex)
{
    const int spindle = crossings.GetSpindle();
    const auto getSlope = [&](const CrossingCorner& corner) { return std::abs(crossings[corner].normal[spindle]); };
    const auto isLevel = [&](const CrossingCorner& corner) { return getSlope(corner) == 1; };
    const auto isTurned = [&](const CrossingCorner& corner) { return IsTurned(spindle, crossings[corner]); };
    const auto level = spindle < 0 ? own.end() : std::ranges::find_if(own, isLevel);
    if (level == own.end())
        return vertex;
    const Crossing& face = crossings[*level];
    if (!IsOfStock(face) ||
        std::abs((vertex - face.position)[spindle]) >= kNearEnd * crossings.GetStock().GetPrecision())
        return vertex;
    const bool isAllTurned = std::ranges::all_of(own, isTurned);
    const bool isOfBevel = isAllTurned && !std::ranges::all_of(own, isLevel); // small ones look like corners
    const auto misleads = [&](const CrossingCorner& corner)                   // turned walls and threads don't
    { return isTurned(corner) == (getSlope(corner) > kTurned); };
    const bool areMisled = isAllTurned && std::ranges::all_of(all, misleads);
    if (!areMisled && isOfBevel)
        return vertex;
    const float radius = GetRadius(spindle, vertex);
    const auto circle = FindRim(nails, spindle, crossings.GetFirstPoint() + cell, face, radius);
    if (!circle)
        return vertex;
    const auto [wall, rim] = *circle;
    const bool isBeforeRim = areMisled && (rim - radius) * (wall - rim) > 0;
    const bool isBeyondRim = !isOfBevel && (radius - wall) * (wall - rim) > 0;
    if (!isBeforeRim && !isBeyondRim)
        return vertex;
    Vector moved = vertex * ((wall + rim) / 2 / radius);
    moved[spindle] = face.position[spindle];
    return moved;
}
} // namespace Verifier::Dual
