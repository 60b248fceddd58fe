#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"

#include <functional>

namespace Verifier
{
class qdvWorkpiece;

/// Leaves the pieces of a stock's surface whose nails belong to wanted chunks.
void KeepChunks(
    Dual::Surface& surface, const qdvWorkpiece& stock, const std::function<bool(std::int32_t chunkId)>& isWanted);
} // namespace Verifier
