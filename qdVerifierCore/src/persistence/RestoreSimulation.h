#pragma once

#include "qdVerifierCore/src/persistence/ProgressSection.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"

namespace Verifier
{
struct StoredSimulationList;

/// Makes a simulation of what a file has stored of it. Everything happens again in its order, so that damaged data
/// meets the checks of every operation.
qdvSimulationList RestoreSimulation(StoredSimulationList& stored, const ProgressSection::Progress& progress = {});
} // namespace Verifier
