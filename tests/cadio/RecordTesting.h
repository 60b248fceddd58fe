#pragma once

#include "tests/foundation/streams/StreamTesting.h"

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

/// What a reader of today's format makes of the bytes, and how many it takes.
template <class Reader, class Read>
auto ReadRecord(std::string bytes, std::uint32_t version, const Read& read)
{
    misc::qdMemoryIOStream stream;
    stream.Attach(bytes.data(), bytes.size());
    Reader reader(stream, version, {.wideCharacters = true, .wideSizes = true});
    auto result = read(reader);
    return std::pair(result, stream.GetPosition());
}

/// The same for a reader that must take them all.
template <class Reader, class Read>
auto ReadWholeRecord(const std::string& bytes, std::uint32_t version, const Read& read)
{
    const auto [result, size] = ReadRecord<Reader>(bytes, version, read);
    EXPECT_EQ(size, bytes.size()) << version;
    return result;
}
