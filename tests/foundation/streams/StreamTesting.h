#pragma once

#include "foundation/qdException.h"
#include "foundation/streams/qdMemoryIOStream.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

#include <chrono>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <numeric>
#include <string>

/// A folder for one test, removed with everything in it.
class TemporaryFolder
{
public:
    TemporaryFolder()
    {
        std::string pattern = testing::TempDir() + "qd-XXXXXX";
        m_path = mkdtemp(pattern.data());
    }
    ~TemporaryFolder() { std::filesystem::remove_all(m_path); }

    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::string File(const std::string& name) const { return (m_path / name).string(); }
    std::ptrdiff_t CountFiles() const
    {
        return std::distance(std::filesystem::directory_iterator(m_path), std::filesystem::directory_iterator());
    }

private:
    std::filesystem::path m_path;
};

inline std::string LoadBytes(const std::string& name)
{
    std::ifstream file(name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

inline void StoreBytes(const std::string& name, const std::string& bytes)
{
    std::ofstream(name, std::ios::binary) << bytes;
}

/// Replaces a file as careful editors do: at once, and with another time than before.
inline void ReplaceBytes(const std::string& name, const std::string& bytes)
{
    const std::string replacement = name + ".new";
    StoreBytes(replacement, bytes);
    std::filesystem::last_write_time(replacement, std::filesystem::last_write_time(name) + std::chrono::seconds(1));
    std::filesystem::rename(replacement, name);
}

/// What a file holds at a position.
template <class T>
T ReadAt(const std::string& bytes, std::size_t position)
{
    T value;
    std::memcpy(&value, bytes.data() + position, sizeof value);
    return value;
}

/// While it lives, files can't grow beyond the size, as on a full disk.
class FileSizeLimit
{
public:
    explicit FileSizeLimit(rlim_t size) : m_previousHandler(std::signal(SIGXFSZ, SIG_IGN))
    {
        getrlimit(RLIMIT_FSIZE, &m_previous);
        const rlimit limit = {size, m_previous.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FileSizeLimit()
    {
        setrlimit(RLIMIT_FSIZE, &m_previous);
        std::signal(SIGXFSZ, m_previousHandler);
    }

private:
    void (*m_previousHandler)(int);
    rlimit m_previous;
};

/// At most `size` bytes from the stream's position on.
inline std::string ReadBytes(misc::qdBinInputStream& stream, std::size_t size)
{
    std::string bytes(size, '\0');
    stream.Read(bytes.data(), size);
    bytes.resize(size);
    return bytes;
}

inline std::string GetContent(misc::qdMemoryIOStream& stream)
{
    return {static_cast<const char*>(stream.GetData()), stream.GetSize()};
}

/// Letters in no order: they compress, but not to nothing.
inline std::string MakeContent(std::size_t size)
{
    std::string content(size, '\0');
    std::uint32_t state = 1;
    for (char& c : content)
    {
        state = state * 1664525 + 1013904223;
        c = static_cast<char>('0' + (state >> 24) % 64);
    }
    return content;
}

/// The text of the exception that the action throws, with those that it wraps; empty when it throws none.
inline std::wstring MessageOf(const std::function<void()>& action)
{
    try
    {
        action();
    }
    catch (const misc::qdException& e)
    {
        return e.GetFullMessage().ToWString();
    }
    return {};
}

/// Hands the bytes to the action cut off at every length, and with every bit of the first `flippedBytes` turned over.
inline void ForEachDamage(
    const std::string& bytes, std::size_t flippedBytes, const std::function<void(const std::string&)>& action)
{
    for (std::size_t size = 0; size < bytes.size(); ++size)
        action(bytes.substr(0, size));
    std::string damaged = bytes;
    for (std::size_t bit = 0; bit < 8 * std::min(flippedBytes, bytes.size()); ++bit)
    {
        damaged[bit / 8] ^= static_cast<char>(1 << bit % 8);
        action(damaged);
        damaged[bit / 8] = bytes[bit / 8];
    }
}
