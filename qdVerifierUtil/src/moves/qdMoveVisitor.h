#pragma once

namespace VerifierUtil
{
class qdMove;
class qdLinearMove;
class qdThreadMove;
class qdCircularMove;
class qdCircularSweepMove;

/// Tells the kinds of moves apart. A thread move is a linear move too, so never ask for the type instead.
class qdMoveVisitor
{
public:
    virtual void Visit(const qdThreadMove& move) const = 0;
    virtual void Visit(const qdCircularSweepMove& move) const = 0;
    virtual void Visit(const qdCircularMove& move) const = 0;
    virtual void Visit(const qdLinearMove& move) const = 0;
    virtual void Visit(const qdMove& move) const = 0; ///< of none of the kinds above

protected:
    ~qdMoveVisitor() = default;
};
} // namespace VerifierUtil
