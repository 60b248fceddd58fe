/*
 * Finds where a convex solid cuts nails along z while it moves straight and square to its own
 * axis, which lies along x, y or z. Since nothing moves along the axis, a nail across it meets a
 * disc of constant radius, and the times of its ends follow from a formula. SetWay has to come
 * before the other methods except Suits, as they share the direction, distance and rise that it
 * stores. Compute fills a row, the Keep methods narrow one, and FindShaftNormal and GetContact
 * describe the surface at a computed point.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/qdvLevelSweep.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
namespace
{
constexpr double kFar = 1e30;

/// As a share of the way: what goes along the nails leans a little, so that places at infinity stay on their side.
constexpr double kUpright = 1e-9;
} // namespace

bool qdvLevelSweep::Suits(const Vector& axis, const Vector& way)
{
    // The comparisons count as 0 or 1, so exactly one component of the axis may be set. The
    // product has to be exactly 0, because a movement along the axis would be ignored by the
    // formulas.
    const bool isOnGrid = (axis.x != 0) + (axis.y != 0) + (axis.z != 0) == 1;
    return isOnGrid && Dot(axis, way) == 0 && way != Vector{};
}

void qdvLevelSweep::SetWay(const qdvConvexSolid& solid, const Vector& axis, const Vector& from, const Vector& to)
{
    m_solid = &solid;
    m_inverseRadius = 1 / solid.GetLargestRadius();
    m_axis = axis.x != 0 ? Direction::Column : axis.y != 0 ? Direction::Row : Direction::Nail;
    m_side = axis.x + axis.y + axis.z < 0 ? -1 : 1;
    m_start = from;
    const Vector way = to - from;
    m_length = Length(way);
    const double distance = std::hypot(way.x, way.y);
    m_distance = std::max(distance, kUpright * m_length);
    // Without any distance over the grid there is no direction to normalize, so one square to the
    // axis is taken.
    m_alongX = distance > 0 ? way.x / distance : m_axis == Direction::Column ? 0 : 1;
    m_alongY = distance > 0 ? way.y / distance : m_axis == Direction::Column ? 1 : 0;
    m_rise = way.z;
    m_steepness = way.z / m_length;
}

double qdvLevelSweep::GetHeight(double x, double y) const
{
    return m_side * (m_axis == Direction::Column ? x - m_start.x : y - m_start.y);
}

double qdvLevelSweep::GetRadius(double height) const
{
    if (height >= m_solid->GetShaft().first && height <= m_solid->GetShaft().last)
        return m_solid->GetLargestRadius();
    constexpr double kTouch = 1e-5; // a nail between two parts of a tool must not slip through
    const double end = m_solid->GetHalfHeight();
    // Within the tolerance the nail still gets the outer disc's radius. Beyond it, -1 marks a
    // miss, so callers have to look at the sign before they square it.
    return std::abs(height) <= end + kTouch ? m_solid->GetRadius(std::clamp(height, -end, end)) : -1;
}

void qdvLevelSweep::Compute(const double* columns, double y, std::int32_t count, Passages& passages) const
{
    if (m_axis == Direction::Nail)
        return ComputeAlongAxis(columns, y, count, passages);
    Passages::Lane radii;
    // With the axis along y, a whole row is at one height of the solid, and the x of 0 isn't read.
    if (m_axis == Direction::Row)
        std::fill_n(radii.begin(), count, GetRadius(GetHeight(0, y)));
    else
        for (std::int32_t i = 0; i < count; ++i)
            radii[i] = GetRadius(GetHeight(columns[i], y));
    ComputeAcrossAxis(columns, y, count, radii, passages);
}

__attribute__((target_clones("avx2", "default"))) void qdvLevelSweep::ComputeAcrossAxis(
    const double* columns, double y, std::int32_t count, const Passages::Lane& radii, Passages& passages) const
{
    const double alongX = m_alongX;
    const double start = GetAlong(0, y);
    const double distance = m_distance;
    const double inverseDistance = 1 / distance;
    const double height = m_start.z;
    const double rise = m_rise;
    const double steepness = m_steepness;
    const auto stand = [=](double along, double radius, double time, double upwards)
    {
        constexpr double kTouch = 1e-9;
        const double late = time > 0 ? time : 0;
        const double passed = late < 1 ? late : 1;
        const double beside = along - passed * distance;
        const double square = radius * radius - beside * beside;
        const double stands = height + passed * rise + upwards * std::sqrt(square > 0 ? square : 0);
        const bool isMissed = (radius < 0) | (square < -kTouch);
        return isMissed ? -upwards * kFar : stands;
    };
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double along = start + columns[i] * alongX;
        // On a rising way the disc is lowest for nails ahead of its centre and highest for those
        // behind. Radius 5, distance 4 and rise 3 give a lead of 3, so a nail at 5 is lowest at (5
        // - 3) / 4 = 0.5. Its high time of 2 is clamped to 1 for the height but stored as it is.
        const double lead = steepness * radii[i];
        passages.lowTime[i] = (along - lead) * inverseDistance;
        passages.low[i] = stand(along, radii[i], passages.lowTime[i], -1);
        passages.highTime[i] = (along + lead) * inverseDistance;
        passages.high[i] = stand(along, radii[i], passages.highTime[i], 1);
    }
}

void qdvLevelSweep::ComputeAlongAxis(const double* columns, double y, std::int32_t count, Passages& passages) const
{
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double along = GetAlong(columns[i], y);
        const double beside = (y - m_start.y) * m_alongX - (columns[i] - m_start.x) * m_alongY;
        // What lies beyond the ends of the way; 0 between them. With a distance of 10, a nail at
        // 13 along and 4 beside is 3 ahead, so the axis comes no nearer than 5. There the convex
        // solid has its greatest extent on the nail.
        const double ahead = along - std::clamp(along, 0.0, m_distance);
        const Range<double> heights = m_solid->GetHeights(std::sqrt(beside * beside + ahead * ahead));
        const bool isMissed = heights.first > heights.last;
        passages.lowTime[i] = passages.highTime[i] = along / m_distance;
        // Upside down, the range is mirrored about the middle, so its last height becomes the
        // lowest.
        passages.low[i] = isMissed ? kFar : m_start.z + (m_side > 0 ? heights.first : -heights.last);
        passages.high[i] = isMissed ? -kFar : m_start.z + (m_side > 0 ? heights.last : -heights.first);
    }
}

bool qdvLevelSweep::IsLowestAtStart(double x, double y) const
{
    const double radius = m_axis == Direction::Nail ? 0 : std::max(GetRadius(GetHeight(x, y)), 0.0);
    // The same as a low time of 0 or less in Compute, without the division.
    return GetAlong(x, y) <= m_steepness * radius;
}

std::optional<qdvLevelSweep::Vector> qdvLevelSweep::FindShaftNormal(
    const Vector& point, double time, bool isUpper) const
{
    const double height = GetHeight(point.x, point.y);
    if (m_axis == Direction::Nail || height < m_solid->GetShaft().first || height > m_solid->GetShaft().last)
        return std::nullopt;
    const double passed = std::clamp(time, 0.0, 1.0);
    // Here the normal depends only on the slope of the way, so it is the same for all such nails.
    // At the ends it points from the axis to the point instead.
    if (passed > 0 && passed < 1) // the wall is straight
    {
        const double upwards = isUpper ? 1 : -1;
        const double along = -upwards * m_steepness;
        return Vector{m_alongX * along, m_alongY * along, upwards * m_distance / m_length};
    }
    const double along = (GetAlong(point.x, point.y) - passed * m_distance) * m_inverseRadius;
    return Vector{m_alongX * along, m_alongY * along, (point.z - m_start.z - passed * m_rise) * m_inverseRadius};
}

qdvLevelSweep::Vector qdvLevelSweep::GetContact(const Vector& point, double time, bool isUpper) const
{
    const double passed = std::clamp(time, 0.0, 1.0);
    const Vector way{m_alongX * m_distance, m_alongY * m_distance, m_rise};
    if (passed == 0 || passed == 1)
        return point - m_start - way * passed;
    // Counted across the way, while the place along it is left out between the ends. Nails on one
    // line along the way thus get the same contact but for rounding.
    const double beside = (point.y - m_start.y) * m_alongX - (point.x - m_start.x) * m_alongY;
    if (m_axis == Direction::Nail)
        return {-m_alongY * beside, m_alongX * beside, point.z - m_start.z};
    const double radius = std::max(GetRadius(GetHeight(point.x, point.y)), 0.0);
    const double upwards = isUpper ? 1 : -1;
    const double lead = -upwards * m_steepness * radius;
    return {m_alongX * lead - m_alongY * beside, m_alongY * lead + m_alongX * beside,
        upwards * radius * m_distance / m_length};
}

double qdvLevelSweep::GetLead(double y) const
{
    switch (m_axis)
    {
    case Direction::Nail:
        return 0;
    case Direction::Row:
        return std::abs(m_steepness) * std::max(GetRadius(GetHeight(0, y)), 0.0);
    default:
        // With the axis along x the radius differs from nail to nail, so the largest one serves as
        // a bound for the row.
        return std::abs(m_steepness) * m_solid->GetLargestRadius();
    }
}

void qdvLevelSweep::KeepReached(Range<double>& columns, double y, double) const
{
    const double radius = m_axis == Direction::Row ? GetRadius(GetHeight(0, y)) : m_solid->GetLargestRadius();
    const double endY = m_start.y + m_alongY * m_distance;
    // The sign of the radius rejects a row that passes beside the solid's ends. For the other
    // axes, y has to lie within one radius of the stretch between start and end.
    if (radius < 0 || (m_axis != Direction::Row &&
                          (y < std::min(m_start.y, endY) - radius || y > std::max(m_start.y, endY) + radius)))
    {
        columns = {1, -1};
        return;
    }
    Range<double> reached{columns.first - m_start.x, columns.last - m_start.x};
    if (m_axis == Direction::Column)
        reached = {
            std::max(reached.first, -m_solid->GetHalfHeight()), std::min(reached.last, m_solid->GetHalfHeight())};
    else
    {
        Clip(reached, (y - m_start.y) * m_alongY, m_alongX, {-radius, m_distance + radius});
        // An upright solid also limits how far a nail may be beside the way, which together with
        // the limit along it gives a box around the swept area.
        if (m_axis == Direction::Nail)
            Clip(reached, (y - m_start.y) * m_alongX, -m_alongY, {-radius, radius});
    }
    columns = {reached.first + m_start.x, reached.last + m_start.x};
}

void qdvLevelSweep::KeepAfter(Range<double>& columns, double y, double time, Side) const
{
    Range<double> kept{columns.first - m_start.x, columns.last - m_start.x};
    // A contact may lie up to one lead behind the middle, so the limit moves back by that much and
    // no nail with a later time is lost. kFar leaves the other side open.
    Clip(kept, (y - m_start.y) * m_alongY, m_alongX, {time * m_distance - GetLead(y), kFar});
    columns = {kept.first + m_start.x, kept.last + m_start.x};
}

void qdvLevelSweep::KeepBefore(Range<double>& columns, double y, double time, Side) const
{
    Range<double> kept{columns.first - m_start.x, columns.last - m_start.x};
    // The mirror of KeepAfter: the lead is added, as a contact may also lie ahead of the middle.
    Clip(kept, (y - m_start.y) * m_alongY, m_alongX, {-kFar, time * m_distance + GetLead(y)});
    columns = {kept.first + m_start.x, kept.last + m_start.x};
}
} // namespace Verifier::SI
