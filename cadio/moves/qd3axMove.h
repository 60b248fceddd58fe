#pragma once

#include "cadio/moves/qdCNCMove.h"

namespace cadcam
{
/// A move of a machine whose tool keeps its direction.
class qd3axMove : public qdCNCMove
{
public:
    using qdCNCMove::qdCNCMove;

    void AcceptVisitor(qdCNCMoveVisitor& visitor) const override { visitor.Visit(*this); }
};
} // namespace cadcam
