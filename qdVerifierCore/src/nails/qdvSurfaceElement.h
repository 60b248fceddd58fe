#pragma once

#include "qdVerifierCore/src/nails/qdvVertexData.h"

namespace Verifier
{
/// Names a point for the triangulation; 0 is none.
struct qdvVertexId
{
    std::uint32_t low = 0;
    std::uint32_t high = 0;

    friend bool operator==(const qdvVertexId&, const qdvVertexId&) = default;
};

/// A point on a nail where material begins or ends.
struct qdvSurfaceElement
{
    float height = 0;
    qdvVertexData data;
    qdvVertexId id;
};

static_assert(sizeof(qdvSurfaceElement) == 44);

/// A point as the stock is made with it, before any cut.
inline qdvSurfaceElement MakeInitialPoint(float height, const cadcam::qdTPoint3d<float>& normal)
{
    qdvSurfaceElement point{height, {}, {}};
    point.data.normal = normal;
    point.data.flags = qdvVertexData::FlagInitial;
    return point;
}
} // namespace Verifier
