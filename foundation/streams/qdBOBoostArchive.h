/*
 * Turns the values that boost.serialization hands over into stored numbers and strings.
 * save_override picks out the types with a stored form of their own and leaves the rest to the
 * base class, which walks through objects and pointers and comes back to the save overloads for
 * ids, versions and plain values. Those overloads reduce their argument to a number or a wide
 * string, which m_writer puts into the stream.
 */
#pragma once

#include "foundation/streams/qdArchiveTypes.h"
#include "foundation/streams/qdBOBasicTypes.h"

#include <boost/archive/detail/common_oarchive.hpp>
#include <boost/archive/detail/register_archive.hpp>
#include <boost/serialization/collection_size_type.hpp>
#include <boost/serialization/item_version_type.hpp>
#include <boost/serialization/string.hpp>

namespace misc
{
/// Writes every saved state of the engine: the object protocol of boost.serialization over a byte stream.
class qdBOBoostArchive : public boost::archive::detail::common_oarchive<qdBOBoostArchive>, public qdArchiveState
{
public:
    static constexpr std::uint32_t kMarker = 0x585A4451; ///< "QDZX"
    static constexpr std::uint32_t kVersion = 2055;

    /// Writes the header. The stream must outlive the archive.
    explicit qdBOBoostArchive(qdBinOutputStream& stream);

    qdBinOutputStream& GetStream() const { return *m_stream; }

    /// Only throws: it exists so that the serializers of this archive type are instantiated.
    virtual void InitTypeRegistration();

    // Goes past m_writer and stores no length, so the reader has to know the size from elsewhere.
    void save_binary(const void* data, std::size_t size) { m_stream->Write(data, size); }

private:
    // The library's base classes call the private save_override and save of this class.
    friend class boost::archive::detail::common_oarchive<qdBOBoostArchive>;
    friend class boost::archive::detail::interface_oarchive<qdBOBoostArchive>;
    friend class boost::archive::save_access;

    using Base = boost::archive::detail::common_oarchive<qdBOBoostArchive>;

    template <class T>
    void save_override(const T& value)
    {
        Base::save_override(value);
    }
    // Takes 8 bytes without sign extension: -1 is stored as 4294967295, not as eight bytes of
    // 0xFF.
    template <class T>
    void save_override(const qdArchivedLong<T>& field)
    {
        save(std::uint64_t{static_cast<std::uint32_t>(field.value)});
    }
    // Writes nothing, and the reader's overload reads nothing; the two have to change together.
    void save_override(const boost::archive::class_id_optional_type&) {}
    void save_override(const boost::archive::class_name_type& name) { save(std::string(name)); }

    template <class T>
    requires std::is_arithmetic_v<T>
    void save(T value) { m_writer.Write(value); }
    // Narrow text is stored like wide text: "abc" takes 8 bytes for the count 3 and 6 for its
    // units, 14 together.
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
        // Takes 2 bytes. A null pointer comes through here too, as the id -1.
        m_lastClassId = std::int16_t{id};
        save(m_lastClassId);
    }
    void save(const boost::archive::tracking_type& isTracked) { save(bool{isTracked}); }

    qdBinOutputStream* m_stream;
    // Made without the compact flag, so integers and doubles keep their full width.
    qdBOBasicTypes m_writer;
};
} // namespace misc

// Gives exported classes their serializers for this archive. It stands outside the namespace
// because the macro opens boost's own.
BOOST_SERIALIZATION_REGISTER_ARCHIVE(misc::qdBOBoostArchive)
