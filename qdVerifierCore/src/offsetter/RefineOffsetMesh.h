#pragma once

#include "meshes/qdTMesh.h"

class qdKinetraVerifierProgressHandler;

namespace Verifier
{
class OffsetSurface;

struct OffsetRefinement
{
    double tolerance;
    double precision; ///< how far the mesh may stray at first
    int levels;       ///< how often an edge may be halved
    qdKinetraVerifierProgressHandler* progressHandler;
};

struct RefinedOffsetMesh
{
    misc::qdAutoPointer<cadcam::qdTMesh<float>> mesh;
    double error; ///< how far it strays from the surface at most, at least the tolerance
};

/// Moves a closed mesh that runs near an offset surface onto it, adds points until it keeps the tolerance or there is
/// no room for more, and leaves out those that it doesn't need. Gives back the mesh itself rather than a worse one.
/// Throws when the host's user stops it.
RefinedOffsetMesh RefineOffsetMesh(
    const cadcam::qdTMesh<float>& mesh, const OffsetSurface& surface, const OffsetRefinement& refinement);
} // namespace Verifier
