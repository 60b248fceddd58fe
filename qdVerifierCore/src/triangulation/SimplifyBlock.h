#pragma once

#include "qdVerifierCore/src/triangulation/SurfaceFans.h"

namespace Verifier::Dual
{
/// Removes vertices of a closed surface as long as it stays closed and strays by no more than the tolerance. So flat
/// parts and straight edges keep few triangles. Only the vertices from `first` to before `end` are removed, in favour
/// of others among them. The triangles must be all that have such a vertex, and nobody else may change them meanwhile.
/// Beside vertices of thin parts it strays less, since another side is near. Those where the surface is folded become
/// such ones. Where the surface turns, it keeps a vertex and short triangles, as pictures would show it unevenly
/// otherwise.
void SimplifyBlock(std::span<const Vector> vertices, std::span<const Vector> turns, std::uint32_t first,
    std::uint32_t end, std::span<Triangle* const> triangles, const SurfaceTolerance& tolerance,
    std::span<char> areOfThinParts);
} // namespace Verifier::Dual
