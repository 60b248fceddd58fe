#pragma once

#include "foundation/streams/qdvBinOutputZLIB.h"

namespace Verifier
{
/// The file behind every operation of the engine that saves by name. The old file stays until the new one is whole; a
/// save calls `Flush` at its end and is good when that returns.
using qdvCompressedOutputFileStream = qdvBinOutputZLIB;
} // namespace Verifier
