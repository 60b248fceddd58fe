#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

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

using Piece = qdvContactCurves::Piece;

/// The smallest and the largest lead of a piece within a stretch beside the way.
Range<double> GetLeads(const Piece& piece, const Range<double>& beside)
{
    const auto clampU = [&piece](double b) { return std::clamp((b - piece.center) * piece.scale, -1.0, 1.0); };
    const double first = clampU(std::max(beside.first, piece.first));
    const double last = clampU(std::min(beside.last, piece.last));
    const auto leadAt = [&piece](double u) { return piece.lead.At(u, std::sqrt(1 - u * u)); };
    const auto [low, high] = std::minmax({leadAt(first), leadAt(last)});
    Range<double> leads{low, high};
    if (piece.lead.root == 0)
        return leads;

    const double size = std::hypot(piece.lead.linear, piece.lead.root);
    const double turn = std::copysign(piece.lead.linear / size, piece.lead.linear * piece.lead.root);
    if (turn > first && turn < last)
        (piece.lead.root > 0 ? leads.last : leads.first) = piece.lead.constant + std::copysign(size, piece.lead.root);
    return leads;
}
} // namespace

struct qdvSolidSweep::Passages
{
    using Lane = std::array<double, kPadding>;

    Lane lower; ///< along the way
    Lane lowerHeight;
    Lane upper;
    Lane upperHeight;
};

void qdvSolidSweep::SetWay(const Vector& axis, const Vector& from, const Vector& to, bool hasUpperSide)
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

    m_way = {std::hypot(to.x - from.x, to.y - from.y), to.z - from.z};
    if (m_way.length <= kShortestWay)
        return;
    m_directionX = (to.x - from.x) / m_way.length;
    m_directionY = (to.y - from.y) / m_way.length;
    const Vector turned{GetAlong(direction.x, direction.y), GetBeside(direction.x, direction.y), direction.z};
    m_reach = m_solid.GetReach(turned.x);
    m_curves.Compute(solid, turned, m_way, hasUpperSide);
    m_largestStartLead = -kFar;
    for (const Span& span : m_curves.GetSpans())
    {
        const Range all{span.first, span.last};
        m_largestStartLead =
            std::max(m_largestStartLead, std::min(GetLeads(span.lower, all).last, GetLeads(span.upper, all).last));
    }
}

qdvSolidSweep::Range qdvSolidSweep::GetRows() const
{
    const double reach = m_solid.GetReach(m_solid.GetAxis().y) + kOverlap;
    return {std::min(m_start.y, m_end.y) - reach, std::max(m_start.y, m_end.y) + reach};
}

qdvSolidSweep::Place qdvSolidSweep::FindPlace(double passage) const
{
    return passage < -kOverlap ? Place::Start : passage < m_way.length ? Place::Between : Place::End;
}

bool qdvSolidSweep::IsWanted(Place low, Place high, std::uint32_t parts) const
{
    const bool isPure = low == high && low != Place::Between;
    return parts & (!isPure ? Middle : low == Place::Start ? Start : End);
}

bool qdvSolidSweep::IsAtStart(double x, double y) const
{
    if (m_way.length <= kShortestWay)
        return m_hasUpperSide ? m_way.rise == 0 : m_way.rise >= 0;

    const double beside = GetBeside(x, y);
    const double along = GetAlong(x, y);
    const auto spans = m_curves.GetSpans();
    const auto span = std::ranges::find_if(spans, [beside](const Span& s) { return beside <= s.last; });
    const Span& nearest = span == spans.end() ? spans.back() : *span;
    const auto isBehind = [&](const Piece& piece)
    {
        const double u = std::clamp((beside - piece.center) * piece.scale, -1.0, 1.0);
        return along - piece.lead.At(u, std::sqrt(1 - u * u)) <= 0;
    };
    return isBehind(nearest.lower) && (!m_hasUpperSide || isBehind(nearest.upper));
}

qdvSolidSweep::Range qdvSolidSweep::FindColumns(
    const Span& span, double y, std::uint32_t parts, const qdvSolidSweep* next) const
{
    Range columns{-kFar, kFar};
    Clip(columns, y * m_directionX, -m_directionY, {span.first - kOverlap, span.last + kOverlap});
    if (next && next->m_way.length > kShortestWay)
        Clip(columns, next->GetAlong(m_start.x - m_end.x, y + m_start.y - m_end.y), next->m_directionX,
            {-kFar, next->m_largestStartLead + kOverlap});

    // What is beside the way bounds the contacts along it, and the other way round.
    constexpr int kRounds = 2;
    for (int round = 0; round < kRounds && columns.first <= columns.last; ++round)
    {
        const auto [right, left] = std::minmax({GetBeside(columns.first, y), GetBeside(columns.last, y)});
        const Range lower = GetLeads(span.lower, {right, left});
        const Range upper = GetLeads(span.upper, {right, left});
        const double first = parts & Start    ? -m_reach
                             : parts & Middle ? std::min(lower.first, upper.first)
                                              : m_way.length + std::max(lower.first, upper.first);
        const double last = parts & End      ? m_way.length + m_reach
                            : parts & Middle ? m_way.length + std::max(lower.last, upper.last)
                                             : std::min(lower.last, upper.last);
        Clip(columns, y * m_directionY, m_directionX, {first - kOverlap, last + kOverlap});
    }
    return columns;
}

void qdvSolidSweep::ComputePassages(const Span& span, double y, const double* columns, Passages& passages) const
{
    const auto compute = [&](const Piece& piece, Passages::Lane& passage, Passages::Lane& height)
    {
        for (std::int32_t i = 0; i < kPadding; ++i)
        {
            const double x = columns[i] - m_start.x;
            const double u = (GetBeside(x, y) - piece.center) * piece.scale;
            const double root = std::sqrt(std::max(1 - u * u, 0.0));
            passage[i] = GetAlong(x, y) - piece.lead.At(u, root);
            height[i] = piece.height.At(u, root);
        }
    };
    compute(span.lower, passages.lower, passages.lowerHeight);
    if (m_hasUpperSide)
        compute(span.upper, passages.upper, passages.upperHeight);
    else
        passages.upper = passages.lower;
}

void qdvSolidSweep::ScanRow(double rowY, std::span<const double> columns, std::uint32_t parts,
    const qdvSolidSweep* next, std::vector<Hit>& hits) const
{
    if (m_way.length <= kShortestWay)
        return ScanUprightWay(columns, parts, hits);

    const double y = rowY - m_start.y;
    const double slope = m_way.rise / m_way.length;
    const auto getHeight = [&](double passage, double height)
    { return static_cast<float>(m_start.z + height + std::clamp(passage, 0.0, m_way.length) * slope); };
    const auto spans = m_curves.GetSpans();
    for (std::size_t s = 0; s < spans.size(); ++s)
    {
        const Range range = FindColumns(spans[s], y, parts, next);
        if (range.first > range.last)
            continue;
        const auto begin = std::ranges::lower_bound(columns, range.first + m_start.x) - columns.begin();
        const auto end = std::ranges::upper_bound(columns, range.last + m_start.x) - columns.begin();
        for (auto block = begin; block < end; block += kPadding)
        {
            Passages passages;
            ComputePassages(spans[s], y, &columns[block], passages);
            const auto count = std::min<std::ptrdiff_t>(end - block, kPadding);
            for (std::ptrdiff_t i = 0; i < count; ++i)
            {
                const Place low = FindPlace(passages.lower[i]);
                const Place high = FindPlace(passages.upper[i]);
                if (IsWanted(low, high, parts))
                    hits.push_back({static_cast<std::int32_t>(block + i), static_cast<std::int32_t>(s), low, high,
                        getHeight(passages.lower[i], passages.lowerHeight[i]),
                        m_hasUpperSide ? getHeight(passages.upper[i], passages.upperHeight[i])
                                       : static_cast<float>(m_highest)});
            }
        }
    }
}

bool qdvSolidSweep::Measure(Hit& hit, double x, double y, const qdvSolidSweep* next) const
{
    if (next && !next->IsAtStart(x - m_end.x, y - m_end.y))
        return false;
    if (m_way.length <= kShortestWay)
        return MeasureUprightWay(hit, x, y);

    const auto stand = [&](Place place)
    {
        const Vector& position = place == Place::Start ? m_start : m_end;
        qdvNailInterval standing = m_solid.GetInterval(x - position.x, y - position.y);
        standing.low += position.z;
        standing.high += position.z;
        return standing;
    };
    if (hit.lowPlace == hit.highPlace && hit.lowPlace != Place::Between)
    {
        const qdvNailInterval standing = stand(hit.lowPlace);
        hit.low = static_cast<float>(standing.low);
        if (m_hasUpperSide)
            hit.high = static_cast<float>(standing.high);
        return !standing.IsEmpty();
    }

    // The nail is met in between, too. So if the solid at an end seems to miss it, it does so only by rounding.
    if (hit.lowPlace != Place::Between)
        if (const qdvNailInterval standing = stand(hit.lowPlace); !standing.IsEmpty())
            hit.low = static_cast<float>(standing.low);
    if (hit.highPlace != Place::Between)
        if (const qdvNailInterval standing = stand(hit.highPlace); !standing.IsEmpty())
            hit.high = static_cast<float>(standing.high);
    return true;
}

void qdvSolidSweep::ScanUprightWay(std::span<const double> columns, std::uint32_t parts, std::vector<Hit>& hits) const
{
    const Place low = m_way.rise < 0 ? Place::End : Place::Start;
    const Place high = !m_hasUpperSide ? low : m_way.rise > 0 ? Place::End : Place::Start;
    if (!IsWanted(low, high, parts))
        return;
    const double reach = m_solid.GetReach(m_solid.GetAxis().x) + kOverlap;
    const auto begin = std::ranges::lower_bound(columns, m_start.x - reach) - columns.begin();
    const auto end = std::ranges::upper_bound(columns, m_start.x + reach) - columns.begin();
    for (auto i = begin; i < end; ++i)
        hits.push_back({static_cast<std::int32_t>(i), 0, low, high, 0, 0});
}

bool qdvSolidSweep::MeasureUprightWay(Hit& hit, double x, double y) const
{
    const qdvNailInterval interval = m_solid.GetInterval(x - m_start.x, y - m_start.y);
    hit.low = static_cast<float>(interval.low + m_start.z + std::min(m_way.rise, 0.0));
    hit.high = static_cast<float>(m_hasUpperSide ? interval.high + m_start.z + std::max(m_way.rise, 0.0) : m_highest);
    return !interval.IsEmpty();
}

qdvSolidSweep::Vector qdvSolidSweep::GetNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    if (isUpper && !m_hasUpperSide)
        return {0, 0, 1};
    const Place place = isUpper ? hit.highPlace : hit.lowPlace;
    if (place != Place::Between)
    {
        const Vector& position = place == Place::Start ? m_start : m_end;
        return m_solid.GetNormal({x - position.x, y - position.y, (isUpper ? hit.high : hit.low) - position.z});
    }
    const Span& span = m_curves.GetSpans()[hit.span];
    const Vector normal = qdvContactCurves::GetNormal(
        isUpper ? span.upper : span.lower, m_way, GetBeside(x - m_start.x, y - m_start.y), isUpper);
    return {
        normal.x * m_directionX - normal.y * m_directionY, normal.x * m_directionY + normal.y * m_directionX, normal.z};
}
} // namespace Verifier::SI
