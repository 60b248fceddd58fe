/*
 * Works out, row by row, where the nails of a board pass through a turned region. The constructor
 * finds how the turning axis lies on the board and, if it runs across the nails, computes the
 * region's radii once per grid line for all nails there. `Restrict` narrows lines or rings to
 * those where material is left, `Find` lists the intervals, and `NoticeMaterial` and `LowerReach`
 * pass on what a cut has left. For nails along the axis, `Restrict` must precede a `Find` that
 * seeks only material, since it fills the rings that this search tests.
 */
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
constexpr std::uint32_t kAlongNails = 2;
constexpr double kMargin = 1e-4; ///< in nail distances: nails this near to the solid are looked at, too

Range<std::int32_t> FindLinesNear(const qdvListSurface::Scaling& axis, const Range<double>& places)
{
    const double margin = kMargin * axis.spacing;
    return FindLines<double>(axis.count, axis.start, 1. / axis.spacing, {places.first - margin, places.last + margin},
        [&axis](std::int32_t line) { return axis.GetCoordinate(line); });
}

/// Computes for neighbouring nails along the turning axis how far they are from it, and in which rings they stand.
__attribute__((target_clones("avx2", "default"))) void MeasureRadii(const qdvListSurface::Scaling& columns,
    std::int32_t first, std::int32_t count, double beside, double* radii, std::int32_t* rings)
{
    const qdvListSurface::Scaling axis = columns; // a copy lets the compiler vectorize the loop
    const double width = axis.spacing;
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double place = axis.GetCoordinate(first + i);
        const double radius = std::sqrt(place * place + beside * beside);
        radii[i] = radius;
        // The cast drops the fraction, so ring n holds radii from n to n + 1 nail distances. With
        // a width of 0.5, a nail at place 3 and beside 4 has the radius 5 and stands in ring 10.
        rings[i] = static_cast<std::int32_t>(radius / width);
    }
}
} // namespace

qdvRevolvedNails::qdvRevolvedNails(
    const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, const qdvListSurface& board)
    : m_region(region), m_board(board), m_rows{0, -1}, m_lines{0, -1}, m_linesToScan{0, -1}
{
    const auto coordinate = static_cast<std::uint32_t>(axis);
    misc::Require(coordinate <= 2, "Unknown turning axis!");
    // Counts cyclically from the coordinate after the nails' direction. With nails along
    // coordinate 0, axis 1 gives 0, axis 2 gives 1, and axis 0 itself gives 2, which is
    // `kAlongNails`. Adding 2 keeps the unsigned difference from wrapping below zero for
    // directions up to 2.
    m_axisPlace = (coordinate + 2 - board.GetDirection()) % 3;
    // The rows stay {0, -1}, so a loop over them does nothing.
    if (region.IsEmpty())
        return;

    m_innermost = region.GetRadii().first;
    m_outermost = region.GetRadii().last;
    // If the axis runs along the second grid axis, each row has one place on it, and the region's
    // lengths limit the rows. Otherwise rows lie on both sides of the axis, as far as the largest
    // radius.
    m_rows = FindLinesNear(
        board.GetSecondAxis(), m_axisPlace == 1 ? region.GetLengths() : Range<double>{-m_outermost, m_outermost});
    if (m_axisPlace == kAlongNails)
        return;
    // A line is a column if the axis runs along the first grid axis, and a row if it runs along
    // the second. All nails of a line share one place on the axis, and so the same radii.
    const qdvListSurface::Scaling& lines = m_axisPlace == 0 ? board.GetFirstAxis() : board.GetSecondAxis();
    m_lines = FindLinesNear(lines, region.GetLengths());
    m_radii.resize(std::max(m_lines.last - m_lines.first + 1, 0));
    std::vector<qdvRevolvedRegion::Interval> radii;
    for (std::int32_t line = m_lines.first; line <= m_lines.last; ++line)
    {
        region.FindRadii(lines.GetCoordinate(line), radii);
        // A line that misses the region gets a huge hollow, which no material reaches. The square
        // is stored so that `MayReach` can compare without taking a root for each nail.
        const double hollow = radii.empty() ? 3e38 : std::max(radii.front().low.place - kMargin * lines.spacing, 0.0);
        const auto getEnd = [&region](const qdvRevolvedRegion::End& end) -> RadialEnd {
            return {end.place, region.GetNormal(end)};
        };
        for (const auto& [low, high] : radii)
            m_radii[line - m_lines.first].push_back({getEnd(low), getEnd(high)});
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
        // From here on both lists are indexed by the same ring number, so neither may be longer
        // than the number of rings looked at.
        m_rings.resize(std::min(m_rings.size(), material.size()));
        const auto isMet = [&](std::size_t ring)
        { return m_rings[ring].first < material[ring].last && m_rings[ring].last > material[ring].first; };
        // Only rings at the inner and outer end are left out. One in between stays even if it
        // meets no material, and `MayMeetRing` sorts out its nails later. Rings that the region
        // doesn't touch hold the reversed range {3e38, -3e38}, which fails both comparisons.
        std::size_t first = 0;
        while (first < m_rings.size() && !isMet(first))
            ++first;
        while (m_rings.size() > first && !isMet(m_rings.size() - 1))
            m_rings.pop_back();
        m_noticed.assign(m_rings.size(), {3e38, -3e38});
        // Both limits now fall on ring borders. `GetColumns` and `GetHollowColumns` use them from
        // here on, and `LowerReach` turns the inner one back into a ring number.
        m_innermost = static_cast<double>(first) * width;
        m_outermost = static_cast<double>(m_rings.size()) * width;
        if (m_rings.size() == first)
            m_rows = {0, -1};
        else
            m_rows = FindLinesNear(m_board.GetSecondAxis(), {-m_outermost, m_outermost});
        return;
    }
    // The line's material ends before the solid begins: with a smallest radius of 30 and a reach
    // of 25, there is nothing to cut.
    const auto isBeyond = [&](std::int32_t line)
    {
        const auto& rings = m_radii[line - m_lines.first];
        return rings.empty() || rings.front().low.radius >= reach.Get(line);
    };
    // `m_lines` stays as it is, because `m_radii` and `m_hollows` are indexed from its first line.
    // Lines are dropped only at the ends, so what is left is still one range.
    auto& [first, last] = m_linesToScan;
    while (first <= last && isBeyond(first))
        ++first;
    while (first <= last && isBeyond(last))
        --last;
    // Here the rows are the lines. If the columns are the lines, `GetColumns` returns
    // `m_linesToScan` itself.
    if (m_axisPlace == 1)
        m_rows = m_linesToScan;
}

void qdvRevolvedNails::NoticeMaterial(const Row& row)
{
    if (m_axisPlace != kAlongNails)
        return;
    const auto [bottoms, tops] = m_board.GetRowExtents(row.number);
    for (std::int32_t i = row.columns.first; i <= row.columns.last; ++i)
    {
        const auto ring = static_cast<std::size_t>(row.rings[i - row.columns.first]);
        // The margin in `GetColumns` can let in nails just outside the last ring.
        if (ring >= m_noticed.size())
            continue;
        auto& [first, last] = m_noticed[ring];
        // `m_rings` and the reach measure heights from the origin, but the extents start at the
        // board's base.
        first = std::min(first, static_cast<double>(bottoms[i]) + m_board.GetBase());
        last = std::max(last, static_cast<double>(tops[i]) + m_board.GetBase());
    }
}

/// Material may extend past the cut by the tolerance of the nails.
void qdvRevolvedNails::LowerReach(qdvTurnedReach& reach) const
{
    if (m_axisPlace == kAlongNails)
    {
        // The inner limit is a whole number of rings, but the division may come out slightly below
        // it, so it is rounded rather than cut off. Rings further in were passed over as hollow;
        // writing their empty entries would declare material gone that was never looked at.
        const auto first = static_cast<std::size_t>(std::lround(m_innermost / m_board.GetFirstAxis().spacing));
        for (std::size_t ring = first; ring < m_noticed.size(); ++ring)
            reach.GetRings()[ring] = m_noticed[ring];
        return;
    }
    const double tolerance = 2 * m_board.GetNailTolerance();
    for (std::int32_t line = m_linesToScan.first; line <= m_linesToScan.last; ++line)
    {
        const auto& rings = m_radii[line - m_lines.first];
        // Goes inwards from the outermost ring as long as the solid covers the place where
        // material ends. With a reach of 50, the rings 10 to 20 and 30 to 60, and a tolerance of
        // 0.02, the reach drops to 30.02 and stops there, since material between 20 and 30
        // remains. The minimum keeps the tolerance from raising it.
        for (auto ring = rings.rbegin(); ring != rings.rend() && ring->high.radius >= reach.Get(line); ++ring)
            reach.Lower(line, std::min(reach.Get(line), ring->low.radius + tolerance));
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
        // Half the chord that the row cuts from the outer circle: a radius of 5 and a row at 3
        // give 4. The lower bound of 0 is for rows that only the margin lets in, where the
        // difference is negative.
        reach = std::sqrt(std::max(reach * reach - beside * beside, 0.0));
    }
    return FindLinesNear(m_board.GetFirstAxis(), {-reach, reach});
}

Range<std::int32_t> qdvRevolvedNails::GetHollowColumns(std::int32_t row) const
{
    // A nail across the axis passes the solid above and below the hole, so no column can be left
    // out as a whole.
    if (m_axisPlace != kAlongNails)
        return {0, -1};
    const qdvListSurface::Scaling& columns = m_board.GetFirstAxis();
    const double beside = m_board.GetSecondAxis().GetCoordinate(row);
    const double hollow = m_innermost - kMargin * columns.spacing;
    if (!(hollow > std::abs(beside)))
        return {0, -1};
    // The product equals hollow² - beside² but loses fewer digits when the two are nearly equal.
    // The margin taken off here is the one that `FindLinesNear` adds again; without it, nails at
    // the edge of the hole could be skipped although they touch the solid.
    const double reach = std::sqrt((hollow - beside) * (hollow + beside)) - kMargin * columns.spacing;
    return reach > 0 ? FindLinesNear(columns, {-reach, reach}) : Range<std::int32_t>{0, -1};
}

/// Adds the intervals of nails to a row.
class qdvRevolvedNails::Finder
{
public:
    // Made anew for each row, so the extents belong to that row. Intervals are appended, and
    // `Find` clears the old ones first.
    Finder(const qdvRevolvedNails& nails, Row& row, Sought sought)
        : m_nails(nails),
          m_row(row),
          m_sought(sought),
          m_extents(nails.m_board.GetRowExtents(row.number)),
          m_base(nails.m_board.GetBase())
    {
    }

    void FindAlongAxis()
    {
        const qdvRevolvedRegion& region = m_nails.m_region;
        const qdvListSurface::Scaling& axis = m_nails.m_board.GetFirstAxis();
        const double v = m_nails.m_board.GetSecondAxis().GetCoordinate(m_row.number);
        const double innermost = region.GetRadii().first - kMargin * axis.spacing;
        const auto& [first, last] = m_row.columns;
        const std::int32_t count = std::max(last - first + 1, 0);
        m_row.radii.resize(count);
        m_row.rings.resize(count);
        // Fills radii and rings for all columns, also for nails skipped below, because
        // `NoticeMaterial` reads the rings afterwards.
        MeasureRadii(axis, first, count, v, m_row.radii.data(), m_row.rings.data());
        for (std::int32_t i = first; i <= last; ++i)
        {
            const double radius = m_row.radii[i - first];
            if (radius < innermost || !MayMeetRing(i, m_row.rings[i - first]))
                continue;
            region.FindLengths(radius, m_row.lengths);
            const auto getNormal = [&](const qdvRevolvedRegion::End& end)
            {
                const double u = axis.GetCoordinate(i);
                // u and v divided by the radius give the direction from the axis to the nail: (3,
                // 4) becomes (0.6, 0.8). A nail on the axis has no such direction, so its normal
                // keeps only the part along the axis.
                const double scale = radius > 0 ? 1 / radius : 0;
                const auto [along, outwards] = region.GetNormal(end);
                return Normal(cadcam::qdTPoint3d<double>{outwards * u * scale, outwards * v * scale, along});
            };
            for (const auto& [low, high] : m_row.lengths)
                Add(i, low.place, high.place, [&](bool isUpper) { return getNormal(isUpper ? high : low); });
        }
    }

    /// A nail passes a ring twice, above and below the axis, or once if it misses the ring's hole.
    void FindAcrossAxis(std::int32_t column, std::int32_t line, double beside)
    {
        // The range has to be tested first, as it guards the index into `m_hollows`. Lines outside
        // do occur when all nails of a board are sought.
        if (line < m_nails.m_lines.first || line > m_nails.m_lines.last ||
            !MayReach(column, beside, m_nails.m_hollows[line - m_nails.m_lines.first]))
            return;
        // Half the length of a nail within a circle: radius 5 and distance 3 give 4. The result 0
        // means that the nail passes the circle by or only touches it.
        const auto getHeight = [beside](double radius)
        { return radius > std::abs(beside) ? std::sqrt((radius - beside) * (radius + beside)) : 0; };
        const auto add = [&](const RadialEnd& low, double lowHeight, const RadialEnd& high, double highHeight)
        {
            const auto getNormal = [&](const RadialEnd& end, double height)
            {
                // The outward part of the region's normal is shared between the sideways and the
                // upward direction. A negative height below the axis makes it point down there.
                const double scale = end.radius > 0 ? 1 / end.radius : 0;
                const cadcam::qdTPoint3d<double> normal{
                    end.normal.x, end.normal.y * beside * scale, end.normal.y * height * scale};
                return Normal(
                    m_nails.m_axisPlace == 0 ? normal : cadcam::qdTPoint3d<double>{normal.y, normal.x, normal.z});
            };
            Add(column, lowHeight, highHeight,
                [&](bool isUpper) { return isUpper ? getNormal(high, highHeight) : getNormal(low, lowHeight); });
        };

        // Radii are sorted and the rings don't overlap. So only the first ring that reaches the
        // nail can have a hole that the nail misses; those after it lie farther out with both
        // radii.
        const std::vector<Ring>& rings = m_nails.m_radii[line - m_nails.m_lines.first];
        const auto first =
            std::ranges::find_if(rings, [beside](const Ring& ring) { return ring.high.radius >= std::abs(beside); });
        // Outermost ring first, so that heights ascend. For the rings 1 to 2 and 3 to 5 and a nail
        // through the axis, this loop adds -5 to -3 and -2 to -1, and the next one 1 to 2 and 3 to
        // 5.
        for (auto ring = rings.end(); ring != first;)
        {
            --ring;
            const double inner = getHeight(ring->low.radius);
            const double outer = getHeight(ring->high.radius);
            if (inner > 0)
                add(ring->high, -outer, ring->low, -inner);
            else
                add(ring->high, -outer, ring->high, outer);
        }
        // A ring whose hole is missed was added as one whole interval above, and the condition
        // keeps it from being added again.
        for (auto ring = first; ring != rings.end(); ++ring)
            if (const double inner = getHeight(ring->low.radius); inner > 0)
                add(ring->low, inner, ring->high, getHeight(ring->high.radius));
    }

private:
    // Quick tests whether material of a nail may lie in the solid. Most nails around a short move were cut before.
    bool MayMeetRing(std::int32_t column, std::size_t ring) const
    {
        if (m_sought == Sought::All)
            return true;
        if (ring >= m_nails.m_rings.size())
            return false;
        const auto& [first, last] = m_nails.m_rings[ring];
        if (!(m_extents.bottoms[column] + m_base < last && m_extents.tops[column] + m_base > first))
            return false;
        const qdvNail& nail = m_nails.m_board.GetNail(column, m_row.number);
        // Entries come in pairs, the bottom and the top of a piece of material. Take pieces at 0
        // to 10 and 40 to 50, and a solid between 15 and 30: the extents overlap it, but the first
        // piece ends below and the second starts above, so the nail is skipped. For entry 0, the
        // extents have already answered the last comparison.
        std::size_t entry = 0; // of the lowest material that isn't below the solid
        while (entry + 3 < nail.size() && nail[entry + 1].height + m_base <= first)
            entry += 2;
        return entry == 0 || nail[entry].height + m_base < last;
    }
    bool MayReach(std::int32_t column, double beside, double squareOfHollow) const
    {
        // One end of the material is its farthest point from the axis. With material from -5 to 12
        // and a distance of 10, that is 144 + 100 = 244; a hole of radius 20 has 400, so all of it
        // lies in the hole.
        const double lowest = m_extents.bottoms[column] + m_base;
        const double highest = m_extents.tops[column] + m_base;
        return m_sought == Sought::All ||
               (lowest < highest && std::max(lowest * lowest, highest * highest) + beside * beside >= squareOfHollow);
    }

    /// Heights are measured from the origin.
    template <class GetNormal>
    __attribute__((always_inline)) void Add(
        std::int32_t column, double lowHeight, double highHeight, const GetNormal& getNormal)
    {
        // The base is subtracted in double precision, and only the smaller difference is rounded
        // to float.
        const auto low = static_cast<float>(lowHeight - m_base);
        const auto high = static_cast<float>(highHeight - m_base);
        const float bottom = m_extents.bottoms[column];
        const float top = m_extents.tops[column];
        if (m_sought != Sought::All && !(low < top && high > bottom))
            return;
        Interval& interval = m_row.intervals.emplace_back(); // a whole one would take a detour over the stack
        interval.column = column;
        interval.low = low;
        interval.high = high;
        // If the solid starts at or below the lowest material, nothing remains beneath it and no
        // surface needs a normal. The same goes for the upper end.
        if (m_sought != Sought::Cuts || low > bottom)
            interval.lowNormal = getNormal(false);
        if (m_sought != Sought::Cuts || high < top)
            interval.highNormal = getNormal(true);
    }

    const qdvRevolvedNails& m_nails;
    Row& m_row;
    const Sought m_sought;
    const qdvListSurface::RowExtents m_extents;
    const double m_base;
};

void qdvRevolvedNails::Find(Row& row, Sought sought) const
{
    row.intervals.clear();
    Finder finder(*this, row, sought);
    // Nails along the axis are handled as a whole row so that their radii can be computed
    // together. Otherwise the grid line is the column or the row, and the other coordinate is the
    // nail's distance beside the axis. Going up by column keeps the intervals sorted.
    if (m_axisPlace == kAlongNails)
        finder.FindAlongAxis();
    else
        for (std::int32_t i = row.columns.first; i <= row.columns.last; ++i)
            if (m_axisPlace == 0)
                finder.FindAcrossAxis(i, i, m_board.GetSecondAxis().GetCoordinate(row.number));
            else
                finder.FindAcrossAxis(i, row.number, m_board.GetFirstAxis().GetCoordinate(i));
}
} // namespace Verifier::SI
