#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/api/Switched.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace
{
/// A host that hands its user's doing to the overlay. The window is larger than the picture of the view.
class Overlay : public testing::Test
{
protected:
    static constexpr int kWidth = 800;

    /// Where the overlay keeps the places of its windows when it ends.
    struct WindowFile
    {
        WindowFile() { std::filesystem::remove("VerifierDebug.ini"); }
        ~WindowFile() { std::filesystem::remove("VerifierDebug.ini"); }
    };

    Overlay() { m_view.Clear(); }

    void Draw(int times = 3)
    {
        for (int i = 0; i < times; ++i)
            EXPECT_TRUE(m_host.engine->DrawDebugOverlay(nullptr));
    }

    std::int64_t Send(std::uint32_t message, std::uint64_t wParam = 0, std::int64_t lParam = 0)
    {
        return m_host.engine->IterateDebugOverlay(message, wParam, lParam);
    }

    /// Returns whether the overlay took it.
    bool Click(int x, int y)
    {
        Send(512, 0, x | y << 16);
        Draw();
        const bool isTaken = Send(513) == 1;
        Draw(1);
        Send(514);
        Draw();
        return isTaken;
    }

    WindowFile m_windowFile;
    OpenGLView m_view{10};
    MillingHost m_host;
    const Switched m_on{*m_host.engine, "DebugOverlay"};
};

TEST_F(Overlay, ShowsItsButtonAndTakesOnlyWhatIsMeantForIt)
{
    EXPECT_EQ(Send(513), 0) << "there is nothing to click on yet";
    Draw();
    EXPECT_GT(m_view.GetColor(0.35, 0.67)[0], 150) << "the lines on the menu button";
    EXPECT_EQ(m_view.GetColor(0.9, 0.1)[0], 0);

    glViewport(0, 0, kWidth, kWidth);
    Draw();
    EXPECT_FALSE(Click(600, 600));
    EXPECT_TRUE(Click(20, 20));

    const Switched off(*m_host.engine, "DebugOverlay", "0");
    EXPECT_FALSE(m_host.engine->DrawDebugOverlay(nullptr));
    EXPECT_EQ(Send(513), 0);
}
} // namespace
