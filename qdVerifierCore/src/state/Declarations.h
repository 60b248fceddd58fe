#pragma once

#include "qdVerifierCore/src/workpiece/Declarations.h"

/// For headers that only name them.
namespace Verifier
{
class SimulationEvent;
class qdvSimulationList;
class qdvSimulationPlayer;
struct qdvTimeTrackedParameters;
} // namespace Verifier
