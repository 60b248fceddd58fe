#pragma once

#include <cstdint>
#include <tuple>

namespace Verifier
{
/// Stores or loads the values one after the other.
template <class Archive, class... Values>
void SerializeAll(Archive& archive, Values&&... values)
{
    (void)(archive & ... & values);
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
