#pragma once

#include "foundation/streams/qdBinInputStream.h"

#include <vector>

namespace Verifier
{
/// Puts a read buffer in front of another stream, which must outlive it.
class BufferedBinInputStream : public misc::qdBinInputStream
{
public:
    BufferedBinInputStream(misc::qdBinInputStream& source, std::size_t bufferSize);

    using qdBinInputStream::Read;

    /// Asks the source at most once, so it delivers fewer bytes when the source does.
    void Read(void* buffer, std::size_t& size) override;

private:
    std::size_t TakeBuffered(void* buffer, std::size_t size);

    misc::qdBinInputStream* m_source;
    std::vector<std::byte> m_buffer;
    std::size_t m_position = 0;
    std::size_t m_available = 0; ///< buffered bytes that are not delivered yet
};
} // namespace Verifier
