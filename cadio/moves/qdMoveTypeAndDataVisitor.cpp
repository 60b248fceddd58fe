/*
 * Remembers the kind of the last visited move and, for three of the kinds, a copy of it that
 * outlives the visit. The getters compare the kind first, so a copy from an earlier visit is never
 * handed out as the current one.
 */
#include "cadio/moves/qdMoveTypeAndDataVisitor.h"

#include "foundation/Require.h"

namespace cadcam
{
// The base is called by its qualified name to record the kind; without that the function would
// call itself.
#define QD_KIND(Move, kind, operation, member)                                                                         \
    void qdMoveTypeAndDataVisitor::Visit(const Move& move)                                                             \
    {                                                                                                                  \
        qdMoveTypeVisitor::Visit(move);                                                                                \
        member = move;                                                                                                 \
    }                                                                                                                  \
    const Move& qdMoveTypeAndDataVisitor::operation() const                                                            \
    {                                                                                                                  \
        CheckType(qdMoveType::kind);                                                                                   \
        return member;                                                                                                 \
    }
QD_KIND(qdCNCMove, CNC, GetCNCMove, m_cncMove)
QD_KIND(qd3axMove, ThreeAxis, Get3axMove, m_3axMove)
QD_KIND(qd5axMove, FiveAxis, Get5axMove, m_5axMove)
#undef QD_KIND

void qdMoveTypeAndDataVisitor::CheckType(qdMoveType type) const
{
    // After a five-axis and then a six-axis move, `m_5axMove` still holds the first one, but the
    // kind is `SixAxis` and `Get5axMove` throws.
    misc::Require(GetType() == type, "Invalid Move Type");
}
} // namespace cadcam
