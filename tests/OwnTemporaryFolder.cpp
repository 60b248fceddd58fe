#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

namespace
{
/// Tests give their files fixed names. Each test program has them in a folder of its own, so that several can run at
/// once.
class OwnTemporaryFolder : public testing::Environment
{
public:
    OwnTemporaryFolder()
    {
        std::string folder = std::filesystem::temp_directory_path() / "qdTestsXXXXXX";
        if (mkdtemp(folder.data()) == nullptr)
            return;
        m_folder = folder;
        permissions(m_folder, std::filesystem::perms(01777)); // as others: some tests become another user
        setenv("TMPDIR", folder.c_str(), 1);
        setenv("TEST_TMPDIR", (folder + "/").c_str(), 1);
    }

    ~OwnTemporaryFolder() override
    {
        std::error_code ignored;
        if (!m_folder.empty())
            std::filesystem::remove_all(m_folder, ignored);
    }

private:
    std::filesystem::path m_folder;
};

[[maybe_unused]] const testing::Environment* const kFolder =
    testing::AddGlobalTestEnvironment(new OwnTemporaryFolder); // which deletes it
} // namespace
