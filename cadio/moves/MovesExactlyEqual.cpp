/*
 * Compares two moves by kind, then by position and direction, and for six-axis moves also by side.
 */
#include "cadio/moves/MovesExactlyEqual.h"

#include "cadio/moves/qd6axMove.h"
#include "cadio/moves/qdMoveTypeVisitor.h"
#include "qdverifiermath/TVector3.h"

namespace cadcam
{
namespace
{
using Verifier::math::AreDirectionsClose;
using Point = qdCNCMove::Point;

qdMoveType GetComparedType(const qdCNCMove& move)
{
    qdMoveTypeVisitor visitor;
    move.AcceptVisitor(visitor);
    // A marked move may equal a plain five-axis one.
    return visitor.GetType() == qdMoveType::MarkedFiveAxis ? qdMoveType::FiveAxis : visitor.GetType();
}
} // namespace

bool MovesExactlyEqual(const qdCNCMove& a, const qdCNCMove& b, double positionTolerance, double directionCosine)
{
    const qdMoveType type = GetComparedType(a);
    if (type != GetComparedType(b))
        return false;
    const Point offset = b.GetPosition() - a.GetPosition();
    // Squares spare the root. The test is strict, so a tolerance of 0 rejects even identical
    // positions.
    const bool isSameLocation = Dot(offset, offset) < positionTolerance * positionTolerance &&
                                AreDirectionsClose(a.GetOrientation(), b.GetOrientation(), directionCosine);
    if (type != qdMoveType::SixAxis)
        return isSameLocation;
    // The casts hold because both moves were found to be six-axis.
    const Point side = static_cast<const qd6axMove&>(a).GetSide();
    return AreDirectionsClose(side, static_cast<const qd6axMove&>(b).GetSide(), directionCosine) && isSameLocation;
}
} // namespace cadcam
