/*
 * Drives the diagnostic windows as a user would, by clicking on texts that WindowReader finds, and
 * compares them with the state of a real engine and the debug settings. The fixture links engine,
 * menu and screen: a frame draws the menu and then, if the engine counts as idle, carries out what
 * the clicks asked for. The last tests look at the move picture itself, through its triangles or
 * the pixels of an OpenGL view. Settings are overridden for the whole process, so the fixture
 * clears them after each test.
 */
#include "diagnostics/MovePicture.h"
#include "diagnostics/OverlayMenu.h"
#include "diagnostics/OverlayStyle.h"
#include "diagnostics/SelectedMove.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "platform/qdMessageBox.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "settings/SettingOverrides.h"
#include "settings/qdDebugSettings.h"
#include "tests/api/OpenGLView.h"
#include "tests/diagnostics/WindowReader.h"
#include "tools/mills/qdEndMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>
#include <imgui_internal.h>

#include <array>
#include <atomic>
#include <thread>

namespace Verifier
{
namespace
{
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;

MATH::Frame<float> At(float x, float y, float z)
{
    return {{x, y, z}, {}};
}

// The holder is wider than the rest of the tool, so its radius is what GetRadius() finds.
cadcam::qdEndMill MakeMill(double holderDiameter)
{
    return {4, cadcam::MakeCylinderHolder(holderDiameter, 20, kMetric), 40, 20,
        cadcam::MakeCylinderArbor(4, 10, kMetric), kMetric};
}

/// How far the tool reaches from its axis in the picture of the last move.
float GetRadius(MovePicture& picture, qdvEngine& engine)
{
    float radius = 0;
    // The index lies far beyond the list and stands for the last move. The axis is at x = 0 in
    // these triangles, so the greatest x is the radius.
    for (const auto& triangle : picture.Update(SelectedMove(engine, 1000), 0).surface)
        for (const PictureVertex& corner : triangle)
            radius = std::max(radius, corner.position.x);
    return radius;
}

/// A user who looks at an engine that has cut half a slot, while the other half waits.
class Windows : public testing::Test
{
protected:
    Windows()
    {
        m_engine.SetStockCube({0, 0, 0}, {20, 20, 20}, {}, {});
        SetTool();
        m_engine.EnableEngagementTracking(true);
        // Number and description apply to the cuts that follow. They are taken back before the
        // second half, whose number of -1 is shown as "-".
        m_engine.SetMoveID(12);
        m_engine.SetMoveDescription("first half");
        m_engine.Cut(At(-5, 10, 15), At(10, 10, 15));
        m_engine.SetMoveID(-1);
        m_engine.SetMoveDescription({});
        m_engine.BufferedCut(At(10, 10, 15), At(25, 10, 15));
    }
    // Overrides are static and would otherwise leak into the next test.
    ~Windows() override { qdDebugSettings::ClearOverrides(); }

    void SetTool() { m_engine.SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(MakeMill(20)), 3); }

    /// The last one is an item, those before it are menus.
    void Choose(std::initializer_list<const char*> items)
    {
        // This opens the overlay's menu; each click then opens the next level, whose texts can be
        // found because a click ends with fresh frames.
        m_screen.ClickAt({20, 20});
        for (const char* const item : items)
            EXPECT_TRUE(m_screen.Click(item)) << item << " isn't among " << m_screen.GetAll();
        m_screen.ClickAt({1500, 1100}); // the menus close
    }

    void ExpectTexts(std::initializer_list<const char*> texts) const
    {
        for (const char* const text : texts)
            EXPECT_TRUE(m_screen.Shows(text)) << text << " isn't in " << m_screen.GetAll();
    }

    // The order of these members counts: the menu refers to the engine, and the screen's function
    // uses the menu and the flag. The screen, which owns the ImGui context, goes first on
    // destruction.
    bool m_isEngineIdle = true;
    qdvRecordedEngine m_engine;
    OverlayMenu m_menu{m_engine};
    WindowReader m_screen{[this]
        {
            m_menu.Draw(m_isEngineIdle);
            // Requests are carried out after drawing, so that the engine doesn't change in the
            // midst of a frame, and they wait while it is busy.
            if (m_isEngineIdle)
                m_menu.DoWhatWasAsked();
        }};
};

TEST_F(Windows, ListMovesAndSimulateThoseThatWait)
{
    Choose({"Simulation", "Moves..."});
    ExpectTexts({"Buffered moves: 1", "No delayed cuts."});
    // The text -5 is the X where the first cut starts. Pointing at it brings up a tooltip.
    m_screen.PointAt("-5");
    ExpectTexts({"Number: 12 \"first half\""});

    const float volume = m_engine.GetCurrentStockVolume();
    // A busy engine must not empty the list: what was read before stays on show.
    m_isEngineIdle = false; // as while the engine draws from the midst of a simulation
    m_screen.Draw();
    ExpectTexts({"Buffered moves: 1", "-5"});
    m_isEngineIdle = true;
    m_screen.Draw();
    // The caption selects the button of the buffered moves.
    m_screen.Click("Simulate", "Buffered moves");
    EXPECT_LT(m_engine.GetCurrentStockVolume(), volume - 1);
    ExpectTexts({"No buffered moves."});
}

TEST_F(Windows, FollowTheMoveWhoseDetailsTheyShow)
{
    m_engine.DiscardBufferedCuts();
    // The first cut has index 0, so these follow from 1 on. A step of 100 from index 0 reaches i =
    // 99, which ends at 14 - 0.99 = 13.01.
    for (int i = 0; i < 150; ++i)
        m_engine.BufferedCut(At(10, 10, 15), At(10, 10, 14 - 0.01f * static_cast<float>(i)));
    Choose({"Simulation", "Moves..."});
    m_screen.Click("-5");
    // Makes sure that the number looked for isn't in view already, which would make the last check
    // worthless.
    EXPECT_FALSE(m_screen.Shows("13.01"));
    ImGui::GetIO().KeyCtrl = true; // by 100 moves
    m_screen.Click("+", "Index:");
    ImGui::GetIO().KeyCtrl = false;
    ExpectTexts({"13.01"});
}

TEST_F(Windows, OpenBesideEachOther)
{
    Choose({"Simulation", "Moves..."});
    EXPECT_LT(ImGui::FindWindowByName("Moves")->Pos.x, 100);
    Choose({"Console..."});
    Choose({"Stock", "Display Clipping..."});
    constexpr std::array kTitles{"Moves", "Console", "Stock Display Clipping"};
    // Each pair is tested both ways; a title is let off against itself.
    for (const char* const title : kTitles)
        for (const char* const other : kTitles)
            EXPECT_TRUE(title == other ||
                        !ImGui::FindWindowByName(title)->Rect().Overlaps(ImGui::FindWindowByName(other)->Rect()))
                << title << " and " << other;
}

TEST_F(Windows, TellWhatWentWrong)
{
    // The reset takes away the stock, so the tool is set again and the missing stock is the one
    // thing to complain about. Buffering works without a stock; the error comes with the
    // simulation.
    m_engine.Reset();
    SetTool();
    m_engine.BufferedCut(At(10, 10, 15), At(25, 10, 15));
    Choose({"Simulation", "Moves..."});
    m_screen.Click("Simulate", "Buffered moves");
    ExpectTexts({"Error", "Cannot simulate Cut without a stock"});
    m_screen.Click("Ok");
    EXPECT_FALSE(m_screen.Shows("without a stock"));
    // The failed move isn't lost but still waits.
    ExpectTexts({"Buffered moves: 1"});
}

TEST_F(Windows, TellAllAboutAMove)
{
    Choose({"Simulation", "Moves..."});
    m_screen.Click("-5");
    ExpectTexts({"Number: 12", "\"first half\"", "Show Tool-Trace"});
    // The sections are folded at first. "Tool" hits its own heading although others contain the
    // word, because whole texts are preferred to parts.
    for (const char* const section : {"Simulation Results", "Tool-Trace", "Tool"})
        m_screen.Click(section);
    ExpectTexts(
        {"Number: 3", "Cutting Tolerance: -", "Type: Linear", "Start Position: (-5.000000, 10.000000, 15.000000)",
            "End Orientation: (0.000000, 0.000000, 1.000000)", "Roll: 0", "You need to enable logging"});

    // Logging works from now on and can't supply results for a move already cut. Hence the hint,
    // and hence a further cut whose results can be shown.
    m_screen.Click("Enable");
    ExpectTexts({"Please restart the simulation."});
    m_engine.DiscardBufferedCuts();
    m_engine.Cut(At(10, 10, 15), At(25, 10, 15));
    m_screen.Click("+", "Index:");
    ExpectTexts({"Number: -", "Removed", "Collided"});
}

/// One lamp is lit besides that of the mode.
TEST_F(Windows, TellHowAMoveWasCut)
{
    m_engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    m_engine.SetStockCube({0, 0, 0}, {20, 20, 20}, {}, {});
    m_engine.DiscardBufferedCuts();
    const auto toWheel = MATH::Quaternion<float>::FromDirection({1, 0, 0});
    // The tool tilts on its way, which lights the first lamp. The next cut gets its lamp from the
    // setting MeshTools, the last one from a thread cut with the tool axis along X.
    m_engine.Cut(At(-5, 10, 15), {{25, 10, 15}, MATH::Quaternion<float>::FromDirection({0, 0.3f, 1})});
    qdDebugSettings::Override("MeshTools", "1");
    m_engine.Cut(At(-5, 10, 12), At(25, 10, 12));
    // Put back before the third move, so that the mesh lamp belongs to the second alone.
    qdDebugSettings::Override("MeshTools", "-1");
    m_engine.SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(30, cadcam::MakeCylinderHolder(20, 20, kMetric), 40, 2,
                         cadcam::MakeCylinderArbor(4, 10, kMetric), kMetric),
        4);
    m_engine.ThreadCut({{2, 10, 20}, toWheel}, {{18, 10, 20}, toWheel}, 10, 0, true);

    const OverlayStyle& style = OverlayStyle::Get();
    const std::pair<const char*, ImVec4> lamps[] = {
        {"Stamping", style.stampingIndicator}, {"Mesh", style.meshIndicator}, {"Grinding", style.grindingIndicator}};
    Choose({"Simulation", "Moves..."});
    // Two moves start at -5, and a plain search would take the lower one. Counting from the
    // caption takes the first, from where the loop steps on.
    m_screen.Click("-5", "No buffered moves");
    for (const char* const litName : {"Stamping", "Mesh", "Grinding"})
    {
        // A lamp is lit if its colour occurs in the picture, as GetWidth() is negative otherwise.
        for (const auto& [name, color] : lamps)
            EXPECT_EQ(m_screen.GetWidth(ImGui::ColorConvertFloat4ToU32(color)) > 0, name == litName)
                << name << " of the move that lights " << litName;
        // The move that lights the first lamp is also the one expected to show a text in the error
        // colour.
        EXPECT_EQ(m_screen.GetWidth(ImGui::ColorConvertFloat4ToU32(style.errorText)) > 0, litName == lamps[0].first)
            << "the warning of " << litName;
        m_screen.Click("+", "Index:");
    }
}

TEST_F(Windows, ClipTheStockInThePicture)
{
    Choose({"Stock", "Display Clipping..."});
    // The proposed limits are those of the stock, 0 to 20, widened by 0.5 on both sides.
    ExpectTexts({"-0.5", "20.5"});
    m_screen.Click("Apply");
    // The window writes to the settings, so the effect of its buttons can be read there.
    EXPECT_TRUE(qdDebugSettings::GetClipDisplay());
    EXPECT_EQ(qdDebugSettings::GetDisplayMaxX(), 20.5f);
    m_screen.Click("Restore");
    EXPECT_FALSE(qdDebugSettings::GetClipDisplay());
}

TEST_F(Windows, MapWhereTheToolMeetsTheMaterial)
{
    constexpr ImU32 kContactColor = IM_COL32(0, 0, 255, 255);
    constexpr ImU32 kGridColor = IM_COL32(128, 128, 128, 255);
    Choose({"Engagement", "Engagement Map..."});
    // The grid spans the full turn of the tool. In a full slot the material touches 180 of 360
    // degrees, so the contact takes half the width.
    EXPECT_NEAR(m_screen.GetWidth(kContactColor) / m_screen.GetWidth(kGridColor), 0.5f, 0.1f)
        << "the front half of the tool cuts the slot";

    m_engine.EnableEngagementTracking(false);
    m_screen.Draw();
    // Less than 0 means that not even the grid is drawn once tracking is off.
    EXPECT_LT(m_screen.GetWidth(kGridColor), 0);
}

TEST_F(Windows, ShowResultsOnTheMapAsTheSettingWantsThem)
{
    constexpr ImU32 kBoxColor = IM_COL32(0, 255, 0, 128);
    constexpr ImU32 kContourColor = IM_COL32(255, 0, 0, 255);
    Choose({"Engagement", "Engagement Map..."});
    EXPECT_LT(m_screen.GetWidth(kBoxColor), 0);
    m_screen.Click("Results");
    EXPECT_GT(m_screen.GetWidth(kBoxColor), 50);
    EXPECT_LT(m_screen.GetWidth(kContourColor), 0);
    // With this algorithm the results appear as a contour in place of boxes. The window has to
    // follow the setting while it is open.
    qdDebugSettings::Override("EngagementResultsAlgorithm", "3");
    m_screen.Draw();
    EXPECT_LT(m_screen.GetWidth(kBoxColor), 0);
    EXPECT_GT(m_screen.GetWidth(kContourColor), 50);
}

TEST_F(Windows, ShowTheEngagementThatTheHostAsksFor)
{
    constexpr ImU32 kSideColor = IM_COL32(0, 0, 255, 255);
    qdDebugSettings::Override("ShowEngagementMaps", "1");
    // Tracking starts before the cut and the angles are asked for after it, as a host would do.
    // The asking is what the map answers to, so the frames come last.
    const auto cut = [this](float height)
    {
        m_engine.DiscardBufferedCuts();
        m_engine.StartEngagementTracking(1, 0, 0);
        m_engine.Cut(At(10, 10, height), At(12, 10, height));
        float volume = 0;
        qdKinetraVerifier::AngleIntervals byHeight;
        qdKinetraVerifier::AngleIntervals byRadius;
        m_engine.GetEngagementAngles(volume, byHeight, byRadius);
        m_screen.Draw();
    };
    cut(15);
    ExpectTexts({"Precision: 1.000000", "Move length: 2.000000"});
    EXPECT_GT(m_screen.GetWidth(kSideColor), 50);
    // The stock ends at 20, so the tool meets nothing here and the map of the former cut has to
    // go.
    cut(50); // above the stock
    EXPECT_FALSE(m_screen.Shows("Move length: 2.000000"));
}

TEST_F(Windows, ShowWhatAReplayNeeds)
{
    // Recorded to memory and replayed by the same engine, so the test needs no files.
    misc::qdMemoryIOStream log;
    m_engine.StartRecord(log);
    m_engine.DiscardBufferedCuts();
    m_engine.Cut(At(10, 10, 15), At(25, 10, 15));
    m_engine.StopRecord();
    // Recording leaves the position at the end; the player must read from the start.
    log.SetPosition(0);

    Choose({"Logging", "ZRB Playback", "Memory Usage..."});
    ExpectTexts({"You need to enable Profiling and restart ZRB playback."});
    // Profiling has to be on before the player is opened, otherwise the steps have no figures to
    // show.
    m_screen.Click("Enable");
    ExpectTexts({"Waiting for ZRB playback starts..."});

    m_engine.OpenPlayer(log);
    int stepCount = 0;
    // An empty answer marks the end of the log and isn't counted as a step.
    while (!m_engine.PlayNextStep().empty())
        ++stepCount;
    m_screen.Draw();
    ExpectTexts({("Steps: 1 - " + std::to_string(stepCount)).c_str()});

    Choose({"Simulation", "Moves..."});
    m_screen.PointAt("25");
    // The cut is the last thing recorded, so it belongs to the last step. Its length is 25 - 10 =
    // 15.
    ExpectTexts({("Step " + std::to_string(stepCount) + ":").c_str(), "length=15"});
}

TEST_F(Windows, SwitchSettingsInMenus)
{
    // The entries act on the settings as switches. Those named "Suppress" or "Disable" turn a
    // setting off, so the values expected below are 0 or false for them.
    Choose({"Simulation", "Log Simulation-Results"});
    Choose({"Healing", "Suppress Healing"});
    Choose({"Intersectors", "General", "Disable Parallelization"});
    Choose({"Stock", "Show Nails", "X-Nails"}); // can't be clicked without nails to be seen
    Choose({"Rendering", "Wireframe"});
    Choose({"Rendering", "Shading"});
    Choose({"Refinement", "Suppress Incremental Refinement"});
    EXPECT_EQ(qdDebugSettings::GetWireFrame(), 1);
    EXPECT_FALSE(qdDebugSettings::GetIncrementalRefine());
    EXPECT_TRUE(qdDebugSettings::GetDebugVerificationResults());
    EXPECT_EQ(qdDebugSettings::GetHeal(), 0);
    EXPECT_FALSE(qdDebugSettings::GetUseParallelSolidIntersection());
    EXPECT_TRUE(qdDebugSettings::GetShowXNails());

    qdDebugSettings::LoadSettings();
    EXPECT_EQ(qdDebugSettings::GetHeal(), 0) << "it outlasts a load of the settings file";
    // The reset asks first and drops the overrides after "Yes", which brings healing back to 1.
    Choose({"Reset Settings..."});
    m_screen.Click("Yes");
    EXPECT_EQ(qdDebugSettings::GetHeal(), 1);
}

TEST_F(Windows, GoOnWhileOtherThreadsSimulateAndSwitch)
{
    constexpr int kMoves = 200;
    m_engine.DiscardBufferedCuts();
    Choose({"Simulation", "Moves..."});
    // The windows are open before the threads start, so that they read the engine and the settings
    // while both change.
    m_screen.Click("-5");
    Choose({"Engagement", "Engagement Map..."});
    Choose({"Stock", "Display Clipping..."});
    // Ends both loops: the cutting thread clears it when done, and the switching thread stops on
    // it. Without that the join at the end of the test would wait forever.
    std::atomic<bool> isSimulating = true;
    const std::jthread switching(
        [&]
        {
            for (int i = 0; isSimulating; ++i)
                qdDebugSettings::Override("DebugVerificationResults", std::to_string(i % 2));
        });
    const std::jthread simulating(
        [&]
        {
            for (int i = 0; i < kMoves; ++i)
                m_engine.Cut(At(10, 10, 15), At(10 + 0.05f * i, 10, 15 - 0.05f * i));
            isSimulating = false;
        });
    int idleFrames = 0;
    // At least one frame has to be drawn with the engine held, even if all cuts are over before
    // the first pass.
    while (isSimulating || idleFrames == 0)
    {
        // The hold lasts until the end of the pass and so covers the frame. If the engine is in
        // use the frame is drawn all the same, as for a busy engine.
        const auto hold = m_engine.TryToHold();
        m_isEngineIdle = hold.owns_lock();
        idleFrames += m_isEngineIdle;
        m_screen.Draw(1);
    }
    m_screen.Draw();
    // The fixture's first cut makes the one more; its buffered one was discarded.
    EXPECT_EQ(m_engine.GetSimulationList().GetMoveList().GetCount(), kMoves + 1u);
}

TEST_F(Windows, ShowMessagesAsTheyCome)
{
    // From here on message boxes go to the window instead of the platform's own.
    MessagesWindow::TakeMessages();
    platform::ShowMessageBox(L"Settings", L"  Heal=1   # How to heal");
    // The hook is global, so it is taken out again. The message already received is still shown.
    platform::SetMessageBox({});
    m_screen.Draw();
    ExpectTexts({"Settings", "Heal=1", "# How to heal"});
    m_screen.Click("# How to heal");
    // A click on a part copies the whole line, without the leading blanks and with a line break at
    // the end.
    EXPECT_STREQ(ImGui::GetClipboardText(), "Heal=1   # How to heal\n");
    ExpectTexts({"Copied to clipboard!"});

    ImGuiIO& io = ImGui::GetIO();
    // ImGui looks keys up through this table, and without a platform backend nobody fills it. The
    // index 27 is free to choose as long as both lines agree.
    io.KeyMap[ImGuiKey_Escape] = 27;
    io.KeysDown[27] = true;
    m_screen.Draw();
    EXPECT_FALSE(m_screen.Shows("Heal=1"));
}

TEST_F(Windows, ShowPartsAsTheyAreChecked)
{
    m_engine.DiscardBufferedCuts();
    m_engine.SetMoveModes(true, true, true, true);
    m_engine.SetCuttingPart(true, false, false, false);
    MovePicture picture;
    picture.showsCollisionElements = true;
    // The parts are drawn smaller by the tolerance: the holder of radius 10 shrinks to 9.5 and to
    // 7. The arbor has a radius of 2, less than the second tolerance.
    for (const float tolerance : {0.5f, 3.f}) // the second one leaves nothing of the arbor
    {
        m_engine.SetCollisionTolerance(tolerance);
        m_engine.Cut(At(10, 10, 15), At(12, 10, 15));
        EXPECT_NEAR(GetRadius(picture, m_engine), 10 - tolerance, 0.01f);
    }
}

/// The host may change the tool that it has set, and set it again.
TEST_F(Windows, ShowToolsAsTheyHaveCut)
{
    m_engine.DiscardBufferedCuts();
    const auto mill = misc::MakeAutoPointer<cadcam::qdEndMill>();
    // Kept for both widths, so it must notice a changed tool behind the same pointer and not reuse
    // what it has drawn.
    MovePicture picture;
    for (const double width : {16, 12})
    {
        *mill = MakeMill(width);
        // Set again after the change in place, so that the next cut is made with the new shape:
        // the radius goes from 8 to 6.
        m_engine.SetTool(mill, 3);
        m_engine.Cut(At(10, 10, 15), At(12, 10, 15));
        EXPECT_NEAR(GetRadius(picture, m_engine), width / 2, 0.01f);
    }
}

/// From above its holder hides the tool: a disk of 20 around the tip.
TEST_F(Windows, ShowTheMoveInThePicture)
{
    constexpr int kExtent = 64;
    constexpr OpenGLView::Color kNothing{};
    OpenGLView view(kExtent);
    MovePicture picture;
    const auto getColor = [&](double x)
    {
        view.Clear();
        // Index 1 is the buffered move from x = 10 to 25, so a move that still waits can be shown
        // too.
        picture.Update(SelectedMove(m_engine, 1), 0).Draw();
        return view.GetColor(x / kExtent, 10.2 / kExtent);
    };
    // At the start the disk covers x from 0 to 20, which holds 3 but not 31. At the end it covers
    // 15 to 35, and the reverse is true.
    EXPECT_NE(getColor(3), kNothing);
    EXPECT_EQ(getColor(31), kNothing);
    picture.toolPosition = 1;
    EXPECT_EQ(getColor(3), kNothing);
    EXPECT_NE(getColor(31), kNothing);
    // The full sweep joins both disks and what lies between, so both places are covered.
    picture.sweepSize = 1;
    EXPECT_NE(getColor(3), kNothing);
    EXPECT_NE(getColor(31), kNothing);

    // Without the tool the line of the way remains, from 10 to 25: it passes 20 and doesn't reach
    // 3.
    picture.showsTool = false;
    EXPECT_EQ(getColor(20), (OpenGLView::Color{255, 255, 0})) << "the way";
    EXPECT_EQ(getColor(3), kNothing);
    picture.showsWay = false;
    EXPECT_EQ(getColor(20), kNothing);
}
} // namespace
} // namespace Verifier
