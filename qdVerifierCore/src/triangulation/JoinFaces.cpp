#include "qdVerifierCore/src/triangulation/JoinFaces.h"

#include "qdVerifierCore/src/triangulation/FieldBorders.h"
#include "qdVerifierCore/src/triangulation/ToolWays.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <vector>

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

/// Of the strip by which a tool has widened a floor up to a wall. All of its ways there tell that, and others before.
float GetWidth(const ToolWays& ways, std::uint32_t moveWord, const FieldBorders::Point& place, float most)
{
    std::array reach{-ToolWays::Box::kFar, -ToolWays::Box::kFar}; // past the place: of others, and its own
    for (const ToolWays::Group& group : ways.GetGroups())
        for (const ToolWays::Cutter& cutter : group.cutters)
            for (const bool isOwn = &cutter == ways.FindCut(moveWord).cutter; const ToolWays::Piece& piece :
                 group.FindPieces(ToolWays::Box::Between(place, place).Grown(cutter.radius + most)))
                if (const auto way = piece.FindNearest(place) - place;
                    (isOwn || piece.moveWord < moveWord) &&
                    way.z + cutter.GetLeastHeight(cutter.radius / 2) < most / 10)
                    reach[isOwn] = std::max(reach[isOwn], cutter.radius - std::hypot(way.x, way.y));
    return reach[1] > 0 ? reach[1] - reach[0] : most;
}

bool IsLevel(const FieldBorders& borders, GridPoint nail)
{
    return borders.IsLevelWith(nail, nail);
}

/// Whether a level floor has something at another height beside it: that is a cut, however shallow, unless it's a mere
/// film.
bool IsBesideFloor(const FieldBorders& borders, GridPoint a, GridPoint b)
{
    const float thickest = borders.GetLowestWall() / 5;
    return (IsLevel(borders, a) || IsLevel(borders, b)) &&
           std::abs(borders.GetHeight(a) - borders.GetHeight(b)) > thickest;
}

/// From the last nail of a face on, up to another part of it or to where the surface falls away. A cut that only
/// touches a face leaves its nails to it. So where others lie level with its floor, there was more to clear: it is no
/// film, and single nails between its own belong to it. But beside a wall, boards can't show it where it is narrow.
void AddStrip(const FieldBorders& borders, const GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard,
    const ToolWays* ways, GridPoint face, GridPoint way, std::vector<Strip>& strips)
{
    constexpr std::int32_t kWidest = kReachOfFaces - 2; // the nail behind it tells of an edge
    Strip strip{borders.GetData(face).moveWord, kinds[face], face + way, way, 0};
    const Dual::SurfaceKind kind = kinds[strip.first];
    const bool isOlder = borders.GetData(strip.first).moveWord < strip.moveWord;
    const float widest = borders.GetAxisX().spacing; // that nails beside a wall may miss
    const bool isAtWall =
        ways && !isOlder && borders.IsLevelWith(strip.first, face) &&
        GetWidth(*ways, borders.GetData(strip.first).moveWord, borders.GetTop(strip.first), widest) < widest;
    const bool isCleared = !isAtWall && borders.GetData(isOlder ? strip.first : face).HasMove();
    const auto isOfKind = [&](GridPoint at) { return kinds.Contains(at) && kinds[at] == kind; };
    const auto isInFloor = [&](GridPoint at) // also where it has single nails of what was there before
    { return isOfKind(at) || (!isOlder && isOfKind(at + way) && borders.IsLevelWith(at - way, at)); };
    GridPoint nail = strip.first;
    for (; kinds.Contains(nail) && isInFloor(nail) && borders.IsOneFace(face, nail); nail = nail + way)
        if (++strip.count > (isOlder ? 1 : kWidest) ||
            (isCleared && (isOlder ? borders.IsLevelWith(face, nail) : borders.IsLevelWith(nail, face))) != isOlder ||
            (!isOlder && IsBesideFloor(borders, nail, face)))
            return;
    const GridPoint last = nail - way;
    const auto isEdge = [&] // at which films end. Up to ridges, slopes of a field may be as rough as rows leave them
    {
        const FieldBorders::Point normal = borders.GetNormal(face);
        const bool falls = Dot(borders.GetTop(last) - borders.GetTop(nail), normal) > borders.GetLowestWall();
        const float sharp = falls && normal.z < 0.99f ? 0.95f : 0.9f; // cosines of angles
        const bool isOnEdge = !isOnBoard && Dot(borders.GetNormal(last), borders.GetNormal(nail)) < sharp;
        const float flat = isOnEdge && falls ? 0.99f : 0.9995f;
        const auto isFlat = [&](GridPoint at)
        { return kinds.Contains(at) && Dot(borders.GetNormal(at), normal) > flat; };
        const bool isTouched = isOnBoard && borders.IsLevelWith(face, last); // by a ball mill that looks aside there
        return isFlat(face - way) && (isTouched || isFlat(isOnEdge ? last - way : last)) &&
               (falls || !(isOnBoard || borders.IsSteep(face, nail)));
    };
    if (!kinds.Contains(nail) ||
        (borders.IsOneFace(last, nail) ? kinds[nail] == strip.kind
                                       : isAtWall || (!isOlder && borders.IsUpper(last, nail) && isEdge())))
        strips.push_back(strip);
}

/// What more than half of the nails show that end around one in the same smooth face, if there is such a kind, else its
/// own. On steep faces nails lie far apart, so those along the level count from farther away. A nail counts only with
/// the one across: so straight borders stay where the face bends beside them. Boards know where surfaces meet at an
/// angle, and have their border there.
Dual::SurfaceKind FindMost(
    const FieldBorders& borders, const GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard, GridPoint nail)
{
    constexpr float kFar = 6;             // squared, in nail distances down the slope
    constexpr std::int32_t kFarthest = 3; // where a wall is round, it bends away beyond
    constexpr float kSteep = 0.8f;
    constexpr float kEdge = 0.9f;    // the cosine of the least angle
    constexpr float kSmooth = 0.95f; // of the largest one; nails right at an edge may end in neither face
    constexpr float kOfFall = 0.1f;  // so uneven may rows have left one between two others on a steep wall
    const float leastCosine = isOnBoard ? 0.98f : 0;
    const Dual::SurfaceKind own = kinds[nail];
    const FieldBorders::Point normal = borders.GetNormal(nail);
    const auto isOther = [&](GridPoint next) { return kinds.Contains(next) && kinds[next] != own; };
    const auto isInFace = [&](GridPoint side)
    {
        const GridPoint next = nail + side;
        const bool isLone = !isOnBoard && isOther(next) && isOther(nail - side);
        return kinds.Contains(next) && (kinds[next] & kOfFace) && borders.IsOneFace(nail, next, isLone ? kOfFall : 0) &&
               (kinds[next] == own ||
                   (Dot(borders.GetNormal(next), normal) > leastCosine && !borders.IsLevelWith(next, nail)));
    };
    const auto isBeyondEdge = [&](GridPoint next, GridPoint side) // of a slope, on the face beside it
    {
        if (isOnBoard) // there only older faces grow
            return kinds.Contains(next) && borders.IsBeyondRim(next, borders.GetTop(nail), normal) &&
                   (kinds[side] == own || borders.GetData(side).moveWord < borders.GetData(nail).moveWord);
        const GridPoint more = next + next - nail;
        return normal.z < kSteep && kinds.Contains(more) && kinds[next] != own &&
               Dot(borders.GetNormal(next), normal) < kEdge &&
               Dot(borders.GetNormal(next), borders.GetNormal(more)) > kSmooth;
    };
    std::vector<Dual::SurfaceKind> shown{own};
    for (GridPoint way{1, 0}; way.y <= kFarthest; ++way.y, way.x = -kFarthest)
        for (; way.x <= kFarthest; ++way.x)
        {
            const FieldBorders::Point step(way.x, way.y, 0);
            const float fall = Dot(step, normal);
            if (Dot(step, step) * normal.z * normal.z + fall * fall > kFar)
                continue;
            for (const GridPoint side : {way, way * -1})
                if (isInFace(side) && (isInFace(side * -1) || isBeyondEdge(nail - side, nail + side)))
                    shown.push_back(kinds[nail + side]);
        }
    const auto middle = shown.begin() + shown.size() / 2;
    std::ranges::nth_element(shown, middle);
    return 2 * std::ranges::count(shown, *middle) > std::ssize(shown) ? *middle : own;
}

/// Calls for each nail whose neighbour on that way, which leads up or to the right, is of another tool.
template <class Call>
void ForEachBorder(const GridPart<Dual::SurfaceKind>& kinds, GridPoint way, const Call& call)
{
    constexpr std::int32_t kAtOnce = 32; // mostly alike
    const auto [first, last] = kinds.GetBounds();
    const std::ptrdiff_t next = kinds.GetRowLength() * way.y + way.x;
    for (GridPoint nail = first; nail.y <= last.y - way.y; ++nail.y)
    {
        const Dual::SurfaceKind* const row = &kinds[{first.x, nail.y}] - first.x;
        for (std::int32_t end = first.x + (way.x < 0), behind = last.x + (way.x <= 0); (nail.x = end) < behind;)
        {
            end = std::min(end + kAtOnce, behind);
            const bool isAlike = std::equal(row + nail.x, row + end, row + nail.x + next);
            for (; !isAlike && nail.x < end; ++nail.x)
                if (const Dual::SurfaceKind kind = row[nail.x], other = row[nail.x + next];
                    kind != other && (kind & other & kOfFace))
                    call(nail);
        }
    }
}

/// A tool that takes no more than the rows of another one leaves crumbs, and borders with teeth. What is steep for a
/// board, others show.
void SmoothBorders(const FieldBorders& borders, GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard)
{
    constexpr int kRounds = 7; // each takes a nail off a tooth; what is longer is a strip
    std::vector<std::pair<GridPoint, Dual::SurfaceKind>> changes;
    for (int i = 0; i < kRounds && (i == 0 || !changes.empty()); ++i)
    {
        changes.clear();
        for (const GridPoint way : {GridPoint{1, 0}, GridPoint{0, 1}})
            ForEachBorder(kinds, way,
                [&](GridPoint nail)
                {
                    const GridPoint next = nail + way;
                    if (IsBesideFloor(borders, nail, next) || IsLevel(borders, nail) != IsLevel(borders, next))
                        return;
                    const bool isUpper = borders.IsUpper(nail, next);
                    const std::array ends{isUpper ? nail : next, isUpper ? next : nail};
                    const auto levels = isOnBoard ? std::nullopt : borders.FindLevels(ends[0], ends[1]);
                    if (!levels && (!borders.IsOneFace(nail, next) || borders.HasRim(nail, next)))
                        return;
                    for (const GridPoint end : ends)
                        if (const auto kind = levels ? kinds[ends[borders.GetHeight(end) <= levels->first]]
                                                     : FindMost(borders, kinds, isOnBoard, end);
                            kind != kinds[end])
                            changes.emplace_back(end, kind);
                });
        for (const auto& [nail, kind] : changes)
            kinds[nail] = kind;
    }
}
} // namespace

/// What is narrow is so in several directions. Only one cuts off a corner or a bend of something wide.
void JoinFaces(const FieldBorders& borders, GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard, const ToolWays* ways)
{
    constexpr std::array<GridPoint, 4> kWays{{{1, 0}, {0, 1}, {1, 1}, {-1, 1}}};
    std::vector<Strip> strips;
    for (const GridPoint way : kWays)
        ForEachBorder(kinds, way,
            [&](GridPoint nail)
            {
                if (!borders.IsOneFace(nail, nail + way) || borders.HasRim(nail, nail + way))
                    return;
                AddStrip(borders, kinds, isOnBoard, ways, nail, way, strips);
                AddStrip(borders, kinds, isOnBoard, ways, nail + way, way * -1, strips);
            });
    const auto [first, last] = kinds.GetBounds();
    GridPart<std::uint8_t> crossed(first, last); // a bit for each way
    for (const Strip& strip : strips)
        for (std::int32_t i = 0; i < strip.count; ++i)
            crossed[strip.first + strip.way * i] |= 1 << std::abs(3 * strip.way.x + strip.way.y);
    std::ranges::sort(strips, std::greater()); // the oldest face counts
    for (const Strip& strip : strips)
        for (std::int32_t i = 0; i < strip.count; ++i)
            if (const GridPoint nail = strip.first + strip.way * i; !std::has_single_bit(crossed[nail]))
                kinds[nail] = strip.kind;
    SmoothBorders(borders, kinds, isOnBoard);
}
} // namespace Verifier
