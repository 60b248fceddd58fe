/*
 * Blends two moves into a new one of their kind. Visitors find out the concrete types, and the
 * weighted constructor of that type does the arithmetic, so the result is of that type and not a
 * bare base class.
 */
#include "cadio/moves/CombineMoves.h"

#include "cadio/moves/qdMoveTypeAndDataVisitor.h"
#include "foundation/Require.h"

namespace cadcam
{
misc::qdAutoPointer<qdCNCMove> CombineMoves(const qdMovePair& moves, double firstWeight, double secondWeight)
{
    qdMoveTypeAndDataVisitor first;
    qdMoveTypeAndDataVisitor second;
    moves.first->AcceptVisitor(first);
    moves.second->AcceptVisitor(second);
    misc::Require(first.GetType() == second.GetType(), "Mixed move type defined");

    const auto combine = [&]<class Move>(const Move& a, const Move& b)
    { return misc::MakeAutoPointer<Move>(firstWeight, a, secondWeight, b); };
    switch (first.GetType())
    {
    case qdMoveType::CNC:
        return combine(first.GetCNCMove(), second.GetCNCMove());
    case qdMoveType::ThreeAxis:
        return combine(first.Get3axMove(), second.Get3axMove());
    case qdMoveType::FiveAxis:
        return combine(first.Get5axMove(), second.Get5axMove());
    default:
        misc::ThrowException("Undefined move type");
    }
}

misc::qdAutoPointer<qdCNCMove> InterpolateMove(double part, double whole, const qdMovePair& moves)
{
    // For part 3 of 12, t is 0.25 and the weights are 0.75 and 0.25; `whole` mustn't be 0.
    const double t = part / whole;
    return CombineMoves(moves, 1 - t, t);
}
} // namespace cadcam
