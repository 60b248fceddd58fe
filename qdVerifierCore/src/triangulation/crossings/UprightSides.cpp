/*
 * Finds where the surface of a stock crosses the grid edges between neighbouring upright nails,
 * with the normal and the data of the surface there. For one edge and height, `Find` first tries
 * the surfaces in which the two nails end, and falls back to a wall between them, which is
 * remembered for each edge. While a wall is looked for, `IsFilled` narrows `m_level` to the
 * heights at which the wall stays the same. Sheets and slits so thin that two neighbouring nails
 * meet them at no common height are collected by `FindSheets`, and `FindSides` then cuts each of
 * them at a height.
 */
#include "qdVerifierCore/src/triangulation/crossings/UprightSides.h"

#include "qdVerifierCore/src/nails/FollowWall.h"
#include "qdVerifierCore/src/triangulation/moves/SweptCorners.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Dual
{
namespace
{
/// Keeps a place a little away from both nails. On a nail it would coincide with other places there, too.
float KeepBetween(float place)
{
    // A share of the edge: 0 becomes 0.01 and 1 becomes 0.99.
    constexpr float kMargin = 0.01f;
    return std::clamp(place, kMargin, 1 - kMargin);
}

constexpr float kStraight = 0.999f; ///< along the grid; round bars hardly are
// How much two ends may differ beyond what their slopes explain before that counts as a wall.
constexpr float kLeastWall = 0.1f;  ///< in nail distances
constexpr float kFar = std::numeric_limits<float>::infinity();
} // namespace

// An odd number of ends at or below the height means material. Each call also narrows `m_level` to
// the heights at which this nail gives the same answer, so calls matter even where the result is
// dropped.
bool UprightSides::IsFilled(Nail nail, float height)
{
    const UprightNails::Points points = m_nails.Get(nail.x, nail.y);
    std::size_t below = 0;
    // An end just at the height counts as passed: material starts at its entry and is over at its
    // exit. `GetWall` relies on this when it compares levels.
    while (below < points.size() && points[below].height <= height)
        ++below;
    if (below > 0)
        m_level.low = std::max(m_level.low, points[below - 1].height);
    if (below < points.size())
        m_level.high = std::min(m_level.high, points[below].height);
    return below % 2 != 0;
}

/// The nearest end of a nail above or below a height.
const qdvSurfaceElement* UprightSides::FindEnd(Nail nail, float height, bool isAbove)
{
    const UprightNails::Points points = m_nails.Get(nail.x, nail.y);
    const auto above =
        std::ranges::find_if(points, [height](const qdvSurfaceElement& point) { return point.height > height; });
    if (isAbove)
        return above == points.end() ? nullptr : &*above;
    // The end before the first one above, so it may be just at the height.
    return above == points.begin() ? nullptr : &above[-1];
}

/// The faces of the workspace are nearer than a nail. Stocks may have room beside them.
UprightSides::Passage UprightSides::FindWall(const Gap& gap)
{
    // Asks for nails by their offset from the filled one. Outside of the workspace there is no
    // answer, rather than an empty nail.
    const auto isFilled = [&](Nail way)
    {
        const Nail other = gap.filled + way;
        return IsInside(other) ? std::optional(IsFilled(other, gap.height)) : std::nullopt;
    };
    // The last argument is above 1 where a nail has moved to a face: with a spacing of 1 and a gap
    // of 0.25 it is 4.
    const auto [place, normal] = FollowWall(
        gap.way, AskEachNail(isFilled), UprightNails::kSight, m_nails.GetSpacing(gap.axis) / std::abs(gap.length));
    const bool isStraight = std::abs(normal[gap.axis]) > kStraight;
    const float start = GetPosition(gap.filled)[gap.axis];
    const auto side =
        isStraight ? m_nails.GetStock().FindInitialSide(gap.axis, start, start + gap.length) : std::nullopt;
    // An initial side of the stock goes before the moves, and both go before the place that the
    // nails tell. The data stays null here, as `GetWall` fills it in.
    const std::optional<Passage> swept = side ? std::nullopt : FindSwept(gap, isStraight);
    return swept.value_or(Passage{side.value_or(place), normal, nullptr});
}

/// Asks the moves for a wall that nails can't tell exactly, as it runs along the grid, or is so low that `HiddenWalls`
/// finds the rest of it, which asks the moves, too. They only know what one sees from above.
std::optional<UprightSides::Passage> UprightSides::FindSwept(const Gap& gap, bool isStraight)
{
    constexpr float kLow = 2; // in nail distances
    if (!m_swept || !m_swept->HasMoves() || !IsInside(gap.empty) || IsFilled(gap.empty, gap.height))
        return std::nullopt;
    // The filled nail has at least two ends, as it is in material at this height; so `size() - 2`
    // is the entry of its topmost piece.
    const UprightNails::Points filled = m_nails.Get(gap.filled.x, gap.filled.y);
    const UprightNails::Points empty = m_nails.Get(gap.empty.x, gap.empty.y);
    // The wall must be open to above: nothing of the empty nail is over the height, and the
    // topmost piece of the filled nail starts no higher than the empty one ends. A nail without
    // any material has no lower end to offer.
    if (empty.empty() || empty.back().height > gap.height || filled[filled.size() - 2].height > empty.back().height)
        return std::nullopt;
    if (!isStraight && filled.back().height - empty.back().height > kLow * m_nails.GetSpacing(gap.axis))
        return std::nullopt;
    const auto getTop = [&](Nail nail, const qdvSurfaceElement& end)
    {
        Crossing top{.position = GetPosition(nail), .normal = end.data.normal, .isExit = true, .data = &end.data};
        top.position.z = m_nails.GetBase() + end.height;
        return top;
    };
    const Crossing upper = getTop(gap.filled, filled.back());
    const Crossing lower = getTop(gap.empty, empty.back());
    const auto wall = FindSweptWall(m_nails.GetStock(), upper, lower, *m_swept);
    if (!wall)
        return std::nullopt;
    // Back to a share of the gap, counted from the filled nail. With that nail at 10, a length of
    // -1 and the wall at 9.7, it is 0.3.
    return Passage{(wall->position[gap.axis] - upper.position[gap.axis]) / gap.length, wall->normal, nullptr};
}

/// In pictures, the moves tell the normals of steep walls: the nails meet these once every few grooves.
Crossing UprightSides::Find(int axis, const Place& edge, float height, bool isExit)
{
    const Nail first{m_first[0] + edge[0], m_first[1] + edge[1]};
    // The gap leads from the filled nail to the empty one, so its length is negative where the
    // axis enters material. A place of 0.3 between nails at 10 and 11 is then 10.7.
    const Nail step{axis == 0, axis == 1};
    const Nail filled = isExit ? first : first + step;
    const Nail way = isExit ? step : step * -1;
    Vector position = GetPosition(filled);
    const Gap gap{axis, filled, way, filled + way, GetPosition(filled + way)[axis] - position[axis], height};
    Passage passage = FindPassage(gap, m_known[(axis * PlaceSet::kSide + edge[1]) * PlaceSet::kSide + edge[0]]);
    position[axis] += gap.length * KeepBetween(passage.place);
    position.z = m_nails.GetBase() + height;
    // Only this copy of the passage gets the other normal; the remembered wall keeps its own.
    if (m_swept && passage.data && m_swept->LightsWalls())
        passage.normal =
            m_swept->FindLightOfWall(position, passage.normal, passage.data->moveWord, m_nails.GetSpacing(axis))
                .value_or(passage.normal);
    return {.position = position, .normal = passage.normal, .isExit = isExit, .data = passage.data};
}

std::vector<UprightSides::Sheet> UprightSides::FindSheets()
{
    constexpr std::int32_t kSide = PlaceSet::kSide;
    std::array<std::array<UprightNails::Points, kSide>, kSide> nails;
    std::vector<Sheet> sheets;
    // Runs backwards, so that the next nails along both axes are already in `nails` when a nail is
    // compared with them.
    for (std::int32_t y = m_size[1] - 1; y >= 0; --y)
        for (std::int32_t x = m_size[0] - 1; x >= 0; --x)
        {
            const UprightNails::Points& nail = nails[y][x] = m_nails.Get(m_first[0] + x, m_first[1] + y);
            for (const int axis : {0, 1})
                if (const Place next = GetNext({x, y, 0}, axis); next[axis] < m_size[axis])
                    AddSheets(axis, {x, y, 0}, nail, nails[next[1]][next[0]], sheets);
        }
    return sheets;
}

void UprightSides::AddSheets(int axis, const Place& place, const UprightNails::Points& nail,
    const UprightNails::Points& next, std::vector<Sheet>& sheets) const
{
    // A surface with this normal rises by up to 8.3 nail distances from one nail to the next.
    constexpr float kSteepest = 0.12f;  // then all blocks between its nails know one of them, and chunks the sheet
    constexpr float kThinnest = 0.001f; // in nail distances: less is what rounding leaves between two tools
    const float length = m_nails.GetSpacing(axis);
    // The height times the normal's Z is the thickness across the sheet: a height of 0.01 at 0.12
    // gives 0.0012, which is enough for a length of 1.
    const auto isThick = [&](const qdvSurfaceElement& low, const qdvSurfaceElement& high)
    { return (high.height - low.height) * std::abs(low.data.normal.z) > kThinnest * length; };
    const auto goesOn = [&](const qdvSurfaceElement& from, const qdvSurfaceElement& to)
    {
        const auto getRise = [&](const qdvSurfaceElement& point)
        { return -length * point.data.normal[axis] / point.data.normal.z; };
        // The rise between the nails has to lie between those that the two normals foretell, give
        // or take `kLeastWall`. For rises of 0.75 and 1.33 at a length of 1, anything from 0.65 to
        // 1.43 will do.
        const auto [least, most] = std::minmax({getRise(from), getRise(to)});
        const float rise = to.height - from.height;
        const float steepest = std::min(std::abs(from.data.normal.z), std::abs(to.data.normal.z));
        return steepest >= kSteepest && rise >= least - kLeastWall * length && rise <= most + kLeastWall * length;
    };
    // From an even end to the next one is material, from an odd one a gap. `k` starts with the
    // same parity, so material is only paired with material. The pieces mustn't share a height,
    // else one of the nails would tell of the sheet there.
    for (std::size_t i = 0; i + 1 < nail.size(); ++i)
        for (std::size_t k = i % 2; k + 1 < next.size(); k += 2)
            if ((nail[i + 1].height < next[k].height || next[k + 1].height < nail[i].height) &&
                isThick(nail[i], nail[i + 1]) && isThick(next[k], next[k + 1]) && goesOn(nail[i], next[k]) &&
                goesOn(nail[i + 1], next[k + 1]))
                sheets.push_back({axis, place, nail.subspan(i).first<2>(), next.subspan(k).first<2>(), i % 2 != 0});
}

std::optional<std::array<Crossing, 2>> UprightSides::FindSides(const Sheet& sheet, float height) const
{
    const auto& [axis, place, sides, nextSides, isSlit] = sheet;
    const bool rises = sides[1].height < nextSides[0].height;
    const auto& [lower, upper] = rises ? std::pair(sides, nextSides) : std::pair(nextSides, sides);
    // Strictly between the two pieces, each share below lies between 0 and 1 and its divisor isn't
    // 0.
    if (height <= lower[1].height || height >= upper[0].height)
        return std::nullopt;
    const Nail nail{m_first[0] + place[0], m_first[1] + place[1]};
    const Vector start = GetPosition(nail);
    const Vector way = GetPosition(nail + Nail{axis == 0, axis == 1}) - start;
    std::array<Crossing, 2> crossings;
    for (const int i : {0, 1})
    {
        // With pieces from 1 to 1.2 and from 2 to 2.2, a height of 1.6 meets the upper side at 0.4
        // and the lower one at 0.6. Material is entered at the first and left at the second; in a
        // slit it is the other way round.
        const int side = rises ? 1 - i : i; // the upper one comes first where the sheet rises
        const float share = (height - sides[side].height) / (nextSides[side].height - sides[side].height);
        const qdvVertexData& data = (share < 0.5f ? sides : nextSides)[side].data;
        crossings[i] = {start + way * KeepBetween(share), data.normal, Crossing::kNone, (i == 1) != isSlit, &data};
        crossings[i].position.z = m_nails.GetBase() + height;
    }
    // Sides that cross each other, or that `KeepBetween` has put on the same place, leave nothing
    // between them.
    return crossings[0].position[axis] < crossings[1].position[axis] ? std::optional(crossings) : std::nullopt;
}

/// Looks at the surfaces below and above, in which the nails end.
UprightSides::Passage UprightSides::FindPassage(const Gap& gap, Known& known)
{
    if (!IsInside(gap.empty))
        return GetWall(gap, known);
    std::array<Slope, 2> ofFilled;
    std::array<Slope, 2> ofEmpty;
    for (const bool isAbove : {false, true})
    {
        // The end above in the filled nail belongs with the end below in the empty one: both are
        // tops. The other pair are undersides, and these are tried first.
        const Slope& a = ofFilled[isAbove] = FindSlope(gap, gap.filled, isAbove);
        const Slope& b = ofEmpty[!isAbove] = FindSlope(gap, gap.empty, !isAbove);
        if (const std::optional<Passage> meeting = FindMeeting(gap, a, b, isAbove))
            return *meeting;
    }
    Passage passage = GetWall(gap, known);
    const auto take = [&](const Slope& slope, float place) {
        passage = {place, slope.end->data.normal, &slope.end->data};
    };
    // Surfaces that don't meet still cut the wall. With the wall at 0.6, a top of the filled nail
    // that comes down to the height at 0.3 ends the material there; one of the empty nail that
    // reaches it at 0.8 extends the material.
    for (const Slope& slope : ofFilled)
        if (slope.place > 0 && slope.place < passage.place)
            take(slope, slope.place);
    for (const Slope& slope : ofEmpty)
        if (slope.place < 0 && slope.place + 1 > passage.place)
            take(slope, slope.place + 1);
    return passage;
}

UprightSides::Slope UprightSides::FindSlope(const Gap& gap, Nail nail, bool isAbove)
{
    Slope slope{.end = FindEnd(nail, gap.height, isAbove)};
    if (!slope.end || std::abs(slope.end->data.normal.z) < kUprightWall)
        return slope;
    const Vector& normal = slope.end->data.normal;
    // How far the surface drops from the filled nail to the empty one. The place counts from the
    // slope's own nail, so it is negative towards the filled one: with a fall of 0.75, an end 0.3
    // above the height gives 0.4, and one 0.15 below gives -0.2.
    slope.fall = gap.length * normal[gap.axis] / normal.z;
    if (slope.fall != 0)
        slope.place = (slope.end->height - gap.height) / slope.fall;
    return slope;
}

/// Surfaces that meet between the nails fall no more than the steeper one of them. Else there is a wall.
std::optional<UprightSides::Passage> UprightSides::FindMeeting(
    const Gap& gap, const Slope& a, const Slope& b, bool isAbove)
{
    // Positive for tops and negative for undersides. It is 0 only if an end is missing, as the
    // height lies between the two.
    const float fall = a.end && b.end ? a.end->height - b.end->height : 0;
    const float most = isAbove ? std::max(a.fall, b.fall) : -std::min(a.fall, b.fall);
    if (fall == 0 || std::abs(fall) > std::max(most, 0.0f) + kLeastWall * std::abs(gap.length))
        return std::nullopt;
    const bool isKnownByA = a.place >= 0 && a.place <= 1;
    const bool isKnownByB = b.place >= -1 && b.place <= 0;
    const bool isNearA = std::abs(a.end->height - gap.height) < std::abs(b.end->height - gap.height);
    // If just one surface reaches the height within the gap, it decides; otherwise the one whose
    // end is nearer in height.
    const bool isOfA = isKnownByA == isKnownByB ? isNearA : isKnownByA;
    const qdvVertexData& data = (isOfA ? a : b).end->data;
    // Neither slope gets there, so a straight line joins the ends: 0.05 above and 0.15 below give
    // 0.25.
    if (!isKnownByA && !isKnownByB)
        return Passage{(a.end->height - gap.height) / fall, data.normal, &data};
    return Passage{isOfA ? a.place : b.place + 1, data.normal, &data};
}

const UprightSides::Passage& UprightSides::GetWall(const Gap& gap, Known& known)
{
    // The level includes its low end but not its high one, just as `IsFilled` counts.
    if (known.wall.data && known.level.low <= gap.height && gap.height < known.level.high)
        return known.wall;
    m_level = {-kFar, kFar};
    // Called for `m_level` only. Beyond the workspace no other nail is asked, so without this the
    // wall would count for all heights.
    IsFilled(gap.filled, gap.height);
    if (IsInside(gap.empty))
        known.wall = FindWall(gap);
    else
        known.wall = {0, {static_cast<float>(gap.way.x), static_cast<float>(gap.way.y), 0}, nullptr};
    // Must come after the wall is assigned, which resets the data to null. Data that isn't null
    // also marks the wall as known.
    known.wall.data = &m_nails.FindWallData(gap.filled, gap.empty, gap.height);
    known.level = m_level;
    return known.wall;
}
} // namespace Verifier::Dual
