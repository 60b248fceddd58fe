#include "foundation/streams/qdBIBoostArchive.h"

#include "foundation/qdException.h"
#include "foundation/qdmiscError.h"
#include "foundation/streams/qdBOBoostArchive.h"

#include <boost/archive/archive_exception.hpp>
#include <boost/archive/impl/archive_serializer_map.ipp>

#include <limits>

template class boost::archive::detail::archive_serializer_map<misc::qdBIBoostArchive>;

namespace misc
{
qdBIBoostArchive::qdBIBoostArchive(qdBinInputStream& stream) : m_stream(&stream), m_reader(stream, {})
{
    constexpr std::uint32_t kFirstVersion = 222;
    constexpr std::uint32_t kFirstVersionWithWideCharacters = 429;
    constexpr std::uint32_t kLastVersionWithoutMarker = 848; // the oldest files start with their version
    m_version = m_reader.Read<std::uint32_t>();
    if (m_version == qdBOBoostArchive::kMarker)
        m_version = m_reader.Read<std::uint32_t>();
    else if (m_version < kFirstVersion || m_version > kLastVersionWithoutMarker)
        throw qdmiscException(qdmiscError::UnknownFormat);

    m_format.wideCharacters = m_version >= kFirstVersionWithWideCharacters || m_reader.Read<bool>();
    m_format.wideSizes = m_reader.Read<bool>();
    m_reader = qdBIBasicTypes(stream, m_format);
}

qdBIBoostArchive::qdBIBoostArchive(qdBinInputStream& stream, std::uint32_t version, const qdBasicTypesFormat& format)
    : m_stream(&stream), m_version(version), m_format(format), m_reader(stream, format)
{
}

void qdBIBoostArchive::InitTypeRegistration()
{
    ThrowException("misc::qdBIBoostArchive::InitTypeRegistration: this function must not be called");
}

void qdBIBoostArchive::load_override(boost::archive::class_name_type& name)
{
    using boost::archive::archive_exception;

    std::string text;
    load(text);
    if (text.size() >= BOOST_SERIALIZATION_MAX_KEY_SIZE)
        throw archive_exception(archive_exception::invalid_class_name);
    text.copy(name.t, text.size());
    name.t[text.size()] = '\0';
    CheckClassName(name.t);
}

void qdBIBoostArchive::load(std::string& text)
{
    qdstring wide;
    load(wide);
    text = wide.WideToAnsi();
}

void qdBIBoostArchive::load(qdstring& text)
{
    std::wstring wide;
    load(wide);
    text = std::move(wide);
}

void qdBIBoostArchive::load(boost::serialization::collection_size_type& count)
{
    count = boost::serialization::collection_size_type(m_reader.ReadSize());
}

void qdBIBoostArchive::load(boost::serialization::item_version_type& version)
{
    version = boost::serialization::item_version_type(m_reader.Read<std::uint32_t>());
}

void qdBIBoostArchive::load(boost::archive::version_type& version)
{
    version = boost::archive::version_type(m_reader.Read<std::uint32_t>());
}

void qdBIBoostArchive::load(boost::archive::object_id_type& id)
{
    const auto number = m_objectNumbers.FromFile(m_reader.Read<std::uint32_t>());
    if (!number)
        throw boost::archive::archive_exception(boost::archive::archive_exception::input_stream_error);
    id = boost::archive::object_id_type(*number);
    CheckObjectId(id);
}

void qdBIBoostArchive::load(boost::archive::class_id_type& id)
{
    m_lastClassId = m_reader.Read<std::int16_t>();
    id = boost::archive::class_id_type(int{m_lastClassId});
    CheckClassId(id);
}

std::uint32_t qdBIBoostArchive::LoadLong()
{
    const auto stored = m_reader.Read<std::uint64_t>();
    if (stored > std::numeric_limits<std::uint32_t>::max())
        throw qdmiscException(qdmiscError::TooLargeFor32Bits);
    return static_cast<std::uint32_t>(stored);
}
} // namespace misc
