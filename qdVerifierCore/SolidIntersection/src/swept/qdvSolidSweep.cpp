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

constexpr float kNothingSpared = -3e38f;

using Piece = qdvContactCurves::Piece;

/// The smallest and the largest lead of a piece within a stretch beside the way.
Range<double> GetLeads(const Piece& piece, const Range<double>& beside)
{
    const double first = std::max((std::max(beside.first, piece.first) - piece.center) * piece.scale, -1.0);
    const double last = std::min((std::min(beside.last, piece.last) - piece.center) * piece.scale, 1.0);
    const auto leadAt = [&piece](double u) { return piece.lead.At(u, std::sqrt(std::max(1 - u * u, 0.0))); };
    const double firstLead = leadAt(first);
    const double lastLead = last > first ? leadAt(last) : firstLead;
    Range<double> leads{std::min(firstLead, lastLead), std::max(firstLead, lastLead)};
    if (piece.turn > first && piece.turn < last)
        leads = {std::min(leads.first, piece.turnLead), std::max(leads.last, piece.turnLead)};
    return leads;
}
} // namespace

struct qdvSolidSweep::Passages
{
    Lane lower; ///< along the way
    Lane lowerHeight;
    Lane upper;
    Lane upperHeight;
};

void qdvSolidSweep::SetWay(
    const Vector& axis, const Vector& from, const Vector& to, bool hasUpperSide, bool hasUpperEnd)
{
    const qdvConvexSolid& solid = m_solid.GetSolid();
    m_solid = qdvTiltedSolid(solid, axis);
    m_start = from;
    m_end = to;
    m_hasUpperSide = hasUpperSide;

    const Vector& direction = m_solid.GetAxis();
    const double height = m_solid.GetReach(direction.z);
    m_lowest = std::min(from.z, to.z) - height;
    m_highest = std::max(from.z, to.z) + height;

    const bool isLevel = Dot(axis, to - from) == 0;
    const bool isBall = m_isBallMill && !hasUpperEnd;
    const bool isUpright = (isLevel || !isBall) && qdvUprightSweep::Suits(axis, to - from);
    m_formula = isUpright ? Formula::Upright : isBall ? Formula::Ball : Formula::Curves;
    if (m_formula == Formula::Upright)
        return m_upright.SetWay(solid, axis, from, to);
    if (m_formula == Formula::Ball)
    {
        const qdvConvexSolid::Wall& ball = solid.GetWalls().front();
        const Vector toCenter = direction * ball.centerHeight;
        return m_ball.SetWay(ball.arcRadius, direction, from + toCenter, to + toCenter);
    }

    m_way = {std::hypot(to.x - from.x, to.y - from.y), to.z - from.z};
    if (m_way.length <= kShortestWay)
        return;
    m_directionX = (to.x - from.x) / m_way.length;
    m_directionY = (to.y - from.y) / m_way.length;
    const Vector turned{GetAlong(direction.x, direction.y), GetBeside(direction.x, direction.y), direction.z};
    m_reach = m_solid.GetReach(turned.x);
    m_curves.Compute(solid, turned, m_way, hasUpperSide);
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
    Range rows = GetRows();
    if (m_formula == Formula::Ball)
        Keep(rows, m_ball.FindRows(scan.columns, GetTimes(scan.parts), GetSide(scan.parts)));
    if (scan.next && scan.next->m_formula == Formula::Ball)
        Keep(rows, scan.next->m_ball.FindRows(scan.columns, GetTimes(Start), Side::Low));
    return rows;
}

qdvSolidSweep::Range qdvSolidSweep::GetAlikeRows() const
{
    return m_formula == Formula::Upright ? m_upright.GetAlikeRows()
           : m_formula == Formula::Ball  ? m_ball.GetAlikeRows()
                                         : Range{1, -1};
}

qdvSolidSweep::Range qdvSolidSweep::GetAlikeColumns() const
{
    return m_formula == Formula::Upright ? m_upright.GetAlikeColumns()
           : m_formula == Formula::Ball  ? m_ball.GetAlikeColumns()
                                         : Range{1, -1};
}

qdvSolidSweep::Place qdvSolidSweep::FindPlace(double passage) const
{
    return passage < -kOverlap ? Place::Start : passage <= m_way.length + kOverlap ? Place::Between : Place::End;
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
double qdvSolidSweep::KeepOnWay(double height, double passage, Place place) const
{
    const double excess = place == Place::Between ? passage - std::clamp(passage, 0.0, m_way.length) : 0;
    return height - excess * m_way.rise / m_way.length;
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
    if (m_formula == Formula::Ball)
        return m_ball.IsLowestAtStart(x + m_start.x, y + m_start.y);
    if (m_way.length <= kShortestWay)
        return m_way.rise >= 0;

    const double beside = GetBeside(x, y);
    const auto spans = m_curves.GetSpans();
    const auto span = std::ranges::find_if(spans, [beside](const Span& s) { return beside <= s.last; });
    const Piece& piece = (span == spans.end() ? spans.back() : *span).lower;
    const double u = std::clamp((beside - piece.center) * piece.scale, -1.0, 1.0);
    return GetAlong(x, y) <= piece.lead.At(u, std::sqrt(1 - u * u));
}

/// Ahead of the middle, the last place where nails are lowest at the start of the way.
double qdvSolidSweep::GetLargestStartLead(const Range& beside) const
{
    double largest = -kFar;
    for (const Span& span : m_curves.GetSpans())
        if (span.first <= beside.last && span.last >= beside.first)
            largest = std::max(largest, GetLeads(span.lower, beside).last);
    return largest;
}

void qdvSolidSweep::ClipToStart(Range& columns, double y, const qdvSolidSweep& next) const
{
    if (next.m_formula != Formula::Curves || next.m_way.length <= kShortestWay)
        return;
    const double x = m_start.x - m_end.x;
    y += m_start.y - m_end.y;
    const Range beside = MakeRange(next.GetBeside(columns.first + x, y), next.GetBeside(columns.last + x, y));
    Clip(columns, next.GetAlong(x, y), next.m_directionX,
        {-kFar, next.GetLargestStartLead({beside.first - kOverlap, beside.last + kOverlap}) + kOverlap});
}

qdvSolidSweep::Range qdvSolidSweep::FindColumns(const Span& span, double y, const Scan& scan) const
{
    const double reach = m_solid.GetSolid().GetBoundingRadius() + m_way.length;
    Range columns{std::max(-reach, scan.columns.first - m_start.x - kOverlap),
        std::min(reach, scan.columns.last - m_start.x + kOverlap)};
    Clip(columns, y * m_directionX, -m_directionY, {span.first - kOverlap, span.last + kOverlap});

    // What is beside the way bounds the contacts along it, and the other way round.
    constexpr int kRounds = 2;
    for (int round = 0; round < kRounds && columns.first <= columns.last; ++round)
    {
        const Range beside = MakeRange(GetBeside(columns.first, y), GetBeside(columns.last, y));
        const Range lower = GetLeads(span.lower, beside);
        const Range upper = m_hasUpperSide ? GetLeads(span.upper, beside) : lower;
        const double first = scan.parts & Start    ? -m_reach
                             : scan.parts & Middle ? std::min(lower.first, upper.first)
                                                   : m_way.length + lower.first;
        const double last = m_way.length + (scan.parts & End ? m_reach : std::max(lower.last, upper.last));
        Clip(columns, y * m_directionY, m_directionX, {first - kOverlap, last + kOverlap});
        if (scan.next && columns.first <= columns.last)
            ClipToStart(columns, y, *scan.next);
        if (m_directionY == 0)
            break;
    }
    return columns;
}

void qdvSolidSweep::ComputePassages(
    const Span& span, double y, const double* columns, std::int32_t count, Passages& passages) const
{
    ComputePassages(span, span.lower, y, columns, count, passages.lower, passages.lowerHeight);
    if (m_hasUpperSide)
        ComputePassages(span, span.upper, y, columns, count, passages.upper, passages.upperHeight);
    else
        passages.upper = passages.lower;
}

__attribute__((target_clones("avx2", "default"))) void qdvSolidSweep::ComputePassages(const Span& span,
    const Piece& piece, double y, const double* columns, std::int32_t count, Lane& passages, Lane& heights) const
{
    // The compiler must know that nothing changes these.
    const double first = span.first;
    const double last = span.last;
    const double center = piece.center;
    const double scale = piece.scale;
    const Piece::Measure lead = piece.lead;
    const Piece::Measure height = piece.height;
    const double startX = m_start.x;
    const double startZ = m_start.z;
    const double directionX = m_directionX;
    const double directionY = m_directionY;
    const double slope = m_way.rise / m_way.length;
    constexpr std::int32_t kAtOnce = 4; // the loop needs no rest then
    count = (count + kAtOnce - 1) / kAtOnce * kAtOnce;
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double x = columns[i] - startX;
        const double across = y * directionX - x * directionY;
        const double above = across > first ? across : first; // the overlap leads out of the span
        const double beside = above < last ? above : last;
        const double u = (beside - center) * scale;
        const double square = 1 - u * u;
        const double root = std::sqrt(square > 0 ? square : 0);
        passages[i] = x * directionX + y * directionY - lead.At(u, root);
        // At the ends of the way this goes on straight, and so outside the solid.
        heights[i] = startZ + height.At(u, root) + passages[i] * slope;
    }
}

void qdvSolidSweep::ScanRow(double rowY, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    if (m_formula == Formula::Upright)
        return ScanWithFormula(m_upright, rowY, columns, scan, hits);
    if (m_formula == Formula::Ball)
        return ScanWithFormula(m_ball, rowY, columns, scan, hits);
    if (m_way.length <= kShortestWay)
        return ScanUprightWay(columns, scan, hits);

    const double y = rowY - m_start.y;
    const auto spans = m_curves.GetSpans();
    for (std::size_t s = 0; s < spans.size(); ++s)
    {
        const Range range = FindColumns(spans[s], y, scan);
        if (range.first > range.last)
            continue;
        auto nails = columns.Find({range.first + m_start.x, range.last + m_start.x});
        TrimToMaterial(nails, scan);
        for (std::int32_t block = nails.first; block <= nails.last; block += GridColumns::kPadding)
        {
            Passages passages;
            const std::int32_t count = std::min(nails.last - block + 1, GridColumns::kPadding);
            ComputePassages(spans[s], y, columns.GetPlaces() + block, count, passages);
            AppendHits(passages, {block, block + count}, static_cast<std::int32_t>(s), scan, hits);
        }
    }
}

template <class Sweep>
void qdvSolidSweep::ScanWithFormula(
    const Sweep& sweep, double y, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    Range places = scan.columns;
    sweep.KeepTimes(places, y, GetTimes(scan.parts), GetSide(scan.parts));
    if (scan.next && scan.next->m_formula == Formula::Upright)
        scan.next->m_upright.KeepTimes(places, y, GetTimes(Start), Side::Low);
    if (scan.next && scan.next->m_formula == Formula::Ball)
        scan.next->m_ball.KeepTimes(places, y, GetTimes(Start), Side::Low);
    if (places.first <= places.last + kOverlap)
        sweep.KeepReached(places, y, scan.heights.last);
    if (places.first > places.last + kOverlap)
        return;

    auto nails = columns.Find({places.first - kOverlap, places.last + kOverlap});
    TrimToMaterial(nails, scan);
    const auto& alike = scan.alike;
    if (nails.first > alike.first && nails.first <= alike.last)
        nails.first = alike.first;
    const double overlap = kOverlap / std::max(sweep.GetLength(), kOverlap);
    const auto findPlace = [overlap](double time) {
        return time < -overlap ? Place::Start : time < 1 ? Place::Between : Place::End;
    };
    for (std::int32_t block = nails.first, next; block <= nails.last; block = next)
    {
        qdvBallSweep::Passages passages;
        const std::int32_t last = block <= alike.first ? std::min(nails.last, alike.first) : nails.last;
        const std::int32_t count = std::min(last - block + 1, GridColumns::kPadding);
        next = block + count == alike.first + 1 ? alike.last + 1 : block + count;
        sweep.Compute(columns.GetPlaces() + block, y, count, passages);
        for (std::int32_t lane = 0; lane < count; ++lane)
        {
            const std::int32_t column = block + lane;
            const auto low = static_cast<float>(std::max(passages.low[lane], m_lowest));
            const auto high = static_cast<float>(m_hasUpperSide ? std::min(passages.high[lane], m_highest) : m_highest);
            const std::int32_t followers = column == alike.first ? alike.last - alike.first : 0;
            if (low > high || (followers == 0 && !scan.HasMaterial(column, low, high)))
                continue;
            const Place lowPlace = findPlace(passages.lowTime[lane]);
            const Place highPlace = m_hasUpperSide ? findPlace(passages.highTime[lane]) : lowPlace;
            if (IsWanted(lowPlace, highPlace, scan.parts))
                hits.push_back({column, 0, lowPlace, highPlace, low, high, kNothingSpared,
                    static_cast<float>(passages.lowTime[lane]), static_cast<float>(passages.highTime[lane]),
                    followers});
        }
    }
}

/// Leaves out the outermost nails that the way can't reach. The tool has mostly cut those on one side before.
void qdvSolidSweep::TrimToMaterial(SI::Range<std::int32_t>& columns, const Scan& scan) const
{
    if (!scan.tops)
        return;
    const auto lowest = static_cast<float>(m_lowest);
    const auto highest = static_cast<float>(m_highest);
    const auto isMissed = [&](std::int32_t column)
    { return scan.tops[column] < lowest || (scan.bottoms && scan.bottoms[column] > highest); };
    while (columns.first <= columns.last && isMissed(columns.first))
        ++columns.first;
    while (columns.first <= columns.last && isMissed(columns.last))
        --columns.last;
}

void qdvSolidSweep::AppendHits(const Passages& passages, const SI::Range<std::int32_t>& columns, std::int32_t span,
    const Scan& scan, std::vector<Hit>& hits) const
{
    for (std::int32_t column = columns.first; column < columns.last; ++column)
    {
        const std::int32_t lane = column - columns.first;
        const double low = passages.lowerHeight[lane];
        const double high = m_hasUpperSide ? passages.upperHeight[lane] : m_highest;
        const double bottom = scan.bottoms ? scan.bottoms[column] : scan.heights.first;
        const double top = scan.tops ? scan.tops[column] : scan.heights.last;
        if (low >= top || high <= bottom)
            continue;
        const Place lowPlace = FindPlace(passages.lower[lane]);
        const Place highPlace = FindPlace(passages.upper[lane]);
        if (!IsWanted(lowPlace, highPlace, scan.parts))
            continue;
        const bool canWait = lowPlace != Place::Between && !(scan.parts & (lowPlace == Place::Start ? Start : End));
        const float spared =
            canWait ? static_cast<float>(GetHeightBetweenContacts(passages, lane, lowPlace)) : kNothingSpared;
        if (spared < top)
            hits.push_back({column, span, lowPlace, highPlace,
                static_cast<float>(KeepOnWay(low, passages.lower[lane], lowPlace)),
                static_cast<float>(m_hasUpperSide ? KeepOnWay(high, passages.upper[lane], highPlace) : high), spared});
    }
}

qdvNailInterval qdvSolidSweep::MeasureWithNext(const Hit& hit, double x, double y, const qdvSolidSweep* next) const
{
    if (next && !next->IsLowestAtStart(x - m_end.x, y - m_end.y))
        return {};

    qdvNailInterval lost{hit.lowest, hit.highest};
    if (IsMeasured())
        return lost;
    if (m_way.length <= kShortestWay)
        lost = MeasureUprightWay(x, y);
    else if (hit.lowPlace == hit.highPlace && hit.lowPlace != Place::Between)
        lost = Stand(hit.lowPlace, x, y);
    else
    {
        if (hit.lowPlace != Place::Between)
            lost.low = StandBetweenContacts(hit, hit.lowPlace, x, y).low;
        if (hit.highPlace != Place::Between)
            lost.high = StandBetweenContacts(hit, hit.highPlace, x, y).high;
    }
    if (!m_hasUpperSide && !lost.IsEmpty())
        lost.high = m_highest;
    return lost;
}

/// What the nail has in common with the solid at an end of the way.
qdvNailInterval qdvSolidSweep::Stand(Place end, double x, double y) const
{
    const Vector& position = end == Place::Start ? m_start : m_end;
    const qdvNailInterval standing = m_solid.GetInterval(x - position.x, y - position.y);
    return standing.IsEmpty() ? standing : qdvNailInterval{standing.low + position.z, standing.high + position.z};
}

/// The same for an end of the way that lies between the contacts. The solid doesn't miss the nail there, even if it
/// only grazes it and rounding says so.
qdvNailInterval qdvSolidSweep::StandBetweenContacts(const Hit& hit, Place end, double x, double y) const
{
    const qdvNailInterval standing = Stand(end, x, y);
    if (!standing.IsEmpty())
        return standing;
    Lane places;
    places.fill(x);
    Passages passages;
    ComputePassages(m_curves.GetSpans()[hit.span], y - m_start.y, places.data(), 1, passages);
    const double height = GetHeightBetweenContacts(passages, 0, end);
    return {height, height};
}

void qdvSolidSweep::ScanUprightWay(const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    const Place low = m_way.rise < 0 ? Place::End : Place::Start;
    const Place high = !m_hasUpperSide ? low : m_way.rise > 0 ? Place::End : Place::Start;
    if (!IsWanted(low, high, scan.parts))
        return;
    const double reach = m_solid.GetReach(m_solid.GetAxis().x) + kOverlap;
    const auto [first, last] = columns.Find({m_start.x - reach, m_start.x + reach});
    for (std::int32_t i = first; i <= last; ++i)
        hits.push_back({i, 0, low, high, static_cast<float>(m_lowest), static_cast<float>(m_highest), kNothingSpared});
}

qdvNailInterval qdvSolidSweep::MeasureUprightWay(double x, double y) const
{
    const qdvNailInterval standing = m_solid.GetInterval(x - m_start.x, y - m_start.y);
    if (standing.IsEmpty())
        return standing;
    return {standing.low + std::min(m_start.z, m_end.z), standing.high + std::max(m_start.z, m_end.z)};
}

inline qdvSolidSweep::Vector qdvSolidSweep::GetNormal(
    const Hit& hit, const qdvNailInterval& lost, double x, double y, bool isUpper) const
{
    if (isUpper && !m_hasUpperSide)
        return {0, 0, 1};
    if (m_formula == Formula::Curves)
        return GetNormalOfCurves(hit, lost, x, y, isUpper);
    const Vector point{x, y, isUpper ? lost.high : lost.low};
    const double time = isUpper ? hit.highTime : hit.lowTime;
    return m_formula == Formula::Ball ? m_ball.GetNormal(point, time, isUpper)
                                      : GetNormalOfUpright(point, time, isUpper);
}

cadcam::qdTPoint3d<float> qdvSolidSweep::GetSurfaceNormal(
    const Hit& hit, const qdvNailInterval& lost, double x, double y, bool isUpper) const
{
    return GetCutNormal(GetNormal(hit, lost, x, y, isUpper), isUpper);
}

qdvSolidSweep::Vector qdvSolidSweep::GetNormalOfUpright(const Vector& point, double time, bool isUpper) const
{
    if (const auto normal = m_upright.FindShaftNormal(point, time, isUpper))
        return *normal;
    return m_solid.GetNormal(m_upright.GetContact(point, time, isUpper));
}

qdvSolidSweep::Vector qdvSolidSweep::GetNormalOfCurves(
    const Hit& hit, const qdvNailInterval& lost, double x, double y, bool isUpper) const
{
    const Place place = isUpper ? hit.highPlace : hit.lowPlace;
    if (place != Place::Between)
    {
        const Vector& position = place == Place::Start ? m_start : m_end;
        return m_solid.GetNormal({x - position.x, y - position.y, (isUpper ? lost.high : lost.low) - position.z});
    }
    const Span& span = m_curves.GetSpans()[hit.span];
    const Vector normal =
        m_curves.GetNormal(isUpper ? span.upper : span.lower, GetBeside(x - m_start.x, y - m_start.y), isUpper);
    return {
        normal.x * m_directionX - normal.y * m_directionY, normal.x * m_directionY + normal.y * m_directionX, normal.z};
}
} // namespace Verifier::SI
