/*
 * Hands texts to the logger's stream and returns the logger for chaining.
 */
#include "foundation/streams/qdLogger.h"

namespace misc
{
qdLogger& qdLogger::operator<<(const qdstring& text)
{
    m_stream->Write(text);
    return *this;
}
} // namespace misc
