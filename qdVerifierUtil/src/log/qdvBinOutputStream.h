#pragma once

#include "foundation/qdstring.h"
#include "foundation/streams/qdBinOutputStream.h"

#include <memory>

namespace VerifierUtil
{
/// A log of records, of which it writes the header itself.
class qdvBinOutputStream : public misc::qdBinOutputStream
{
public:
    /// A new file. A compressed one is smaller, but can't be read before it is closed.
    qdvBinOutputStream(const misc::qdstring& fileName, bool compress);

    /// Goes on behind what the host's stream has; that must outlive the log.
    explicit qdvBinOutputStream(misc::qdBinOutputStream& stream) : m_stream(&stream) { WriteHeader(); }

    void Write(const void* data, const std::size_t& size) override { m_stream->Write(data, size); }
    void Flush() override { m_stream->Flush(); }

    /// Completes the file, or throws. Destroying the log does the same, but can only report a failure.
    void Close();

private:
    class PlainFile;
    class CompressedFile;

    void WriteHeader();

    std::unique_ptr<misc::qdBinOutputStream> m_file; ///< empty over a host's stream
    misc::qdBinOutputStream* m_stream;
};
} // namespace VerifierUtil
