/*
 * Sends each kind of move that a visitor doesn't override to one virtual fallback, which throws
 * unless it is overridden too.
 */
#include "cadio/moves/qdCNCMoveVisitor.h"

#include "cadio/moves/qd6axMove.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
// The conversion to `qdCNCMove` needs the complete move classes, which the header only declares. A
// new kind needs a line below and an overload there.
#define QD_KIND(Move)                                                                                                  \
    void qdCNCMoveVisitor::Visit(const Move& move)                                                                     \
    {                                                                                                                  \
        VisitDefault(move);                                                                                            \
    }
QD_KIND(qd6axMove)
QD_KIND(qd5axMarkedMove)
QD_KIND(qd5axMove)
QD_KIND(qd3axMove)
QD_KIND(qdCNCMove)
#undef QD_KIND

void qdCNCMoveVisitor::VisitDefault(const qdCNCMove& move)
{
    throw qdcadcamException(Error::MoveKindNotHandled);
}
} // namespace cadcam
