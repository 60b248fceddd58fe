#include "cadio/moves/qdCNCMoveVisitor.h"

#include "cadio/moves/qd6axMove.h"
#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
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
    constexpr std::uint32_t kNotImplemented = 2022;
    throw qdcadcamException(kNotImplemented);
}
} // namespace cadcam
