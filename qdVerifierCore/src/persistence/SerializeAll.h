#pragma once

#include <boost/serialization/void_cast.hpp>

#include <cstdint>
#include <tuple>
#include <type_traits>

namespace Verifier
{
/// Values among others that only some versions have.
template <class... Values>
struct SometimesStored
{
    bool areThere;
    std::tuple<Values&...> values;
};

template <class... Values>
auto When(bool areThere, Values&&... values)
{
    return SometimesStored<std::remove_reference_t<Values>...>{areThere, {values...}};
}

/// Stores or loads the values one after the other.
template <class Archive, class... Values>
void SerializeAll(Archive& archive, Values&&... values);

template <class Archive, class Value>
void SerializeValue(Archive& archive, Value& value)
{
    archive& value;
}

template <class Archive, class... Values>
void SerializeValue(Archive& archive, SometimesStored<Values...>& stored)
{
    if (stored.areThere)
        std::apply([&archive](auto&... values) { SerializeAll(archive, values...); }, stored.values);
}

template <class Archive, class... Values>
void SerializeAll(Archive& archive, Values&&... values)
{
    (SerializeValue(archive, values), ...);
}

/// What an abstract base leaves in a file: a class without content.
template <class Base>
struct StoredBase
{
    static std::tuple<> GetFields() { return {}; }
};

/// Stores an object as such a base and the values that it is made of, and makes a loaded one of what it finds. Pointers
/// to the base can be stored, too.
template <class Base, class Stored = StoredBase<Base>, class Archive, class Object, class... Values>
void SerializeKind(Archive& archive, Object& object, Values... values)
{
    boost::serialization::void_cast_register<Object, Base>();
    Stored base;
    SerializeAll(archive, base, values...);
    if constexpr (Archive::is_loading::value)
        object = {values...};
}

/// Whether the archive has what files have since a version; new ones have everything.
template <class Archive>
bool IsSince(const Archive& archive, std::uint32_t fileVersion)
{
    if constexpr (Archive::is_saving::value)
        return true;
    else
        return archive.GetVersion() >= fileVersion;
}
} // namespace Verifier

namespace boost::serialization
{
/// Of whatever names its fields.
template <class Archive, class Stored>
requires requires(Stored& stored)
{
    stored.GetFields();
}
void serialize(Archive& archive, Stored& stored, unsigned int)
{
    std::apply([&](auto&... fields) { Verifier::SerializeAll(archive, fields...); }, stored.GetFields());
}
} // namespace boost::serialization
