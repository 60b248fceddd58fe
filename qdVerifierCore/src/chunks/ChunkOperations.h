#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>
#include <set>
#include <vector>

namespace Verifier
{
class qdvWorkpiece;

enum class ChunkSelection
{
    These,
    AllOthers
};

/// Takes chunks out of the stock and returns the ids of those that it had.
std::set<std::int32_t> RemoveChunks(
    qdvWorkpiece& workpiece, const std::set<std::int32_t>& ids, ChunkSelection selection);

/// The chunks that have material within the distance of any of the positions.
std::set<std::int32_t> FindChunksAt(
    qdvWorkpiece& workpiece, const std::vector<cadcam::qdTPoint3d<float>>& positions, float distance);
} // namespace Verifier
