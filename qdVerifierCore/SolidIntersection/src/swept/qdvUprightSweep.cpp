#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"

#include <algorithm>
#include <numeric>

namespace Verifier::SI
{
namespace
{
constexpr double kFar = 1e30;

/// Of times: rounding must not lose a nail between two ways.
constexpr double kRounding = 1e-9;

/// As a share of the radius. Curves may be off their contacts by that, so nails that both ways leave to the joint can
/// stand a little beside the solid. Others don't, as nails stand farther beside their lines.
constexpr double kRim = 1 + 2e-6;

/// As a share of the bounding radius: more than curves are off their contacts along the way.
constexpr double kLeadError = 3e-3;

double RootOrZero(double square)
{
    return std::sqrt(square > 0 ? square : 0);
}
} // namespace

void qdvUprightSweep::KnownCurves::Compute(
    const qdvConvexSolid& solid, double axisUp, double slopeOfWay, bool needsUpperSide)
{
    if (slope == slopeOfWay && up == axisUp && hasUpperSide >= needsUpperSide)
        return;
    slope = slopeOfWay;
    up = axisUp;
    hasUpperSide = needsUpperSide;
    curves.Compute(solid, {0, 0, up}, {1, slope}, hasUpperSide);
}

void qdvUprightSweep::SetWay(const qdvConvexSolid& solid, const Vector& axis, const Vector& from, const Vector& to,
    bool hasUpperSide, const std::optional<Vector>& center)
{
    const Vector way = to - from;
    m_arc.reset();
    if (center)
        m_arc.emplace(*center, from, to);
    const double distance = m_arc ? m_arc->GetLength() : std::hypot(way.x, way.y);
    const bool isUpright = distance <= kUpright * std::abs(way.z);
    const double up = axis.z < 0 ? -1 : 1;
    m_radius = solid.GetLargestRadius();
    m_leadError = kLeadError * solid.GetBoundingRadius();
    m_start = from;
    m_end = to;
    m_distance = isUpright ? 0 : distance;
    m_alongX = isUpright || m_arc ? 1 : way.x / distance;
    m_alongY = isUpright || m_arc ? 0 : way.y / distance;
    m_rise = way.z;
    m_hasUpperSide = hasUpperSide;
    m_standing.Compute(solid, up, 0, hasUpperSide);
    m_leads = {0, 0};
    m_smallestLag = 0;
    if (isUpright)
        return;
    m_moving.Compute(solid, up, m_arc ? 0 : way.z / distance, hasUpperSide);
    for (const auto& span : m_moving.curves.GetSpans())
        m_leads = {std::min(m_leads.first, span.leads.first), std::max(m_leads.last, span.leads.last)};
    if (!hasUpperSide && m_alongY != 0 && m_moving.curves.GetSpans().size() > 1)
        m_smallestLag = -m_moving.curves.Find(0, false).lead - m_leadError;
}

/// Whether all nails of a row have the same one: on a way along the row, or with a level flat.
bool qdvUprightSweep::HasSameContacts() const
{
    const auto isFlat = [](const qdvContactCurves::Span& span)
    { return span.lower.lead.root == 0 && span.lower.height.root == 0 && span.lower.height.linear == 0; };
    return m_distance > 0 && ((m_alongY == 0 && !m_arc) || (!m_hasUpperSide && m_moving.curves.GetSpans().size() == 1 &&
                                                               isFlat(m_moving.curves.GetSpans().front())));
}

qdvUprightSweep::Row qdvUprightSweep::GetRow(double y) const
{
    Row row{y, {}};
    if (HasSameContacts())
        for (int side = 0; side <= m_hasUpperSide; ++side)
            row.contacts[side] = m_moving.curves.Find((y - m_start.y) * m_alongX, side == 1);
    return row;
}

__attribute__((target_clones("avx2", "default"))) void qdvUprightSweep::FindEnds(const Row& row, const double* columns,
    std::int32_t count, const Range<double>& wanted, bool isUpper, Ends& ends) const
{
    const double alongX = m_alongX; // the compiler must know that nothing changes them
    const double alongY = m_alongY;
    const double startX = m_start.x;
    const double rowY = row.y - m_start.y;
    Nails nails;
    nails.columns = columns;
    nails.y = row.y;
    nails.count = RoundUp(count);
    nails.wanted = {wanted.first - kRounding, wanted.last};
    nails.isUpper = isUpper;
    if (m_arc)
    {
        if (PassOnArc(nails, row, ends))
            Stand(nails, ends);
        return;
    }
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double x = columns[i] - startX;
        nails.along[i] = x * alongX + rowY * alongY;
        nails.beside[i] = rowY * alongX - x * alongY;
    }
    if (m_distance == 0)
        ends.times.fill((isUpper ? m_rise : -m_rise) > 0 ? 2 : -1);
    if (m_distance == 0 || Pass(nails, row, ends))
        Stand(nails, ends);
}

__attribute__((target_clones("avx2", "default"))) bool qdvUprightSweep::PassOnArc(
    Nails& nails, const Row& row, Ends& ends) const
{
    const LevelArc arc = *m_arc;
    const double y = nails.y;
    Lane aheadX;
    Lane aheadY;
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const LevelArc::Place place = arc.Find(nails.columns[i], y);
        nails.along[i] = place.along;
        nails.beside[i] = place.beside;
        aheadX[i] = place.aheadX;
        aheadY[i] = place.aheadY;
    }
    const bool stands = Pass(nails, row, ends);
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double ahead = ends.risesX[i];
        const double beside = ends.risesY[i];
        ends.risesX[i] = ahead * aheadX[i] - beside * aheadY[i];
        ends.risesY[i] = ahead * aheadY[i] + beside * aheadX[i];
    }
    return stands;
}

__attribute__((target_clones("avx2", "default"))) bool qdvUprightSweep::Pass(
    const Nails& nails, const Row& row, Ends& ends) const
{
    const double inverseDistance = 1 / m_distance;
    const double missed = nails.isUpper ? -kFar : kFar;
    const auto [first, last] = nails.wanted;
    const double radius = m_radius;
    const double start = m_start.z;
    const double rise = m_rise;
    const double slope = rise * inverseDistance;
    const double alongX = m_alongX;
    const double alongY = m_alongY;
    double farthest = 0; // of the wanted times, from the middle of the way
    const auto pass = [&](const auto& getContact) __attribute__((always_inline))
    {
#pragma omp simd reduction(max : farthest)
        for (std::int32_t i = 0; i < nails.count; ++i)
        {
            const qdvContactCurves::Contact contact = getContact(i);
            const double time = (nails.along[i] - contact.lead) * inverseDistance;
            const bool isWanted = (time >= first) & (time < last) & (std::abs(nails.beside[i]) <= radius);
            const double fromMiddle = std::abs(time - 0.5);
            const double ofWanted = isWanted ? fromMiddle : 0;
            const double height = start + time * rise + contact.height;
            farthest = ofWanted > farthest ? ofWanted : farthest;
            ends.times[i] = time;
            ends.heights[i] = isWanted ? height : missed;
            ends.risesX[i] = slope * alongX - contact.tilt * alongY;
            ends.risesY[i] = slope * alongY + contact.tilt * alongX;
        }
    };
    if (HasSameContacts())
        pass([contact = row.contacts[nails.isUpper]](std::int32_t) { return contact; });
    else
    {
        qdvContactCurves::Contacts contacts;
        m_moving.curves.Find(nails.beside, nails.count, nails.isUpper, contacts);
        pass([&contacts](std::int32_t i) { return contacts.Get(i); });
    }
    return farthest > 0.5;
}

__attribute__((target_clones("avx2", "default"))) void qdvUprightSweep::Stand(const Nails& nails, Ends& ends) const
{
    const double missed = nails.isUpper ? -kFar : kFar;
    const auto [first, last] = nails.wanted;
    const double reach = kRim * m_radius;
    const Vector start = m_start;
    const Vector end = m_end;
    const double y = nails.y;
    Lane besideX;
    Lane besideY;
    Lane fromAxis{};
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        besideX[i] = nails.columns[i] - (ends.times[i] > 0.5 ? end.x : start.x);
        besideY[i] = y - (ends.times[i] > 0.5 ? end.y : start.y);
        fromAxis[i] = std::sqrt(besideX[i] * besideX[i] + besideY[i] * besideY[i]);
    }
    qdvContactCurves::Contacts contacts;
    m_standing.curves.Find(fromAxis, nails.count, nails.isUpper, contacts);
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double time = ends.times[i];
        const bool stands = (time < 0) | (time > 1);
        const bool isMet = (fromAxis[i] <= reach) & (time >= first) & (time < last);
        const double height = (time > 0.5 ? end.z : start.z) + contacts.heights[i];
        const double tilt = contacts.tilts[i] / (fromAxis[i] > 0 ? fromAxis[i] : 1);
        ends.heights[i] = !stands ? ends.heights[i] : isMet ? height : missed;
        ends.risesX[i] = stands ? tilt * besideX[i] : ends.risesX[i];
        ends.risesY[i] = stands ? tilt * besideY[i] : ends.risesY[i];
    }
}

__attribute__((target_clones("avx2", "default"))) double qdvUprightSweep::MeasureEnd(
    double y, const double* columns, const float* tops, const float* borders, std::int32_t count) const
{
    const double endX = m_end.x;
    const double beside = y - m_end.y;
    const double end = m_end.z;
    const double reach = kRim * m_radius;
    const auto lowest = static_cast<float>(end + m_standing.curves.Find(std::abs(beside), false).height);
    Lane areas{};
    for (std::int32_t first = 0; first < count; first += GridColumns::kPadding)
    {
        const std::int32_t nails = std::min(count - first, GridColumns::kPadding);
        std::int32_t higher = 0; // a tool has mostly cut those on one side before
#pragma omp simd reduction(+ : higher)
        for (std::int32_t i = 0; i < nails; ++i)
            higher += tops[first + i] > lowest;
        if (higher == 0)
            continue;
        Lane fromAxis;
#pragma omp simd
        for (std::int32_t i = 0; i < GridColumns::kPadding; ++i)
        {
            const double along = columns[first + i] - endX;
            fromAxis[i] = std::sqrt(along * along + beside * beside);
        }
        qdvContactCurves::Contacts contacts;
        m_standing.curves.Find(fromAxis, nails, false, contacts);
#pragma omp simd
        for (std::int32_t i = 0; i < nails; ++i)
        {
            const auto low = static_cast<float>(end + contacts.heights[i]); // as a cut would leave it
            const double above = static_cast<double>(tops[first + i]) - (low > 0 ? low : 0);
            const double width = static_cast<double>(borders[first + i + 1]) - borders[first + i];
            areas[i] += (above > 0) & (fromAxis[i] <= reach) ? above * width : 0;
        }
    }
    return std::accumulate(areas.begin(), areas.end(), 0.0);
}

__attribute__((target_clones("avx2", "default"))) void qdvUprightSweep::KeepTimes(
    RowStretches& stretches, const Range<double>& times) const
{
    if (m_arc)
        return KeepTimesOnArc(stretches, times);
    const Band along({0, m_alongX, m_alongY});
    const Band beside({0, -m_alongY, m_alongX});
    const double alongY = m_alongY;
    const double radius = m_radius;
    const double distance = m_distance;
    stretches.Replace(
        m_start.x, m_start.y, [&](Range<double> columns, double row) __attribute__((always_inline)) {
            const double place = beside.GetStart(row);
            const double reach = alongY == 0 ? RootOrZero(radius * radius - place * place) : radius;
            along.Clip(columns, along.GetStart(row), {-reach, distance + reach});
            beside.Clip(columns, place, {-radius, radius});
            return columns;
        });
    if (distance == 0)
        return;

    const Leads leads = FindLeads(stretches);
    const double startX = m_start.x;
    const double startY = m_start.y;
    const std::int32_t count = RoundUp(stretches.count);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        Range<double> columns{stretches.first[i] - startX, stretches.last[i] - startX};
        along.Clip(columns, along.GetStart(stretches.rows[i] - startY),
            {times.first * distance + leads.first[i], times.last * distance + leads.last[i]});
        stretches.first[i] = columns.first + startX;
        stretches.last[i] = columns.last + startX;
    }
}

/// Around an end of the way, only what lies beyond it is lowest there, unless the solid covers the centre.
__attribute__((target_clones("avx2", "default"))) void qdvUprightSweep::KeepTimesOnArc(
    RowStretches& stretches, const Range<double>& times) const
{
    const LevelArc arc = *m_arc;
    const double reach = kRim * m_radius + kRounding;
    const Vector& center = arc.GetCenter();
    stretches.Replace(
        center.x, center.y, [&](const Range<double>& columns, double row) __attribute__((always_inline)) {
            return arc.Clip(columns, row, reach);
        });
    if (times.first < 1 && times.last > 0)
        return;
    const Vector& end = times.last > 0 ? m_end : m_start;
    const LevelArc::Place place = arc.Find(end.x, end.y);
    const double side = times.last > 0 ? 1 : -1;
    const Band beyond({0, side * place.aheadX, side * place.aheadY});
    const double nearest = Length(Vector(end.x - center.x, end.y - center.y, 0)) > reach ? 0 : -reach;
    stretches.Replace(
        end.x, end.y, [&](Range<double> columns, double row) __attribute__((always_inline)) {
            const double square = reach * reach - row * row;
            const double width = square < 0 ? -1 : std::sqrt(square);
            Keep(columns, {-width, width});
            beyond.Clip(columns, beyond.GetStart(row), {nearest, reach});
            return columns;
        });
}

/// Those that nails in the stretches can have.
__attribute__((target_clones("avx2", "default"))) qdvUprightSweep::Leads qdvUprightSweep::FindLeads(
    const RowStretches& stretches) const
{
    const double startX = m_start.x;
    const double startY = m_start.y;
    const double alongX = m_alongX;
    const double alongY = m_alongY;
    const auto [smallest, largest] = m_leads;
    const std::int32_t count = RoundUp(stretches.count);
    Leads leads;
    leads.first.fill(smallest);
    leads.last.fill(largest);
    if (m_hasUpperSide || smallest == largest)
        return leads;
    if (alongY == 0)
    {
        Lane besides;
        for (std::int32_t i = 0; i < count; ++i)
            besides[i] = (stretches.rows[i] - startY) * alongX;
        qdvContactCurves::Contacts contacts;
        m_moving.curves.Find(besides, count, false, contacts);
        leads.first = leads.last = contacts.leads;
        return leads;
    }

    // Convex solids get steeper outwards. So contacts are the farther from the axis, the farther they are beside it.
    Lane nearest{};
    Lane farthest{};
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double place = (stretches.rows[i] - startY) * alongX;
        const double a = place - (stretches.first[i] - startX) * alongY;
        const double b = place - (stretches.last[i] - startX) * alongY;
        const double sizeA = std::abs(a);
        const double sizeB = std::abs(b);
        nearest[i] = a * b < 0 ? 0 : sizeA < sizeB ? sizeA : sizeB;
        farthest[i] = sizeA > sizeB ? sizeA : sizeB;
    }
    qdvContactCurves::Contacts inner;
    qdvContactCurves::Contacts outer;
    m_moving.curves.Find(nearest, count, false, inner);
    m_moving.curves.Find(farthest, count, false, outer);
    const double error = m_leadError;
    const double side = m_rise < 0 ? -1 : 1;
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double squares = nearest[i] * nearest[i] - farthest[i] * farthest[i];
        const double least = RootOrZero(inner.leads[i] * inner.leads[i] + squares) - error;
        const double most = std::sqrt(outer.leads[i] * outer.leads[i] - squares) + error;
        const double first = side > 0 ? least : -most;
        const double last = side > 0 ? most : -least;
        leads.first[i] = first > smallest ? first : smallest;
        leads.last[i] = last < largest ? last : largest;
    }
    return leads;
}

Range<double> qdvUprightSweep::FindWithinLag(double y, double share) const
{
    const double passed = share * m_distance;
    const double row = y - m_start.y - passed * m_alongY;
    if (std::abs(row) >= m_smallestLag)
        return {kFar, -kFar};
    const double middle = m_start.x + passed * m_alongX;
    const double reach = std::sqrt(m_smallestLag * m_smallestLag - row * row);
    return {middle - reach, middle + reach};
}

bool qdvUprightSweep::IsLowestAtStart(double x, double y) const
{
    if (m_distance == 0)
        return m_rise >= 0;
    if (m_arc)
        return m_arc->Find(x, y).along <= 0;
    const double along = (x - m_start.x) * m_alongX + (y - m_start.y) * m_alongY;
    const double beside = (y - m_start.y) * m_alongX - (x - m_start.x) * m_alongY;
    return along <= m_moving.curves.Find(beside, false).lead;
}

/// So it is when the next way goes straight on and doesn't climb more, since contacts come earlier then. But curves of
/// several pieces are only near them.
bool qdvUprightSweep::LeavesAllTo(const qdvUprightSweep& next) const
{
    if (m_distance == 0 || next.m_distance == 0 || m_arc || next.m_arc || next.m_alongX != m_alongX ||
        next.m_alongY != m_alongY)
        return false;
    const bool isExact = m_moving.curves.GetSpans().size() == 1 && next.m_moving.curves.GetSpans().size() == 1;
    return next.m_moving.slope == m_moving.slope || (isExact && next.m_moving.slope < m_moving.slope);
}

Range<double> qdvUprightSweep::GetRows() const
{
    if (!m_arc)
        return MakeRange(m_start.y, m_end.y);
    const auto& [first, last] = m_arc->GetReach(1);
    return {m_arc->GetCenter().y + first, m_arc->GetCenter().y + last};
}
} // namespace Verifier::SI
