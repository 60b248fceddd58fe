#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"

class qdKinetraVerifierProgressHandler;

namespace Verifier::Dual
{
/// Whether a triangle may take the place of others. Several threads may ask.
using TriangleCheck = std::function<bool(const std::array<Vector, 3>& corners)>;

/// Removes vertices of a whole surface, those first that change it least. No vertex that was there before ends farther
/// from the surface than the tolerance. Where the surface is open, its border stays. The host may stop it, see
/// `WorkWatch`.
void ReduceSurface(Surface& surface, const SurfaceTolerance& tolerance, std::int32_t threadCount,
    qdKinetraVerifierProgressHandler* progressHandler = nullptr, const TriangleCheck& mayCome = {});

/// Removes vertices until no more triangles are left than wanted, as far as the shape of the surface allows. The
/// precision is that of its nails.
void ReduceSurfaceTo(std::size_t triangleCount, Surface& surface, float precision, std::int32_t threadCount);
} // namespace Verifier::Dual
