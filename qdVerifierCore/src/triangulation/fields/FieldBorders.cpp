#include "qdVerifierCore/src/triangulation/fields/FieldBorders.h"

#include "meshes/MeshTolerances.h"
#include "qdVerifierCore/src/triangulation/moves/SweptSection.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "settings/qdDebugSettings.h"

#include <array>
#include <ranges>
#include <tuple>

namespace Verifier
{
namespace
{
using Point = FieldBorders::Point;
using Spot = SweptSection::Spot;

constexpr std::int32_t kSight = 2; ///< with less, the field is a finer part: cells beside it must get the same result

/// Returns the level direction across the edge in which two surfaces meet between two nails.
Point GetBorderNormal(const Point& a, const Point& b, const Point& way)
{
    const Point turn = Normalized(Point{b.x * a.z - a.x * b.z, b.y * a.z - a.y * b.z, 0});
    return Dot(turn, way) < 0 ? turn * -1.0f : turn;
}

FieldBorders::Line::Place ToLine(const Spot& spot)
{
    return {{spot.share, 0, spot.place.height}, spot.place.normal};
}

/// How far the plane of the first place passes above the second one, and the plane of the second one above the first.
std::pair<float, float> GetGaps(const FieldBorders::UncutEnd& a, const FieldBorders::UncutEnd& b, const Point& way)
{
    const float fall = a.height - b.height;
    return {fall - SweptSection::GetFall(a.normal, way), SweptSection::GetFall(b.normal, way) - fall};
}

/// Whether the uncut stock had a wall between two places, not just an edge.
bool HasWall(const FieldBorders::UncutEnd& a, const FieldBorders::UncutEnd& b, const Point& way, float lowest)
{
    const auto [aboveB, aboveA] = GetGaps(a, b, way);
    return aboveA * aboveB < 0 && std::min(std::abs(aboveA), std::abs(aboveB)) > lowest;
}

/// Follows a smooth surface between two places, as a parabola that both planes touch. Returns how much of its turn is
/// done at a share of the way, and how far it is above the straight line there.
std::pair<float, float> FindTurn(
    const FieldBorders::UncutEnd& a, const FieldBorders::UncutEnd& b, const Point& way, float share)
{
    const auto [aboveB, aboveA] = GetGaps(a, b, way);
    if (!(aboveA * aboveB > 0))
        return {share, 0};
    const float meeting = aboveA / (aboveA + aboveB); // of the planes: a share of the way
    const float turn = share / (meeting + std::sqrt(meeting * meeting + (1 - 2 * meeting) * share));
    return {turn, 2 * turn * (1 - turn) * meeting * aboveB};
}
} // namespace

FieldBorders::FieldBorders(const qdvHeightField2d& field, GridPoint first, const qdvHeightField2d::Scaling& x,
    const qdvHeightField2d::Scaling& y, float lowestWall, std::int32_t sight, const GridPart<Dual::SurfaceKind>& kinds,
    const Dual::KindFinder& findKind, const FieldBorders* whole)
    : m_field(field),
      m_first(first),
      m_axisX(x),
      m_axisY(y),
      m_start(x.start, y.start, field.GetBase()),
      m_spacing(field.GetAxisX().spacing, field.GetAxisY().spacing, 0),
      m_kinds(kinds),
      m_findKind(findKind),
      m_leastHeight(
          std::max(cadcam::kMeshPrecision<float>, std::abs(field.GetBase()) * std::numeric_limits<float>::epsilon())),
      m_leastTurn(qdDebugSettings::GetEdgesThreshold()),
      m_lowestWall(lowestWall),
      m_sight(sight),
      m_leastBend(std::min(m_lowestWall, std::sqrt(m_leastTurn) / 8 * field.GetAxisX().spacing)),
      m_whole(whole)
{
    const auto* const stock =
        dynamic_cast<const VerifierUtil::qdvInitStockCylinder*>(m_field.GetInitialGeometry().Get());
    if (stock && std::abs(stock->GetAxis().z) >= 1 - kUprightWall * kUprightWall)
        m_round = {{stock->GetBasePoint().x, stock->GetBasePoint().y, field.GetBase()}, std::abs(stock->GetRadius())};
}

std::int32_t FieldBorders::FindChunkBeside(GridPoint nail) const
{
    constexpr std::array<GridPoint, 8> kBeside{{{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}}};
    const auto filled = std::ranges::find_if(kBeside, [&](GridPoint way) { return IsFilled(nail + way); });
    return filled == kBeside.end() ? qdvVertexData::kNone : m_field.GetChunkId(GetIndex(nail + *filled));
}

qdvVertexData FieldBorders::WithMove(qdvVertexData data, std::uint32_t moveWord)
{
    if (data.moveWord == moveWord)
        return data;
    data.moveWord = moveWord;
    data.SetFlags(qdvVertexData::FlagMarked, data.GetPart() > 0); // mostly those that mustn't touch anything
    return data;
}

FieldBorders::End FieldBorders::GetKnownEnd(GridPoint nail) const
{
    const Point own = GetOwnNormal(nail);
    const auto mayBeOnRidge = [&](GridPoint way)
    { return Bends(nail, way) && IsSharp(GetOwnNormal(nail - way), GetOwnNormal(nail + way)); };
    if (m_sight < kSight || !(mayBeOnRidge({1, 0}) || mayBeOnRidge({0, 1})))
        return {nail, own};
    const auto findBeside = [&](GridPoint way) -> std::optional<SweptSection::Beside>
    {
        const GridPoint next = nail + way;
        if (!Bends(nail, way) || GetHeight(next) == 0)
            return std::nullopt;
        const bool isOther = GetKind(next) != GetKind(nail);
        if (isOther && !(own.z < 1 && GetHeight(next) >= GetHeight(nail) && IsLevel(next)))
            return std::nullopt; // a bevel with a colour of its own belongs to the ridge only beside a level top
        return SweptSection::Beside{GetStep(nail, next), GetOwnNormal(next), nullptr, isOther};
    };
    const auto getTurn = [&](GridPoint way) { return GetOwnNormal(nail + way) - GetOwnNormal(nail - way); };
    const auto turnsOn = [&](GridPoint way) // whether it is a round crest, which turns on beyond the next nails
    {
        return Bends(nail, way) && IsFilled(nail + way * 2) && IsFilled(nail - way * 2) &&
               Dot(getTurn(way * 2) - getTurn(way) * 1.3f, getTurn(way)) > 0;
    };
    const auto findSide = [&](float widest)
    { return SweptSection::FindSideOfRidge(own, widest * m_spacing.x, m_leastTurn, findBeside); };
    auto side = findSide(1.2f); // small roundings count as edges
    if (side && (turnsOn({1, 0}) || turnsOn({0, 1})))
        side = findSide(0.9f);
    return {nail, side && !side->isOther ? side->normal : own};
}

/// On round surfaces and scallops, the normal turns as much from either nail to the one beyond. At a crease it doesn't.
bool FieldBorders::HasCrease(GridPoint a, GridPoint b) const
{
    constexpr float kLeast = 0.01f;
    const auto getTurn = [&](GridPoint from, GridPoint to)
    {
        const bool isInFace = IsInField(from) && IsInField(to) && GetKind(from) == GetKind(to);
        return isInFace ? GetOwnNormal(to) - GetOwnNormal(from) : Point();
    };
    const Point before = getTurn(a + a - b, a);
    const Point behind = getTurn(b, b + b - a);
    return Length(GetOwnNormal(b) - GetOwnNormal(a) - (before + behind) / 2) > kLeast + Length(before) + Length(behind);
}

/// Whether two nails end in one round hollow, as ball mills leave, where light changes evenly. In a circle, both
/// normals are as far from the chord.
bool FieldBorders::IsInHollow(GridPoint a, GridPoint b) const
{
    constexpr float kMostOff = 0.1f; // share of the turn
    const Point turn = GetOwnNormal(b) - GetOwnNormal(a);
    const Point chord = GetStep(a, b);
    const float off = Dot(chord, GetOwnNormal(a) + GetOwnNormal(b));
    return Dot(chord, turn) < 0 && std::abs(off) < kMostOff * Length(chord) * Length(turn);
}

/// The last condition finds bends without an edge, as where a wall ends in a fillet.
bool FieldBorders::IsBetween(GridPoint a, GridPoint b) const
{
    if (GetHeight(a) == 0 || GetHeight(b) == 0)
        return GetHeight(a) != GetHeight(b);
    if (GetKind(a) != GetKind(b))
        return true;
    if (AreOnSteps(a, b))
        return true;
    if (IsOneFloor(a, b))
        return false;
    if (!Bends(a) && !Bends(b))
        return IsSharp(GetOwnNormal(a), GetOwnNormal(b));
    const End from = GetKnownEnd(a);
    const End to = GetKnownEnd(b);
    const float distance = Length(GetWay(b - a)) / m_spacing.x; // diagonals of cells are longer than their edges
    return IsSharp(from.normal, to.normal) || IsWall(from, to) ||
           (Length(GetStep(a, b)) * Length(to.normal - from.normal) > 3 * m_lowestWall * distance && !IsInHollow(a, b));
}

bool FieldBorders::MayHideWall(std::initializer_list<GridPoint> nails, const ToolWays* ways) const
{
    if (!ways)
        return false;
    const auto getMove = [this](GridPoint nail) { return GetData(nail).moveWord; };
    const auto [first, last] = std::ranges::minmax(nails, {}, getMove);
    const auto isOnFloor = [&, last = last](GridPoint nail) { return IsOneFloor(nail, last); };
    if (getMove(first) == getMove(last) || !std::ranges::all_of(nails, isOnFloor))
        return false;
    const ToolWays::Cut cut = ways->FindCut(getMove(last));
    if (cut.pieces.empty())
        return false;
    std::array<Point, 3> places;
    const Point above{0, 0, GetHeight(last) + m_lowestWall};
    std::ranges::transform(nails, places.begin(), [&](GridPoint nail) { return GetFoot(nail) + above; });
    return !ways->HavePassed(std::span(places).first(nails.size()), cut);
}

/// At a wall, the upper nail ends above the other's plane, the lower one below. At an edge, both above, or both below.
bool FieldBorders::IsWall(const End& a, const End& b) const
{
    const Point way = GetStep(a.nail, b.nail);
    const float fromA = Dot(way, a.normal);
    const float fromB = Dot(way, b.normal);
    return fromA * fromB > 0 && std::min({std::abs(way.z), std::abs(fromA), std::abs(fromB)}) > m_lowestWall;
}

/// If no moves tell more, the surfaces of both nails go on as planes, up to an edge where they meet, or else a wall.
FieldBorders::Line FieldBorders::Find(GridPoint a, GridPoint b, SweptPlaces& swept) const
{
    const auto [upper, lower] = IsUpper(a, b) ? std::pair(a, b) : std::pair(b, a);
    if (GetHeight(upper) == 0)
        return {};
    if (const std::optional<Line> line = FindSwept(upper, lower, swept))
        return *line;
    const bool isFilled = GetHeight(lower) > 0;
    const End top{upper, GetNormal(upper)};
    const End foot{lower, GetNormal(lower)};
    const Point way = GetWay(lower - upper);
    const float fall = GetHeight(upper) - GetHeight(lower);
    const float topFall = SweptSection::GetFall(top.normal, way);
    const float footFall = SweptSection::GetFall(foot.normal, way);
    const float above = fall - footFall;
    const float below = fall - topFall;
    const bool isBorder = above * below < 0 && GetKind(upper) != GetKind(lower) && HasCrease(upper, lower);
    if (isFilled && !isBorder && (std::max(above, below) <= 0 || IsSmooth(top, foot)))
        return MakeSmoothLine(top, foot);
    if (std::min(above, below) > m_lowestWall)
    {
        const auto [share, normal] = FollowWall(upper, lower);
        const float rise = isFilled ? 0 : m_spacing.x; // up to a side of the stock, the surface may rise
        const Line::Place rim{
            {share, 0, GetHeight(upper) - std::clamp(topFall * share, -rise, m_spacing.x)}, top.normal};
        const Line::Place root{{share, 0, GetHeight(lower) + footFall * (1 - share)}, foot.normal};
        return MakeLine(upper, lower, normal, {rim, rim}, {root, root}, true);
    }
    const float share = std::clamp(above / (topFall - footFall), 0.0f, 1.0f);
    const Line::Place rim{{share, 0, GetHeight(upper) - topFall * share}, top.normal};
    const Line::Place root{rim.position, foot.normal};
    return MakeLine(upper, lower, GetBorderNormal(top.normal, foot.normal, way), {rim, rim}, {root, root}, false);
}

/// Makes the line where one surface goes through both nails, but changes its kind between them.
FieldBorders::Line FieldBorders::MakeSmoothLine(const End& top, const End& foot) const
{
    if (GetKind(top.nail) == GetKind(foot.nail))
        return {};
    const auto [share, normal] = FollowKind(top.nail, foot.nail);
    const Line::Place shared{{share, 0, std::lerp(GetHeight(top.nail), GetHeight(foot.nail), share)},
        Normalized(top.normal * (1 - share) + foot.normal * share)};
    return MakeLine(top.nail, foot.nail, normal, {shared, shared}, {shared, shared}, true);
}

/// The surface between two nails, as the moves tell it.
struct FieldBorders::Course
{
    GridPoint upper;
    GridPoint lower;
    const SweptSection& section;
    SweptSection::Spot start;
    SweptSection::Spot end;
    std::optional<SweptSection::Breaks> breaks;
    SweptSection::MoveFinder isOfFoot{}; ///< whether a move has left the lower nail's kind; empty without kinds
    bool hasFin = false;                 ///< whether something stands up between the nails

    std::size_t FindChange(float from) const { return isOfFoot ? section.FindChange(from, isOfFoot) : 0; }
};

FieldBorders::UncutEnd FieldBorders::GetUncut(GridPoint nail) const
{
    constexpr float kWall = 1e-5f; // as in `GetOwnNormal`
    if (!IsInField(nail))
        return {0, kUp};
    const auto [height, normal] = m_field.GetUncut(GetIndex(nail));
    if (GetHeight(nail) > height + m_lowestWall) // tools have added material, and others may have cut it since
        return {GetFullHeight(), kUp};
    return {height > m_leastHeight ? height : 0, normal.z < kWall ? kUp : Normalized(normal)};
}

/// Finds the uncut stock at a share of the way between two of its points. As in `Find`, both surfaces go on as planes
/// up to an edge where they meet, or else to a wall. That stands halfway.
FieldBorders::UncutEnd FieldBorders::FindUncut(
    const UncutEnd& a, const UncutEnd& b, const Point& way, float share) const
{
    const bool hasA = a.height > 0;
    const bool hasB = b.height > 0;
    if (!hasA && !hasB)
        return a;
    const auto [least, most] = std::minmax({hasA ? a.height : b.height, hasB ? b.height : a.height});
    const auto goOn = [&, least = least, most = most](const UncutEnd& from, float share) -> UncutEnd
    {
        const float height = from.height - SweptSection::GetFall(from.normal, way * share);
        const float beyond = m_spacing.x / 2; // steep planes would lead far away
        return {std::clamp(height, least - beyond, most + beyond), from.normal};
    };
    if (!hasA || !hasB)
        return hasA ? goOn(a, share) : goOn(b, share - 1);
    const bool isWall = HasWall(a, b, way, m_lowestWall);
    if (!isWall && !IsSharp(a.normal, b.normal))
    {
        const auto [turn, rise] = FindTurn(a, b, way, share);
        return {std::lerp(a.height, b.height, share) + rise, Normalized(a.normal * (1 - turn) + b.normal * turn)};
    }
    const UncutEnd fromA = goOn(a, share);
    const UncutEnd fromB = goOn(b, share - 1);
    const bool isOfA = isWall ? share < 0.5f : (fromA.height < fromB.height) == (GetGaps(a, b, way).first > 0);
    return isOfA ? fromA : fromB;
}

FieldBorders::UncutEnd FieldBorders::FindUncut(const Point& foot) const
{
    if (m_whole)
        return m_whole->FindUncut(foot);
    const Point way = foot - GetFoot({0, 0});
    const float x = std::clamp(way.x / m_spacing.x, 0.0f, static_cast<float>(m_axisX.count - 1));
    const float y = std::clamp(way.y / m_spacing.y, 0.0f, static_cast<float>(m_axisY.count - 1));
    const GridPoint nail{static_cast<std::int32_t>(x), static_cast<std::int32_t>(y)};
    const auto findInRow = [&](std::int32_t row)
    {
        const GridPoint first{nail.x, row};
        return FindUncut(GetUncut(first), GetUncut(first + GridPoint{1, 0}), {m_spacing.x, 0, 0}, x - std::floor(x));
    };
    const auto [height, normal] =
        FindUncut(findInRow(nail.y), findInRow(nail.y + 1), {0, m_spacing.y, 0}, y - std::floor(y));
    return {height > 0 ? Limit(height) : 0, normal};
}

/// Finds the line as the moves tell it: over an edge, down a wall, or down a flank between two edges.
std::optional<FieldBorders::Line> FieldBorders::FindSwept(GridPoint upper, GridPoint lower, SweptPlaces& swept) const
{
    using Place = SweptPlaces::Place;
    if (!swept.GetWays())
        return std::nullopt;
    const auto uncutWall = FindUncutWall(upper, lower);
    const auto isKnown = [&](GridPoint nail)
    { return GetData(nail).HasMove() ? swept.Knows(GetData(nail).moveWord) : GetHeight(nail) > 0; };
    if (!isKnown(upper) || !(uncutWall || isKnown(lower)))
        return std::nullopt;
    const float uncutTop = swept.GetUncutTop() - m_field.GetBase();
    const bool wasFlat = uncutTop < SweptPlaces::kUnknown;
    const Point foot = GetFoot(upper);
    const Point way = GetFoot(lower) - foot;
    const UncutEnd flat{uncutTop, kUp};
    const UncutEnd uncutFrom = wasFlat ? flat : FindUncut(foot);
    const UncutEnd uncutTo = wasFlat ? flat : FindUncut(foot + way);
    const bool hadWall = HasWall(uncutFrom, uncutTo, way, m_lowestWall);
    if (!m_whole && !GetData(lower).HasMove() && (hadWall || IsSharp(uncutFrom.normal, uncutTo.normal)))
        return std::nullopt; // it ends at an edge or a wall of its own, which nails around tell better
    const auto findUncut = [&](float share) -> Place
    {
        const auto [height, normal] = wasFlat ? flat : FindUncut(uncutFrom, uncutTo, way, share);
        return {height, normal};
    };
    SweptSection section(swept, foot, way, findUncut,
        {m_leastTurn, m_lowestWall, uncutWall ? uncutWall->place : 2, m_findKind != nullptr});
    const auto getPlace = [&](GridPoint nail) -> Place {
        return {GetHeight(nail), GetOwnNormal(nail), {}, GetData(nail).HasMove() ? GetData(nail).moveWord : 0};
    };
    if (!section.Correct(getPlace(upper), getPlace(lower)) || (!wasFlat && !uncutWall && section.IsUncut()))
        return std::nullopt;
    const Point from = GetKnownEnd(upper).normal;
    const Point to = GetKnownEnd(lower).normal;
    Course course{upper, lower, section, {0, section.GetStart()}, {1, section.GetEnd()}, section.FindBreaks(from, to)};
    const auto& breaks = course.breaks;
    if (!m_whole && hadWall && breaks && breaks->highest.from <= 0.5f && breaks->highest.to >= 0.5f)
        return std::nullopt; // the same wall
    course.start.place.normal = from;
    course.end.place.normal = to;
    if (m_findKind)
        course.isOfFoot = [this, lower](std::uint32_t moveWord)
        { return m_findKind(GetData(lower, moveWord), GetTop(lower)) == GetKind(lower); };
    course.hasFin = breaks && breaks->first.behind.height > breaks->first.before.height + m_lowestWall;
    const bool isSmooth =
        !breaks || (!course.hasFin && breaks->first.to < breaks->last.to && GetHeight(lower) > 0 &&
                       IsSmooth({upper, from}, {lower, to}) &&
                       !section.HasGroove(course.start, section.FindBend(course.start, course.end), course.end));
    return isSmooth ? MakeSmoothLine(course) : MakeBorder(course);
}

std::optional<std::pair<float, float>> FieldBorders::FindLevels(GridPoint upper, GridPoint lower) const
{
    constexpr std::int32_t kFar = 12;
    constexpr float kWall = 0.7f;       // walls have normals with a smaller Z, floors beside them don't
    constexpr float kAlike = 0.9f;      // cosine of the angle between parts of one wall
    constexpr float kMostWrong = 0.36f; // share of nails in the wrong colour; half of them if the border runs downhill
    const Point normal = GetOwnNormal(upper);
    const bool isSteep = m_sight >= kFar && normal.z < kWall && Dot(GetOwnNormal(lower), normal) > kAlike &&
                         GetHeight(lower) > 0 && IsSteep(upper, lower);
    std::vector<std::pair<float, bool>> ends; // heights beside the border, and whether they have the lower one's colour
    const auto isLike = [&](GridPoint nail, GridPoint other)
    { return m_kinds.Contains(nail) && GetKind(nail) == GetKind(other) && IsFilled(nail); };
    for (GridPoint nail = upper - GridPoint{kFar, kFar}; isSteep && nail.y <= upper.y + kFar; ++nail.y)
        for (nail.x = upper.x - kFar; nail.x <= upper.x + kFar; ++nail.x)
            if (isLike(nail, upper))
                for (const GridPoint next :
                    {nail + GridPoint{1, 0}, nail + GridPoint{0, 1}, nail - GridPoint{1, 0}, nail - GridPoint{0, 1}})
                    if (isLike(next, lower) && Dot(GetOwnNormal(nail), normal) > kAlike)
                        ends.insert(ends.end(), {{GetHeight(nail), false}, {GetHeight(next), true}});
    std::ranges::sort(ends);
    const auto middle = ends.begin() + std::ssize(ends) / 2;
    const auto wrong = std::count_if(middle, ends.end(), [](const auto& end) { return end.second; });
    const bool isLong = std::ssize(ends) >= 2 * kFar; // else it may run around a crumb of colour
    return isLong && wrong < kMostWrong * (ends.end() - middle)
               ? std::optional(std::pair(middle[-1].first, middle->first))
               : std::nullopt;
}

/// Makes the line where the surface only bends, or changes its kind. On a level face, on a steep wall or along a bend,
/// the border is where one move's surface ends. Elsewhere the rows of both tools mix, and it follows the nails around.
FieldBorders::Line FieldBorders::MakeSmoothLine(const Course& course) const
{
    const auto& [upper, lower, section, start, end, breaks, isOfFoot, hasFin] = course;
    if (GetHeight(lower) > 0 && GetKind(upper) == GetKind(lower))
    {
        const Line::Place bend = ToLine(section.FindBend(start, end));
        return bend.position.x == 0 ? Line() : MakeLine(upper, lower, {}, {bend, bend}, {bend, bend}, false, false);
    }
    const auto [share, normal] = FollowKind(upper, lower);
    constexpr float kBend = 0.94f; // cosine of the least angle of such a bend
    const auto at = [&](float share) -> SweptSection::Break {
        return {share, share, section.GetNearest(share), section.GetNearest(share)};
    };
    const auto levels = FindLevels(upper, lower);
    SweptSection::Break change = at(share);
    if (const std::size_t last = course.FindChange(0); last > 0)
        if (const auto exact = section.GetChange(last, isOfFoot);
            m_sight < kSight || IsLevel(upper) || IsSteep(upper, lower) ||
            Dot(exact.before.normal, exact.behind.normal) <= kBend)
            change = exact;
    if (levels && (change.before.height < levels->first || change.behind.height > levels->second))
    {
        const float level = change.before.height < levels->first ? levels->first : levels->second;
        const auto isAbove = [&](int i) { return section.GetNearest(i / 64.0f).height > level; };
        change = at(*std::ranges::partition_point(std::views::iota(0, 64), isAbove) / 64.0f);
    }
    const Spot rim{change.to, change.before};
    Spot root = rim;
    root.place.normal = change.behind.normal; // a bend too blunt for an edge is lit as one, too
    return MakeLine(upper, lower, normal, {ToLine(rim), ToLine(section.FindBend(rim, start))},
        {ToLine(root), ToLine(section.FindBend(root, end))}, true);
}

FieldBorders::Line FieldBorders::MakeBorder(const Course& course) const
{
    constexpr float kNarrow = 0.25f; // nail distances: a narrower floor or flank is shown as an edge
    constexpr float kLow = 2;        // nail distances: the crest between two passes is less wide
    constexpr float kLowStep = 20;   // times the lowest wall: narrow ledges above and below lower steps aren't shown
    constexpr float kHigh = 20;      // nail distances: below such a fall, a third colour may lie between the nails
    constexpr float kSteep = 0.65f;  // how far the surface of a slope looks to the side, at least
    const auto& [upper, lower, section, start, end, breaks, isOfFoot, hasFin] = course;
    const auto& [first, highest, last] = *breaks;
    const bool isOne = first.to >= last.to;
    const bool isOpening = !isOne && last.isWall && IsSharp(section.FindInside(highest), section.FindInside(last));
    const auto& wall = isOpening ? last : highest; // where a slot opens in a wall, the wall goes on beside it
    const Point way = GetFoot(lower) - GetFoot(upper);
    const bool isHollow =
        SweptSection::GetFall(first.before.normal, way) > SweptSection::GetFall(last.behind.normal, way);
    const float across =
        isHollow ? Dot(GetBorderNormal(first.before.normal, last.behind.normal, way), way) : Length(way);
    const float width = std::hypot((last.to - first.from) * across, first.before.height - last.behind.height);
    const bool isEdge = isOne ? !wall.isWall : width <= kNarrow * m_spacing.x;
    Spot rim{(first.from + first.to) / 2, first.before};
    Spot root{(last.from + last.to) / 2, last.behind};
    if (isEdge)
    {
        const float share = isHollow ? 0.5f : 0; // a narrow floor gets its edge in the middle
        rim.share = root.share = std::lerp(first.from, last.to, share);
        rim.place.height = root.place.height = std::lerp(rim.place.height, root.place.height, share);
    }
    const Spot topBend = section.FindBend(rim, start);
    const Spot footBend = section.FindBend(root, end);
    const Line::End top{ToLine(rim), ToLine(topBend)};
    const Line::End foot{ToLine(root), ToLine(footBend)};
    const bool isUncut = !isEdge && wall.behind.moveWord == 0; // the side of a round stock, for one
    const Point normal = isEdge
                             ? GetBorderNormal(section.Light(rim).place.normal, section.Light(root).place.normal, way)
                         : isUncut ? FollowWall(upper, lower).normal
                                   : section.FindInside(wall);
    Line line = MakeLine(upper, lower, normal, top, foot, isUncut && !m_round);
    line.isRidge = !isHollow && GetKind(upper) == GetKind(lower) && width < kLow * m_spacing.x &&
                   Dot(rim.place.normal, normal) > kSteep;
    if (!isEdge && !isUncut)
        line.moveWord = wall.behind.moveWord;
    const bool isOnSlope = IsOnSlope(upper, lower);
    const bool mayBeFine = isOnSlope || !m_findKind; // a single wall that leans may show other colours
    const float lowStep = isOnSlope ? kLowStep * m_lowestWall : 0;
    const bool isFine = // such steps are shown as one wall
        m_sight < kSight ? AreOnSteps(upper, lower)
                         : (AreOnSteps(upper, lower) || section.IsBetweenSteps()) && mayBeFine &&
                               section.HasOnlyLowSteps(first, last, line.normal, lowStep);
    const bool hasLedge = isOpening || (!isFine && (last.from - first.to) * Dot(line.normal, way) > m_lowestWall);
    const bool mayHaveOther = !isEdge || IsSteep(upper, lower, kHigh); // between rim and foot, where no nail ends
    const bool isRough =
        (!isEdge && hasLedge) || (mayHaveOther && GetHeight(lower) > 0 && course.FindChange(root.share) > 0);
    const bool hasFloor = isEdge && isHollow; // too narrow for a line of its own
    line.hasMore =
        hasFin || isRough || (!isOne && (hasFloor || section.HasGroove({first.to, last.behind}, footBend, end)));
    return line;
}

/// Finds where two kinds meet, from the nails around; halfway if the kinds change from nail to nail there.
WallPassage FieldBorders::FollowKind(GridPoint upper, GridPoint lower) const
{
    const auto isLike = [&](GridPoint nail, GridPoint other)
    { return IsInField(nail) && GetKind(nail) == GetKind(other); };
    if (!isLike(upper + upper - lower, upper) || !isLike(lower + lower - upper, lower) || isLike(upper, lower))
        return {0.5f, {}};
    return Verifier::FollowWall(lower - upper,
        AskEachNail([&](GridPoint way)
            { return IsInField(upper + way) ? std::optional(isLike(upper + way, upper)) : std::nullopt; }),
        m_sight);
}

/// Makes the line from the ends of the surfaces on both sides. Their `position.x` is a share of the way from the upper
/// nail to the lower one, and `position.z` the height above the base. The foot is never higher than the top.
FieldBorders::Line FieldBorders::MakeLine(GridPoint upper, GridPoint lower, const Point& normal, Line::End top,
    Line::End foot, bool isFollowed, bool isBorder) const
{
    constexpr float kMargin = 0.02f; // share of the way: borders at a nail itself would meet there
    const GridPoint way = lower - upper;
    foot.position.z = std::min(foot.position.z, top.position.z);
    const auto toField = [&](GridPoint nail, Point& position)
    {
        const float height = GetHeight(nail) == 0 ? 0 : Limit(position.z);
        const float share = std::clamp(position.x, kMargin, 1 - kMargin);
        const float x = upper.x + way.x * share; // rounded like the places of finer nails, which may end there, too
        const float y = upper.y + way.y * share;
        position = Point(m_spacing.x * x, m_spacing.y * y, height) + m_start;
    };
    for (const auto& [nail, end] : {std::pair(upper, &top), {lower, &foot}})
    {
        toField(nail, end->position);
        toField(nail, end->bend.position);
        if (GetHeight(nail) == 0)
            *end = Line::End{*end, *end};
    }
    qdvBoard::Room room;
    const float middle = (top.position.z + foot.position.z) / 2 - m_field.GetBase();
    const auto wall = m_field.FindWallData(m_field.ReadNail(GetIndex(upper), room), GetIndex(lower), middle);
    return {top, foot, normal, wall.moveWord, isBorder, isFollowed};
}

/// Finds where the side of a round stock passes between two nails; nothing if it doesn't.
std::optional<WallPassage> FieldBorders::FindUncutWall(GridPoint upper, GridPoint lower) const
{
    if (GetHeight(lower) > 0 || !m_round)
        return std::nullopt;
    const auto& [middle, radius] = *m_round;
    const Point inside = GetFoot(upper) - middle;
    const Point way = GetFoot(lower) - GetFoot(upper);
    const float square = Dot(way, way);
    const float nearest = -Dot(inside, way) / square; // to the middle
    const float share = nearest + std::sqrt(nearest * nearest + (radius * radius - Dot(inside, inside)) / square);
    if (!(share >= 0 && share <= 1))
        return std::nullopt;
    return WallPassage{share, Normalized(inside + way * share)};
}

/// Finds where a wall passes between two nails: the side of a round stock exactly, others from the nails around.
WallPassage FieldBorders::FollowWall(GridPoint upper, GridPoint lower) const
{
    if (const auto uncut = FindUncutWall(upper, lower))
        return *uncut;
    const GridPoint next = lower - upper;
    const auto findSides = [&](GridPoint from, GridPoint way, GridPoint ahead) -> std::optional<std::array<bool, 2>>
    {
        const GridPoint nail = upper + from;
        const GridPoint next = nail + ahead;
        if (!IsInField(next) || !IsInField(next + way))
            return std::nullopt;
        const float middle = (GetHeight(nail) + GetHeight(nail + way)) / 2;
        return std::array{GetHeight(next) > middle, GetHeight(next + way) > middle};
    };
    return Verifier::FollowWall(next, findSides, m_sight);
}

float FieldBorders::GoOn(const Line::Place& from, const Point& to) const
{
    const Point way{to.x - from.position.x, to.y - from.position.y, 0};
    const float fall = std::max(SweptSection::GetFall(from.normal, way), -m_spacing.x); // walls would end far above
    return m_field.GetBase() + Limit(from.position.z - m_field.GetBase() - fall);
}

bool FieldBorders::IsSaddle(GridPoint cell) const
{
    const auto [lower, upper] = std::minmax({GetHeight(cell), GetHeight(cell + GridPoint{1, 1})});
    const auto [low, high] = std::minmax({GetHeight(cell + GridPoint{1, 0}), GetHeight(cell + GridPoint{0, 1})});
    return lower > high || low > upper;
}

/// Among fine steps, the surface falls the way that the nail's normal looks, but as steeply as the nails around do.
FieldBorders::Point FieldBorders::GetNormal(GridPoint nail) const
{
    const Point known = GetKnownEnd(nail).normal;
    if (m_sight < kSight || known == kUp || known.z < SweptPlaces::kWall)
        return known;
    const GridPoint way =
        std::abs(known.x) > std::abs(known.y) ? GridPoint{known.x > 0 ? 1 : -1, 0} : GridPoint{0, known.y > 0 ? 1 : -1};
    const auto getFall = [&](GridPoint from)
    { return IsFilled(from) && IsFilled(from + way) ? GetHeight(from) - GetHeight(from + way) : 0; };
    const auto [least, most] = std::minmax({getFall(nail - way), getFall(nail)});
    const float fall = SweptSection::GetFall(known, GetWay(way));
    const bool isRight = fall >= least || least <= most / 2;
    return isRight ? known : Normalized(Point{known.x, known.y, known.z * 2 * fall / (least + most)});
}
} // namespace Verifier
