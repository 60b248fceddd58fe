#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"

namespace Verifier
{
/// What a stock carries from move to move beside its nails: where tools have cut and how far they went since.
void SaveIntersectionStructures(qdVerifierBOArchive& archive, qdvWorkpiece& workpiece);
void LoadIntersectionStructures(qdVerifierBIArchive& archive, qdvWorkpiece& workpiece);

/// How the last move turned isn't in files: its simulation tells.
void RestoreSpindle(const qdvSimulationList& simulation, qdvWorkpiece& workpiece);
} // namespace Verifier
