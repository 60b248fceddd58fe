#pragma once

#include "foundation/streams/qdArchiveTypes.h"
#include "foundation/streams/qdBOBasicTypes.h"
#include "foundation/streams/qdObjectNumbers.h"

#include <boost/archive/detail/common_oarchive.hpp>
#include <boost/archive/detail/register_archive.hpp>
#include <boost/serialization/collection_size_type.hpp>
#include <boost/serialization/item_version_type.hpp>
#include <boost/serialization/string.hpp>

#include <memory>

class qdKinetraVerifierProgressHandler;

namespace misc
{
namespace SerializationProgress
{
class qdMultiSectionProgressWrapper;
}

/// Writes every saved state of the engine: the object protocol of boost.serialization over a byte stream.
class qdBOBoostArchive : public boost::archive::detail::common_oarchive<qdBOBoostArchive>
{
public:
    static constexpr std::uint32_t kMarker = 0x585A4451; ///< "QDZX"
    static constexpr std::uint32_t kVersion = 2055;

    /// Writes the header. The stream must outlive the archive.
    explicit qdBOBoostArchive(qdBinOutputStream& stream);

    using Progress = std::shared_ptr<SerializationProgress::qdMultiSectionProgressWrapper>;

    /// Reports to the handler, or to nobody when it is null.
    void SetProgressHandler(qdKinetraVerifierProgressHandler* handler, std::uint64_t limit);
    Progress GetProgress() const { return m_progress; } ///< empty when nobody is told

    /// The geometry writer that the persistence code keeps with the archive.
    bool HasCadcamCodec() const { return m_cadcamCodec != nullptr; }
    const std::shared_ptr<void>& GetCadcamCodec() const { return m_cadcamCodec; }
    void SetCadcamCodec(const std::shared_ptr<void>& codec) { m_cadcamCodec = codec; }

    qdBinOutputStream& GetStream() const { return *m_stream; }

    /// Only throws: it exists so that the serializers of this archive type are instantiated.
    virtual void InitTypeRegistration();

    void save_binary(const void* data, std::size_t size) { m_stream->Write(data, size); }

    // For pointers that are written as bytes: each begins with the number of the class and that of the object.
    std::int16_t GetLastClassId() const { return m_lastClassId; }
    std::uint32_t TakeObjectId() { return m_objectNumbers.Take(); }

private:
    friend class boost::archive::detail::common_oarchive<qdBOBoostArchive>;
    friend class boost::archive::detail::interface_oarchive<qdBOBoostArchive>;
    friend class boost::archive::save_access;

    using Base = boost::archive::detail::common_oarchive<qdBOBoostArchive>;

    template <class T>
    void save_override(const T& value)
    {
        Base::save_override(value);
    }
    template <class T>
    void save_override(const qdArchivedLong<T>& field)
    {
        save(std::uint64_t{static_cast<std::uint32_t>(field.value)});
    }
    void save_override(const boost::archive::class_id_optional_type&) {}
    void save_override(const boost::archive::class_name_type& name) { save(std::string(name)); }

    template <class T>
    requires std::is_arithmetic_v<T>
    void save(T value) { m_writer.Write(value); }
    void save(const std::string& text) { save(qdstring::AnsiToWide(text.data(), text.size())); }
    void save(const std::wstring& text) { m_writer.Write(text); }
    void save(const qdstring& text) { save(text.ToWString()); }
    void save(const boost::serialization::collection_size_type& count) { save(std::size_t{count}); }
    void save(const boost::serialization::item_version_type& version) { save(std::uint32_t{version}); }
    void save(const boost::archive::version_type& version) { save(std::uint32_t{version}); }

    /// And object references.
    void save(const boost::archive::object_id_type& id) { save(m_objectNumbers.ToFile(std::uint32_t{id})); }

    /// And class id references.
    void save(const boost::archive::class_id_type& id)
    {
        m_lastClassId = std::int16_t{id};
        save(m_lastClassId);
    }
    void save(const boost::archive::tracking_type& isTracked) { save(bool{isTracked}); }

    Progress m_progress;
    qdBinOutputStream* m_stream;
    qdBOBasicTypes m_writer;
    qdObjectNumbers m_objectNumbers;
    std::int16_t m_lastClassId = -1;
    std::shared_ptr<void> m_cadcamCodec;
};
} // namespace misc

BOOST_SERIALIZATION_REGISTER_ARCHIVE(misc::qdBOBoostArchive)
