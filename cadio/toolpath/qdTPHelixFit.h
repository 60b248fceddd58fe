#pragma once

#include "cadio/toolpath/qdTPSectionFit.h"
#include "qdVerifierGeom/qdTHelix.h"

namespace cadcam
{
/// Moves that follow a helix of less than a full turn, from the first to the last. There is always one.
class qdTPHelixFit : public qdTPSectionFit
{
public:
    using Helix = geoDef::qdTHelix<double>;

    struct Tolerance
    {
        double distance = 0;
        double angle = 0; ///< between the directions of the tool, in degrees
    };

    /// Throws without moves.
    qdTPHelixFit(const MovePointer& startMove, const Helix& helix, const Tolerance& tolerance, const Moves& moves);

    /// Makes the helix from the start move to the last one: seen along the axis, an arc with that bulge. Throws without
    /// moves and where there is no such arc.
    qdTPHelixFit(const MovePointer& startMove, const qdTPoint3d<double>& axis, double bulge, const Tolerance& tolerance,
        const Moves& moves);

    const MovePointer& GetStartMove() const { return m_startMove; }
    const Helix& GetHelix() const { return m_helix; }
    const Tolerance& GetTolerance() const { return m_tolerance; }

    void AcceptVisitor(qdTPSFitVisitor& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qdTPSectionFit> DeepCopy() const override;

    /// Both insert the move next to the end, which stays where it is.
    void AddMoveAtEnd(const MovePointer& move) override;
    void AddMoveAtBeginning(const MovePointer& move) override;

    /// Throws for a move that doesn't lie between the ends, and for one that leaves the helix, there or halfway to its
    /// neighbours.
    Position InsertMoveOnHelix(Position position, const MovePointer& move);

private:
    bool IsOnHelix(const qdCNCMove& move) const;

    MovePointer m_startMove; ///< no other fit has it
    Helix m_helix;
    Tolerance m_tolerance;
};
} // namespace cadcam
