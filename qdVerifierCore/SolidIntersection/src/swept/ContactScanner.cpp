#include "qdVerifierCore/SolidIntersection/src/swept/ContactScanner.h"

#include "qdVerifierCore/SolidIntersection/src/swept/FindExtremes.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
namespace
{
constexpr double kFar = qdvNailInterval::kFar;
constexpr Range<double> kNowhere{kFar, -kFar};
constexpr double kNever = -1; ///< as the time of a hit: unknown

using Vector = StepScanner::Vector;

void Unite(Range<double>& range, const Range<double>& other)
{
    if (range.first > range.last)
        range = other;
    else if (other.first <= other.last)
        range = {std::min(range.first, other.first), std::max(range.last, other.last)};
}
} // namespace

/// Neighbouring nails of a row that are scanned together.
struct ContactScanner::Block
{
    double y;
    const GridColumns& columns;
    const Scan& scan;
    std::int32_t first; ///< column
    std::int32_t count;
};

void ContactScanner::Set(const StraightStep& step, bool hasUpperSide)
{
    SetStep(step, hasUpperSide);
    const qdvConvexSolid& solid = m_solid.GetSolid();
    const double lengthOfMean = std::sqrt(1 - Dot(step.turn, step.turn) / 4);
    m_turningAxis = {GetAxis() * lengthOfMean, step.turn};
    m_bounds.Set(m_solid, m_turningAxis, m_start, m_end);
    m_room = GetOverlap() + Dot(step.turn, step.turn) / 8 * solid.GetBoundingRadius();
    Vector path = m_end - m_start;
    if (step.IsTurning() && std::hypot(path.x, path.y) <= kShortestPath)
        path.x += 4 * kShortestPath; // the turn moves the solid sideways, which needs some horizontal direction
    m_path = {std::hypot(path.x, path.y), path.z};
    m_directionX = path.x / m_path.length;
    m_directionY = path.y / m_path.length;
    m_along = Band({0, m_directionX, m_directionY});
    m_beside = Band({0, -m_directionY, m_directionX});
    const auto toPath = [this](const Vector& vector) -> Vector {
        return {GetAlong(vector.x, vector.y), GetBeside(vector.x, vector.y), vector.z};
    };
    m_turn = toPath(step.turn);
    m_axisHalfWay = toPath(GetAxis());
    m_moving.Set(
        solid, {m_path.length, m_path.rise, m_start.z}, m_axisHalfWay, {m_axisHalfWay * lengthOfMean, m_turn}, m_room);
    m_reach = m_solid.GetReach(m_axisHalfWay.x);
    m_across = Length(Cross(path, GetAxis()));
    m_passageError = !step.IsTurning() ? GetOverlap()
                     : AreTimesKnown() ? m_overlap * std::min(m_overlap / m_path.length, 1.0)
                                       : kFar;
    m_curves.Compute(solid, m_axisHalfWay, m_path, hasUpperSide, step.IsTurning() ? m_overlap : 0);
    const bool isShifting = step.IsTurning() && AreTimesKnown();
    m_shiftOnWall = isShifting ? m_path.length / (m_across * m_across) : 0;
    m_largestShift = 0.5 * m_overlap * solid.GetLargestRadius() * m_shiftOnWall;
    m_leads = AreTimesKnown() ? kNowhere : Range{-m_reach, m_reach};
    for (const Span& span : m_curves.GetSpans())
        Unite(m_leads, span.leads);
}

inline StepScanner::Place ContactScanner::FindPlace(double passage) const
{
    return passage < -m_passageError                   ? Place::Start
           : passage <= m_path.length + m_passageError ? Place::Between
                                                       : Place::End;
}

/// The height at which a contact passes a nail, corrected if this is slightly before the start or after the end of the
/// path. If the path is steep, the contact would be at a very different height there.
double ContactScanner::KeepOnPath(double height, double passage) const
{
    return height - (passage - std::clamp(passage, 0.0, m_path.length)) * m_path.rise / m_path.length;
}

/// The height at which a nail runs through the solid at one end of the path, even if it only grazes it. The solid is
/// convex, so it contains the straight line between its contacts with the lower and the upper surface; the nail meets
/// this line.
double ContactScanner::GetHeightBetweenContacts(const Passages& passages, std::int32_t lane, Place end) const
{
    const double passed = end == Place::Start ? 0 : m_path.length;
    const double toLower = passages.lower.places[lane] - passed;
    const double toUpper = passages.upper.places[lane] - passed;
    const double slope = m_path.rise / m_path.length;
    const double lower = passages.lower.heights[lane] - toLower * slope;
    const double upper = passages.upper.heights[lane] - toUpper * slope;
    const double share = std::clamp(toLower / (toLower - toUpper), 0.0, 1.0);
    return lower + (upper - lower) * share;
}

bool ContactScanner::IsLowestAtStart(double x, double y) const
{
    const double along = GetAlong(x - m_start.x, y - m_start.y);
    const double beside = GetBeside(x - m_start.x, y - m_start.y);
    const Piece& piece = m_curves.FindSpan(beside).lower;
    const double u = std::clamp((beside - piece.center) * piece.scale, -1.0, 1.0);
    return along <= piece.lead.At(u, std::sqrt(1 - u * u));
}

/// The range along the path, from its start, in which a scan of these parts finds nails.
StepScanner::Range ContactScanner::GetAlongs(std::uint32_t parts) const
{
    const double first =
        parts & Start ? -m_reach
                      : std::max(m_leads.first - m_largestShift, -m_reach) + (parts & Middle ? 0 : m_path.length);
    const double last = m_path.length + (parts & End ? m_reach : std::min(m_leads.last + m_largestShift, m_reach));
    return {first - m_overlap, last + m_overlap};
}

/// Narrows a range of columns to those that the piece of a contact curve passes after a place on the path (`isBehind`),
/// or before it. Along a row, the place where a nail is passed changes linearly, except for the root in the piece's
/// lead: for this, the value is taken that keeps the most columns.
void ContactScanner::KeepPassed(Range& columns, double y, const Piece& piece, double place, bool isBehind) const
{
    const double u = (y * m_directionX - piece.center) * piece.scale;
    const double uPerColumn = -m_directionY * piece.scale;
    double bulge = 0;
    if (piece.lead.root != 0)
    {
        const double off = m_overlap * std::abs(piece.scale); // how far a turn may move contacts
        const auto [first, last] = MakeRange(u + columns.first * uPerColumn, u + columns.last * uPerColumn);
        const bool isLeast = (piece.lead.root > 0) == isBehind;
        const double ofBulge = isLeast ? std::max(-first, last) + off : std::clamp(0.0, first - off, last + off);
        bulge = piece.lead.root * std::sqrt(std::max(1 - ofBulge * ofBulge, 0.0));
    }
    const double overlap =
        m_passageError + m_largestShift + m_overlap * (1 + std::abs(piece.lead.linear * piece.scale));
    const double start = y * m_directionY - piece.lead.constant - piece.lead.linear * u - bulge;
    const double perColumn = m_directionX - piece.lead.linear * uPerColumn;
    const double left = place + (isBehind ? -overlap : overlap) - start;
    const double column = left / (perColumn != 0 ? perColumn : kParallel);
    Keep(columns, (perColumn >= 0) == isBehind ? Range{column, kFar} : Range{-kFar, column});
}

/// Narrows the stretches to the nails that are lowest at the start or the end of the path, or to those that contacts
/// pass in between. A few more may stay.
void ContactScanner::KeepPlace(RowStretches& stretches, Place place) const
{
    const bool hasUpper = place == Place::Between && m_hasUpperSide;
    for (std::int32_t i = 0; i < stretches.count; ++i)
    {
        const Range columns{stretches.first[i] - m_start.x, stretches.last[i] - m_start.x};
        if (columns.first > columns.last)
            continue;
        const double y = stretches.rows[i] - m_start.y;
        const Range beside = MakeRange(GetBeside(columns.first, y), GetBeside(columns.last, y));
        Range kept = kNowhere;
        for (const Span& span : m_curves.FindSpans({beside.first - m_overlap, beside.last + m_overlap}))
        {
            Range ofSpan = columns;
            m_beside.Clip(ofSpan, m_beside.GetStart(y), {span.first - m_overlap, span.last + m_overlap});
            const auto keep = [&](double end, bool isBehind)
            {
                if (ofSpan.first > ofSpan.last)
                    return;
                Range ofUpper = hasUpper ? ofSpan : kNowhere;
                KeepPassed(ofSpan, y, span.lower, end, isBehind);
                if (hasUpper)
                    KeepPassed(ofUpper, y, span.upper, end, isBehind);
                Unite(ofSpan, ofUpper);
            };
            if (place != Place::Start)
                keep(place == Place::End ? m_path.length : 0, true);
            if (place != Place::End)
                keep(place == Place::Start ? 0 : m_path.length, false);
            Unite(kept, ofSpan);
        }
        stretches.first[i] = kept.first + m_start.x;
        stretches.last[i] = kept.last + m_start.x;
    }
}

/// Computes where contacts pass some nails. Returns false if no nail has material above its lower contact.
__attribute__((target_clones("avx2", "default"))) bool ContactScanner::ComputePassages(double y,
    const GridColumns& columns, const SI::Range<std::int32_t>& nails, const Scan& scan, Passages& passages) const
{
    auto& [length, alongs, besides, lower, upper] = passages;
    length = m_path.length;
    const double* const places = columns.GetPlaces() + nails.first;
    const std::int32_t count = RoundUp(nails.last - nails.first + 1);
    const double startX = m_start.x; // copies let the compiler vectorize the loop
    const double fromStart = y - m_start.y;
    const double directionX = m_directionX;
    const double directionY = m_directionY;
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        alongs[i] = (places[i] - startX) * directionX + fromStart * directionY;
        besides[i] = fromStart * directionX - (places[i] - startX) * directionY;
    }
    Pass(passages, count, false, lower);
    std::int32_t column = nails.first;
    while (column <= nails.last && !(m_isTurning || lower.heights[column - nails.first] < scan.GetTop(column)))
        ++column;
    if (column > nails.last)
        return false;
    if (m_hasUpperSide)
        Pass(passages, count, true, upper);
    else
    {
        upper = {lower.places, {}, {}, {}};
        upper.heights.fill(m_highest);
    }
    return true;
}

/// Computes where the contacts of one curve pass the nails, and at which heights and slopes.
__attribute__((target_clones("avx2", "default"))) void ContactScanner::Pass(
    const Passages& passages, std::int32_t count, bool isUpper, Passages::Side& side) const
{
    const double startZ = m_start.z; // copies let the compiler vectorize the loop
    const double slope = m_path.rise / m_path.length;
    const double directionX = m_directionX;
    const double directionY = m_directionY;
    qdvContactCurves::Contacts contacts;
    m_curves.Find(passages.besides, count, isUpper, contacts);
    if (m_isTurning)
        return PassTurning(passages.alongs, passages.besides, count, isUpper, contacts, side.places);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        side.places[i] = passages.alongs[i] - contacts.leads[i];
        // Before the start and after the end of the path, this is where the contact would be on a longer path.
        side.heights[i] = startZ + contacts.heights[i] + side.places[i] * slope;
        side.risesX[i] = slope * directionX - contacts.tilts[i] * directionY;
        side.risesY[i] = slope * directionY + contacts.tilts[i] * directionX;
    }
}

/// Computes where contacts pass the nails while the solid turns. The contact curves belong to its axis half way. But
/// the solid turns about its pivot and takes the contacts along, so they pass nails a little earlier or later:
///
/// 1. The speed of each contact along the path gives a first guess of the time.
/// 2. By then, the turn has moved the contact sideways. So the nail meets another point of the curve, with another
///    lead.
/// 3. A contact far up a wall also moves in another direction than the pivot. So the solid touches the surface at
///    another side of its axis (`shifts`).
///
/// The result is near enough to start the search for the true time.
__attribute__((target_clones("avx2", "default"))) void ContactScanner::PassTurning(const NailLane& alongs,
    const NailLane& besides, std::int32_t count, bool isUpper, const qdvContactCurves::Contacts& contacts,
    NailLane& places) const
{
    const Vector axis = m_axisHalfWay;
    const Vector turn = m_turn;
    const double pivot = m_solid.GetSolid().GetPivot();
    const double length = m_path.length;
    const double perLength = 1 / length;
    const double upperEnd = (1 - kOverlap) * m_solid.GetSolid().GetHalfHeight() - pivot;
    const double shiftOnWall = m_shiftOnWall;
    const double farthest = m_largestShift;
    NailLane paces;    // the speed of contacts along the path, compared with that of the pivot
    NailLane shares;   // 1 / pace, or 0 for contacts that hardly move along the path
    NailLane shifts;   // step 3
    NailLane guesses;  // the result of step 1, as a place on the path from its middle
    NailLane turned{}; // besides, as seen from the solid at that time
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double lead = contacts.leads[i];
        const double height = contacts.heights[i];
        const double up = lead * axis.x + besides[i] * axis.y + height * axis.z - pivot;
        const double side = lead * turn.x + besides[i] * turn.y + height * turn.z;
        // Contacts that hardly move forwards, or even backwards, don't tell the time. It is taken as half way then.
        const double speed = length + turn.x * up - axis.x * side;
        const bool passes = speed > length / 10;
        paces[i] = speed * perLength;
        shares[i] = passes ? 1 / (passes ? paces[i] : 1) : 0;
        const double aside = up < upperEnd ? up * side : 0;
        shifts[i] = aside * shiftOnWall;
        const double late = (alongs[i] - lead - length / 2) * shares[i];
        const double early = late > -length / 2 ? late : -length / 2;
        guesses[i] = early < length / 2 ? early : length / 2;
        const double time = guesses[i] * perLength;
        turned[i] = besides[i] - time * (turn.y * up - axis.y * side);
    }
    const NailLane& leads = contacts.leads;
    qdvContactCurves::Contacts moved;
    m_curves.Find(turned, count, isUpper, moved);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        // If a wall leans in the direction of the path, the contact may have moved far ahead on it. It does so evenly
        // until the guessed time, and may meet the nail before.
        const double ahead = moved.leads[i] - leads[i];
        const double met = (alongs[i] - leads[i] - length / 2) * shares[i] / (guesses[i] + ahead * shares[i]);
        const double part = met > 0 && met < 1 ? met : 1;
        const double late = (alongs[i] - leads[i] - ahead * part - length / 2) * shares[i];
        const double early = late > -length / 2 ? late : -length / 2;
        const double onPath = early < length / 2 ? early : length / 2;
        // Before the start and after the end of the path, the result is the distance of the contact from the nail. If
        // the contact is there only because the turn has moved it, it counts as passing the nail at the start or the
        // end.
        const double off = shares[i] > 0 ? (late - onPath) * paces[i] : 0;
        const double unmoved = off + ahead * part + std::clamp(shifts[i], -farthest, farthest);
        places[i] = length / 2 + onPath + (off * unmoved > 0 ? off : 0);
    }
}

void ContactScanner::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    StepScanner::FindStretches(scan, stretches);
    KeepShadow(scan, stretches);
    KeepWithin({m_along, m_beside, GetAlongs(scan.parts),
                   {m_curves.GetSpans().front().first - m_overlap, m_curves.GetSpans().back().last + m_overlap}},
        stretches);
    if (scan.parts == Middle && !TurnsFast())
        KeepPlace(stretches, Place::Between);
    if (!scan.next)
        return;
    KeepPlace(stretches, Place::End);
    scan.next->GetScanner().KeepStart(stretches);
}

void ContactScanner::ScanRow(
    double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    ForBlocks(FindMaterial(stretch, columns, scan), scan.alike,
        [&](std::int32_t first, std::int32_t count)
        {
            Block block{y, columns, scan, first, count};
            ScanBlock(block, hits);
        });
}

void ContactScanner::ScanBlock(Block& block, std::vector<Hit>& hits) const
{
    const Scan& scan = block.scan;
    Scan::Stretches bounds;
    bounds.Fill(m_lowest, m_highest);
    const bool needsBounds = scan.isOneOfMany || m_isTurning; // otherwise the contacts are found as quickly
    if (needsBounds && !DropMissed(block, bounds))
        return;
    Passages passages;
    if (!ComputePassages(block.y, block.columns, {block.first, block.first + block.count - 1}, scan, passages))
        return;
    std::array<Nail, GridColumns::kPadding> found;
    const std::int32_t foundCount = FindNails(block, passages, bounds, found);
    const double accuracy = m_isTurning ? GetTurnAccuracy(m_solid.GetSolid()) : 0;
    constexpr std::int32_t kAtOnce = GridColumns::kPadding / 2; // each nail may need two samples
    for (std::int32_t first = 0; first < foundCount; first += kAtOnce)
    {
        const auto nails = std::span(found).subspan(first, std::min(kAtOnce, foundCount - first));
        NailSamples samples;
        SampleNails(block, passages, nails, samples);
        const auto getTime = [&samples](std::int32_t i)
        { return static_cast<float>(i >= 0 ? samples.times[i] : kNever); };
        const auto getRise = [this](Place place, const Passages::Side& side, std::int32_t lane)
        { return m_isTurning || place != Place::Between ? qdvUprightSweep::Rise{} : side.GetRise(lane); };
        for (const Nail& nail : nails)
        {
            const std::int32_t column = block.first + nail.lane;
            const qdvNailInterval lost = Measure(passages, samples, nail);
            const auto low = static_cast<float>(lost.low);
            const auto high = static_cast<float>(m_hasUpperSide ? lost.high : m_highest);
            if (low < high && (!m_isTurning || scan.HasMaterial(column, low + accuracy, high - accuracy)))
                hits.emplace_back(column, nail.lowPlace, nail.highPlace, low, high, getTime(nail.lowSample),
                    getTime(nail.highSample), scan.CountFollowers(column), nail.above,
                    getRise(nail.lowPlace, passages.lower, nail.lane),
                    getRise(nail.highPlace, passages.upper, nail.lane));
        }
    }
}

/// Sets the bounds of what the nails can lose, and drops those at both ends of the block that have no material there.
/// Returns false if none is left.
bool ContactScanner::DropMissed(Block& block, Scan::Stretches& bounds) const
{
    m_bounds.Find(block.columns.GetPlaces() + block.first, block.y, block.count, bounds);
    if (!m_hasUpperSide)
        bounds.highs.fill(static_cast<float>(m_highest));
    const Scan::Lanes met = block.scan.FindMaterial(block.first, block.count, bounds);
    if (met.count == 0)
        return false;
    const std::int32_t first = met.lanes[0];
    std::shift_left(bounds.lows.begin(), bounds.lows.end(), first);
    std::shift_left(bounds.highs.begin(), bounds.highs.end(), first);
    block.first += first;
    block.count = met.lanes[met.count - 1] + 1 - first;
    return true;
}

/// Finds the nails that have material within the bounds and belong to the parts that are scanned. Returns how many.
inline std::int32_t ContactScanner::FindNails(const Block& block, const Passages& passages, Scan::Stretches& bounds,
    std::array<Nail, GridColumns::kPadding>& nails) const
{
    if (!m_isTurning) // otherwise the heights of contacts aren't known
    {
#pragma omp simd
        for (std::int32_t lane = 0; lane < block.count; ++lane)
        {
            const auto low = static_cast<float>(passages.lower.heights[lane]);
            const auto high = static_cast<float>(passages.upper.heights[lane]);
            bounds.lows[lane] = std::max(bounds.lows[lane], low);
            bounds.highs[lane] = std::min(bounds.highs[lane], high);
        }
    }
    const Scan& scan = block.scan;
    std::int32_t count = 0;
    for (const std::int32_t lane : scan.FindMaterial(block.first, block.count, bounds))
    {
        const std::int32_t column = block.first + lane;
        const Place lowPlace = FindPlace(passages.lower.places[lane]);
        const Place highPlace = FindPlace(passages.upper.places[lane]);
        const double above = GetSkippedHeight(passages, lane, lowPlace, scan.parts);
        if (!IsWanted(lowPlace, highPlace, scan.parts) || IsLeftToNext(scan, block.columns.GetPlace(column), block.y) ||
            above >= scan.GetTop(column))
            continue;
        nails[count++] = {lane, lowPlace, highPlace, static_cast<float>(above), -1, -1};
    }
    return count;
}

/// The height up to which another scan removes a nail anyway, or else a very low one. This is so if the solid is lowest
/// on it at an end of the path that this scan leaves out: the solid surely covers the nail there up to this height.
inline double ContactScanner::GetSkippedHeight(
    const Passages& passages, std::int32_t lane, Place lowPlace, std::uint32_t parts) const
{
    const bool isLeftOut = lowPlace != Place::Between && !(parts & (lowPlace == Place::Start ? Start : End));
    return !m_isTurning && isLeftOut ? GetHeightBetweenContacts(passages, lane, lowPlace) : -kFarthest;
}

/// Intersects the nails with the solid where the contacts don't tell the ends of what they lose.
inline void ContactScanner::SampleNails(
    const Block& block, const Passages& passages, std::span<Nail> nails, NailSamples& samples) const
{
    const auto add = [&](const Nail& nail, bool isUpper)
    { return samples.Add(nail.lane, isUpper, passages.GetTime(nail.lane, isUpper)); };
    for (Nail& nail : nails)
    {
        if (m_isTurning || nail.lowPlace != Place::Between)
            nail.lowSample = add(nail, false);
        if (m_hasUpperSide && (m_isTurning || (nail.highPlace != Place::Between && nail.highPlace != nail.lowPlace)))
            nail.highSample = add(nail, true);
    }
    if (samples.count == 0)
        return;
    m_moving.Intersect(passages.alongs, passages.besides, samples);
    if (!m_isTurning)
        return;
    const double timeError = std::min(m_overlap / std::min(m_path.length, m_across), 1.0);
    FindExtremes({m_moving, passages, block.scan, block.first, timeError, m_hasUpperSide}, samples);
}

/// The interval that a nail loses, from its samples and its contacts.
inline qdvNailInterval ContactScanner::Measure(
    const Passages& passages, const NailSamples& samples, const Nail& nail) const
{
    const auto& [lane, lowPlace, highPlace, above, lowSample, highSample] = nail;
    if (m_isTurning)
    {
        qdvNailInterval lost = samples.intervals.Get(lowSample);
        if (highSample >= 0)
            lost.Unite(samples.intervals.Get(highSample));
        return lost;
    }
    if (lowPlace == highPlace && lowPlace != Place::Between)
        return samples.intervals.Get(lowSample);
    // Between its contacts, the solid always meets a nail, even if it only grazes it and rounding says otherwise.
    const auto getInterval = [&, lane = lane](std::int32_t i, Place end) -> qdvNailInterval
    {
        const qdvNailInterval interval = samples.intervals.Get(i);
        const double height = interval.IsEmpty() ? GetHeightBetweenContacts(passages, lane, end) : 0;
        return interval.IsEmpty() ? qdvNailInterval{height, height} : interval;
    };
    return {lowPlace == Place::Between ? KeepOnPath(passages.lower.heights[lane], passages.lower.places[lane])
                                       : getInterval(lowSample, lowPlace).low,
        highPlace == Place::Between ? KeepOnPath(passages.upper.heights[lane], passages.upper.places[lane])
                                    : getInterval(highSample, highPlace).high};
}

StepScanner::Vector ContactScanner::GetNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    const Vector point{x, y, isUpper ? hit.highest : hit.lowest};
    if (const double time = isUpper ? hit.highTime : hit.lowTime; m_isTurning && time >= 0)
    {
        const qdvConvexSolid& solid = m_solid.GetSolid();
        const Vector path = m_end - m_start;
        const Vector pivot = m_start + GetAxis() * solid.GetPivot(); // at the start of the path
        return qdvTiltedSolid::GetSweptNormal(solid, m_turningAxis.GetAt(time), point - pivot - path * time,
            {path, m_turningAxis.turn}, isUpper, time > 0 && time < 1, m_room + GetTurnAccuracy(solid));
    }
    const Place place = isUpper ? hit.highPlace : hit.lowPlace;
    return m_solid.GetNormal(point - (place == Place::Start ? m_start : m_end), isUpper);
}
} // namespace Verifier::SI
