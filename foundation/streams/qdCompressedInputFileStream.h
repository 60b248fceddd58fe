#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdstring.h"
#include "foundation/streams/qdBinInputStream.h"

#include <iosfwd>

namespace pack
{
/// Reads what `qdCompressedOutputFileStream` wrote, whatever its method.
class qdCompressedInputFileStream : public misc::qdBinInputStream
{
public:
    explicit qdCompressedInputFileStream(const misc::qdstring& fileName);

    void SetStream(const misc::qdAutoPointer<std::istream>& stream);

    using qdBinInputStream::Read;

    /// bzip2 data ends with a shorter read, and the next one throws; zlib data throws when a read passes its end.
    void Read(void* buffer, std::size_t& size) override { m_reader->Read(buffer, size); }

    /// The number of uncompressed bytes, or 0 when the file doesn't tell.
    std::size_t GetSize() override { return m_reader->GetSize(); }

private:
    misc::qdAutoPointer<misc::qdBinInputStream> m_reader; ///< of the file's method
};
} // namespace pack
