#include "cadio/moves/qdMoveTypeAndDataVisitor.h"

#include "foundation/qdException.h"

namespace cadcam
{
void qdMoveTypeAndDataVisitor::Visit(const qdCNCMove& move)
{
    qdMoveTypeVisitor::Visit(move);
    m_cncMove = move;
}

void qdMoveTypeAndDataVisitor::Visit(const qd3axMove& move)
{
    qdMoveTypeVisitor::Visit(move);
    m_3axMove = move;
}

void qdMoveTypeAndDataVisitor::Visit(const qd5axMove& move)
{
    qdMoveTypeVisitor::Visit(move);
    m_5axMove = move;
}

const qdCNCMove& qdMoveTypeAndDataVisitor::GetCNCMove() const
{
    CheckType(qdMoveType::CNC);
    return m_cncMove;
}

const qd3axMove& qdMoveTypeAndDataVisitor::Get3axMove() const
{
    CheckType(qdMoveType::ThreeAxis);
    return m_3axMove;
}

const qd5axMove& qdMoveTypeAndDataVisitor::Get5axMove() const
{
    CheckType(qdMoveType::FiveAxis);
    return m_5axMove;
}

void qdMoveTypeAndDataVisitor::CheckType(qdMoveType type) const
{
    if (GetType() != type)
        misc::ThrowException("Invalid Move Type");
}
} // namespace cadcam
