#pragma once

#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Verifier
{
/// The material on nails of one direction in plain arrays, in the coordinates of the stock.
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
    qdvNailRect nails;                         ///< those that were read
    std::vector<std::uint32_t> firstIntervals; ///< of these, row by row, and at last the count of all
    std::vector<Interval> intervals;

    std::size_t GetPlace(std::int32_t i, std::int32_t j) const
    {
        return static_cast<std::size_t>(nails.x1 - nails.x0) * (j - nails.y0) + (i - nails.x0);
    }

    /// None for nails that were not read.
    std::span<const Interval> GetIntervals(std::int32_t i, std::int32_t j) const
    {
        if (i < nails.x0 || i >= nails.x1 || j < nails.y0 || j >= nails.y1)
            return {};
        const std::size_t place = GetPlace(i, j);
        return {intervals.data() + firstIntervals[place], intervals.data() + firstIntervals[place + 1]};
    }
};

/// One board for every direction of the stock's nails, with those that run through a box.
std::vector<qdvMaterialBoard> ReadMaterial(qdvWorkpiece& workpiece, const geom::TAlignedBox3<float>& box = kEverywhere);
} // namespace Verifier
