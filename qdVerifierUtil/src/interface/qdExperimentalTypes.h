#pragma once

#include "foundation/qdAutoPointer.h"
#include "geometry2d/Declarations.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdverifiermath/Frame.h"

#include <array>
#include <cstdint>
#include <limits>
#include <span>

namespace VerifierUtil
{
/// One of the separate pieces of the stock.
struct qdvChunkInfo
{
    bool isValid = false; ///< whether there is such a chunk
    std::uint64_t surfacePointCount = 0;
    cadcam::qd3dBoundingBox<float> box;
    float upperBoundForVolume = 0;
    float volume = std::numeric_limits<float>::quiet_NaN();
};

/// How far a chunk can go before it meets another one.
struct ChunkMovability
{
    static constexpr float kUnlimited = 3e38f;

    float distance = std::numeric_limits<float>::quiet_NaN(); ///< not a number when it isn't known
    std::int32_t obstructedByChunk = -1;
};

struct ChunkMovabilityRecord
{
    std::int32_t chunkId = -1;
    std::array<ChunkMovability, 6> directions; ///< +X, +Y, +Z, -X, -Y, -Z
};

/// A tool as moves have used it.
struct ToolRecord
{
    float maximumRadius = -std::numeric_limits<float>::infinity(); ///< of all profiles
    float maximumHeight = -std::numeric_limits<float>::infinity();

    /// Of flute, shaft, arbor and holder, radius in x and height in y; none for parts that did nothing.
    std::array<misc::qdAutoPointer<cadcam::qd2dContour<double>>, 4> profiles;
};

/// A straight move.
struct MoveRecord
{
    MATH::Frame<float> start;
    MATH::Frame<float> end;
    std::int32_t toolIndex = -1;
    float startLength = 0; ///< that the tool had gone before

    /// Two bits a part, from the flute's up to the holder's: 1 it cuts, 2 it must not touch the stock.
    std::uint32_t partCode = 0;
};

namespace qdRawNailAccess
{
/// Where a nail enters or leaves the material.
struct Point
{
    static constexpr std::uint32_t kNoMove = ~0u;

    float height = 0;                   ///< a coordinate of the stock
    cadcam::qdTPoint3d<float> normal;   ///< in the order of `qdCuttingResultEntry`
    std::uint32_t moveNumber = kNoMove; ///< of the move that left the surface, counted from 0
    std::int32_t toolId = -1;           ///< the host's, of the tool that went there
};

struct Nail
{
    std::uint32_t i = 0; ///< counted as in `qdCuttingResultEntry`
    std::uint32_t j = 0;
    std::span<const Point> points; ///< by height
};

/// Receives nails in portions, which are gone when it returns.
class Callback
{
public:
    virtual ~Callback() = default;
    virtual void ReceiveNails(std::span<const Nail> nails) = 0;
};
} // namespace qdRawNailAccess
} // namespace VerifierUtil
