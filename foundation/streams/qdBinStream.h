#pragma once

#include "foundation/qdExport.h"

#include <cstddef>

/// What all byte streams share; virtual, so that a stream for both directions holds it once.
class QD_API qdBinStream
{
public:
    /// The whole content when it lies in one block of memory, else null.
    virtual void* GetData() { return nullptr; }

    /// The number of bytes of the content; 0 also when it isn't known.
    virtual std::size_t GetSize() { return 0; }

    virtual ~qdBinStream() = default;
};
