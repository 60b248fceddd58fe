#pragma once

namespace Verifier
{
/// Stores or loads the values one after the other.
template <class Archive, class... Values>
void SerializeAll(Archive& archive, Values&&... values)
{
    (void)(archive & ... & values);
}
} // namespace Verifier
