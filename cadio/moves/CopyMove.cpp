/*
 * Copies a move through a pointer to its base class: the visitor's overload for the concrete type
 * calls that type's copy constructor, and `result` carries the copy back to `CopyMove`.
 */
#include "cadio/moves/CopyMove.h"

#include "cadio/moves/qd6axMove.h"

namespace cadcam
{
namespace
{
class qdMoveDeepCopy : public qdCNCMoveVisitor
{
public:
    void Visit(const qd6axMove& move) override { Copy(move); }
    void Visit(const qd5axMarkedMove& move) override { Copy(move); }
    void Visit(const qd5axMove& move) override { Copy(move); }
    void Visit(const qd3axMove& move) override { Copy(move); }
    void Visit(const qdCNCMove& move) override { Copy(move); }

    misc::qdAutoPointer<qdCNCMove> result;

private:
    template <class Move>
    void Copy(const Move& move)
    {
        // `Move` is the type of the overload, so nothing is sliced off.
        result = misc::MakeAutoPointer<Move>(move);
    }
};
} // namespace

misc::qdAutoPointer<qdCNCMove> CopyMove(const misc::qdAutoPointer<qdCNCMove>& source)
{
    qdMoveDeepCopy copy;
    source->AcceptVisitor(copy);
    return copy.result;
}
} // namespace cadcam
