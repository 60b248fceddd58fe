#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier
{
class qdvToolTrace;

/// How the edges of a tool went along a surface that it has cut, turning clockwise: from -1, against the tool's own way
/// as in climb milling, to 1, with it as in conventional milling. On surfaces square to the axis they go all ways: 0.
/// The normal points out of the material.
float GetEdgeDirection(
    const qdvToolTrace& trace, const cadcam::qdTPoint3d<float>& place, const cadcam::qdTPoint3d<float>& normal);
} // namespace Verifier
