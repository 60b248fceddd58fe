#pragma once

#include "qdVerifierCore/src/workpiece/qdvVertexData.h"

namespace Verifier
{
class qdvSimulationList;
class qdvWorkpiece;

/// What the stock knows of its surface at the nail point nearest to a place. The normal tells which of several surfaces
/// near the place is meant. Both normals are in the frame of the stock.
qdvVertexData FindSurfaceData(
    const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, const cadcam::qdTPoint3d<float>& normal);

/// Whether a part of the tool that must not touch anything was there.
bool IsCollisionMark(const qdvVertexData& data, const qdvSimulationList& simulation);
} // namespace Verifier
