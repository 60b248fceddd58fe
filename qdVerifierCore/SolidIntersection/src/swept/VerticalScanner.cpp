/*
 * Handles steps that move a solid up or down without turning it or shifting it noticeably
 * sideways. All nails then share the same places for their low and high ends, so ScanRow can
 * dismiss a whole row at once. For the others it takes what the solid covers as it stands and
 * stretches that by the path's heights. Nails that the next step removes as well are left to it.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/VerticalScanner.h"

#include "qdVerifierCore/SolidIntersection/src/swept/TurningAxis.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
bool VerticalScanner::IsVertical(const StraightStep& step)
{
    return !step.IsTurning() && std::hypot(step.to.x - step.from.x, step.to.y - step.from.y) <= kShortestPath;
}

void VerticalScanner::Set(const StraightStep& step, bool hasUpperSide)
{
    SetStep(step, hasUpperSide);
    m_motion = {step.passing, step.turning};
    // GetNormal passes this on; a step that begins exactly at the time 0 or 1 doesn't count.
    m_isOnPath = step.startTime > 0 && step.startTime < 1;
}

void VerticalScanner::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    StepScanner::FindStretches(scan, stretches);
    KeepShadow(scan, stretches);
    if (scan.next)
        scan.next->GetScanner().KeepStart(stretches);
}

void VerticalScanner::ScanRow(
    double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    // Going down, a nail is lowest at the end and highest at the start; going up, it is the
    // reverse. Without an upper side, both places are the same, so that the difference alone
    // doesn't make the nail part of the Middle.
    const Place low = m_end.z < m_start.z ? Place::End : Place::Start;
    const Place high = !m_hasUpperSide ? low : m_end.z > m_start.z ? Place::End : Place::Start;
    if (!IsWanted(low, high, scan.parts))
        return;
    const auto [lowest, highest] = MakeRange(m_start.z, m_end.z);
    const bool hasUpperSide = m_hasUpperSide; // copies let the compiler vectorize the loop
    const double ceiling = m_highest;
    ForBlocks(FindMaterial(stretch, columns, scan), scan.alike,
        [&](std::int32_t block, std::int32_t count)
        {
            NailIntervals covered; // by the solid, relative to its middle
            m_solid.GetIntervals(columns.GetPlaces() + block, m_start.x, y - m_start.y, count, covered);
            Scan::Stretches lost;
            const std::int32_t rounded = RoundUp(count);
#pragma omp simd
            for (std::int32_t lane = 0; lane < rounded; ++lane)
            {
                // If the solid covers -2 to 3 about its middle and sinks from 10 to 4, the nail
                // loses 2 to 13.
                lost.lows[lane] = static_cast<float>(covered.low[lane] + lowest);
                lost.highs[lane] = static_cast<float>(hasUpperSide ? covered.high[lane] + highest : ceiling);
            }
            const Scan::Lanes met = scan.FindMaterial(block, count, lost);
            const bool isNextTurning = scan.next && scan.next->GetScanner().IsTurning();
            NailIntervals atItsEnd; // the next step removes nails of which it covers as much at its end
            // Computed just for blocks with material; without any, the loop below doesn't read it.
            if (isNextTurning && met.count > 0)
                scan.next->GetScanner().IntersectAtEnd(columns.GetPlaces() + block, y, count, atItsEnd);
            for (const std::int32_t lane : met)
                if (isNextTurning ? atItsEnd.low[lane] > lost.lows[lane] || atItsEnd.high[lane] < lost.highs[lane]
                                  : !IsLeftToNext(scan, columns.GetPlace(block + lane), y))
                {
                    Hit& hit = hits.emplace_back(block + lane, low, high, lost.lows[lane], lost.highs[lane]);
                    hit.followers = scan.CountFollowers(block + lane);
                }
        });
}

StepScanner::Vector VerticalScanner::GetNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    const Vector point{x, y, isUpper ? hit.highest : hit.lowest};
    const Place place = isUpper ? hit.highPlace : hit.lowPlace;
    // Without turning, the surface is that of the solid standing at the start or the end, so the
    // point is taken relative to its middle there.
    if (m_motion.turning == Vector{})
        return m_solid.GetNormal(point - (place == Place::Start ? m_start : m_end), isUpper);
    const qdvConvexSolid& solid = m_solid.GetSolid();
    const Vector pivot = m_start + GetAxis() * solid.GetPivot();
    // The tolerance includes the accuracy of turns, because the ends of intervals are no more
    // exact than that while a solid turns.
    return qdvTiltedSolid::GetSweptNormal(
        solid, GetAxis(), point - pivot, m_motion, isUpper, m_isOnPath, GetOverlap() + GetTurnAccuracy(solid));
}
} // namespace Verifier::SI
