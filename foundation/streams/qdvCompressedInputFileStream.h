#pragma once

#include "foundation/streams/qdvBinInputZLIB.h"

namespace Verifier
{
/// Reads the engine's compressed files.
using qdvCompressedInputFileStream = qdvBinInputZLIB;
} // namespace Verifier
