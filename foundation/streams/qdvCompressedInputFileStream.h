#pragma once

#include "foundation/streams/qdBinInputStream.h"
#include "foundation/streams/qdvBinInputZLIB.h"

namespace Verifier
{
/// Reads the engine's compressed files. A read is whole or throws.
class QD_API qdvCompressedInputFileStream : public misc::qdBinInputStream
{
public:
    explicit qdvCompressedInputFileStream(const misc::qdstring& fileName) : m_input(fileName) {}
    explicit qdvCompressedInputFileStream(const misc::qdAutoPointer<std::istream>& stream) : m_input(stream) {}

    using qdBinInputStream::Read;
    void Read(void* buffer, std::size_t& size) override { m_input.Read(buffer, size); }

private:
    qdvBinInputZLIB m_input;
};
} // namespace Verifier
