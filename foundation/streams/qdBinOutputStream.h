#pragma once

#include "foundation/streams/qdBinStream.h"

namespace misc
{
/// The sink of every binary writer. A host may hand in its own.
class QD_API qdBinOutputStream : public virtual qdBinStream
{
public:
    /// Writes all bytes or throws.
    virtual void Write(const void* data, const std::size_t& size) = 0;

    /// Pushes what the stream holds back towards the medium, or throws.
    virtual void Flush() {}
};
} // namespace misc
