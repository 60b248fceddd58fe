#include "cadio/moves/MovesExactlyEqual.h"

#include "cadio/moves/qd6axMove.h"
#include "cadio/moves/qdMoveTypeVisitor.h"
#include "qdverifiermath/Normalize.h"

namespace cadcam
{
namespace
{
using Point = qdCNCMove::Point;

qdMoveType GetComparedType(const qdCNCMove& move)
{
    qdMoveTypeVisitor visitor;
    move.AcceptVisitor(visitor);
    return visitor.GetType() == qdMoveType::MarkedFiveAxis ? qdMoveType::FiveAxis : visitor.GetType();
}

bool IsSameDirection(const Point& a, const Point& b, double cosine)
{
    return Dot(Normalize(a), Normalize(b)) > cosine;
}
} // namespace

bool MovesExactlyEqual(const qdCNCMove& a, const qdCNCMove& b, double positionTolerance, double directionCosine)
{
    const qdMoveType type = GetComparedType(a);
    if (type != GetComparedType(b))
        return false;
    const Point offset = b.GetPosition() - a.GetPosition();
    const bool isSameLocation = Dot(offset, offset) < positionTolerance * positionTolerance &&
                                IsSameDirection(a.GetOrientation(), b.GetOrientation(), directionCosine);
    if (type != qdMoveType::SixAxis)
        return isSameLocation;
    const Point side = static_cast<const qd6axMove&>(a).GetSide();
    return IsSameDirection(side, static_cast<const qd6axMove&>(b).GetSide(), directionCosine) && isSameLocation;
}
} // namespace cadcam
