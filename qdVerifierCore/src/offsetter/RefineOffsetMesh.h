#pragma once

#include "meshes/qdTMesh.h"

class qdKinetraVerifierProgressHandler;

namespace Verifier
{
class OffsetSurface;

struct RefinedOffsetMesh
{
    misc::qdAutoPointer<cadcam::qdTMesh<float>> mesh;
    double error; ///< how far it strays from the surface at most, at least the tolerance
};

/// Moves the points of a closed mesh onto an offset surface, as far as it doesn't cut itself then, and leaves out those
/// that the tolerance doesn't need. Where they don't lie close enough together, the distances between them are halved
/// up to so many times. The host may stop it, see `WorkWatch`.
RefinedOffsetMesh RefineOffsetMesh(const cadcam::qdTMesh<float>& mesh, const OffsetSurface& surface, double tolerance,
    int halvings, qdKinetraVerifierProgressHandler* progressHandler = nullptr);
} // namespace Verifier
