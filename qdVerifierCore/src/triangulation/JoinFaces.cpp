#include "qdVerifierCore/src/triangulation/JoinFaces.h"

#include "qdVerifierCore/src/triangulation/FieldBorders.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <vector>

namespace Verifier
{
namespace
{
using Point = FieldBorders::Point;

/// Nails in a row that belong to a face beside them.
struct Strip
{
    std::uint32_t moveWord; ///< of the face
    Dual::SurfaceKind kind;
    GridPoint first;
    GridPoint way;
    std::int32_t count;

    friend auto operator<=>(const Strip&, const Strip&) = default;
};

/// Whether the surface between two nails of a face runs as if it were the face, which may be round, but for a film.
/// Heights tell that better than normals, which the rows of ball mills turn to and fro.
bool IsFilm(const FieldBorders& borders, GridPoint face, GridPoint way, std::int32_t count)
{
    const GridPoint end = face + way * count;
    const Point normal = borders.GetNormal(face);
    if (borders.IsSharp(normal, borders.GetNormal(end)))
        return false;
    const auto getRise = [&](GridPoint nail) { return borders.GetHeight(nail + way) - borders.GetHeight(nail); };
    const float bend = (getRise(face - way) - getRise(end)) / 2;
    for (std::int32_t i = 1; i < count; ++i)
    {
        const float share = static_cast<float>(i) / static_cast<float>(count);
        const float height = std::lerp(borders.GetHeight(face), borders.GetHeight(end), share) +
                             bend * (1 - share) * static_cast<float>(i);
        if (std::abs(borders.GetHeight(face + way * i) - height) * normal.z > borders.GetLowestWall())
            return false;
    }
    return true;
}

/// From the last nail of a face on, up to another part of it or to where the surface falls away. A cut that only
/// touches a face leaves its nails to it. So where others lie level with its floor, there was more to clear: it is no
/// film, and single nails between its own belong to it.
std::optional<Strip> FindStrip(const FieldBorders& borders, const GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard,
    GridPoint face, GridPoint way)
{
    constexpr std::int32_t kWidest = kReachOfFaces - 2; // the nail behind it tells of an edge
    Strip strip{borders.GetData(face).moveWord, kinds[face], face + way, way, 0};
    const Dual::SurfaceKind kind = kinds[strip.first];
    const bool isOlder = borders.GetData(strip.first).moveWord < strip.moveWord;
    const bool isCut = borders.GetData(isOlder ? strip.first : face).HasMove();
    const auto isInStrip = [&](GridPoint nail) { return kinds.Contains(nail) && kinds[nail] == kind; };
    std::int32_t end = 1;
    while (end <= kWidest && isInStrip(face + way * end))
        ++end;
    const bool isFilm = kinds.Contains(face - way) && kinds.Contains(face + way * (end + 1)) &&
                        kinds[face + way * end] == strip.kind && IsFilm(borders, face, way, end);
    GridPoint nail = strip.first;
    for (; isInStrip(nail) && (isFilm || borders.IsOneFace(face, nail)); nail = nail + way)
        if (++strip.count > (isOlder ? 1 : kWidest) || (isCut && borders.IsLevelWith(nail, face)) != isOlder)
            return std::nullopt;
    if (isFilm)
        return strip;
    const GridPoint last = nail - way;
    constexpr float kLevel = 0.9995f; // the cosine of the angle between a flat face and films that end at its edge
    const auto isFlat = [&](GridPoint at)
    { return kinds.Contains(at) && Dot(borders.GetNormal(at), borders.GetNormal(face)) > kLevel; };
    const auto isEdge = [&]
    {
        const auto fall = borders.GetTop(last) - borders.GetTop(nail);
        return isFlat(face - way) && isFlat(last) && Dot(fall, borders.GetNormal(face)) > borders.GetLowestWall();
    };
    if (kinds.Contains(nail) &&
        (borders.IsOneFace(last, nail) ? kinds[nail] == kind
                                       : isOlder || !borders.IsUpper(last, nail) || (isOnBoard && !isEdge())))
        return std::nullopt;
    return strip;
}
} // namespace

/// What is narrow is so in several directions. Only one cuts off a corner or a bend of something wide.
void JoinFaces(const FieldBorders& borders, GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard)
{
    constexpr std::array<GridPoint, 4> kWays{{{1, 0}, {0, 1}, {1, 1}, {-1, 1}}};
    std::vector<Strip> strips;
    const auto [first, last] = kinds.GetBounds();
    GridPart<std::uint8_t> crossed(first, last); // a bit for each way
    for (std::size_t i = 0; i < kWays.size(); ++i)
    {
        const GridPoint way = kWays[i];
        const std::ptrdiff_t next = kinds.GetRowLength() * way.y + way.x;
        const auto addStrip = [&](const std::optional<Strip>& strip)
        {
            if (!strip)
                return;
            strips.push_back(*strip);
            for (std::int32_t k = 0; k < strip->count; ++k)
                crossed[strip->first + strip->way * k] |= 1 << i;
        };
        for (GridPoint nail = first; nail.y <= last.y - way.y; ++nail.y)
        {
            const Dual::SurfaceKind* const row = &kinds[{first.x, nail.y}] - first.x;
            for (nail.x = first.x + (way.x < 0); nail.x <= last.x - (way.x > 0); ++nail.x)
                if (const Dual::SurfaceKind kind = row[nail.x], other = row[nail.x + next];
                    kind != other && (kind & other & kOfFace) && borders.IsOneFace(nail, nail + way))
                {
                    addStrip(FindStrip(borders, kinds, isOnBoard, nail, way));
                    addStrip(FindStrip(borders, kinds, isOnBoard, nail + way, way * -1));
                }
        }
    }
    std::ranges::sort(strips, std::greater()); // the oldest face counts
    for (const Strip& strip : strips)
        for (std::int32_t i = 0; i < strip.count; ++i)
            if (const GridPoint nail = strip.first + strip.way * i; !std::has_single_bit(crossed[nail]))
                kinds[nail] = strip.kind;
}
} // namespace Verifier
