#include "qdVerifierCore/src/triangulation/FieldBorders.h"

#include "meshes/MeshTolerances.h"
#include "qdVerifierCore/src/triangulation/SweptSection.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <tuple>
#include <vector>

namespace Verifier
{
namespace
{
using Point = FieldBorders::Point;

constexpr std::array<GridPoint, 4> kWays{{{1, 0}, {-1, 0}, {0, 1}, {0, -1}}};
constexpr std::array<GridPoint, 8> kWaysAround{{{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {-1, -1}, {1, -1}, {-1, 1}}};
constexpr float kSteepest = 1.75f; ///< of a surface that tells how the ground runs farther away

/// Of a plane on a way.
float GetFall(const Point& normal, const Point& way)
{
    return Dot(normal, way) / std::max(normal.z, kUprightWall);
}

/// Where two surfaces meet on a way, square to their edge.
Point GetBorderNormal(const Point& a, const Point& b, const Point& way)
{
    const Point turn = Normalized(Point{b.x * a.z - a.x * b.z, b.y * a.z - a.y * b.z, 0});
    return Dot(turn, way) < 0 ? turn * -1.0f : turn;
}

} // namespace

FieldBorders::FieldBorders(const qdvHeightField2d& field, const GridPart<Dual::SurfaceKind>& kinds)
    : m_field(field),
      m_start(field.GetAxisX().start, field.GetAxisY().start, field.GetBase()),
      m_spacing(field.GetAxisX().spacing, field.GetAxisY().spacing, 0),
      m_kinds(kinds),
      m_leastHeight(
          std::max(cadcam::kMeshPrecision<float>, std::abs(field.GetBase()) * std::numeric_limits<float>::epsilon())),
      m_leastTurn(qdDebugSettings::GetEdgesThreshold()),
      m_lowestWall(0.1f * field.GetAxisX().spacing),
      m_exact(0.015f * field.GetAxisX().spacing),
      m_leastBend(std::min(m_lowestWall, std::sqrt(m_leastTurn) / 4 * field.GetAxisX().spacing))
{
}

bool FieldBorders::IsBetween(GridPoint a, GridPoint b) const
{
    if (GetHeight(a) == 0 || GetHeight(b) == 0)
        return GetHeight(a) != GetHeight(b);
    if (GetKind(a) != GetKind(b))
        return true;
    if (IsOneFloor(a, b) || !(Bends(a) || Bends(b)))
        return false;
    return EndsInFillet(a, b) || EndsInFillet(b, a) ||
           (!IsSmooth(GetKnownEnd(a), GetKnownEnd(b)) && !GoesOn({a, GetNormal(a)}, {b, GetNormal(b)}));
}

/// Whether one surface holds both nails.
bool FieldBorders::GoesOn(const End& a, const End& b) const
{
    return IsSmooth(a, b) || IsRound(a, b);
}

/// Whether one round surface holds both nails. An edge halfway between them looks the same, but only a round surface
/// goes on up to a wall, or turns as much on the ways to a third nail.
bool FieldBorders::IsRound(const End& a, const End& b) const
{
    constexpr float kSame = 0.3f;
    if (!CanBeRound(a, b) || Measure(a, b) > m_exact)
        return false;
    if (!IsSharp(a.normal, b.normal))
        return true;
    if (IsOnFlank(a, a.nail + a.nail - b.nail) || IsOnFlank(b, b.nail + b.nail - a.nail))
        return false;
    const auto measure = [this](const End& from, const End& to) // a quotient of both is the radius
    {
        const Point turn = to.normal - from.normal;
        return std::pair(Dot(GetStep(from.nail, to.nail), turn), Dot(turn, turn));
    };
    const auto [rise, square] = measure(a, b);
    const auto turnsAlike = [&](GridPoint nail)
    {
        const auto isAlike = [&](const End& end)
        {
            const auto [otherRise, otherSquare] = measure(end, GetKnownEnd(nail));
            return std::abs(otherRise * square - rise * otherSquare) < kSame * std::abs(rise) * otherSquare;
        };
        return IsFilled(nail) && isAlike(a) && isAlike(b);
    };
    const auto endsInWall = [this](const End& from, const End& to)
    {
        const GridPoint next = to.nail + to.nail - from.nail;
        return IsInField(next) && !IsLevel(from.nail) && !IsInPlane(from, from.nail + from.nail - to.nail) &&
               IsWall(to, GetKnownEnd(next));
    };
    return endsInWall(a, b) || endsInWall(b, a) ||
           std::ranges::any_of(
               kWaysAround, [&](GridPoint way) { return turnsAlike(a.nail + way) || turnsAlike(b.nail + way); });
}

/// One nail lies above both surfaces and the other one below. Those that meet in an edge both lie above or below.
bool FieldBorders::IsWall(const End& a, const End& b) const
{
    constexpr float kAlong = 0.1f; // of a step: what rises so steeply may still run along a surface
    const Point way = GetStep(a.nail, b.nail);
    const float fromA = Dot(way, a.normal);
    const float fromB = Dot(way, b.normal);
    const float least = std::max(m_lowestWall, kAlong * std::abs(way.z));
    return fromA * fromB > 0 && std::min({std::abs(way.z), std::abs(fromA), std::abs(fromB)}) > least;
}

/// What goes on falling beside the nails is no wall, but a slope of steps that are finer than the nails. One nail alone
/// may stand on a ledge between two walls, unless it ends in a flank.
bool FieldBorders::IsOnSlope(GridPoint a, GridPoint b) const
{
    constexpr float kLeastShare = 0.5f;
    constexpr float kLedge = 0.7f;
    const float least = kLeastShare * std::abs(GetHeight(a) - GetHeight(b));
    const auto falls = [&](GridPoint nail)
    {
        return IsInField(nail) &&
               Length(Point{GetSteps(nail, {1, 0}).GetLeast(), GetSteps(nail, {0, 1}).GetLeast(), 0}) > least;
    };
    const auto isOnSlope = [&](GridPoint nail, GridPoint next)
    { return falls(nail) && (GetKnownEnd(nail).normal.z < kLedge || falls(next) || falls(nail + nail - next)); };
    return isOnSlope(a, b) || isOnSlope(b, a);
}

FieldBorders::Steps FieldBorders::GetSteps(GridPoint nail, GridPoint way) const
{
    return {IsInField(nail + way) ? GetHeight(nail + way) - GetHeight(nail) : 0,
        IsInField(nail - way) ? GetHeight(nail) - GetHeight(nail - way) : 0};
}

/// How far two ends are from lying in one round surface: straight lines between two places of it are square to the sum
/// of the normals there.
float FieldBorders::Measure(const End& a, const End& b) const
{
    const Point sum = a.normal + b.normal;
    const Point way = GetStep(a.nail, b.nail);
    return std::abs(Dot(way, sum)) / Length(sum);
}

/// Whether a slope gets level at a nail below, or turns on the way there. Wider fillets than that need no special care.
bool FieldBorders::TurnsBeside(GridPoint nail) const
{
    constexpr float kLeastTurn = 0.01f;
    const Point normal = GetKnownNormal(nail);
    const auto turnsTo = [&](GridPoint next)
    {
        const Point other = GetKnownNormal(next);
        const float cosine = Dot(normal, other);
        return IsLevel(next) || cosine * cosine < (1 - kLeastTurn) * Dot(normal, normal) * Dot(other, other);
    };
    const GridPoint side = nail + GridPoint{normal.x > 0 ? 1 : -1, normal.y > 0 ? 1 : -1};
    return IsInField(side) && (turnsTo({side.x, nail.y}) || turnsTo({nail.x, side.y}));
}

/// The one of the eight nails around to which the surface falls.
GridPoint FieldBorders::FindFoot(GridPoint nail) const
{
    constexpr float kAside = 0.38f; // sine of half the angle between two of eight ways
    const Point& normal = m_field.GetNormal(m_field.GetIndex(nail.x, nail.y));
    const float aside = kAside * std::sqrt(normal.x * normal.x + normal.y * normal.y);
    const auto toStep = [&](float share) { return (share > aside) - (share < -aside); };
    return nail + GridPoint{toStep(normal.x), toStep(normal.y)};
}

/// Whether a nail ends in the rounding between a level floor and a wall. How far it has risen from the floor, and
/// turned, tells the radius, even where no other nail ends in it.
bool FieldBorders::IsInFillet(GridPoint nail) const
{
    constexpr float kWidest = 10; // nail distances: wider ones need no special care
    if (IsLevel(nail) || !TurnsBeside(nail))
        return false;
    const GridPoint foot = FindFoot(nail);
    const GridPoint above = nail + nail - foot;
    if (!IsFilled(foot) || !IsInField(above) || GetHeight(above) <= GetHeight(nail))
        return false;
    const GridPoint behind = foot + foot - nail;
    if (IsLevel(foot) && IsInField(behind) && GetHeight(behind) > GetHeight(foot) + m_exact)
        return false; // but in a round groove
    const Point normal = GetKnownEnd(nail).normal;
    const float upBelow = GetKnownEnd(foot).normal.z;
    const float rise = GetHeight(nail) - GetHeight(foot);
    const float turn = upBelow - normal.z;
    if (turn <= 0 || rise <= m_lowestWall * turn || rise > kWidest * m_spacing.x * turn)
        return false;
    const float slant = std::sqrt(normal.x * normal.x + normal.y * normal.y);
    const auto toStep = [&](float share, float spacing)
    { return static_cast<std::int32_t>(std::lround(share * (rise / turn / spacing + 1 / slant))); };
    const GridPoint floor =
        IsLevel(foot) ? foot : nail + GridPoint{toStep(normal.x, m_spacing.x), toStep(normal.y, m_spacing.y)};
    if (!IsFilled(floor) || !IsLevel(floor))
        return false;
    const float radius = (GetHeight(nail) - GetHeight(floor)) / (1 - normal.z);
    const float missed = GetHeight(foot) - GetHeight(floor) - radius * (1 - upBelow);
    return radius > 0 && Dot(GetWay(floor - nail), normal) >= radius * slant * slant && std::abs(missed) <= m_exact &&
           !IsOnChamfer(nail, GetHeight(floor));
}

/// Whether a nail beside is as steep at another height: chamfers have such ones, but no fillets.
bool FieldBorders::IsOnChamfer(GridPoint nail, float floor) const
{
    constexpr float kSameSlope = 0.02f;
    constexpr float kSameHeight = 0.05f;
    const auto getSquareSlope = [this](GridPoint place)
    {
        const Point normal = GetKnownNormal(place);
        return (normal.x * normal.x + normal.y * normal.y) / (normal.z * normal.z);
    };
    const float slope = getSquareSlope(nail);
    return std::ranges::any_of(kWaysAround,
        [&](GridPoint way)
        {
            const GridPoint other = nail + way;
            return IsInField(other) &&
                   std::abs(GetHeight(other) - GetHeight(nail)) > kSameHeight * (GetHeight(nail) - floor) &&
                   std::abs(getSquareSlope(other) - slope) < kSameSlope * slope;
        });
}

/// Between two nails a fillet may go over into a flank that rises far up to the next one.
bool FieldBorders::EndsInFillet(GridPoint upper, GridPoint lower) const
{
    return GetHeight(upper) - GetHeight(lower) >= m_spacing.x && IsInFillet(lower) && !IsInFillet(upper);
}

/// Where the moves don't tell how the surface runs, that of both nails goes on until they meet. Where they don't, there
/// is a wall between them.
FieldBorders::Line FieldBorders::Find(GridPoint a, GridPoint b, SweptPlaces& swept) const
{
    constexpr float kRough = 0.3f; // of a fall: steps finer than the nails may end so far below their slope
    const auto [upper, lower] = IsUpper(a, b) ? std::pair(a, b) : std::pair(b, a);
    if (const std::optional<Line> line = FindSwept(upper, lower, swept))
        return *line;
    const bool isFilled = GetHeight(lower) > 0;
    const End top{upper, GetNormal(upper)};
    const End foot{lower, isFilled ? GetNormal(lower) : kUp};
    const Point way = GetWay(lower - upper);
    const float fall = GetHeight(upper) - GetHeight(lower);
    const float topFall = GetFall(top.normal, way);
    const float footFall = GetFall(foot.normal, way);
    const float above = fall - footFall;
    const float below = fall - topFall;
    if (isFilled && (std::max(above, below) <= 0 || GoesOn(top, foot)))
        return MakeSmoothLine(top, foot);
    if (above > kRough * fall && std::min(above, below) > m_lowestWall)
    {
        const auto [place, normal] = FollowWall(upper, lower);
        const Line::Place rim{
            {place, 0, GetHeight(upper) - std::clamp(topFall * place, 0.0f, m_spacing.x)}, top.normal};
        const Line::Place root{{place, 0, GetHeight(lower) + footFall * (1 - place)}, foot.normal};
        return MakeLine(upper, lower, normal, {rim, rim}, {root, root});
    }
    const float place = std::clamp(above / (topFall - footFall), 0.0f, 1.0f);
    const Line::Place rim{{place, 0, GetHeight(upper) - topFall * place}, top.normal};
    const Line::Place root{rim.position, foot.normal};
    return MakeLine(upper, lower, GetBorderNormal(top.normal, foot.normal, way), {rim, rim}, {root, root});
}

/// Where one surface holds both nails, but changes its kind.
FieldBorders::Line FieldBorders::MakeSmoothLine(const End& top, const End& foot) const
{
    const auto [place, normal] = FollowKind(top.nail, foot.nail);
    const Line::Place shared{{place, 0, std::lerp(GetHeight(top.nail), GetHeight(foot.nail), place)},
        Normalized(top.normal * (1 - place) + foot.normal * place)};
    return MakeLine(top.nail, foot.nail, normal, {shared, shared}, {shared, shared});
}

/// Where no nail around has changed, pictures keep the surface. So what later moves have left between nails doesn't
/// count before they change one.
std::uint32_t FieldBorders::FindLastMoveAround(GridPoint nail) const
{
    constexpr std::int32_t kAround = 4;
    std::uint32_t last = 0;
    for (std::int32_t y = std::max(nail.y - kAround, 0); y <= std::min(nail.y + kAround, m_field.GetAxisY().count - 1);
         ++y)
        for (std::int32_t x = std::max(nail.x - kAround, 0);
             x <= std::min(nail.x + kAround, m_field.GetAxisX().count - 1); ++x)
            last = std::max(last, m_field.GetVertexData(m_field.GetIndex(x, y)).moveWord);
    return last;
}

/// The moves of the nails around tell exactly how the surface runs between two of them: there is an edge, a wall, or a
/// flank between two edges.
std::optional<FieldBorders::Line> FieldBorders::FindSwept(GridPoint upper, GridPoint lower, SweptPlaces& swept) const
{
    constexpr float kNarrow = 0.25f; // nail distances: the floor of a groove looks like an edge
    using Place = SweptPlaces::Place;
    const auto getData = [&](GridPoint nail) { return m_field.GetVertexData(m_field.GetIndex(nail.x, nail.y)); };
    const auto getFoot = [&](GridPoint nail) -> Point {
        return {m_field.GetAxisX().GetCoordinate(nail.x), m_field.GetAxisY().GetCoordinate(nail.y), m_field.GetBase()};
    };
    if (!swept.KnowsMoves() || !getData(lower).HasMove())
        return std::nullopt;
    const GridPoint side{lower.y - upper.y, lower.x - upper.x};
    std::vector<std::uint32_t> moveWords;
    for (const GridPoint nail : {upper, lower, upper + side, lower + side, upper - side, lower - side})
        if (IsInField(nail) && getData(nail).HasMove())
            moveWords.push_back(getData(nail).moveWord);
    std::ranges::sort(moveWords);
    const Point way = getFoot(lower) - getFoot(upper);
    const Place uncut{getData(upper).HasMove() ? SweptPlaces::kUnknown : GetHeight(upper), GetKnownEnd(upper).normal};
    SweptSection section(
        swept, moveWords, FindLastMoveAround(lower), getFoot(upper), way, uncut, {m_leastTurn, m_lowestWall});
    const auto isRight = [&](GridPoint nail, const Place& place)
    { return std::abs(std::max(place.height, 0.0f) - GetHeight(nail)) * place.normal.z <= m_lowestWall; };
    if (!section.IsKnown() || !isRight(upper, section.GetStart()) || !isRight(lower, section.GetEnd()))
        return std::nullopt;
    using Spot = SweptSection::Spot;
    const auto toLine = [](const Spot& spot) -> Line::Place {
        return {{spot.share, 0, spot.place.height}, spot.place.normal};
    };
    const Spot start{0, section.GetStart()};
    const Spot end{1, section.GetEnd()};
    const auto breaks = section.FindBreaks();
    if (!breaks)
    {
        const auto [place, normal] = FollowKind(upper, lower);
        const Spot shared =
            GetKind(upper) == GetKind(lower) ? section.FindBend(start, end) : Spot{place, section.GetNearest(place)};
        return MakeLine(upper, lower, normal, {toLine(shared), toLine(section.FindBend(shared, start))},
            {toLine(shared), toLine(section.FindBend(shared, end))});
    }
    const auto& [first, last] = *breaks;
    const Spot rim{first.from, first.before};
    const Spot root{last.to, last.behind};
    Line::End top{toLine(rim), toLine(section.FindBend(rim, start))};
    Line::End foot{toLine(root), toLine(section.FindBend(root, end))};
    const Point flank = foot.position - top.position;
    if (-flank.z <= m_lowestWall && flank.x <= kNarrow)
    {
        foot.position = top.position;
        return MakeLine(upper, lower, GetBorderNormal(top.normal, foot.normal, way), top, foot);
    }
    const Point inside = Normalized(first.behind.inside);
    const float width = flank.x * Dot(inside, way);
    const Point normal =
        width >= 0 && flank.z < 0 ? Normalized(Point{0, 0, width} - inside * flank.z) : first.behind.normal;
    return MakeLine(upper, lower, normal, top, foot);
}

/// Colours may also differ from nail to nail.
WallPassage FieldBorders::FollowKind(GridPoint upper, GridPoint lower) const
{
    const auto isLike = [&](GridPoint nail, GridPoint other)
    { return IsInField(nail) && GetKind(nail) == GetKind(other); };
    if (!isLike(upper + upper - lower, upper) || !isLike(lower + lower - upper, lower) || isLike(upper, lower))
        return {0.5f, {}};
    return Verifier::FollowWall(lower - upper,
        AskEachNail([&](GridPoint way)
            { return IsInField(upper + way) ? std::optional(isLike(upper + way, upper)) : std::nullopt; }));
}

/// Up to there the surfaces on both sides reach, and nothing hangs over. The ends come with their places between the
/// nails, and their heights.
FieldBorders::Line FieldBorders::MakeLine(
    GridPoint upper, GridPoint lower, const Point& normal, Line::End top, Line::End foot) const
{
    constexpr float kMargin = 0.02f; // what falls together with a nail would do so with other places there, too
    foot.position = {std::max(foot.position.x, top.position.x), 0, std::min(foot.position.z, top.position.z)};
    const auto place = [&](GridPoint nail, Point& position)
    {
        const float height = GetHeight(nail) == 0 ? 0 : Limit(position.z);
        position =
            GetBase(upper) + GetWay(lower - upper) * std::clamp(position.x, kMargin, 1 - kMargin) + Point{0, 0, height};
    };
    for (const auto& [nail, end] : {std::pair(upper, &top), {lower, &foot}})
    {
        place(nail, end->position);
        place(nail, end->bend.position);
    }
    return {top, foot, normal};
}

/// How the wall runs past the nails around tells its place.
WallPassage FieldBorders::FollowWall(GridPoint upper, GridPoint lower) const
{
    const GridPoint next = lower - upper;
    const auto findSides = [&](GridPoint from, GridPoint way, GridPoint ahead) -> std::optional<std::array<bool, 2>>
    {
        constexpr float kLeastShare = 0.25f; // of a wall may go on below a slot
        const GridPoint nail = upper + from;
        const GridPoint next = nail + ahead;
        if (!IsInField(next) || !IsInField(next + way))
            return std::nullopt;
        const float top = GetHeight(nail);
        const float foot = GetHeight(nail + way);
        const float height = GetHeight(next);
        const float other = GetHeight(next + way);
        const float middle = (top + foot) / 2;
        return std::array{
            height > middle || (height - other > kLeastShare * (top - foot) && IsLevel(next)), other > middle};
    };
    return Verifier::FollowWall(next, findSides, WallPassage::kFarSight);
}

float FieldBorders::GoOn(GridPoint nail, const Point& from, const Point& to) const
{
    const Point slope = GetSlope(nail);
    const float height = from.z - m_field.GetBase() + slope.x * (to.x - from.x) + slope.y * (to.y - from.y);
    return m_field.GetBase() + Limit(height);
}

int FieldBorders::CountMoreAbove(GridPoint first, float height) const
{
    int more = 0;
    for (std::int32_t y = -1; y <= 2; ++y)
        for (std::int32_t x = -1; x <= 2; ++x)
            if (const GridPoint nail = first + GridPoint{x, y}; IsInField(nail))
                more += GetHeight(nail) > height ? 1 : -1;
    return more;
}

FieldBorders::Point FieldBorders::GetBase(GridPoint nail) const
{
    return GetWay(nail) + m_start;
}

/// In most places the normal that the nail has got from its cut. But it may end in the flank of a tool that hardly
/// touched it, or among cuts or steps that are finer than the nails: then the surface looks like what is around.
FieldBorders::Point FieldBorders::GetNormal(GridPoint nail) const
{
    const End end = GetKnownEnd(nail);
    const auto isPlane = [&](GridPoint way) { return IsInPlane(end, nail + way); };
    if (((isPlane({1, 0}) || isPlane({-1, 0})) && (isPlane({0, 1}) || isPlane({0, -1}))) || IsInFillet(nail))
        return end.normal;
    const float up = std::max(end.normal.z, std::numeric_limits<float>::epsilon()); // cuts can leave a level one
    const Point own{-end.normal.x / up, -end.normal.y / up, 0};
    const auto findSlope = [&](GridPoint axis, float known) // a pass only tells how it falls on its way
    {
        const bool isOnFlank = std::ranges::any_of(kWaysAround,
            [&](GridPoint way) { return way.x * axis.x + way.y * axis.y != 0 && IsOnFlank(end, nail + way); });
        return isOnFlank ? known : FindSlope(nail, axis, known);
    };
    return Normalized(Point{-findSlope({1, 0}, own.x), -findSlope({0, 1}, own.y), 1});
}

/// Passes show where a nail ends in one with both of its neighbours, or up to an edge. Else the surface runs between
/// the ways to them, and a normal that says otherwise only tells of one of many cuts.
float FieldBorders::FindSlope(GridPoint nail, GridPoint way, float known) const
{
    constexpr float kWall = 1; // so much a step rises that tells that there is one
    if (!IsInField(nail + way) || !IsInField(nail - way))
        return known;
    const float length = Length(GetWay(way));
    const Steps steps = GetSteps(nail, way);
    const float ahead = steps.ahead / length;
    const float behind = steps.behind / length;
    const auto isWall = [&](GridPoint next, float slope) { return std::abs(slope) > kWall && !IsOnSlope(nail, next); };
    if (isWall(nail + way, ahead) || isWall(nail - way, behind))
        return known;

    const End end = GetKnownEnd(nail);
    const auto isEdge = [&](GridPoint next)
    {
        const End other = GetKnownEnd(next);
        return (IsSharp(end.normal, other.normal) && !IsRound(end, other)) ||
               (GetHeight(next) < GetHeight(nail) && IsInFillet(next));
    };
    const bool endsAhead = isEdge(nail + way);
    const bool endsBehind = isEdge(nail - way);
    const auto isSame = [&](GridPoint next)
    { return Measure(end, GetKnownEnd(next)) <= (endsAhead || endsBehind ? m_lowestWall : m_exact); };
    const bool showsPass = (endsAhead || isSame(nail + way)) && (endsBehind || isSame(nail - way));
    if (showsPass && (endsAhead || endsBehind))
        return known;
    const auto [low, high] = std::minmax({endsAhead ? behind : ahead, endsBehind ? ahead : behind});
    return showsPass ? std::clamp(known, low, high) : (low + high) / 2;
}

FieldBorders::Point FieldBorders::GetSlope(GridPoint nail) const
{
    const Point normal = GetNormal(nail);
    const Point across{normal.x, normal.y, 0};
    return Length(across) < kSteepest * normal.z ? across / -normal.z : Point();
}

FieldBorders::Point FieldBorders::GetWay(GridPoint way) const
{
    return {m_spacing.x * static_cast<float>(way.x), m_spacing.y * static_cast<float>(way.y), 0};
}
} // namespace Verifier
