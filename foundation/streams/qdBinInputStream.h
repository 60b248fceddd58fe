#pragma once

#include "foundation/streams/qdBinStream.h"

#include <cstdint>

namespace misc
{
/// The source of every binary reader. A host may hand in its own.
class QD_API qdBinInputStream : public virtual qdBinStream
{
public:
    /// Delivers at most `size` bytes and stores in `size` how many. At the end of its data a stream delivers fewer or
    /// throws.
    virtual void Read(void* buffer, std::size_t& size) = 0;

    /// The same for callers that count in 32 bits. A derived class that overrides only the first form keeps this one
    /// visible with a `using`.
    virtual void Read(void* buffer, std::uint32_t& size)
    {
        std::size_t delivered = size;
        Read(buffer, delivered);
        size = static_cast<std::uint32_t>(delivered);
    }
};
} // namespace misc
