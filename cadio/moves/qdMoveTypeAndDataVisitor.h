#pragma once

#include "cadio/moves/qdMoveTypeVisitor.h"

namespace cadcam
{
/// Also copies the move that it came to, if two of its kind can be combined.
class qdMoveTypeAndDataVisitor : public qdMoveTypeVisitor
{
public:
    using qdMoveTypeVisitor::Visit;
    void Visit(const qdCNCMove& move) override;
    void Visit(const qd3axMove& move) override;
    void Visit(const qd5axMove& move) override;

    /// Each throws when the last move was of another kind.
    const qdCNCMove& GetCNCMove() const;
    const qd3axMove& Get3axMove() const;
    const qd5axMove& Get5axMove() const;

private:
    void CheckType(qdMoveType type) const;

    qdCNCMove m_cncMove;
    qd3axMove m_3axMove;
    qd5axMove m_5axMove;
};
} // namespace cadcam
