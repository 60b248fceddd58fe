#pragma once

#include "qdVerifierCore/src/persistence/ProgressSection.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"

namespace Verifier
{
struct StoredSimulationList;

/// Lets everything happen again in its order, so that damaged data meets the checks of every operation.
qdvSimulationList RestoreSimulation(StoredSimulationList& stored, const ProgressSection::Progress& progress = {});
} // namespace Verifier
