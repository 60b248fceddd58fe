#pragma once

#include "qdVerifierCore/src/state/Declarations.h"
#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier
{
/// Moves the vertices of a stock's surface onto what the tools have swept, and those of its edges to where sweeps meet.
/// Between nails the surface only knows planes, but the outlines and ways of round tools are known exactly.
void PutOnSweeps(Dual::Surface& surface, const qdvWorkpiece& stock, const qdvSimulationList& simulation);
} // namespace Verifier
