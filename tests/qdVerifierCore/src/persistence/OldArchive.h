#pragma once

#include "tests/qdVerifierCore/src/persistence/ArchiveTesting.h"

#include <cstdint>
#include <map>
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

    /// The frame of an object that nothing points to, unless its class has had it.
    OldArchive& Begin(const std::string& name, std::uint32_t version = 0)
    {
        return m_numbers.emplace(name, m_classCount).second ? BeginClass(version) : *this;
    }

    /// An object of a class to which there are pointers as well.
    OldArchive& BeginNumbered(const std::string& name, std::uint32_t version)
    {
        if (m_numbers.emplace(name, m_classCount).second)
        {
            ++m_classCount;
            Put(true, version);
        }
        return Put(m_objectCount++);
    }

    /// The same for a list, with the number of its items and their version.
    OldArchive& BeginItems(const std::string& name, std::uint64_t count, std::uint32_t itemVersion = 0)
    {
        return Begin(name).Put(count, itemVersion);
    }

    /// A pointer to a new object. Only classes with virtual functions have a name in files.
    OldArchive& PutNew(const std::string& name, std::uint32_t version = 0, const std::u16string& className = {})
    {
        const auto [known, isNew] = m_numbers.emplace(name, m_classCount);
        return isNew ? PutPointer(version, className) : PutOther(known->second);
    }

    /// None where there could have been one to an object of that class.
    OldArchive& PutNone(const std::string& name)
    {
        if (m_numbers.emplace(name, m_classCount).second)
            NameClass();
        return PutNull();
    }

    const std::string& GetBytes() const { return m_bytes; }

private:
    std::string m_bytes;
    std::map<std::string, std::int16_t> m_numbers; ///< of classes
    std::int16_t m_classCount = 0;
    std::uint32_t m_objectCount = 0;
};
