#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdBinOutputStream.h"

#include <cstdint>
#include <cstdio>
#include <iosfwd>

namespace pack
{
enum class qdPackMethod : std::uint32_t
{
    BZip2 = 1,
    Zlib = 2
};

/// Compresses all that is written to it. Nothing can be read back before it is closed.
class qdCompressedOutputFileStream : public misc::qdBinOutputStream
{
public:
    qdCompressedOutputFileStream(std::FILE* file, qdPackMethod method, bool closesFile);

    /// Closes the stream, but can only tell the debugger output of a failure.
    ~qdCompressedOutputFileStream() override;

    /// Finishes what was open and starts anew on another stream.
    void Open(const misc::qdAutoPointer<std::ostream>& stream, qdPackMethod method);

    void Write(const void* data, const std::size_t& size) override { m_writer->Write(data, size); }

    /// Finishes the compressed data and lets go of the file; throws when the data isn't all there.
    void Close();

private:
    misc::qdAutoPointer<misc::qdBinOutputStream> m_writer; ///< of the method, empty when closed
};
} // namespace pack
