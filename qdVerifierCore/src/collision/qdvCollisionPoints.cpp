/*
 * Draws a point at both ends of each stretch of material that a move took from a nail, and logs
 * how long the stretch was. The points gather in one debug group, which is emptied when new moves
 * begin. The stock must be set before the first nail changes.
 */
#include "qdVerifierCore/src/collision/qdvCollisionPoints.h"

#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <cmath>

namespace Verifier
{
namespace
{
qdvDebugDrawGroup& GetGroup()
{
    return qdvDebugDrawGroup::Get("CollisionPoints");
}
} // namespace

void qdvCollisionPoints::BeginMoves(std::uint64_t)
{
    GetGroup().Clear();
}

void qdvCollisionPoints::NailChanged(
    std::uint32_t i, std::uint32_t j, const NailDirection& direction, const qdvNailChange&, const qdvNailChange& taken)
{
    if (taken.from == taken.to)
        return; // the same stretch comes again with its ends
    constexpr float kPointSize = 6;
    const qdvBoard& board = m_stock->GetBoard(direction.GetCoordinate());
    for (const float height : {taken.from, taken.to})
        GetGroup().AddPoint(board.ToStock(static_cast<std::int32_t>(i), static_cast<std::int32_t>(j), height),
            kPointSize, qdvDebugDrawGroup::kRed);
    // The absolute value makes the order of the two ends irrelevant.
    LogLine() << "Coll-depth: " << std::abs(taken.to - taken.from);
}
} // namespace Verifier
