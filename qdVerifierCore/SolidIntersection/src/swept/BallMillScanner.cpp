/*
 * Finds where a step of a ball mill cuts nails, row by row. Set describes the step by the path of
 * the ball's centre. FindStretches then narrows each row to the columns that matter, and ScanRow
 * computes heights for blocks of nails and adds the hits. Both read what Set leaves in m_sweep, so
 * it has to run first.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/BallMillScanner.h"

#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include <algorithm>

namespace Verifier::SI
{
void BallMillScanner::Set(const StraightStep& step, bool hasUpperSide)
{
    SetStep(step, hasUpperSide);
    const qdvConvexSolid::Wall& ball = m_solid.GetSolid().GetWalls().front();
    const Vector toCenter = GetAxis() * ball.centerHeight;
    // Distance from the ball's centre to the mill's upper end, both measured along the axis from
    // the solid's middle: 50 and -44 give 94.
    const double shaft = m_solid.GetSolid().GetHalfHeight() - ball.centerHeight;
    m_sweep.SetPath(ball.arcRadius, shaft, GetAxis(), step.from + toCenter, step.to + toCenter, step.turn);
}

void BallMillScanner::KeepStart(RowStretches& stretches) const
{
    // For a turning mill, the formula gives the times only approximately.
    m_sweep.KeepTimes(stretches, {-kFar, m_isTurning ? 0.5 : 0}, m_isTurning ? Side::Both : Side::Low);
}

void BallMillScanner::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    StepScanner::FindStretches(scan, stretches);
    if (scan.next)
        scan.next->GetScanner().KeepStart(stretches);
    m_sweep.KeepTimes(stretches, GetTimes(scan.parts), GetSide(scan));
    if (scan.parts == Middle && m_hasUpperSide && !m_isTurning)
        m_sweep.DropHeldByEnds(stretches, scan.ceiling);
    m_sweep.KeepReached(stretches, scan.heights.last);
    // The widening by the overlap comes after all narrowing, which could otherwise cut it off
    // again. With an overlap of 0.5, columns 10 to 20 become 9.5 to 20.5.
    stretches.Replace(0, 0,
        [overlap = GetOverlap()](Range columns, double) {
            return Range{columns.first - overlap, columns.last + overlap};
        });
}

void BallMillScanner::ScanRow(
    double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    // The overlap becomes a share of the path. If the path is shorter than the overlap, the
    // divisor is the overlap itself, which keeps the share from growing beyond 1 on very short
    // paths.
    const auto findPlace = [overlap = GetOverlap() / std::max(m_sweep.GetLength(), GetOverlap())](double time) {
        return time < -overlap ? Place::Start : time < 1 ? Place::Between : Place::End;
    };
    Scan::Stretches bounds;
    bounds.Fill(m_lowest, m_highest);
    ForBlocks(FindMaterial(stretch, columns, scan), scan.alike,
        [&](std::int32_t block, std::int32_t count)
        {
            if (scan.isOneOfMany && scan.FindMaterial(block, count, bounds).count == 0)
                return;
            qdvBallSweep::Passages passages;
            m_sweep.ComputeLow(columns.GetPlaces() + block, y, count, passages);
            const auto getLow = [&](std::int32_t lane)
            { return static_cast<float>(std::max(passages.low.heights[lane], m_lowest)); };
            // If the mill's lower surface stays at or above the tops of all nails in the block,
            // nothing is cut, and the upper side need not be computed.
            std::int32_t lane = 0;
            while (lane < count && !(getLow(lane) < scan.GetTop(block + lane)))
                ++lane;
            if (lane == count)
                return;
            if (m_hasUpperSide)
                m_sweep.ComputeHigh(columns.GetPlaces() + block, y, count, passages);
            else
                passages.high.heights.fill(m_highest);
            Scan::Stretches lost;
            for (std::int32_t i = 0; i < count; ++i)
            {
                lost.lows[i] = getLow(i);
                lost.highs[i] = static_cast<float>(std::min(passages.high.heights[i], m_highest));
            }
            const Scan::Lanes met = scan.FindMaterial(block, count, lost);
            if (met.count == 0)
                return;
            // Slopes go only into hits, so they wait until some nail of the block is known to lose
            // material.
            m_sweep.FindRises(columns.GetPlaces() + block, y, count, false, passages.low);
            if (m_hasUpperSide)
                m_sweep.FindRises(columns.GetPlaces() + block, y, count, true, passages.high);
            for (const std::int32_t lane : met)
            {
                const std::int32_t column = block + lane;
                const Place lowPlace = findPlace(passages.low.times[lane]);
                const Place highPlace = m_hasUpperSide ? findPlace(passages.high.times[lane]) : lowPlace;
                if (IsWanted(lowPlace, highPlace, scan.parts) && !IsLeftToNext(scan, columns.GetPlace(column), y))
                    hits.emplace_back(column, lowPlace, highPlace, lost.lows[lane], lost.highs[lane], 0.0f, 0.0f,
                        scan.CountFollowers(column), -kFarthest, passages.low.GetRise(lane),
                        m_hasUpperSide ? passages.high.GetRise(lane) : qdvUprightSweep::Rise{});
            }
        });
}
} // namespace Verifier::SI
