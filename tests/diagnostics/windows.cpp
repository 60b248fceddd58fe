#include "diagnostics/MovesWindow.h"
#include "diagnostics/OverlayMenu.h"
#include "diagnostics/OverlayState.h"
#include "diagnostics/StockClipWindow.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/log/SettingOverrides.h"
#include "settings/qdDebugSettings.h"
#include "tools/mills/qdEndMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>

#include <imgui.h>

namespace Verifier
{
namespace
{
/// Draws windows without any picture, and clicks into them.
class Windows : public testing::Test
{
protected:
    Windows()
    {
        ImGuiIO& io = ImGui::GetIO();
        io.IniFilename = nullptr;
        io.DisplaySize = {1000, 1000};
        unsigned char* pixels = nullptr;
        int width = 0;
        int height = 0;
        io.Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);

        using Frame = MATH::Frame<float>;
        constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
        m_engine.SetStockCube({0, 0, 0}, {20, 20, 20}, {}, {});
        m_engine.SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(4, cadcam::MakeCylinderHolder(20, 20, kMetric), 40,
                             20, cadcam::MakeCylinderArbor(4, 10, kMetric), kMetric),
            3);
        m_engine.Cut(Frame{{-5, 10, 15}, {}}, Frame{{10, 10, 15}, {}});
        m_engine.BufferedCut(Frame{{10, 10, 15}, {}}, Frame{{25, 10, 15}, {}});
    }
    ~Windows() override { ImGui::DestroyContext(m_context); }

    /// Clicks on one place after the other, from top to bottom, until something has happened.
    template <class Draw, class HasHappened>
    bool ClickUntil(float x, const Draw& draw, const HasHappened& hasHappened)
    {
        for (float y = 60; y < 700 && !hasHappened(); y += 5)
            for (const bool isDown : {false, false, true, false, false})
            {
                ImGuiIO& io = ImGui::GetIO();
                io.MousePos = {x, y};
                io.MouseDown[0] = isDown;
                ImGui::NewFrame();
                draw();
                ImGui::EndFrame();
                for (const auto& task : std::exchange(m_state.tasks, {}))
                    task();
            }
        return hasHappened();
    }

    ImGuiContext* m_context = ImGui::CreateContext();
    qdvRecordedEngine m_engine;
    OverlayState m_state{m_engine, {}};
    bool m_isOpen = true;
};

TEST_F(Windows, ListMovesAndSimulateThoseThatWait)
{
    MovesWindow moves(m_state);
    const auto draw = [&]
    {
        moves.Draw(m_isOpen);
        moves.ShowInPicture(m_isOpen, m_state.showsMove);
        if (m_state.showsMove)
            moves.DrawSelectedMove(m_state.showsMove);
    };
    const float volume = m_engine.GetCurrentStockVolume();
    EXPECT_TRUE(ClickUntil(90, draw, [&] { return m_state.showsMove; }));
    EXPECT_EQ(m_state.selectedMove, 0);
    EXPECT_TRUE(ClickUntil(90, draw, [&] { return m_engine.GetSimulationPlayer().IsAtEnd(); }));
    EXPECT_LT(m_engine.GetCurrentStockVolume(), volume);

    std::size_t lineCount = 0;
    const auto countLines = [&](const qdvDebugDrawGroup::Shapes& shapes) { lineCount += shapes.lines.size(); };
    qdvDebugDrawGroup::Get("__moveListWindow").Visit(countLines);
    EXPECT_GT(lineCount, 0u);
}

TEST_F(Windows, ClipTheStockInThePicture)
{
    StockClipWindow clip(m_state);
    EXPECT_TRUE(ClickUntil(
        80, [&] { clip.Draw(m_isOpen); }, [] { return qdDebugSettings::GetClipDisplay(); }));
    EXPECT_EQ(qdDebugSettings::GetDisplayMaxX(), 20);
    SettingOverrides::GetInstance().Clear();
    EXPECT_FALSE(qdDebugSettings::GetClipDisplay());
}

TEST_F(Windows, SwitchSettingsInMenus)
{
    OverlayMenu menu(m_engine);
    const auto click = [&](float x, float y)
    {
        for (const bool isDown : {false, false, true, false, false})
        {
            ImGuiIO& io = ImGui::GetIO();
            io.MousePos = {x, y};
            io.MouseDown[0] = isDown;
            ImGui::NewFrame();
            menu.Draw();
            ImGui::EndFrame();
            menu.DoWhatWasAsked();
        }
    };
    const auto isSwitched = [] { return qdDebugSettings::GetDebugVerificationResults(); };
    for (float x = 180; x < 400 && !isSwitched(); x += 20)
        for (float y = 20; y < 60 && !isSwitched(); y += 5)
        {
            click(20, 20); // the menus
            click(50, y);  // one of them
            click(x, y);   // its first item
        }
    EXPECT_TRUE(isSwitched());
    SettingOverrides::GetInstance().Clear();
}
} // namespace
} // namespace Verifier
