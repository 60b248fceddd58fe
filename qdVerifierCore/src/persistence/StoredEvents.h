#pragma once

#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"

namespace Verifier
{
using SimulationEventPointer = misc::qdAutoPointer<SimulationEvent>;

void SaveEvent(qdVerifierBOArchive& archive, const SimulationEventPointer& event);
SimulationEventPointer LoadEvent(qdVerifierBIArchive& archive);
} // namespace Verifier
