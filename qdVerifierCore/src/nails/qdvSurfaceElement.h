#pragma once

#include "qdVerifierCore/src/nails/qdvVertexData.h"

namespace Verifier
{
/// A point on a nail where material begins or ends.
struct qdvSurfaceElement
{
    float height = 0;
    qdvVertexData data;
};

static_assert(sizeof(qdvSurfaceElement) == 36);

/// A point as the stock is made with it, before any cut.
constexpr qdvSurfaceElement MakeInitialPoint(float height, const cadcam::qdTPoint3d<float>& normal)
{
    qdvSurfaceElement point{height, {}};
    point.data.normal = normal;
    point.data.flags = qdvVertexData::FlagInitial;
    return point;
}
} // namespace Verifier
