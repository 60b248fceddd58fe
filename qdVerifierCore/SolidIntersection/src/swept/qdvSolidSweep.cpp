#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include "qdVerifierCore/SolidIntersection/src/GetCutNormal.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Verifier::SI
{
namespace
{
constexpr double kFar = qdvNailInterval::kFar;

/// Rounding must not leave a nail between two pieces or two ways; a little overlap never cuts too much.
constexpr double kOverlap = 1e-5;

/// Ways with a shorter horizontal part count as upright.
constexpr double kShortestWay = 1e-6;

constexpr Range<double> kNowhere{kFar, -kFar};

using Piece = qdvContactCurves::Piece;
} // namespace

struct qdvSolidSweep::Passages
{
    Lane lower; ///< along the way
    Lane lowerHeight;
    Lane upper;
    Lane upperHeight;
    std::array<std::int32_t, GridColumns::kPadding> spans; ///< of the contact curves
};

/// What some neighbouring nails have in common with the solid at an end of the way.
struct qdvSolidSweep::Standing
{
    SI::Range<std::int32_t> lanes{GridColumns::kPadding, -1}; ///< of those who need it
    NailIntervals intervals;

    void Need(std::int32_t lane) { lanes = {std::min(lanes.first, lane), std::max(lanes.last, lane)}; }
};

void qdvSolidSweep::SetWay(const StraightStep& step, bool hasUpperSide, bool hasUpperEnd)
{
    const auto& [axis, from, to, startTime, endTime, turn] = step;
    const qdvConvexSolid& solid = m_solid.GetSolid();
    m_solid = qdvTiltedSolid(solid, axis);
    m_start = from;
    m_end = to;
    m_turn = turn;
    m_hasUpperSide = hasUpperSide;

    const Vector& direction = m_solid.GetAxis();
    const double height = m_solid.GetReach(direction.z);
    m_lowest = std::min(from.z, to.z) - height;
    m_highest = std::max(from.z, to.z) + height;

    m_overlap = kOverlap + Length(turn) / 2 * (solid.GetBoundingRadius() + std::abs(solid.GetPivot()));
    m_bottom = FindBottom();

    const bool isUpright = !step.IsTurning() && axis.x == 0 && axis.y == 0;
    const bool isLevel = Dot(axis, to - from) == 0;
    const bool isBall = m_isBallMill && !hasUpperEnd;
    const bool isCrosswise = !step.IsTurning() && (isLevel || !isBall) && qdvCrosswiseSweep::Suits(axis, to - from);
    m_formula = isUpright     ? Formula::Upright
                : isCrosswise ? Formula::Crosswise
                : isBall      ? Formula::Ball
                              : Formula::Curves;
    if (m_formula == Formula::Upright)
        return m_upright.SetWay(solid, axis, from, to, hasUpperSide);
    if (m_formula == Formula::Crosswise)
        return m_crosswise.SetWay(solid, axis, from, to);
    if (m_formula == Formula::Ball)
    {
        const qdvConvexSolid::Wall& ball = solid.GetWalls().front();
        const Vector toCenter = direction * ball.centerHeight;
        return m_ball.SetWay(ball.arcRadius, direction, from + toCenter, to + toCenter, turn);
    }

    m_way = {std::hypot(to.x - from.x, to.y - from.y), to.z - from.z};
    if (m_way.length <= kShortestWay)
        return;
    m_directionX = (to.x - from.x) / m_way.length;
    m_directionY = (to.y - from.y) / m_way.length;
    m_along = Band({0, m_directionX, m_directionY});
    m_beside = Band({0, -m_directionY, m_directionX});
    const auto toWay = [this](const Vector& vector) -> Vector {
        return {GetAlong(vector.x, vector.y), GetBeside(vector.x, vector.y), vector.z};
    };
    m_turn = toWay(turn);
    m_turningAxis = toWay(direction);
    m_reach = m_solid.GetReach(m_turningAxis.x);
    m_curves.Compute(solid, m_turningAxis, m_way, hasUpperSide);
    m_leads = {kFar, -kFar};
    for (const Span& span : m_curves.GetSpans())
        m_leads = {std::min(m_leads.first, span.leads.first), std::max(m_leads.last, span.leads.last)};
}

/// The plane of the solid's lower end, where that is lowest on the way.
Plane qdvSolidSweep::FindBottom() const
{
    const Vector& axis = m_solid.GetAxis();
    constexpr double kSteep = 0.1;
    if (axis.z < kSteep)
        return {m_lowest, 0, 0};
    const double lowest = std::min(Dot(m_start, axis), Dot(m_end, axis)) - m_solid.GetSolid().GetHalfHeight();
    return {(lowest - m_overlap) / axis.z, -axis.x / axis.z, -axis.y / axis.z};
}

qdvSolidSweep::Range qdvSolidSweep::GetRows() const
{
    const double reach = m_solid.GetReach(m_solid.GetAxis().y) + kOverlap;
    return {std::min(m_start.y, m_end.y) - reach, std::max(m_start.y, m_end.y) + reach};
}

qdvSolidSweep::Range qdvSolidSweep::GetTimes(std::uint32_t parts)
{
    const double first = parts & Start ? -kFar : parts & Middle ? 0 : 1;
    const double last = parts & End ? kFar : parts & Middle ? 1 : 0;
    return {first, last};
}

qdvSolidSweep::Range qdvSolidSweep::GetRows(const Scan& scan) const
{
    if (scan.next && m_formula == Formula::Upright && scan.next->m_formula == Formula::Upright &&
        m_upright.LeavesAllTo(scan.next->m_upright))
        return kNowhere;
    Range rows = GetRows();
    if (m_formula == Formula::Ball)
        Keep(rows, m_ball.FindRows(scan.columns, GetTimes(scan.parts), GetSide(scan.parts)));
    if (scan.next && scan.next->m_formula == Formula::Ball)
        Keep(rows, scan.next->m_ball.FindRows(scan.columns, GetTimes(Start), Side::Low));
    return rows;
}

qdvSolidSweep::Range qdvSolidSweep::GetAlikeRows() const
{
    return m_formula == Formula::Crosswise ? m_crosswise.GetAlikeRows()
           : m_formula == Formula::Ball    ? m_ball.GetAlikeRows()
                                           : Range{1, -1};
}

qdvSolidSweep::Range qdvSolidSweep::GetAlikeColumns() const
{
    return m_formula == Formula::Crosswise ? m_crosswise.GetAlikeColumns()
           : m_formula == Formula::Ball    ? m_ball.GetAlikeColumns()
                                           : Range{1, -1};
}

qdvSolidSweep::Place qdvSolidSweep::FindPlace(double passage) const
{
    constexpr double kShare = 0.1; // of how far contacts move as the axis turns, that is not known better
    const double overlap = m_turn == Vector{} ? kOverlap : m_overlap * kShare;
    return passage < -overlap ? Place::Start : passage <= m_way.length + overlap ? Place::Between : Place::End;
}

bool qdvSolidSweep::IsWanted(Place low, Place high, std::uint32_t parts)
{
    if (low == Place::Start && (parts & Start))
        return true;
    if (low == Place::End && (parts & End))
        return true;
    return (parts & Middle) && (low == Place::Between || high != low);
}

/// The height of a contact that may be just before or behind the way. On a steep way it would be far off there.
double qdvSolidSweep::KeepOnWay(double height, double passage) const
{
    return height - (passage - std::clamp(passage, 0.0, m_way.length)) * m_way.rise / m_way.length;
}

/// A place within the solid at an end of the way that lies between its contacts with a nail: a convex solid holds the
/// straight line between them.
double qdvSolidSweep::GetHeightBetweenContacts(const Passages& passages, std::int32_t lane, Place end) const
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

bool qdvSolidSweep::IsLowestAtStart(double x, double y) const
{
    if (m_formula == Formula::Upright)
        return m_upright.IsLowestAtStart(x + m_start.x, y + m_start.y);
    if (m_formula == Formula::Crosswise)
        return m_crosswise.IsLowestAtStart(x + m_start.x, y + m_start.y);
    if (m_formula == Formula::Ball)
        return m_ball.IsLowestAtStart(x + m_start.x, y + m_start.y);
    if (m_way.length <= kShortestWay)
        return m_way.rise >= 0;

    const double beside = GetBeside(x, y);
    const Piece& piece = m_curves.FindSpan(beside).lower;
    const double u = std::clamp((beside - piece.center) * piece.scale, -1.0, 1.0);
    return GetAlong(x, y) <= piece.lead.At(u, std::sqrt(1 - u * u));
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
qdvSolidSweep::Range qdvSolidSweep::GetAlongs(const Range& leads, std::uint32_t parts) const
{
    const double first = parts & Start ? -m_reach : leads.first + (parts & Middle ? 0 : m_way.length);
    const double last = m_way.length + (parts & End ? m_reach : leads.last);
    return {first - m_overlap, last + m_overlap};
}

/// The columns of a row that a piece passes not before a place of the way, and those that it passes not behind another.
/// They may be more. In a row a passage is linear, but for what the piece bulges.
qdvSolidSweep::Passed qdvSolidSweep::FindPassed(
    const Range& columns, double y, const Piece& piece, const Range& passages) const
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
void qdvSolidSweep::KeepStart(Range& columns, double y) const
{
    if (m_formula != Formula::Curves || m_way.length <= kShortestWay)
        return;
    const Range beside = MakeRange(GetBeside(columns.first, y), GetBeside(columns.last, y));
    Range kept = kNowhere;
    for (const Span& span : m_curves.FindSpans({beside.first - kOverlap, beside.last + kOverlap}))
        Unite(kept, FindPassed(columns, y, span.lower, {-kFar, 0}).notBehind);
    Keep(columns, kept);
}

void qdvSolidSweep::KeepColumns(Range& columns, const Span& span, double y, const Scan& scan) const
{
    m_along.Clip(columns, m_along.GetStart(y), GetAlongs(span.leads, scan.parts));
    m_beside.Clip(columns, m_beside.GetStart(y), {span.first - kOverlap, span.last + kOverlap});

    constexpr double kNearlySame = 1; // then a few nails more are less effort
    if (!scan.next && span.leads.last - span.leads.first <= kNearlySame)
        return;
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
        if (scan.next && columns.first <= columns.last)
        {
            const double x = m_start.x - m_end.x;
            Range left{columns.first + x, columns.last + x};
            scan.next->KeepStart(left, y + m_start.y - m_end.y);
            columns = {left.first - x, left.last - x};
        }
    }
}

/// Neighbouring columns mostly share a span, for which the compiler takes several at once.
void qdvSolidSweep::ComputePassages(double y, const double* columns, std::int32_t count, Passages& passages) const
{
    const auto spans = m_curves.GetSpans();
    const auto getBeside = [&](std::int32_t lane) { return GetBeside(columns[lane] - m_start.x, y); };
    for (std::int32_t first = 0; first < count;)
    {
        const Span& span = m_curves.FindSpan(getBeside(first));
        const double from = &span == &spans.front() ? -kFar : span.first;
        const double to = &span == &spans.back() ? kFar : span.last;
        const auto isWithin = [&](std::int32_t lane) { return getBeside(lane) >= from && getBeside(lane) <= to; };
        std::int32_t next = isWithin(count - 1) ? count : first + 1;
        while (next < count && isWithin(next))
            ++next;
        std::fill(passages.spans.begin() + first, passages.spans.begin() + next,
            static_cast<std::int32_t>(&span - spans.data()));
        ComputePassages(span, span.lower, y, columns, {first, next}, passages.lower, passages.lowerHeight);
        if (m_hasUpperSide)
            ComputePassages(span, span.upper, y, columns, {first, next}, passages.upper, passages.upperHeight);
        first = next;
    }
    if (m_hasUpperSide)
        return;
    passages.upper = passages.lower;
    passages.upperHeight.fill(m_highest);
}

__attribute__((target_clones("avx2", "default"))) void qdvSolidSweep::ComputePassages(const Span& span,
    const Piece& piece, double y, const double* columns, const SI::Range<std::int32_t>& lanes, Lane& passages,
    Lane& heights) const
{
    m_turn == Vector{} ? FollowPiece<false>(span, piece, y, columns, lanes, passages, heights)
                       : FollowPiece<true>(span, piece, y, columns, lanes, passages, heights);
}

/// While the axis turns, the solid turns about its pivot and takes its contacts along. So they pass nails a little
/// earlier or later, and farther beside the way, than they would with the axis as it is half way.
template <bool kTurns>
inline __attribute__((always_inline)) void qdvSolidSweep::FollowPiece(const Span& span, const Piece& piece, double y,
    const double* columns, const SI::Range<std::int32_t>& lanes, Lane& passages, Lane& heights) const
{
    // The compiler must know that nothing changes these.
    const double first = span.first;
    const double last = span.last;
    const double center = piece.center;
    const double scale = piece.scale;
    const Piece::Measure lead = piece.lead;
    const Piece::Measure height = piece.height;
    const Piece::Bend bend = piece.bend;
    const double startX = m_start.x;
    const double startZ = m_start.z;
    const double directionX = m_directionX;
    const double directionY = m_directionY;
    const double length = m_way.length;
    const double slope = m_way.rise / length;
    const Vector axis = m_turningAxis;
    const Vector turn = m_turn;
    const double pivot = m_solid.GetSolid().GetPivot();
    const std::int32_t end = std::min(lanes.first + RoundUp(lanes.last - lanes.first), GridColumns::kPadding);
#pragma omp simd
    for (std::int32_t i = lanes.first; i < end; ++i)
    {
        const double x = columns[i] - startX;
        const double along = x * directionX + y * directionY;
        const double across = y * directionX - x * directionY;
        const double above = across > first ? across : first; // the overlap leads out of the span
        const double beside = above < last ? above : last;
        double u = (beside - center) * scale;
        double square = 1 - u * u;
        double root = std::sqrt(square > 0 ? square : 0);
        double passage = along - lead.At(u, root);
        double lifted = 0;
        if constexpr (kTurns)
        {
            const double z = height.At(u, root);
            const double up = (along - passage) * axis.x + beside * axis.y + z * axis.z - pivot;
            const double side = (along - passage) * turn.x + beside * turn.y + z * turn.z;
            const double ahead = turn.x * up - axis.x * side;
            // Contacts that hardly get ahead leave nothing between the places where the solid stands.
            const double speed = length + ahead;
            const double share = std::abs(speed) > length / 10 ? length / speed : kFar;
            const double late = (passage + ahead / 2) * share;
            const double early = late > 0 ? late : 0;
            const double turned = (early < length ? early : length) / length - 0.5;
            const double moved = u - turned * (turn.y * up - axis.y * side) * scale;
            u = moved > -1 ? moved : -1;
            u = u < 1 ? u : 1;
            square = 1 - u * u;
            root = std::sqrt(square > 0 ? square : 0);
            passage = (along - lead.At(u, root) + ahead / 2) * share;
            lifted = turned * (turn.z * up - axis.z * side);
        }
        passages[i] = passage;
        // At the ends of the way this goes on straight, and so outside the solid.
        heights[i] = startZ + height.At(u, root) + bend.At(u, root) + lifted + passage * slope;
    }
}

/// For sweeps with a formula.
void qdvSolidSweep::KeepTimes(RowStretches& stretches, const Range& times, Side side) const
{
    if (m_formula == Formula::Ball)
        return m_ball.KeepTimes(stretches, times, side);
    if (m_formula == Formula::Upright)
        return m_upright.KeepTimes(stretches, times);
    stretches.Replace(0, 0,
        [&](Range columns, double y)
        {
            m_crosswise.KeepTimes(columns, y, times);
            return columns;
        });
}

void qdvSolidSweep::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    stretches.first.fill(scan.columns.first - kOverlap);
    stretches.last.fill(scan.columns.last + kOverlap);
    if (m_formula == Formula::Curves)
    {
        if (m_way.length <= kShortestWay)
        {
            const double reach = m_solid.GetReach(m_solid.GetAxis().x) + kOverlap;
            stretches.first.fill(m_start.x - reach);
            stretches.last.fill(m_start.x + reach);
            return;
        }
        const Band along = m_along; // the compiler must know that nothing changes them
        const Band beside = m_beside;
        const Range alongs = GetAlongs(m_leads, scan.parts);
        const Range besides{m_curves.GetSpans().front().first - kOverlap, m_curves.GetSpans().back().last + kOverlap};
        const auto shadow = m_solid.GetShadow(
            m_end - m_start, {m_hasUpperSide ? scan.heights.first - m_start.z : -kFar, scan.heights.last - m_start.z});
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

    KeepTimes(stretches, GetTimes(scan.parts), GetSide(scan.parts));
    if (m_formula == Formula::Ball && scan.parts == Middle && m_hasUpperSide)
        m_ball.DropHeldByEnds(stretches, scan.ceiling);
    if (scan.next && scan.next->m_formula != Formula::Curves)
        scan.next->KeepTimes(stretches, GetTimes(Start), Side::Low);
    if (m_formula == Formula::Upright)
        return;
    if (m_formula == Formula::Ball)
        m_ball.KeepReached(stretches, scan.heights.last);
    stretches.Replace(0, 0,
        [](Range columns, double) {
            return Range{columns.first - kOverlap, columns.last + kOverlap};
        });
}

void qdvSolidSweep::ScanRow(double y, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    RowStretches stretches{1, {y}};
    FindStretches(scan, stretches);
    ScanRow(y, stretches.Get(0), columns, scan, hits);
}

void qdvSolidSweep::ScanRow(
    double rowY, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    if (stretch.first > stretch.last)
        return;
    if (m_formula == Formula::Upright)
        return ScanUpright(rowY, stretch, columns, scan, hits);
    if (m_formula != Formula::Curves)
        return ScanWithFormula(rowY, stretch, columns, scan, hits);
    if (m_way.length <= kShortestWay)
        return ScanUprightWay(rowY, stretch, columns, scan, hits);

    const double y = rowY - m_start.y;
    const Range reached{stretch.first - m_start.x, stretch.last - m_start.x};
    if (!scan.next && (scan.parts & (Start | End)))
        return ScanColumns(rowY, reached, columns, scan, hits);

    // Neighbouring spans mostly touch in a row.
    const Range beside = MakeRange(GetBeside(reached.first, y), GetBeside(reached.last, y));
    Range joined{kFar, -kFar};
    for (const Span& span : m_curves.FindSpans({beside.first - kOverlap, beside.last + kOverlap}))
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

void qdvSolidSweep::ScanColumns(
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
                hits.push_back({column, passages.spans[lane], lowPlace, highPlace, low, high});
        }
    }
}

void qdvSolidSweep::ScanWithFormula(
    double y, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    auto nails = FindMaterial(y, stretch, columns, scan);
    const auto& alike = scan.alike;
    if (nails.first > alike.first && nails.first <= alike.last)
        nails.first = alike.first;
    const bool isBall = m_formula == Formula::Ball;
    const double overlap = kOverlap / std::max(isBall ? m_ball.GetLength() : m_crosswise.GetLength(), kOverlap);
    const auto toTime = [](double time) { return static_cast<float>(std::clamp(time, -1.0, 2.0)); };
    const auto findPlace = [overlap](double time) {
        return time < -overlap ? Place::Start : time < 1 ? Place::Between : Place::End;
    };
    for (std::int32_t block = nails.first, next; block <= nails.last; block = next)
    {
        qdvBallSweep::Passages passages;
        const std::int32_t last = block <= alike.first ? std::min(nails.last, alike.first) : nails.last;
        const std::int32_t count = std::min(last - block + 1, GridColumns::kPadding);
        next = block + count == alike.first + 1 ? alike.last + 1 : block + count;
        if (isBall)
            m_ball.ComputeLow(columns.GetPlaces() + block, y, count, passages);
        else
            m_crosswise.Compute(columns.GetPlaces() + block, y, count, passages);
        const auto getLow = [&](std::int32_t lane)
        { return static_cast<float>(std::max(passages.low[lane], m_lowest)); };
        std::int32_t lane = 0;
        while (lane < count && block + lane != alike.first && !(getLow(lane) < scan.GetTop(block + lane)))
            ++lane;
        if (lane == count)
            continue;
        if (isBall && m_hasUpperSide)
            m_ball.ComputeHigh(columns.GetPlaces() + block, y, count, passages);
        for (; lane < count; ++lane)
        {
            const std::int32_t column = block + lane;
            const std::int32_t followers = column == alike.first ? alike.last - alike.first : 0;
            float low = 0;
            float high = 0;
            const auto isMet = [&]
            {
                low = getLow(lane);
                high = static_cast<float>(m_hasUpperSide ? std::min(passages.high[lane], m_highest) : m_highest);
                return low <= high && (followers > 0 || scan.HasMaterial(column, low, high));
            };
            if (!isMet())
                continue;
            if (!isBall)
                m_crosswise.Correct(columns.GetPlace(column), y, false, passages.lowTime[lane], passages.low[lane]);
            const Place lowPlace = findPlace(passages.lowTime[lane]);
            if (!(scan.parts & Middle) && !IsWanted(lowPlace, lowPlace, scan.parts))
                continue;
            if (!isBall)
                m_crosswise.Correct(columns.GetPlace(column), y, true, passages.highTime[lane], passages.high[lane]);
            const Place highPlace = m_hasUpperSide ? findPlace(passages.highTime[lane]) : lowPlace;
            if (!isBall && !isMet())
                continue;
            if (IsWanted(lowPlace, highPlace, scan.parts) && !IsLeftToNext(scan, columns.GetPlace(column), y))
                hits.push_back({column, 0, lowPlace, highPlace, low, high, toTime(passages.lowTime[lane]),
                    toTime(passages.highTime[lane]), followers});
        }
    }
}

namespace
{
inline bool IsAnyHigher(const float* tops, std::int32_t count, float height)
{
    std::int32_t higher = 0;
    for (std::int32_t i = 0; i < count; ++i)
        higher += tops[i] > height;
    return higher > 0;
}

/// Leaves out the outermost nails that aren't.
SI::Range<std::int32_t> FindHigher(SI::Range<std::int32_t> nails, const float* tops, float height)
{
    auto& [first, last] = nails;
    constexpr std::int32_t kAtOnce = 8;
    while (tops && last - first >= kAtOnce && !IsAnyHigher(tops + first, kAtOnce, height))
        first += kAtOnce;
    while (tops && last - first >= kAtOnce && !IsAnyHigher(tops + last - kAtOnce + 1, kAtOnce, height))
        last -= kAtOnce;
    while (tops && first <= last && !(tops[first] > height))
        ++first;
    return nails;
}
} // namespace

void qdvSolidSweep::ScanUpright(
    double y, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    // The compiler must know that hits change none of them.
    const float* const tops = scan.tops;
    const float* const bottoms = scan.bottoms;
    const auto ceiling = static_cast<float>(scan.heights.last);
    const auto floor = static_cast<float>(scan.heights.first);
    const auto lowest = static_cast<float>(m_lowest);
    const auto highest = static_cast<float>(m_highest);
    const bool hasUpperSide = m_hasUpperSide;

    const auto [first, last] = FindHigher(columns.Find(stretch), tops, lowest);
    if (first > last)
        return;

    const auto findPlace = [](double time) { return time < 0 ? Place::Start : time < 1 ? Place::Between : Place::End; };
    const Range times = hasUpperSide ? Range{-kFar, kFar} : GetTimes(scan.parts);
    const qdvUprightSweep::Row row = m_upright.GetRow(y);
    qdvUprightSweep::Ends lows;
    qdvUprightSweep::Ends highs;
    for (std::int32_t block = first; block <= last; block += GridColumns::kPadding)
    {
        const std::int32_t count = std::min(last - block + 1, GridColumns::kPadding);
        if (tops && !IsAnyHigher(tops + block, count, lowest))
            continue;
        m_upright.FindEnds(row, columns.GetPlaces() + block, count, times, false, lows);
        if (hasUpperSide)
            m_upright.FindEnds(row, columns.GetPlaces() + block, count, times, true, highs);
        for (std::int32_t lane = 0; lane < count; ++lane)
        {
            const std::int32_t column = block + lane;
            const float low = std::max(static_cast<float>(lows.heights[lane]), lowest);
            if (!(low < (tops ? tops[column] : ceiling)))
                continue;
            const float high = hasUpperSide ? std::min(static_cast<float>(highs.heights[lane]), highest) : highest;
            if (low > high || !(high > (bottoms ? bottoms[column] : floor)))
                continue;
            if (hasUpperSide && !IsWanted(findPlace(lows.times[lane]), findPlace(highs.times[lane]), scan.parts))
                continue;
            if (IsLeftToNext(scan, columns.GetPlace(column), y))
                continue;
            Hit& hit = hits.emplace_back();
            hit.column = column;
            hit.lowest = low;
            hit.highest = high;
            hit.lowRise = lows.GetRise(lane);
            if (hasUpperSide)
                hit.highRise = highs.GetRise(lane);
        }
    }
}

/// The nails of a stretch, without the outermost ones that the way can't reach. The tool has mostly cut those on one
/// side before.
Range<std::int32_t> qdvSolidSweep::FindMaterial(
    double y, const Range& stretch, const GridColumns& columns, const Scan& scan) const
{
    auto [first, last] = columns.Find(stretch);
    if (!scan.tops)
        return {first, last};
    const auto highest = static_cast<float>(m_highest);
    const double bottom = m_bottom.constant + m_bottom.y * y;
    const auto isMissed = [&](std::int32_t column)
    {
        return scan.tops[column] < bottom + m_bottom.x * columns.GetPlace(column) ||
               (scan.bottoms && scan.bottoms[column] > highest);
    };
    while (first <= last && isMissed(first))
        ++first;
    while (first <= last && isMissed(last))
        --last;
    return {first, last};
}

bool qdvSolidSweep::IsLeftToNext(const Scan& scan, double x, double y) const
{
    return scan.next && !scan.next->IsLowestAtStart(x - m_end.x, y - m_end.y);
}

/// Whether the solid reaches below a nail's material where the nail is lowest, at an end of the way that the scan
/// leaves out. Whoever scans that end takes all of it.
inline bool qdvSolidSweep::CanWait(
    const Passages& passages, std::int32_t lane, Place lowPlace, std::uint32_t parts, double top) const
{
    return lowPlace != Place::Between && !(parts & (lowPlace == Place::Start ? Start : End)) &&
           GetHeightBetweenContacts(passages, lane, lowPlace) >= top;
}

inline qdvNailInterval qdvSolidSweep::Measure(
    const Passages& passages, const Standings& standings, std::int32_t lane, Place lowPlace, Place highPlace) const
{
    if (lowPlace == highPlace && lowPlace != Place::Between)
        return GetStanding(standings, lane, lowPlace);
    if (m_turn != Vector{})
    {
        // At the ends the solid stands otherwise, but its inside is there, too.
        const auto findInside = [&](Place place, double contact, double passage) -> qdvNailInterval
        {
            const double height = KeepOnWay(contact, passage);
            if (place == Place::Between)
                return {height, height};
            const qdvNailInterval standing = GetStanding(standings, lane, place);
            const double middle = (standing.low + standing.high) / 2;
            return standing.IsEmpty() ? standing : qdvNailInterval{middle, middle};
        };
        qdvNailInterval lost = findInside(lowPlace, passages.lowerHeight[lane], passages.lower[lane]);
        lost.Unite(findInside(highPlace, passages.upperHeight[lane], passages.upper[lane]));
        return lost;
    }
    return {lowPlace == Place::Between ? KeepOnWay(passages.lowerHeight[lane], passages.lower[lane])
                                       : GetStandingBetweenContacts(passages, standings, lane, lowPlace).low,
        highPlace == Place::Between ? KeepOnWay(passages.upperHeight[lane], passages.upper[lane])
                                    : GetStandingBetweenContacts(passages, standings, lane, highPlace).high};
}

void qdvSolidSweep::Stand(Place end, const double* columns, double y, Standings& standings) const
{
    auto& [lanes, intervals] = standings[end == Place::End];
    const Vector& position = end == Place::Start ? m_start : m_end;
    if (lanes.first <= lanes.last)
        m_solid.GetIntervals(
            columns + lanes.first, position.x, y - position.y, lanes.last - lanes.first + 1, intervals);
}

qdvNailInterval qdvSolidSweep::GetStanding(const Standings& standings, std::int32_t lane, Place end) const
{
    const auto& [lanes, intervals] = standings[end == Place::End];
    const double height = (end == Place::Start ? m_start : m_end).z;
    const qdvNailInterval standing = intervals.Get(lane - lanes.first);
    return standing.IsEmpty() ? standing : qdvNailInterval{standing.low + height, standing.high + height};
}

/// The same for an end of the way that lies between the contacts. The solid doesn't miss the nail there, even if it
/// only grazes it and rounding says so.
qdvNailInterval qdvSolidSweep::GetStandingBetweenContacts(
    const Passages& passages, const Standings& standings, std::int32_t lane, Place end) const
{
    const qdvNailInterval standing = GetStanding(standings, lane, end);
    if (!standing.IsEmpty())
        return standing;
    const double height = GetHeightBetweenContacts(passages, lane, end);
    return {height, height};
}

void qdvSolidSweep::ScanUprightWay(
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
                hits.push_back({column, 0, low, high, lowest, highest});
        }
    }
}

inline qdvSolidSweep::Vector qdvSolidSweep::GetNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    if (isUpper && !m_hasUpperSide)
        return {0, 0, 1};
    if (m_formula == Formula::Curves)
        return GetNormalOfCurves(hit, x, y, isUpper);
    const Vector point{x, y, isUpper ? hit.highest : hit.lowest};
    const double time = isUpper ? hit.highTime : hit.lowTime;
    return m_formula == Formula::Ball ? m_ball.GetNormal(point, time, isUpper)
                                      : GetNormalOfCrosswise(point, time, isUpper);
}

cadcam::qdTPoint3d<float> qdvSolidSweep::FindSurfaceNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    return GetCutNormal(GetNormal(hit, x, y, isUpper), isUpper);
}

/// What a mill sweeps along its axis is square to the way and to the disc's edge there. So a rim, where two sides of
/// the solid meet, sweeps a side of its own.
qdvSolidSweep::Vector qdvSolidSweep::GetNormalOfCrosswise(const Vector& point, double time, bool isUpper) const
{
    if (const auto normal = m_crosswise.FindShaftNormal(point, time, isUpper))
        return *normal;
    const Vector contact = m_crosswise.GetContact(point, time, isUpper);
    const Vector& axis = m_solid.GetAxis();
    const Vector way = m_end - m_start;
    if (time <= 0 || time >= 1 || Dot(axis, way) == 0)
        return m_solid.GetNormal(contact);
    const Vector swept = Cross(Cross(axis, contact), way);
    const double length = Length(swept);
    return length > 0 ? swept / ((swept.z < 0) == isUpper ? -length : length) : m_solid.GetNormal(contact);
}

qdvSolidSweep::Vector qdvSolidSweep::GetNormalOfCurves(const Hit& hit, double x, double y, bool isUpper) const
{
    const Place place = isUpper ? hit.highPlace : hit.lowPlace;
    if (place != Place::Between)
    {
        const Vector& position = place == Place::Start ? m_start : m_end;
        return m_solid.GetNormal({x - position.x, y - position.y, (isUpper ? hit.highest : hit.lowest) - position.z});
    }
    const Span& span = m_curves.GetSpans()[hit.span];
    const Vector normal =
        m_curves.GetNormal(isUpper ? span.upper : span.lower, GetBeside(x - m_start.x, y - m_start.y), isUpper);
    return {
        normal.x * m_directionX - normal.y * m_directionY, normal.x * m_directionY + normal.y * m_directionX, normal.z};
}
} // namespace Verifier::SI
