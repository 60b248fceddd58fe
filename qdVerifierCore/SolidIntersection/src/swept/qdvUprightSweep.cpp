#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"

#include <algorithm>
#include <numeric>

namespace Verifier::SI
{
namespace
{
constexpr double kFar = 1e30;

/// A margin for times, so that rounding doesn't lose a nail between two paths.
constexpr double kTimeError = 1e-9;

/// How far beside the solid nails still count as covered, as a factor of its radius. Contact curves have small errors,
/// so two successive paths can both leave a nail to the position between them although it is just outside of the solid
/// there. Other nails aren't affected, as they are never so close to the rim of a tool with a round size.
constexpr double kRim = 1 + 2e-6;

/// More than the error of leads, as a share of the bounding radius.
constexpr double kLeadError = 3e-3;

double RootOrZero(double square)
{
    return std::sqrt(square > 0 ? square : 0);
}
} // namespace

void qdvUprightSweep::KnownCurves::Compute(
    const qdvConvexSolid& solid, double axisUp, double slopeOfPath, bool needsUpperSide)
{
    if (slope == slopeOfPath && up == axisUp && hasUpperSide >= needsUpperSide)
        return;
    slope = std::numeric_limits<double>::quiet_NaN(); // until the curves are complete, as memory may run out
    curves.Compute(solid, {0, 0, axisUp}, {1, slopeOfPath}, needsUpperSide);
    slope = slopeOfPath;
    up = axisUp;
    hasUpperSide = needsUpperSide;
}

__attribute__((always_inline)) inline double qdvUprightSweep::Arc::GetTime(double along, double beside) const
{
    constexpr double kNothing =
        1e-20; // limits the times to less than `kFar`, which stands for no limit of wanted times
    const double ahead = std::abs(along) > kNothing ? along : kNothing;
    const double side = bend < 0 ? -1 : 1;
    const double front = std::sqrt(along * along + beside * beside) - side * beside;
    return 0.5 + ahead / (front > kNothing ? front : kNothing) * timePerTangent;
}

void qdvUprightSweep::SetWay(const qdvConvexSolid& solid, const Vector& axis, const Vector& from, const Vector& to,
    bool hasUpperSide, double bend)
{
    const Vector path = to - from;
    const double distance = std::hypot(path.x, path.y);
    const bool isUpright = distance <= kUpright * std::abs(path.z);
    const double up = axis.z < 0 ? -1 : 1;
    m_radius = solid.GetLargestRadius();
    m_leadError = kLeadError * solid.GetBoundingRadius();
    m_start = from;
    m_distance = isUpright ? 0 : distance;
    m_alongX = isUpright ? 1 : path.x / distance;
    m_alongY = isUpright ? 0 : path.y / distance;
    m_rise = path.z;
    m_hasUpperSide = hasUpperSide;
    m_profile.Compute(solid, up, 0, hasUpperSide);
    m_leads = {0, 0};
    m_smallestLag = 0;
    m_arc = {};
    if (isUpright)
        return;
    const double sine = std::min(distance * std::abs(bend) / 2, 1.0); // of half its turn
    const double length = bend == 0 ? distance : 2 * std::asin(sine) / std::abs(bend);
    m_moving.Compute(solid, up, path.z / length, hasUpperSide);
    for (const auto& span : m_moving.curves.GetSpans())
        m_leads = {std::min(m_leads.first, span.leads.first), std::max(m_leads.last, span.leads.last)};
    if (!hasUpperSide && (bend != 0 || (m_alongY != 0 && m_moving.curves.GetSpans().size() > 1)))
        m_smallestLag = -m_moving.curves.Find(0, false).lead - m_leadError;
    if (bend == 0)
        return;
    const double cosine = std::sqrt(1 - sine * sine);
    const double tangent = sine / (1 + cosine);
    m_arc = {bend, cosine / bend, distance / 2 * tangent, std::copysign(sine, bend), 0.5 / tangent};
    if (m_rise != 0)
        for (int side = 0; side <= hasUpperSide; ++side)
            FindOvals(side == 1);
}

/// The ovals are sorted from the outside of the helix to its centre. Pieces whose contacts come nearer to a nail again
/// are left out: there, the solid is highest over the nail, not lowest.
void qdvUprightSweep::FindOvals(bool isUpper)
{
    const double radius = 1 / std::abs(m_arc.bend);
    std::vector<Oval>& ovals = m_ovals[isUpper];
    ovals.clear();
    bool beginsAnew = true;
    for (const auto& span : m_moving.curves.GetSpans())
    {
        const auto getSquare = [&piece = isUpper ? span.upper : span.lower](double place)
        {
            const double u = (place - piece.center) * piece.scale;
            const double lead = piece.lead.At(u, RootOrZero(1 - u * u));
            return place * place + lead * lead;
        };
        const double first = span.first;
        const bool isEven =
            std::abs(first + span.last) < kTimeError * m_radius; // then both ends have the same distance
        const double last = isEven ? 0 : span.last;
        const double square = getSquare(first);
        const double linear = (getSquare(last) - square) / (last * last - first * first);
        if (linear * first < radius)
            ovals.push_back({beginsAnew ? kFar : radius * radius - 2 * radius * first + square,
                square - linear * first * first, linear, (isUpper ? span.upper : span.lower).tilts.last});
        beginsAnew = linear * span.last >= radius;
    }
}

/// Whether all nails of a row have the same contact: on a path along the row, or for a flat tool on a level path.
bool qdvUprightSweep::HasSameContacts() const
{
    const auto isFlat = [](const qdvContactCurves::Span& span)
    { return span.lower.lead.root == 0 && span.lower.height.root == 0 && span.lower.height.linear == 0; };
    return m_distance > 0 && (m_alongY == 0 || (!m_hasUpperSide && m_moving.curves.GetSpans().size() == 1 &&
                                                   isFlat(m_moving.curves.GetSpans().front())));
}

qdvUprightSweep::Row qdvUprightSweep::GetRow(double y) const
{
    Row row{y - m_start.y, {}};
    if (HasSameContacts())
        for (int side = 0; side <= m_hasUpperSide; ++side)
            row.contacts[side] = m_moving.curves.Find(row.place * m_alongX, side == 1);
    return row;
}

__attribute__((target_clones("avx2", "default"))) void qdvUprightSweep::FindEnds(const Row& row, const double* columns,
    std::int32_t count, const Range<double>& wanted, bool isUpper, Ends& ends) const
{
    const double alongX = m_alongX; // copies let the compiler vectorize the loop
    const double alongY = m_alongY;
    const double startX = m_start.x;
    const double rowY = row.place;
    Nails nails;
    nails.count = RoundUp(count);
    nails.wanted = {wanted.first - kTimeError, wanted.last};
    nails.isUpper = isUpper;
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double x = columns[i] - startX;
        nails.along[i] = x * alongX + rowY * alongY;
        nails.beside[i] = rowY * alongX - x * alongY;
    }
    if (m_arc.bend != 0 && m_rise != 0)
        return FollowSlope(nails, ends);
    if (m_arc.bend != 0)
        FollowArc(nails, {}, ends);
    else if (m_distance == 0)
        ends.times.fill((isUpper ? m_rise : -m_rise) > 0 ? 2 : -1);
    if (m_arc.bend != 0 || m_distance == 0 || FindPassed(nails, row, ends))
        FindCovered(nails, ends);
}

/// Finds when the solid is lowest on each nail: when its axis is nearest, or with `ovals` when the nail's contact
/// passes. Changes the nails to their positions relative to the axis at this time.
__attribute__((always_inline)) inline void qdvUprightSweep::FollowArc(
    Nails& nails, std::span<const Oval> ovals, Ends& ends) const
{
    const Arc arc = m_arc;
    const double distance = m_distance;
    const double radius = 1 / std::abs(arc.bend);
    const Lane fromStart = nails.along; // copies, as only loops that don't read what they change can be vectorized
    const Lane fromLine = nails.beside;
    const double outside = m_rise == 0 ? kFar : 0.5;
    const double highest = nails.isUpper == (m_rise < 0) ? 2 : -1; // `FollowSlope` has tried the lower position
    Lane along;                                                    // relative to the centre
    Lane beside;
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        along[i] = fromStart[i] - distance / 2;
        beside[i] = fromLine[i] - arc.center;
    }
    if (!ovals.empty())
        TurnToContact(along, beside, nails, ovals, ends);
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double found = arc.GetTime(along[i], beside[i]);
        const double fromCenter = std::sqrt(along[i] * along[i] + beside[i] * beside[i]);
        const double share = radius / (fromCenter > 0 ? fromCenter : 1);
        const double fromMiddle = std::abs(found - 0.5);
        const bool isBetween = fromMiddle <= 0.5;
        const double time = fromMiddle <= outside ? found : highest;
        const double axisAlong = isBetween ? distance / 2 + along[i] * share : time > 0.5 ? distance : 0;
        ends.times[i] = time;
        nails.along[i] = fromStart[i] - axisAlong;
        nails.beside[i] = fromLine[i] - (isBetween ? arc.center + beside[i] * share : 0);
    }
}

/// On a helix, a nail is passed by a contact that is ahead of the axis or behind it. So `along` and `beside`, which
/// hold the nails relative to the centre, are turned to the direction in which the axis is then.
__attribute__((always_inline)) inline void qdvUprightSweep::TurnToContact(
    Lane& along, Lane& beside, const Nails& nails, std::span<const Oval> ovals, Ends& ends) const
{
    constexpr double kNothing = 1e-30;
    const double radius = 1 / std::abs(m_arc.bend);
    const double rise = m_arc.bend < 0 ? -m_moving.slope : m_moving.slope; // counterclockwise
    const double side = std::copysign(1.0, nails.isUpper ? -rise : rise);  // whether contacts are ahead of the axis
    const double alongX = m_alongX;
    const double alongY = m_alongY;
    Lane constants;
    Lane linears;
    Lane steepest;
    Lane squares; // of the distance from the centre
    constants.fill(ovals.front().constant);
    linears.fill(ovals.front().linear);
    steepest.fill(ovals.front().steepest);
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
        squares[i] = along[i] * along[i] + beside[i] * beside[i];
    for (const Oval& oval : ovals.subspan(1))
#pragma omp simd
        for (std::int32_t i = 0; i < nails.count; ++i)
        {
            constants[i] = squares[i] <= oval.farthest ? oval.constant : constants[i];
            linears[i] = squares[i] <= oval.farthest ? oval.linear : linears[i];
            steepest[i] = squares[i] <= oval.farthest ? oval.steepest : steepest[i];
        }
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double distance = std::sqrt(squares[i] > kNothing ? squares[i] : kNothing);
        const double sum = radius * radius - squares[i] + constants[i];
        const double place = sum / (radius + RootOrZero(radius * radius - linears[i] * sum));
        const double fromAxis = constants[i] + linears[i] * place * place; // the squared distance
        const double nearest = radius - distance;
        const double share = (fromAxis - nearest * nearest) / (4 * radius * distance);
        const double squareOfHalf = share < 0 ? 0 : share < 1 ? share : 1; // the squared sine of half the angle
        const double cosine = 1 - 2 * squareOfHalf;
        const double sine = side * 2 * std::sqrt(squareOfHalf * (1 - squareOfHalf));
        const double axisAlong = cosine * along[i] + sine * beside[i];
        const double axisBeside = cosine * beside[i] - sine * along[i];
        const double lead = RootOrZero(fromAxis - place * place);
        const double tilt = side * rise * place / (lead + kNothing);
        const double counting = tilt < -steepest[i] ? -steepest[i] : tilt < steepest[i] ? tilt : steepest[i];
        along[i] = axisAlong / distance;
        beside[i] = axisBeside / distance;
        const double riseAlong = -rise * beside[i] - counting * along[i];
        const double riseBeside = rise * along[i] - counting * beside[i];
        ends.risesX[i] = riseAlong * alongX - riseBeside * alongY;
        ends.risesY[i] = riseAlong * alongY + riseBeside * alongX;
    }
}

/// The ends of nails on a rising or falling arc. Over a nail, the solid gets lower until a contact passes it, and then
/// higher. Near the centre of the helix, this can happen more than once, or not at all. So the lowest result is taken:
/// from each group of ovals, and from the lower one of the arc's ends.
__attribute__((always_inline)) inline void qdvUprightSweep::FollowSlope(const Nails& nails, Ends& ends) const
{
    const double up = nails.isUpper ? -1 : 1;
    const bool isAtEnd = up * m_rise < 0;
    Nails seen = nails;
    for (double& along : seen.along)
        along -= isAtEnd ? m_distance : 0;
    ends.times.fill(isAtEnd ? 2 : -1);
    FindCovered(seen, ends);
    Ends others;
    const std::vector<Oval>& ovals = m_ovals[nails.isUpper];
    for (auto first = ovals.begin(), next = first; first != ovals.end(); first = next)
    {
        next = std::ranges::find(first + 1, ovals.end(), kFar, &Oval::farthest);
        seen = nails;
        FollowArc(seen, {first, next}, others);
        FindCovered(seen, others);
#pragma omp simd
        for (std::int32_t i = 0; i < nails.count; ++i)
        {
            const bool isLower = up * others.heights[i] < up * ends.heights[i];
            ends.times[i] = isLower ? others.times[i] : ends.times[i];
            ends.heights[i] = isLower ? others.heights[i] : ends.heights[i];
            ends.risesX[i] = isLower ? others.risesX[i] : ends.risesX[i];
            ends.risesY[i] = isLower ? others.risesY[i] : ends.risesY[i];
        }
    }
}

__attribute__((always_inline)) inline bool qdvUprightSweep::FindPassed(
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
    double farthest = 0; // the wanted time with the largest distance from 0.5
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

__attribute__((always_inline)) inline void qdvUprightSweep::FindCovered(const Nails& nails, Ends& ends) const
{
    const double missed = nails.isUpper ? -kFar : kFar;
    const auto [first, last] = nails.wanted;
    const double reach = kRim * m_radius;
    const double start = m_start.z;
    const double rise = m_rise;
    const bool isArc = m_arc.bend != 0;
    const bool isLevelArc = isArc && rise == 0;
    const double distance = isArc ? 0 : m_distance;
    const double alongX = m_alongX;
    const double alongY = m_alongY;
    Lane ahead;
    Lane fromAxis{};
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        ahead[i] = nails.along[i] - (ends.times[i] > 0.5 ? distance : 0);
        fromAxis[i] = std::sqrt(ahead[i] * ahead[i] + nails.beside[i] * nails.beside[i]);
    }
    qdvContactCurves::Contacts contacts;
    m_profile.curves.Find(fromAxis, nails.count, nails.isUpper, contacts);
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double time = ends.times[i];
        const bool hasSlopeOfProfile = isLevelArc | (time < 0) | (time > 1);
        const bool isMet = (fromAxis[i] <= reach) & (time >= first) & (time < last);
        const double height = start + (time < 0 ? 0 : time < 1 ? time : 1) * rise + contacts.heights[i];
        const double tilt = contacts.tilts[i] / (fromAxis[i] > 0 ? fromAxis[i] : 1);
        ends.heights[i] = !(isArc | hasSlopeOfProfile) ? ends.heights[i] : isMet ? height : missed;
        ends.risesX[i] = hasSlopeOfProfile ? tilt * (ahead[i] * alongX - nails.beside[i] * alongY) : ends.risesX[i];
        ends.risesY[i] = hasSlopeOfProfile ? tilt * (ahead[i] * alongY + nails.beside[i] * alongX) : ends.risesY[i];
    }
}

__attribute__((target_clones("avx2", "default"))) double qdvUprightSweep::MeasureEnd(
    double y, const double* columns, const float* tops, const float* borders, std::int32_t count) const
{
    const double endX = m_start.x + m_distance * m_alongX;
    const double beside = y - m_start.y - m_distance * m_alongY;
    const double end = m_start.z + m_rise;
    const double reach = kRim * m_radius;
    const auto lowest = static_cast<float>(end + m_profile.curves.Find(std::abs(beside), false).height);
    Lane areas{};
    for (std::int32_t first = 0; first < count; first += GridColumns::kPadding)
    {
        const std::int32_t nails = std::min(count - first, GridColumns::kPadding);
        if (!IsAnyHigher(tops + first, nails, lowest)) // cut before, mostly by the previous pass beside this one
            continue;
        Lane fromAxis;
#pragma omp simd
        for (std::int32_t i = 0; i < GridColumns::kPadding; ++i)
        {
            const double along = columns[first + i] - endX;
            fromAxis[i] = std::sqrt(along * along + beside * beside);
        }
        qdvContactCurves::Contacts contacts;
        m_profile.curves.Find(fromAxis, nails, false, contacts);
#pragma omp simd
        for (std::int32_t i = 0; i < nails; ++i)
        {
            const auto low = static_cast<float>(end + contacts.heights[i]); // rounded as a cut would do it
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
    const Band along({0, m_alongX, m_alongY});
    const Band beside({0, -m_alongY, m_alongX});
    const double alongY = m_alongY;
    const double radius = m_radius + m_arc.bulge;
    const Range<double> besides = m_arc.bend < 0 ? Range<double>{-m_radius, radius} : Range<double>{-radius, m_radius};
    const double distance = m_distance;
    stretches.Replace(
        m_start.x, m_start.y, [&](Range<double> columns, double row) __attribute__((always_inline)) {
            const double place = beside.GetStart(row);
            const double reach = alongY == 0 ? RootOrZero(radius * radius - place * place) : radius;
            along.Clip(columns, along.GetStart(row), {-reach, distance + reach});
            beside.Clip(columns, place, besides);
            return columns;
        });
    if (distance == 0)
        return;
    if (m_arc.bend != 0)
        return KeepTimesOnArc(stretches, times);

    const auto spans = m_moving.curves.GetSpans();
    if (!m_hasUpperSide && spans.size() == 1 && spans.front().lower.lead.root != 0)
    {
        if (times.first > -kFar)
            KeepSideOfEllipse(stretches, times.first, true);
        if (times.last < kFar)
            KeepSideOfEllipse(stretches, times.last, false);
        return;
    }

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

/// Narrows the stretches to the nails that are passed after a time (`isAfter`), or before it. This is exact for a
/// contact curve with a single piece, like that of a ball. At this time, seen from above, the curve is half of an
/// ellipse around the axis `o`:
///
///        .-------------------
///     .'                             Together with the strip beyond its middle line, the ellipse encloses a convex
///     (          o --> path          area. A row (dashed) crosses it in a single stretch. The nails to keep are
///     '. - - - - - - - - - - - -     either in there, or on both sides of it.
///        '-------------------
__attribute__((always_inline)) inline void qdvUprightSweep::KeepSideOfEllipse(
    RowStretches& stretches, double time, bool isAfter) const
{
    constexpr double kMargin = 1e-6; // for rounding errors
    const qdvContactCurves::Piece& contacts = m_moving.curves.GetSpans().front().lower;
    const double lead = contacts.lead.root;
    const double length = std::abs(lead);
    const double width = 1 / contacts.scale;
    const double alongX = m_alongX;
    const double alongY = m_alongY;
    const double square = width * width * alongX * alongX + length * length * alongY * alongY; // of its extent along Y
    const double shift = alongX * alongY * (length * length - width * width) / square;
    const double scale = width * length / square;
    const bool areEnclosed = isAfter == (lead < 0);
    const double longer = areEnclosed ? kMargin : -kMargin;
    const auto findEnclosed = [=](double row) __attribute__((always_inline))
    {
        const double root = RootOrZero(square - row * row);
        const double middle = shift * row;
        const double half = scale * root + longer;
        const double ahead = length * alongY * row; // of the ellipse's middle line, in the same units as `halfAhead`
        const double halfAhead = width * alongX * root;
        return Range<double>{(ahead - halfAhead) * lead < 0 ? -kFar : middle - half,
            (ahead + halfAhead) * lead < 0 ? kFar : middle + half};
    };
    const double passed = time * m_distance + (isAfter ? -kMargin : kMargin);
    const double x = m_start.x + passed * alongX;
    const double y = m_start.y + passed * alongY;
    if (areEnclosed)
        stretches.Replace(
            x, y, [&](const Range<double>& columns, double row) __attribute__((always_inline)) {
                const auto [first, last] = findEnclosed(row);
                return Range<double>{
                    first > columns.first ? first : columns.first, last < columns.last ? last : columns.last};
            });
    else
        stretches.Replace(
            x, y, [&](const Range<double>& columns, double row) __attribute__((always_inline)) {
                const auto [first, last] = findEnclosed(row);
                return Range<double>{(first <= columns.first) & (last > columns.first) ? last : columns.first,
                    (last >= columns.last) & (first < columns.last) ? first : columns.last};
            });
}

/// Narrows the stretches to the nails that are passed on the arc, or before or after it: they lie between the two lines
/// from the centre through the ends of the arc, or beyond one of these. If the arc is wanted together with one of its
/// ends, this only works while all their nails are within half a turn about the centre.
__attribute__((target_clones("avx2", "default"))) void qdvUprightSweep::KeepTimesOnArc(
    RowStretches& stretches, const Range<double>& times) const
{
    const bool isBetween = times.first >= 0 && times.last <= 1;
    const bool isBeyond = times.last <= 0 || times.first >= 1;
    const double cosine = std::sqrt(1 - m_arc.sine * m_arc.sine);
    const double half = std::abs(m_arc.sine);
    const double beyond =
        kRim * m_radius * std::abs(m_arc.bend); // sine of the angle by which nails can be beyond an end
    const bool isWithinHalfTurn = beyond < (half < cosine ? 1 : 2 * half * cosine);
    if (m_rise == 0 ? !isBetween && !isBeyond && !isWithinHalfTurn : !isBetween || beyond >= 1)
        return;

    // On arcs of more than a quarter turn, a contact behind the axis at one end is ahead of the line through the other
    // end.
    const double back = 1 - 2 * half * half;
    const auto [least, most] = m_rise == 0 ? Range<double>{0, 0} : m_leads;
    const double first = std::min(least, back * most);
    const double last = std::max(most, back * least);
    const auto clip = [&](double time, double sine) __attribute__((always_inline))
    {
        const Band ahead({0, m_alongX * cosine - m_alongY * sine, m_alongY * cosine + m_alongX * sine});
        const Range<double> bounds{times.first == time ? first : -kFar, times.last == time ? last : kFar};
        stretches.Replace(
            m_start.x + time * m_distance * m_alongX, m_start.y + time * m_distance * m_alongY,
            [&](Range<double> columns, double row) __attribute__((always_inline)) {
                ahead.Clip(columns, ahead.GetStart(row), bounds);
                return columns;
            });
    };
    clip(0, -m_arc.sine);
    clip(1, m_arc.sine);
}

__attribute__((always_inline)) inline qdvUprightSweep::Distances qdvUprightSweep::FindDistances(
    const RowStretches& stretches) const
{
    const double startX = m_start.x;
    const double startY = m_start.y;
    const double alongX = m_alongX;
    const double alongY = m_alongY;
    const std::int32_t count = RoundUp(stretches.count);
    Distances distances;
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double place = (stretches.rows[i] - startY) * alongX;
        const double a = place - (stretches.first[i] - startX) * alongY;
        const double b = place - (stretches.last[i] - startX) * alongY;
        const double sizeA = std::abs(a);
        const double sizeB = std::abs(b);
        distances.nearest[i] = a * b < 0 ? 0 : sizeA < sizeB ? sizeA : sizeB;
        distances.farthest[i] = sizeA > sizeB ? sizeA : sizeB;
    }
    return distances;
}

/// A convex solid gets higher with the distance from its axis, so the nearest nail of a stretch bounds all of them.
__attribute__((target_clones("avx2", "default"))) void qdvUprightSweep::FindLowest(RowStretches& stretches) const
{
    if (m_arc.bend != 0)
        return;
    const Distances distances = FindDistances(stretches);
    qdvContactCurves::Contacts contacts;
    m_profile.curves.Find(distances.nearest, stretches.count, false, contacts);
    const double lowest = m_start.z + std::min(m_rise, 0.0) - m_leadError;
    const std::int32_t count = RoundUp(stretches.count);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double here = lowest + contacts.heights[i];
        stretches.lowest[i] = here > stretches.lowest[i] ? here : stretches.lowest[i];
    }
}

/// The range of the leads with which nails in each stretch are passed.
__attribute__((target_clones("avx2", "default"))) qdvUprightSweep::Leads qdvUprightSweep::FindLeads(
    const RowStretches& stretches) const
{
    const auto [smallest, largest] = m_leads;
    const std::int32_t count = RoundUp(stretches.count);
    Leads leads;
    leads.first.fill(smallest);
    leads.last.fill(largest);
    if (m_hasUpperSide || smallest == largest)
        return leads;
    if (m_alongY == 0)
    {
        Lane besides;
        for (std::int32_t i = 0; i < count; ++i)
            besides[i] = (stretches.rows[i] - m_start.y) * m_alongX;
        qdvContactCurves::Contacts contacts;
        m_moving.curves.Find(besides, count, false, contacts);
        leads.first = leads.last = contacts.leads;
        return leads;
    }

    // A convex solid gets steeper outwards. So the distance between a contact and the axis grows with its distance
    // beside the path, and both ends of a stretch bound it.
    const auto [nearest, farthest] = FindDistances(stretches);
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
    if (m_arc.bend != 0 && m_rise != 0)
        return true; // to find out would take longer than to cut the nail twice
    const double along = (x - m_start.x) * m_alongX + (y - m_start.y) * m_alongY;
    const double beside = (y - m_start.y) * m_alongX - (x - m_start.x) * m_alongY;
    if (m_arc.bend != 0)
        return m_arc.GetTime(along - m_distance / 2, beside - m_arc.center) <= 0;
    return along <= m_moving.curves.Find(beside, false).lead;
}

/// This holds if the next path continues in the same horizontal direction and doesn't rise more steeply, since its
/// contacts are at the same place or farther back then. Contact curves with several pieces aren't exact enough to tell,
/// except for equal slopes.
bool qdvUprightSweep::LeavesAllTo(const qdvUprightSweep& next) const
{
    const bool isStraight = m_arc.bend == 0 && next.m_arc.bend == 0 && m_distance > 0 && next.m_distance > 0;
    if (!isStraight || next.m_alongX != m_alongX || next.m_alongY != m_alongY)
        return false;
    const bool isExact = m_moving.curves.GetSpans().size() == 1 && next.m_moving.curves.GetSpans().size() == 1;
    return next.m_moving.slope == m_moving.slope || (isExact && next.m_moving.slope < m_moving.slope);
}
} // namespace Verifier::SI
