#pragma once

#include "foundation/parameters/qdParamStorageException.h"

#include <cstddef>
#include <span>
#include <type_traits>
#include <vector>

namespace misc
{
/// Named values that outlive the process. Three names identify the section in which they lie. All failures are
/// `qdParamStorageException`; a read with a default returns that instead.
class QD_API qdParamStorage
{
public:
    qdParamStorage(const qdstring& company, const qdstring& product, const qdstring& section)
        : m_company(company), m_product(product), m_section(section)
    {
    }
    virtual ~qdParamStorage() = default;

    const qdstring& GetCompany() const { return m_company; }
    const qdstring& GetProduct() const { return m_product; }
    const qdstring& GetSection() const { return m_section; }

    // The next operation works in the new place.
    void SetCompany(const qdstring& company) { m_company = company; }
    void SetProduct(const qdstring& product) { m_product = product; }
    void SetSection(const qdstring& section) { m_section = section; }

    /// Stores a number, a character or a flag. It can be read as any type of the same width.
    template <class T>
    requires std::is_arithmetic_v<T>
    void Write(const qdstring& name, T value) { WriteBytes(name, std::as_bytes(std::span(&value, 1)), kValue); }

    template <class T>
    T Read(const qdstring& name)
    {
        if constexpr (std::is_same_v<T, bool>)
            return Read<unsigned char>(name) != 0;
        T value;
        ReadValue(name, std::as_writable_bytes(std::span(&value, 1)));
        return value;
    }

    template <class T>
    T Read(const qdstring& name, T defaultValue)
    try
    {
        return Read<T>(name);
    }
    catch (const qdParamStorageException&)
    {
        return defaultValue;
    }

    void WriteString(const qdstring& name, const qdstring& text);
    qdstring ReadString(const qdstring& name); ///< up to the first zero character
    qdstring ReadString(const qdstring& name, const qdstring& defaultText);

    void WriteBinary(const qdstring& name, std::span<const std::byte> data) { WriteBytes(name, data, kBinary); }
    std::vector<std::byte> ReadBinary(const qdstring& name) { return ReadBytes(name, kBinary); }

    // The rest is what a storage implements. `kind` names the value in the text of a failure.

    virtual void WriteBytes(const qdstring& name, std::span<const std::byte> data, const wchar_t* kind) = 0;
    virtual std::vector<std::byte> ReadBytes(const qdstring& name, const wchar_t* kind) = 0;

    /// Those right below the current one.
    virtual std::vector<qdstring> GetSectionNames() = 0;

    /// Those of the current section. A text has a second one for its length.
    virtual std::vector<qdstring> GetParameterNames() = 0;

    /// Deletes a section below the current one, with its parameters. One that has sections itself stays.
    virtual void DeleteSection(const qdstring& name) = 0;
    virtual void DeleteParameter(const qdstring& name) = 0;

private:
    static constexpr const wchar_t* kValue = L"registry value";
    static constexpr const wchar_t* kText = L"string parameter";
    static constexpr const wchar_t* kBinary = L"binary parameter";

    void ReadValue(const qdstring& name, std::span<std::byte> value);

    qdstring m_company;
    qdstring m_product;
    qdstring m_section;
};
} // namespace misc
