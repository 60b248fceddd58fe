#pragma once

#include "foundation/streams/qdBinInputStream.h"
#include "foundation/streams/qdBinOutputStream.h"
#include "foundation/streams/qdOptimizedMemoryStream.h"

namespace Verifier
{
/// Copies a state within the process: the engine serializes it into the stream and reads it back.
class qdSimulationCopyStream : public misc::qdBinInputStream,
                               public misc::qdBinOutputStream,
                               public misc::qdOptimizedMemoryStream
{
public:
    /// `isRawCopy` tells the serialize functions that they may move raw memory through `Reserve`, `Write` and `Read`
    /// instead of single elements; their reading side must then mirror the writing side.
    qdSimulationCopyStream(bool isRawCopy, std::size_t firstBlockSize, std::size_t defaultBlockSize)
        : qdOptimizedMemoryStream(firstBlockSize, defaultBlockSize), m_isRawCopy(isRawCopy)
    {
    }

    bool IsRawCopy() const { return m_isRawCopy; }

    using qdBinInputStream::Read;
    void Read(void* buffer, std::size_t& size) override { qdOptimizedMemoryStream::Read(buffer, size); }
    void Write(const void* data, const std::size_t& size) override { qdOptimizedMemoryStream::Write(data, size); }

private:
    bool m_isRawCopy;
};
} // namespace Verifier
