#include "qdVerifierCore/SolidIntersection/src/swept/qdvCrosswiseSweep.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
namespace
{
constexpr double kFar = 1e30;

/// As a share of the way: what goes along the nails leans a little, so that places at infinity stay on their side.
constexpr double kUpright = 1e-9;

/// The part of a way square to an axis on the grid, whose length may differ from 1 by the last bit.
qdvCrosswiseSweep::Vector GetAcross(const qdvCrosswiseSweep::Vector& way, const qdvCrosswiseSweep::Vector& axis)
{
    return {axis.x != 0 ? 0 : way.x, axis.y != 0 ? 0 : way.y, way.z};
}
} // namespace

bool qdvCrosswiseSweep::Suits(const Vector& axis, const Vector& way)
{
    return (axis.x != 0) != (axis.y != 0) && axis.z == 0 && GetAcross(way, axis) != Vector{};
}

void qdvCrosswiseSweep::SetWay(const qdvConvexSolid& solid, const Vector& axis, const Vector& from, const Vector& to)
{
    m_solid = &solid;
    m_inverseRadius = 1 / solid.GetLargestRadius();
    m_axis = axis.x != 0 ? Direction::Column : Direction::Row;
    m_side = axis.x + axis.y + axis.z < 0 ? -1 : 1;
    m_start = from;
    const Vector way = GetAcross(to - from, axis);
    const Vector climb = to - from - way;
    m_climb = m_side * (climb.x + climb.y + climb.z);
    m_length = Length(way);
    const double distance = std::hypot(way.x, way.y);
    m_distance = std::max(distance, kUpright * m_length);
    m_alongX = distance > 0 ? way.x / distance : m_axis == Direction::Column ? 0 : 1;
    m_alongY = distance > 0 ? way.y / distance : m_axis == Direction::Column ? 1 : 0;
    m_rise = way.z;
    m_steepness = way.z / m_length;
}

double qdvCrosswiseSweep::GetHeight(double x, double y) const
{
    return m_side * (m_axis == Direction::Column ? x - m_start.x : y - m_start.y);
}

Range<double> qdvCrosswiseSweep::GetAlike(Direction axis, double middle) const
{
    if (m_axis != axis || m_climb != 0)
        return {1, -1};
    const auto& [first, last] = m_solid->GetShaft();
    return m_side > 0 ? Range<double>{middle + first, middle + last} : Range<double>{middle - last, middle - first};
}

double qdvCrosswiseSweep::GetRadius(double height) const
{
    if (height >= m_solid->GetShaft().first && height <= m_solid->GetShaft().last)
        return m_solid->GetLargestRadius();
    constexpr double kTouch = 1e-5; // a nail between two parts of a tool must not slip through
    const double end = m_solid->GetHalfHeight();
    return std::abs(height) <= end + kTouch ? m_solid->GetOutline(std::clamp(height, -end, end)).radius : -1;
}

void qdvCrosswiseSweep::Compute(const double* columns, double y, std::int32_t count, Passages& passages) const
{
    if (m_climb != 0)
        return ComputeOnSlope(columns, y, count, passages);
    Passages::Lane radii;
    if (m_axis == Direction::Row)
        std::fill_n(radii.begin(), count, GetRadius(GetHeight(0, y)));
    else
        for (std::int32_t i = 0; i < count; ++i)
            radii[i] = GetRadius(GetHeight(columns[i], y));
    ComputeAcrossAxis(columns, y, count, radii, passages);
}

__attribute__((target_clones("avx2", "default"))) void qdvCrosswiseSweep::ComputeAcrossAxis(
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
        const double lead = steepness * radii[i];
        passages.lowTime[i] = (along - lead) * inverseDistance;
        passages.low[i] = stand(along, radii[i], passages.lowTime[i], -1);
        passages.highTime[i] = (along + lead) * inverseDistance;
        passages.high[i] = stand(along, radii[i], passages.highTime[i], 1);
    }
}

/// Nearly all nails meet the shaft. So that is assumed, and the others are done again.
void qdvCrosswiseSweep::ComputeOnSlope(const double* columns, double y, std::int32_t count, Passages& passages) const
{
    Passages::Lane radii;
    radii.fill(m_solid->GetLargestRadius());
    ComputeAcrossAxis(columns, y, count, radii, passages);
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double height = GetHeight(columns[i], y);
        const auto correct = [&](double& time, double& end, double upwards)
        {
            if (IsOnShaft(height, time))
                return;
            const double along = GetAlong(columns[i], y);
            time = FindTime(along, height, upwards);
            const double passed = std::clamp(time, 0.0, 1.0);
            const double radius = GetRadius(height - passed * m_climb);
            const double beside = along - passed * m_distance;
            const double square = radius * radius - beside * beside;
            constexpr double kTouch = 1e-9;
            const bool isMissed = radius < 0 || square < -kTouch;
            end = isMissed ? -upwards * kFar : m_start.z + passed * m_rise + upwards * std::sqrt(std::max(square, 0.0));
        };
        correct(passages.lowTime[i], passages.low[i], -1);
        correct(passages.highTime[i], passages.high[i], 1);
    }
}

bool qdvCrosswiseSweep::IsOnShaft(double height, double time) const
{
    const auto& [first, last] = m_solid->GetShaft();
    const double met = height - std::clamp(time, 0.0, 1.0) * m_climb;
    return met >= first && met <= last;
}

double qdvCrosswiseSweep::GetTimeOnShaft(double along, double upwards) const
{
    return (along + upwards * m_steepness * m_solid->GetLargestRadius()) / m_distance;
}

double qdvCrosswiseSweep::FindTime(double along, double height, double upwards) const
{
    if (m_climb == 0)
        return (along + upwards * m_steepness * std::max(GetRadius(height), 0.0)) / m_distance;

    const double onShaft = GetTimeOnShaft(along, upwards);
    if (IsOnShaft(height, onShaft))
        return onShaft;
    const auto& [shaftFirst, shaftLast] = m_solid->GetShaft();
    const double end = m_solid->GetHalfHeight();
    Range<double> times = MakeRange((height + end) / m_climb, (height - end) / m_climb);
    times = {std::max(times.first, 0.0), std::min(times.last, 1.0)};
    if (times.first > times.last)
        return 0;
    if (shaftFirst == -end && shaftLast == end)
        return std::clamp(onShaft, times.first, times.last);
    return SearchTime(along, height, upwards, times);
}

/// Where the disc's end on the nail moves neither up nor down. What decides is multiplied by the cosine of the wall's
/// lean, which may be 0.
double qdvCrosswiseSweep::SearchTime(double along, double height, double upwards, Range<double> times) const
{
    const auto getTrend = [&](double time)
    {
        const auto [radius, sine] = m_solid->GetOutline(height - time * m_climb);
        const double cosine = std::sqrt(1 - sine * sine);
        const double beside = along - time * m_distance;
        const double square = radius * radius - beside * beside;
        if (square < 0) // towards the nail
            return -std::copysign(cosine * m_distance, beside) - sine * m_climb;
        return cosine * (-upwards * m_rise * std::sqrt(square) - beside * m_distance) - radius * sine * m_climb;
    };
    constexpr double kBefore = -1;
    constexpr double kAfter = 2;
    constexpr double kBeside = 1e-9; // at a tip itself nothing moves
    const double beside = kBeside * (times.last - times.first);
    double first = getTrend(times.first + beside);
    if (first >= 0)
        return times.first > 0 ? times.first : kBefore;
    double last = getTrend(times.last - beside);
    if (last <= 0)
        return times.last < 1 ? times.last : kAfter;

    // The secant, and the half where one side stays.
    constexpr int kMostSteps = 60;
    constexpr double kAccuracy = 1e-9;
    int kept = 0;
    for (int step = 0; step < kMostSteps && times.last - times.first > kAccuracy; ++step)
    {
        const double share = std::abs(kept) > 2 ? 0.5 : first / (first - last);
        const double time = times.first + (times.last - times.first) * share;
        const double trend = getTrend(time);
        if (trend == 0)
            return time;
        if (trend < 0)
        {
            times.first = time;
            first = trend;
            kept = std::max(kept, 0) + 1;
            if (kept > 1)
                last /= 2;
        }
        else
        {
            times.last = time;
            last = trend;
            kept = std::min(kept, 0) - 1;
            if (kept < -1)
                first /= 2;
        }
    }
    return (times.first + times.last) / 2;
}

bool qdvCrosswiseSweep::IsLowestAtStart(double x, double y) const
{
    return FindTime(GetAlong(x, y), GetHeight(x, y), -1) <= 0;
}

std::optional<qdvCrosswiseSweep::Vector> qdvCrosswiseSweep::FindShaftNormal(
    const Vector& point, double time, bool isUpper) const
{
    const double upwards = isUpper ? 1 : -1;
    const double height = GetHeight(point.x, point.y);
    if (time > 0 && time < 1) // the wall is straight
    {
        const double onShaft = m_climb == 0 ? time : GetTimeOnShaft(GetAlong(point.x, point.y), upwards);
        if (!IsOnShaft(height, onShaft))
            return std::nullopt;
        const double along = -upwards * m_steepness;
        return Vector{m_alongX * along, m_alongY * along, upwards * m_distance / m_length};
    }
    if (!IsOnShaft(height, time))
        return std::nullopt;
    const double passed = std::clamp(time, 0.0, 1.0);
    const double along = (GetAlong(point.x, point.y) - passed * m_distance) * m_inverseRadius;
    return Vector{m_alongX * along, m_alongY * along, (point.z - m_start.z - passed * m_rise) * m_inverseRadius};
}

qdvCrosswiseSweep::Vector qdvCrosswiseSweep::GetContact(const Vector& point, double time, bool isUpper) const
{
    const double passed = std::clamp(time, 0.0, 1.0);
    Vector way{m_alongX * m_distance, m_alongY * m_distance, m_rise};
    (m_axis == Direction::Column ? way.x : way.y) = m_side * m_climb;
    if (passed == 0 || passed == 1 || m_climb != 0)
        return point - m_start - way * passed;
    const double beside = (point.y - m_start.y) * m_alongX - (point.x - m_start.x) * m_alongY;
    const double radius = std::max(GetRadius(GetHeight(point.x, point.y)), 0.0);
    const double upwards = isUpper ? 1 : -1;
    const double lead = -upwards * m_steepness * radius;
    return {m_alongX * lead - m_alongY * beside, m_alongY * lead + m_alongX * beside,
        upwards * radius * m_distance / m_length};
}

double qdvCrosswiseSweep::GetLead(double y) const
{
    if (m_climb != 0)
        return m_solid->GetLargestRadius();
    const bool isSameForRow = m_axis == Direction::Row;
    return std::abs(m_steepness) *
           (isSameForRow ? std::max(GetRadius(GetHeight(0, y)), 0.0) : m_solid->GetLargestRadius());
}

void qdvCrosswiseSweep::KeepReached(Range<double>& columns, double y, double) const
{
    const double radius = m_solid->GetLargestRadius();
    const double end = m_solid->GetHalfHeight();
    const Range<double> heights{std::min(m_climb, 0.0) - end, std::max(m_climb, 0.0) + end};
    const double row = y - m_start.y;
    const double wayY = m_alongY * m_distance;
    const bool isReached = m_axis == Direction::Row
                               ? m_side * row >= heights.first && m_side * row <= heights.last
                               : row >= std::min(wayY, 0.0) - radius && row <= std::max(wayY, 0.0) + radius;
    if (!isReached)
    {
        columns = {1, -1};
        return;
    }
    Range<double> reached{columns.first - m_start.x, columns.last - m_start.x};
    if (m_axis == Direction::Column)
    {
        const Range<double> sides = MakeRange(m_side * heights.first, m_side * heights.last);
        reached = {std::max(reached.first, sides.first), std::min(reached.last, sides.last)};
    }
    else
        Clip(reached, row * m_alongY, m_alongX, {-radius, m_distance + radius});
    columns = {reached.first + m_start.x, reached.last + m_start.x};
}

void qdvCrosswiseSweep::KeepTimes(Range<double>& columns, double y, const Range<double>& times, Side) const
{
    const double lead = GetLead(y);
    Range<double> kept{columns.first - m_start.x, columns.last - m_start.x};
    Clip(kept, (y - m_start.y) * m_alongY, m_alongX, {times.first * m_distance - lead, times.last * m_distance + lead});
    columns = {kept.first + m_start.x, kept.last + m_start.x};
}
} // namespace Verifier::SI
