#pragma once

#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
using WorkpiecePointer = misc::qdAutoPointer<qdvWorkpiece>;

/// A stock of either model, or none. Cuts that wait must be flushed before.
void SaveWorkpiece(qdVerifierBOArchive& archive, const WorkpiecePointer& workpiece);

/// Throws for a stock that can't be, and for one that doesn't fit into the memory.
WorkpiecePointer LoadWorkpiece(qdVerifierBIArchive& archive);
} // namespace Verifier
