#pragma once

#include <boost/archive/detail/common_iarchive.hpp>

#include <cstdint>
#include <vector>

namespace misc
{
class qdBIBoostArchive;

/// Makes the object protocol of boost.serialization safe for damaged data. The library indexes its tables with the
/// numbers that it reads, takes any earlier object for the one that is referred to, and loses what it was loading when
/// something throws. This class keeps the same numbers, checks them first, and deletes what remained unfinished.
class qdCheckedIArchive : public boost::archive::detail::common_iarchive<qdBIBoostArchive>
{
public:
    // The library's templates call these instead of their namesakes in the base.
    void register_basic_serializer(const boost::archive::detail::basic_iserializer& type);
    void load_object(void* object, const boost::archive::detail::basic_iserializer& type);

    using PointerLoader = boost::archive::detail::basic_pointer_iserializer;
    using Finder = const PointerLoader* (*)(const boost::serialization::extended_type_info&);
    const PointerLoader* load_pointer(void*& object, const PointerLoader* loader, Finder finder);

    /// Loads a pointer for whoever will delete its object: refuses one that lies inside another object.
    template <class T>
    void LoadOwned(T*& pointer)
    {
        m_wantsOwned = true;
        LoadPointer(pointer);
    }

    /// That the library has read, each once. They have numbers in their order.
    std::size_t GetObjectCount() const { return m_objects.size(); }

    /// To which the last pointer led that brought no new one.
    std::size_t GetKnownObject() const { return m_knownObject; }

protected:
    /// Loads a pointer that stays null when that fails.
    template <class T>
    void LoadPointer(T*& pointer)
    {
        using TypeInfo = typename boost::serialization::type_info_implementation<T>::type;
        m_wantedType = &boost::serialization::singleton<TypeInfo>::get_const_instance();
        pointer = nullptr;
        T* loaded = nullptr;
        common_iarchive::load_override(loaded);
        pointer = loaded;
    }

    // What was read of the protocol, to be checked before the library sees it.
    void CheckClassId(std::int16_t id);
    void CheckClassName(const char* name);
    void CheckObjectId(std::uint32_t id);

private:
    /// A pointer on its way. While it loads its object, those of the object's parts lie above it.
    struct PointerLoad
    {
        void** object;
        const PointerLoader* loader;
        const boost::archive::detail::basic_iserializer* constructedType = nullptr;
        bool isOwned = false;
        bool isReference = false; ///< to an earlier object
        bool hasNumber = false;   ///< or nobody could share the object
    };

    struct LoadedObject
    {
        std::int16_t classId;
        bool isOwnable; ///< stands alone on the heap
    };

    std::int16_t FindOrAddClass(const boost::archive::detail::basic_iserializer& type);
    void AddNewClass(const PointerLoader* loader);
    void DropPointer();

    std::vector<const boost::archive::detail::basic_iserializer*> m_classes; ///< by class id
    std::vector<LoadedObject> m_objects;                                     ///< by object id
    LoadedObject m_current = {};                                             ///< whose id comes next
    std::size_t m_knownObject = 0;
    std::vector<PointerLoad> m_pointers;
    const boost::serialization::extended_type_info* m_wantedType = nullptr;
    bool m_wantsOwned = false;
};
} // namespace misc
