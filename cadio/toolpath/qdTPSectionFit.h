#pragma once

#include "cadio/moves/CopyMove.h"
#include "foundation/Visitor.h"

#include <list>

namespace cadcam
{
class qdTPHelixFit;
class qdTPPolyLineFit;

/// Is told which kind of fit it has come to.
using qdTPSFitVisitor = misc::Visitor<const qdTPHelixFit, const qdTPPolyLineFit>;

/// Moves in a row that lie on one curve. Copies share them.
class qdTPSectionFit
{
public:
    using MovePointer = misc::qdAutoPointer<qdCNCMove>;
    using Moves = std::list<MovePointer>;
    using Position = Moves::const_iterator;

    virtual ~qdTPSectionFit() = default;

    virtual void AcceptVisitor(qdTPSFitVisitor& visitor) const = 0;

    /// A fit of the same kind with moves of its own.
    virtual misc::qdAutoPointer<qdTPSectionFit> DeepCopy() const = 0;

    Position begin() const { return m_moves.begin(); }
    Position end() const { return m_moves.end(); }

    virtual void AddMoveAtEnd(const MovePointer& move) { m_moves.push_back(move); }
    virtual void AddMoveAtBeginning(const MovePointer& move) { m_moves.push_front(move); }

    /// Inserts before the position. Takes every move, also one that doesn't lie on the curve.
    Position InsertMove(Position position, const MovePointer& move) { return m_moves.insert(position, move); }

    /// Returns the position behind the last erased one.
    Position EraseMoves(Position first, Position last) { return m_moves.erase(first, last); }

protected:
    qdTPSectionFit() = default;
    explicit qdTPSectionFit(Moves moves) : m_moves(std::move(moves)) {}
    qdTPSectionFit(const qdTPSectionFit&) = default;
    qdTPSectionFit& operator=(const qdTPSectionFit&) = default;

    Moves CopyMoves() const
    {
        Moves copies;
        for (const MovePointer& move : m_moves)
            copies.push_back(CopyMove(move));
        return copies;
    }

private:
    Moves m_moves;
};
} // namespace cadcam
