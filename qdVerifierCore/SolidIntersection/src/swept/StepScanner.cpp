/*
 * Holds what the scanners for all kinds of steps share. `SetStep` has to run first: it derives the
 * tilted solid, both ends of the path and the margins from a step, and the searches below read
 * them. These narrow in stages, from a bounding box for rows and stretches to the shadow of the
 * path, and finally to the columns whose material the step can meet.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/StepScanner.h"

#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

namespace Verifier::SI
{
namespace
{
/// For nails without a `taken` interval.
constexpr auto kNothingTaken = []
{
    std::array<Range<float>, GridColumns::kPadding> ranges;
    ranges.fill({kFarthest, -kFarthest});
    return ranges;
}();
} // namespace

__attribute__((target_clones("avx2", "default"))) StepScanner::Scan::Lanes StepScanner::Scan::FindMaterial(
    std::int32_t column, std::int32_t count, const Stretches& stretches) const
{
    std::array<std::int32_t, GridColumns::kPadding> has;
    // `ForBlocks` ends a block at `alike.first`, so only its last nail can be that column.
    // `HasMaterial` ignores the arrays for it, which the fast loop can't.
    if (bottoms && tops && column + count - 1 != alike.first)
    {
        const float* const lows = bottoms + column; // local copies, so that the compiler can vectorize the loop
        const float* const highs = tops + column;
        const SI::Range<float>* const without = taken ? taken + column : kNothingTaken.data();
#pragma omp simd
        for (std::int32_t i = 0; i < count; ++i)
        {
            const float first = std::max(stretches.lows[i], lows[i]);
            const float last = std::min(stretches.highs[i], highs[i]);
            // Single `&` and `|` avoid branches. If 2 to 4 remains, a taken 1 to 4 drops the nail,
            // but 3 to 4 doesn't.
            has[i] = (first < last) & ((first < without[i].first) | (last > without[i].last));
        }
    }
    else
        for (std::int32_t i = 0; i < count; ++i)
            has[i] = HasMaterial(column + i, stretches.lows[i], stretches.highs[i]);
    Lanes found;
    for (std::int32_t i = 0; i < count; ++i)
    {
        // Written even without material, but then the count stays and the next nail overwrites it:
        // `has` of 0, 1, 1 gives lanes 1, 2.
        found.lanes[found.count] = i;
        found.count += has[i];
    }
    return found;
}

void StepScanner::SetStep(const StraightStep& step, bool hasUpperSide, double bulge)
{
    m_solid = qdvTiltedSolid(m_solid.GetSolid(), step.axis);
    m_start = step.from;
    m_end = step.to;
    m_hasUpperSide = hasUpperSide;
    m_isTurning = step.IsTurning();
    // Half of `turn` is perpendicular to the middle axis, so the root keeps the sum at length 1.
    if (m_isTurning)
        m_solidAtEnd = qdvTiltedSolid(
            m_solid.GetSolid(), GetAxis() * std::sqrt(1 - Dot(step.turn, step.turn) / 4) + step.turn / 2);
    const qdvConvexSolid& solid = m_solid.GetSolid();
    // Half the turn times the largest distance from the pivot: a turn of 0.1, radius 10 and pivot
    // 5 give 0.75.
    const double swing = Length(step.turn) / 2 * (solid.GetBoundingRadius() + std::abs(solid.GetPivot())) + bulge;
    m_overlap = GetOverlap() + swing;
    const double height = m_solid.GetReach(GetAxis().z) + swing;
    m_lowest = std::min(m_start.z, m_end.z) - height;
    m_highest = std::max(m_start.z, m_end.z) + height;
}

void StepScanner::IntersectAtEnd(const double* columns, double y, std::int32_t count, NailIntervals& intervals) const
{
    // `m_end` assumes the half-way axis. Both axes share the pivot, so the true middle is offset
    // from there.
    const Vector middle = m_end + (GetAxis() - m_solidAtEnd.GetAxis()) * m_solid.GetSolid().GetPivot();
    m_solidAtEnd.GetIntervals(columns, middle.x, y - middle.y, count, intervals);
    for (std::int32_t i = 0; i < count; ++i)
    {
        intervals.low[i] += middle.z;
        intervals.high[i] += middle.z;
    }
}

StepScanner::Range StepScanner::GetAlike(int axis) const
{
    const Vector& up = GetAxis();
    if (m_isTurning || up[(axis + 1) % 3] != 0 || up[(axis + 2) % 3] != 0)
        return {1, -1};
    const auto& [first, last] = m_solid.GetSolid().GetShaft();
    const Range shaft = up[axis] > 0 ? Range{first, last} : Range{-last, -first};
    const Range path = MakeRange(m_start[axis], m_end[axis]);
    // What the shaft covers at both ends of the path: a path from 0 to 10 and a shaft from -8 to 8
    // give 2 to 8. A longer path than shaft gives an empty range.
    return {path.last + shaft.first, path.first + shaft.last};
}

StepScanner::Range StepScanner::GetTimes(std::uint32_t parts)
{
    // Start and Middle give -kFar to 1, End alone 1 to kFar. Start and End without Middle also
    // span the times between.
    const double first = parts & Start ? -kFar : parts & Middle ? 0 : 1;
    const double last = parts & End ? kFar : parts & Middle ? 1 : 0;
    return {first, last};
}

StepScanner::Range StepScanner::GetRows(const Scan& scan) const
{
    const double reach = m_solid.GetReach(GetAxis().y) + m_overlap;
    return {std::min(m_start.y, m_end.y) - reach, std::max(m_start.y, m_end.y) + reach};
}

void StepScanner::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    const double reach = m_solid.GetReach(GetAxis().x) + m_overlap;
    // Fills all lanes, not just `count`, since `Replace` rounds up.
    stretches.first.fill(std::max(scan.columns.first - GetOverlap(), std::min(m_start.x, m_end.x) - reach));
    stretches.last.fill(std::min(scan.columns.last + GetOverlap(), std::max(m_start.x, m_end.x) + reach));
    stretches.lowest.fill(m_lowest);
}

void StepScanner::KeepShadow(const Scan& scan, RowStretches& stretches) const
{
    // Relative to the start, like the path. Without an upper side, a solid below all material
    // still cuts it, so there is no lower limit.
    const Range heights{m_hasUpperSide ? scan.heights.first - m_start.z : -kFar, scan.heights.last - m_start.z};
    KeepWithin(m_solid.GetShadow(m_end - m_start, heights, m_overlap), stretches);
}

void StepScanner::KeepWithin(const qdvTiltedSolid::Shadow& area, RowStretches& stretches) const
{
    const auto [along, beside, alongs, besides] = area; // copies, for a vectorized loop
    stretches.Replace(m_start.x, m_start.y,
        [=](Range columns, double y)
        {
            along.Clip(columns, along.GetStart(y), alongs);
            beside.Clip(columns, beside.GetStart(y), besides);
            return columns;
        });
}

bool StepScanner::IsLater(const qdvSolidSweep& next, double x, double y)
{
    const StepScanner& scanner = next.GetScanner();
    // A turning step makes no such claim, so its nails stay with this one.
    return !scanner.m_isTurning && !scanner.IsLowestAtStart(x, y);
}

Range<std::int32_t> StepScanner::FindMaterial(
    const RowStretch& stretch, const GridColumns& columns, const Scan& scan) const
{
    auto [first, last] = columns.Find(stretch);
    const auto low = static_cast<float>(stretch.lowest);
    const auto high = static_cast<float>(m_highest);
    const auto isMissed = [&](std::int32_t column)
    {
        const float bottom = scan.bottoms ? scan.bottoms[column] : low;
        return scan.tops[column] < low || bottom > high ||
               scan.IsTaken(column, std::max(low, bottom), std::min(high, scan.tops[column]));
    };
    constexpr std::int32_t kAtOnce = 8;
    // Needs one column more than a block, so at least one remains: of columns 0 to 20, at most 0
    // to 15 go here. The loops below then test single columns fully; gaps farther inside stay.
    while (scan.tops && last - first >= kAtOnce && !IsAnyHigher(scan.tops + first, kAtOnce, low))
        first += kAtOnce;
    while (scan.tops && last - first >= kAtOnce && !IsAnyHigher(scan.tops + last - kAtOnce + 1, kAtOnce, low))
        last -= kAtOnce;
    while (scan.tops && first <= last && isMissed(first))
        ++first;
    while (scan.tops && first <= last && isMissed(last))
        --last;
    return {first, last};
}
} // namespace Verifier::SI
