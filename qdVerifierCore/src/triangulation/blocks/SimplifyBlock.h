#pragma once

#include "qdVerifierCore/src/triangulation/reduction/SurfaceFans.h"

namespace Verifier::Dual
{
/// Removes vertices of a closed surface, so that flat parts and straight edges keep few triangles. A vertex goes if it
/// can move to a neighbour without taking the surface farther away than the tolerance. The surface stays closed.
/// - Only vertices from `first` to before `end` are removed, and they move to others among them. `triangles` must be
///   all that have such a vertex; nobody else may change them meanwhile.
/// - `endOfTargets`: if given, they also move to vertices from `end` to before this one, whose triangles all are given.
/// - `areOfThinParts`: there the other side of the part is near, so the surface moves less. Vertices where it is folded
///   are added to them.
/// - `turns`: where the surface turns, it keeps vertices and short triangles, since pictures would be lit unevenly
///   otherwise. Vertices beside a narrow strip stay on their side of it, see `BlockSurface`.
void SimplifyBlock(std::span<const Vector> vertices, std::span<const Vector> turns, std::uint32_t first,
    std::uint32_t end, std::span<Triangle* const> triangles, const SurfaceTolerance& tolerance,
    std::span<char> areOfThinParts, std::uint32_t endOfTargets = 0);
} // namespace Verifier::Dual
