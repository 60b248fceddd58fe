#pragma once

#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"

namespace Verifier::Dual
{
/// Removes vertices where triangles of a closed surface go through each other, if that leaves fewer of such pairs. Each
/// vertex moves to one of its neighbours. The host may stop it, see `WorkWatch`.
/// - `cuts`: the pairs, from `FindCuts`.
/// - `rooms`: the largest volumes by which the surface may change when a vertex moves. Each is tried for what is left
///   after those before.
void Untangle(Surface& surface, std::span<const std::pair<Corners, Corners>> cuts, std::span<const float> rooms,
    const TriangleCheck& mayCome = {}, qdKinetraVerifierProgressHandler* progressHandler = nullptr);
} // namespace Verifier::Dual
