#pragma once

#include <cstdint>

namespace misc
{
/// The types as which a value is stored in the full and in the compact format.
template <class T>
struct qdStoredType
{
    using Full = T;
    using Compact = T;
};

template <>
struct qdStoredType<bool>
{
    using Full = std::uint8_t;
    using Compact = std::uint8_t;
};
template <>
struct qdStoredType<wchar_t>
{
    using Full = char16_t;
    using Compact = char16_t;
};
template <>
struct qdStoredType<std::int32_t>
{
    using Full = std::int32_t;
    using Compact = std::int16_t;
};
template <>
struct qdStoredType<std::uint32_t>
{
    using Full = std::uint32_t;
    using Compact = std::uint16_t;
};
template <>
struct qdStoredType<double>
{
    using Full = double;
    using Compact = float;
};
template <>
struct qdStoredType<long double> : qdStoredType<double>
{
};
} // namespace misc
