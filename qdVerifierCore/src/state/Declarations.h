#pragma once

#include "qdVerifierCore/src/workpiece/Declarations.h"

/// For headers that only name them.
namespace Verifier
{
class qdvSimulationList;
class qdvSimulationPlayer;
} // namespace Verifier
