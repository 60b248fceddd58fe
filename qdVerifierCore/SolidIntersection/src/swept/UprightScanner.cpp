/*
 * Scans a step of a solid with its axis parallel to the nails, using the closed formulas of the
 * sweep. Set must come first, since it prepares the sweep that everything else asks. FindStretches
 * then narrows each row by time and by what the next step takes, and ScanRow goes through the rest
 * in blocks: it drops whole blocks by cheap tests, computes both ends, compares them with the
 * material in a vector loop, and asks about other steps last. Hits carry rises instead of times.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/UprightScanner.h"

#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include <algorithm>

namespace Verifier::SI
{
void UprightScanner::Set(const StraightStep& step, bool hasUpperSide)
{
    SetStep(step, hasUpperSide);
    m_sweep.SetWay(m_solid.GetSolid(), step.axis, step.from, step.to, hasUpperSide, step.bend.z);
    // The sweep is asked for its bulge after SetWay, which gives it the bend.
    m_overlap += m_sweep.GetBulge();
}

StepScanner::Range UprightScanner::GetRows(const Scan& scan) const
{
    const UprightScanner* const next = scan.next ? scan.next->FindUpright() : nullptr;
    // A first row behind the last one means that no row is scanned at all.
    return next && m_sweep.LeavesAllTo(next->m_sweep) ? Range{kFar, -kFar} : StepScanner::GetRows(scan);
}

void UprightScanner::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    StepScanner::FindStretches(scan, stretches);
    m_sweep.KeepTimes(stretches, GetTimes(scan.parts));
    if (scan.next)
        scan.next->GetScanner().KeepStart(stretches);
    // This comes after all narrowing, so that the lowest heights belong to the nails that are
    // left. ScanRow compares them with the tops.
    m_sweep.FindLowest(stretches);
}

/// A range of columns that the scan can skip: the solid gets lowest on all of them later than the scan looks for.
SI::Range<std::int32_t> UprightScanner::FindLater(double y, const GridColumns& columns, const Scan& scan) const
{
    const UprightScanner* const next = scan.next ? scan.next->FindUpright() : nullptr;
    // With an upright next step, the nails it reaches lowest after its start are left to it, hence
    // its sweep and the time 0. Otherwise those count that this step would reach lowest after its
    // end, at the time 1.
    const qdvUprightSweep& sweep = next ? next->m_sweep : m_sweep;
    // Without a next step, a scan for End wants just those late nails, so the range stays empty.
    if (!sweep.HasLag() || (!next && (scan.parts & End)))
        return {0, -1};
    return columns.Find(sweep.FindWithinLag(y, next ? 0 : 1));
}

void UprightScanner::ScanRow(
    double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    const float* const tops = scan.tops;
    const auto lowest = static_cast<float>(m_lowest);
    const auto lowestInRow = static_cast<float>(stretch.lowest);
    const auto highest = static_cast<float>(m_highest);
    const bool hasUpperSide = m_hasUpperSide;

    const auto [first, last] = FindMaterial(stretch, columns, scan);
    if (first > last)
        return;

    const auto findPlace = [](double time) { return time < 0 ? Place::Start : time < 1 ? Place::Between : Place::End; };
    // With an upper side, the two ends of a nail can belong to different parts, so all times pass
    // here and IsWanted decides for each nail. Without one, FindEnds gets the wanted times and no
    // such check follows.
    const Range times = hasUpperSide ? Range{-kFar, kFar} : GetTimes(scan.parts);
    const qdvUprightSweep::Row row = m_sweep.GetRow(y);
    Scan::Stretches bounds; // of what any nail can lose
    if (scan.isOneOfMany)
        bounds.Fill(lowest, highest);
    // Stands in for missing tops or bottoms, so that the loop below compares arrays in either
    // case.
    Scan::Stretches material; // of nails whose own bounds aren't known
    if (!tops || !scan.bottoms)
        material.Fill(scan.heights.first, scan.heights.last);
    Scan::Stretches lost;
    std::array<std::int32_t, GridColumns::kPadding> areMet;
    const bool mayBeLeft = scan.taken || scan.next; // to other steps, which remove the same
    qdvUprightSweep::Ends lows;
    qdvUprightSweep::Ends highs;
    const SI::Range<std::int32_t> later = FindLater(y, columns, scan);
    for (std::int32_t block = first, next; block <= last; block = next)
    {
        // Jumps over the later columns. With 10 to 19 later, blocks from 3 on end before 10; the
        // block at 10 is skipped and the next begins at 20.
        next = later.last + 1;
        if (block >= later.first && block < next)
            continue;
        const std::int32_t end = block < later.first ? std::min(last + 1, later.first) : last + 1;
        const std::int32_t count = std::min(end - block, GridColumns::kPadding);
        next = block + count;
        if ((tops && !IsAnyHigher(tops + block, count, lowestInRow)) ||
            (scan.isOneOfMany && scan.FindMaterial(block, count, bounds).count == 0))
            continue;
        m_sweep.FindEnds(row, columns.GetPlaces() + block, count, times, false, lows);
        if (hasUpperSide)
            m_sweep.FindEnds(row, columns.GetPlaces() + block, count, times, true, highs);
        const float* const starts = scan.bottoms ? scan.bottoms + block : material.lows.data();
        const float* const ends = tops ? tops + block : material.highs.data();
#pragma omp simd
        for (std::int32_t lane = 0; lane < count; ++lane)
        {
            const float low = std::max(static_cast<float>(lows.heights[lane]), lowest);
            const float high = hasUpperSide ? std::min(static_cast<float>(highs.heights[lane]), highest) : highest;
            lost.lows[lane] = low;
            lost.highs[lane] = high;
            // The comparisons are joined with & rather than &&, which keeps the loop free of
            // branches. A nail that is merely touched isn't met: a high of 5 misses material that
            // starts at 5.
            areMet[lane] = (low < ends[lane]) & (high > starts[lane]) & (low <= high);
        }
        for (std::int32_t lane = 0; lane < count; ++lane)
        {
            if (!areMet[lane] ||
                (hasUpperSide && !IsWanted(findPlace(lows.times[lane]), findPlace(highs.times[lane]), scan.parts)))
                continue;
            const std::int32_t column = block + lane;
            const float low = lost.lows[lane];
            const float high = lost.highs[lane];
            // These checks need a call or a lookup for each nail, so they come last and are left
            // out if no other step matters.
            if (mayBeLeft && (scan.IsTaken(column, low, high) || IsLeftToNext(scan, columns.GetPlace(column), y)))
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
} // namespace Verifier::SI
