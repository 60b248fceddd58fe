#pragma once

#include "foundation/streams/qdArchiveTypes.h"
#include "foundation/streams/qdBIBasicTypes.h"
#include "foundation/streams/qdCheckedIArchive.h"

#include <boost/archive/detail/register_archive.hpp>
#include <boost/serialization/collection_size_type.hpp>
#include <boost/serialization/detail/stack_constructor.hpp>
#include <boost/serialization/item_version_type.hpp>
#include <boost/serialization/string.hpp>

#include <deque>
#include <list>
#include <vector>

namespace misc
{
/// Reads what `qdBOBoostArchive` writes, now or in an older format.
class qdBIBoostArchive : public qdCheckedIArchive, public qdArchiveState
{
public:
    /// Reads the header. The stream must outlive the archive.
    explicit qdBIBoostArchive(qdBinInputStream& stream);

    /// For data inside another file, which carries version and format itself.
    qdBIBoostArchive(qdBinInputStream& stream, std::uint32_t version, const qdBasicTypesFormat& format);

    std::uint32_t GetVersion() const { return m_version; }
    bool GetWideCharacters() const { return m_format.wideCharacters; }
    bool GetWideSizes() const { return m_format.wideSizes; }

    qdBinInputStream& GetStream() const { return *m_stream; }

    /// Only throws: it exists so that the serializers of this archive type are instantiated.
    virtual void InitTypeRegistration();

    void load_binary(void* data, std::size_t size) { m_reader.ReadBytes(data, size); }

private:
    friend class boost::archive::detail::common_iarchive<qdBIBoostArchive>;
    friend class boost::archive::detail::interface_iarchive<qdBIBoostArchive>;
    friend class boost::archive::load_access;

    template <class T>
    void load_override(T& value)
    {
        qdCheckedIArchive::load_override(value);
    }
    template <class T>
    void load_override(T*& pointer)
    {
        LoadPointer(pointer);
    }
    template <class T>
    void load_override(const qdArchivedLong<T>& field)
    {
        field.value = static_cast<T>(LoadLong());
    }
    void load_override(boost::archive::class_id_optional_type&) {}
    void load_override(boost::archive::class_name_type& name);

    template <class T>
    requires std::is_arithmetic_v<T>
    void load(T& value) { m_reader.Read(value); }
    void load(std::string& text);
    void load(std::wstring& text) { m_reader.ReadNarrowOrWide(text); }
    void load(qdstring& text);
    void load(boost::serialization::collection_size_type& count);
    void load(boost::serialization::item_version_type& version);
    void load(boost::archive::version_type& version);
    void load(boost::archive::object_id_type& id);
    void load(boost::archive::class_id_type& id);
    void load(boost::archive::tracking_type& isTracked) { isTracked = m_reader.Read<bool>(); }

    std::uint32_t LoadLong();

    qdBinInputStream* m_stream;
    std::uint32_t m_version = 0;
    qdBasicTypesFormat m_format;
    qdBIBasicTypes m_reader;
};

/// Reads a list as its elements arrive: the count comes from the file and must not size the memory. A vector moves its
/// elements meanwhile, so nothing in the archive may point at them.
template <class List>
void LoadList(qdBIBoostArchive& archive, List& list)
{
    using Item = typename List::value_type;

    boost::serialization::collection_size_type count;
    boost::serialization::item_version_type version;
    archive >> count >> version;
    list.clear();
    for (std::size_t i = 0; i < count; ++i)
    {
        if constexpr (std::is_default_constructible_v<Item>)
            archive >> list.emplace_back();
        else
        {
            boost::serialization::detail::stack_construct<qdBIBoostArchive, Item> item(archive, version);
            archive >> item.reference();
            list.push_back(std::move(item.reference()));
            archive.reset_object_address(&list.back(), &item.reference());
        }
    }
}

/// Found before the library's own functions of this name, which size the container first.
template <class T, class Allocator>
void load(qdBIBoostArchive& archive, std::vector<T, Allocator>& list, unsigned int)
{
    LoadList(archive, list);
}
template <class T, class Allocator>
void load(qdBIBoostArchive& archive, std::deque<T, Allocator>& list, unsigned int)
{
    LoadList(archive, list);
}
template <class T, class Allocator>
void load(qdBIBoostArchive& archive, std::list<T, Allocator>& list, unsigned int)
{
    LoadList(archive, list);
}
template <class Allocator>
void load(qdBIBoostArchive& archive, std::vector<bool, Allocator>& flags, unsigned int)
{
    boost::serialization::collection_size_type count;
    archive >> count;
    flags.clear();
    for (std::size_t i = 0; i < count; ++i)
    {
        bool flag = false;
        archive >> flag;
        flags.push_back(flag);
    }
}
} // namespace misc

BOOST_SERIALIZATION_REGISTER_ARCHIVE(misc::qdBIBoostArchive)
