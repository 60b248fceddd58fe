#pragma once

#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>

/// What renderers are filled with. OpenGL reads vertices as they lie in memory.
namespace VerifierUtil
{
/// A corner that triangles of an indexed group share.
struct qdvRenderVertex
{
    Color color; ///< on uncut stock all 0, and so transparent, until `SetMeshColor`
    cadcam::qdTPoint3d<float> position;
    cadcam::qdTPoint3d<float> normal;
};
static_assert(sizeof(qdvRenderVertex) == 40);

/// An end that lines of an indexed group share.
struct qdvRenderLineVertex
{
    Color color;
    cadcam::qdTPoint3d<float> position;
};
static_assert(sizeof(qdvRenderLineVertex) == 28);

struct qdvRenderTriangle
{
    std::array<cadcam::qdTPoint3d<float>, 3> positions;
    std::array<cadcam::qdTPoint3d<float>, 3> normals;
    std::array<Color, 3> colors;
    std::array<std::uint32_t, 3> vertexIds{}; ///< equal where triangles of the group share a corner
    const std::int32_t* moveIds = nullptr;    ///< of the three corners, from stocks that are coloured by moves
};

struct qdvRenderLine
{
    cadcam::qdTPoint3d<float> start;
    cadcam::qdTPoint3d<float> end;
    Color startColor;
    Color endColor;
};

/// What the host has asked to be told of every vertex by `RenderOptions::requestedAttributes`. An array that wasn't
/// asked for is null, the others have a value for each vertex, and -1 for none.
struct qdvRenderAttributeArrays
{
    std::uint32_t vertexCount = 0;
    const float* deviations = nullptr;
    const std::int32_t* operationIds = nullptr;
    const std::uint8_t* collisions = nullptr;
    const std::int32_t* chunkIds = nullptr;
    const std::int32_t* toolIds = nullptr; ///< the host's
    const std::int32_t* modeIds = nullptr;
};
} // namespace VerifierUtil
