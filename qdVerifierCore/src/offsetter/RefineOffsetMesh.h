#pragma once

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/names/Declarations.h"

namespace Verifier
{
class OffsetSurface;

struct RefinedOffsetMesh
{
    misc::qdAutoPointer<cadcam::qdTMesh<float>> mesh;
    double error;     ///< how far it strays from the surface at most, at least the tolerance
    std::size_t cuts; ///< pairs of its triangles that go through each other
};

/// Moves the points of a closed mesh onto an offset surface, and leaves out those that the tolerance doesn't need. Only
/// points that lie on its edges and tips, or nearer to the target, find these. Where they don't lie close enough
/// together, the distances between them are halved up to so many times. Unless the mesh may fold, points stay back
/// where it would cut itself, even if that misses the tolerance. The host may stop it, see `WorkWatch`.
RefinedOffsetMesh RefineOffsetMesh(const cadcam::qdTMesh<float>& mesh, const OffsetSurface& surface, double tolerance,
    int halvings, bool mayFold, qdKinetraVerifierProgressHandler* progressHandler = nullptr);
} // namespace Verifier
