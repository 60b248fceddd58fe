#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdstring.h"
#include "foundation/streams/qdBinInputStream.h"

#include <iosfwd>
#include <string>

namespace Verifier
{
/// Reads the engine's compressed files, a row of zlib blocks, as if they were one piece.
class QD_API qdvCompressedInputFileStream : public misc::qdBinInputStream
{
public:
    explicit qdvCompressedInputFileStream(const misc::qdstring& fileName);
    explicit qdvCompressedInputFileStream(const misc::qdAutoPointer<std::istream>& stream);

    using qdBinInputStream::Read;

    /// Delivers exactly `size` bytes or throws.
    void Read(void* buffer, std::size_t& size) override;

private:
    bool LoadBlock();

    misc::qdAutoPointer<std::istream> m_stream;
    std::string m_block;
    std::size_t m_position = 0;
};
} // namespace Verifier
