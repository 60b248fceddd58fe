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
    Lane alongs; ///< of the columns
    Lane besides;
    Lane lower; ///< along the way
    Lane lowerHeight;
    Lane upper;
    Lane upperHeight;
};

/// What nails have in common with the solid as it stands at some time.
struct CurvedWay::Standings
{
    struct Nail
    {
        std::int32_t lane;
        bool isUpper; ///< its upper end counts
        double time;  ///< as a share of the way
    };

    std::int32_t count = 0;
    std::array<Nail, 2 * GridColumns::kPadding> nails;
    std::array<NailIntervals, 2> intervals;
    std::array<Lane, 2> speeds; ///< with which that end rises meanwhile

    std::int32_t Add(std::int32_t lane, bool isUpper, double time)
    {
        nails[count] = {lane, isUpper, time};
        return count++;
    }
    qdvNailInterval Get(std::int32_t i) const
    {
        return intervals[i / GridColumns::kPadding].Get(i % GridColumns::kPadding);
    }
    double GetSpeed(std::int32_t i) const { return speeds[i / GridColumns::kPadding][i % GridColumns::kPadding]; }
    void Set(std::int32_t i, const qdvNailInterval& interval)
    {
        intervals[i / GridColumns::kPadding].Set(i % GridColumns::kPadding, interval);
    }
};

void CurvedWay::Set(const StraightStep& step, bool hasUpperSide)
{
    SetStep(step, hasUpperSide);
    const qdvConvexSolid& solid = m_solid.GetSolid();
    m_overlap = GetOverlap() + Length(step.turn) / 2 * (solid.GetBoundingRadius() + std::abs(solid.GetPivot()));
    SetBounds();
    m_turn = step.turn;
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

/// Between its ends, or between its sides where it lies rather across the nails.
void CurvedWay::SetBounds()
{
    const Vector& axis = m_solid.GetAxis();
    const double lean = std::hypot(axis.x, axis.y);
    const bool isUpright = std::abs(axis.z) > lean;
    const Vector slope = axis * (isUpright ? -1 / axis.z : axis.z / (lean * lean));
    const double half = isUpright ? (m_solid.GetSolid().GetHalfHeight() + m_overlap) / std::abs(axis.z)
                                  : (m_solid.GetSolid().GetLargestRadius() + m_overlap) / lean;
    const auto getMiddle = [&slope](const Vector& place) { return place.z - place.x * slope.x - place.y * slope.y; };
    const auto [low, high] = std::minmax({getMiddle(m_start), getMiddle(m_end)});
    m_bottom = {low - half, slope.x, slope.y};
    m_top = {high + half, slope.x, slope.y};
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
    m_beside.Clip(columns, m_beside.GetStart(y), {span.first - m_overlap, span.last + m_overlap});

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

/// Returns whether any of the nails has material above its lower contact.
bool CurvedWay::ComputePassages(double y, const GridColumns& columns, const SI::Range<std::int32_t>& nails,
    const Scan& scan, Passages& passages) const
{
    auto& [alongs, besides, lower, lowerHeight, upper, upperHeight] = passages;
    const double* const places = columns.GetPlaces() + nails.first;
    const std::int32_t count = RoundUp(nails.last - nails.first + 1);
    for (std::int32_t i = 0; i < count; ++i)
    {
        alongs[i] = GetAlong(places[i] - m_start.x, y - m_start.y);
        besides[i] = GetBeside(places[i] - m_start.x, y - m_start.y);
    }
    Pass(alongs, besides, count, false, lower, lowerHeight);
    std::int32_t column = nails.first;
    while (column <= nails.last && !(lowerHeight[column - nails.first] < scan.GetTop(column)))
        ++column;
    if (column > nails.last)
        return false;
    if (m_hasUpperSide)
        Pass(alongs, besides, count, true, upper, upperHeight);
    else
    {
        upper = lower;
        upperHeight.fill(m_highest);
    }
    return true;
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
    const double first = m_curves.GetSpans().front().first;
    const double last = m_curves.GetSpans().back().last;
    const double nowhere = isUpper ? -kFar : kFar;
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double late = (alongs[i] - contacts.leads[i] - length / 2) * shares[i];
        const double early = late > -length / 2 ? late : -length / 2;
        const double onWay = early < length / 2 ? early : length / 2;
        // Before and behind the way it counts how far the contact is from the nail, not how long it would take.
        passages[i] = length / 2 + onWay + (late - onWay) / shares[i];
        const bool isBeside = turned[i] < first || turned[i] > last;
        heights[i] = isBeside ? nowhere : startZ + contacts.heights[i] + lifts[i] + passages[i] * slope;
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
    const Range besides{m_curves.GetSpans().front().first - m_overlap, m_curves.GetSpans().back().last + m_overlap};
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
    for (const Span& span : m_curves.FindSpans({beside.first - m_overlap, beside.last + m_overlap}))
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
        const auto bounds = GetBounds(columns.GetPlace(block), y);
        const auto lastBounds = GetBounds(columns.GetPlace(block + count - 1), y);
        if ((scan.isOneOfMany && !scan.HaveMaterial(block, count, std::min(bounds.first, lastBounds.first),
                                     std::max(bounds.last, lastBounds.last))) ||
            !ComputePassages(y, columns, {block, block + count - 1}, scan, passages))
            continue;
        Standings standings;
        const bool isTurning = m_turn != Vector{};
        std::array<Found, GridColumns::kPadding> found;
        std::int32_t foundCount = 0;
        for (std::int32_t lane = 0; lane < count; ++lane)
        {
            const std::int32_t column = block + lane;
            Range heights{passages.lowerHeight[lane], passages.upperHeight[lane]}; // yet as bounds
            if (scan.isOneOfMany)
                Keep(heights, GetBounds(columns.GetPlace(column), y));
            if (!scan.HasMaterial(column, heights.first, heights.last))
                continue;
            const Place lowPlace = FindPlace(passages.lower[lane]);
            const Place highPlace = FindPlace(passages.upper[lane]);
            if (!IsWanted(lowPlace, highPlace, scan.parts) || IsLeftToNext(scan, columns.GetPlace(column), y) ||
                CanWait(passages, lane, lowPlace, scan.parts, scan.GetTop(column)))
                continue;
            const bool needsLow = isTurning || lowPlace != Place::Between;
            const bool needsHigh =
                m_hasUpperSide && (isTurning || (highPlace != Place::Between && highPlace != lowPlace));
            const auto stand = [&](bool isUpper)
            {
                const double passage = (isUpper ? passages.upper : passages.lower)[lane];
                return standings.Add(lane, isUpper, std::clamp(passage / m_way.length, 0.0, 1.0));
            };
            found[foundCount++] = {
                lane, lowPlace, highPlace, needsLow ? stand(false) : -1, needsHigh ? stand(true) : -1};
        }
        Stand(passages, standings);
        if (isTurning)
            StandLower(passages, scan, block, standings);
        for (const Found& nail : std::span(found).first(foundCount))
        {
            const auto& [lane, lowPlace, highPlace, lowStanding, highStanding] = nail;
            const std::int32_t column = block + lane;
            const qdvNailInterval lost = Measure(passages, standings, nail);
            const auto low = static_cast<float>(lost.low);
            const auto high = static_cast<float>(m_hasUpperSide ? lost.high : m_highest);
            if (low < high && scan.HasMaterial(column, low, high))
                hits.emplace_back(column, lowPlace, highPlace, low, high,
                    static_cast<float>(isTurning ? standings.nails[lowStanding].time : 0),
                    static_cast<float>(isTurning && highStanding >= 0 ? standings.nails[highStanding].time : 0));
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
    const Passages& passages, const Standings& standings, const Found& found) const
{
    const auto& [lane, lowPlace, highPlace, lowStanding, highStanding] = found;
    if (m_turn != Vector{})
    {
        qdvNailInterval lost = standings.Get(lowStanding);
        if (m_hasUpperSide)
            lost.Unite(standings.Get(highStanding));
        return lost;
    }
    if (lowPlace == highPlace && lowPlace != Place::Between)
        return standings.Get(lowStanding);
    // The solid doesn't miss a nail between its contacts, even if it only grazes it and rounding says so.
    const auto stand = [&, lane = lane](std::int32_t standing, Place end) -> qdvNailInterval
    {
        const qdvNailInterval interval = standings.Get(standing);
        const double height = interval.IsEmpty() ? GetHeightBetweenContacts(passages, lane, end) : 0;
        return interval.IsEmpty() ? qdvNailInterval{height, height} : interval;
    };
    return {lowPlace == Place::Between ? KeepOnWay(passages.lowerHeight[lane], passages.lower[lane])
                                       : stand(lowStanding, lowPlace).low,
        highPlace == Place::Between ? KeepOnWay(passages.upperHeight[lane], passages.upper[lane])
                                    : stand(highStanding, highPlace).high};
}

namespace
{
using Lane = NailLane;

/// How far up the solid's normal leans along the axis, where its surface is that high and far from the axis.
inline __attribute__((always_inline)) void FindSines(
    const qdvConvexSolid& solid, const Lane& heights, const Lane& radii, std::int32_t count, Lane& sines)
{
    const auto& discs = solid.GetDiscs();
    sines.fill(0);
    for (std::size_t j = 0; j + 1 < discs.size(); ++j)
    {
        const qdvConvexSolid::Wall& wall = solid.GetWalls()[j];
        const double bottom = j == 0 ? -kFar : discs[j].height;
        const double scale = wall.IsArc() ? 1 / wall.arcRadius : 0;
        const double constant = wall.IsArc() ? -wall.centerHeight * scale : wall.lowerSine;
#pragma omp simd
        for (std::int32_t i = 0; i < count; ++i)
            sines[i] = heights[i] > bottom ? heights[i] * scale + constant : sines[i];
    }
    const double rounding = 1e-6 * solid.GetBoundingRadius();
    const qdvConvexSolid::Disc lower{discs.front().radius - rounding, discs.front().height + rounding};
    const qdvConvexSolid::Disc upper{discs.back().radius - rounding, discs.back().height - rounding};
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const bool isLower = (heights[i] < lower.height) & (radii[i] < lower.radius);
        const bool isUpper = (heights[i] > upper.height) & (radii[i] < upper.radius);
        const double sine = isLower ? -1 : isUpper ? 1 : sines[i];
        const double above = sine > -1 ? sine : -1;
        sines[i] = above < 1 ? above : 1;
    }
}
} // namespace

/// The solid turns about its pivot, which goes straight. Meanwhile nails are moved a little towards its middle, so that
/// it takes those that it just touches.
__attribute__((target_clones("avx2", "default"))) void CurvedWay::Stand(
    const Passages& passages, Standings& standings) const
{
    const Vector axis = m_turningAxis; // the compiler must know that nothing changes them
    const Vector turn = m_turn;
    const Vector common = axis * std::sqrt(1 - Dot(turn, turn) / 4); // to both ends of the turn
    const double startZ = m_start.z;
    const double length = m_way.length;
    const double rise = m_way.rise;
    const qdvConvexSolid& solid = m_solid.GetSolid();
    const double pivot = solid.GetPivot();
    constexpr double kNearest = 0.9;
    const double off = turn == Vector{} ? 0 : GetOverlap() + Dot(turn, turn) / 8 * solid.GetBoundingRadius();
    const double nearer = std::max(1 - off / solid.GetBoundingRadius(), kNearest);
    const double nearerAside = std::max(1 - off / solid.GetLargestRadius(), kNearest);
    for (std::int32_t first = 0; first < standings.count; first += GridColumns::kPadding)
    {
        const std::int32_t last = std::min(standings.count - first, GridColumns::kPadding) - 1;
        const std::int32_t count = RoundUp(last + 1);
        Lane alongs;
        Lane besides;
        Lane times;
        Lane advances; // along the axis
        for (std::int32_t i = 0; i < count; ++i)
        {
            const auto& nail = standings.nails[first + std::min(i, last)];
            alongs[i] = passages.alongs[nail.lane];
            besides[i] = passages.besides[nail.lane];
            times[i] = nail.time;
        }
        TiltedNails nails;
        nails.count = count;
        Lane heights;
#pragma omp simd
        for (std::int32_t i = 0; i < count; ++i)
        {
            const double time = times[i];
            const Vector turned = common + turn * (time - 0.5);
            const Vector now = turned * (1.5 - Dot(turned, turned) / 2); // of length 1, nearly
            const double lean = std::sqrt(now.x * now.x + now.y * now.y);
            const bool leans = lean > kParallel;
            const double scale = 1 / (leans ? lean : 1);
            const double leanX = scale * (leans ? now.x : 1);
            const double leanY = scale * (leans ? now.y : 0);
            const double x = alongs[i] - length * time - (axis.x - now.x) * pivot;
            const double y = besides[i] - (axis.y - now.y) * pivot;
            nails.lean[i] = lean;
            nails.up[i] = now.z;
            nails.along[i] = (x * leanX + y * leanY) * nearer;
            nails.side[i] = (y * leanX - x * leanY) * nearerAside;
            heights[i] = startZ + rise * time + (axis.z - now.z) * pivot;
            alongs[i] = x;
            besides[i] = y;
            advances[i] = length * now.x + rise * now.z;
        }
        NailIntervals& pierced = standings.intervals[first / GridColumns::kPadding];
        PierceSolid(solid, nails, pierced);
        if (turn != Vector{})
        {
            Lane ends;
            Lane ups; // along the axis
            Lane radii;
            Lane sines;
            for (std::int32_t i = 0; i < count; ++i)
                ends[i] = standings.nails[first + std::min(i, last)].isUpper ? pierced.high[i] : pierced.low[i];
#pragma omp simd
            for (std::int32_t i = 0; i < count; ++i)
            {
                const double across = nails.up[i] * nails.along[i] - nails.lean[i] * ends[i];
                ups[i] = nails.lean[i] * nails.along[i] + nails.up[i] * ends[i];
                radii[i] = std::sqrt(across * across + nails.side[i] * nails.side[i]);
            }
            FindSines(solid, ups, radii, count, sines);
            Lane& speeds = standings.speeds[first / GridColumns::kPadding];
            // The surface passes a nail as fast as the solid goes along its normal there.
#pragma omp simd
            for (std::int32_t i = 0; i < count; ++i)
            {
                const double cosine = std::sqrt(1 - sines[i] * sines[i]);
                const double sine = sines[i] * radii[i];
                const double forwards = alongs[i] * length + ends[i] * rise;
                const double turned = alongs[i] * turn.x + besides[i] * turn.y + ends[i] * turn.z;
                const double speed = cosine * (forwards + (ups[i] - pivot) * turned - ups[i] * advances[i]) +
                                     sine * (advances[i] - turned);
                const double up = cosine * (ends[i] - ups[i] * nails.up[i]) + sine * nails.up[i];
                speeds[i] = speed / (std::abs(up) > kParallel ? up : kParallel);
            }
        }
        for (std::int32_t i = 0; i < count; ++i)
        {
            pierced.low[i] += heights[i];
            pierced.high[i] += heights[i];
        }
    }
}

/// Contacts tell only nearly when nails are lowest and highest. Goes on from there.
void CurvedWay::StandLower(const Passages& passages, const Scan& scan, std::int32_t block, Standings& standings) const
{
    struct Moment
    {
        double time;
        bool isMet;
        double height; ///< upside down at upper ends, as the speed
        double speed;
    };
    struct Search
    {
        std::int32_t standing;
        Moment first;
        Moment last;
    };
    constexpr int kMostRounds = 4;
    constexpr double kNear = 0.1; // of how far contacts move as the axis turns: theirs may be off by that
    const double accuracy = 100 * GetOverlap();
    std::array<Search, 2 * GridColumns::kPadding> searches;
    std::int32_t count = 0;
    Standings next;
    const auto getMoment = [](const Standings& from, std::int32_t i) -> Moment
    {
        const auto& [lane, isUpper, time] = from.nails[i];
        const qdvNailInterval interval = from.Get(i);
        return isUpper ? Moment{time, !interval.IsEmpty(), -interval.high, -from.GetSpeed(i)}
                       : Moment{time, !interval.IsEmpty(), interval.low, from.GetSpeed(i)};
    };
    // Whether the nail still has material there that nobody has taken.
    const auto isWorth = [&](std::int32_t standing, double height, double gain)
    {
        const auto& [lane, isUpper, time] = standings.nails[standing];
        const double low = isUpper ? -height : height - gain;
        const double high = low + gain;
        return scan.HasMaterial(block + lane, low, high);
    };
    const auto goOn = [&](std::int32_t standing, const Moment& first, const Moment& last, double share)
    {
        const double span = last.time - first.time;
        if (first.isMet && last.isMet)
        {
            const double offset = (first.height - last.height + last.speed * span) / (last.speed - first.speed);
            if (std::min(first.height, last.height) - (first.height + first.speed * offset) < accuracy)
                return;
            share = std::clamp(offset / span, 1.0 / 16, 15.0 / 16);
        }
        else if (first.isMet || last.isMet)
        {
            const double gain = (first.isMet ? -first.speed : last.speed) * span;
            if (gain < accuracy || !isWorth(standing, first.isMet ? first.height : last.height, gain))
                return;
        }
        searches[count++] = {standing, first, last};
        next.Add(standings.nails[standing].lane, standings.nails[standing].isUpper, first.time + share * span);
    };
    for (std::int32_t i = 0; i < standings.count; ++i)
    {
        const Moment now = getMoment(standings, i);
        if (now.isMet)
        {
            if (now.speed < 0)
                goOn(i, now, {1, false, 0, 0}, 0.5);
            else
                goOn(i, {0, false, 0, 0}, now, 0.5);
        }
        else
        {
            // The solid is at the nail between both contacts, if at all, and next to this one as far as it may be off.
            const double opposite = now.time < 0.5 ? 1 : 0;
            const double other = m_hasUpperSide ? standings.nails[i ^ 1].time : opposite;
            const double span = std::abs(other - now.time);
            const double share = std::min(kNear * m_overlap / (m_way.length * span + kParallel), 0.5);
            if (now.time < other)
                goOn(i, now, {other, false, 0, 0}, share);
            else if (now.time > other)
                goOn(i, {other, false, 0, 0}, now, 1 - share);
        }
    }
    for (int round = 0; round < kMostRounds && count > 0; ++round)
    {
        Stand(passages, next);
        const Standings tried = next;
        next.count = 0;
        const std::int32_t triedCount = std::exchange(count, 0);
        for (std::int32_t i = 0; i < triedCount; ++i)
        {
            auto [standing, first, last] = searches[i];
            qdvNailInterval lost = standings.Get(standing);
            const qdvNailInterval more = tried.Get(i);
            if (!more.IsEmpty() && (tried.nails[i].isUpper ? more.high > lost.high : more.low < lost.low))
                standings.nails[standing].time = tried.nails[i].time;
            lost.Unite(more);
            standings.Set(standing, lost);
            const Moment now = getMoment(tried, i);
            if (!now.isMet && !first.isMet && !last.isMet)
            {
                if (round == 0)
                    goOn(standing, first, last, 0.5);
                continue;
            }
            const bool isFirst = now.isMet ? now.speed < 0 : last.isMet;
            (isFirst ? first : last) = now;
            goOn(standing, first, last, 0.5);
        }
    }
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
    const auto fromWay = [this](const Vector& normal) -> Vector
    {
        return {normal.x * m_directionX - normal.y * m_directionY, normal.x * m_directionY + normal.y * m_directionX,
            normal.z};
    };
    const double height = isUpper ? hit.highest : hit.lowest;
    const double beside = GetBeside(x - m_start.x, y - m_start.y);
    if (m_turn != Vector{} && m_way.length > kShortestWay)
    {
        // What a flat end takes shows how it stands then. Contacts know only its rim.
        const double time = isUpper ? hit.highTime : hit.lowTime;
        const Vector axis = cadcam::Normalized(m_turningAxis + m_turn * (time - 0.5));
        const Vector middle = Vector{m_way.length * time, 0, m_start.z + m_way.rise * time} +
                              (m_turningAxis - axis) * m_solid.GetSolid().GetPivot();
        const Vector place{GetAlong(x - m_start.x, y - m_start.y), beside, height};
        const Vector normal = qdvTiltedSolid(m_solid.GetSolid(), axis).GetNormal(place - middle);
        constexpr double kFlat = 1 - 1e-9;
        if (std::abs(Dot(normal, axis)) > kFlat)
            return fromWay(normal);
    }
    const Place place = isUpper ? hit.highPlace : hit.lowPlace;
    if (place != Place::Between)
    {
        const Vector& position = place == Place::Start ? m_start : m_end;
        return m_solid.GetNormal({x - position.x, y - position.y, height - position.z});
    }
    const Span& span = m_curves.FindSpan(beside);
    return fromWay(m_curves.GetNormal(isUpper ? span.upper : span.lower, beside, isUpper));
}
} // namespace Verifier::SI
