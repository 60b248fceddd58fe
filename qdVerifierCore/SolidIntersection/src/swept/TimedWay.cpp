/*
 * Finds what nails lose to a solid whose derived class computes, by formula, when each nail is
 * lowest and highest. FindStretches narrows the rows to the columns worth a look, then ScanRow
 * computes them in blocks and appends a hit for each nail that passes the checks. The lows come
 * first, since the highs build on them. Where the formulas are only rough, each remaining nail is
 * corrected and checked again. A hit keeps its times, because GetNormal needs them later.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/TimedWay.h"

#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include <algorithm>

namespace Verifier::SI
{
void TimedWay::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    stretches.first.fill(scan.columns.first - GetOverlap());
    stretches.last.fill(scan.columns.last + GetOverlap());
    if (scan.next)
        scan.next->GetWay().KeepStart(stretches);
    KeepWanted(scan, stretches);
    // The stretches are widened after all narrowing, so that rounding in KeepStart or KeepWanted
    // loses no nail at the border.
    stretches.Replace(0, 0,
        [overlap = GetOverlap()](Range columns, double) {
            return Range{columns.first - overlap, columns.last + overlap};
        });
}

void TimedWay::ScanRow(
    double y, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    if (stretch.first > stretch.last)
        return;
    auto nails = FindMaterial(stretch, columns, scan);
    const auto& alike = scan.alike;
    // A stretch that begins among the followers must go back to the first alike column, the one
    // that carries the hit for all of them.
    if (nails.first > alike.first && nails.first <= alike.last)
        nails.first = alike.first;
    const auto toTime = [](double time) { return static_cast<float>(std::clamp(time, -1.0, 2.0)); };
    // A time slightly below 0 still counts as Between. With an overlap of 0.01, -0.005 gives
    // Between, -0.02 gives Start and 1 gives End.
    const auto findPlace = [overlap = m_timeOverlap](double time) {
        return time < -overlap ? Place::Start : time < 1 ? Place::Between : Place::End;
    };
    for (std::int32_t block = nails.first, next; block <= nails.last; block = next)
    {
        Passages passages;
        const std::int32_t last = block <= alike.first ? std::min(nails.last, alike.first) : nails.last;
        const std::int32_t count = std::min(last - block + 1, GridColumns::kPadding);
        // A block stops at the first alike column, and the next one begins behind the last. With
        // 10 to 20 alike, a block from 5 to 10 is followed by 21.
        next = block + count == alike.first + 1 ? alike.last + 1 : block + count;
        if (scan.isOneOfMany && !scan.HaveMaterial(block, count, m_lowest, m_highest))
            continue;
        ComputeLow(columns.GetPlaces() + block, y, count, passages);
        const auto getLow = [&](std::int32_t lane)
        { return static_cast<float>(std::max(passages.low[lane], m_lowest)); };
        std::int32_t lane = 0;
        // Leading nails that end below the solid are passed over, so that a block without others
        // never needs its highs. The first alike column stops this, as it has no top of its own.
        while (lane < count && block + lane != alike.first && !(getLow(lane) < scan.GetTop(block + lane)))
            ++lane;
        if (lane == count)
            continue;
        if (m_hasUpperSide)
            ComputeHigh(columns.GetPlaces() + block, y, count, passages);
        for (; lane < count; ++lane)
        {
            const std::int32_t column = block + lane;
            const std::int32_t followers = column == alike.first ? alike.last - alike.first : 0;
            float low = 0;
            float high = 0;
            // Reads the passages anew at each call, so a second call after Correct also refreshes
            // `low` and `high` for the hit.
            const auto isMet = [&]
            {
                low = getLow(lane);
                high = static_cast<float>(m_hasUpperSide ? std::min(passages.high[lane], m_highest) : m_highest);
                return low <= high &&
                       (followers > 0 ? !scan.IsTaken(column, low, high) : scan.HasMaterial(column, low, high));
            };
            if (!isMet() || (m_isRough && IsLeftToNext(scan, columns.GetPlace(column), y)))
                continue;
            if (m_isRough)
                Correct(columns.GetPlace(column), y, false, passages.lowTime[lane], passages.low[lane]);
            const Place lowPlace = findPlace(passages.lowTime[lane]);
            // Without Middle, the low place alone decides what is wanted, so the upper end needn't
            // be corrected first.
            if (!(scan.parts & Middle) && !IsWanted(lowPlace, lowPlace, scan.parts))
                continue;
            if (m_isRough)
                Correct(columns.GetPlace(column), y, true, passages.highTime[lane], passages.high[lane]);
            const Place highPlace = m_hasUpperSide ? findPlace(passages.highTime[lane]) : lowPlace;
            if (m_isRough && !isMet())
                continue;
            if (IsWanted(lowPlace, highPlace, scan.parts) &&
                (m_isRough || !scan.next || !IsLeftToNext(scan, columns.GetPlace(column), y)))
                hits.emplace_back(column, lowPlace, highPlace, low, high, toTime(passages.lowTime[lane]),
                    toTime(passages.highTime[lane]), followers);
        }
    }
}

SweptWay::Vector TimedWay::GetNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    return isUpper ? GetNormalAt({x, y, hit.highest}, hit.highTime, true)
                   : GetNormalAt({x, y, hit.lowest}, hit.lowTime, false);
}
} // namespace Verifier::SI
