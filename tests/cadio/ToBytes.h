#pragma once

#include <string>

inline std::string ToBytesOf(const std::string& bytes)
{
    return bytes;
}

/// A text as streams hold it: its length in 8 bytes, then 2 bytes a character.
inline std::string ToBytesOf(const std::u16string& text)
{
    const std::uint64_t size = text.size();
    return std::string(reinterpret_cast<const char*>(&size), sizeof size) +
           std::string(reinterpret_cast<const char*>(text.data()), 2 * size);
}

template <class T>
std::string ToBytesOf(const T& value)
{
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

/// One value after the other, as a record holds them. Plain strings are bytes already.
template <class... Values>
std::string ToBytes(const Values&... values)
{
    return (ToBytesOf(values) + ...);
}
