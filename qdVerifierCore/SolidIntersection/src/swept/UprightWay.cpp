/*
 * Finds what nails lose to a solid with its axis parallel to them, on one way, by the formulas of
 * the sweep. Set prepares the sweep for all other methods. FindStretches limits the columns of
 * each row by the wanted times and the next way, and ScanRow tests these nails in blocks, from the
 * cheapest check to the dearest. Each hit stores how the surfaces rise, from which GetNormal gets
 * its result without computing the place again.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/UprightWay.h"

#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include <algorithm>

namespace Verifier::SI
{
void UprightWay::Set(const StraightStep& step, bool hasUpperSide)
{
    SetStep(step, hasUpperSide);
    m_sweep.SetWay(m_solid.GetSolid(), step.axis, step.from, step.to, hasUpperSide);
}

SweptWay::Range UprightWay::GetRows(const Scan& scan) const
{
    const UprightWay* const next = scan.next ? scan.next->FindUpright() : nullptr;
    // The range is empty, with its first row behind its last, if the next way takes all nails
    // anyway.
    return next && m_sweep.LeavesAllTo(next->m_sweep) ? Range{kFar, -kFar} : SweptWay::GetRows(scan);
}

void UprightWay::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    stretches.first.fill(scan.columns.first - kOverlap);
    stretches.last.fill(scan.columns.last + kOverlap);
    m_sweep.KeepTimes(stretches, GetTimes(scan.parts));
    if (scan.next)
        scan.next->GetWay().KeepStart(stretches);
}

void UprightWay::ScanRow(
    double y, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    if (stretch.first > stretch.last)
        return;
    // A top exactly at the lowest height isn't reached, as such a nail has nothing to lose.
    const auto isReached = [lowest = static_cast<float>(m_lowest)](float top) { return top > lowest; };
    auto [first, last] = columns.Find(stretch);
    // Both ends of the row are trimmed as far as the nails are too short. If that leaves none,
    // `first` passes `last`.
    while (scan.tops && first <= last && !isReached(scan.tops[first]))
        ++first;
    while (scan.tops && first <= last && !isReached(scan.tops[last]))
        --last;
    if (first > last)
        return;
    const auto highest = static_cast<float>(m_highest);
    const auto ceiling = static_cast<float>(scan.heights.last);
    const auto floor = static_cast<float>(scan.heights.first);
    const auto findPlace = [](double time) { return time < 0 ? Place::Start : time < 1 ? Place::Between : Place::End; };
    // With an upper side, times aren't limited here, since IsWanted needs the true places of both
    // ends further down.
    const Range times = m_hasUpperSide ? Range{-kFar, kFar} : GetTimes(scan.parts);
    const qdvUprightSweep::Row row = m_sweep.GetRow(y);
    qdvUprightSweep::Ends lows;
    qdvUprightSweep::Ends highs;
    for (std::int32_t block = first; block <= last; block += GridColumns::kPadding)
    {
        const std::int32_t count = std::min(last - block + 1, GridColumns::kPadding);
        if (scan.tops && std::none_of(scan.tops + block, scan.tops + block + count, isReached))
            continue;
        m_sweep.FindEnds(row, columns.GetPlaces() + block, count, times, false, lows);
        if (m_hasUpperSide)
            m_sweep.FindEnds(row, columns.GetPlaces() + block, count, times, true, highs);
        for (std::int32_t lane = 0; lane < count; ++lane)
        {
            const std::int32_t column = block + lane;
            const auto low = static_cast<float>(std::max(lows.heights[lane], m_lowest));
            // Without known tops, the upper limit of the scan's heights serves for every nail. The
            // negated form also rejects a low that isn't a number.
            if (!(low < (scan.tops ? scan.tops[column] : ceiling)))
                continue;
            const float high = m_hasUpperSide ? std::min(static_cast<float>(highs.heights[lane]), highest) : highest;
            // Limiting both ends to the solid's heights can turn them round: a low raised to 3
            // with a high of 2 means that nothing is lost.
            if (low > high || !(high > (scan.bottoms ? scan.bottoms[column] : floor)))
                continue;
            if (m_hasUpperSide && !IsWanted(findPlace(lows.times[lane]), findPlace(highs.times[lane]), scan.parts))
                continue;
            if (IsLeftToNext(scan, columns.GetPlace(column), y))
                continue;
            Hit& hit = hits.emplace_back();
            hit.column = column;
            hit.lowest = low;
            hit.highest = high;
            hit.lowRise = lows.GetRise(lane);
            if (m_hasUpperSide)
                hit.highRise = highs.GetRise(lane);
        }
    }
}

SweptWay::Vector UprightWay::GetNormal(const Hit& hit, double, double, bool isUpper) const
{
    // The rise at the upper end is set by ScanRow just for ways with an upper side.
    return Vector((isUpper ? hit.highRise : hit.lowRise).GetNormal(isUpper));
}
} // namespace Verifier::SI
