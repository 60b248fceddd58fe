/*
 * Tests the debug overlay through the two calls a host makes: one draws a frame into the current
 * OpenGL view, the other hands over a window message and returns 1 if the overlay took it. What a
 * message hits depends on the frames drawn before, so tests alternate between sending and drawing.
 * The fixture provides a view, an engine and the switched-on overlay. Further tests draw during a
 * simulation and in several threads, and check that the host's own OpenGL and ImGui state
 * survives.
 */
#define GL_GLEXT_PROTOTYPES // before anybody includes OpenGL

#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/api/Switched.h"

#include <gtest/gtest.h>
#include <imgui.h>

#include <filesystem>
#include <thread>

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
        // The position is packed with x in the lower 16 bits and y above them, so 20, 20 becomes
        // 20 + 20 * 65536 = 1310740. Message 512 moves the mouse there, 513 presses the button and
        // 514 releases it.
        Send(512, 0, x | y << 16);
        // The overlay has to draw with the mouse in its new place before the press, so that it
        // knows what lies under it.
        Draw();
        const bool isTaken = Send(513) == 1;
        Draw(1);
        Send(514);
        Draw();
        return isTaken;
    }

    // The order of these members matters, as they are destroyed from last to first. The switch
    // needs the engine, the engine goes while its view still exists, and the window file is
    // removed after the overlay has ended.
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

    // The viewport is now larger than the picture, so there is room beside the button to click on.
    glViewport(0, 0, kWidth, kWidth);
    Draw();
    EXPECT_FALSE(Click(600, 600));
    EXPECT_TRUE(Click(20, 20));

    const Switched off(*m_host.engine, "DebugOverlay", "0");
    EXPECT_FALSE(m_host.engine->DrawDebugOverlay(nullptr));
    EXPECT_EQ(Send(513), 0);
}

TEST_F(Overlay, MissesNothingBetweenTwoFrames)
{
    glViewport(0, 0, kWidth, kWidth);
    Draw();
    Send(512, 0, 20 | 20 << 16);
    // Press and release arrive without a frame between them. Both have to be kept until the next
    // one, or the menu wouldn't open.
    EXPECT_EQ(Send(513), 1);
    EXPECT_EQ(Send(514), 1);
    Draw();
    Send(512, 0, 600 | 600 << 16);
    // A click beside the open menu closes it and still belongs to the overlay. Only the next one,
    // after a frame, is left to the host.
    EXPECT_EQ(Send(513), 1) << "the menu is open, and closes";
    EXPECT_EQ(Send(514), 1);
    Draw();
    EXPECT_EQ(Send(513), 0);
    EXPECT_EQ(Send(514), 0);
}

TEST_F(Overlay, TakesKeysForTheWindowInFront)
{
    constexpr int kEscape = 27;
    const auto press = [&](int key)
    {
        const std::int64_t isTaken = Send(256, key);
        // The release of a key has to get the same answer as its press, or the host would see half
        // a keystroke.
        EXPECT_EQ(Send(257, key), isTaken);
        Draw();
        return isTaken == 1;
    };
    glViewport(0, 0, kWidth, kWidth);
    Draw();
    EXPECT_FALSE(press(kEscape));

    const Switched maps(*m_host.engine, "ShowEngagementMaps");
    m_host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    m_host.engine->StartEngagementTracking(1, 0, 0);
    m_host.engine->Cut(m_host.At(10, 30, 32), m_host.At(40, 30, 32));
    float volume = 0;
    qdKinetraVerifier::AngleIntervals byHeight;
    qdKinetraVerifier::AngleIntervals byRadius;
    // The angles themselves aren't looked at. After this call the next frames have to show the
    // window that takes the keys and the click at 300, 300.
    m_host.engine->GetEngagementAngles(volume, byHeight, byRadius);
    Draw();
    EXPECT_TRUE(press('Q'));
    EXPECT_TRUE(Click(300, 300));
    EXPECT_TRUE(press(kEscape));
    EXPECT_FALSE(Click(300, 300)) << "the window is closed";
    EXPECT_FALSE(press(kEscape));
}

/// Counts the frames that it has the overlay draw while the engine simulates.
class DrawingHandler : public qdKinetraVerifierProgressHandler
{
public:
    explicit DrawingHandler(qdKinetraVerifier& engine) : m_engine(engine) {}

    bool IsAborted() override { return false; }
    void SetCount(std::int32_t) override {}
    // Called by the engine in the middle of its work, and calls back into the same engine. The
    // first call clicks where the test has left the mouse, and every call draws a frame, which
    // counts only if the overlay was drawn.
    void SetPosition(std::int32_t) override
    {
        if (m_frameCount == 0)
        {
            EXPECT_EQ(m_engine.IterateDebugOverlay(513, 0, 0), 1);
            EXPECT_EQ(m_engine.IterateDebugOverlay(514, 0, 0), 1);
        }
        m_frameCount += m_engine.DrawDebugOverlay(nullptr);
    }
    void SetOperationKind(std::int32_t) override {}
    int GetFrameCount() const { return m_frameCount; }

private:
    qdKinetraVerifier& m_engine;
    int m_frameCount = 0;
};

TEST_F(Overlay, IsDrawnFromTheMidstOfASimulation)
{
    glViewport(0, 0, kWidth, kWidth);
    Draw();
    Send(512, 0, 20 | 20 << 16); // the menu button
    DrawingHandler handler(*m_host.engine);
    m_host.engine->SetProgressHandler(&handler);
    m_host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    // A thousand steps of length 1 that start again at x = 0 after every 60.
    for (int i = 0; i < 1000; ++i)
        m_host.engine->BufferedCut(m_host.At(i % 60, 30, 30), m_host.At(i % 60 + 1, 30, 30));
    std::vector<VerifierUtil::VerificationResult> results;
    m_host.engine->SimulateBufferedCuts(results);
    // The handler lives on the stack of this test and the engine in the fixture, so the engine has
    // to let go of it before the test ends.
    m_host.engine->SetProgressHandler(nullptr);
    EXPECT_EQ(results.size(), 1000u);
    EXPECT_GT(handler.GetFrameCount(), 0);
    Draw();
    Send(512, 0, 600 | 600 << 16);
    // The click during the simulation must have opened the menu, since otherwise a press at 600,
    // 600 would not be taken.
    EXPECT_EQ(Send(513), 1) << "the menu has opened";
}

TEST_F(Overlay, WorksInSeveralThreads)
{
    // The threads are joined when the vector is destroyed at the end of the test, while the
    // fixture and its switch still exist.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back(
            []
            {
                // An OpenGL context is current only in one thread, so each thread makes its own
                // view, and makes it before the host that draws into it.
                OpenGLView view(10);
                const MillingHost host;
                for (int frame = 0; frame < 50; ++frame)
                {
                    view.Clear();
                    host.engine->IterateDebugOverlay(512, 0, 20 | 20 << 16);
                    // Begins with a release at frame 0 and then takes turns, so presses and
                    // releases fall between the frames of other threads.
                    host.engine->IterateDebugOverlay(frame % 2 ? 513 : 514, 0, 0);
                    EXPECT_TRUE(host.engine->DrawDebugOverlay(nullptr));
                }
                EXPECT_GT(view.GetColor(0.35, 0.67)[0], 150);
            });
}

TEST_F(Overlay, LeavesTheHostItsOwnDrawing)
{
    const GLfloat corners[] = {0, 0, 1, 1};
    GLuint buffer = 0;
    // A bound buffer, an enabled array and a current ImGui context stand for the state of a host.
    // Drawing the overlay must leave all three as they are.
    glGenBuffers(1, &buffer);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glBufferData(GL_ARRAY_BUFFER, sizeof corners, corners, GL_STATIC_DRAW);
    glEnableClientState(GL_NORMAL_ARRAY);
    ImGuiContext* const windows = ImGui::CreateContext(); // of the host itself
    ImGui::SetCurrentContext(windows);
    // Held by a pointer so that this host can be destroyed further down while another view is
    // current.
    auto host = std::make_unique<MillingHost>();

    EXPECT_TRUE(host->engine->DrawDebugOverlay(nullptr));
    EXPECT_GT(m_view.GetColor(0.35, 0.67)[0], 150);
    GLint bound = 0;
    glGetIntegerv(GL_ARRAY_BUFFER_BINDING, &bound);
    EXPECT_EQ(bound, buffer);
    EXPECT_TRUE(glIsEnabled(GL_NORMAL_ARRAY));

    // The host goes on with another view, and its first texture has the name that the overlay's had.
    {
        const OpenGLView other(10);
        GLuint texture = 0;
        glGenTextures(1, &texture);
        // A name from glGenTextures becomes a texture only when it is first bound. Without this
        // glIsTexture would be false in any case.
        glBindTexture(GL_TEXTURE_2D, texture);
        EXPECT_TRUE(host->engine->DrawDebugOverlay(nullptr));
        // The overlay ends in a view other than the one it began in. It must not delete the host's
        // texture there just because the name is the same.
        host.reset();
        EXPECT_TRUE(glIsTexture(texture));
    }
    // The other view is gone with its block. Without a current view the overlay must decline to
    // draw and take no messages.
    EXPECT_FALSE(m_host.engine->DrawDebugOverlay(nullptr)) << "no view is current now";
    EXPECT_EQ(Send(513), 0);
    EXPECT_EQ(ImGui::GetCurrentContext(), windows);
    ImGui::DestroyContext(windows);
}
} // namespace
