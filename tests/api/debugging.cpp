/*
 * Turns on named debug settings of a milling engine and tests their effect. The evidence is mostly
 * the number of pixels of one exact colour in a small picture, and otherwise log text, written
 * files or the volume of the stock. A typical test sets a tool, holds a Switched object for the
 * setting, makes a cut and then counts, so the order of setting, cut and count matters. Blocks
 * bound the life of a setting to keep one check from colouring the next. Engines share some state,
 * which is why the picture tests end with a Reset, and the log history is shared too, so log tests
 * note its length first.
 */
#include "foundation/log/LogHistory.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/api/Switched.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/parts/qdMeshSolidDefinition.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace
{
using Status = VerifierUtil::DebugCompareStockResult::Status;
// Deduced as std::initializer_list, whose array lives as long as the program because this is at
// namespace scope, so tests can loop over it. ComparesStocks picks "the other model" with a
// two-way choice, which has to change if a third is added here.
constexpr auto kBothModels = {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK};

// Writes the stock of an engine to a temporary file when made and removes that file when
// destroyed. Copying is deleted because two owners would remove the same file.
class SavedStock
{
public:
    // m_path has its initializer below, and members are initialized before this body runs, so the
    // path is complete when the stock is saved.
    explicit SavedStock(qdKinetraVerifier& engine) { engine.SaveStock(misc::qdstring(m_path.string()), nullptr); }
    ~SavedStock() { std::filesystem::remove(m_path); }
    SavedStock(const SavedStock&) = delete;
    SavedStock& operator=(const SavedStock&) = delete;

    misc::qdstring GetName() const { return m_path.string(); }

private:
    // The process id keeps test processes that run side by side apart. Two objects alive in one
    // process would share the file, so a test holds one at a time; in ComparesStocks it dies at
    // the end of each pass of the loop.
    std::filesystem::path m_path = std::filesystem::temp_directory_path() / ("qdvCompare" + std::to_string(getpid()));
};

// Compares an engine with its own saved stock, first unchanged, then after a slightly deeper cut,
// and finally with stocks of another height and another model.
TEST(Debugging, ComparesStocks)
{
    for (const auto model : kBothModels)
    {
        MillingHost host({0, 0, 0}, {30, 20, 10}, 1, model);
        host.engine->SetTool(MillingHost::MakeEndMill(4, 20), 0);
        // The stock reaches from 0 to 30 in x and the tool is 4 wide, so a path from -5 to 35
        // starts and ends clear of it and leaves a slot of even depth.
        host.engine->Cut(host.At(-5, 10, 5), host.At(35, 10, 5));
        const SavedStock saved(*host.engine);
        const auto compare = [&](const VerifierUtil::DebugCompareStockSettings& settings)
        { return host.engine->DebugCompareStock(saved.GetName(), settings, false); };
        EXPECT_EQ(compare({}).status, Status::Identical) << compare({}).report.ToUtf8();

        // Repeats the slot 0.01 deeper as the second move. Its floor now differs from the saved
        // one twice, in height (4.99 against 5) and in move number (1 against 0). The checks below
        // excuse one difference at a time, then both.
        host.engine->Cut(host.At(-5, 10, 4.99f), host.At(35, 10, 4.99f));
        EXPECT_EQ(compare({.ignoreMoveNumbers = true}).status, Status::Different);
        EXPECT_NE(compare({.ignoreMoveNumbers = true}).report.ToUtf8().find(" different heights: "), std::string::npos);
        EXPECT_EQ(compare({.relativeTolerance = 0.001f}).status, Status::Different);
        EXPECT_NE(compare({.relativeTolerance = 0.001f}).report.ToUtf8().find("Different move-numbers: 1 != 0"),
            std::string::npos);
        // With both differences excused the result is still not Identical, but WithinTolerance,
        // and the report stays empty.
        const auto close = compare({.relativeTolerance = 0.001f, .ignoreMoveNumbers = true});
        EXPECT_EQ(close.status, Status::WithinTolerance);
        EXPECT_EQ(close.report.ToUtf8(), "");

        const MillingHost other({0, 0, 0}, {30, 20, 12}, 1, model);
        EXPECT_NE(other.engine->DebugCompareStock(saved.GetName(), {}, false).report.ToUtf8().find("z-heights: 12."),
            std::string::npos);
        // Has the size of the saved stock but the other model. The whole report is compared here,
        // not a part of it, so a mismatch of types has to be the one thing told.
        const MillingHost otherModel({0, 0, 0}, {30, 20, 10}, 1,
            model == VerifierUtil::QDV_FM_FIELD ? VerifierUtil::QDV_FM_DEXELBLOCK : VerifierUtil::QDV_FM_FIELD);
        EXPECT_EQ(otherModel.engine->DebugCompareStock(saved.GetName(), {}, false).report.ToUtf8(),
            "Different workpiece-types!");
    }
}

/// A picture without the simulation, in which only what a setting shows can be seen.
class DebugDrawing : public testing::Test
{
protected:
    // Hides stock and tool, so that what is left in the picture comes from debug settings. A test
    // that replaces m_host gets an engine without these calls and has to repeat them.
    DebugDrawing()
    {
        m_host.engine->SetWorkpieceVisibility(false);
        m_host.engine->SetToolVisibility(false);
        m_host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    }

    ~DebugDrawing() override { m_host.engine->Reset(); } // all engines share the shapes

    /// How many pixels have a colour.
    int CountPixels(const OpenGLView::Color& color)
    {
        // The picture is drawn anew for every count, so two counts in a row show what a changed
        // setting does without another cut.
        m_view.Clear();
        m_host.engine->Draw();
        int count = 0;
        // Samples the centre of each pixel, the first one at 0.5 / kSize. The comparison is exact
        // and adds 1 when true, so a pixel whose colour is shaded or blended is not counted.
        for (int y = 0; y < OpenGLView::kSize; ++y)
            for (int x = 0; x < OpenGLView::kSize; ++x)
                count += m_view.GetColor((x + 0.5) / OpenGLView::kSize, (y + 0.5) / OpenGLView::kSize) == color;
        return count;
    }

    static constexpr OpenGLView::Color kRed{255, 0, 0};
    static constexpr OpenGLView::Color kBlue{0, 0, 255};
    static constexpr OpenGLView::Color kGreen{0, 255, 0};
    static constexpr OpenGLView::Color kYellow{255, 255, 0};

    OpenGLView m_view{64};
    // The stock covers 2 to 62 in x and y, and ShowsTheTrianglesOfTheStock expects it to fill 60 *
    // 60 pixels. A pixel is therefore one unit wide, and the limits in these tests can be read as
    // lengths and areas in units.
    MillingHost m_host{{2, 2, 0}, {62, 62, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK};
};

TEST_F(DebugDrawing, ShowsNothingUnlessASettingWantsIt)
{
    m_host.engine->Cut(m_host.At(32, 32, 10), m_host.At(42, 32, 10));
    // Black everywhere means that neither the cut nor the hidden stock and tool left a trace.
    EXPECT_EQ(CountPixels({0, 0, 0}), OpenGLView::kSize * OpenGLView::kSize);
}

TEST_F(DebugDrawing, ShowsNailsToolsAndEngagement)
{
    qdKinetraVerifier& engine = *m_host.engine;
    // Start and end are the same, so the tool cuts where it stands: a round hole 10 wide, from the
    // top at 20 down to 10.
    engine.Cut(m_host.At(32, 32, 10), m_host.At(32, 32, 10));
    {
        const Switched points(engine, "ShowPoints");
        EXPECT_GT(CountPixels(kBlue), 10); // only cut nails are bright
        // Both settings are on at this point, so the count of 0 shows that HideDebugDraw wins over
        // ShowPoints.
        const Switched hidden(engine, "HideDebugDraw");
        EXPECT_EQ(CountPixels(kBlue), 0);
    }
    {
        const Switched tool(engine, "DebugTool");
        EXPECT_GT(CountPixels(kRed), 20); // the letters
    }
    {
        const Switched groups(engine, "ShowNailGroups");
        // The outline of the stock is 4 * 60 = 240 pixels long. Asking for more than 200 leaves
        // room for lines that are covered or drawn in another colour.
        EXPECT_GT(CountPixels(kBlue), 4 * 50);
    }
    {
        const Switched sections(engine, "ShowCrossSections");
        EXPECT_GT(CountPixels({255, 255, 0}), 50 * 50);
    }
    {
        const Switched chunks(engine, "ShowChunkInfo");
        EXPECT_GT(CountPixels(kBlue), 4 * 50); // the box
    }
    {
        const Switched maps(engine, "ShowEngagementMaps");
        // Tracking has to be started before the cut whose angles are asked for. The green arc is
        // counted after tracking has stopped, so it outlasts the tracking and goes away only with
        // the Reset below.
        engine.StartEngagementTracking(1, 0, 0);
        engine.Cut(m_host.At(32, 32, 5), m_host.At(33, 32, 5));
        float volume = 0;
        qdKinetraVerifier::AngleIntervals byHeight;
        qdKinetraVerifier::AngleIntervals byRadius;
        engine.GetEngagementAngles(volume, byHeight, byRadius);
        engine.StopEngagementTracking();
        EXPECT_GT(CountPixels(kGreen), 10); // half a circle around the tool
        EXPECT_EQ(engine.Reset(), VerifierUtil::QDV_SUCCESS);
        EXPECT_EQ(CountPixels(kGreen), 0);
    }
}

TEST_F(DebugDrawing, ShowsFixturesAsTheyWereChecked)
{
    qdKinetraVerifier& engine = *m_host.engine;
    const auto box = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {10, 10, 5}));
    // This box fills the heights 10 to 15, inside the stock that is 20 high, and is expected in
    // red. The one below starts at 30, above the stock, and is expected in green. The half units
    // let the sides run through pixel centres.
    engine.AddCollisionMesh(box, 0, m_host.At(10.5f, 10.5f, 10));
    const int free = engine.AddCollisionMesh(box, 0, m_host.At(30.5f, 30.5f, 30));
    const Switched shows(engine, "DebugCollisionMesh");
    engine.CheckCollisionMeshes();
    EXPECT_GT(CountPixels(kRed), 4 * 8);
    EXPECT_GT(CountPixels(kGreen), 4 * 8);
    // Limits the display to the fixture that is free, by the index AddCollisionMesh returned. The
    // check is run again before counting, and then the red of the colliding box has to be gone.
    const Switched only(engine, "DebugOnlyMeshIdx", std::to_string(free).c_str());
    engine.CheckCollisionMeshes();
    EXPECT_EQ(CountPixels(kRed), 0);
    EXPECT_GT(CountPixels(kGreen), 4 * 8);
    engine.Reset(); // clears what all engines share
}

TEST_F(DebugDrawing, ShowsHowEngagementIsMeasured)
{
    qdKinetraVerifier& engine = *m_host.engine;
    engine.EnableEngagementTracking(true);
    float y = 4;
    // Every call cuts a fresh row. With y starting at 4, the five calls cut at 15, 26, 37, 48 and
    // 59; the tool is 10 wide, so rows 11 apart do not overlap and each cut meets full material. A
    // sixth row would be at 70, beyond the end of the stock at 62.
    const auto countAfterCut = [&](const char* setting, const OpenGLView::Color& color)
    {
        // Lives until the lambda returns, so the setting is on both during the cut and while the
        // picture is drawn.
        const Switched shown(engine, setting);
        y += 11;
        engine.Cut(m_host.At(30, y, 10), m_host.At(31, y, 10));
        return CountPixels(color);
    };
    EXPECT_GT(countAfterCut("DebugEngagementCallback", kBlue), 20); // the upright nails below the tool
    EXPECT_GT(countAfterCut("DebugEngagementProjection", {255, 128, 0}), 10);
    EXPECT_GT(countAfterCut("DebugEngagementProjection", {128, 128, 128}), 10) << "the map in the corner";
    EXPECT_GT(countAfterCut("DebugEngagementArea", kBlue), 10);
    EXPECT_EQ(countAfterCut("DebugEngagementSharpening", kBlue), 0); // the last move is forgotten
}

TEST_F(DebugDrawing, ShowsTheProfileOfATurningStock)
{
    qdKinetraVerifier& engine = *m_host.engine;
    engine.SetTurningRotaryAxis(VerifierUtil::X_AXIS);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    // The cylinder is 50 long with radius 20 and lies along x from 5 on. Its axis is at y = 0, on
    // the border of the picture, so just one half of it is seen.
    engine.SetStockCylinder(50, 20, {5, 0, 0}, {1, 0, 0}, {}, {});
    {
        const Switched nails(engine, "RotationalDebugView");
        // The half-plane measures 50 * 20 = 1000 pixels, of which more than 48 * 18 = 864 have to
        // be covered. Red and blue are added because it does not matter here how they share the
        // area.
        EXPECT_GT(CountPixels(kRed) + CountPixels(kBlue), 48 * 18); // all over the half-plane
    }
    const Switched profile(engine, "RotationalConversionView");
    // One long side and two ends give 50 + 2 * 20 = 90. The wide margin allows for the side along
    // the axis, which may or may not hit the outermost pixels.
    EXPECT_NEAR(CountPixels(kYellow), 50 + 2 * 20, 30); // the axis lies on the border of the picture
}

TEST_F(DebugDrawing, ShowsHowFarTheStockGoesAndWhereItIsFiner)
{
    constexpr OpenGLView::Color kFactor2{112, 195, 28};
    qdKinetraVerifier& engine = *m_host.engine;
    // With a radius of 5 the slot reaches from x = 5 to 59 and stays inside the stock, so the
    // bounding box keeps its full outline of 4 * 60 pixels.
    engine.Cut(m_host.At(10, 32, 10), m_host.At(54, 32, 10));
    {
        const Switched extent(engine, "ShowCurrentStockBoundingBox");
        EXPECT_NEAR(CountPixels(kYellow), 4 * 60, 10);
    }
    // The box is 24 wide in x and y, from 20 to 44, which gives the 4 * 24 pixels of its outline
    // and the 24 * 24 of its surface below.
    const std::vector<VerifierUtil::RefineBox> boxes{{{20, 20, 0}, {44, 44, 20}, 2, 0}};
    {
        const Switched layout(engine, "ShowRefineLayout");
        engine.StartAutoRefine(100000, boxes);
        EXPECT_NEAR(CountPixels(kFactor2), 4 * 24, 10);
        engine.StopAutoRefine();
    }
    const Switched parts(engine, "DebugRefine");
    // DebugRefine is on already, but nothing has been refined yet. The layout shown before was a
    // plan, and StopAutoRefine ended it.
    EXPECT_EQ(CountPixels(kFactor2), 0);
    engine.Refine(boxes);
    EXPECT_GT(CountPixels(kFactor2), 4 * 24);
    engine.SetWorkpieceVisibility(true);
    // Edges are turned off because their lines would take pixels away from the surface that is
    // counted.
    engine.SetRenderOptions({.ShowEdges = false, .ShowColorEdges = false});
    engine.SetDrawMode(VerifierUtil::WDM_SOLID);
    EXPECT_GE(CountPixels(kFactor2), 24 * 24) << "a surface instead of lines";
}

TEST(Debugging, ExportsWhatIsRefined)
{
    const TemporaryFolder folder;
    const auto oldPath = std::filesystem::current_path();
    // The files are read below by bare names, so the test works inside its own folder. The EXPECT
    // macros do not return on failure, so the end of the test is still reached, where the old path
    // is restored for the tests that follow.
    std::filesystem::current_path(folder.File(""));
    MillingHost host({0, 0, 0}, {15, 15, 15}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    host.engine->Cut(host.At(7, 7, 10), host.At(7, 7, 10));
    {
        const Switched exportsParts(*host.engine, "ExportRefined");
        host.engine->Refine({{{0, 0, 0}, {15, 15, 15}, 2, 0}});
    }
    const auto measure = [](const misc::qdstring& name)
    {
        // A fresh host takes the stock from the file, so measuring does not touch the refined
        // engine.
        const MillingHost other;
        other.engine->DeserializeCurrentStock(name);
        return other.engine->GetCurrentStockVolume();
    };
    // The first file still holds what the cut took away and the second does not. The hole has
    // radius 5 and goes from 15 down to 10, which makes 25 * 3.14 * 5 = 392.5, with 20 allowed for
    // the grid.
    EXPECT_NEAR(measure("refineInit_0_0_0.wp") - measure("refineEnd_0_0_0.wp"), 25 * 3.14 * 5, 20);
    std::filesystem::current_path(oldPath);
}

TEST_F(DebugDrawing, ShowsTheTrianglesOfTheStock)
{
    qdKinetraVerifier& engine = *m_host.engine;
    engine.SetWorkpieceVisibility(true);
    engine.SetMeshColor(1, 0, 0, 1);
    engine.SetRenderOptions({.ShowEdges = false, .ShowColorEdges = false});
    // The whole top of the stock in plain red, 3600 pixels, is the measure for the wire frames
    // below.
    const int all = CountPixels(kRed);
    EXPECT_EQ(all, 60 * 60);
    {
        engine.SetRenderOptions({.ShowEdges = true});
        const Switched edges(engine, "UseEdgesDbgColor");
        EXPECT_GT(CountPixels({255, 255, 255}), 2 * 50);
        // Edges off again, since the counts of red below are compared with a picture that had
        // none.
        engine.SetRenderOptions({.ShowEdges = false, .ShowColorEdges = false});
    }
    {
        // Mode 1 leaves the lines alone, so red falls below half of the full surface. Mode 2
        // further down keeps the surface and draws lines over it, so red stays above half but
        // loses more than 100 pixels.
        const Switched onlyWires(engine, "WireFrame", "1");
        const int count = CountPixels(kRed);
        EXPECT_GT(count, 100);
        EXPECT_LT(count, all / 2);
    }
    const Switched wires(engine, "WireFrame", "2");
    const int count = CountPixels(kRed);
    EXPECT_GT(count, all / 2);
    EXPECT_LT(count, all - 100);
}

TEST_F(DebugDrawing, ShowsTheTrianglesOfTargets)
{
    qdKinetraVerifier& engine = *m_host.engine;
    engine.SetTarget(
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({2, 2, 0}, {62, 62, 10})), false);
    engine.SetTargetVisibility(true, -1);
    engine.SetTargetColor(0, 1, 0, 1, -1);
    EXPECT_EQ(CountPixels(kGreen), 60 * 60);
    // With lighting, pure green is left to the lines, so the count drops from the full 3600 to
    // less than half although the surface is still there.
    glEnable(GL_LIGHTING); // makes surfaces dark, but not the lines
    const Switched wires(engine, "WireFrame", "2");
    const int count = CountPixels(kGreen);
    EXPECT_GT(count, 4 * 50);
    EXPECT_LT(count, 60 * 60 / 2);
}

TEST_F(DebugDrawing, ShowsHowFullTheStockIs)
{
    for (const auto model : kBothModels)
    {
        // The settings made by the fixture belonged to the engine that is replaced here, so they
        // are repeated. The reference is taken after the assignment, and the Switched objects end
        // with each pass, before the next engine takes over.
        m_host = MillingHost({2, 2, 0}, {62, 62, 20}, 1, model);
        qdKinetraVerifier& engine = *m_host.engine;
        engine.SetWorkpieceVisibility(false);
        engine.SetToolVisibility(false);
        // Half of 200 is far more than the 42.4 from the middle of the stock to its corners. Each
        // cut therefore works on the whole area at once: the first takes the upper half evenly,
        // the second everything down to 0.
        engine.SetTool(MillingHost::MakeEndMill(200, 20), 0);
        const Switched parts(engine, "ShowSubVolumes");
        const Switched shares(engine, "ShowSubVolumesMaterial");
        engine.Cut(m_host.At(32, 32, 10), m_host.At(32, 32, 10));
        EXPECT_EQ(CountPixels(kBlue) + CountPixels(kYellow) + CountPixels(kRed), 0);
        engine.Cut(m_host.At(32, 32, 0), m_host.At(32, 32, 0));
        EXPECT_GT(CountPixels(kBlue), 100);
    }
}

/// What the log has been told since it had so many lines.
std::string GetLog(std::size_t first)
{
    // One history serves the whole process and also holds lines of earlier tests. Callers note
    // GetCount() before they act and pass it as first; if nothing was added since, the result is
    // empty. Each line gets a line feed, so a search can also match where a line ends.
    const Verifier::LogHistory& log = Verifier::LogHistory::GetInstance();
    std::string text;
    for (std::size_t i = first; i < log.GetCount(); ++i)
        text += log.GetLine(i) + "\n";
    return text;
}

TEST(Debugging, TellsWhatToolsCutWith)
{
    const TemporaryFolder folder;
    const std::size_t first = Verifier::LogHistory::GetInstance().GetCount();
    for (const auto model : kBothModels)
    {
        MillingHost host({0, 0, 0}, {30, 30, 20}, 1, model);
        const Switched location(*host.engine, "LogFilesLocation", misc::qdstring(folder.File("")));
        const Switched exportsProfiles(*host.engine, "ExportToolProfiles");
        const Switched messages(*host.engine, "ShowDebugMessages");
        const Switched counts(*host.engine, "PrintSolidNailCuts");
        host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
        host.engine->Cut(host.At(15, 15, 10), host.At(15, 15, 10));
        // Done while the settings are still on, as they end with this pass of the loop.
        host.engine->Reset();
    }
    EXPECT_NE(GetLog(first).find(": 75 / 75\n"), std::string::npos) << GetLog(first);
    std::string solids;
    // The order of a directory listing is not specified, so the matching files are joined and
    // searched as one text.
    for (const auto& file : std::filesystem::directory_iterator(folder.File("")))
        if (file.path().filename().string().starts_with("elementProfile_"))
            solids += LoadBytes(file.path());
    // The side of the flute: a tool 10 wide and 20 long has its outline at radius 5 from height 0
    // to 20.
    EXPECT_NE(solids.find("_Lines\n5,0,0\n5,20,0\n"), std::string::npos) << solids;
}

/// How many steps the tools went in.
TEST(Debugging, CountsStepsOfMeshes)
{
    MillingHost host({0, 0, 0}, {30, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    const Switched counts(*host.engine, "DebugMeshToolsError", "2");
    const Switched messages(*host.engine, "ShowDebugMessages");
    const cadcam::qdMeshSolidDefinition<double> box(cadcam::MakeBox<double>({-5, -5, 0}, {5, 5, 12}));
    host.engine->SetTool(GenericToolBuilder().Add(GenericToolBuilder::Part::Flute, box, 0).Build(), 0);
    // Noted after the tool is set, so that only lines of the cut and of the end of the simulation
    // are searched.
    const std::size_t first = Verifier::LogHistory::GetInstance().GetCount();
    host.engine->Cut(host.At(5, 15, 10), host.At(25, 15, 10));
    host.engine->OnSimulationEnded();
    EXPECT_NE(GetLog(first).find(" #samples: 1\n"), std::string::npos) << GetLog(first);
    EXPECT_NE(GetLog(first).find("Average: 1\n"), std::string::npos) << GetLog(first);
}

/// Each of them lets a move ask or cut in the middle of the call that hands it in.
TEST(Debugging, SettingsCanLetMovesDoMore)
{
    MillingHost host({0, 0, 0}, {30, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    const float before = host.engine->GetCurrentStockVolume();
    {
        const Switched times(*host.engine, "CollisionTimes");
        // This track covers x from 0 to 10 and the buffered one below 20 to 30. They do not
        // overlap, so each has to lower the volume by itself.
        EXPECT_TRUE(host.engine->Cut(host.At(5, 5, 10), host.At(5, 25, 10)));
    }
    const float between = host.engine->GetCurrentStockVolume();
    EXPECT_LT(between, before);
    const Switched atOnce(*host.engine, "ForceSimulateBufferedCuts");
    // The volume is read before SimulateBufferedCuts is called, so a smaller value proves that the
    // move was cut when handed in. The later call then has nothing left to report.
    host.engine->BufferedCut(host.At(25, 5, 10), host.At(25, 25, 10));
    EXPECT_LT(host.engine->GetCurrentStockVolume(), between);
    std::vector<VerifierUtil::VerificationResult> results;
    host.engine->SimulateBufferedCuts(results);
    EXPECT_TRUE(results.empty());
}

TEST_F(DebugDrawing, MarksCollisions)
{
    qdKinetraVerifier& engine = *m_host.engine;
    const Switched points(engine, "DebugCollisionPoints");
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Holder.IsCollisionChecked = true;
    engine.SetToolBehavior(behavior, false);
    engine.Cut(m_host.At(32, 32, 10), m_host.At(32, 32, 10));
    EXPECT_EQ(CountPixels(kRed), 0);
    // The holder now begins at -35 + 44 = 9, below the top of the stock at 20. A circle 50 wide
    // covers about 1963 pixels, so more than 40 * 40 = 1600 is a cautious limit. At height 10 it
    // begins at 54 and is free, and the marks go away with that move.
    engine.Cut(m_host.At(32, 32, -35), m_host.At(32, 32, -35)); // the holder is 50 wide and begins 44 above the tip
    EXPECT_GT(CountPixels(kRed), 40 * 40);
    engine.Cut(m_host.At(32, 32, 10), m_host.At(32, 32, 10));
    EXPECT_EQ(CountPixels(kRed), 0);
}

TEST_F(DebugDrawing, ShowsTheWayToTheFirstCollision)
{
    qdKinetraVerifier& engine = *m_host.engine;
    engine.SetWorkpieceVisibility(false);
    engine.SetToolVisibility(false);
    const Switched times(engine, "DebugCollisionTimes");
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute = {.IsCollisionChecked = true};
    engine.SetToolBehavior(behavior, false);
    engine.FindToolCollisionTime(m_host.At(10, 32, 60), m_host.At(50, 32, 60), 0.01f);
    EXPECT_EQ(CountPixels(kRed), 0);
    // The first way stays at 60, well above the stock, and finds nothing. This one goes down from
    // 60 to 10 and meets the top at 20, after 40 of 50 units.
    engine.FindToolCollisionTime(m_host.At(32, 32, 60), m_host.At(32, 32, 10), 0.01f);
    EXPECT_GT(CountPixels(kRed), 20);
}

TEST_F(DebugDrawing, ShowsSweptBoxes)
{
    qdKinetraVerifier& engine = *m_host.engine;
    {
        const Switched boxes(engine, "DebugSweepBBoxes");
        engine.Cut(m_host.At(20, 20, 10), m_host.At(40, 20, 10));
        // The tool is 10 wide, so the move sweeps x from 15 to 45 and y from 15 to 25. That
        // outline has 2 * 30 + 2 * 10 pixels; the limit gives away a few at the short sides.
        EXPECT_GT(CountPixels(kRed), 2 * 30 + 2 * 8);
        EXPECT_GT(CountPixels(kYellow), 20) << "the tool at both ends";
    }
}

/// Of each kind one move, seen from above.
TEST_F(DebugDrawing, ShowsWhatMovesSweep)
{
    enum Kind
    {
        Milling,
        Adding,
        Turning,
        EccentricTurning,
        Grinding
    };
    constexpr OpenGLView::Color kOrange{255, 128, 0};
    constexpr OpenGLView::Color kPurple{128, 0, 128};
    const auto cylinder = GenericToolBuilder().Add(GenericToolBuilder::Part::Flute, 5, 0, 12).Build();
    const auto wheel = GenericToolBuilder().Add(GenericToolBuilder::Part::Flute, 12, -1, 1).Build();
    const cadcam::qdMeshSolidDefinition<double> box(cadcam::MakeBox<double>({-5, -5, 0}, {5, 5, 12}));
    const auto mesh = GenericToolBuilder().Add(GenericToolBuilder::Part::Flute, box, 0).Build();
    // A row names a setting, the kind of move it needs and the least number of pixels of its
    // colour. The tools are held by reference and have to outlive the table. A new setting needs
    // just a new row, unless its move is of a new kind.
    const struct
    {
        const char* setting;
        Kind kind;
        const MillingHost::Tool& tool;
        OpenGLView::Color color;
        int leastPixels;
    } cases[] = {
        {"DrawTracePolygon", Turning, cylinder, kRed, 20},
        {"DebugTurningArcs", Turning, cylinder, kRed, 20},
        {"DebugTurningMeshes", Turning, mesh, kYellow, 100},
        {"DebugEccentricBuffer", EccentricTurning, cylinder, kRed, 5},
        {"DebugEccentricPoints", EccentricTurning, cylinder, kBlue, 50},
        {"DebugMeshTools", Milling, mesh, kGreen, 50},
        {"ShowAdditiveBoxes", Adding, cylinder, kPurple, 50},
        {"DebugGrinding", Grinding, wheel, kOrange, 100},
        {"DebugGrindingInterpolation", Grinding, wheel, kRed, 20},
    };
    for (const auto& [setting, kind, tool, color, leastPixels] : cases)
    {
        SCOPED_TRACE(setting);
        // The old engine is reset before it is replaced, because the shapes it has drawn are
        // shared and would be counted for the next setting.
        m_host.engine->Reset();
        m_host = MillingHost({2, 2, 0}, {62, 62, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        qdKinetraVerifier& engine = *m_host.engine;
        engine.SetWorkpieceVisibility(false);
        engine.SetToolVisibility(false);
        // Eccentric turning runs with the spindle mode off; it is chosen by EccentricMode in the
        // tool behavior below.
        engine.SetTurningSpindleMode(
            kind == Turning ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF);
        engine.SetTool(tool, 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.AddMaterial = kind == Adding;
        behavior.Flute.RemovesMaterial = kind != Adding;
        behavior.EccentricMode = kind == EccentricTurning;
        behavior.EccentricPosition = {32, 32, 0};
        behavior.EccentricDirection = {0, 0, 1};
        engine.SetToolBehavior(behavior, false);
        const Switched shown(engine, setting);
        const auto alongX = MATH::Quaternion<float>::FromDirection({1, 0, 0});
        // Grinding is the one kind that goes through ThreadCut, with the tool turned along x. The
        // others share a straight cut, which lies 5 higher when material is added.
        if (kind == Grinding)
            engine.ThreadCut({{10, 32, 20}, alongX}, {{50, 32, 20}, alongX}, 10, 0, true);
        else
            engine.Cut(m_host.At(20, 32, kind == Adding ? 15 : 10), m_host.At(40, 32, kind == Adding ? 15 : 10));
        EXPECT_GE(CountPixels(color), leastPixels);
    }
}

TEST(Debugging, LogsEveryMove)
{
    MillingHost host;
    const Switched moves(*host.engine, "CutLog");
    const Switched messages(*host.engine, "ShowDebugMessages");
    host.engine->SetTool(MillingHost::MakeEndMill(4, 20), 7);
    const Verifier::LogHistory& log = Verifier::LogHistory::GetInstance();
    const std::size_t first = log.GetCount();
    host.engine->Cut(host.At(-5, 10, 35), host.At(5, 10, 35));
    // The first move ended at y = 10 and this one starts at y = 11, which makes it unconnected. It
    // is the second move, so its number is 1, and its id is 0 as none was set.
    host.engine->Cut(host.At(5, 11, 35), host.At(5, 10, 35));
    std::string text;
    for (std::size_t i = first; i < log.GetCount(); ++i)
        text += log.GetLine(i) + "\n";
    // Each line is searched from the start of the text, so the order of the lines is not tested.
    // The difference of 10 in x belongs to the first move, from -5 to 5.
    for (const char* const line : {"MoveNo/ID: 1/0\n", "   ToolNo: 0/7\n", "  tipDiff: [10, 0, 0]\n",
             " startPos: [5, 11, 35], (unconnected)\n", " startOri: [0, 0, 1] / Roll 0\n", " excluded: no\n"})
        EXPECT_NE(text.find(line), std::string::npos) << line << "is missing in:\n" << text;
}
} // namespace
