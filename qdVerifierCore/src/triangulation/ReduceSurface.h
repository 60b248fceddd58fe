#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier::Dual
{
/// Removes vertices of a whole surface, those first that change it least. No vertex that was there before ends farther
/// from the surface than the tolerance. Where the surface is open, its border stays.
void ReduceSurface(Surface& surface, const SurfaceTolerance& tolerance, std::int32_t threadCount);

/// Removes vertices until no more triangles are left than wanted, as far as the shape of the surface allows. The
/// precision is that of its nails.
void ReduceSurfaceTo(std::size_t triangleCount, Surface& surface, float precision, std::int32_t threadCount);
} // namespace Verifier::Dual
