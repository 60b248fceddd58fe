#pragma once

#include "qdVerifierUtil/src/interface/qdExperimentalTypes.h"

#include <map>

namespace Verifier
{
class qdvListSurface;

/// How far a chunk can go along the nails of a board before it meets another one.
struct ChunkClearance
{
    VerifierUtil::ChunkMovability up{VerifierUtil::ChunkMovability::kUnlimited};
    VerifierUtil::ChunkMovability down{VerifierUtil::ChunkMovability::kUnlimited};
};

/// By chunk, for those that have others above or below them. All material must belong to chunks.
std::map<std::int32_t, ChunkClearance> MeasureChunkClearances(const qdvListSurface& board);
} // namespace Verifier
