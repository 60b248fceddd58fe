#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdstring.h"
#include "foundation/streams/qdBinInputStream.h"

#include <iosfwd>

namespace misc
{
/// The bytes of a file.
class QD_API qdStdInputStream : public qdBinInputStream
{
public:
    /// Throws `qdmiscError::CannotOpenFile` when the file can't be opened.
    explicit qdStdInputStream(const qdstring& fileName);

    /// Reads on from the stream's position.
    explicit qdStdInputStream(const qdAutoPointer<std::istream>& stream);

    using qdBinInputStream::Read;

    /// Delivers fewer bytes at the end of the file and throws `qdmiscError::EndOfStream` when none is left.
    void Read(void* buffer, std::size_t& size) override;

    void* GetData() override; ///< the standard stream's buffer object

    /// The length of the file. The next read stands at its end.
    std::size_t GetSize() override;

private:
    qdAutoPointer<std::istream> m_stream;
};
} // namespace misc
