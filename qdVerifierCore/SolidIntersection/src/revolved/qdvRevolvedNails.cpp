#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedNails.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/nails/qdvTurnedReach.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
namespace
{
using Normal = cadcam::qdTPoint3d<float>;

constexpr std::uint32_t kAlongNails = 2;
constexpr double kMargin = 1e-4; ///< in nail distances: nails this near to the solid are looked at, too

Range<std::int32_t> FindLinesNear(const qdvListSurface::Scaling& axis, const Range<double>& places)
{
    const double margin = kMargin * axis.spacing;
    return FindLines<double>(axis.count, axis.start, 1. / axis.spacing, {places.first - margin, places.last + margin},
        [&axis](std::int32_t line) { return axis.GetCoordinate(line); });
}
} // namespace

qdvRevolvedNails::qdvRevolvedNails(
    const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, const qdvListSurface& board)
    : m_region(region), m_board(board), m_rows{0, -1}, m_lines{0, -1}, m_linesToScan{0, -1}
{
    const auto coordinate = static_cast<std::uint32_t>(axis);
    misc::Require(coordinate <= 2, "Unknown turning axis!");
    m_axisPlace = (coordinate + 2 - board.GetDirection()) % 3;
    if (region.IsEmpty())
        return;

    m_innermost = region.GetRadii().first;
    m_outermost = region.GetRadii().last;
    m_rows = FindLinesNear(
        board.GetSecondAxis(), m_axisPlace == 1 ? region.GetLengths() : Range<double>{-m_outermost, m_outermost});
    if (m_axisPlace == kAlongNails)
        return;
    const qdvListSurface::Scaling& lines = m_axisPlace == 0 ? board.GetFirstAxis() : board.GetSecondAxis();
    m_lines = FindLinesNear(lines, region.GetLengths());
    m_radii.resize(std::max(m_lines.last - m_lines.first + 1, 0));
    for (std::int32_t line = m_lines.first; line <= m_lines.last; ++line)
    {
        auto& radii = m_radii[line - m_lines.first];
        region.FindRadii(lines.GetCoordinate(line), radii);
        const double hollow = radii.empty() ? 3e38 : std::max(radii.front().low.place - kMargin * lines.spacing, 0.0);
        m_hollows.push_back(hollow * hollow);
    }
    m_linesToScan = m_lines;
}

void qdvRevolvedNails::Restrict(qdvTurnedReach& reach, const qdvFieldInterleaving& slice)
{
    if (m_region.IsEmpty())
        return;
    reach.Update(m_board, m_axisPlace, slice);
    if (m_axisPlace == kAlongNails)
    {
        const double width = m_board.GetFirstAxis().spacing;
        const std::vector<Range<double>>& material = reach.GetRings();
        m_rings = m_region.FindRings(width);
        m_rings.resize(std::min(m_rings.size(), material.size()));
        const auto isMet = [&](std::size_t ring)
        { return m_rings[ring].first < material[ring].last && m_rings[ring].last > material[ring].first; };
        std::size_t first = 0;
        while (first < m_rings.size() && !isMet(first))
            ++first;
        while (m_rings.size() > first && !isMet(m_rings.size() - 1))
            m_rings.pop_back();
        m_noticed.assign(m_rings.size(), {3e38, -3e38});
        m_innermost = static_cast<double>(first) * width;
        m_outermost = static_cast<double>(m_rings.size()) * width;
        if (m_rings.size() == first)
            m_rows = {0, -1};
        else
            m_rows = FindLinesNear(m_board.GetSecondAxis(), {-m_outermost, m_outermost});
        return;
    }
    const auto isBeyond = [&](std::int32_t line)
    {
        const auto& rings = m_radii[line - m_lines.first];
        return rings.empty() || rings.front().low.place >= reach.Get(line);
    };
    auto& [first, last] = m_linesToScan;
    while (first <= last && isBeyond(first))
        ++first;
    while (first <= last && isBeyond(last))
        --last;
    if (m_axisPlace == 1)
        m_rows = m_linesToScan;
}

std::size_t qdvRevolvedNails::FindRing(std::int32_t i, std::int32_t j) const
{
    if (m_axisPlace != kAlongNails)
        return 0;
    const qdvListSurface::Scaling& columns = m_board.GetFirstAxis();
    return qdvTurnedReach::FindRing(
        columns.GetCoordinate(i), m_board.GetSecondAxis().GetCoordinate(j), columns.spacing);
}

void qdvRevolvedNails::NoticeMaterial(std::size_t ring, const qdvNail& nail)
{
    if (nail.empty() || ring >= m_noticed.size())
        return;
    auto& [first, last] = m_noticed[ring];
    first = std::min(first, static_cast<double>(nail.front().height) + m_board.GetBase());
    last = std::max(last, static_cast<double>(nail.back().height) + m_board.GetBase());
}

/// Material may extend past the cut by the tolerance of the nails.
void qdvRevolvedNails::LowerReach(qdvTurnedReach& reach) const
{
    if (m_axisPlace == kAlongNails)
    {
        const auto first = static_cast<std::size_t>(std::lround(m_innermost / m_board.GetFirstAxis().spacing));
        for (std::size_t ring = first; ring < m_noticed.size(); ++ring)
            reach.GetRings()[ring] = m_noticed[ring];
        return;
    }
    const double tolerance = 2 * m_board.GetNailTolerance();
    for (std::int32_t line = m_linesToScan.first; line <= m_linesToScan.last; ++line)
    {
        const auto& rings = m_radii[line - m_lines.first];
        for (auto ring = rings.rbegin(); ring != rings.rend() && ring->high.place >= reach.Get(line); ++ring)
            reach.Lower(line, std::min(reach.Get(line), ring->low.place + tolerance));
    }
}

Range<std::int32_t> qdvRevolvedNails::GetColumns(std::int32_t row) const
{
    if (m_axisPlace == 0)
        return m_linesToScan;
    double reach = m_outermost;
    if (m_axisPlace == kAlongNails)
    {
        const double beside = m_board.GetSecondAxis().GetCoordinate(row);
        reach = std::sqrt(std::max(reach * reach - beside * beside, 0.0));
    }
    return FindLinesNear(m_board.GetFirstAxis(), {-reach, reach});
}

Range<std::int32_t> qdvRevolvedNails::GetHollowColumns(std::int32_t row) const
{
    if (m_axisPlace != kAlongNails)
        return {0, -1};
    const qdvListSurface::Scaling& columns = m_board.GetFirstAxis();
    const double beside = m_board.GetSecondAxis().GetCoordinate(row);
    const double hollow = m_innermost - kMargin * columns.spacing;
    if (!(hollow > std::abs(beside)))
        return {0, -1};
    const double reach = std::sqrt((hollow - beside) * (hollow + beside)) - kMargin * columns.spacing;
    return reach > 0 ? FindLinesNear(columns, {-reach, reach}) : Range<std::int32_t>{0, -1};
}

bool qdvRevolvedNails::MayMeet(std::int32_t i, std::int32_t j, std::size_t ring, const qdvNail& nail) const
{
    if (m_axisPlace == kAlongNails)
    {
        if (ring >= m_rings.size())
            return false;
        const double first = m_rings[ring].first - m_board.GetBase();
        const double last = m_rings[ring].last - m_board.GetBase();
        for (std::size_t entry = 0; entry + 1 < nail.size() && nail[entry].height < last; entry += 2)
            if (nail[entry + 1].height > first)
                return true;
        return false;
    }
    const double lowest = static_cast<double>(nail.front().height) + m_board.GetBase();
    const double highest = static_cast<double>(nail.back().height) + m_board.GetBase();
    const std::int32_t line = m_axisPlace == 0 ? i : j;
    if (line < m_lines.first || line > m_lines.last)
        return false;
    const double beside =
        m_axisPlace == 0 ? m_board.GetSecondAxis().GetCoordinate(j) : m_board.GetFirstAxis().GetCoordinate(i);
    return std::max(lowest * lowest, highest * highest) + beside * beside >= m_hollows[line - m_lines.first];
}

void qdvRevolvedNails::Find(std::int32_t i, std::int32_t j, std::vector<Interval>& intervals) const
{
    intervals.clear();
    const double u = m_board.GetFirstAxis().GetCoordinate(i);
    const double v = m_board.GetSecondAxis().GetCoordinate(j);
    if (m_axisPlace == kAlongNails)
        FindAlongAxis(u, v, intervals);
    else if (m_axisPlace == 0)
        FindAcrossAxis(i, v, intervals);
    else
        FindAcrossAxis(j, u, intervals);
}

void qdvRevolvedNails::FindAlongAxis(double u, double v, std::vector<Interval>& intervals) const
{
    const double radius = std::sqrt(u * u + v * v);
    if (radius < m_region.GetRadii().first - kMargin * m_board.GetFirstAxis().spacing)
        return;
    thread_local std::vector<qdvRevolvedRegion::Interval> lengths;
    m_region.FindLengths(radius, lengths);
    const double scale = radius > 0 ? 1 / radius : 0;
    const auto turn = [&](const qdvRevolvedRegion::Point& normal) {
        return Normal(cadcam::qdTPoint3d<double>{normal.y * u * scale, normal.y * v * scale, normal.x});
    };
    const double base = m_board.GetBase();
    for (const auto& [low, high] : lengths)
    {
        Interval& interval = intervals.emplace_back(); // a whole one would take a detour over the stack
        interval.low = static_cast<float>(low.place - base);
        interval.high = static_cast<float>(high.place - base);
        interval.lowNormal = turn(low.normal);
        interval.highNormal = turn(high.normal);
    }
}

/// The nail passes a ring twice, above and below the axis, or once if it misses the ring's hole.
void qdvRevolvedNails::FindAcrossAxis(std::int32_t line, double beside, std::vector<Interval>& intervals) const
{
    if (line < m_lines.first || line > m_lines.last)
        return;
    const auto getHeight = [beside](double radius)
    { return radius > std::abs(beside) ? std::sqrt((radius - beside) * (radius + beside)) : 0; };
    const auto turn = [&](const qdvRevolvedRegion::End& end, double height)
    {
        const double scale = end.place > 0 ? 1 / end.place : 0;
        const cadcam::qdTPoint3d<double> normal{
            end.normal.x, end.normal.y * beside * scale, end.normal.y * height * scale};
        return Normal(m_axisPlace == 0 ? normal : cadcam::qdTPoint3d<double>{normal.y, normal.x, normal.z});
    };

    const auto& rings = m_radii[line - m_lines.first];
    const auto first = std::ranges::find_if(
        rings, [beside](const qdvRevolvedRegion::Interval& ring) { return ring.high.place >= std::abs(beside); });
    const auto append =
        [&](const qdvRevolvedRegion::End& low, double lowHeight, const qdvRevolvedRegion::End& high, double highHeight)
    {
        Interval& interval = intervals.emplace_back(); // assigning a whole interval would copy it over the stack
        interval.low = static_cast<float>(lowHeight - m_board.GetBase());
        interval.high = static_cast<float>(highHeight - m_board.GetBase());
        interval.lowNormal = turn(low, lowHeight);
        interval.highNormal = turn(high, highHeight);
    };
    for (auto ring = rings.end(); ring != first;)
    {
        --ring;
        const double inner = getHeight(ring->low.place);
        const double outer = getHeight(ring->high.place);
        if (inner > 0)
            append(ring->high, -outer, ring->low, -inner);
        else
            append(ring->high, -outer, ring->high, outer);
    }
    for (auto ring = first; ring != rings.end(); ++ring)
        if (const double inner = getHeight(ring->low.place); inner > 0)
            append(ring->low, inner, ring->high, getHeight(ring->high.place));
}
} // namespace Verifier::SI
