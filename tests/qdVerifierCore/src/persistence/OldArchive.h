#pragma once

#include "tests/qdVerifierCore/src/persistence/ArchiveTesting.h"

#include <cstdint>
#include <cstring>
#include <string>

/// Writes an archive value by value, as versions did that no longer exist. Objects have a frame the first time that
/// their class occurs.
class OldArchive
{
public:
    explicit OldArchive(std::uint32_t fileVersion)
    {
        constexpr std::uint32_t kMarker = 0x585A4451;
        constexpr bool kWideSizes = true;
        Put(kMarker, fileVersion, kWideSizes);
    }

    explicit OldArchive(std::string bytes) : m_bytes(std::move(bytes)) {}

    template <class... Values>
    OldArchive& Put(Values... values)
    {
        (m_bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
        return *this;
    }

    OldArchive& Put(const std::string& bytes)
    {
        m_bytes += bytes;
        return *this;
    }

    OldArchive& PutText(const std::u16string& text)
    {
        Put(std::uint64_t{text.size()});
        for (const char16_t character : text)
            Put(character);
        return *this;
    }

    /// The frame of an object that nothing points to.
    OldArchive& BeginClass(std::uint32_t version)
    {
        ++m_classCount;
        return Put(false, version);
    }

    /// The same for a list, with the number of its items and their version.
    OldArchive& BeginList(std::uint64_t count, std::uint32_t itemVersion = 0)
    {
        return BeginClass(0).Put(count, itemVersion);
    }

    /// A class that has no frame yet, since only pointers to it were read.
    OldArchive& NameClass()
    {
        ++m_classCount;
        return *this;
    }

    OldArchive& PutNull() { return Put(std::int16_t{-1}); }

    /// A pointer to a new object, whose class occurs for the first time. Only classes with virtual functions are named.
    OldArchive& PutPointer(std::uint32_t version, const std::u16string& className = {})
    {
        Put(m_classCount++);
        if (!className.empty())
            PutText(className);
        return Put(true, version, m_objectCount++);
    }

    /// A pointer to another new object of a class that had one before; the number is that of the class.
    OldArchive& PutOther(std::int16_t classNumber) { return Put(classNumber, m_objectCount++); }

    const std::string& GetBytes() const { return m_bytes; }

private:
    std::string m_bytes;
    std::int16_t m_classCount = 0;
    std::uint32_t m_objectCount = 0;
};
