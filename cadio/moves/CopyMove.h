#pragma once

#include "cadio/moves/qdCNCMove.h"

namespace cadcam
{
/// A copy with its kind. Markers stay shared.
inline misc::qdAutoPointer<qdCNCMove> CopyMove(const misc::qdAutoPointer<qdCNCMove>& source)
{
    return source->Clone();
}
} // namespace cadcam
