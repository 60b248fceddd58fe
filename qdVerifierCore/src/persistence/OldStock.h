#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/names/Declarations.h"

namespace misc
{
class qdBIBasicTypes;
}

namespace Verifier
{
/// Reads a stock of the time before archives: value by value, and without versions. Throws for any other text at the
/// beginning, and for nails that don't fit its grid.
misc::qdAutoPointer<qdvWorkpiece> LoadOldStock(misc::qdBIBasicTypes& reader);
} // namespace Verifier
