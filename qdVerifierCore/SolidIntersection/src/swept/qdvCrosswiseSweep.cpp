/*
 * Finds the lowest and highest place where a convex solid, its axis along x or y, cuts each nail
 * along z while it moves straight, and the time, as a share of the way, at which that happens.
 * SetWay comes first: it splits the way into a part square to the axis and a climb along it, and
 * prepares the straight walls. Compute then fills a row by formula, and Correct searches singly
 * for nails that a climb leads past more than one straight wall. FindWallNormal and GetContact
 * turn a point and its time into surface data, while KeepTimes narrows a row to the nails that
 * matter.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/qdvCrosswiseSweep.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
namespace
{
// A missed nail gets low = kFar and high = -kFar, so its range is empty.
constexpr double kFar = 1e30;
constexpr double kTouch = 1e-9; ///< what passes by no more still touches, in squares of lengths

/// The part of a way square to an axis on the grid, whose length may differ from 1 by the last bit.
qdvCrosswiseSweep::Vector GetAcross(const qdvCrosswiseSweep::Vector& way, const qdvCrosswiseSweep::Vector& axis)
{
    return {axis.x != 0 ? 0 : way.x, axis.y != 0 ? 0 : way.y, way.z};
}
} // namespace

bool qdvCrosswiseSweep::Suits(const Vector& axis, const Vector& way)
{
    // The != between the comparisons holds if exactly one of x and y is set. A way purely along
    // the axis is refused, because SetWay divides by the length of the part across it.
    return (axis.x != 0) != (axis.y != 0) && axis.z == 0 && GetAcross(way, axis) != Vector{};
}

void qdvCrosswiseSweep::SetWay(const qdvConvexSolid& solid, const Vector& axis, const Vector& from, const Vector& to)
{
    m_solid = &solid;
    m_axis = axis.x != 0 ? Direction::Column : Direction::Row;
    m_side = axis.x + axis.y + axis.z < 0 ? -1 : 1;
    m_start = from;
    const Vector way = GetAcross(to - from, axis);
    const Vector climb = to - from - way;
    // At most one component is left here, so the sum is the signed climb. m_side makes it count
    // from the solid's bottom to its top.
    m_climb = m_side * (climb.x + climb.y + climb.z);
    m_length = Length(way);
    const double distance = std::hypot(way.x, way.y);
    // A way straight along the nails covers nothing of the grid. The tiny distance keeps later
    // divisions finite, and the direction is then chosen square to the axis.
    m_distance = std::max(distance, kUpright * m_length);
    m_alongX = distance > 0 ? way.x / distance : m_axis == Direction::Column ? 0 : 1;
    m_alongY = distance > 0 ? way.y / distance : m_axis == Direction::Column ? 1 : 0;
    m_rise = way.z;
    m_steepness = way.z / m_length;
    SetWalls();
}

/// While a nail passes a straight wall, the disc that it meets grows evenly. So it is lowest or highest there always at
/// the same angle, unless the way goes nearly along the nail.
void qdvCrosswiseSweep::SetWalls()
{
    m_walls.clear();
    const auto& discs = m_solid->GetDiscs();
    for (std::size_t i = 0; i + 1 < discs.size(); ++i)
    {
        const qdvConvexSolid::Wall& wall = m_solid->GetWalls()[i];
        const double cosine = std::sqrt(std::max(1 - wall.lowerSine * wall.lowerSine, 0.0));
        // A flat wall with cosine 0 also ends here, before the division by it. For the walls that
        // stay, |growth| < m_distance, which keeps the root real and the divisor m_distance +
        // growth * sine above 0.
        if (wall.IsArc() || cosine * m_distance <= std::abs(m_climb * wall.lowerSine))
            continue;
        const double widening = -wall.lowerSine / cosine;
        // A nail at height h at the start meets the solid at h - time * m_climb. A sine of -0.6
        // gives a widening of 0.75, and with a climb of 0.8 the radius changes by -0.6.
        const double growth = -m_climb * widening;
        const double root = std::sqrt(m_length * m_length - growth * growth);
        // Otherwise both tangent points would lie on the same side of the disc's centre, and they
        // could not stand for the lowest and the highest place.
        if (root * m_distance <= std::abs(growth * m_rise))
            continue;
        // At an extreme, the disc's unit normal times the way equals -growth. Solved for the part
        // along the way, this gives late plus or minus lead. With a distance of 1, no rise and a
        // growth of -0.6, the root is 0.8, lead is 0 and both sines are 0.6.
        const double late = -growth * m_distance / (m_length * m_length);
        const double lead = m_rise * root / (m_length * m_length);
        // A nail has to stay between the wall's two discs for the whole way. A wall from 2 to 10
        // with a climb of 3 leaves the starting heights 5 to 10; one shorter than the climb leaves
        // an empty range that FindWall can't match.
        m_walls.push_back({{discs[i].height + std::max(m_climb, 0.0), discs[i + 1].height + std::min(m_climb, 0.0)},
            {discs[i].radius - widening * discs[i].height, growth, {late + lead, late - lead}}, widening,
            wall.lowerSine, cosine});
    }
}

const qdvCrosswiseSweep::Wall* qdvCrosswiseSweep::FindWall(double height) const
{
    const auto wall = std::ranges::find_if(
        m_walls, [height](const Wall& wall) { return height >= wall.heights.first && height <= wall.heights.last; });
    return wall == m_walls.end() ? nullptr : &*wall;
}

qdvCrosswiseSweep::Disc qdvCrosswiseSweep::GetDisc(double height) const
{
    const Wall* const wall = FindWall(height);
    if (!wall)
        return {GetWidest(height), 0, {m_steepness, -m_steepness}};
    Disc disc = wall->disc;
    disc.radius += wall->widening * height;
    return disc;
}

double qdvCrosswiseSweep::GetHeight(double x, double y) const
{
    return m_side * (m_axis == Direction::Column ? x - m_start.x : y - m_start.y);
}

Range<double> qdvCrosswiseSweep::GetAlike(Direction axis, double middle) const
{
    if (m_axis != axis)
        return {1, -1};
    const double first = m_solid->GetShaft().first + std::max(m_climb, 0.0);
    const double last = m_solid->GetShaft().last + std::min(m_climb, 0.0);
    // Upside down, heights count against the grid, so the ends change places as well as sign. An
    // empty shaft stays empty.
    return m_side > 0 ? Range<double>{middle + first, middle + last} : Range<double>{middle - last, middle - first};
}

double qdvCrosswiseSweep::GetRadius(double height) const
{
    if (height >= m_solid->GetShaft().first && height <= m_solid->GetShaft().last)
        return m_solid->GetLargestRadius();
    const double end = m_solid->GetHalfHeight();
    return std::abs(height) <= end + m_solid->GetOverlap() ? m_solid->GetOutline(std::clamp(height, -end, end)).radius
                                                           : -1;
}

double qdvCrosswiseSweep::GetWidest(double height) const
{
    if (m_climb == 0)
        return GetRadius(height);
    const double end = m_solid->GetHalfHeight();
    const auto one = m_solid->GetOutline(std::clamp(height, -end, end));
    const auto other = m_solid->GetOutline(std::clamp(height - m_climb, -end, end));
    // With sines of the same sign the radius only grows or only shrinks between both heights, so
    // one end is widest. Otherwise the widest place may lie between them, and the largest radius
    // is an upper bound.
    return one.sine * other.sine > 0 ? std::max(one.radius, other.radius) : m_solid->GetLargestRadius();
}

void qdvCrosswiseSweep::Compute(const double* columns, double y, std::int32_t count, Passages& passages) const
{
    Discs discs;
    if (m_axis == Direction::Row)
    {
        const Disc disc = GetDisc(GetHeight(0, y));
        for (std::int32_t i = 0; i < count; ++i)
            discs.Set(i, disc);
    }
    else
        for (std::int32_t i = 0; i < count; ++i)
            discs.Set(i, GetDisc(GetHeight(columns[i], y)));
    ComputeAcrossAxis(columns, y, count, discs, passages);
}

__attribute__((target_clones("avx2", "default"))) void qdvCrosswiseSweep::ComputeAcrossAxis(
    const double* columns, double y, std::int32_t count, const Discs& discs, Passages& passages) const
{
    const double alongX = m_alongX;
    const double start = GetAlong(0, y);
    const double distance = m_distance;
    const double height = m_start.z;
    const double rise = m_rise;
    // The time solves along = time * distance + (radius + time * growth) * sine. For along 3.32,
    // radius 5, growth -0.6, sine 0.6 and distance 1 it is 0.32 / 0.64 = 0.5. It is stored
    // unclamped, so a value outside 0 to 1 tells that an end of the way decides.
    const auto pass = [=](double along, double radius, double growth, double sine, double upwards, double& time)
    {
        time = (along - radius * sine) / (distance + growth * sine);
        const double late = time > 0 ? time : 0;
        const double passed = late < 1 ? late : 1;
        const double beside = along - passed * distance;
        const double met = radius + passed * growth;
        const double square = met * met - beside * beside;
        const double stands = height + passed * rise + upwards * std::sqrt(square > 0 ? square : 0);
        // The radius needs its own test, as -1 squared would look like a hit. The single | avoids
        // a branch in the simd loop.
        const bool isMissed = (radius < 0) | (square < -kTouch);
        return isMissed ? -upwards * kFar : stands;
    };
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double along = start + columns[i] * alongX;
        passages.low[i] = pass(along, discs.radii[i], discs.growths[i], discs.lowSines[i], -1, passages.lowTime[i]);
        passages.high[i] = pass(along, discs.radii[i], discs.growths[i], discs.highSines[i], 1, passages.highTime[i]);
    }
}

void qdvCrosswiseSweep::Correct(double x, double y, bool isUpper, double& time, double& end) const
{
    const double height = GetHeight(x, y);
    if (m_climb == 0 || FindWall(height))
        return;
    const double upwards = isUpper ? 1 : -1;
    const double along = GetAlong(x, y);
    double passed = 0;
    double square = 0;
    constexpr double kNearlyMissed = 1e-3; // by what a nail that just leaves the solid then needs an exact time
    // The first round runs because square starts at 0. Near its extreme the height hardly depends
    // on the time, so 1e-7 does for a clear hit, and only a nail just touched or barely missed is
    // searched again. A radius of -1 makes square -1 and ends the search.
    for (const double accuracy : {1e-7, 1e-13})
        if (square <= 0 && square > -kNearlyMissed)
        {
            time = FindTime(along, height, upwards, accuracy);
            passed = std::clamp(time, 0.0, 1.0);
            const double radius = GetRadius(height - passed * m_climb);
            const double beside = along - passed * m_distance;
            square = radius < 0 ? radius : radius * radius - beside * beside;
        }
    const bool isMissed = square < -kTouch;
    end = isMissed ? -upwards * kFar : m_start.z + passed * m_rise + upwards * std::sqrt(std::max(square, 0.0));
}

double qdvCrosswiseSweep::FindTime(double along, double height, double upwards, double accuracy) const
{
    if (m_climb == 0)
        return (along + upwards * m_steepness * std::max(GetRadius(height), 0.0)) / m_distance;
    if (FindWall(height))
    {
        const Disc disc = GetDisc(height);
        const double sine = disc.sines[upwards > 0];
        return (along - disc.radius * sine) / (m_distance + disc.growth * sine);
    }
    const auto& [shaftFirst, shaftLast] = m_solid->GetShaft();
    const double end = m_solid->GetHalfHeight();
    // The times at which the nail is between the solid's ends. With an end of 5, a height of 7 and
    // a climb of 4 they are 0.5 to 3, which the next line cuts to 0.5 to 1.
    Range<double> times = MakeRange((height + end) / m_climb, (height - end) / m_climb);
    times = {std::max(times.first, 0.0), std::min(times.last, 1.0)};
    if (times.first > times.last)
        return 0;
    if (shaftFirst == -end && shaftLast == end)
        return std::clamp(
            (along + upwards * m_steepness * m_solid->GetLargestRadius()) / m_distance, times.first, times.last);
    return SearchTime(along, height, upwards, times, accuracy);
}

/// Where the disc's end on the nail moves neither up nor down. What decides is multiplied by the cosine of the wall's
/// lean, which may be 0.
double qdvCrosswiseSweep::SearchTime(
    double along, double height, double upwards, Range<double> times, double accuracy) const
{
    // Below 0 the nail's end still moves outwards, above 0 it moves back, so the extreme lies
    // where the sign changes from minus to plus. Where the disc misses the nail, the sign tells
    // whether the gap closes, which leads the search to a hit.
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
    // The extreme is already past. If the solid reaches the nail only later, that moment is the
    // answer; otherwise -1 says that the start of the way decides, as 2 does for its end.
    if (first >= 0)
        return times.first > 0 ? times.first : kBefore;
    double last = getTrend(times.last - beside);
    if (last <= 0)
        return times.last < 1 ? times.last : kAfter;

    // The secant, and the half where one side stays.
    constexpr int kMostSteps = 100;
    int kept = 0;
    for (int step = 0; step < kMostSteps && times.last - times.first > accuracy; ++step)
    {
        // As first < 0 < last, the share lies between 0 and 1: -1 and 3 give 0.25. The sign of
        // kept tells which end moved last, its size how often in a row. From the second time the
        // other end's value is halved, and after three the interval is bisected.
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
    constexpr double kWholeWay = 1; // how things stand at its ends is all that counts
    // The times span at most 1, so with this accuracy the search loop doesn't run. An extreme
    // within the way gives the middle of the range, which is above 0.
    return FindTime(GetAlong(x, y), GetHeight(x, y), -1, kWholeWay) <= 0;
}

std::optional<qdvCrosswiseSweep::Vector> qdvCrosswiseSweep::FindWallNormal(
    const Vector& point, double time, bool isUpper) const
{
    const double height = GetHeight(point.x, point.y);
    const Wall* const wall = FindWall(height);
    if (!wall)
        return std::nullopt;
    const double passed = std::clamp(time, 0.0, 1.0);
    double along = wall->disc.sines[isUpper]; // everywhere between the ends of the way
    double up = (isUpper ? 1 : -1) * std::sqrt(1 - along * along);
    // At an end of the way the nail meets the disc of the standing solid, so the direction comes
    // from the point, counted from the disc's centre.
    if (passed == 0 || passed == 1)
    {
        const double radius = wall->disc.radius + wall->widening * height + passed * wall->disc.growth;
        along = (GetAlong(point.x, point.y) - passed * m_distance) / radius;
        up = (point.z - m_start.z - passed * m_rise) / radius;
    }
    Vector normal{m_alongX * along * wall->cosine, m_alongY * along * wall->cosine, up * wall->cosine};
    (m_axis == Direction::Column ? normal.x : normal.y) += m_side * wall->sine;
    return normal;
}

qdvCrosswiseSweep::Vector qdvCrosswiseSweep::GetContact(const Vector& point, double time, bool isUpper) const
{
    const double passed = std::clamp(time, 0.0, 1.0);
    Vector way{m_alongX * m_distance, m_alongY * m_distance, m_rise};
    (m_axis == Direction::Column ? way.x : way.y) = m_side * m_climb;
    if (passed == 0 || passed == 1 || m_climb != 0)
        return point - m_start - way * passed;
    // The place along the way is left out on purpose, so that it can't bring in rounding. Radius 5
    // on a way with distance 4 and rise 3 gives the upper end a lead of -3 and a height of 4.
    const double beside = (point.y - m_start.y) * m_alongX - (point.x - m_start.x) * m_alongY;
    const double radius = std::max(GetRadius(GetHeight(point.x, point.y)), 0.0);
    const double upwards = isUpper ? 1 : -1;
    const double lead = -upwards * m_steepness * radius;
    return {m_alongX * lead - m_alongY * beside, m_alongY * lead + m_alongX * beside,
        upwards * radius * m_distance / m_length};
}

double qdvCrosswiseSweep::GetLead(double height) const
{
    const double radius = m_solid->GetLargestRadius();
    if (m_climb == 0)
        return std::abs(m_steepness) * std::max(GetRadius(height), 0.0);
    const double end = m_solid->GetHalfHeight();
    const auto [first, last] = MakeRange(height, height - m_climb);
    // A nail that passes an end of the solid may touch there on any side, so the lead can be the
    // whole radius.
    if (first < -end || last > end)
        return radius;
    // Walls lean more and more towards both ends.
    const double sine = std::max(std::abs(m_solid->GetOutline(first).sine), std::abs(m_solid->GetOutline(last).sine));
    // The lead's share of the radius is at most (|rise| + |growth|) / distance. A rise of 1, a
    // climb of 2, a sine of 0.6 and a distance of 10 give (1 + 1.5) / 10 = 0.25.
    const double rise = std::abs(m_rise) + std::abs(m_climb) * sine / std::sqrt(std::max(1 - sine * sine, 1e-12));
    return radius * std::min(rise / m_distance, 1.0);
}

void qdvCrosswiseSweep::KeepReached(Range<double>& columns, double y) const
{
    const double radius = m_solid->GetLargestRadius();
    const double end = m_solid->GetHalfHeight();
    // Starting heights of the nails that meet the solid at some time: an end of 5 and a climb of 3
    // give -5 to 8.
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

void qdvCrosswiseSweep::KeepTimes(Range<double>& columns, double y, const Range<double>& times) const
{
    KeepReached(columns, y);
    if (columns.first > columns.last)
        return;
    const Range<double> passed{times.first * m_distance, times.last * m_distance};
    if (m_axis == Direction::Row)
    {
        const double lead = GetLead(GetHeight(0, y));
        Range<double> kept{columns.first - m_start.x, columns.last - m_start.x};
        Clip(kept, 0.0, m_alongX, {passed.first - lead, passed.last + lead});
        columns = {kept.first + m_start.x, kept.last + m_start.x};
        return;
    }

    // All nails of the row are at one place along the way. The shaft has the smallest lead.
    const double along = GetAlong(0, y);
    // The lead that a contact needs to reach this row. For a stretch from 2 to 6 and a row at 9 it
    // is 3; within the stretch it isn't positive.
    const double needed = std::max(passed.first - along, along - passed.last);
    if (m_climb == 0)
    {
        if (needed > std::abs(m_steepness) * m_solid->GetLargestRadius())
            columns = {1, -1};
        return;
    }
    const Range<double> shaft = GetAlikeColumns();
    // Leads grow from the shaft outwards. If one end's lead is too small, so are those from there
    // through the shaft, and these nails can go. If both ends reach far enough all stay, as one
    // range can't leave out its middle.
    const bool isFirstOff = GetLead(GetHeight(columns.first, y)) < needed;
    const bool isLastOff = GetLead(GetHeight(columns.last, y)) < needed;
    if (isFirstOff && isLastOff)
        columns = {1, -1};
    else if (isFirstOff && shaft.first <= shaft.last)
        columns.first = std::max(columns.first, shaft.last);
    else if (isLastOff && shaft.first <= shaft.last)
        columns.last = std::min(columns.last, shaft.first);
}
} // namespace Verifier::SI
