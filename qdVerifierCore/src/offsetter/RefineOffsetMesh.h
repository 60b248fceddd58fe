#pragma once

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <optional>

namespace Verifier
{
class OffsetSurface;

struct RefinedOffsetMesh
{
    misc::qdAutoPointer<cadcam::qdTMesh<float>> mesh;
    double error;     ///< how far it strays from the surface at most, at least the tolerance
    std::size_t cuts; ///< pairs of its triangles that go through each other
};

struct OffsetRefinement
{
    double tolerance;
    double precision;    ///< of the mesh: its points may miss the bottom of narrow gaps by so much
    int halvings;        ///< so often the distances between points are halved where these don't lie close enough
    bool isShrunk;       ///< whether the mesh lies inside the target
    bool mayFold = true; ///< unless points stay back where the mesh would cut itself, even if that misses the tolerance
    bool isLastWay = true; ///< whether a mesh is wanted that misses the tolerance
};

/// Moves the points of a closed mesh onto an offset surface, and leaves out those that the tolerance doesn't need. Only
/// points that lie on its edges and tips, or nearer to the target, find these. Nothing comes back if it turns out early
/// that a mesh isn't good enough. The host may stop it, see `WorkWatch`.
std::optional<RefinedOffsetMesh> RefineOffsetMesh(const cadcam::qdTMesh<float>& mesh, const OffsetSurface& surface,
    const OffsetRefinement& how, qdKinetraVerifierProgressHandler* progressHandler = nullptr);
} // namespace Verifier
