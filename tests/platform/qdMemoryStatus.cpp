/*
 * Checks how memory figures are read from a text in the system's format, and how the process keeps
 * or gives back freed memory.
 */
#include "platform/qdMemoryStatus.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

namespace
{
TEST(qdMemoryStatus, ReadsWhatTheSystemTells)
{
    const std::string path = std::filesystem::path(testing::TempDir()) / "meminfo";
    // The unnamed stream closes at the end of the statement, so the text is on disk before it is
    // read.
    std::ofstream(path) << "MemTotal:       16000 kB\nMemFree:         1000 kB\nMemAvailable:    9000 kB\n"
                           "SwapTotal:       2000 kB\nSwapFree:        1500 kB\nHugePages_Total:       0\n";
    const platform::MemoryStatus status = platform::ReadMemoryStatus(path);
    std::filesystem::remove(path);
    // Swap counts too: 16000 + 2000 kB in total and 9000 + 1500 kB available. MemFree is left out.
    EXPECT_EQ(status.GetTotal(), 18000 * 1024);
    EXPECT_EQ(status.GetAvailable(), 10500 * 1024);
    EXPECT_EQ(platform::ReadMemoryStatus("/nowhere").GetTotal(), 0);
    EXPECT_GT(platform::GetMemoryStatus().physicalTotal, 0);
}

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__) // they keep what is free for a while
TEST(qdMemoryStatus, KeepsFreeMemoryUntilItIsReturned)
{
    constexpr std::uint64_t kUsed = 10'000'000;
    platform::KeepFreeMemory();
    const std::uint64_t before = platform::GetPrivateMemory();
    // Ten thousand strings of 1000 characters each are gone after this line, yet must still count
    // until they are returned. Half of their size leaves room for other changes.
    std::vector<std::string>(kUsed / 1000, std::string(1000, 'x')).clear();
    EXPECT_GT(platform::GetPrivateMemory(), before + kUsed / 2);
    platform::ReturnFreeMemory();
    EXPECT_LT(platform::GetPrivateMemory(), before + kUsed / 2);
}
#endif
} // namespace
