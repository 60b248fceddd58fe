/*
 * Keeps tables of class and object numbers in step with those of the library and compares the
 * numbers from the archive with them before they are used. A pointer load pushes an entry; the
 * checks of class id, class name and object number then fill it in as the library reads them, and
 * the entry tells DropPointer what to delete when something throws. Registering a class and
 * loading an object both go through FindOrAddClass, so the class table grows in the library's
 * order.
 */
#include "foundation/streams/qdCheckedIArchive.h"

#include "foundation/streams/qdBIBoostArchive.h"

#include <boost/archive/archive_exception.hpp>
#include <boost/serialization/void_cast.hpp>

#include <algorithm>

namespace misc
{
namespace
{
using boost::archive::archive_exception;

constexpr std::int16_t kNullPointer = -1;

[[noreturn]] void ThrowDamaged()
{
    throw archive_exception(archive_exception::input_stream_error);
}
} // namespace

void qdCheckedIArchive::register_basic_serializer(const boost::archive::detail::basic_iserializer& type)
{
    FindOrAddClass(type);
    common_iarchive::register_basic_serializer(type);
}

void qdCheckedIArchive::load_object(void* object, const boost::archive::detail::basic_iserializer& type)
{
    // An object loaded in place may get a number too, but it is part of something else, so no
    // pointer may own it.
    m_current = {.classId = FindOrAddClass(type), .isOwnable = false};
    // The library puts the address of raw memory into the pointer before it constructs the object
    // there. The first load at that address shows that the construction is over; later ones are
    // bases or first members and must not replace the type.
    if (!m_pointers.empty() && *m_pointers.back().object == object && !m_pointers.back().constructedType)
        m_pointers.back().constructedType = &type;
    common_iarchive::load_object(object, type);
}

const qdCheckedIArchive::PointerLoader* qdCheckedIArchive::load_pointer(
    void*& object, const PointerLoader* loader, Finder finder)
{
    // Taken now, as pointers inside the object overwrite m_wantedType while they load.
    const boost::serialization::extended_type_info& wantedType = *m_wantedType;
    // The exchange keeps the wish for ownership from passing on to pointers inside the object.
    m_pointers.push_back({.object = &object, .loader = loader, .isOwned = std::exchange(m_wantsOwned, false)});
    try
    {
        const PointerLoader* const found = common_iarchive::load_pointer(object, loader, finder);
        // Tests the conversion to the wanted type here, while a failure still leads to DropPointer
        // and the object isn't lost.
        if (object && found != loader && !boost::serialization::void_upcast(found->get_eti(), wantedType, object))
            throw archive_exception(archive_exception::unregistered_class);
        if (object && m_pointers.back().isOwned && !m_pointers.back().hasNumber)
            ThrowDamaged();
        m_pointers.pop_back();
        return found;
    }
    catch (...)
    {
        DropPointer();
        throw;
    }
}

/// Deletes what a failed load leaves behind, as far as it got.
void qdCheckedIArchive::DropPointer()
{
    const PointerLoad load = m_pointers.back();
    m_pointers.pop_back();
    void* const object = std::exchange(*load.object, nullptr);
    // A reference leads to an object that an earlier load brought, so it must survive this
    // failure.
    if (!object || load.isReference)
        return;
    // Without a constructed type there is just raw memory, on which no destructor may run.
    if (load.constructedType)
        load.constructedType->destroy(object);
    else
        operator delete(object);
}

void qdCheckedIArchive::CheckClassId(std::int16_t id)
{
    if (id == kNullPointer)
        return;
    // Classes are numbered as they appear: with 3 known, 0 to 2 mean those, 3 announces a new one,
    // and 4 is damage.
    const auto known = static_cast<std::int16_t>(m_classes.size());
    if (id < 0 || id > known)
        ThrowDamaged();
    m_current = {.classId = id, .isOwnable = true};

    const PointerLoader* const loader = m_pointers.back().loader;
    if (id < known && !m_classes[id]->get_bpis_ptr())
        ThrowDamaged();
    // For a new class that is abstract or polymorphic the archive goes on with a name, and
    // CheckClassName adds the class. Otherwise it has to be the pointer's own class.
    const bool isNamed = !loader || loader->get_basic_serializer().is_polymorphic();
    if (id == known && !isNamed)
        AddNewClass(loader);
}

void qdCheckedIArchive::CheckClassName(const char* name)
{
    const boost::serialization::extended_type_info* const type = boost::serialization::extended_type_info::find(name);
    if (!type)
        throw archive_exception(archive_exception::unregistered_class, name);
    using SerializerMap = boost::archive::detail::archive_serializer_map<qdBIBoostArchive>;
    AddNewClass(static_cast<const PointerLoader*>(SerializerMap::find(*type)));
}

void qdCheckedIArchive::CheckObjectId(std::uint32_t id)
{
    if (m_current.isOwnable)
        m_pointers.back().hasNumber = true;
    // Objects count the same way: with 5 known, 5 is new, 2 refers back and 6 is damage.
    if (id == m_objects.size())
    {
        m_objects.push_back(m_current);
        return;
    }
    // The classes must agree as well, since the library hands out the stored address without
    // comparing types.
    if (id > m_objects.size() || m_objects[id].classId != m_current.classId)
        ThrowDamaged();
    if (!m_current.isOwnable)
        return;
    m_pointers.back().isReference = true;
    m_knownObject = id;
    if (m_pointers.back().isOwned && !m_objects[id].isOwnable)
        ThrowDamaged();
}

std::int16_t qdCheckedIArchive::FindOrAddClass(const boost::archive::detail::basic_iserializer& type)
{
    const auto known = std::ranges::find(m_classes, &type);
    const auto id = static_cast<std::int16_t>(known - m_classes.begin());
    if (known == m_classes.end())
        m_classes.push_back(&type);
    return id;
}

/// A class that the archive calls new and that isn't would shift all later numbers.
void qdCheckedIArchive::AddNewClass(const PointerLoader* loader)
{
    const std::size_t known = m_classes.size();
    if (!loader || FindOrAddClass(loader->get_basic_serializer()) != static_cast<std::int16_t>(known))
        ThrowDamaged();
}
} // namespace misc
