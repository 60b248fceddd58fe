/*
 * Starts an archive with its header, in the order marker, version, size flag, before an object can
 * be written.
 */
#include "foundation/streams/qdBOBoostArchive.h"

#include "foundation/qdException.h"

#include <boost/archive/impl/archive_serializer_map.ipp>

// The library leaves this map to be instantiated for a custom archive type; without it the
// registered serializers don't link.
template class boost::archive::detail::archive_serializer_map<misc::qdBOBoostArchive>;

namespace misc
{
qdBOBoostArchive::qdBOBoostArchive(qdBinOutputStream& stream) : m_stream(&stream), m_writer(stream)
{
    m_writer.Write(kMarker);
    m_writer.Write(kVersion);
    m_writer.Write(true); // sizes take 8 bytes
}

void qdBOBoostArchive::InitTypeRegistration()
{
    ThrowException("misc::qdBOBoostArchive::InitTypeRegistration: this function must not be called");
}
} // namespace misc
