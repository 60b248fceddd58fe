#pragma once

#include "foundation/Visitor.h"

namespace cadcam
{
class qd3axMove;
class qd5axMarkedMove;
class qd5axMove;
class qd6axMove;
class qdCNCMove;

/// Is told which kind of move it has come to.
using qdCNCMoveVisitor =
    misc::Visitor<const qd6axMove, const qd5axMarkedMove, const qd5axMove, const qd3axMove, const qdCNCMove>;
} // namespace cadcam
