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
constexpr double kNever = -1; ///< for times

/// How far ends of nails may be off where the solid turns, in overlaps.
constexpr double kAccuracy = 100;

using Vector = SweptWay::Vector;

void Unite(Range<double>& range, const Range<double>& other)
{
    if (range.first > range.last)
        range = other;
    else if (other.first <= other.last)
        range = {std::min(range.first, other.first), std::max(range.last, other.last)};
}

/// The axis of a solid that turns, by what it has in common at both ends of the turn.
inline Vector GetAxisAt(double time, const Vector& common, const Vector& turn)
{
    const Vector turned = common + turn * (time - 0.5);
    return turned * (1.5 - Dot(turned, turned) / 2); // of length 1, nearly
}
} // namespace

struct CurvedWay::Side
{
    Lane places; ///< along the way
    Lane heights;
    Lane risesX; ///< of the surface, if the solid doesn't turn
    Lane risesY;

    qdvUprightSweep::Rise GetRise(std::int32_t i) const
    {
        return {static_cast<float>(risesX[i]), static_cast<float>(risesY[i])};
    }
};

struct CurvedWay::Passages
{
    Lane alongs; ///< of the columns
    Lane besides;
    Side lower;
    Side upper;
};

/// What nails have in common with the solid as it stands at some time each, when one of their ends is farthest.
struct CurvedWay::Standings
{
    std::int32_t count = 0;
    std::array<std::int32_t, GridColumns::kPadding> lanes;
    Lane sides; ///< -1 where the lower end counts, or else 1
    Lane times; ///< as shares of the way
    NailIntervals intervals;
    Lane speeds; ///< with which that end rises meanwhile

    bool IsUpper(std::int32_t i) const { return sides[i] > 0; }
    std::int32_t Add(std::int32_t lane, bool isUpper, double time)
    {
        lanes[count] = lane;
        sides[count] = isUpper ? 1 : -1;
        times[count] = time;
        return count++;
    }
    float GetTime(std::int32_t i) const { return static_cast<float>(i >= 0 ? times[i] : kNever); }
};

void CurvedWay::Set(const StraightStep& step, bool hasUpperSide)
{
    SetStep(step, hasUpperSide);
    m_gridTurn = step.turn;
    const double common = std::sqrt(1 - Dot(m_gridTurn, m_gridTurn) / 4);
    m_gridCommonAxis = GetAxis() * common;
    SetBounds();
    m_pivot = m_start + GetAxis() * m_solid.GetSolid().GetPivot();
    m_motion = step.IsTurning() ? m_end - m_start : step.passing;
    m_turning = step.IsTurning() ? step.turn : step.turning;
    m_startTime = step.startTime;
    m_roomOfTurn = GetOverlap() + Dot(step.turn, step.turn) / 8 * m_solid.GetSolid().GetBoundingRadius();
    Vector way = m_end - m_start;
    if (step.IsTurning() && std::hypot(way.x, way.y) <= kShortestWay)
        way.x += 4 * kShortestWay; // the turn goes over the grid, too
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
    m_commonAxis = m_turningAxis * common;
    m_reach = m_solid.GetReach(m_turningAxis.x);
    m_across = Length(Cross(way, GetAxis()));
    m_passageOverlap = !step.IsTurning() ? GetOverlap()
                       : IsTold()        ? m_overlap * std::min(m_overlap / m_way.length, 1.0)
                                         : kFar;
    m_curves.Compute(m_solid.GetSolid(), m_turningAxis, m_way, hasUpperSide, step.IsTurning() ? m_overlap : 0);
    const bool isShifting = step.IsTurning() && IsTold();
    m_shiftOnWall = isShifting ? m_way.length / (m_across * m_across) : 0;
    m_shift = 0.5 * m_overlap * m_solid.GetSolid().GetLargestRadius() * m_shiftOnWall;
    m_leads = IsTold() ? kNowhere : Range{-m_reach, m_reach};
    for (const Span& span : m_curves.GetSpans())
        Unite(m_leads, span.leads);
}

inline double CurvedWay::GetSlight() const
{
    return m_isTurning ? kAccuracy * GetOverlap() : 0;
}

void CurvedWay::SetBounds()
{
    const Vector& axis = m_solid.GetAxis();
    const qdvConvexSolid& solid = m_solid.GetSolid();
    const Vector way = m_end - m_start;
    const double lean = std::hypot(axis.x, axis.y);
    const double up = std::abs(axis.z);

    // Planes that touch the solid go along with it evenly, but for the squares of what it turns and goes. Where it
    // leans little, those at its sides turn much farther.
    const double angle = Length(m_gridTurn);
    const auto getRoom = [&](double turned)
    {
        const double reach = solid.GetBoundingRadius() + 3 * std::abs(solid.GetPivot());
        return turned * (2 * Length(way) + turned * reach) / 8;
    };
    constexpr double kLeast = 1e-3;
    const bool hasFlats = up > kLeast + angle;
    const bool hasSides = lean > kLeast + angle;
    m_roomOfFlats = hasFlats ? getRoom(angle) / (up - angle) : 0;
    m_roomOfSides = hasSides ? getRoom(angle / (lean - angle)) / (lean - angle) * solid.GetLargestRadius() : 0;
    for (const double time : {0.0, 1.0})
    {
        const Vector now = m_isTurning ? GetAxisAt(time, m_gridCommonAxis, m_gridTurn) : axis;
        const Vector middle = m_start + way * time + (axis - now) * solid.GetPivot();
        const auto from = [&middle](double height, double x, double y) -> Plane {
            return {height - x * middle.x - y * middle.y, x, y};
        };
        constexpr double kUnbounded = 1e9;
        Pose& end = time == 0 ? m_atStart : m_atEnd;
        end = {{}, kUnbounded, {}, {}, kUnbounded};
        if (hasFlats)
        {
            end.flats = from(middle.z, -now.x / now.z, -now.y / now.z);
            end.halfHeight = (solid.GetHalfHeight() + GetOverlap()) / std::abs(now.z);
        }
        if (hasSides)
        {
            end.perRadius = 1 / std::sqrt(now.x * now.x + now.y * now.y);
            const Vector direction = now * end.perRadius;
            end.axis = from(middle.z, direction.x * direction.z, direction.y * direction.z);
            end.aside = from(0, -direction.y, direction.x);
        }
    }

    const bool isAcross = axis.z == 0 && !m_isTurning; // so that each nail meets one disc
    const auto [radius, widening] = isAcross ? solid.GetCone() : qdvConvexSolid::Cone{solid.GetLargestRadius(), 0};
    const Vector halfWay = m_start + way / 2;
    m_radius = {0, widening * axis.x, widening * axis.y};
    m_radius.constant = radius - m_radius.At(halfWay.x, halfWay.y) + std::abs(m_radius.At(way.x, way.y)) / 2 +
                        GetOverlap() * (1 + std::abs(widening));
}

/// Between which heights nails may lose anything: behind planes that touch the solid, wherever these stand at both ends
/// of the way. For nails that lose most at an end, they touch it just there.
__attribute__((target_clones("avx2", "default"))) void CurvedWay::FindBounds(
    const double* places, double y, std::int32_t count, Scan::Stretches& bounds) const
{
    const Pose first = m_atStart; // the compiler must know that nothing changes them
    const Pose last = m_atEnd;
    const Plane cone = m_radius;
    const double smallest = GetOverlap(); // beyond the tip
    const double largest = m_solid.GetSolid().GetLargestRadius() + GetOverlap();
    const double roomOfFlats = m_roomOfFlats;
    const double roomOfSides = m_roomOfSides;
    const double ofLast = m_end.z > m_start.z ? 1 : 0; // at which end nails are mostly highest
    const double slight = GetSlight();
    const std::int32_t rounded = RoundUp(count);
    const auto getHigher = [](double one, double other, double room)
    {
        const double more = room - std::abs(one - other) / 4;
        return (one > other ? one : other) + (more > 0 ? more : 0);
    };
#pragma omp simd
    for (std::int32_t i = 0; i < rounded; ++i)
    {
        const double x = places[i];
        const double ofCone = cone.At(x, y);
        const double atMost = ofCone < largest ? ofCone : largest;
        const double radius = atMost > smallest ? atMost : smallest;
        const double firstAside = first.aside.At(x, y);
        const double lastAside = last.aside.At(x, y);
        const double firstAxis = first.axis.At(x, y);
        const double lastAxis = last.axis.At(x, y);
        const double firstFlats = first.flats.At(x, y);
        const double lastFlats = last.flats.At(x, y);
        const auto getHighest = [&](double side, double aside) __attribute__((always_inline))
        {
            const double farthest = 0.999 * radius; // where planes stand nearly along the nails
            const double above = aside > -farthest ? aside : -farthest;
            const double touched = above < farthest ? above : farthest;
            const double square = radius * radius;
            const double perRoot = 1 / std::sqrt(square - touched * touched);
            const double ofSides =
                getHigher(side * firstAxis + (square - firstAside * touched) * perRoot * first.perRadius,
                    side * lastAxis + (square - lastAside * touched) * perRoot * last.perRadius, roomOfSides * perRoot);
            const double ofFlats =
                getHigher(side * firstFlats + first.halfHeight, side * lastFlats + last.halfHeight, roomOfFlats);
            return (ofSides < ofFlats ? ofSides : ofFlats) - slight;
        };
        bounds.lows[i] = static_cast<float>(-getHighest(-1, firstAside * ofLast + lastAside * (1 - ofLast)));
        bounds.highs[i] = static_cast<float>(getHighest(1, lastAside * ofLast + firstAside * (1 - ofLast)));
    }
    if (!m_hasUpperSide)
        bounds.highs.fill(static_cast<float>(m_highest));
}

/// When a contact passes a nail, or else the nearer end of the way.
double CurvedWay::GetTime(const Passages& passages, std::int32_t lane, bool isUpper) const
{
    return std::clamp((isUpper ? passages.upper : passages.lower).places[lane] / m_way.length, 0.0, 1.0);
}

inline SweptWay::Place CurvedWay::FindPlace(double passage) const
{
    return passage < -m_passageOverlap                  ? Place::Start
           : passage <= m_way.length + m_passageOverlap ? Place::Between
                                                        : Place::End;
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
    const double toLower = passages.lower.places[lane] - passed;
    const double toUpper = passages.upper.places[lane] - passed;
    const double slope = m_way.rise / m_way.length;
    const double lower = passages.lower.heights[lane] - toLower * slope;
    const double upper = passages.upper.heights[lane] - toUpper * slope;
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

/// Along the way, where a scan finds nails.
SweptWay::Range CurvedWay::GetAlongs(std::uint32_t parts) const
{
    const double first =
        parts & Start ? -m_reach : std::max(m_leads.first - m_shift, -m_reach) + (parts & Middle ? 0 : m_way.length);
    const double last = m_way.length + (parts & End ? m_reach : std::min(m_leads.last + m_shift, m_reach));
    return {first - m_overlap, last + m_overlap};
}

/// Keeps at least the columns of a row that a piece passes behind a place of the way, or before it. In a row a passage
/// is linear, but for what the piece bulges.
void CurvedWay::KeepPassed(Range& columns, double y, const Piece& piece, double place, bool isBehind) const
{
    const double u = (y * m_directionX - piece.center) * piece.scale;
    const double uPerColumn = -m_directionY * piece.scale;
    double bulge = 0;
    if (piece.lead.root != 0)
    {
        const double off = m_overlap * std::abs(piece.scale); // that a turn moves contacts
        const auto [first, last] = MakeRange(u + columns.first * uPerColumn, u + columns.last * uPerColumn);
        const bool isLeast = (piece.lead.root > 0) == isBehind;
        const double ofBulge = isLeast ? std::max(-first, last) + off : std::clamp(0.0, first - off, last + off);
        bulge = piece.lead.root * std::sqrt(std::max(1 - ofBulge * ofBulge, 0.0));
    }
    const double overlap = m_passageOverlap + m_shift + m_overlap * (1 + std::abs(piece.lead.linear * piece.scale));
    const double start = y * m_directionY - piece.lead.constant - piece.lead.linear * u - bulge;
    const double perColumn = m_directionX - piece.lead.linear * uPerColumn;
    const double left = place + (isBehind ? -overlap : overlap) - start;
    const double column = left / (perColumn != 0 ? perColumn : kParallel);
    Keep(columns, (perColumn >= 0) == isBehind ? Range{column, kFar} : Range{-kFar, column});
}

/// Keeps at least the nails that are lowest at that end of the way, or those that contacts pass between both.
void CurvedWay::KeepPlace(RowStretches& stretches, Place place) const
{
    if (m_way.length <= kShortestWay)
        return;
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
                keep(place == Place::End ? m_way.length : 0, true);
            if (place != Place::End)
                keep(place == Place::Start ? 0 : m_way.length, false);
            Unite(kept, ofSpan);
        }
        stretches.first[i] = kept.first + m_start.x;
        stretches.last[i] = kept.last + m_start.x;
    }
}

/// Returns whether any of the nails has material above its lower contact.
__attribute__((target_clones("avx2", "default"))) bool CurvedWay::ComputePassages(double y, const GridColumns& columns,
    const SI::Range<std::int32_t>& nails, const Scan& scan, Passages& passages) const
{
    auto& [alongs, besides, lower, upper] = passages;
    const double* const places = columns.GetPlaces() + nails.first;
    const std::int32_t count = RoundUp(nails.last - nails.first + 1);
    const double startX = m_start.x; // the compiler must know that nothing changes them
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

__attribute__((target_clones("avx2", "default"))) void CurvedWay::Pass(
    const Passages& passages, std::int32_t count, bool isUpper, Side& side) const
{
    const double startZ = m_start.z; // the compiler must know that nothing changes them
    const double slope = m_way.rise / m_way.length;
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
        // At the ends of the way this goes on straight, and so outside the solid.
        side.heights[i] = startZ + contacts.heights[i] + side.places[i] * slope;
        side.risesX[i] = slope * directionX - contacts.tilts[i] * directionY;
        side.risesY[i] = slope * directionY + contacts.tilts[i] * directionX;
    }
}

/// The solid turns about its pivot and takes its contacts along. So they pass nails a little earlier or later, and
/// farther beside the way, than they would with the axis as it is half way.
__attribute__((target_clones("avx2", "default"))) void CurvedWay::PassTurning(const Lane& alongs, const Lane& besides,
    std::int32_t count, bool isUpper, const qdvContactCurves::Contacts& contacts, Lane& passages) const
{
    const Vector axis = m_turningAxis;
    const Vector turn = m_turn;
    const double pivot = m_solid.GetSolid().GetPivot();
    const double length = m_way.length;
    const double perLength = 1 / length;
    const double upperEnd = (1 - kOverlap) * m_solid.GetSolid().GetHalfHeight() - pivot;
    const double shiftOnWall = m_shiftOnWall;
    const double farthest = m_shift;
    Lane paces;
    Lane shares;
    Lane shifts;
    Lane guesses; // when that is, as places on the way from its middle
    Lane turned{};
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double lead = contacts.leads[i];
        const double height = contacts.heights[i];
        const double up = lead * axis.x + besides[i] * axis.y + height * axis.z - pivot;
        const double side = lead * turn.x + besides[i] * turn.y + height * turn.z;
        // Contacts that hardly get ahead, or fall back, tell nothing about the time: then it is half way.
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
    const Lane& leads = contacts.leads;
    qdvContactCurves::Contacts moved;
    m_curves.Find(turned, count, isUpper, moved);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        // Along a wall that leans with the way, little aside moves a contact far. It goes there evenly until the guess,
        // and may meet the nail in between.
        const double ahead = moved.leads[i] - leads[i];
        const double met = (alongs[i] - leads[i] - length / 2) * shares[i] / (guesses[i] + ahead * shares[i]);
        const double part = met > 0 && met < 1 ? met : 1;
        const double late = (alongs[i] - leads[i] - ahead * part - length / 2) * shares[i];
        const double early = late > -length / 2 ? late : -length / 2;
        const double onWay = early < length / 2 ? early : length / 2;
        // Before and behind the way it counts how far the contact is from the nail, not how long it would take. If it
        // is there only because of the turn, which may move it far along a wall, it may as well be on the way.
        const double off = shares[i] > 0 ? (late - onWay) * paces[i] : 0;
        const double unmoved = off + ahead * part + std::clamp(shifts[i], -farthest, farthest);
        passages[i] = length / 2 + onWay + (off * unmoved > 0 ? off : 0);
    }
}

void CurvedWay::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    SweptWay::FindStretches(scan, stretches);
    const Range heights{m_hasUpperSide ? scan.heights.first - m_start.z : -kFar, scan.heights.last - m_start.z};
    const auto shadow = m_solid.GetShadow(m_end - m_start, heights, m_overlap);
    // The compiler must know that nothing changes them.
    const auto clip = [&](Band along, Range alongs, Band beside, Range besides)
    {
        stretches.Replace(m_start.x, m_start.y,
            [&](Range columns, double y)
            {
                along.Clip(columns, along.GetStart(y), alongs);
                beside.Clip(columns, beside.GetStart(y), besides);
                return columns;
            });
    };
    clip(shadow.along, shadow.alongs, shadow.beside, shadow.besides);
    if (m_way.length > kShortestWay)
        clip(m_along, GetAlongs(scan.parts), m_beside,
            {m_curves.GetSpans().front().first - m_overlap, m_curves.GetSpans().back().last + m_overlap});
    if (scan.parts == Middle && !TurnsFast())
        KeepPlace(stretches, Place::Between);
    if (!scan.next)
        return;
    KeepPlace(stretches, Place::End);
    scan.next->GetWay().KeepStart(stretches);
}

void CurvedWay::ScanRow(
    double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    if (m_way.length <= kShortestWay)
        return ScanUprightWay(y, stretch, columns, scan, hits);

    ForBlocks(FindMaterial(stretch, columns, scan), scan.alike,
        [&](std::int32_t block, std::int32_t count)
        {
            Scan::Stretches reached;
            Passages passages;
            reached.Fill(m_lowest, m_highest);
            if (scan.isOneOfMany || m_isTurning) // else contacts tell enough
            {
                FindBounds(columns.GetPlaces() + block, y, count, reached);
                const Scan::Lanes met = scan.FindMaterial(block, count, reached);
                if (met.count == 0)
                    return;
                const std::int32_t first = met.lanes[0];
                std::shift_left(reached.lows.begin(), reached.lows.end(), first);
                std::shift_left(reached.highs.begin(), reached.highs.end(), first);
                block += first;
                count = met.lanes[met.count - 1] + 1 - first;
            }
            if (!ComputePassages(y, columns, {block, block + count - 1}, scan, passages))
                return;
            const double slight = GetSlight();
            std::array<Found, GridColumns::kPadding> found;
            std::int32_t foundCount = 0;
            if (!m_isTurning) // else contacts are only near
            {
#pragma omp simd
                for (std::int32_t lane = 0; lane < count; ++lane)
                {
                    const auto low = static_cast<float>(passages.lower.heights[lane]);
                    const auto high = static_cast<float>(passages.upper.heights[lane]);
                    reached.lows[lane] = std::max(reached.lows[lane], low);
                    reached.highs[lane] = std::min(reached.highs[lane], high);
                }
            }
            for (const std::int32_t lane : scan.FindMaterial(block, count, reached))
            {
                const std::int32_t column = block + lane;
                const Place lowPlace = FindPlace(passages.lower.places[lane]);
                const Place highPlace = FindPlace(passages.upper.places[lane]);
                const double waiting = FindWaiting(passages, lane, lowPlace, scan.parts);
                if (!IsWanted(lowPlace, highPlace, scan.parts) || IsLeftToNext(scan, columns.GetPlace(column), y) ||
                    waiting >= scan.GetTop(column))
                    continue;
                found[foundCount++] = {lane, lowPlace, highPlace, -1, -1, static_cast<float>(waiting)};
            }
            const auto getRise = [&](Place place, const Side& side, std::int32_t lane)
            { return m_isTurning || place != Place::Between ? qdvUprightSweep::Rise{} : side.GetRise(lane); };
            constexpr std::int32_t kAtOnce = GridColumns::kPadding / 2; // since each may stand twice
            for (std::int32_t first = 0; first < foundCount; first += kAtOnce)
            {
                const auto nails = std::span(found).subspan(first, std::min(kAtOnce, foundCount - first));
                Standings standings;
                for (Found& nail : nails)
                {
                    if (m_isTurning || nail.lowPlace != Place::Between)
                        nail.lowStanding = standings.Add(nail.lane, false, GetTime(passages, nail.lane, false));
                    if (m_hasUpperSide &&
                        (m_isTurning || (nail.highPlace != Place::Between && nail.highPlace != nail.lowPlace)))
                        nail.highStanding = standings.Add(nail.lane, true, GetTime(passages, nail.lane, true));
                }
                StandFarthest(passages, scan, block, standings);
                for (Found& nail : nails)
                {
                    const std::int32_t column = block + nail.lane;
                    const qdvNailInterval lost = Measure(passages, standings, nail);
                    const auto low = static_cast<float>(lost.low);
                    const auto high = static_cast<float>(m_hasUpperSide ? lost.high : m_highest);
                    if (low < high && (!m_isTurning || scan.HasMaterial(column, low + slight, high - slight)))
                        hits.emplace_back(column, nail.lowPlace, nail.highPlace, low, high,
                            standings.GetTime(nail.lowStanding), standings.GetTime(nail.highStanding),
                            scan.CountFollowers(column), nail.waiting,
                            getRise(nail.lowPlace, passages.lower, nail.lane),
                            getRise(nail.highPlace, passages.upper, nail.lane));
                }
            }
        });
}

/// Up to which height the solid surely takes a nail where this is lowest, at an end of the way that the scan leaves
/// out. Whoever scans that end takes all of what ends below. While the axis turns, the solid stands there otherwise.
inline double CurvedWay::FindWaiting(
    const Passages& passages, std::int32_t lane, Place lowPlace, std::uint32_t parts) const
{
    const bool isLeftOut = lowPlace != Place::Between && !(parts & (lowPlace == Place::Start ? Start : End));
    return !m_isTurning && isLeftOut ? GetHeightBetweenContacts(passages, lane, lowPlace) : -kFarthest;
}

inline qdvNailInterval CurvedWay::Measure(
    const Passages& passages, const Standings& standings, const Found& found) const
{
    const auto& [lane, lowPlace, highPlace, lowStanding, highStanding, waiting] = found;
    if (m_isTurning)
    {
        qdvNailInterval lost = standings.intervals.Get(lowStanding);
        if (highStanding >= 0)
            lost.Unite(standings.intervals.Get(highStanding));
        return lost;
    }
    if (lowPlace == highPlace && lowPlace != Place::Between)
        return standings.intervals.Get(lowStanding);
    // The solid doesn't miss a nail between its contacts, even if it only grazes it and rounding says so.
    const auto stand = [&, lane = lane](std::int32_t i, Place end) -> qdvNailInterval
    {
        const qdvNailInterval interval = standings.intervals.Get(i);
        const double height = interval.IsEmpty() ? GetHeightBetweenContacts(passages, lane, end) : 0;
        return interval.IsEmpty() ? qdvNailInterval{height, height} : interval;
    };
    return {lowPlace == Place::Between ? KeepOnWay(passages.lower.heights[lane], passages.lower.places[lane])
                                       : stand(lowStanding, lowPlace).low,
        highPlace == Place::Between ? KeepOnWay(passages.upper.heights[lane], passages.upper.places[lane])
                                    : stand(highStanding, highPlace).high};
}

namespace
{
using Lane = NailLane;

/// How far the normals of the solid's walls lean up along the axis and away from it, at places of its surface.
inline __attribute__((always_inline)) void FindNormals(
    const qdvConvexSolid& solid, const Lane& heights, const Lane& radii, std::int32_t count, Lane& sines, Lane& cosines)
{
    const auto& discs = solid.GetDiscs();
    for (std::size_t j = 0; j + 1 < discs.size(); ++j)
    {
        const qdvConvexSolid::Wall wall = solid.GetWalls()[j];
        const double bottom = j == 0 ? -kFar : discs[j].height;
        const double scale = wall.IsArc() ? 1 / wall.arcRadius : 0;
        const double sine = wall.IsArc() ? -wall.centerHeight * scale : wall.lowerSine;
        const double cosine = wall.IsArc() ? -wall.centerDistance * scale : std::sqrt(1 - sine * sine);
#pragma omp simd
        for (std::int32_t i = 0; i < count; ++i)
        {
            const bool isAbove = heights[i] > bottom;
            sines[i] = isAbove ? heights[i] * scale + sine : sines[i];
            cosines[i] = isAbove ? radii[i] * scale + cosine : cosines[i];
        }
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
    const Vector common = m_commonAxis;
    const double startZ = m_start.z;
    const double length = m_way.length;
    const double rise = m_way.rise;
    const qdvConvexSolid& solid = m_solid.GetSolid();
    const double pivot = solid.GetPivot();
    constexpr double kNearest = 0.9;
    const double off = turn == Vector{} ? 0 : m_roomOfTurn;
    const double nearer = std::max(1 - off / solid.GetBoundingRadius(), kNearest);
    const double nearerAside = std::max(1 - off / solid.GetLargestRadius(), kNearest);
    const std::int32_t count = RoundUp(standings.count);
    Lane alongs;
    Lane besides;
    Lane advances; // along the axis
    for (std::int32_t i = standings.count; i < count; ++i)
    {
        standings.lanes[i] = standings.lanes[0];
        standings.times[i] = standings.times[0];
        standings.sides[i] = standings.sides[0];
    }
    TiltedNails nails;
    nails.count = count;
    Lane heights;
    const auto see = [&](const auto& getAxis) __attribute__((always_inline))
    {
#pragma omp simd
        for (std::int32_t i = 0; i < count; ++i)
        {
            const double time = standings.times[i];
            const Vector now = getAxis(time);
            const double lean = std::sqrt(now.x * now.x + now.y * now.y);
            const bool leans = lean > kParallel;
            const double scale = 1 / (leans ? lean : 1);
            const double leanX = scale * (leans ? now.x : 1);
            const double leanY = scale * (leans ? now.y : 0);
            const double x = passages.alongs[standings.lanes[i]] - length * time - (axis.x - now.x) * pivot;
            const double y = passages.besides[standings.lanes[i]] - (axis.y - now.y) * pivot;
            nails.lean[i] = lean;
            nails.up[i] = now.z;
            nails.along[i] = (x * leanX + y * leanY) * nearer;
            nails.side[i] = (y * leanX - x * leanY) * nearerAside;
            heights[i] = startZ + rise * time + (axis.z - now.z) * pivot;
            alongs[i] = x;
            besides[i] = y;
            advances[i] = length * now.x + rise * now.z;
        }
    };
    if (turn == Vector{})
        see([axis](double) { return axis; });
    else
        see([common, turn](double time) { return GetAxisAt(time, common, turn); });
    NailIntervals& pierced = standings.intervals;
    PierceSolid(solid, nails, pierced);
    if (turn != Vector{})
    {
        Lane ends;
        Lane ups; // along the axis
        Lane radii;
        Lane sines;
        Lane cosines;
#pragma omp simd
        for (std::int32_t i = 0; i < count; ++i)
        {
            ends[i] = standings.sides[i] > 0 ? pierced.high[i] : pierced.low[i];
            const double across = nails.up[i] * nails.along[i] - nails.lean[i] * ends[i];
            ups[i] = nails.lean[i] * nails.along[i] + nails.up[i] * ends[i];
            radii[i] = std::sqrt(across * across + nails.side[i] * nails.side[i]);
        }
        FindNormals(solid, ups, radii, count, sines, cosines);
        const double halfHeight = solid.GetHalfHeight();
        const double lowerRadius = solid.GetDiscs().front().radius;
        const double upperRadius = solid.GetDiscs().back().radius;
        const double near = off + kAccuracy * GetOverlap();
        const double square = Dot(turn, turn);
        // The surface passes a nail as fast as the solid goes along its normal there. At a rim two surfaces do so. If
        // both bound that end, it is farthest there when they pass it in opposite directions. If each bounds another
        // end, the nail just meets the rim, and goes no farther when the solid is about to leave it.
#pragma omp simd
        for (std::int32_t i = 0; i < count; ++i)
        {
            const double sine = sines[i] * radii[i];
            const double forwards = alongs[i] * length + ends[i] * rise;
            const double lengthened = (standings.times[i] - 0.5) * square; // the turn is straight, and the axis isn't
            const double turned = alongs[i] * turn.x + besides[i] * turn.y + ends[i] * turn.z - ups[i] * lengthened;
            const double advance = advances[i] - turned;
            const double outwards = forwards - pivot * turned - ups[i] * advance;
            const double speed = cosines[i] * outwards + sine * advance;
            const double up = cosines[i] * (ends[i] - ups[i] * nails.up[i]) + sine * nails.up[i];
            const bool isAtEnd = std::abs(ups[i]) > halfHeight - near;
            const double inside = (ups[i] < 0 ? lowerRadius : upperRadius) - radii[i];
            const bool isAtRim = isAtEnd & (std::abs(inside) < near);
            const double flat = nails.up[i] * ups[i];
            const bool isGrazed = isAtRim & (flat * up < 0);
            const bool isFlat = isAtEnd & ((isGrazed ? flat * standings.sides[i] : inside) > 0);
            const double ofWall = speed / (std::abs(up) > kParallel ? up : kParallel);
            const double ofFlat = advance / (std::abs(nails.up[i]) > kParallel ? nails.up[i] : kParallel);
            const double rate = isFlat ? ofFlat : ofWall;
            const double other = isFlat ? ofWall : ofFlat;
            const bool isStill = isAtRim & (rate * (isGrazed ? rate - other : other) <= 0);
            standings.speeds[i] = isStill ? 0 : rate;
        }
    }
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        pierced.low[i] += heights[i];
        pierced.high[i] += heights[i];
    }
}

/// Contacts tell only nearly when nails are lowest and highest if the solid turns. Goes on from there.
void CurvedWay::StandFarthest(
    const Passages& passages, const Scan& scan, std::int32_t block, Standings& standings) const
{
    if (standings.count == 0)
        return;
    Stand(passages, standings);
    if (!m_isTurning)
        return;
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
    // That times of contacts may be, as a share of the way.
    const double off = std::min(m_overlap / std::min(m_way.length, m_across), 1.0);
    const double accuracy = kAccuracy * GetOverlap();
    std::array<Search, GridColumns::kPadding> searches;
    std::int32_t count = 0;
    std::array<Standings, 2> rounds;
    Standings* next = &rounds[0];
    Standings* tried = &rounds[1];
    const auto getMoment = [](const Standings& from, std::int32_t i) -> Moment
    {
        const double time = from.times[i];
        const qdvNailInterval interval = from.intervals.Get(i);
        return from.IsUpper(i) ? Moment{time, !interval.IsEmpty(), -interval.high, -from.speeds[i]}
                               : Moment{time, !interval.IsEmpty(), interval.low, from.speeds[i]};
    };
    // Whether the nail still has material there that nobody has taken.
    const auto isWorth = [&](std::int32_t standing, double height, double gain)
    {
        const std::int32_t column = block + standings.lanes[standing];
        const double low = standings.IsUpper(standing) ? -height : height - gain;
        const double high = low + gain;
        return scan.HasMaterial(column, low, high);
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
        next->Add(standings.lanes[standing], standings.IsUpper(standing), first.time + share * span);
    };
    const auto goOnFrom = [&](std::int32_t standing, const Moment& now, double step, double most)
    {
        const Moment end{step > 0 ? 1.0 : 0.0, false, 0, 0};
        const double share = std::min(step / (end.time - now.time + std::copysign(kParallel, step)), most);
        if (step > 0)
            goOn(standing, now, end, share);
        else
            goOn(standing, end, now, 1 - share);
    };
    // Most nails that the solid misses are met between both contacts, or else at the other one, or next to this one.
    constexpr int kMostTries = 3;
    const auto lookAround = [&](std::int32_t standing, int tries)
    {
        const Moment now = getMoment(standings, standing);
        const double window =
            m_hasUpperSide ? GetTime(passages, standings.lanes[standing], !standings.IsUpper(standing)) - now.time : 0;
        const double toOther = window == 0 ? off : std::abs(window);
        const double step = tries == 0   ? std::min(off, toOther) / 2
                            : tries == 1 ? std::max(off / 2, toOther)
                                         : -off / 2;
        goOnFrom(standing, now, std::copysign(step, step * (window == 0 ? 0.5 - now.time : window)), 1);
    };
    for (std::int32_t i = 0; i < standings.count; ++i)
    {
        const Moment now = getMoment(standings, i);
        if (now.isMet && std::abs(now.speed) * off < accuracy)
            continue;
        if (now.isMet)
            goOnFrom(i, now, std::copysign(off / 2, -now.speed), 0.5);
        else
            lookAround(i, 0);
    }
    for (int round = 0; round < kMostRounds && count > 0; ++round)
    {
        std::swap(tried, next);
        Stand(passages, *tried);
        next->count = 0;
        const std::int32_t triedCount = std::exchange(count, 0);
        for (std::int32_t i = 0; i < triedCount; ++i)
        {
            auto [standing, first, last] = searches[i];
            qdvNailInterval lost = standings.intervals.Get(standing);
            const qdvNailInterval more = tried->intervals.Get(i);
            if (!more.IsEmpty() && (standings.IsUpper(standing) ? more.high > lost.high : more.low < lost.low))
                standings.times[standing] = tried->times[i];
            lost.Unite(more);
            standings.intervals.Set(standing, lost);
            const Moment now = getMoment(*tried, i);
            if (!now.isMet && !first.isMet && !last.isMet)
            {
                if (round + 1 < kMostTries)
                    lookAround(standing, round + 1);
                continue;
            }
            const bool isFirst = now.isMet ? now.speed < 0 : last.isMet;
            (isFirst ? first : last) = now;
            goOn(standing, first, last, 0.5);
        }
    }
}

void CurvedWay::ScanUprightWay(
    double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    const Place low = m_way.rise < 0 ? Place::End : Place::Start;
    const Place high = !m_hasUpperSide ? low : m_way.rise > 0 ? Place::End : Place::Start;
    if (!IsWanted(low, high, scan.parts))
        return;
    const auto nails = FindMaterial(stretch, columns, scan);
    const auto [lowest, highest] = MakeRange(m_start.z, m_end.z);
    const bool hasUpperSide = m_hasUpperSide; // the compiler must know that nothing changes them
    const double ceiling = m_highest;
    ForBlocks(nails, scan.alike,
        [&](std::int32_t block, std::int32_t count)
        {
            NailIntervals standing;
            m_solid.GetIntervals(columns.GetPlaces() + block, m_start.x, y - m_start.y, count, standing);
            Scan::Stretches lost;
            const std::int32_t rounded = RoundUp(count);
#pragma omp simd
            for (std::int32_t lane = 0; lane < rounded; ++lane)
            {
                lost.lows[lane] = static_cast<float>(standing.low[lane] + lowest);
                lost.highs[lane] = static_cast<float>(hasUpperSide ? standing.high[lane] + highest : ceiling);
            }
            const Scan::Lanes met = scan.FindMaterial(block, count, lost);
            const bool isNextTurning = scan.next && scan.next->GetWay().IsTurning();
            NailIntervals atItsEnd; // where it takes them, too, if the solid holds all of that
            if (isNextTurning && met.count > 0)
                scan.next->GetWay().StandAtEnd(columns.GetPlaces() + block, y, count, atItsEnd);
            for (const std::int32_t lane : met)
                if (isNextTurning ? atItsEnd.low[lane] > lost.lows[lane] || atItsEnd.high[lane] < lost.highs[lane]
                                  : !IsLeftToNext(scan, columns.GetPlace(block + lane), y))
                    hits.emplace_back(block + lane, low, high, lost.lows[lane], lost.highs[lane], kNever, kNever,
                        scan.CountFollowers(block + lane));
        });
}

/// Of the solid as it stands when it makes a nail's end there. What it leaves on its way runs along with it.
SweptWay::Vector CurvedWay::GetTurningNormal(const Vector& place, double time, bool isUpper) const
{
    const Vector axis = GetAxisAt(time, m_gridCommonAxis, m_gridTurn);
    const Vector fromPivot = place - m_pivot - (m_end - m_start) * time;
    const bool isOnWay = time > 0 && time < 1;
    const Vector motion = m_motion + m_turning * Dot(axis, fromPivot) - axis * Dot(m_turning, fromPivot);
    return qdvTiltedSolid::GetNormalOfWay(
        m_solid.GetSolid(), axis, fromPivot, motion, isUpper, isOnWay, m_roomOfTurn + kAccuracy * GetOverlap());
}

SweptWay::Vector CurvedWay::GetNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    const double height = isUpper ? hit.highest : hit.lowest;
    if (const double time = !m_isTurning ? m_startTime
                            : isUpper    ? hit.highTime
                                         : hit.lowTime;
        m_turning != Vector{} && time >= 0)
        return GetTurningNormal({x, y, height}, time, isUpper);
    const Place place = isUpper ? hit.highPlace : hit.lowPlace;
    return m_solid.GetNormal(Vector{x, y, height} - (place == Place::Start ? m_start : m_end), isUpper);
}
} // namespace Verifier::SI
