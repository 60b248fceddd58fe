#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier
{
/// Knows where tools of revolution have left the surface, by their outlines and ways.
Dual::SweepFinder MakeSweepFinder(const qdvWorkpiece& stock, const qdvSimulationList& simulation);
} // namespace Verifier
