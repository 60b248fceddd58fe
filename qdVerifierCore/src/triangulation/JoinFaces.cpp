#include "qdVerifierCore/src/triangulation/JoinFaces.h"

#include "qdVerifierCore/src/triangulation/FieldBorders.h"

namespace Verifier
{
namespace
{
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

/// From the last nail of a face on, up to another part of it or to where the surface falls away. What lies level with
/// the face is no film, but was really finished: the floor before a wall, by the tool that has cut this. Only crumbs
/// can't tell.
std::optional<Strip> FindStrip(
    const FieldBorders& borders, const GridPart<Dual::SurfaceKind>& kinds, GridPoint face, GridPoint way)
{
    constexpr std::int32_t kWidest = kReachOfFaces - 1; // the nail behind it tells of an edge
    constexpr std::int32_t kCrumb = 3;
    Strip strip{borders.GetData(face).moveWord, kinds[face], face + way, way, 0};
    const Dual::SurfaceKind kind = kinds[strip.first];
    if (borders.GetData(strip.first).moveWord < strip.moveWord)
        return std::nullopt;
    bool isLevel = true;
    GridPoint nail = strip.first;
    for (; kinds.Contains(nail) && kinds[nail] == kind && borders.IsOneFace(face, nail); nail = nail + way)
    {
        isLevel &= borders.AreEquallyHigh(face, nail);
        if (++strip.count > kWidest)
            return std::nullopt;
    }
    const GridPoint last = nail - way;
    const bool isWhole = !kinds.Contains(nail) ||
                         (borders.IsOneFace(last, nail) ? kinds[nail] != kind : borders.IsUpper(last, nail));
    return isWhole && (!isLevel || strip.count <= kCrumb) ? std::optional(strip) : std::nullopt;
}
} // namespace

void JoinFaces(const FieldBorders& borders, GridPart<Dual::SurfaceKind>& kinds)
{
    std::vector<Strip> strips;
    const auto addStrips = [&](GridPoint nail, GridPoint next)
    {
        if (!(kinds[nail] & kinds[next] & kOfFace) || !borders.IsOneFace(nail, next))
            return;
        for (const auto& strip :
            {FindStrip(borders, kinds, nail, next - nail), FindStrip(borders, kinds, next, nail - next)})
            if (strip)
                strips.push_back(*strip);
    };
    const auto [first, last] = kinds.GetBounds();
    for (GridPoint nail = first; nail.y <= last.y; ++nail.y)
    {
        const Dual::SurfaceKind* const row = &kinds[{first.x, nail.y}] - first.x;
        const Dual::SurfaceKind* const nextRow = nail.y < last.y ? row + kinds.GetRowLength() : row;
        for (nail.x = first.x; nail.x <= last.x; ++nail.x)
        {
            if (row[nail.x] != nextRow[nail.x])
                addStrips(nail, nail + GridPoint{0, 1});
            if (nail.x < last.x && row[nail.x] != row[nail.x + 1])
                addStrips(nail, nail + GridPoint{1, 0});
        }
    }
    std::ranges::sort(strips, std::greater()); // the oldest face counts
    for (const Strip& strip : strips)
        for (std::int32_t i = 0; i < strip.count; ++i)
            kinds[strip.first + strip.way * i] = strip.kind;
}
} // namespace Verifier
