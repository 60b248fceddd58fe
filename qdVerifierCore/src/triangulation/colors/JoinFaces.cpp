#include "qdVerifierCore/src/triangulation/colors/JoinFaces.h"

#include "qdVerifierCore/src/triangulation/fields/FieldBorders.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace Verifier
{
namespace
{
bool IsLevel(const FieldBorders& borders, GridPoint nail)
{
    return borders.IsLevelWith(nail, nail);
}

/// Whether one of two neighbours ends in a level floor and the other one at another height. That is a cut of its own,
/// however shallow, unless it is as thin as what cuts leave behind.
bool IsBesideFloor(const FieldBorders& borders, GridPoint a, GridPoint b)
{
    const float thickest = borders.GetLowestWall() / 5;
    return (IsLevel(borders, a) || IsLevel(borders, b)) &&
           std::abs(borders.GetHeight(a) - borders.GetHeight(b)) > thickest;
}

/// Returns the kind that more than half of the nails around one show which end in the same smooth face, or else its own
/// kind. On steep faces nails are far apart down the slope, so those along it count from farther away. A nail counts
/// only together with the one across, so that straight borders stay where the face bends beside them. Boards know where
/// surfaces meet at an angle, and have their border there.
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

} // namespace

void JoinFaces(const FieldBorders& borders, GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard)
{
    constexpr int kRounds = 7; // each takes a nail off a tooth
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
                    if (!levels && !borders.IsOneFace(nail, next))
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
} // namespace Verifier
