#include "qdVerifierCore/src/triangulation/colors/JoinFaces.h"

#include "qdVerifierCore/src/triangulation/fields/FieldBorders.h"
#include "qdVerifierCore/src/triangulation/moves/ToolWays.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <vector>

namespace Verifier
{
namespace
{
/// Whether two neighbours end at different heights, one of them in a level floor. Then each colour belongs to a cut of
/// its own, however shallow. Smaller differences are what cuts leave on one floor.
bool IsBesideFloor(const FieldBorders& borders, GridPoint a, GridPoint b)
{
    const float thickest = borders.GetLowestWall() / 5;
    return (borders.IsLevel(a) || borders.IsLevel(b)) &&
           std::abs(borders.GetHeight(a) - borders.GetHeight(b)) > thickest;
}

/// Returns the kind that more than half of the nails around a nail show in the same smooth face; its own kind if none
/// does. Down a steep slope nails lie far apart, so across it they count from as far away. They count in pairs on
/// opposite sides, or a border beside a bend of the face would move there.
Dual::SurfaceKind FindMost(
    const FieldBorders& borders, const GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard, GridPoint nail)
{
    constexpr float kFar = 6;             // squared, in nail distances down the slope
    constexpr std::int32_t kFarthest = 3; // nails; a round wall may bend away farther off
    constexpr float kSteep = 0.8f;        // slopes have normals with a smaller Z
    constexpr float kEdge = 0.9f;         // cosine: normals on both sides of an edge are less alike
    constexpr float kSmooth = 0.95f;      // cosine: normals in one face are more alike
    constexpr float kOfFall = 0.1f;       // on steep walls a single nail of another kind may be off by this share
    const float leastCosine = isOnBoard ? 0.98f : 0; // borders of boards stay where faces meet at an angle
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
    const auto isBeyondEdge = [&](GridPoint next, GridPoint side) // whether the slope ends between, at an edge or rim
    {
        if (isOnBoard) // beside a rim, only the colour of the earlier move spreads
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

/// Calls for each nail whose neighbour shows the face of another tool. `way`, a step of the grid, leads there.
template <class Call>
void ForEachBorder(const GridPart<Dual::SurfaceKind>& kinds, GridPoint way, const Call& call)
{
    constexpr std::int32_t kAtOnce = 32; // nails: most stretches of a row have no border, and are skipped at once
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

void JoinFaces(const FieldBorders& borders, GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard, const ToolWays* ways)
{
    constexpr int kRounds = 7; // each makes teeth shorter by a nail
    const auto isKnown = [&](GridPoint nail) { return !ways->FindCut(borders.GetData(nail).moveWord).pieces.empty(); };
    std::vector<std::pair<GridPoint, Dual::SurfaceKind>> changes;
    for (int i = 0; i < kRounds && (i == 0 || !changes.empty()); ++i)
    {
        changes.clear();
        // Nails with borders on several sides are asked for each of them.
        std::map<std::pair<std::int32_t, std::int32_t>, Dual::SurfaceKind> most;
        const auto findMost = [&](GridPoint nail)
        {
            const auto [known, isNew] = most.try_emplace({nail.y, nail.x});
            if (isNew)
                known->second = FindMost(borders, kinds, isOnBoard, nail);
            return known->second;
        };
        for (const GridPoint way : {GridPoint{1, 0}, GridPoint{0, 1}})
            ForEachBorder(kinds, way,
                [&](GridPoint nail)
                {
                    const GridPoint next = nail + way;
                    if (IsBesideFloor(borders, nail, next) || borders.IsLevel(nail) != borders.IsLevel(next))
                        return;
                    if (ways && borders.IsSteep(nail, next) && isKnown(nail) && isKnown(next))
                        return;
                    const bool isUpper = borders.IsUpper(nail, next);
                    const std::array ends{isUpper ? nail : next, isUpper ? next : nail};
                    const auto levels = isOnBoard ? std::nullopt : borders.FindLevels(ends[0], ends[1]);
                    if (!levels && !borders.IsOneFace(nail, next))
                        return;
                    for (const GridPoint end : ends)
                        if (const auto kind =
                                levels ? kinds[ends[borders.GetHeight(end) <= levels->first]] : findMost(end);
                            kind != kinds[end])
                            changes.emplace_back(end, kind);
                });
        for (const auto& [nail, kind] : changes)
            kinds[nail] = kind;
    }
}
} // namespace Verifier
