#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"

class qdKinetraVerifierProgressHandler;

namespace Verifier::Dual
{
/// Says whether a new triangle may take the place of others. Several threads may call it.
using TriangleCheck = std::function<bool(const std::array<Vector, 3>& corners)>;

/// Saves triangles of a whole surface. Again and again, the vertex goes whose removal changes the surface least: it
/// moves to one of its neighbours, and two triangles vanish (a half-edge collapse). It stays if triangles would go
/// through others.
///
/// The changed surface is always compared with the first one, so errors don't add up: no vertex that was there before
/// ends farther from the surface than the tolerance. The border of an open surface stays. The host may stop the work,
/// see `WorkWatch`.
void ReduceSurface(Surface& surface, const SurfaceTolerance& tolerance, std::int32_t threadCount,
    qdKinetraVerifierProgressHandler* progressHandler = nullptr, const TriangleCheck& mayCome = {});

/// Removes vertices in the same way until no more than `triangleCount` triangles are left, as far as the shape of the
/// surface allows. `precision` is the distance of the nails.
void ReduceSurfaceTo(std::size_t triangleCount, Surface& surface, float precision, std::int32_t threadCount);
} // namespace Verifier::Dual
