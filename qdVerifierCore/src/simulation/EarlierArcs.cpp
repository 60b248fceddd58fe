/*
 * Finds out whether a move begins or ends where an earlier arc of the same tool has passed, and
 * returns the tolerance of arcs if so, otherwise 0. `FindFilmOfArcs` goes back through the moves,
 * and `Passes` picks out the two kinds of helix. The template below it compares radius and height
 * first, then the tool's position and axis at the matching times. The same tolerance serves for
 * the search and as the result.
 */
#include "qdVerifierCore/src/simulation/EarlierArcs.h"

#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/state/qdvMoveList.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "qdVerifierUtil/src/moves/qdvTurnPath.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Verifier
{
namespace
{
using Frame = qdvToolTrace::Frame;

bool AreSame(const Frame& a, const Frame& b, float tolerance)
{
    constexpr float kSameAxis = 1e-3f; // radians; programs are rounded
    // The axis has to agree too: a tool that comes to the same point with another tilt doesn't
    // count.
    return Length(a.position - b.position) <= tolerance && Length(a.GetAxis() - b.GetAxis()) <= kSameAxis;
}

/// Whether the tool comes to a place on an arc, other than its ends.
template <class GetDegrees>
bool Passes(const qdvHelixToolTrace& arc, const GetDegrees& getSweepAngle, const Frame& place, float tolerance)
{
    const Frame start = arc.GetStartPosition();
    const Frame end = arc.GetEndPosition();
    const VerifierUtil::qdvTurnPath path(arc.GetCenter(), arc.GetNormal(), start.position, "Verifier::Passes");
    // Coordinates around the axis of the arc, with the height counted from its start. The radius
    // may change on the way, so it is compared with a range.
    const auto [angle, radius, height] = path.GetCoordinates(place.position);
    const auto atEnd = path.GetCoordinates(end.position);
    const auto isBetween = [tolerance](float value, float a, float b)
    { return value >= std::min(a, b) - tolerance && value <= std::max(a, b) + tolerance; };
    // Without leaving out the ends, a move that merely continues an arc would count as passed by
    // it.
    if (!isBetween(radius, path.GetStartRadius(), atEnd.radius) || !isBetween(height, 0, atEnd.height) ||
        AreSame(place, start, tolerance) || AreSame(place, end, tolerance))
        return false;
    constexpr float kTurn = 2 * std::numbers::pi_v<float>;
    // Asked for only now, since most places fail the tests above and finding the angle may take
    // work.
    const float sweepAngle = getSweepAngle();
    const float sweep = std::abs(sweepAngle) * kTurn / 360;
    // Measures the angle in the direction of travel, so that both directions can be treated alike.
    const float first = sweepAngle < 0 ? -angle : angle;
    // A helix of several turns passes the same angle more than once, at different heights. For a
    // sweep of 720 degrees and a place at 30, it is compared at 30 and 390; a place at -90 begins
    // at 270. With no sweep the loop doesn't run, so nothing is divided by 0.
    for (float turned = first < 0 ? first + kTurn : first; turned < sweep; turned += kTurn)
        if (AreSame(place, arc.GetPositionAt(turned / sweep), tolerance))
            return true;
    return false;
}

bool Passes(const qdvToolTrace& trace, const Frame& place, float tolerance)
{
    return VisitToolTrace(
        trace,
        [&](const qdvTwoPointHelixToolTrace& arc)
        {
            return Passes(
                arc, [&arc] { return arc.MakeInterpolator().GetSweepAngle(); }, place, tolerance);
        },
        [&](const qdvSweepHelixToolTrace& arc)
        {
            return Passes(
                arc, [&arc] { return arc.GetSweepAngle(); }, place, tolerance);
        },
        [](const qdvToolTrace&) { return false; });
}
} // namespace

float FindFilmOfArcs(const qdvToolTrace& trace, std::int64_t tool, const qdvMoveList& moves, std::uint64_t next,
    const qdvWorkpiece& workpiece)
{
    constexpr std::uint64_t kFarthest = 1000; // moves to look back, or long programs would take ever more time
    const float film = ToolTraceUtil::GetArcTolerance(workpiece);
    const Frame start = trace.GetStartPosition();
    const Frame end = trace.GetEndPosition();
    // `i` is one more than the index of the move, so the unsigned count can stop at 0. For `next`
    // 5000 it looks at moves 4999 down to 4000. `next` may lie beyond the list, and the distance
    // still counts from there.
    for (std::uint64_t i = std::min(next, moves.GetCount()); i > 0 && next - i < kFarthest; --i)
    {
        const qdvToolMove& move = moves.GetMoveUnsafe(i - 1);
        const qdvAdditionalMoveParameters& options = move.GetParameters();
        // Rapid moves and those of other tools are passed over before the costlier comparison of
        // places.
        if (!options.isRapid && options.cutToolIndex == tool &&
            (Passes(move.GetTrace(), end, film) || Passes(move.GetTrace(), start, film)))
            return film;
    }
    return 0;
}
} // namespace Verifier
