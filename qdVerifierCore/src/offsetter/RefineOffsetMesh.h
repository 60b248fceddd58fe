#pragma once

#include "meshes/qdTMesh.h"

class qdKinetraVerifierProgressHandler;

namespace Verifier
{
class OffsetSurface;

struct OffsetRefinement
{
    double tolerance;
    double precision;  ///< how far the mesh may stray at first
    int levels;        ///< how often an edge may be halved
    bool isInside;     ///< the surface encloses what is away from the target
    bool takesAnyMesh; ///< also one that is too coarse
    qdKinetraVerifierProgressHandler* progressHandler;
};

/// Moves a closed mesh that runs near an offset surface onto it, and adds points until it keeps the tolerance. Nothing
/// when the mesh is too coarse for that, and the mesh itself rather than a worse one. Throws when the host's user stops
/// it.
misc::qdAutoPointer<cadcam::qdTMesh<float>> RefineOffsetMesh(
    const cadcam::qdTMesh<float>& mesh, const OffsetSurface& surface, const OffsetRefinement& refinement);
} // namespace Verifier
