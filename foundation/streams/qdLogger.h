#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdTxtOutputStream.h"

namespace misc
{
/// Ends a line of a logger.
struct qdEndOfLine
{
};

/// The host's trace. Every text reaches the stream in one write, and so does every end of a line.
class QD_API qdLogger
{
public:
    explicit qdLogger(const qdAutoPointer<qdTxtOutputStream>& stream) : m_stream(stream) {}

    /// Throws when the logger has no stream.
    qdLogger& operator<<(const qdstring& text);
    qdLogger& operator<<(qdEndOfLine) { return *this << qdstring(L"\n"); }

private:
    qdAutoPointer<qdTxtOutputStream> m_stream;
};
} // namespace misc
