/*
 * Drives a milling host with its NC log switched on and checks the program text and mesh files
 * that the log leaves in a folder. The fixture makes that folder, points the host's log at it and
 * removes it afterwards. The tests call the engine and then either read the newest program back or
 * count the files, as a new program shows up as one more file.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

namespace
{
/// A folder for the programs of one test.
class NcProgram : public testing::Test
{
protected:
    NcProgram() { std::filesystem::create_directory(m_folder); }
    // The body runs before the members are destroyed, so the host still exists while its folder
    // goes.
    ~NcProgram() override { std::filesystem::remove_all(m_folder); }

    std::vector<std::string> ListFiles() const
    {
        std::vector<std::string> names;
        for (const auto& file : std::filesystem::directory_iterator(m_folder))
            names.push_back(file.path().filename().string());
        // A directory is iterated in no particular order.
        std::ranges::sort(names);
        return names;
    }

    /// The newest program, as plain text.
    std::string ReadProgram() const
    {
        // Stays empty if there is no program; the file then fails to open, the check of the first
        // two bytes fails and the text comes back empty.
        std::filesystem::path newest;
        for (const auto& file : std::filesystem::directory_iterator(m_folder))
            if (file.path().extension() == ".nc" && (newest.empty() || last_write_time(file) > last_write_time(newest)))
                newest = file.path();
        std::ifstream file(newest, std::ios::binary);
        std::stringstream bytes;
        bytes << file.rdbuf();
        const std::string wide = bytes.str();
        // The byte order mark of little-endian UTF-16. The loop below keeps the low byte of each
        // pair, so 53 00 becomes S, which is right only for plain characters. Carriage returns are
        // dropped to let the expected texts use bare newlines.
        EXPECT_EQ(wide.substr(0, 2), "\xFF\xFE");
        std::string text;
        for (std::size_t i = 2; i + 1 < wide.size(); i += 2)
            if (wide[i] != '\r')
                text += wide[i];
        return text;
    }

    // The order of these members matters: the switches need the folder's name and the host's
    // engine, and the location is set before logging starts. They are destroyed in reverse, so the
    // switches go before the engine they refer to. The process number keeps test processes that
    // run at once out of each other's folder.
    const std::filesystem::path m_folder =
        std::filesystem::temp_directory_path() / ("qdNcProgram" + std::to_string(getpid()));
    MillingHost m_host{{0, 0, 0}, {10, 20, 5}, 1, VerifierUtil::QDV_FM_DEXELBLOCK};
    const Switched m_location{*m_host.engine, "LogFilesLocation", misc::qdstring(m_folder.string() + "/")};
    const Switched m_logging{*m_host.engine, "NCLogEnabled"};
};

TEST_F(NcProgram, TellsWhatTheHostDid)
{
    using Point = MillingHost::Point;
    auto& engine = *m_host.engine;
    const auto at = &MillingHost::At;
    engine.SetStockCube({0, 0, 0}, {10, 20, 5}, {}, {});
    engine.SetTool(MillingHost::MakeEndMill(10, 20, 40, 10, 4, 50), 7);
    // A MOVE is expected only where a motion doesn't start at the end of the one before. This cut
    // gets one, and so does the arc, which starts at 0 0 4 after the rapid ended at 6 0.5 9. The
    // rapid and the sweep follow on directly and get none.
    engine.Cut(at(-6, 0, 4), at(6, 0, 4));
    engine.SetRapidMode(true);
    engine.Cut(at(6, 0, 4), at(6, 0.5f, 9));
    engine.SetRapidMode(false);
    engine.CircularCut(at(0, 0, 4), at(0, 4, 4), Point(0, 2, 4), Point(0, 0, 1));
    engine.CircularSweepCut(at(0, 4, 4), 90, Point(0, 2, 4), Point(0, 0, 1), -1, 0.5f);
    engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
    // The same axis again must not add a second line.
    engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);

    // The whole text is compared, so tabs and double spaces count too. Profiles are given by
    // radius: the diameters 10 and 50 appear as 5 and 25.
    EXPECT_EQ(ReadProgram(), R"(STOCK 0 0 0 10 20 5;

# SetTool 7 cadcam::qdEndMill
GENERICTOOL
CUTTING
	line ps 0 0 pe 5 0
	line ps 5 0 pe 5 20
NONCUTTING
	line ps 5 0 pe 5 20
ARBOR
	line ps 0 0 pe 5 0
	line ps 5 0 pe 5 4
	line ps 5 4 pe 0 4
HOLDER
	line ps 0 0 pe 25 0
	line ps 25 0 pe 25 30
	line ps 25 30 pe 0 30 ;
MOVE X -6 Y 0 Z 4 TX 0 TY 0 TZ 1 ROLL 0;
CUT X 6 Y 0 Z 4 TX 0 TY 0 TZ 1 ROLL 0;
RAPID X 6 Y 0.5 Z 9 TX 0 TY 0 TZ 1 ROLL 0;
MOVE X 0 Y 0 Z 4 TX 0 TY 0 TZ 1 ROLL 0;
ARCCC X 0 Y 4 Z 4 CX 0 CY 2 CZ 4 TX 0 TY 0 TZ 1 NX 0 NY 0 NZ 1  ROLL 0;
ARCCUT CX 0 CY 2 CZ 4 NX 0 NY 0 NZ 1  SWEEP 90 HCHANGE -1 RCHANGE 0.5;
SETTURNINGROTARYAXIS Y;
)");
}

TEST_F(NcProgram, KeepsMeshesInFilesBesideIt)
{
    using Mesh = cadcam::qdTMesh<float>;
    // The size is half an edge, so 4 spans -4 to 4. Each call builds a new mesh, so meshes can be
    // found equal only by their content.
    const auto makeBox = [](float size) {
        return misc::MakeAutoPointer<Mesh>(cadcam::MakeBox<float>({-size, -size, -size}, {size, size, size}));
    };
    auto& engine = *m_host.engine;
    engine.SetMesh(makeBox(4), 0, {}, {});
    engine.BooleanSubtract(makeBox(1));
    engine.BooleanSubtract(makeBox(2));
    engine.BooleanSubtract(makeBox(1));
    engine.SetTargets({{makeBox(4), -0.25f, 0.5f, 1, 0, 0, 1}}, false, false);

    const std::string program = ReadProgram();
    const auto has = [&](const std::string& line) { return program.find(line) != std::string::npos; };
    EXPECT_TRUE(has("# STOCK -4 -4 -4 4 4 4;\nSTOCKFILE ")) << program;
    // The target equals the stock box, so its line has to name the stock's file.
    EXPECT_TRUE(has("_stock_0.stl -0.250000 0.500000 1.000000 0.000000 0.000000 1.000000;\nSETMULTIBODYTARGETS OFF;\n"))
        << program;
    // One program and three meshes, of sizes 4, 1 and 2; the second box of size 1 and the target
    // add none.
    EXPECT_EQ(ListFiles().size(), 4u); // equal meshes share a file, and others don't

    // A program that is gone starts anew with what comes next, and what can't be written leaves the host alone.
    engine.ResetToInitialStock();
    EXPECT_TRUE(ReadProgram().starts_with("# STOCK -4"));
    // Logging is still on, so the next subtraction has nowhere to write but must succeed all the
    // same.
    std::filesystem::remove_all(m_folder);
    EXPECT_TRUE(engine.BooleanSubtract(makeBox(3)));
}

/// Otherwise it would cut what the host has taken back.
TEST_F(NcProgram, StartsAnewWhenTheHostGoesBackOrLoadsAStock)
{
    auto& engine = *m_host.engine;
    engine.SetTool(MillingHost::MakeEndMill(4, 20), 1);
    // Taken before the first cut, so restoring it undoes that cut.
    const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
    engine.Cut(m_host.At(5, -5, 3), m_host.At(5, 25, 3));
    EXPECT_EQ(ListFiles().size(), 1u);
    engine.GetExperimentalMethods().Restore(point);
    engine.Cut(m_host.At(5, -5, 4), m_host.At(5, 25, 4));
    // The first program stays in the folder, and the cut after the restore goes to a second one.
    EXPECT_EQ(ListFiles().size(), 2u);
    misc::qdMemoryIOStream file;
    engine.SaveStock(file, nullptr);
    // Loading has to start at the first byte that was saved.
    file.SetPosition(0);
    engine.LoadStock(file, nullptr);
    engine.Cut(m_host.At(5, -5, 3), m_host.At(5, 25, 3));
    EXPECT_EQ(ListFiles().size(), 3u);
}

TEST_F(NcProgram, HasToolsAsTheyCut)
{
    const Switched severalTools(*m_host.engine, "LogMultitool");
    // The test keeps its own pointer to this mill in order to change it after the host has been
    // given it.
    const auto mill = misc::MakeAutoPointer<cadcam::qdEndMill>(m_host.MakeMill(4));
    m_host.engine->SetTools({{mill, 1}, {MillingHost::MakeEndMill(6, 20), 2}});
    *mill = m_host.MakeMill(2); // for the next SetTools
    m_host.engine->Cut(m_host.At(5, -5, 3), m_host.At(5, 25, 3));
    const std::string program = ReadProgram();
    const std::size_t toolOfCut = program.find("# virtual set tool 1 ");
    // Ends the test here if there is no such line, as the next search starts from its position.
    ASSERT_NE(toolOfCut, std::string::npos) << program;
    // Radius 2 belongs to the mill of diameter 4 that was set, not to the diameter 2 it was
    // changed to before the cut.
    EXPECT_NE(program.find("line ps 0 0 pe 2 0\n", toolOfCut), std::string::npos) << program;
}
} // namespace
