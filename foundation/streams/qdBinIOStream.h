/*
 * Joins both directions in one stream over a single shared qdBinStream.
 */
#pragma once

#include "foundation/streams/qdBinInputStream.h"
#include "foundation/streams/qdBinOutputStream.h"

namespace misc
{
class QD_API qdBinIOStream : public qdBinInputStream, public qdBinOutputStream
{
};
} // namespace misc
