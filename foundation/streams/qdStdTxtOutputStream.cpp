/*
 * Wraps the caller's wide stream and gives up ownership of it at once.
 */
#include "foundation/streams/qdStdTxtOutputStream.h"

#include <ostream>

namespace misc
{
qdStdTxtOutputStream::qdStdTxtOutputStream(std::wostream* stream) : m_stream(stream)
{
    if (stream)
        m_stream.ReleaseOwnership();
}
} // namespace misc
