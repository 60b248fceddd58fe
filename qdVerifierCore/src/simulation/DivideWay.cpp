/*
 * Splits the way of a tool in time. `FollowTurn` replaces a turning way by short pieces of equal
 * duration, `DivideWay` looks for the times at which the movement along the axis changes its sign,
 * and `GetStretch` cuts out what lies between two such times. Times are shares of the whole way,
 * and a piece's index plus the time on it, divided by the number of pieces, gives such a share.
 */
#include "qdVerifierCore/src/simulation/DivideWay.h"

#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

namespace Verifier::qdvMoveSimulation
{
namespace
{
/// How far the tool would go along its axis, if that stood all the way as it does at a time.
float GetRise(const qdvGeneralLinearToolTrace& piece, float time)
{
    return Dot(piece.GetMoveVector(), piece.GetPositionAt(time).GetAxis());
}

/// When a turning axis stands square to the way, if it does.
float FindLevelTime(const qdvGeneralLinearToolTrace& piece)
{
    const float first = GetRise(piece, 0);
    float before = 0;
    // Without a change of sign between the ends the interval is empty, the loop doesn't run, and
    // the result is 0.
    float after = first * GetRise(piece, 1) < 0 ? 1 : 0;
    constexpr float kAccuracy = 1e-6f;
    // Halves the interval, about 20 times; `before` stays on the side where the rise has the sign
    // it began with.
    while (after - before > kAccuracy)
    {
        const float middle = std::midpoint(before, after);
        (first * GetRise(piece, middle) > 0 ? before : after) = middle;
    }
    return before;
}
} // namespace

std::vector<float> DivideWay(const std::vector<qdvGeneralLinearToolTrace>& pieces)
{
    constexpr float kLevel = 1e-5f;
    std::vector<float> ends{0};
    float lastRise = 0; ///< the last that wasn't level
    for (std::size_t i = 0; i < pieces.size(); ++i)
        for (const auto& [time, rise] :
            {std::pair(0.f, GetRise(pieces[i], 0)), std::pair(FindLevelTime(pieces[i]), GetRise(pieces[i], 1))})
        {
            // Level stretches leave `lastRise` alone, so down, level, up still counts as one turn,
            // placed where the tool begins to rise.
            if (std::abs(rise) <= kLevel)
                continue;
            // If the second of two pieces turns from down to up at its middle, this adds (1 + 0.5)
            // / 2 = 0.75, and the result is 0, 0.75, 1. At first `lastRise` is 0, so the first
            // rise never divides.
            if (rise * lastRise < 0)
                ends.push_back((static_cast<float>(i) + time) / static_cast<float>(pieces.size()));
            lastRise = rise;
        }
    if (ends.size() == 1)
        return {};
    ends.push_back(1);
    return ends;
}

std::vector<qdvGeneralLinearToolTrace> FollowTurn(const qdvGeneralLinearToolTrace& way)
{
    constexpr float kLongest = 0.1f; // radians
    const auto from = way.GetStartPosition().GetAxis();
    const auto to = way.GetEndPosition().GetAxis();
    const float angle = std::atan2(Length(Cross(from, to)), Dot(from, to));
    // Also keeps an angle of 0 away from the division by it below.
    if (angle < kLongest || qdDebugSettings::GetSweepDistInterpolation() != 1) // or it turns evenly
        return {way};
    // An angle of 0.25 makes 3 pieces, each shorter in time than the way by that factor.
    const int count = 1 + static_cast<int>(angle / kLongest);
    std::vector<qdvGeneralLinearToolTrace> pieces;
    auto last = way.GetStartPosition();
    for (int i = 1; i <= count; ++i)
    {
        const float time = static_cast<float>(i) / count;
        // The direction to a point on the chord, as a share of the angle. For a right angle, the
        // first quarter of the time turns the axis by 0.2 of it, the second by 0.3. The position
        // still moves evenly with `time`.
        const float turned = std::atan2(time * std::sin(angle), 1 - time + time * std::cos(angle)) / angle;
        // The last piece takes the end as given, so that rounding can't move it.
        const qdvToolTrace::Frame next =
            i == count ? way.GetEndPosition()
                       : qdvToolTrace::Frame{way.GetPositionAt(time).position, way.GetPositionAt(turned).rotation};
        pieces.emplace_back(last, next);
        last = next;
    }
    return pieces;
}

qdvMoveIntersection::LinearizedToolTrace GetStretch(
    const qdvMoveIntersection::LinearizedToolTrace& way, float start, float end)
{
    qdvMoveIntersection::LinearizedToolTrace stretch{{}, way.deviation, way.interval};
    stretch.interval.Restrict(start, end);
    const std::size_t count = way.segments.size();
    const float from = start * static_cast<float>(count);
    const float to = end * static_cast<float>(count);
    // A start of 1 would lead past the last segment. There must be at least one segment, or `count
    // - 1` wraps round.
    std::size_t i = std::min(static_cast<std::size_t>(from), count - 1);
    do
    {
        // Turns a time counted in segments into a share of segment `i`. Of 4 segments, the stretch
        // from 0.375 to 0.75 runs from 1.5 to 3: the second half of segment 1 and all of segment
        // 2.
        const auto getFrame = [&](float time)
        { return way.segments[i].GetPositionAt(std::clamp(time - static_cast<float>(i), 0.f, 1.f)); };
        stretch.segments.emplace_back(getFrame(from), getFrame(to));
    } while (++i < count && static_cast<float>(i) < to);
    return stretch;
}
} // namespace Verifier::qdvMoveSimulation
