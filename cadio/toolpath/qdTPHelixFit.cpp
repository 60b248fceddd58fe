/*
 * Keeps a row of moves on a helix. The helix is given, or made from an axis and a bulge between
 * the start move and the last move. New moves pass through InsertMoveOnHelix, which compares them
 * with what the helix and its two end moves predict. The last move is part of that prediction, so
 * the row must not be empty.
 */
#include "cadio/toolpath/qdTPHelixFit.h"

#include "cadio/moves/CombineMoves.h"
#include "cadio/moves/MovesExactlyEqual.h"
#include "foundation/Require.h"
#include "qdVerifierGeom/qdTPlane3d.h"
#include "qdverifiermath/MATH.h"
#include "qdverifiermath/Rounding.h"

#include <cmath>
#include <iterator>
#include <numbers>

namespace cadcam
{
namespace
{
using Moves = qdTPSectionFit::Moves;
using Vector = qdTPoint3d<double>;

// Returns its argument, so that the check can run inside an initializer, before back() is called
// on the list.
const Moves& RequireMoves(const Moves& moves)
{
    misc::Require(!moves.empty(),
        "cadcam::qdTPHelixFit::qdTPHelixFit: Invalid helix fit parameters, empty list of points is not allowed");
    return moves;
}

qdTPHelixFit::Helix MakeHelix(const Vector& start, const Vector& end, const Vector& axis, double bulge)
{
    // The arc starts at the origin: far away, rounding would lift its end out of the plane.
    const Vector way = end - start;
    const qdTPlane3d<double> plane(axis, {});
    const geoDef::qdTArcCircle<double> arc = geoDef::MakeArcFromBulge({}, plane.Project(way), plane.normal, bulge);
    // The rise is spread evenly over the turn: a height of 10 over a sweep of pi gives about 3.18
    // per radian.
    const qdTPHelixFit::Helix helix = geoDef::MakeHelixFromArc(arc, Dot(plane.normal, way) / arc.GetBase().sweepAngle);
    helix.GetCoordSystem()->SetOrigin(start + helix.GetCoordSystem()->GetOrigin());
    return helix;
}

/// How far the helix has turned when it passes the point, which is in its own coordinates.
double GetAngle(const Vector& point, double sweepAngle)
{
    // A negative sweep mirrors y, so that the angle grows along the way of the helix. For a sweep
    // of -pi, the point (0, -1) gives pi / 2 and returns -pi / 2. Angles just below zero stay
    // there, as a start point with a rounding error would otherwise seem almost a full turn away.
    const double direction = std::copysign(1, sweepAngle);
    const double angle = std::atan2(direction * point.y, point.x);
    return direction * (angle < -kRounding ? angle + 2 * std::numbers::pi : angle);
}
} // namespace

qdTPHelixFit::qdTPHelixFit(
    const MovePointer& startMove, const Helix& helix, const Tolerance& tolerance, const Moves& moves)
    : qdTPSectionFit(RequireMoves(moves)), m_startMove(CopyMove(startMove)), m_helix(helix), m_tolerance(tolerance)
{
}

qdTPHelixFit::qdTPHelixFit(const MovePointer& startMove, const qdTPoint3d<double>& axis, double bulge,
    const Tolerance& tolerance, const Moves& moves)
    : qdTPHelixFit(startMove,
          MakeHelix(startMove->GetPosition(), RequireMoves(moves).back()->GetPosition(), axis, bulge), tolerance, moves)
{
}

misc::qdAutoPointer<qdTPSectionFit> qdTPHelixFit::DeepCopy() const
{
    // The coordinate system is held by pointer and needs a clone of its own. The constructor
    // copies the start move.
    const Helix helix(m_helix.GetBase(), m_helix.GetCoordSystem()->Clone(), m_helix.GetLink());
    return misc::MakeAutoPointer<qdTPHelixFit>(m_startMove, helix, m_tolerance, CopyMoves());
}

void qdTPHelixFit::AddMoveAtEnd(const MovePointer& move)
{
    // With fewer than two moves there is no place between the ends, and the position given here is
    // refused.
    InsertMoveOnHelix(begin() == end() ? end() : std::prev(end()), move);
}

void qdTPHelixFit::AddMoveAtBeginning(const MovePointer& move)
{
    InsertMoveOnHelix(begin() == end() ? end() : std::next(begin()), move);
}

auto qdTPHelixFit::InsertMoveOnHelix(Position position, const MovePointer& move) -> Position
{
    // This comes first because std::prev below needs a move before the position. In the next
    // check, the comparison with end() must likewise precede the access to *position.
    misc::Require(position != begin(),
        "cadcam::qdTPHelixFit::InsertMove: Moves can not be inserted before the first move of the helix");
    const auto isHalfwayOnHelix = [&](const MovePointer& neighbour) {
        return IsOnHelix(*InterpolateMove(1, 2, {neighbour, move}));
    };
    misc::Require(
        position != end() && IsOnHelix(*move) && isHalfwayOnHelix(*std::prev(position)) && isHalfwayOnHelix(*position),
        "cadcam::qdTPHelixFit::InsertMove: Move insertion does not approximate anymore to the helix parameters");
    return InsertMove(position, move);
}

bool qdTPHelixFit::IsOnHelix(const qdCNCMove& move) const
{
    const double sweepAngle = m_helix.GetBase().sweepAngle;
    const double angle = GetAngle(m_helix.GetCoordSystem()->ProjectOnAxes(move.GetPosition()), sweepAngle);
    // The expected move lies between the two end moves in proportion to the angle: pi / 2 of a
    // sweep of pi is halfway. Its position then comes from the helix, as the interpolated one
    // would lie off the curve.
    const MovePointer expected = InterpolateMove(angle, sweepAngle, {m_startMove, *std::prev(end())});
    expected->SetPosition(m_helix.GetPoint(angle));
    return MovesExactlyEqual(*expected, move, m_tolerance.distance, MATH::CosDeg(m_tolerance.angle));
}
} // namespace cadcam
