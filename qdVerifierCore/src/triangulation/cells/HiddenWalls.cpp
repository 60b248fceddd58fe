#include "qdVerifierCore/src/triangulation/cells/HiddenWalls.h"

#include "qdVerifierCore/src/nails/FollowWall.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/tooltraces/FindPassingTime.h"
#include "qdVerifierCore/src/triangulation/cells/CellEdges.h"
#include "qdVerifierCore/src/triangulation/moves/SweptCorners.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"
#include "qdVerifierCore/src/triangulation/moves/SweptRoundings.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

#include <cmath>
#include <map>

namespace Verifier::Dual
{
namespace
{
/// The least cosine between normals of surfaces that count as parallel. Round ones turn that much from nail to nail.
constexpr float kSame = 0.99f;

// The least thickness and the least clear height of what ends at a wall, in nail distances.
constexpr float kLeast = 0.02f;
constexpr float kLeastStep = 0.18f;

constexpr Vector kUp{0, 0, 1};

/// A clue that there is a wall between a nail and the next one.
struct Clue
{
    float height;         ///< the height at which only the first nail has material
    bool isOfAir = false; ///< whether only the first nail has none instead
    Vector slope = kUp;   ///< normal of the plane in which that is so
    /// Upper surface of a step, which may be round; without a step, the clue holds in that plane all along the wall.
    const Crossing* upper = nullptr;
    const Crossing* lower = nullptr; ///< lower surface of a step; mostly its move has left the step
    bool areParallel = true;         ///< if not, only that move tells whether there is more than an edge
    bool mayMeet = false;            ///< whether both surfaces may meet before the next nail
    bool isClear = true;             ///< if not, it may be a fillet, unless a nail meets the wall
    /// Where the sides of a thin film meet; up to 1, the next nail, that may be before the wall.
    float meetingPlace = 2;
    const Crossing* wall = nullptr; ///< the wall, if it is a crossing of the patch
};

/// Tells for the nails around on which side of a wall they stand, by whether they are in material at a height. For a
/// step, that height is followed from nail to nail, between the two surfaces that the step joins.
class HeightsAlongWall
{
public:
    HeightsAlongWall(NailsInSight& nails, const qdvListSurface& board, GridPoint nail, const Clue& clue)
        : m_nails(nails), m_board(board), m_first(nail), m_clue(clue)
    {
    }

    /// Whether a nail stands before the wall: for the first nail and its neighbour behind the wall.
    bool IsBefore(GridPoint nail) { return IsBefore(nail, GetOnPlane(nail)); }

    /// The same for two nails beside a known nail and its neighbour behind the wall.
    std::optional<std::array<bool, 2>> FindSides(GridPoint nail, GridPoint way, GridPoint ahead)
    {
        const auto isBefore = [&](GridPoint next)
        { return IsBefore(next, m_clue.lower ? FindBetweenSurfaces(next, nail, way) : GetOnPlane(next)); };
        const GridPoint next = nail + ahead;
        const GridPoint other = next + way;
        if (!m_board.Contains(m_first.x + next.x, m_first.y + next.y) ||
            !m_board.Contains(m_first.x + other.x, m_first.y + other.y))
            return std::nullopt;
        return std::array{isBefore(next), isBefore(other)};
    }

private:
    float GetHeight(GridPoint nail) const { return m_heights.at({nail.x, nail.y}); }

    bool IsBefore(GridPoint nail, float height)
    {
        m_heights[{nail.x, nail.y}] = height;
        return NailOps::IsInsideMaterial(m_nails.Find(m_board, m_first + nail, height, height), height) !=
               m_clue.isOfAir;
    }

    /// How much a plane rises on a way.
    float GetRise(const Vector& normal, GridPoint way) const
    {
        return -m_board.GetFirstAxis().spacing *
               (normal.x * static_cast<float>(way.x) + normal.y * static_cast<float>(way.y)) / normal.z;
    }

    float GetOnPlane(GridPoint nail) const { return m_clue.height + GetRise(m_clue.slope, nail) - m_board.GetBase(); }

    float FindBetweenSurfaces(GridPoint next, GridPoint nail, GridPoint way) const
    {
        constexpr float kSteepest = 0.3f;
        constexpr float kMostRise = 1.5f / kSteepest; // nail distances, also on a way across
        const float reach = 2 * m_board.GetFirstAxis().spacing;
        const float farthest = reach + kMostRise * m_board.GetFirstAxis().spacing;
        float low = GetHeight(nail) - reach;
        float high = GetHeight(nail) + reach;
        for (const GridPoint known : {nail, nail + way})
            for (const auto& [height, data] :
                m_nails.Find(m_board, m_first + known, GetHeight(nail) - farthest, GetHeight(nail) + farthest))
            {
                const float there =
                    height + (std::abs(data.normal.z) > kSteepest ? GetRise(data.normal, next - known) : 0);
                if (height < GetHeight(known))
                    low = std::max(low, there);
                else
                    high = std::min(high, there);
            }
        return (low + high) / 2;
    }

    NailsInSight& m_nails;
    const qdvListSurface& m_board;
    GridPoint m_first;
    const Clue& m_clue;
    std::map<std::pair<std::int32_t, std::int32_t>, float> m_heights; ///< the height at which each known nail was asked
};

/// The four nails along one axis through the corners of a cell, and where a patch of surface passes them. They show
/// whether a wall stands between them.
class ParallelNails
{
public:
    /// `room` is for the ends in the patch.
    ParallelNails(const BlockCrossings& crossings, const Place& cell, const Place& size, int axis,
        std::span<const CrossingCorner> patch, bool isAlone, std::vector<Crossing>& room)
        : m_low(util::ToNewZ(axis, crossings.GetPosition(cell))),
          m_high(util::ToNewZ(axis, crossings.GetPosition(cell + Place{1, 1, 1}))),
          m_patch(room),
          m_isAlone(isAlone)
    {
        m_patch.clear();
        m_patch.reserve(patch.size());
        for (const auto& [index, quadrant] : patch)
        {
            Crossing& end = m_patch.emplace_back(crossings[index]);
            end.position = util::ToNewZ(axis, end.position);
            end.normal = util::ToNewZ(axis, end.normal);
        }
        for (const CellEdge& edge : kCellEdges)
        {
            if (edge.axis != axis || !std::ranges::equal(GetNext(edge.offset, axis), size, std::less_equal()))
                continue;
            Nail& nail = GetNail({edge.offset[(axis + 1) % 3], edge.offset[(axis + 2) % 3]});
            nail.isKnown = true;
            nail.isInside = crossings.IsInside(cell + edge.offset);
            std::uint32_t i = crossings.FindCrossing(axis, cell + edge.offset);
            for (; i != Crossing::kNone; i = crossings[i].next)
            {
                ++nail.count;
                const auto end = std::ranges::find(patch, i, &CrossingCorner::crossing);
                if (end == patch.end())
                    continue;
                nail.end = &m_patch[end - patch.begin()];
                ++nail.ownCount;
            }
        }
    }

    std::optional<Clue> FindClue(GridPoint nail, GridPoint next) const
    {
        const Nail& a = m_nails[nail.x][nail.y];
        const Nail& b = m_nails[next.x][next.y];
        const bool isBeside = a.count == 0 && a.isInside != b.isInside;
        if ((!isBeside && (!a.end || a.end->normal.z == 0)) || !a.isKnown || !b.isKnown)
            return std::nullopt;
        if (b.count == 0 && (a.ownCount == 2 || m_isAlone))
            if (const std::optional<Clue> clue = FindEndOfWedge(nail, next))
                return clue;
        if (a.count == 1 && b.count <= 1)
            for (const Crossing& end : m_patch) // next to a nail without one, those of nails across
                if (b.count == 0 || &end == b.end)
                    if (std::optional<Clue> clue = FindStep(*a.end, end, b.count == 1))
                    {
                        clue->wall = FindKnownWall(next - nail);
                        if (!clue->wall || IsBetween(*clue->wall, *a.end, end))
                            return clue;
                    }
        return std::nullopt;
    }

private:
    static constexpr float kSteep = 0.5f; ///< normals of walls rise less

    struct Nail
    {
        bool isKnown = false;
        const Crossing* end = nullptr; ///< the end of the nail in the patch
        int ownCount = 0;              ///< number of its ends in the patch
        int count = 0;                 ///< number of all its ends in the cell
        bool isInside = false;         ///< whether it is in material where it enters the cell
    };

    Nail& GetNail(GridPoint nail) { return m_nails[nail.x][nail.y]; }

    /// The stretch between both sides of the wedge at a nail, if they go on that far.
    std::pair<float, float> GetStretch(GridPoint nail, int outwards) const
    {
        const Vector place{nail.x ? m_high.x : m_low.x, nail.y ? m_high.y : m_low.y, 0};
        std::pair stretch(m_low.z, m_high.z);
        for (const Crossing& end : m_patch)
            if (end.normal.z * outwards > 0)
                stretch.second = std::min(stretch.second, end.GetHeight(place));
            else if (end.normal.z * outwards < 0)
                stretch.first = std::max(stretch.first, end.GetHeight(place));
        return stretch;
    }

    /// Normal of the plane in the middle between the sides of a film or a wedge.
    Vector GetMiddle() const
    {
        Vector middle;
        for (const Crossing& end : m_patch)
            middle += end.normal * (end.normal.z > 0 ? 1.0f : -1.0f);
        return middle;
    }

    /// A wall of the patch that stands in the way, and so ends the wedge.
    const Crossing* FindKnownWall(GridPoint way) const
    {
        const auto stands = [way](const Crossing& end)
        {
            return std::abs(end.normal.z) < kSteep &&
                   end.normal.x * static_cast<float>(way.x) + end.normal.y * static_cast<float>(way.y) > 0;
        };
        const auto wall = std::ranges::find_if(m_patch, stands);
        return wall == m_patch.end() ? nullptr : &*wall;
    }

    /// Whether a wall is the step from one surface down to the other, and one move has left both.
    static bool IsBetween(const Crossing& wall, const Crossing& upper, const Crossing& lower)
    {
        return wall.data && wall.data->HasMove() && lower.data && wall.data->moveWord == lower.data->moveWord &&
               Dot(wall.normal, upper.normal) < kSteep && Dot(wall.normal, upper.position - wall.position) < 0;
    }

    /// Finds the end of a wedge of material beside a nail that has none there, or of a slit beside a nail that is all
    /// in material.
    std::optional<Clue> FindEndOfWedge(GridPoint nail, GridPoint next) const
    {
        const Nail& last = m_nails[nail.x][nail.y];
        const bool isFilm = last.ownCount == 2;
        const bool isOfAir = m_nails[next.x][next.y].isInside;
        const int outwards = isOfAir ? -1 : 1; // of the normals
        const Crossing* const wall = FindKnownWall((next - nail) * outwards);
        if (wall && (isOfAir || !last.end || std::abs(wall->normal.z) > kUprightWall))
            return std::nullopt;
        const auto [low, high] = GetStretch(nail, outwards);
        const auto [nextLow, nextHigh] = GetStretch(next, outwards);
        const float thickness = high - low;
        const float left = nextHigh - nextLow;
        const bool goesOn = left > kLeast * (m_high.z - m_low.z);
        const auto [lowest, highest] =
            std::ranges::minmax(m_patch, {}, [](const Crossing& end) { return end.normal.z; });
        const bool hasTwoSides = isFilm || (!isOfAir && lowest.normal.z < -kLeast && highest.normal.z > kLeast);
        if (!goesOn && (!hasTwoSides || thickness <= 0 || wall))
            return std::nullopt;
        const bool isThin = isFilm || !goesOn;
        return Clue{.height = isThin ? (low + high) / 2 : (nextLow + nextHigh) / 2,
            .isOfAir = isOfAir,
            .slope = isThin ? GetMiddle() : kUp,
            .meetingPlace = goesOn ? 2 : thickness / (thickness - std::min(left, 0.0f)),
            .wall = wall};
    }

    /// Finds a step between the surfaces in which two neighbouring nails end. There is none where parallel surfaces
    /// meet between the nails. Others may end at a step before they meet, like the cone of a drill that went a bit
    /// deeper. Passes side by side leave low steps on slopes, and scallops on level ground, which don't count.
    std::optional<Clue> FindStep(const Crossing& a, const Crossing& b, bool isOfNextNail) const
    {
        const float upwards = a.normal.z > 0 ? 1.0f : -1.0f;
        if (std::min(upwards * a.normal.z, upwards * b.normal.z) < kSteep) // else nails along another axis know better
            return std::nullopt;
        const float atA = upwards * (a.position.z - b.GetHeight(a.position));
        const float atB = upwards * (a.GetHeight(b.position) - b.position.z);
        const float spacing = m_high.z - m_low.z;
        const float height = std::min(atA, atB);
        const bool areParallel = Dot(a.normal, b.normal) >= kSame;
        const bool mayMeet = !(height > kLeast * spacing);
        if (mayMeet && (areParallel || !(atB > kLeast * spacing && upwards * (a.position.z - b.position.z) > 0)))
            return std::nullopt;
        return Clue{.height = a.position.z - upwards * (mayMeet ? atB : atA) / 2,
            .slope = a.normal,
            .upper = &a,
            .lower = &b,
            .areParallel = areParallel,
            .mayMeet = mayMeet,
            .isClear = height > kLeastStep * spacing + std::abs(atA - atB) && areParallel && isOfNextNail};
    }

    Vector m_low;
    Vector m_high;
    std::vector<Crossing>& m_patch;
    bool m_isAlone; ///< in the cell
    std::array<std::array<Nail, 2>, 2> m_nails;
};

/// Finds the place of the wall between a nail and the next one of its board, for a clue that there is one.
class WallFinder
{
public:
    /// `nail` leads from a grid point to the first nail, and `way` from there to the next one.
    WallFinder(NailsInSight& nails, int axis, const Place& from, GridPoint nail, GridPoint way, const Clue& clue,
        SweptPlaces* swept)
        : m_nails(nails),
          m_stock(nails.GetStock()),
          m_axis(axis),
          m_place(from),
          m_way(way),
          m_clue(clue),
          m_swept(swept)
    {
        m_place[(axis + 1) % 3] += nail.x;
        m_place[(axis + 2) % 3] += nail.y;
    }

    std::optional<Crossing> Find()
    {
        if (m_clue.wall)
            return Crossing{util::FromNewZ(m_axis, m_clue.wall->position), util::FromNewZ(m_axis, m_clue.wall->normal)};
        const qdvListSurface& board = m_stock.GetSurfaces()[m_axis];
        const GridPoint nail{m_place[(m_axis + 1) % 3], m_place[(m_axis + 2) % 3]};
        HeightsAlongWall heights(m_nails, board, nail, m_clue);
        if (!heights.IsBefore({0, 0}) || heights.IsBefore(m_way))
            return std::nullopt;
        const std::optional<Crossing> known = m_clue.mayMeet ? std::nullopt : FindAboveOrBelow();
        if (!known && !m_clue.areParallel)
            return FindSwept();
        const bool isOnTop = m_clue.lower && m_axis == 2 && m_clue.lower->normal.z > 0;
        if (!known && isOnTop && m_swept && m_swept->Knows(m_clue.lower->data->moveWord))
            return FindSweptWall(m_stock, *m_clue.upper, *m_clue.lower, *m_swept);
        if (known || !m_clue.isClear)
            return known && GetShare(known->position) < m_clue.meetingPlace ? known : std::nullopt;
        Vector position = GetPosition(m_place);
        const float start = position[m_across];
        const float end = GetPosition(GetNextPlace())[m_across];
        std::optional<Crossing> met; // by a nail somewhere
        const auto makeWall = [&](const WallPassage& passage)
        {
            position[m_across] += passage.place * (end - start);
            return Crossing{.position = position,
                .normal = util::FromNewZ(m_axis, passage.normal),
                .data = met ? met->data : nullptr};
        };
        if (const auto side = m_stock.FindInitialSide(m_across, start, end)) // a plate may be all that is left there
            return *side < m_clue.meetingPlace
                       ? std::optional(makeWall({*side, {static_cast<float>(m_way.x), static_cast<float>(m_way.y), 0}}))
                       : std::nullopt;
        if (m_clue.meetingPlace <= 1)
            return std::nullopt;
        const auto findSides = [&](GridPoint known, GridPoint way, GridPoint ahead)
        { return heights.FindSides(known, way, ahead); };
        const auto findPlace = [&](GridPoint way, GridPoint next) -> std::optional<float>
        {
            WallFinder finder(m_nails, m_axis, m_place, way, next, m_clue, m_swept);
            const std::optional<Crossing> wall = finder.FindAboveOrBelow();
            if (wall && !met)
                met = wall;
            return wall ? std::optional(finder.GetShare(wall->position)) : std::nullopt;
        };
        return makeWall(FollowWall(m_way, findSides, UprightNails::kSight, 1, findPlace));
    }

    /// Whether the wall clearly ends a film before its sides meet. Only a nail that has met the wall somewhere can tell
    /// that from a sharp ridge.
    bool IsBeforeMeetingPlace(const Crossing& wall) const
    {
        return GetShare(wall.position) < m_clue.meetingPlace - kLeastBefore;
    }

private:
    static constexpr float kLeastBefore = 0.4f; ///< in nail distances

    Vector GetPosition(const Place& place) const
    {
        const auto& axes = m_stock.GetScaling();
        return {axes[0].GetCoordinate(place[0]), axes[1].GetCoordinate(place[1]), axes[2].GetCoordinate(place[2])};
    }

    Place GetNextPlace() const
    {
        Place next = m_place;
        next[m_across] += m_way.x + m_way.y;
        return next;
    }

    float GetShare(const Vector& position) const
    {
        const float start = GetPosition(m_place)[m_across];
        return (position[m_across] - start) / (GetPosition(GetNextPlace())[m_across] - start);
    }

    /// Looks for a nail across the wall that meets it above or below. For a step it must be near: farther away, other
    /// moves may have left walls in the same plane.
    std::optional<Crossing> FindAboveOrBelow()
    {
        const qdvListSurface& board = m_stock.GetSurfaces()[m_across];
        const bool isEntry = (m_way.x + m_way.y > 0) == m_clue.isOfAir;
        const float reach = m_stock.GetScaling()[m_across].spacing / 2;
        const float middle =
            GetPosition(m_place)[m_across] + static_cast<float>(m_way.x + m_way.y) * reach - board.GetBase();
        const GridPoint first{m_place[(m_across + 1) % 3], m_place[(m_across + 2) % 3]};
        const GridPoint upwards = (m_across + 1) % 3 == m_axis ? GridPoint{1, 0} : GridPoint{0, 1};
        const std::int32_t farthest = m_clue.lower ? WallPassage::kSight : UprightNails::kSight;
        for (std::int32_t distance = 0; distance < 2 * farthest; ++distance)
        {
            const GridPoint nail = first + upwards * (distance % 2 == 0 ? -distance / 2 : distance / 2 + 1);
            const qdvSurfaceElement* const end =
                qdvBoard::FindEnd(m_nails.Find(board, nail, middle - reach, middle + reach), middle, isEntry);
            const auto isOfStep = [&] { return distance <= 1 || end->data.moveWord == m_clue.lower->data->moveWord; };
            if (!end || std::abs(end->height - middle) > reach || (m_clue.lower && !isOfStep()))
                continue;
            const Crossing wall{.position = board.ToStock(nail.x, nail.y, end->height),
                .normal = util::FromNewZ(m_across, end->data.normal),
                .data = &end->data};
            const float slope = wall.normal[m_axis] * ((distance % 2 == 0) == m_clue.isOfAir ? 1.0f : -1.0f);
            if (std::abs(slope) < kUprightWall)
                return wall;
        }
        return std::nullopt;
    }

    /// Finds the wall from the move that has left the lower surface: where the side of its tool stood beside the other.
    std::optional<Crossing> FindSwept() const
    {
        constexpr float kExact = 0.02f; // in nail distances: the wall may touch the first nail, and is so high
        const ToolWays* const ways = m_swept ? m_swept->GetWays() : nullptr;
        const ToolWays::Cut cut = ways ? ways->FindCut(m_clue.lower->data->moveWord) : ToolWays::Cut();
        if (!cut.cutter)
            return std::nullopt;
        const float least = kExact * m_stock.GetPrecision();
        const float lowest = cut.cutter->part.profile->GetHeightOfLargestRadius() + 2 * least;
        if (StaysAbove(*cut.trace, util::FromNewZ(m_axis, m_clue.upper->position), lowest - least))
            return std::nullopt;
        const Vector upwards = util::FromNewZ(m_axis, m_clue.upper->normal);
        Vector way = GetPosition(GetNextPlace()) - GetPosition(m_place);
        way[m_axis] = -Dot(way, upwards) / upwards[m_axis]; // along the higher surface
        Crossing wall{util::FromNewZ(m_axis, m_clue.upper->position)};
        for (int i = 0; i < 2; ++i) // it may be round
        {
            const float time = FindPassingTime(*cut.trace, wall.position, lowest);
            const Vector inside = FindAxisPoint(*cut.trace, time, wall.position, lowest) - wall.position;
            wall.normal = Normalized(inside);
            const float distance = Length(inside) - cut.cutter->radius;
            const float onWay = Dot(way, wall.normal);
            if (!(distance >= -kExact * onWay && distance < onWay) ||
                Dot(inside, cut.trace->GetPositionAt(time).GetAxis()) > least)
                return std::nullopt;
            wall.position += way * (distance / onWay);
        }
        const bool isLower = Dot(wall.normal, util::FromNewZ(m_axis, m_clue.lower->normal)) > kSmooth;
        return isLower ? std::nullopt : std::optional(wall);
    }

    /// Whether a place is always lower beside the tool than a height above its tip, as most are that round tips leave.
    static bool StaysAbove(const qdvToolTrace& trace, const Vector& place, float height)
    {
        const auto middle = trace.GetPositionAt(0.5f);
        const Vector way = place - middle.position;
        float reach = 0; // no other position is farther from the middle of the way
        for (const auto& end : {trace.GetStartPosition(), trace.GetEndPosition()})
            reach = std::max(
                reach, Length(end.position - middle.position) * (1 + Length(end.GetAxis() - middle.GetAxis())) +
                           Length(way) * Length(end.GetAxis() - middle.GetAxis()));
        return Dot(way, middle.GetAxis()) + reach < height;
    }

    NailsInSight& m_nails;
    const qdvExtFieldWorkpiece& m_stock;
    int m_axis;
    Place m_place;
    GridPoint m_way;
    const Clue& m_clue;
    SweptPlaces* m_swept;
    int m_across = (m_axis + (m_way.x != 0 ? 1 : 2)) % 3; ///< the axis of the way
};

/// Whether a wedge goes on beyond a wall that seems to end it. Then that wall stands above or below the wedge.
bool HasPassed(
    const BlockCrossings& crossings, std::span<const CrossingCorner> patch, const Crossing& wall, bool isOfAir)
{
    const Vector ahead = isOfAir ? -1.0f * wall.normal : wall.normal;
    const auto isBeyond = [&](const CrossingCorner& corner)
    {
        const Vector way = crossings[corner].position - wall.position;
        return Dot(way, ahead) > kLeastStep * crossings.GetStock().GetPrecision();
    };
    return std::ranges::any_of(patch, isBeyond);
}
} // namespace

bool IsEven(const BlockCrossings& crossings, std::span<const CrossingCorner> patch, float leastCosine)
{
    const float tolerance = kLeast * crossings.GetStock().GetPrecision();
    const Crossing& first = crossings[patch.front()];
    const auto goesOn = [&](const CrossingCorner& corner)
    {
        const Crossing& end = crossings[corner];
        return std::abs(Dot(first.normal + end.normal, end.position - first.position)) <= 2 * tolerance &&
               Dot(first.normal, end.normal) >= leastCosine;
    };
    return std::ranges::all_of(patch, goesOn);
}

HiddenWalls HiddenWallFinder::Find(
    const Place& cell, std::span<const CrossingCorner> patch, bool isAlone, const Place& size)
{
    const auto isRound = [&](const CrossingCorner& corner)
    { return FindRounding(*m_swept, m_crossings[corner]).has_value(); };
    if (m_swept && std::ranges::any_of(patch, isRound))
        return {};
    constexpr float kWeight = 5; // the surfaces on both sides of a wall don't meet, but the wall is where it is
    const qdvExtFieldWorkpiece& stock = m_crossings.GetStock();
    if (!stock.HasLevelNails() || IsEven(m_crossings, patch, kSmooth))
        return {};
    HiddenWalls walls;
    std::vector<Crossing> room;
    const auto findOfStep = [&](const Clue& clue, GridPoint way, WallFinder& finder)
    {
        const auto getNumber = [&](const Crossing* end) { return patch[end - room.data()].crossing; };
        const auto [known, isNew] = m_ofSteps.try_emplace({getNumber(clue.upper), getNumber(clue.lower), way.x, way.y});
        if (isNew)
            known->second = finder.Find();
        return known->second;
    };
    for (int axis = 0; axis < 3; ++axis)
    {
        const ParallelNails parallel(m_crossings, cell, size, axis, patch, isAlone, room);
        for (int i = 0; i < 8; ++i)
        {
            const GridPoint nail{i >> 2, i >> 1 & 1};
            const GridPoint next = i % 2 == 0 ? GridPoint{1 - nail.x, nail.y} : GridPoint{nail.x, 1 - nail.y};
            if (const std::optional<Clue> clue = parallel.FindClue(nail, next))
            {
                WallFinder finder(m_nails, axis, m_crossings.GetFirstPoint() + cell, nail, next - nail, *clue, m_swept);
                const std::optional<Crossing> wall =
                    clue->lower && !clue->wall ? findOfStep(*clue, next - nail, finder) : finder.Find();
                if (wall && (clue->lower || !HasPassed(m_crossings, patch, *wall, clue->isOfAir)))
                {
                    walls.planes.Add(wall->position, wall->normal * kWeight);
                    if (!clue->wall || clue->lower)
                    {
                        walls.end = wall;
                        walls.end->isExit = !clue->isOfAir && finder.IsBeforeMeetingPlace(*wall);
                    }
                }
            }
        }
    }
    return walls;
}
} // namespace Verifier::Dual
