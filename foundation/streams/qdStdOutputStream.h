#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdBinOutputStream.h"

#include <ostream>

namespace misc
{
/// Bytes into a wide stream, one character of the same value each. The stream stays the caller's, who opens its file in
/// binary mode and keeps it alive.
class QD_API qdStdOutputStream : public qdBinOutputStream
{
public:
    explicit qdStdOutputStream(std::wostream* stream) : m_stream(stream) { m_stream.ReleaseOwnership(); }

    /// Throws a `misc::qdException` with code `qdmiscError::CannotWrite` at the first character that fails.
    void Write(const void* data, const std::size_t& size) override;
    void Flush() override;

    void* GetData() override; ///< the standard stream's buffer object
    std::size_t GetSize() override;

private:
    qdAutoPointer<std::wostream> m_stream;
};
} // namespace misc
