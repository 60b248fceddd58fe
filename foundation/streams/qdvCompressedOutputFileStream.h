#pragma once

#include "foundation/streams/qdvBinOutputZLIB.h"

namespace Verifier
{
/// The file behind every operation of the engine that saves by name. The old file stays until the new one is whole; a
/// save calls `Flush` at its end and is good when that returns.
class QD_API qdvCompressedOutputFileStream : public misc::qdBinOutputStream
{
public:
    explicit qdvCompressedOutputFileStream(const misc::qdstring& fileName) : m_fileName(fileName), m_output(fileName) {}

    void Write(const void* data, const std::size_t& size) override { m_output.Write(data, size); }
    void Flush() override { m_output.Flush(); }

    const misc::qdstring& GetFileName() const { return m_fileName; }

private:
    misc::qdstring m_fileName;
    qdvBinOutputZLIB m_output;
};
} // namespace Verifier
