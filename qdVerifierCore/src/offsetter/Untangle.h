#pragma once

#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"

namespace Verifier
{
/// Removes vertices where triangles of a closed surface go through each other, if that leaves fewer of such pairs. Each
/// vertex moves to one of its neighbours. The host may stop it, see `WorkWatch`.
void Untangle(Dual::Surface& surface, const Dual::TriangleCheck& mayCome,
    qdKinetraVerifierProgressHandler* progressHandler = nullptr);
} // namespace Verifier
