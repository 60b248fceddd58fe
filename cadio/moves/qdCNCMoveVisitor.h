#pragma once

namespace cadcam
{
class qd3axMove;
class qd5axMarkedMove;
class qd5axMove;
class qd6axMove;
class qdCNCMove;

/// Is told which kind of move it has come to. What a visitor doesn't override goes to `VisitDefault`, never to the
/// operation of a base kind.
class qdCNCMoveVisitor
{
public:
    virtual ~qdCNCMoveVisitor() = default;

    virtual void Visit(const qd6axMove& move);
    virtual void Visit(const qd5axMarkedMove& move);
    virtual void Visit(const qd5axMove& move);
    virtual void Visit(const qd3axMove& move);
    virtual void Visit(const qdCNCMove& move);

    /// Throws `qdcadcamError::MoveKindNotHandled`.
    virtual void VisitDefault(const qdCNCMove& move);
};
} // namespace cadcam
