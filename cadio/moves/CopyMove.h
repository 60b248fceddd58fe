#pragma once

#include "cadio/moves/qdCNCMove.h"
#include "foundation/qdAutoPointer.h"

namespace cadcam
{
/// A copy with its kind. Markers stay shared.
misc::qdAutoPointer<qdCNCMove> CopyMove(const misc::qdAutoPointer<qdCNCMove>& source);
} // namespace cadcam
