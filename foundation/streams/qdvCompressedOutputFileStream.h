#pragma once

#include "foundation/streams/qdOutputFile.h"

#include <string>

namespace Verifier
{
/// The file behind every operation of the engine that saves by name, in zlib blocks; one write never straddles two. The
/// old file stays until the new one is whole; a save calls `Flush` at its end and is good when that returns.
class QD_API qdvCompressedOutputFileStream : public misc::qdBinOutputStream
{
public:
    explicit qdvCompressedOutputFileStream(const misc::qdstring& fileName);

    /// Finishes the file, unless an exception passes: then the old file stays.
    ~qdvCompressedOutputFileStream() override;

    /// Takes at most 1 MiB at once.
    void Write(const void* data, const std::size_t& size) override;

    /// Ends the block and completes the file.
    void Flush() override;

private:
    void WriteBlock();

    std::string m_block;
    misc::qdOutputFile m_file;
    int m_exceptionsBefore;
};
} // namespace Verifier
