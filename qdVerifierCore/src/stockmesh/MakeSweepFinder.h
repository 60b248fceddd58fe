#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier
{
/// Creates a function that moves points of the stock's surface, which nails only know roughly, exactly onto the surface
/// that a tool of revolution has swept there.
Dual::SweepFinder MakeSweepFinder(const qdvWorkpiece& stock, const qdvSimulationList& simulation);
} // namespace Verifier
