#include "qdVerifierCore/src/engagement/qdvAngleSet.h"

#include <cmath>

namespace Verifier
{
void qdvAngleSet::Add(float middle, float width)
{
    if (!(width < kFullTurn))
    {
        m_free.clear();
        return;
    }
    float from = std::fmod(middle - width / 2, kFullTurn);
    if (from < 0)
        from += kFullTurn;
    const float to = from + width;
    RemoveRangeFromIntervals(m_free, from, to);
    RemoveRangeFromIntervals(m_free, 0, to - kFullTurn);
}

qdvAngleSet::Ranges qdvAngleSet::GetRanges() const
{
    Ranges ranges;
    float from = 0;
    for (const Interval& free : m_free)
    {
        if (from < free.start)
            ranges.emplace_back(from, free.start);
        from = free.end;
    }
    if (from < kFullTurn)
        ranges.emplace_back(from, kFullTurn);
    return ranges;
}

float qdvAngleSet::GetShare() const
{
    float free = 0;
    for (const Interval& interval : m_free)
        free += interval.end - interval.start;
    return 1 - free / kFullTurn;
}
} // namespace Verifier
