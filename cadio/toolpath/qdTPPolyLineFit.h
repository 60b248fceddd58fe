/*
 * Holds moves that need not follow a curve, so unlike the helix fit it takes a move at either end
 * without a check and may be empty.
 */
#pragma once

#include "cadio/toolpath/qdTPSectionFit.h"

namespace cadcam
{
/// Any moves.
class qdTPPolyLineFit : public qdTPSectionFit
{
public:
    qdTPPolyLineFit() = default;
    explicit qdTPPolyLineFit(Moves moves) : qdTPSectionFit(std::move(moves)) {}

    void AcceptVisitor(qdTPSFitVisitor& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qdTPSectionFit> DeepCopy() const override
    {
        return misc::MakeAutoPointer<qdTPPolyLineFit>(CopyMoves());
    }
};
} // namespace cadcam
