#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"

#include <boost/mpl/int.hpp>
#include <boost/serialization/split_free.hpp>
#include <boost/serialization/version.hpp>

namespace Verifier
{
/// Stands in a file for what the handles of one object share. It has no content: that two handles name the same one
/// says that they belong together.
struct StoredOwner
{
    static std::tuple<> GetFields() { return {}; }
};

/// Stores or loads what a handle points at. Handles that share it will share it again.
template <class Archive, class Handle>
void SerializeShared(Archive& archive, Handle& handle)
{
    if constexpr (Archive::is_saving::value)
        archive << static_cast<const typename Handle::element_type*>(handle.get());
    else
        handle = static_cast<qdVerifierBIArchive&>(archive).template LoadShared<Handle>();
}
} // namespace Verifier

namespace boost::serialization
{
template <class T>
struct version<misc::qdAutoPointer<T>>
{
    using type = mpl::int_<1>;
    static constexpr int value = 1;
};

template <class T>
void save(misc::qdBOBoostArchive& archive, const misc::qdAutoPointer<T>& pointer, unsigned int)
{
    const T* const object = pointer.Get();
    archive << object;
    if (!object)
        return;
    const auto* const owner = reinterpret_cast<const Verifier::StoredOwner*>(object); // only its address is used
    archive << owner;
}

template <class T>
void load(misc::qdBIBoostArchive& archive, misc::qdAutoPointer<T>& pointer, unsigned int version)
{
    auto& engineArchive = static_cast<Verifier::qdVerifierBIArchive&>(archive);
    pointer = engineArchive.LoadShared<misc::qdAutoPointer<T>>();
    if (pointer && version > 0 && !engineArchive.LoadShared<std::shared_ptr<Verifier::StoredOwner>>())
        misc::ThrowException("null data deserialized for non null autopointer");
}

template <class Archive, class T>
void serialize(Archive& archive, misc::qdAutoPointer<T>& pointer, unsigned int version)
{
    split_free(archive, pointer, version);
}
} // namespace boost::serialization
