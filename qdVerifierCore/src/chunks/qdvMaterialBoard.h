#pragma once

#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Verifier
{
class qdvWorkpiece;

/// The material on the nails of one direction in plain arrays, in the coordinates of the stock.
struct qdvMaterialBoard
{
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    struct Interval
    {
        float low;
        float high;
        std::int32_t chunkId; ///< `qdvVertexData::kNone` for material that no chunk was found for yet
    };

    std::uint32_t direction; ///< the nails run along X (0), Y (1) or Z (2)
    Scaling firstAxis;       ///< of the grid; the axes follow the direction in their order
    Scaling secondAxis;
    float tolerance; ///< within which a cut may have missed a nail's end
    bool isHeightField = false;
    std::vector<std::uint32_t> firstIntervals; ///< by nail, and at last the count of all
    std::vector<Interval> intervals;

    std::size_t GetNailIndex(std::int32_t i, std::int32_t j) const
    {
        return static_cast<std::size_t>(firstAxis.count) * j + i;
    }
    std::span<const Interval> GetIntervalsOfNail(std::size_t nail) const
    {
        return std::span(intervals).subspan(firstIntervals[nail], firstIntervals[nail + 1] - firstIntervals[nail]);
    }
    std::span<const Interval> GetIntervals(std::int32_t i, std::int32_t j) const
    {
        return GetIntervalsOfNail(GetNailIndex(i, j));
    }
};

/// One board for every direction of the stock's nails.
std::vector<qdvMaterialBoard> ReadMaterial(qdvWorkpiece& workpiece);

/// Tells the stock which chunks the intervals belong to. It must not have changed since it was read.
void WriteChunkIds(qdvWorkpiece& workpiece, const std::vector<qdvMaterialBoard>& boards);
} // namespace Verifier
