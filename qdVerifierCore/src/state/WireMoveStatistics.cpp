/*
 * Sums up the moves of an endless wire in a few flags: how far it tilted, whether another kind of
 * tool moved, and whether it ran around a circle too small for the precision. Each move is judged
 * only by its start and end positions. The last three ends are kept, and a fourth is tested
 * against the circle through them, so `SetStockGeometry` has to come before the moves.
 */
#include "qdVerifierCore/src/state/WireMoveStatistics.h"

#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using Frame = MATH::Frame<float>;
using Point2d = cadcam::qdTPoint2d<float>;

/// The diameter of the wire, if the tool only consists of an endless one.
std::optional<float> FindWireDiameter(const qdvTool& tool)
{
    if (tool.GetElements().size() != 1)
        return std::nullopt;
    const auto* const wire =
        dynamic_cast<const cadcam::qdWireSolidDefinition<double>*>(&tool.GetElements().front().GetSolid());
    if (!wire || !wire->HasInfiniteLength())
        return std::nullopt;
    return static_cast<float>(wire->GetWireDiameter());
}

/// The point of the wire at a height. For a horizontal wire, its position.
Point2d GetWirePointAt(const Frame& frame, float height)
{
    const auto axis = frame.GetAxis();
    // Follows the axis to the height: from the origin along (0.6, 0, 0.8), height 4 gives t = 5
    // and the point (3, 0). The limit avoids dividing by almost zero.
    const float t = std::abs(axis.z) > 1e-6f ? (height - frame.position.z) / axis.z : 0;
    return {frame.position.x + t * axis.x, frame.position.y + t * axis.y};
}
} // namespace

void WireMoveStatistics::SetStockGeometry(float precision, const cadcam::qd3dBoundingBox<float>& stockBox)
{
    m_precision = precision;
    m_bottomZ = stockBox.GetMinimum().z;
    m_topZ = stockBox.GetMaximum().z;
}

void WireMoveStatistics::Reset()
{
    WireMoveStatistics fresh;
    fresh.m_precision = m_precision;
    fresh.m_bottomZ = m_bottomZ;
    fresh.m_topZ = m_topZ;
    *this = fresh;
}

void WireMoveStatistics::AddMove(const qdvToolTrace& trace, const qdvTool& tool)
{
    if (m_flags.otherMoveSeen)
        return;
    const auto wireDiameter = FindWireDiameter(tool);
    if (!wireDiameter)
    {
        m_flags.otherMoveSeen = true;
        return;
    }

    constexpr float kStrongTilt = 0.45f;
    const Frame start = trace.GetStartPosition();
    const Frame end = trace.GetEndPosition();
    // The less upright end counts. For an axis of length 1, only an exactly vertical wire reaches
    // 1, and values below 0.45 mean a tilt of more than about 63 degrees. Neither flag returns to
    // its initial value with later moves.
    const float upright = std::min(std::abs(start.GetAxis().z), std::abs(end.GetAxis().z));
    m_flags.wireMoveSeen = true;
    m_flags.alwaysVertical &= upright >= 1;
    m_flags.stronglyTilted |= upright < kStrongTilt;
    if (!m_flags.stronglyTilted)
        FindSmallCircle(start, end, *wireDiameter);
}

void WireMoveStatistics::FindSmallCircle(const Frame& start, const Frame& end, float wireDiameter)
{
    // A precision of 0 turns the search off. A move that ends where the last one did is skipped,
    // as a repeated point defines no circle.
    if (m_precision == 0 || m_flags.smallCircleDetected || m_lastEnds[0] == end)
        return;
    if (m_lastEnds[2])
    {
        // Both heights are tried, because a tilted wire can draw a small circle at one side of the
        // stock and a large one at the other. A gap between moves starts the collection again with
        // this end.
        if (m_lastEnds[0] == start)
            m_flags.smallCircleDetected =
                ContinuesSmallCircle(end, m_bottomZ, wireDiameter) || ContinuesSmallCircle(end, m_topZ, wireDiameter);
        else
            m_lastEnds = {};
    }
    m_lastEnds = {end, m_lastEnds[0], m_lastEnds[1]};
}

bool WireMoveStatistics::ContinuesSmallCircle(const Frame& end, float height, float wireDiameter) const
{
    const Point2d newest = GetWirePointAt(*m_lastEnds[0], height);
    const Point2d toMiddle = GetWirePointAt(*m_lastEnds[1], height) - newest;
    const Point2d toOldest = GetWirePointAt(*m_lastEnds[2], height) - newest;
    // Twice the signed area of the triangle of the three points. Near zero they lie on a line or
    // coincide, and there is no circle.
    const float cross = toOldest.y * toMiddle.x - toMiddle.y * toOldest.x;
    if (std::abs(cross) <= 1e-6f)
        return false;

    const float middleSquare = Dot(toMiddle, toMiddle);
    const float oldestSquare = Dot(toOldest, toOldest);
    const Point2d between = toOldest - toMiddle;
    // The circumscribed circle: with the newest point at (0, 0), the middle at (2, 0) and the
    // oldest at (0, 2), cross is 4 and this gives 8 * 4 * 4 / 16 = 8. The opposite point is then
    // (2, 2).
    const float diameterSquare = Dot(between, between) * oldestSquare * middleSquare / (cross * cross);
    if (!(diameterSquare > 1e-6f))
        return false;

    // The last three ends define a circle. The new end continues it if it is close to the newest one: then its distance
    // from the opposite point of the circle is nearly the diameter.
    const Point2d opposite = newest + Point2d{toOldest.y * middleSquare - toMiddle.y * oldestSquare,
                                          toMiddle.x * oldestSquare - toOldest.x * middleSquare} /
                                          cross;
    const Point2d way = GetWirePointAt(end, height) - opposite;
    const float closeness = Dot(way, way) / diameterSquare;
    // On the circle itself, an end 60 degrees further gives a closeness of 0.75 and passes, while
    // 90 degrees gives 0.5 and fails. The last condition limits the core that the wire leaves
    // standing: with precision 0.1 and a wire of 0.25, the circle must be smaller than 0.55.
    return closeness > 0.69f && closeness < 1.44f && 3 * m_precision > std::sqrt(diameterSquare) - wireDiameter;
}
} // namespace Verifier
