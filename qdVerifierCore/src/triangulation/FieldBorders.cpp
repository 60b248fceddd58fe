#include "qdVerifierCore/src/triangulation/FieldBorders.h"

#include "meshes/MeshTolerances.h"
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
constexpr float kTouch = 0.1f;     ///< of the way between nails: so far beside its end a surface may seem to be
constexpr float kSteepest = 1.75f; ///< of a surface that tells how the ground runs farther away

/// Where surfaces meet that go on to each other's nails. One of them may get upright before.
WallPassage FindMeeting(const Flank& high, const Flank& low, const Point& way)
{
    constexpr int kSteps = 12;
    const bool isRidge = high.GetReach(0) - low.GetReach(1) < high.GetReach(1) - low.GetReach(0);
    float from = 0;
    float to = 1;
    for (int i = 0; i < kSteps; ++i)
    {
        const float place = (from + to) / 2;
        ((high.GetReach(place) < low.GetReach(1 - place)) == isRidge ? from : to) = place;
    }
    const Point a = high.GetNormal(to);
    const Point b = low.GetNormal(1 - to);
    const Point turn = Normalized(Point{b.x * a.z - a.x * b.z, b.y * a.z - a.y * b.z, 0});
    return {to, Dot(turn, way) < 0 ? turn * -1.0f : turn};
}
} // namespace

FieldBorders::FieldBorders(
    const qdvHeightField2d& field, const GridPart<Dual::SurfaceKind>& kinds, const GridPart<Plane>* surfaces)
    : m_field(field),
      m_start(field.GetAxisX().start, field.GetAxisY().start, field.GetBase()),
      m_spacing(field.GetAxisX().spacing, field.GetAxisY().spacing, 0),
      m_kinds(kinds),
      m_surfaces(surfaces),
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
    return FindEndOfFillet(a, b) || FindEndOfFillet(b, a) ||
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

/// How much a round surface turns on a way from a nail, as far as others that end in it tell. Seen from above it does
/// so evenly: on the way down, and at the ends of grooves also aside. There few others may tell.
FieldBorders::Point FieldBorders::GetTurn(GridPoint nail, GridPoint way) const
{
    constexpr float kLeastSquare = 0.25f; // of nail distances: what lies nearly beside tells nothing
    constexpr float kLeastTurn = 0.01f;   // from nail to nail: ways of many chords seem to turn as well
    const Point step = GetWay(way);
    const End known = GetKnownEnd(nail);
    const Point down = Normalized(IsLevel(nail) ? step : Point{known.normal.x, known.normal.y, 0});
    const std::array<Point, 2> axes{down, {-down.y, down.x, 0}};
    std::array<float, 2> turns{};
    std::array<float, 2> squares{};
    for (const GridPoint around : kWaysAround)
        if (const GridPoint next = nail + around; IsFilled(next))
            if (const End other = GetKnownEnd(next); IsRound(known, other))
                for (int i = 0; i < 2; ++i)
                {
                    const float length = Dot(GetWay(around), axes[i]);
                    turns[i] += length * Dot(other.normal - known.normal, axes[i]);
                    squares[i] += length * length;
                }
    const auto getTurn = [&](int i, float unknown)
    { return squares[i] > kLeastSquare * m_spacing.x * m_spacing.x ? turns[i] / squares[i] : unknown; };
    const float turnDown = std::abs(getTurn(0, 0)) > kLeastTurn / m_spacing.x ? getTurn(0, 0) : 0;
    const float turnAside = getTurn(1, turnDown);
    const float along = Dot(step, down);
    if (std::abs(turnAside) * m_spacing.x < kLeastTurn)
        return down * (along * turnDown);

    // Seen from above, the surface goes round a centre. From there the next nail lies in this direction.
    const Point level{known.normal.x, known.normal.y, 0};
    const float steepness = Length(level);
    const Point outwards = (down * along + axes[1] * Dot(step, axes[1])) * turnAside + down * steepness;
    const float distance = Length(outwards);
    const float turned = steepness + (distance - steepness) / turnAside * turnDown;
    return outwards * (turned / std::max(distance, std::numeric_limits<float>::epsilon())) - level;
}

FieldBorders::Plane FieldBorders::FindSurfaceInPicture(GridPoint nail) const
{
    constexpr float kNarrow = 1.7f;
    const auto rises = [&](GridPoint way) { return IsInField(nail + way) && GetHeight(nail + way) > GetHeight(nail); };
    if (IsLevel(nail) && ((rises({1, 0}) && rises({-1, 0})) || (rises({0, 1}) && rises({0, -1}))))
        return FindFlankAtTip(nail).value_or(Plane{GetKnownEnd(nail).normal, GetHeight(nail)});
    const std::optional<Fillet> fillet = FindFillet(nail, kNarrow);
    return fillet ? Plane{fillet->up, fillet->floor} : Plane{GetKnownEnd(nail).normal, GetHeight(nail)};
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

/// If a nail ends in one. How far it has risen from the floor, and turned, tells the radius, even where no other nail
/// ends in it. A floor that isn't level must be wider than the nails' distance, and the wall higher than the fillet.
std::optional<FieldBorders::Fillet> FieldBorders::FindFilletOnSlope(GridPoint nail, float widest) const
{
    constexpr float kSameSurface = 0.85f;
    if (!TurnsBeside(nail))
        return std::nullopt;
    const GridPoint foot = FindFoot(nail);
    const GridPoint above = nail + nail - foot;
    if (!IsFilled(foot) || !IsInField(above) || GetHeight(above) <= GetHeight(nail))
        return std::nullopt;
    const GridPoint behind = foot + foot - nail;
    if (IsLevel(foot) && IsInField(behind) && GetHeight(behind) > GetHeight(foot) + m_exact)
        return std::nullopt; // but in a round groove
    const End end = GetKnownEnd(nail);
    const End below = GetKnownEnd(foot);
    const float rise = GetHeight(nail) - GetHeight(foot);
    const float turn = below.normal.z - end.normal.z;
    if (turn <= 0 || rise <= m_lowestWall * turn || rise > widest * m_spacing.x * turn)
        return std::nullopt;
    const float slant = std::sqrt(end.normal.x * end.normal.x + end.normal.y * end.normal.y);
    const auto toStep = [&](float share, float spacing)
    { return static_cast<std::int32_t>(std::lround(share * (rise / turn / spacing + 1 / slant))); };
    const GridPoint floor =
        IsLevel(foot) ? foot : nail + GridPoint{toStep(end.normal.x, m_spacing.x), toStep(end.normal.y, m_spacing.y)};
    if (!IsFilled(floor))
        return std::nullopt;
    const Fillet fillet = MakeFillet(end, GetKnownEnd(floor));
    const float left = Dot(GetWay(floor - nail), fillet.down) - fillet.distance; // before it turns
    const bool isBesideWall = fillet.IsExact()
                                  ? left >= 0
                                  : left >= m_spacing.x / 2 && GetHeight(above) > fillet.floor + fillet.radius &&
                                        Dot(GetKnownEnd(above).normal, end.normal) < kSameSurface;
    return isBesideWall && fillet.radius > 0 && Holds(fillet, below) && !IsInPlane(nail, fillet) ? std::optional(fillet)
                                                                                                 : std::nullopt;
}

FieldBorders::Fillet FieldBorders::MakeFillet(const End& end, const End& floor) const
{
    const Point& normal = end.normal;
    const Point& up = floor.normal;
    const float rise = Dot(up, GetStep(floor.nail, end.nail));
    const float radius = rise / (1 - Dot(up, normal));
    const Point down = Normalized(Point{normal.x * up.z - up.x * normal.z, normal.y * up.z - up.y * normal.z, 0});
    return {end.nail, down, up, GetHeight(end.nail) - rise / up.z, radius, radius * Dot(normal - up, down)};
}

/// Whether a nail ends in a fillet or on the floor beside.
bool FieldBorders::Holds(const Fillet& fillet, const End& end) const
{
    const Point way = GetWay(end.nail - fillet.nail) + Point{0, 0, GetHeight(end.nail) - fillet.floor};
    return std::abs(Dot(way, fillet.up) - fillet.radius * (1 - Dot(end.normal, fillet.up))) <=
           (fillet.IsExact() ? m_exact : 2 * m_lowestWall);
}

/// Whether a nail beside is as steep at another height: chamfers have such ones, but no fillets.
bool FieldBorders::IsInPlane(GridPoint nail, const Fillet& fillet) const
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
                   std::abs(Dot(GetStep(nail, other), fillet.up)) > kSameHeight * (GetHeight(nail) - fillet.floor) &&
                   std::abs(getSquareSlope(other) - slope) < kSameSlope * slope;
        });
}

/// Between two nails a fillet may go over into a flank that rises far up to the next one, and is as steep all the way.
std::optional<FieldBorders::Line> FieldBorders::FindEndOfFillet(GridPoint upper, GridPoint lower) const
{
    if (GetHeight(lower) == 0 || GetHeight(upper) - GetHeight(lower) < m_spacing.x || GetKind(upper) != GetKind(lower))
        return std::nullopt;
    const std::optional<Fillet> fillet = FindFillet(lower);
    if (!fillet || !fillet->IsExact() || FindFillet(upper))
        return std::nullopt;
    const Line::Place end = FindEnd(*fillet, upper, GetNormal(upper));
    const float place = end.position.x;
    const Point way = GetWay(lower - upper) * place + Point{0, 0, end.position.z - GetHeight(upper)};
    if (!(place > -kTouch && place < 1) || std::abs(Dot(way, end.normal)) > m_spacing.x / 2)
        return std::nullopt;
    Line line = MakeLine(upper, lower, fillet->down, end, end);
    BendEnd(line.foot, lower, upper, MakeFlank(GetKnownEnd(lower), upper));
    return line;
}

/// Where a fillet gets as steep as the flank above, on the way to its nail.
FieldBorders::Line::Place FieldBorders::FindEnd(const Fillet& fillet, GridPoint upper, const Point& flank) const
{
    const float width = fillet.radius * std::sqrt(flank.x * flank.x + flank.y * flank.y);
    const float place = 1 - (width - fillet.distance) / Dot(GetWay(fillet.nail - upper), fillet.down);
    return {{place, 0, fillet.floor + fillet.radius * (1 - flank.z)}, flank};
}

/// The surfaces on both sides go on until they meet. Where they don't, there is a wall between them.
FieldBorders::Line FieldBorders::Find(GridPoint a, GridPoint b) const
{
    constexpr float kRough = 0.3f; // of a fall: steps finer than the nails may end so far below their slope
    const auto [upper, lower] = IsUpper(a, b) ? std::pair(a, b) : std::pair(b, a);
    if (const std::optional<Line> end = FindEndOfFillet(upper, lower))
        return *end;
    const bool isFilled = GetHeight(lower) > 0;
    const End top{upper, GetNormal(upper)};
    const End foot{lower, isFilled ? GetNormal(lower) : Point{0, 0, 1}};
    const Flank high = MakeFlank(top, lower);
    const Flank low = isFilled ? MakeFlank(foot, upper) : Flank(0, foot.normal, {}, GetWay(upper - lower));
    const float above = GetHeight(upper) - low.GetReach(1);
    const float below = high.GetReach(1) - GetHeight(lower);
    if (isFilled && (std::max(above, below) <= 0 || GoesOn(top, foot)))
    {
        const auto [place, normal] = FollowKind(upper, lower);
        const Line::Place shared{{place, 0, std::lerp(GetHeight(upper), GetHeight(lower), place)},
            Normalized(top.normal * (1 - place) + foot.normal * place)};
        return MakeLine(upper, lower, normal, shared, shared);
    }
    const bool isSlope = above < kRough * (GetHeight(upper) - GetHeight(lower));
    const std::optional<Fillet> fillet = isFilled && below > 0 ? FindFillet(lower) : std::nullopt;
    const float missed = IsLevel(lower) ? below * top.normal.z : below; // a steep flank ends beside a floor
    const bool isWall = (!isSlope && std::min(above, missed) > m_lowestWall) || (fillet && !fillet->IsExact());
    if (isFilled && (isWall || fillet))
        if (const std::optional<Line> flank =
                fillet && fillet->IsExact() ? FindFlankAbove(*fillet, top) : FindFlankBetween(top, foot))
            return *flank;
    const WallPassage passage = isWall ? FollowWall(upper, lower) : FindMeeting(high, low, GetWay(lower - upper));
    return MakeLine(upper, lower, passage, high, low, isWall);
}

/// Nails beside tell how a flank runs past two others, as round as it is from one side to the other.
template <class Fits>
std::optional<FieldBorders::Plane> FieldBorders::FindFlankBeside(
    GridPoint upper, GridPoint lower, float leastRise, const Fits& fits) const
{
    constexpr std::int32_t kFarthest = 4;
    struct Beside
    {
        End end;
        std::int32_t place; // below 0 on one side
    };
    const GridPoint side{lower.y - upper.y, lower.x - upper.x};
    std::vector<Beside> flanks;
    for (std::int32_t i = 0; i <= 2 * kFarthest; ++i)
        for (const std::int32_t place = i % 2 == 0 ? -i / 2 : (i + 1) / 2;
             const GridPoint nail : {upper + side * place, lower + side * place})
            if (IsFilled(nail) && !IsLevel(nail) && !FindFillet(nail))
                if (const End end{nail, GetNormal(nail)};
                    GetRise(end.normal, lower - upper) < leastRise && !TurnsUp(nail, upper - lower))
                    flanks.push_back({end, place});
    for (const auto& [end, place] : flanks)
    {
        const auto other = std::ranges::find_if(
            flanks, [&](const Beside& flank) { return flank.place * place < 0 && CanBeRound(flank.end, end); });
        const Point normal = other == flanks.end()
                                 ? end.normal
                                 : Normalized(end.normal * static_cast<float>(std::abs(other->place)) +
                                              other->end.normal * static_cast<float>(std::abs(place)));
        if (const Plane flank{normal, GoOn({end.nail, Normalized(end.normal + normal)}, lower)}; fits(flank))
            return flank;
    }
    return std::nullopt;
}

/// A steep flank above a fillet may lie between the nails here. It leans alike all along, so one nail that ends in it
/// tells where it begins.
std::optional<FieldBorders::Line> FieldBorders::FindFlankAbove(const Fillet& fillet, const End& top) const
{
    const GridPoint way = fillet.nail - top.nail;
    const std::optional<float> up = FindLean(fillet, top.nail);
    if (!up)
        return std::nullopt;
    const Point normal = fillet.down * std::sqrt(1 - *up * *up) + kUp * *up;
    const Line::Place end = FindEnd(fillet, top.nail, normal);
    const float place = end.position.x + (GetHeight(top.nail) - end.position.z) / GetRise(normal, way);
    if (!(place > -kTouch && place <= end.position.x && end.position.x < 1))
        return std::nullopt;
    const float height = GetHeight(top.nail) + GetRise(top.normal, way) * place;
    return MakeLine(top.nail, fillet.nail, normal, {{place, 0, height}, top.normal}, end);
}

/// How far normals look up between a fillet and a nail above it, as the nearest nail tells along the wall.
std::optional<float> FieldBorders::FindLean(const Fillet& fillet, GridPoint upper) const
{
    constexpr std::int32_t kFarthest = 30;
    const GridPoint way = fillet.nail - upper;
    const float lowest = fillet.floor + fillet.radius + m_lowestWall;
    const auto isAbove = [&](GridPoint nail) { return IsInField(nail) && GetHeight(nail) > lowest; };
    std::array<GridPoint, 2> nails{upper, upper};
    for (std::int32_t i = 0; i < 2 * kFarthest; ++i)
    {
        GridPoint& nail = nails[i % 2];
        nail = nail + GridPoint{way.y, way.x} * (i % 2 == 0 ? 1 : -1);
        nail = isAbove(nail + way) ? nail + way : isAbove(nail) ? nail : nail - way;
        if (isAbove(nail) && GetHeight(nail) < GetHeight(upper) && !IsLevel(nail) &&
            Dot(GetKnownNormal(nail), fillet.down) > 0)
            return GetNormal(nail).z;
    }
    return std::nullopt;
}

/// The flank of a groove may be so narrow that it lies between the nails here, while others beside end in it.
std::optional<FieldBorders::Line> FieldBorders::FindFlankBetween(const End& top, const End& foot) const
{
    const GridPoint upper = top.nail;
    const GridPoint lower = foot.nail;
    const float high = GetRise(top.normal, lower - upper);
    const float low = GetRise(foot.normal, lower - upper);
    float from = 0;
    float to = 0;
    const std::optional<Plane> flank = FindFlankBeside(upper, lower, std::min(high, low),
        [&](const Plane& plane)
        {
            const float rise = GetRise(plane.normal, lower - upper);
            from = (plane.height - rise - GetHeight(upper)) / (high - rise);
            to = 1 + (GetHeight(lower) - plane.height) / (rise - low);
            return from < 1 && to > 0 && from <= to && to <= from + 1;
        });
    if (!flank)
        return std::nullopt;
    const float beyond = std::min(from, 0.0f) + std::max(to - 1, 0.0f); // nails tell better where it ends
    from -= beyond;
    to -= beyond;
    return MakeLine(upper, lower, flank->normal, {{from, 0, GetHeight(upper) + high * from}, top.normal},
        {{to, 0, GetHeight(lower) - low * (1 - to)}, foot.normal});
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

/// Both surfaces go on up to there. What would be lower than the lowest wall is an edge.
FieldBorders::Line FieldBorders::MakeLine(GridPoint upper, GridPoint lower, const WallPassage& passage,
    const Flank& high, const Flank& low, bool isWall) const
{
    const auto& [place, normal] = passage;
    const float foot = low.GetHeight(1 - place);
    float top = high.GetHeight(place);
    if (isWall && top - foot > m_lowestWall && !high.EndsBefore(place + kTouch))
        top = std::max(top, GetHeight(upper) - m_spacing.x); // nobody knows how far a steep one falls before a wall
    Line line = MakeLine(upper, lower, normal, {{place, 0, top}, high.GetNormal(place)},
        {{place, 0, top - foot > m_lowestWall ? foot : top}, low.GetNormal(1 - place)});
    BendEnd(line.top, upper, lower, high);
    BendEnd(line.foot, lower, upper, low);
    return line;
}

/// A round surface bends on its way to a border.
void FieldBorders::BendEnd(Line::End& end, GridPoint nail, GridPoint other, const Flank& flank) const
{
    constexpr float kEven = 0.99f;
    constexpr float kBend = 0.7f; // of the way from the nail: more of the turn is beside a wall
    if (Dot(flank.GetNormal(0), end.normal) >= kEven)
        return;
    const Point base = GetBase(nail);
    const Point way = (Point{end.position.x, end.position.y, base.z} - base) * kBend;
    const float bend = Length(way) / Length(GetWay(other - nail));
    const float highest = std::max(GetHeight(nail), end.position.z - base.z);
    end.bend = {base + way + Point{0, 0, Limit(std::min(flank.GetHeight(bend), highest))}, flank.GetNormal(bend)};
}

/// Up to there the surfaces on both sides reach, and nothing hangs over. The ends come with their places between the
/// nails, and their heights.
FieldBorders::Line FieldBorders::MakeLine(
    GridPoint upper, GridPoint lower, const Point& normal, Line::Place top, Line::Place foot) const
{
    if (top.position.z > GetHeight(upper))
        top.position.z = std::min(top.position.z, FindHighestBeside(upper, lower, top.position.x));
    foot.position = {std::max(foot.position.x, top.position.x), 0, std::min(foot.position.z, top.position.z)};
    constexpr float kMargin = 0.02f; // what falls together with a nail would do so with other places there, too
    for (const auto& [nail, end] : {std::pair(upper, &top), {lower, &foot}})
    {
        const float height = GetHeight(nail) == 0 ? 0 : Limit(end->position.z);
        end->position = GetBase(upper) + GetWay(lower - upper) * std::clamp(end->position.x, kMargin, 1 - kMargin) +
                        Point{0, 0, height};
    }
    return {{top, top}, {foot, foot}, normal};
}

/// One nail can't tell how far a steep flank rises before it is cut off. So it goes no higher than those beside it that
/// are known from three nails along the wall or from the nails behind them, nor than a floor around that is above it.
/// Floors themselves don't rise.
float FieldBorders::FindHighestBeside(GridPoint upper, GridPoint lower, float place) const
{
    const GridPoint way = lower - upper;
    float highest = GetHeight(upper);
    if (!IsLevel(upper))
        for (const GridPoint side : {GridPoint{way.y, way.x}, GridPoint{-way.y, -way.x}})
            if (const GridPoint nail = upper + side, behind = nail - way; IsFilled(nail))
            {
                const End end{nail, GetNormal(nail)};
                const bool isShared = (IsInPlane(end, upper) && IsInPlane(end, nail + side)) ||
                                      (IsFilled(behind) && Measure({behind, GetNormal(behind)}, end) <= m_exact);
                highest = std::max(highest, isShared ? MakeFlank(end, nail + way).GetReach(place) : GetHeight(nail));
            }
    for (const GridPoint nail : {upper, lower})
        for (const GridPoint around : kWaysAround)
            if (const GridPoint floor = nail + around;
                IsInField(floor) && GetHeight(floor) >= GetHeight(upper) && IsLevel(floor))
                highest = std::min(highest, GetHeight(floor));
    return highest;
}

/// How the wall runs past the nails around tells its place. Round surfaces at its foot know it, where they get
/// upright. Fillets don't: the floors of ramps look like them.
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
    constexpr float kBehind = 1.01f; // so near a nail the wall may stand behind it as well
    const auto findPlace = [&](GridPoint from, GridPoint way) -> std::optional<float>
    {
        const GridPoint foot = upper + from + way;
        if (!IsFilled(foot) || IsLevel(foot) || GetKnownNormal(foot).z < kUprightWall || FindFillet(foot))
            return std::nullopt;
        const Flank low = MakeFlank(GetKnownEnd(foot), upper + from);
        const Flank high(GetHeight(upper + from), kUp, {}, GetWay(way));
        const bool isUpright = low.GetReach(kBehind) == std::numeric_limits<float>::infinity();
        return isUpright ? std::optional(FindMeeting(high, low, GetWay(way)).place) : std::nullopt;
    };
    return Verifier::FollowWall(next, findSides, WallPassage::kFarSight, 1, findPlace);
}

float FieldBorders::GoOn(const End& end, GridPoint to) const
{
    return GetHeight(end.nail) + GetRise(end.normal, to - end.nail);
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
    if (((isPlane({1, 0}) || isPlane({-1, 0})) && (isPlane({0, 1}) || isPlane({0, -1}))) || FindFillet(nail))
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

/// Where a groove's floor is narrower than the nails' distance, many nails miss it. So the others belong to the flank
/// that is nearer, and both flanks go on until they meet.
std::optional<FieldBorders::Plane> FieldBorders::FindFlankAtTip(GridPoint nail) const
{
    constexpr float kMostOfWay = 0.9f;               // round grooves seem to have wider floors
    const auto getDistance = [&](const Plane& flank) // to where the floor ends
    {
        const auto& [x, y, z] = flank.normal;
        return (GetHeight(nail) - flank.height) * z / (std::hypot(x, y) * m_spacing.x);
    };
    std::vector<std::pair<Plane, bool>> flanks; // and whether they may be round
    for (const GridPoint way : kWays)
        if (IsInField(nail + way) && GetHeight(nail + way) > GetHeight(nail))
            if (const std::optional<Plane> flank = FindFlankBeside(nail + way, nail, 0,
                    [&](const Plane& plane)
                    { return getDistance(plane) >= -kTouch && getDistance(plane) < kMostOfWay; }))
                flanks.emplace_back(*flank, Measure(GetKnownEnd(nail + way), {nail, kUp}) <= m_exact);
    for (const auto& [flank, isRound] : flanks)
        for (const auto& [other, isOtherRound] : flanks)
            if (const float distance = getDistance(flank), otherDistance = getDistance(other);
                flank.normal.x * other.normal.x + flank.normal.y * other.normal.y < 0 && !(isRound && isOtherRound) &&
                distance <= otherDistance && distance + otherDistance < kMostOfWay)
                return flank;
    return std::nullopt;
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
               (GetHeight(next) < GetHeight(nail) && FindFillet(next));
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
