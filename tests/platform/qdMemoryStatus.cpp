#include "platform/qdMemoryStatus.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace
{
TEST(qdMemoryStatus, ReadsWhatTheSystemTells)
{
    const std::string path = std::filesystem::path(testing::TempDir()) / "meminfo";
    std::ofstream(path) << "MemTotal:       16000 kB\nMemFree:         1000 kB\nMemAvailable:    9000 kB\n"
                           "SwapTotal:       2000 kB\nSwapFree:        1500 kB\nHugePages_Total:       0\n";
    const platform::MemoryStatus status = platform::ReadMemoryStatus(path);
    std::filesystem::remove(path);
    EXPECT_EQ(status.GetTotal(), 18000 * 1024);
    EXPECT_EQ(status.GetAvailable(), 10500 * 1024);
    EXPECT_EQ(platform::ReadMemoryStatus("/nowhere").GetTotal(), 0);
    EXPECT_GT(platform::GetMemoryStatus().physicalTotal, 0);
}
} // namespace
