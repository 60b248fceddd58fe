#pragma once

#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"

namespace Verifier::Dual
{
/// Removes vertices where triangles of a closed surface go through each other, if that leaves fewer of such pairs. Each
/// vertex moves to one of its neighbours. The host may stop it, see `WorkWatch`.
/// - `cuts`: the pairs, from `FindCuts`.
/// - `room`: the largest volume by which the surface may change when a vertex moves.
void Untangle(Surface& surface, std::span<const std::pair<Corners, Corners>> cuts, float room,
    const TriangleCheck& mayCome = {}, qdKinetraVerifierProgressHandler* progressHandler = nullptr);
} // namespace Verifier::Dual
