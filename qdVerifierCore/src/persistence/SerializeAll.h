#pragma once

#include <cstdint>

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
