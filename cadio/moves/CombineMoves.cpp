#include "cadio/moves/CombineMoves.h"

#include "cadio/moves/qdMoveTypeVisitor.h"
#include "foundation/qdException.h"

namespace cadcam
{
misc::qdAutoPointer<qdCNCMove> CombineMoves(const qdMovePair& moves, double firstWeight, double secondWeight)
{
    qdMoveTypeVisitor first;
    qdMoveTypeVisitor second;
    moves.first->AcceptVisitor(first);
    moves.second->AcceptVisitor(second);
    if (first.GetType() != second.GetType())
        misc::ThrowException("Mixed move type defined");
    const auto combine = [&]<class Move>(std::type_identity<Move>)
    {
        return misc::MakeAutoPointer<Move>(
            firstWeight, static_cast<const Move&>(*moves.first), secondWeight, static_cast<const Move&>(*moves.second));
    };
    switch (first.GetType())
    {
    case qdMoveType::CNC:
        return combine(std::type_identity<qdCNCMove>());
    case qdMoveType::ThreeAxis:
        return combine(std::type_identity<qd3axMove>());
    case qdMoveType::FiveAxis:
        return combine(std::type_identity<qd5axMove>());
    default:
        misc::ThrowException("Undefined move type");
    }
}

misc::qdAutoPointer<qdCNCMove> InterpolateMove(double part, double whole, const qdMovePair& moves)
{
    const double t = part / whole;
    return CombineMoves(moves, 1 - t, t);
}
} // namespace cadcam
