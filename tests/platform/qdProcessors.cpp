/*
 * Checks the counting of cores and logical processors on a made-up directory tree, where the
 * answer is known, and on the running machine, where only bounds can be given.
 */
#include "platform/qdProcessors.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace
{
namespace fs = std::filesystem;

/// A processor directory below the test's temporary folder.
class ProcessorDirectory
{
public:
    // The folder lives as long as the object and has a fixed name, so two objects must not exist
    // at once.
    ProcessorDirectory() : m_path(fs::path(testing::TempDir()) / "qdProcessors") { fs::create_directories(m_path); }
    ~ProcessorDirectory() { fs::remove_all(m_path); }

    void Add(const std::string& name, int package, int core)
    {
        const fs::path topology = m_path / name / "topology";
        fs::create_directories(topology);
        std::ofstream(topology / "physical_package_id") << package << '\n';
        std::ofstream(topology / "core_id") << core << '\n';
    }

    std::string GetPath() const { return m_path; }

private:
    fs::path m_path;
};

TEST(qdProcessors, CountsCoresOnceForAllTheirThreads)
{
    ProcessorDirectory directory;
    // Processors i and i + 4 share package and core: 1 and 5 both give (1, 0). Core numbers repeat
    // in both packages, so only the pair tells cores apart.
    for (int i = 0; i < 8; ++i)
        directory.Add("cpu" + std::to_string(i), i % 2, i % 4 / 2); // two packages, two cores each, two threads a core
    // Begins like a processor but has no number; counting it would give a fifth core.
    directory.Add("cpufreq", 7, 7);
    fs::create_directories(fs::path(directory.GetPath()) / "cpu8"); // switched off

    const platform::ProcessorCounts counts = platform::ReadProcessorCounts(directory.GetPath());
    EXPECT_EQ(counts.cores, 4);
    EXPECT_EQ(counts.logical, 8);
}

TEST(qdProcessors, KnowsAtLeastOneCoreOfThisMachine)
{
    // A missing directory gives zero here, while the machine's own count must still be at least
    // one.
    EXPECT_EQ(platform::ReadProcessorCounts("/does/not/exist").cores, 0);
    EXPECT_GE(platform::GetProcessorCounts().cores, 1);
    EXPECT_GE(platform::GetProcessorCounts().logical, platform::GetProcessorCounts().cores);
}
} // namespace
