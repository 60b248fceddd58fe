#pragma once

#include "foundation/parameters/qdParamStorage.h"

#include <filesystem>

namespace misc
{
/// The parameters of the current user: a folder for each section and a file for each value, below the system's folder
/// for settings. Others see a value as soon as it is written.
class QD_API qdWinRegParamStorage : public qdParamStorage
{
public:
    /// Creates the section.
    qdWinRegParamStorage(const qdstring& company, const qdstring& product, const qdstring& section);

    void WriteBytes(const qdstring& name, std::span<const std::byte> data, const wchar_t* kind) override;
    std::vector<std::byte> ReadBytes(const qdstring& name, const wchar_t* kind) override;
    std::vector<qdstring> GetSectionNames() override;
    std::vector<qdstring> GetParameterNames() override;
    void DeleteSection(const qdstring& name) override;
    void DeleteParameter(const qdstring& name) override;

private:
    /// The folder of the section, created again if somebody has deleted it.
    std::filesystem::path OpenFolder() const;
};
} // namespace misc
