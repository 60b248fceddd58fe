#include "cadio/moves/qdCNCMoveVisitor.h"

#include "cadio/moves/qd6axMove.h"
#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
void qdCNCMoveVisitor::Visit(const qd6axMove& move)
{
    VisitDefault(move);
}

void qdCNCMoveVisitor::Visit(const qd5axMarkedMove& move)
{
    VisitDefault(move);
}

void qdCNCMoveVisitor::Visit(const qd5axMove& move)
{
    VisitDefault(move);
}

void qdCNCMoveVisitor::Visit(const qd3axMove& move)
{
    VisitDefault(move);
}

void qdCNCMoveVisitor::Visit(const qdCNCMove& move)
{
    VisitDefault(move);
}

void qdCNCMoveVisitor::VisitDefault(const qdCNCMove& move)
{
    constexpr std::uint32_t kNotImplemented = 2022;
    throw qdcadcamException(kNotImplemented);
}
} // namespace cadcam
