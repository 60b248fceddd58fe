#include "qdVerifierCore/SolidIntersection/src/swept/CurvedWay.h"

#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace Verifier::SI
{
namespace
{
/// Ways with a shorter horizontal part count as upright.
constexpr double kShortestWay = 1e-6;

constexpr double kFar = qdvNailInterval::kFar;
constexpr Range<double> kNowhere{kFar, -kFar};
} // namespace

struct CurvedWay::Passages
{
    Lane lower; ///< along the way
    Lane lowerHeight;
    Lane upper;
    Lane upperHeight;
};

/// What some neighbouring nails have in common with the solid at an end of the way.
struct CurvedWay::Standing
{
    SI::Range<std::int32_t> lanes{GridColumns::kPadding, -1}; ///< of those who need it
    NailIntervals intervals;

    void Need(std::int32_t lane) { lanes = {std::min(lanes.first, lane), std::max(lanes.last, lane)}; }
};

void CurvedWay::Set(const StraightStep& step, bool hasUpperSide)
{
    SetStep(step, hasUpperSide);
    const qdvConvexSolid& solid = m_solid.GetSolid();
    m_overlap = GetOverlap() + Length(step.turn) / 2 * (solid.GetBoundingRadius() + std::abs(solid.GetPivot()));
    m_bottom = FindBottom();
    m_turn = step.turn;
    m_ends = {Pose{m_solid, m_start}, Pose{m_solid, m_end}};
    if (step.IsTurning())
    {
        const Vector halfTurn = step.turn / 2;
        const Vector common = GetAxis() * std::sqrt(1 - Dot(halfTurn, halfTurn));
        const auto turnTo = [&](Pose& end, const Vector& axis) {
            end = {{solid, axis}, end.middle + (GetAxis() - axis) * solid.GetPivot()};
        };
        turnTo(m_ends[0], common - halfTurn);
        turnTo(m_ends[1], common + halfTurn);
    }
    const Vector way = m_end - m_start;
    m_way = {std::hypot(way.x, way.y), way.z};
    if (m_way.length <= kShortestWay)
        return;
    m_directionX = way.x / m_way.length;
    m_directionY = way.y / m_way.length;
    m_along = Band({0, m_directionX, m_directionY});
    m_beside = Band({0, -m_directionY, m_directionX});
    const auto toWay = [this](const Vector& vector) -> Vector {
        return {GetAlong(vector.x, vector.y), GetBeside(vector.x, vector.y), vector.z};
    };
    m_turn = toWay(step.turn);
    m_turningAxis = toWay(GetAxis());
    m_reach = m_solid.GetReach(m_turningAxis.x);
    m_curves.Compute(solid, m_turningAxis, m_way, hasUpperSide);
    m_leads = {kFar, -kFar};
    for (const Span& span : m_curves.GetSpans())
        m_leads = {std::min(m_leads.first, span.leads.first), std::max(m_leads.last, span.leads.last)};
}

/// The plane of the solid's lower end, where that is lowest on the way.
Plane CurvedWay::FindBottom() const
{
    const Vector& axis = m_solid.GetAxis();
    constexpr double kSteep = 0.1;
    if (axis.z < kSteep)
        return {m_lowest, 0, 0};
    const double lowest = std::min(Dot(m_start, axis), Dot(m_end, axis)) - m_solid.GetSolid().GetHalfHeight();
    return {(lowest - m_overlap) / axis.z, -axis.x / axis.z, -axis.y / axis.z};
}

SweptWay::Place CurvedWay::FindPlace(double passage) const
{
    constexpr double kShare = 0.1; // of how far contacts move as the axis turns, that is not known better
    const double overlap = m_turn == Vector{} ? GetOverlap() : m_overlap * kShare;
    return passage < -overlap ? Place::Start : passage <= m_way.length + overlap ? Place::Between : Place::End;
}

/// The height of a contact that may be just before or behind the way. On a steep way it would be far off there.
double CurvedWay::KeepOnWay(double height, double passage) const
{
    return height - (passage - std::clamp(passage, 0.0, m_way.length)) * m_way.rise / m_way.length;
}

/// A place within the solid at an end of the way that lies between its contacts with a nail: a convex solid holds the
/// straight line between them.
double CurvedWay::GetHeightBetweenContacts(const Passages& passages, std::int32_t lane, Place end) const
{
    const double passed = end == Place::Start ? 0 : m_way.length;
    const double toLower = passages.lower[lane] - passed;
    const double toUpper = passages.upper[lane] - passed;
    const double slope = m_way.rise / m_way.length;
    const double lower = passages.lowerHeight[lane] - toLower * slope;
    const double upper = passages.upperHeight[lane] - toUpper * slope;
    const double share = std::clamp(toLower / (toLower - toUpper), 0.0, 1.0);
    return lower + (upper - lower) * share;
}

bool CurvedWay::IsLowestAtStart(double x, double y) const
{
    if (m_way.length <= kShortestWay)
        return m_way.rise >= 0;

    const double along = GetAlong(x - m_start.x, y - m_start.y);
    const double beside = GetBeside(x - m_start.x, y - m_start.y);
    const Piece& piece = m_curves.FindSpan(beside).lower;
    const double u = std::clamp((beside - piece.center) * piece.scale, -1.0, 1.0);
    return along <= piece.lead.At(u, std::sqrt(1 - u * u));
}

namespace
{
void Unite(Range<double>& range, const Range<double>& other)
{
    if (range.first > range.last)
        range = other;
    else if (other.first <= other.last)
        range = {std::min(range.first, other.first), std::max(range.last, other.last)};
}
} // namespace

/// Along the way, where a scan finds nails that contacts with such leads pass.
SweptWay::Range CurvedWay::GetAlongs(const Range& leads, std::uint32_t parts) const
{
    const double first = parts & Start ? -m_reach : leads.first + (parts & Middle ? 0 : m_way.length);
    const double last = m_way.length + (parts & End ? m_reach : leads.last);
    return {first - m_overlap, last + m_overlap};
}

/// The columns of a row that a piece passes not before a place of the way, and those that it passes not behind another.
/// They may be more. In a row a passage is linear, but for what the piece bulges.
CurvedWay::Passed CurvedWay::FindPassed(const Range& columns, double y, const Piece& piece, const Range& passages) const
{
    const double u = (y * m_directionX - piece.center) * piece.scale;
    const double uPerColumn = -m_directionY * piece.scale;
    Range bulges{0, 0};
    if (piece.lead.root != 0)
    {
        const auto [first, last] = MakeRange(u + columns.first * uPerColumn, u + columns.last * uPerColumn);
        const auto getBulge = [&piece](double u) { return piece.lead.root * std::sqrt(std::max(1 - u * u, 0.0)); };
        bulges = MakeRange(getBulge(std::max(-first, last)), getBulge(std::clamp(0.0, first, last)));
    }
    const double overlap = m_overlap * (1 + std::abs(piece.lead.linear * piece.scale));
    const double start = y * m_directionY - piece.lead.constant - piece.lead.linear * u;
    const double perColumn = m_directionX - piece.lead.linear * uPerColumn;
    const double first = passages.first + bulges.first - overlap - start;
    const double last = passages.last + bulges.last + overlap - start;
    if (perColumn == 0)
        return {first <= 0 ? columns : kNowhere, last >= 0 ? columns : kNowhere};
    const double columnsPerUnit = 1 / perColumn;
    Passed passed{columns, columns};
    Keep(passed.notBefore, perColumn > 0 ? Range{first * columnsPerUnit, kFar} : Range{-kFar, first * columnsPerUnit});
    Keep(passed.notBehind, perColumn > 0 ? Range{-kFar, last * columnsPerUnit} : Range{last * columnsPerUnit, kFar});
    return passed;
}

/// Keeps at least those that are lowest at the start of the way.
void CurvedWay::KeepStart(Range& columns, double y) const
{
    if (m_way.length <= kShortestWay)
        return;
    const Range beside = MakeRange(GetBeside(columns.first, y), GetBeside(columns.last, y));
    Range kept = kNowhere;
    for (const Span& span : m_curves.FindSpans({beside.first - GetOverlap(), beside.last + GetOverlap()}))
        Unite(kept, FindPassed(columns, y, span.lower, {-kFar, 0}).notBehind);
    Keep(columns, kept);
}

void CurvedWay::KeepColumns(Range& columns, const Span& span, double y, const Scan& scan) const
{
    m_along.Clip(columns, m_along.GetStart(y), GetAlongs(span.leads, scan.parts));
    m_beside.Clip(columns, m_beside.GetStart(y), {span.first - GetOverlap(), span.last + GetOverlap()});

    const CurvedWay* const next = scan.next ? scan.next->FindCurved() : nullptr;
    const Range passages{scan.parts & Start    ? -kFar
                         : scan.parts & Middle ? 0
                                               : m_way.length,
        scan.parts & End ? kFar : m_way.length};
    const bool hasUpper = (scan.parts & Middle) && m_hasUpperSide;
    const bool isStraight = span.lower.lead.root == 0 && (!hasUpper || span.upper.lead.root == 0);
    const int rounds = isStraight || m_directionY == 0 ? 1 : 2; // fewer columns bulge less
    for (int round = 0; round < rounds && columns.first <= columns.last; ++round)
    {
        Passed passed = FindPassed(columns, y, span.lower, passages);
        if (hasUpper)
        {
            const Passed upper = FindPassed(columns, y, span.upper, passages);
            Unite(passed.notBefore, upper.notBefore);
            Unite(passed.notBehind, upper.notBehind);
        }
        columns = passed.notBefore;
        Keep(columns, passed.notBehind);
        if (next && columns.first <= columns.last)
        {
            const Vector toNext = m_start - next->m_start;
            Range left{columns.first + toNext.x, columns.last + toNext.x};
            next->KeepStart(left, y + toNext.y);
            columns = {left.first - toNext.x, left.last - toNext.x};
        }
    }
}

void CurvedWay::ComputePassages(double y, const double* columns, std::int32_t count, Passages& passages) const
{
    Lane alongs;
    Lane besides;
    count = RoundUp(count);
    for (std::int32_t i = 0; i < count; ++i)
    {
        alongs[i] = GetAlong(columns[i] - m_start.x, y);
        besides[i] = GetBeside(columns[i] - m_start.x, y);
    }
    Pass(alongs, besides, count, false, passages.lower, passages.lowerHeight);
    if (m_hasUpperSide)
        return Pass(alongs, besides, count, true, passages.upper, passages.upperHeight);
    passages.upper = passages.lower;
    passages.upperHeight.fill(m_highest);
}

__attribute__((target_clones("avx2", "default"))) void CurvedWay::Pass(
    const Lane& alongs, const Lane& besides, std::int32_t count, bool isUpper, Lane& passages, Lane& heights) const
{
    const double startZ = m_start.z; // the compiler must know that nothing changes them
    const double slope = m_way.rise / m_way.length;
    qdvContactCurves::Contacts contacts;
    m_curves.Find(besides, count, isUpper, contacts);
    if (m_turn != Vector{})
        return PassTurning(alongs, besides, count, isUpper, contacts, passages, heights);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        passages[i] = alongs[i] - contacts.leads[i];
        // At the ends of the way this goes on straight, and so outside the solid.
        heights[i] = startZ + contacts.heights[i] + passages[i] * slope;
    }
}

/// The solid turns about its pivot and takes its contacts along. So they pass nails a little earlier or later, and
/// farther beside the way, than they would with the axis as it is half way.
__attribute__((target_clones("avx2", "default"))) void CurvedWay::PassTurning(const Lane& alongs, const Lane& besides,
    std::int32_t count, bool isUpper, qdvContactCurves::Contacts& contacts, Lane& passages, Lane& heights) const
{
    const Vector axis = m_turningAxis;
    const Vector turn = m_turn;
    const double pivot = m_solid.GetSolid().GetPivot();
    const double length = m_way.length;
    const double slope = m_way.rise / length;
    const double startZ = m_start.z;
    Lane shares;
    Lane lifts;
    Lane turned;
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double lead = contacts.leads[i];
        const double height = contacts.heights[i];
        const double up = lead * axis.x + besides[i] * axis.y + height * axis.z - pivot;
        const double side = lead * turn.x + besides[i] * turn.y + height * turn.z;
        // Contacts that hardly get ahead, or fall back, leave nothing between the places where the solid stands.
        const double speed = length + turn.x * up - axis.x * side;
        const bool passes = speed > length / 10;
        shares[i] = passes ? length / (passes ? speed : length) : kFar;
        const double late = (alongs[i] - lead - length / 2) * shares[i];
        const double early = late > -length / 2 ? late : -length / 2;
        const double time = (early < length / 2 ? early : length / 2) / length;
        lifts[i] = time * (turn.z * up - axis.z * side);
        turned[i] = besides[i] - time * (turn.y * up - axis.y * side);
    }
    m_curves.Find(turned, count, isUpper, contacts);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double late = (alongs[i] - contacts.leads[i] - length / 2) * shares[i];
        const double early = late > -length / 2 ? late : -length / 2;
        const double onWay = early < length / 2 ? early : length / 2;
        // Before and behind the way it counts how far the contact is from the nail, not how long it would take.
        passages[i] = length / 2 + onWay + (late - onWay) / shares[i];
        heights[i] = startZ + contacts.heights[i] + lifts[i] + passages[i] * slope;
    }
}

void CurvedWay::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    stretches.first.fill(scan.columns.first - GetOverlap());
    stretches.last.fill(scan.columns.last + GetOverlap());
    if (m_way.length <= kShortestWay)
    {
        const double reach = m_solid.GetReach(m_solid.GetAxis().x) + GetOverlap();
        stretches.first.fill(m_start.x - reach);
        stretches.last.fill(m_start.x + reach);
        return;
    }
    const Band along = m_along; // the compiler must know that nothing changes them
    const Band beside = m_beside;
    const Range alongs = GetAlongs(m_leads, scan.parts);
    const Range besides{
        m_curves.GetSpans().front().first - GetOverlap(), m_curves.GetSpans().back().last + GetOverlap()};
    const Range heights{m_hasUpperSide ? scan.heights.first - m_start.z : -kFar, scan.heights.last - m_start.z};
    const auto shadow = m_solid.GetShadow(m_end - m_start, heights, m_overlap);
    return stretches.Replace(m_start.x, m_start.y,
        [&](Range columns, double y)
        {
            along.Clip(columns, along.GetStart(y), alongs);
            beside.Clip(columns, beside.GetStart(y), besides);
            shadow.along.Clip(columns, shadow.along.GetStart(y), shadow.alongs);
            shadow.beside.Clip(columns, shadow.beside.GetStart(y), shadow.besides);
            return columns;
        });
}

void CurvedWay::ScanRow(
    double rowY, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    if (stretch.first > stretch.last)
        return;
    if (m_way.length <= kShortestWay)
        return ScanUprightWay(rowY, stretch, columns, scan, hits);

    const double y = rowY - m_start.y;
    const Range reached{stretch.first - m_start.x, stretch.last - m_start.x};
    constexpr int kFew = 6; // a span: then some more are less effort
    const auto nails = columns.Find(stretch);
    const bool areFew = nails.last - nails.first < kFew * std::ssize(m_curves.GetSpans());
    if (!scan.next && (areFew || (scan.parts & (Start | End))))
        return ScanColumns(rowY, reached, columns, scan, hits);

    // Neighbouring spans mostly touch in a row.
    const Range beside = MakeRange(GetBeside(reached.first, y), GetBeside(reached.last, y));
    Range joined{kFar, -kFar};
    for (const Span& span : m_curves.FindSpans({beside.first - GetOverlap(), beside.last + GetOverlap()}))
    {
        Range range = reached;
        KeepColumns(range, span, y, scan);
        if (range.first > range.last)
            continue;
        if (joined.first <= joined.last && (range.first > joined.last || range.last < joined.first))
        {
            ScanColumns(rowY, joined, columns, scan, hits);
            joined = range;
        }
        joined = {std::min(joined.first, range.first), std::max(joined.last, range.last)};
    }
    if (joined.first <= joined.last)
        ScanColumns(rowY, joined, columns, scan, hits);
}

void CurvedWay::ScanColumns(
    double y, const Range& places, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    const auto nails = FindMaterial(y, {places.first + m_start.x, places.last + m_start.x}, columns, scan);
    for (std::int32_t block = nails.first; block <= nails.last; block += GridColumns::kPadding)
    {
        Passages passages;
        const std::int32_t count = std::min(nails.last - block + 1, GridColumns::kPadding);
        ComputePassages(y - m_start.y, columns.GetPlaces() + block, count, passages);
        Standings standings;
        std::array<Found, GridColumns::kPadding> found;
        std::int32_t foundCount = 0;
        for (std::int32_t lane = 0; lane < count; ++lane)
        {
            const std::int32_t column = block + lane;
            if (!scan.HasMaterial(column, passages.lowerHeight[lane], passages.upperHeight[lane])) // yet as bounds
                continue;
            const Place lowPlace = FindPlace(passages.lower[lane]);
            const Place highPlace = FindPlace(passages.upper[lane]);
            if (!IsWanted(lowPlace, highPlace, scan.parts) || IsLeftToNext(scan, columns.GetPlace(column), y) ||
                CanWait(passages, lane, lowPlace, scan.parts, scan.GetTop(column)))
                continue;
            found[foundCount++] = {lane, lowPlace, highPlace};
            for (const Place place : {lowPlace, highPlace})
                if (place != Place::Between)
                    standings[place == Place::End].Need(lane);
        }
        Stand(Place::Start, columns.GetPlaces() + block, y, standings);
        Stand(Place::End, columns.GetPlaces() + block, y, standings);
        for (const auto& [lane, lowPlace, highPlace] : std::span(found).first(foundCount))
        {
            const std::int32_t column = block + lane;
            const qdvNailInterval lost = Measure(passages, standings, lane, lowPlace, highPlace);
            const auto low = static_cast<float>(lost.low);
            const auto high = static_cast<float>(m_hasUpperSide ? lost.high : m_highest);
            if (low < high && scan.HasMaterial(column, low, high))
                hits.emplace_back(column, lowPlace, highPlace, low, high);
        }
    }
}

/// Without the nails below the solid's lower end, either.
Range<std::int32_t> CurvedWay::FindMaterial(
    double y, const Range& stretch, const GridColumns& columns, const Scan& scan) const
{
    auto [first, last] = SweptWay::FindMaterial(stretch, columns, scan);
    const double bottom = m_bottom.constant + m_bottom.y * y;
    const auto isMissed = [&](std::int32_t column)
    { return scan.tops && scan.tops[column] < bottom + m_bottom.x * columns.GetPlace(column); };
    while (first <= last && isMissed(first))
        ++first;
    while (first <= last && isMissed(last))
        --last;
    return {first, last};
}

/// Whether the solid reaches below a nail's material where the nail is lowest, at an end of the way that the scan
/// leaves out. Whoever scans that end takes all of it. While the axis turns, the solid stands there otherwise.
inline bool CurvedWay::CanWait(
    const Passages& passages, std::int32_t lane, Place lowPlace, std::uint32_t parts, double top) const
{
    return m_turn == Vector{} && lowPlace != Place::Between && !(parts & (lowPlace == Place::Start ? Start : End)) &&
           GetHeightBetweenContacts(passages, lane, lowPlace) >= top;
}

inline qdvNailInterval CurvedWay::Measure(
    const Passages& passages, const Standings& standings, std::int32_t lane, Place lowPlace, Place highPlace) const
{
    if (lowPlace == highPlace && lowPlace != Place::Between)
        return GetStanding(standings, lane, lowPlace);
    if (m_turn != Vector{})
    {
        // The solid also stands at the ends by itself: it is enough to get there.
        const auto findInside = [&](Place place, double contact, double passage) -> qdvNailInterval
        {
            const double height = KeepOnWay(contact, passage);
            if (place == Place::Between)
                return {height, height};
            const qdvNailInterval standing = GetStanding(standings, lane, place);
            const double middle = (standing.low + standing.high) / 2;
            if (!standing.IsEmpty())
                return {middle, middle};
            const bool isNear = std::abs(passage - std::clamp(passage, 0.0, m_way.length)) <= m_overlap;
            return isNear ? qdvNailInterval{height, height} : standing;
        };
        qdvNailInterval lost = findInside(lowPlace, passages.lowerHeight[lane], passages.lower[lane]);
        if (m_hasUpperSide)
            lost.Unite(findInside(highPlace, passages.upperHeight[lane], passages.upper[lane]));
        return lost;
    }
    return {lowPlace == Place::Between ? KeepOnWay(passages.lowerHeight[lane], passages.lower[lane])
                                       : GetStandingBetweenContacts(passages, standings, lane, lowPlace).low,
        highPlace == Place::Between ? KeepOnWay(passages.upperHeight[lane], passages.upper[lane])
                                    : GetStandingBetweenContacts(passages, standings, lane, highPlace).high};
}

void CurvedWay::Stand(Place end, const double* columns, double y, Standings& standings) const
{
    auto& [lanes, intervals] = standings[end == Place::End];
    const auto& [solid, middle] = m_ends[end == Place::End];
    if (lanes.first <= lanes.last)
        solid.GetIntervals(columns + lanes.first, middle.x, y - middle.y, lanes.last - lanes.first + 1, intervals);
}

qdvNailInterval CurvedWay::GetStanding(const Standings& standings, std::int32_t lane, Place end) const
{
    const auto& [lanes, intervals] = standings[end == Place::End];
    const double height = m_ends[end == Place::End].middle.z;
    const qdvNailInterval standing = intervals.Get(lane - lanes.first);
    return standing.IsEmpty() ? standing : qdvNailInterval{standing.low + height, standing.high + height};
}

/// The same for an end of the way that lies between the contacts. The solid doesn't miss the nail there, even if it
/// only grazes it and rounding says so.
qdvNailInterval CurvedWay::GetStandingBetweenContacts(
    const Passages& passages, const Standings& standings, std::int32_t lane, Place end) const
{
    const qdvNailInterval standing = GetStanding(standings, lane, end);
    if (!standing.IsEmpty())
        return standing;
    const double height = GetHeightBetweenContacts(passages, lane, end);
    return {height, height};
}

void CurvedWay::ScanUprightWay(
    double y, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    const Place low = m_way.rise < 0 ? Place::End : Place::Start;
    const Place high = !m_hasUpperSide ? low : m_way.rise > 0 ? Place::End : Place::Start;
    if (!IsWanted(low, high, scan.parts))
        return;
    const auto nails = FindMaterial(y, stretch, columns, scan);
    for (std::int32_t block = nails.first; block <= nails.last; block += GridColumns::kPadding)
    {
        NailIntervals standing;
        const std::int32_t count = std::min(nails.last - block + 1, GridColumns::kPadding);
        m_solid.GetIntervals(columns.GetPlaces() + block, m_start.x, y - m_start.y, count, standing);
        for (std::int32_t lane = 0; lane < count; ++lane)
        {
            const std::int32_t column = block + lane;
            const auto lowest = static_cast<float>(standing.low[lane] + std::min(m_start.z, m_end.z));
            const auto highest =
                static_cast<float>(m_hasUpperSide ? standing.high[lane] + std::max(m_start.z, m_end.z) : m_highest);
            if (!standing.Get(lane).IsEmpty() && scan.HasMaterial(column, lowest, highest) &&
                !IsLeftToNext(scan, columns.GetPlace(column), y))
                hits.emplace_back(column, low, high, lowest, highest);
        }
    }
}

SweptWay::Vector CurvedWay::GetNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    const Place place = isUpper ? hit.highPlace : hit.lowPlace;
    if (place != Place::Between)
    {
        const Vector& position = place == Place::Start ? m_start : m_end;
        return m_solid.GetNormal({x - position.x, y - position.y, (isUpper ? hit.highest : hit.lowest) - position.z});
    }
    const double beside = GetBeside(x - m_start.x, y - m_start.y);
    const Span& span = m_curves.FindSpan(beside);
    const Vector normal = m_curves.GetNormal(isUpper ? span.upper : span.lower, beside, isUpper);
    return {
        normal.x * m_directionX - normal.y * m_directionY, normal.x * m_directionY + normal.y * m_directionX, normal.z};
}
} // namespace Verifier::SI
