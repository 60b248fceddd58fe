/*
 * Tells which nails a ball mill cuts on a step, at which heights and at what times. GetRows and
 * FindStretches limit rows and columns by the times at which the mill passes the nails, and
 * ScanRow tests what is left in blocks, with cheap checks before costly ones. The hits carry
 * heights and times, from which GetNormal later computes the surface's direction, so m_sweep must
 * still describe the same step then.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/BallMillWay.h"

#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include <algorithm>

namespace Verifier::SI
{
void BallMillWay::Set(const StraightStep& step, bool hasUpperSide)
{
    SetStep(step, hasUpperSide);
    const qdvConvexSolid::Wall& ball = m_solid.GetSolid().GetWalls().front();
    const Vector toCenter = GetAxis() * ball.centerHeight;
    const double shaft = m_solid.GetSolid().GetHalfHeight() - ball.centerHeight;
    m_sweep.SetWay(ball.arcRadius, shaft, GetAxis(), step.from + toCenter, step.to + toCenter, step.turn);
}

SweptWay::Range BallMillWay::GetRows(const Scan& scan) const
{
    // The base class's rows are only narrowed further, by the times that the wanted parts of the
    // step allow.
    Range rows = SweptWay::GetRows(scan);
    Keep(rows, m_sweep.FindRows(scan.columns, GetTimes(scan.parts), GetSide(scan)));
    return rows;
}

void BallMillWay::KeepStart(RowStretches& stretches) const
{
    m_sweep.KeepTimes(stretches, GetTimes(Start), Side::Low);
}

void BallMillWay::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    stretches.first.fill(scan.columns.first - GetOverlap());
    stretches.last.fill(scan.columns.last + GetOverlap());
    if (scan.next)
        scan.next->GetWay().KeepStart(stretches);
    m_sweep.KeepTimes(stretches, GetTimes(scan.parts), GetSide(scan));
    if (scan.parts == Middle && m_hasUpperSide)
        m_sweep.DropHeldByEnds(stretches, scan.ceiling, m_overlap);
    m_sweep.KeepReached(stretches, scan.heights.last);
    stretches.Replace(0, 0,
        [overlap = GetOverlap()](Range columns, double) {
            return Range{columns.first - overlap, columns.last + overlap};
        });
}

void BallMillWay::ScanRow(
    double y, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    if (stretch.first > stretch.last)
        return;
    // Times far off the step are limited to -1 and 2, which still lie outside 0 to 1 and so keep
    // telling before from after.
    const auto toTime = [](double time) { return static_cast<float>(std::clamp(time, -1.0, 2.0)); };
    const auto findPlace = [overlap = GetOverlap() / std::max(m_sweep.GetLength(), GetOverlap())](double time) {
        // A time of exactly 1 belongs to the end, while times just below 0, within the overlap,
        // still count as between. With an overlap of 0.01 and a length of 10, -0.0005 is between
        // and -0.002 is at the start.
        return time < -overlap ? Place::Start : time < 1 ? Place::Between : Place::End;
    };
    Scan::Stretches bounds;
    bounds.Fill(m_lowest, m_highest);
    ForBlocks(FindMaterial(y, stretch, columns, scan, {-kFar}, {kFar}), scan.alike,
        [&](std::int32_t block, std::int32_t count)
        {
            // A first test with the whole range of heights spares the formulas for blocks without
            // material there.
            if (scan.isOneOfMany && scan.FindMaterial(block, count, bounds).count == 0)
                return;
            qdvBallSweep::Passages passages;
            m_sweep.ComputeLow(columns.GetPlaces() + block, y, count, passages);
            const auto getLow = [&](std::int32_t lane)
            { return static_cast<float>(std::max(passages.low[lane], m_lowest)); };
            std::int32_t lane = 0;
            while (lane < count && !(getLow(lane) < scan.GetTop(block + lane)))
                ++lane;
            if (lane == count)
                return;
            // Without an upper side, everything above the lower surface counts as lost, up to
            // m_highest.
            if (m_hasUpperSide)
                m_sweep.ComputeHigh(columns.GetPlaces() + block, y, count, passages);
            else
                passages.high.fill(m_highest);
            Scan::Stretches lost;
            for (std::int32_t i = 0; i < count; ++i)
            {
                lost.lows[i] = getLow(i);
                lost.highs[i] = static_cast<float>(std::min(passages.high[i], m_highest));
            }
            for (const std::int32_t lane : scan.FindMaterial(block, count, lost))
            {
                const std::int32_t column = block + lane;
                const Place lowPlace = findPlace(passages.lowTime[lane]);
                const Place highPlace = m_hasUpperSide ? findPlace(passages.highTime[lane]) : lowPlace;
                if (IsWanted(lowPlace, highPlace, scan.parts) && !IsLeftToNext(scan, columns.GetPlace(column), y))
                    hits.emplace_back(column, lowPlace, highPlace, lost.lows[lane], lost.highs[lane],
                        toTime(passages.lowTime[lane]), toTime(passages.highTime[lane]), scan.CountFollowers(column));
            }
        });
}

SweptWay::Vector BallMillWay::GetNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    // The point is rebuilt from the nail's X and Y and the height in the hit, so nothing has to be
    // scanned again.
    return isUpper ? m_sweep.GetNormal({x, y, hit.highest}, hit.highTime, true)
                   : m_sweep.GetNormal({x, y, hit.lowest}, hit.lowTime, false);
}
} // namespace Verifier::SI
