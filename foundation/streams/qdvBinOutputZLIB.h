#pragma once

#include "foundation/streams/qdOutputFile.h"

#include <string>

namespace Verifier
{
/// Writes a file of zlib blocks. One write never straddles two blocks.
class QD_API qdvBinOutputZLIB : public misc::qdBinOutputStream
{
public:
    explicit qdvBinOutputZLIB(const misc::qdstring& fileName);

    /// Finishes the file, unless an exception passes: then the old file stays.
    ~qdvBinOutputZLIB() override;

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
