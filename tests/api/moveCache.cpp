/*
 * Mills one pocket on a plain host and again with the move cache on, and expects the same
 * simulation from both. Whether the cache is in use shows only in the process's memory map, since
 * its folder has to look empty all the while.
 */
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/api/Switched.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

namespace
{
/// The files without a name that this process has in its memory.
int CountCacheFiles()
{
    std::ifstream maps("/proc/self/maps");
    int count = 0;
    // Counts mappings rather than files: a file mapped in two pieces adds two.
    for (std::string line; std::getline(maps, line);)
        count += line.find("qdVerifierCache") != std::string::npos;
    return count;
}

/// Mills a pocket in many short moves.
void MillPocket(MillingHost& host)
{
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    // Each move starts where the last one ended, from x 20 to x 70.
    for (int i = 0; i < 200; ++i)
        host.engine->BufferedCut(MillingHost::At(20 + i * 0.25f, 30, 35), MillingHost::At(20.25f + i * 0.25f, 30, 35));
    std::vector<VerifierUtil::VerificationResult> results;
    host.engine->SimulateBufferedCuts(results);
    EXPECT_EQ(results.size(), 200u);
}
} // namespace

TEST(MoveCache, KeepsMovesInFilesThatGoWithThem)
{
    MillingHost plain;
    MillPocket(plain);
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "qdVerifierCacheTest";
    std::filesystem::create_directory(folder);
    {
        // This scope destroys the host before the count below, which has to be back at zero.
        MillingHost host;
        const Switched cache(*host.engine, "MoveCache");
        const Switched pages(*host.engine, "MoveCachePageSize", "50");
        const Switched place(*host.engine, "MoveCacheTempFolder", misc::qdstring(folder.string()));
        MillPocket(host);
        // 200 moves at a page size of 50 make 4.
        EXPECT_GE(CountCacheFiles(), 4);
        EXPECT_TRUE(std::filesystem::is_empty(folder));
        EXPECT_EQ(SaveSimulation(*host.engine), SaveSimulation(*plain.engine));
    }
    EXPECT_EQ(CountCacheFiles(), 0);
    std::filesystem::remove(folder);

    MillingHost host;
    const Switched cache(*host.engine, "MoveCache");
    // Without a usable folder, milling must still leave the same stock.
    const Switched place(*host.engine, "MoveCacheTempFolder", "/no/such/folder");
    MillPocket(host);
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), plain.engine->GetCurrentStockVolume());
}
