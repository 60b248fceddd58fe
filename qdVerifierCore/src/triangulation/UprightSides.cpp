/*
 * Finds where the surface crosses a level edge between two upright nails, one in material at that
 * height and one not. `Find` first tries to join the ends of both nails along their slopes. If the
 * jump between them is too large, it takes a wall, whose place and normal come from the nails
 * around. Walls are kept for each edge in `m_known`, for the range of heights in which no nail
 * looked at changes. `IsFilled` gathers that range in `m_level` as a side effect.
 */
#include "qdVerifierCore/src/triangulation/UprightSides.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier::Dual
{
namespace
{
/// What falls together with a nail would do so with other places there, too.
float KeepBetween(float place)
{
    constexpr float kMargin = 0.01f;
    return std::clamp(place, kMargin, 1 - kMargin);
}

constexpr float kFar = std::numeric_limits<float>::infinity();
} // namespace

// An odd number of ends up to the height means material, so an entry right at it counts as inside
// and an exit as outside. For ends at 2 and 5, asking at 3 narrows `m_level` to 2 up to, but not
// including, 5.
bool UprightSides::IsFilled(Nail nail, float height)
{
    const UprightNails::Points points = m_nails.Get(nail.x, nail.y);
    std::size_t below = 0;
    while (below < points.size() && points[below].height <= height)
        ++below;
    if (below > 0)
        m_level.low = std::max(m_level.low, points[below - 1].height);
    if (below < points.size())
        m_level.high = std::min(m_level.high, points[below].height);
    return below % 2 != 0;
}

/// The nearest one above or below a height.
const qdvSurfaceElement* UprightSides::FindEnd(Nail nail, float height, bool isAbove)
{
    const UprightNails::Points points = m_nails.Get(nail.x, nail.y);
    const auto above =
        std::ranges::find_if(points, [height](const qdvSurfaceElement& point) { return point.height > height; });
    if (isAbove)
        return above == points.end() ? nullptr : &*above;
    return above == points.begin() ? nullptr : &above[-1];
}

/// From a nail in material whose neighbour on the way has none.
NailWall UprightSides::FollowWall(Nail nail, Nail way, float height)
{
    // Positive whatever the sign of `way`, so that `rise` has the same sense for opposite ways.
    const Nail side{std::abs(way.y), std::abs(way.x)};
    return Verifier::FollowWall(
        [&](std::int32_t row, std::int32_t column)
        {
            const Nail other = nail + side * row + way * column;
            return IsInside(other) ? std::optional(IsFilled(other, height)) : std::nullopt;
        });
}

/// Also as it is seen from the sides, where the nails beside have no material either.
UprightSides::Known UprightSides::FindWall(Nail filled, Nail way, float height)
{
    Known sum{};
    float weights = 0; // of the places
    const auto add = [&](Nail across, const NailWall& wall, float place)
    {
        const float weight = wall.GetWeight();
        const Nail side{std::abs(across.y), std::abs(across.x)};
        // The normal tilts against the rise: (1, -0.5) for a way along x and a rise of 0.5.
        const Vector normal{static_cast<float>(across.x) - static_cast<float>(side.x) * wall.rise,
            static_cast<float>(across.y) - static_cast<float>(side.y) * wall.rise, 0};
        sum.normal += Normalized(normal) * weight;
        // A wall that misses the edge still counts for the normal, but not for the place.
        if (!(place >= 0 && place <= 1))
            return;
        sum.place += place * weight;
        weights += weight;
    };
    const NailWall wall = FollowWall(filled, way, height);
    add(way, wall, std::clamp(wall.distance, 0.0f, 1.0f));
    for (const std::int32_t turn : {-1, 1})
    {
        if (wall.IsClear())
            break;
        const Nail across{turn * way.y, turn * way.x};
        if (!IsInside(filled + across) || IsFilled(filled + across, height))
            continue;
        const NailWall other = FollowWall(filled, across, height);
        // How much nearer this wall comes with each step along the way. If it's 0.5 off and comes
        // nearer by 1, it meets the edge at 0.5.
        const float fall = -other.rise * static_cast<float>(way.x + way.y);
        add(across, other, fall > 0 ? other.distance / fall : kFar);
    }
    return {m_level, sum.place / weights, Normalized(sum.normal)};
}

/// Whether a surface that becomes a wall within a cell also turns beside it: then there is no edge.
bool UprightSides::GoesOnRound(const qdvSurfaceElement& end, Nail beside, const Vector& wall)
{
    constexpr float kShare = 0.125f;
    const UprightNails::Points points = m_nails.Get(beside.x, beside.y);
    const qdvSurfaceElement* nearest = nullptr;
    // Tops are exits, at odd indices, and undersides are entries, at even ones. Only ends of the
    // same kind are compared.
    for (std::size_t i = end.data.normal.z > 0 ? 1 : 0; i < points.size(); i += 2)
        if (!nearest || std::abs(points[i].height - end.height) < std::abs(nearest->height - end.height))
            nearest = &points[i];
    const auto getTurn = [&](const Vector& normal) { return 1 - Dot(normal, end.data.normal); };
    return nearest && getTurn(nearest->data.normal) > kShare * getTurn(wall);
}

Crossing UprightSides::Find(int axis, const Place& edge, float height, bool isExit)
{
    const Nail first{m_first[0] + edge[0], m_first[1] + edge[1]};
    const Nail step{axis == 0, axis == 1};
    const Nail filled = isExit ? first : first + step;
    const Nail next = isExit ? step : step * -1;
    const Nail empty = filled + next;
    Vector position = GetPosition(filled);
    position.z = m_nails.GetBase() + height;
    // Signed, so that places run from 0 at the filled nail to 1 at the empty one in both
    // directions.
    const float way = GetPosition(empty)[axis] - position[axis];
    Known& known = m_known[(axis * PlaceSet::kSide + edge[1]) * PlaceSet::kSide + edge[0]];
    const auto findWall = [&]
    {
        if (known.data && known.level.low <= height && height < known.level.high)
            return;
        // `IsFilled` can only narrow the range, so each search must start with all heights.
        m_level = {-kFar, kFar};
        IsFilled(filled, height);
        Vector outwards;
        outwards[axis] = isExit ? 1.0f : -1.0f;
        known = IsInside(empty) ? FindWall(filled, next, height) : Known{m_level, 0, outwards};
        // Comes last, as the assignment before replaces the whole entry. An entry without data
        // counts as not found yet.
        known.data = &m_nails.FindWallData({filled.x, filled.y}, {empty.x, empty.y}, height);
    };
    if (!IsInside(empty))
    {
        findWall();
        return {.position = position, .normal = known.normal, .isExit = isExit, .data = known.data};
    }

    // The surfaces in which the nails end, where they pass the height.
    struct Slope
    {
        float place = kFar;
        float fall = 0; ///< to the next nail
        const qdvSurfaceElement* end = nullptr;
    };
    const auto findSlope = [&](Nail nail, bool isAbove)
    {
        constexpr float kUpright = 1e-3f;
        Slope slope{.end = FindEnd(nail, height, isAbove)};
        if (!slope.end || std::abs(slope.end->data.normal.z) < kUpright)
            return slope;
        const Vector& normal = slope.end->data.normal;
        slope.fall = way * normal[axis] / normal.z; // of the plane along the way
        // An end 2 above the height with a fall of 4 gets there at 0.5. Places before the empty
        // nail are negative until 1 is added.
        if (slope.fall != 0)
            slope.place = (slope.end->height - height) / slope.fall;
        return slope;
    };
    constexpr float kLeastWall = 0.1f;
    std::array<Slope, 2> ofFilled;
    std::array<Slope, 2> ofEmpty;
    // A top that sinks towards the empty nail joins the filled nail's end above to the other's end
    // below. An underside that rises joins the opposite two.
    for (const bool isAbove : {false, true})
    {
        const Slope& a = ofFilled[isAbove] = findSlope(filled, isAbove);
        const Slope& b = ofEmpty[!isAbove] = findSlope(empty, !isAbove);
        const float fall = a.end && b.end ? a.end->height - b.end->height : 0;
        if (fall == 0)
            continue;
        const float most = isAbove ? std::max(a.fall, b.fall) : -std::min(a.fall, b.fall);
        // A jump that neither plane explains is a wall. With nails 10 apart and falls of 2 and 3,
        // a top may drop by up to 4.
        if (std::abs(fall) > std::max(most, 0.0f) + kLeastWall * std::abs(way))
            continue;
        const bool isKnownByA = a.place >= 0 && a.place <= 1;
        const bool isKnownByB = b.place >= -1 && b.place <= 0;
        const bool isNearA = std::abs(a.end->height - height) < std::abs(b.end->height - height);
        const bool isOfA = isKnownByA == isKnownByB ? isNearA : isKnownByA;
        // If neither plane passes the height between the nails, a straight line between the ends
        // does: from 12 to 8, the height 11 lies at 0.25.
        const float place = !isKnownByA && !isKnownByB ? (a.end->height - height) / fall
                            : isOfA                    ? a.place
                                                       : b.place + 1;
        const qdvVertexData& data = (isOfA ? a : b).end->data;
        position[axis] += way * KeepBetween(place);
        return {.position = position, .normal = data.normal, .isExit = isExit, .data = &data};
    }

    findWall();
    float place = known.place;
    Crossing crossing{.position = position, .normal = known.normal, .isExit = isExit, .data = known.data};
    const auto take = [&](const Slope& slope, float at, Nail beside, float share)
    {
        place = at;
        const Vector& normal = slope.end->data.normal;
        const bool isRound = GoesOnRound(*slope.end, beside, known.normal);
        crossing.normal = isRound ? Normalized(normal * (1 - share) + known.normal * share) : normal;
        crossing.data = &slope.end->data;
    };
    // A slope that reaches the height before the wall ends the material there. The share grows
    // from 0 at the nail to 1 at the wall: with the slope at 0.3 and the wall at 0.6, a round
    // surface gets half of each normal.
    for (const Slope& slope : ofFilled)
        if (slope.place > 0 && slope.place < place)
            take(slope, slope.place, filled + next * -1, slope.place / known.place);
    // Here a slope at the foot of the wall carries material on past the place found so far, and
    // the nearest to the empty nail wins.
    for (const Slope& slope : ofEmpty)
        if (slope.place < 0 && slope.place + 1 > place)
            take(slope, slope.place + 1, empty + next, slope.place / (known.place - 1));
    crossing.position[axis] += way * KeepBetween(place);
    return crossing;
}
} // namespace Verifier::Dual
