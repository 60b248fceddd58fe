#include "qdVerifierCore/src/triangulation/FieldBorders.h"

#include "meshes/MeshTolerances.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
using Point = FieldBorders::Point;

/// Whether a normal of any length looks up so much that the nail surely belongs to its surface.
bool IsClear(const Point& normal)
{
    constexpr float kShare = 0.75f;
    return normal.z > 0 && normal.z * normal.z > kShare * Dot(normal, normal);
}

constexpr float kSteepest = 1.75f; ///< of a surface that an upright nail knows well beside it

bool IsSteep(const Point& gradient)
{
    return Dot(gradient, gradient) > kSteepest * kSteepest;
}
} // namespace

FieldBorders::FieldBorders(const qdvHeightField2d& field, const GridPart<Dual::SurfaceKind>& kinds)
    : m_field(field),
      m_kinds(kinds),
      m_leastHeight(
          std::max(cadcam::kMeshPrecision<float>, std::abs(field.GetBase()) * std::numeric_limits<float>::epsilon())),
      m_leastTurn(qdDebugSettings::GetEdgesThreshold()),
      m_lowestWall(0.1f * field.GetAxisX().spacing),
      m_leastBend(std::min(m_lowestWall, std::sqrt(m_leastTurn) / 4 * field.GetAxisX().spacing))
{
}

bool FieldBorders::IsBetween(GridPoint a, GridPoint b) const
{
    const float fall = GetHeight(a) - GetHeight(b);
    if (GetHeight(a) == 0 || GetHeight(b) == 0)
        return fall != 0;
    return GetKind(a) != GetKind(b) ||
           (!IsStraight(a, b) &&
               (IsEdge(a, b) || (fall > 0 ? IsWall(a, b) && !IsOnSlope(a, b) : IsWall(b, a) && !IsOnSlope(b, a))));
}

/// A surface that turns much from nail to nail is round if it also does so beside them.
bool FieldBorders::IsEdge(GridPoint a, GridPoint b) const
{
    constexpr float kSharpest = 0.25f;
    constexpr float kShare = 0.125f;
    const Point& normalA = m_field.GetNormal(m_field.GetIndex(a.x, a.y));
    const Point& normalB = m_field.GetNormal(m_field.GetIndex(b.x, b.y));
    const float cosine = Dot(normalA, normalB); // times their lengths
    const float least = 1 - m_leastTurn;
    if (cosine > 0 && cosine * cosine >= least * least * Dot(normalA, normalA) * Dot(normalB, normalB))
        return false; // in most places, and without a root
    const auto getTurn = [this](GridPoint from, GridPoint to) { return 1 - Dot(GetNormal(from), GetNormal(to)); };
    const float turn = getTurn(a, b);
    const auto turnsBeyond = [&](GridPoint from, GridPoint to)
    {
        const GridPoint next = to + to - from;
        return IsInField(next) && GetHeight(next) > 0 && getTurn(to, next) > kShare * turn;
    };
    return turn > m_leastTurn && (turn > kSharpest || !(turnsBeyond(a, b) || turnsBeyond(b, a)));
}

/// Two surfaces that meet between the nails leave no step at one of them.
bool FieldBorders::IsWall(GridPoint upper, GridPoint lower) const
{
    const float fall = GetHeight(upper) - GetHeight(lower);
    const Point way = GetWay(lower - upper);
    return std::min({fall, fall + GetRise(upper, way), fall + GetRise(lower, way)}) > m_lowestWall;
}

/// What goes on falling beside the nails is no wall, but a slope of steps that are finer than the nails.
bool FieldBorders::IsOnSlope(GridPoint upper, GridPoint lower) const
{
    constexpr float kLeastShare = 0.5f;
    const float fall = GetHeight(upper) - GetHeight(lower);
    const float slope = std::max(Length(MeasureSlope(upper)), Length(MeasureSlope(lower)));
    return slope * Length(GetWay(lower - upper)) > kLeastShare * fall;
}

FieldBorders::Line FieldBorders::Find(GridPoint a, GridPoint b) const
{
    const float fall = GetHeight(a) - GetHeight(b);
    const bool isFirstUpper = fall > 0 || (fall == 0 && a.x + a.y < b.x + b.y);
    const auto [upper, lower] = isFirstUpper ? std::pair(a, b) : std::pair(b, a);
    return GetHeight(lower) == 0 || IsWall(upper, lower) ? FindWall(upper, lower) : FindMeeting(upper, lower);
}

/// The more of the height a surface takes on the way to the other nail, the nearer to that one it reaches. Steep ones
/// that go on behind the wall hardly reach it, and others get upright soon.
FieldBorders::Line FieldBorders::FindWall(GridPoint upper, GridPoint lower) const
{
    constexpr float kMost = 2; // of the height, in nail distances
    const auto [place, normal] = FollowWall(upper, lower);
    if (GetHeight(lower) == 0)
        return MakeLine(upper, lower, place, normal, GetRise(upper, GetWay(lower - upper)), 0);
    const Point way = GetWay(lower - upper);
    const auto getRise = [&](GridPoint nail)
    {
        const Point gradient = GetGradient(nail);
        const float rise = GetRise(nail, way);
        return IsSteep(gradient) ? rise * kSteepest * kSteepest / Dot(gradient, gradient) : rise;
    };
    const auto getShare = [&](GridPoint nail, GridPoint other)
    {
        const bool goesOn = GetRise(other, way) == 0 && Dot(GetGradient(other), way) > 0;
        return goesOn
                   ? 1
                   : std::clamp(-GetRise(nail, way), 0.0f, kMost * Length(way)) / (GetHeight(upper) - GetHeight(lower));
    };
    const float byLower = place * (1 - getShare(lower, upper));
    return MakeLine(
        upper, lower, std::lerp(byLower, 1.0f, getShare(upper, lower)), normal, getRise(upper), getRise(lower));
}

/// Surfaces that hardly differ don't tell where they meet, but how far the same kind reaches around does.
FieldBorders::Line FieldBorders::FindMeeting(GridPoint upper, GridPoint lower) const
{
    constexpr float kParallel = 0.05f;
    const Point way = GetWay(lower - upper);
    const float rise = GetRise(upper, way);
    const float lowRise = GetRise(lower, way);
    const float fall = GetHeight(upper) - GetHeight(lower);
    if (std::abs(rise - lowRise) <= kParallel * Length(way) || fall + std::max(rise, lowRise) <= 0)
    {
        const auto [place, normal] = FollowKind(upper, lower);
        return MakeLine(upper, lower, place, normal, -fall, -fall);
    }
    const Point turn = GetGradient(upper) - GetGradient(lower);
    Line line = MakeLine(upper, lower, (fall + lowRise) / (lowRise - rise),
        Normalized(Dot(turn, way) < 0 ? turn * -1.0f : turn), rise, lowRise);
    line.top.z = line.foot.z = std::abs(rise) < std::abs(lowRise) ? line.top.z : line.foot.z;
    return line;
}

/// Colours may also differ from nail to nail.
WallPassage FieldBorders::FollowKind(GridPoint upper, GridPoint lower) const
{
    const auto isLike = [&](GridPoint nail, GridPoint other)
    { return IsInField(nail) && GetKind(nail) == GetKind(other); };
    if (!isLike(upper + upper - lower, upper) || !isLike(lower + lower - upper, lower) || isLike(upper, lower))
        return {0.5f, {}};
    return Verifier::FollowWall(lower - upper, [&](GridPoint way)
        { return IsInField(upper + way) ? std::optional(isLike(upper + way, upper)) : std::nullopt; });
}

/// At a place between the nails, up to which their surfaces rise by so much for the whole way.
FieldBorders::Line FieldBorders::MakeLine(
    GridPoint upper, GridPoint lower, float place, const Point& normal, float rise, float lowRise) const
{
    constexpr float kMargin = 0.02f; // what falls together with a nail would do so with other places there, too
    const float kept = std::clamp(place, kMargin, 1 - kMargin);
    const Point position = GetBase(upper) + GetWay(lower - upper) * kept;
    const auto getEnd = [&](GridPoint nail, float height) {
        return position + Point{0, 0, GetHeight(nail) == 0 ? 0 : std::max(height, m_leastHeight)};
    };
    return {
        getEnd(upper, GetHeight(upper) + rise * kept), getEnd(lower, GetHeight(lower) + lowRise * (kept - 1)), normal};
}

/// How the wall runs past the nails around tells its place.
WallPassage FieldBorders::FollowWall(GridPoint upper, GridPoint lower) const
{
    const Point slope = (GetSlope(upper) + GetSlope(lower)) / 2;
    const float level = (GetHeight(upper) + GetHeight(lower) - Dot(slope, GetWay(lower - upper))) / 2;
    return Verifier::FollowWall(lower - upper,
        [&](GridPoint way)
        {
            const GridPoint nail = upper + way;
            return IsInField(nail) ? std::optional(GetHeight(nail) > level + Dot(slope, GetWay(way))) : std::nullopt;
        });
}

float FieldBorders::GoOn(GridPoint nail, const Point& from, const Point& to) const
{
    const Point slope = GetSlope(nail);
    return std::max(from.z + slope.x * (to.x - from.x) + slope.y * (to.y - from.y), m_field.GetBase() + m_leastHeight);
}

bool FieldBorders::AreFewAbove(GridPoint first, float height) const
{
    int balance = 0;
    for (std::int32_t y = -1; y <= 2; ++y)
        for (std::int32_t x = -1; x <= 2; ++x)
            if (const GridPoint nail = first + GridPoint{x, y}; IsInField(nail))
                balance += GetHeight(nail) > height ? 1 : -1;
    return balance < 0;
}

FieldBorders::Point FieldBorders::GetBase(GridPoint nail) const
{
    return {m_field.GetAxisX().GetLine(nail.x), m_field.GetAxisY().GetLine(nail.y), m_field.GetBase()};
}

/// A nail may end in the flank of a tool that hardly touched it. Where the nails beside it don't differ as much as its
/// normal tells, the surface looks like what is around.
FieldBorders::Point FieldBorders::GetNormal(GridPoint nail) const
{
    constexpr float kShare = 0.5f;
    constexpr float kWall = 1; // so high a step tells that there is one, in nail distances
    const Point normal = Normalized(m_field.GetNormal(m_field.GetIndex(nail.x, nail.y)));
    const bool isAlongX = std::abs(normal.x) > std::abs(normal.y);
    const GridPoint way{isAlongX, !isAlongX};
    if (IsClear(normal) || !IsInField(nail + way) || !IsInField(nail - way))
        return normal;
    const float rise = std::abs(isAlongX ? normal.x : normal.y);
    const float least = kShare * rise < kWall * normal.z ? kShare * rise / normal.z : kWall;
    const auto [low, high] = std::minmax({GetHeight(nail - way), GetHeight(nail), GetHeight(nail + way)});
    if (high - low >= least * Length(GetWay(way)))
        return normal;
    const Point slope = MeasureSlope(nail);
    return Normalized(Point{-slope.x, -slope.y, 1});
}

/// How much the surface rises along x and y, by the smaller one of the steps beside the nail; not at all on a ridge.
FieldBorders::Point FieldBorders::MeasureSlope(GridPoint nail) const
{
    const auto measure = [&](GridPoint way)
    {
        if (!IsInField(nail + way) || !IsInField(nail - way))
            return 0.0f;
        const float ahead = GetHeight(nail + way) - GetHeight(nail);
        const float behind = GetHeight(nail) - GetHeight(nail - way);
        return ahead * behind <= 0 ? 0 : (std::abs(ahead) < std::abs(behind) ? ahead : behind) / Length(GetWay(way));
    };
    return {measure({1, 0}), measure({0, 1}), 0};
}

/// How much the surface rises along x and y as its normal tells.
FieldBorders::Point FieldBorders::GetGradient(GridPoint nail) const
{
    constexpr float kUpright = 1e-3f;
    Point normal = m_field.GetNormal(m_field.GetIndex(nail.x, nail.y));
    if (!IsClear(normal))
        normal = GetNormal(nail);
    return Point{normal.x, normal.y, 0} / -std::max(normal.z, kUpright);
}

/// Steep surfaces end at a wall above them.
float FieldBorders::GetRise(GridPoint nail, const Point& way) const
{
    const Point gradient = GetGradient(nail);
    const float rise = Dot(gradient, way);
    return rise > 0 && IsSteep(gradient) ? 0 : rise;
}

FieldBorders::Point FieldBorders::GetSlope(GridPoint nail) const
{
    const Point gradient = GetGradient(nail);
    return IsSteep(gradient) ? Point() : gradient;
}

FieldBorders::Point FieldBorders::GetWay(GridPoint way) const
{
    return {m_field.GetAxisX().spacing * static_cast<float>(way.x),
        m_field.GetAxisY().spacing * static_cast<float>(way.y), 0};
}
} // namespace Verifier
