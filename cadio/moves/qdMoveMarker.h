#pragma once

#include "foundation/qdAutoPointer.h"

#include <cstdint>
#include <vector>

namespace cadcam
{
/// Something that a toolpath file attaches to one of its moves.
struct qdMoveMarker
{
    std::uint64_t value = 0;
    std::int32_t kind = 0;
};

using qdMoveMarkers = std::vector<misc::qdAutoPointer<qdMoveMarker>>;
} // namespace cadcam
