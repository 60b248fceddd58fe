#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdTxtOutputStream.h"

#include <iosfwd>

namespace misc
{
/// Text into a standard stream, which stays the caller's and must outlive this one.
class QD_API qdStdTxtOutputStream : public qdTxtOutputStream
{
public:
    explicit qdStdTxtOutputStream(std::wostream* stream);

    void Flush() override {}

    /// The stream's width and fill apply; throws when there is no stream.
    void Write(const qdstring& text) override { *m_stream << text.ToWString(); }

private:
    qdAutoPointer<std::wostream> m_stream;
};
} // namespace misc
