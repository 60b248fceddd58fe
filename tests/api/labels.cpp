/*
 * Clicks into a small OpenGL view and reads pixels or meshes to see what the engine made of it.
 * LabelHost colours point, distance and gouge labels red, so a red pixel stands for a label; Pick
 * sends a click whose effect depends on the mode set by SetSelectionMode, and Draw paints anew
 * before it looks. The view is 64 pixels wide and so is the stock, which makes picked pixels and
 * stock coordinates agree.
 */
#define GL_GLEXT_PROTOTYPES // before anybody includes OpenGL

#include "qdverifiermath/qdMatrix.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"

#include <gtest/gtest.h>

#include <algorithm>

/// Labels in pictures, and measuring with the mouse.
namespace
{
using Mode = VerifierUtil::SelectionMode;
using Point = MillingHost::Point;

class LabelHost : public MillingHost
{
public:
    // m_view is made after the MillingHost base and before this body runs, so the first Draw
    // already has its view.
    LabelHost() : MillingHost({0, 0, 0}, {64, 64, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK)
    {
        constexpr VerifierUtil::Color kRed{1, 0, 0, 0};
        engine->SetPointLabelColors(kRed, kRed);
        engine->SetDistanceLabelColors(kRed, kRed);
        engine->SetGougeLabelColors(kRed, kRed);
        Draw();
    }

    /// Whether any label can be seen: they are red, and wider than the little view.
    bool Draw()
    {
        m_view.Clear();
        engine->Draw();
        for (const double height : {0.2, 0.4, 0.6, 0.8})
            if (m_view.GetColor(0.5, height) == OpenGLView::Color{255, 0, 0})
                return true;
        return false;
    }

    bool Pick(int x, int y)
    {
        Point place;
        float deviation = 0;
        float moveId = 0;
        return engine->Select(x, y, place, deviation, moveId, {});
    }

private:
    OpenGLView m_view{64};
};

TEST(Labels, StandAtPointsThatTheUserPicks)
{
    for (const Mode mode : {Mode::MeasurementPoint, Mode::PartPoint})
    {
        LabelHost host;
        host.engine->SetSelectionMode(mode);
        EXPECT_TRUE(host.Pick(20, 30));
        EXPECT_TRUE(host.Draw());
        host.engine->SetMeasurementVisibility(false);
        EXPECT_FALSE(host.Draw());
        host.engine->SetMeasurementVisibility(true);
        EXPECT_TRUE(host.Pick(20, 30)); // takes it back
        EXPECT_FALSE(host.Draw());
    }
}

TEST(Labels, MakeRoomForEachOther)
{
    // The view of 64 pixels has no room for two whole labels, so the engine paints into a larger
    // buffer here.
    constexpr int kSize = 400;
    LabelHost host;
    GLuint frame = 0;
    std::array<GLuint, 2> buffers{};
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glGenRenderbuffers(2, buffers.data());
    for (const auto& [buffer, format, place] : {std::tuple(buffers[0], GL_RGB8, GL_COLOR_ATTACHMENT0),
             {buffers[1], GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT}})
    {
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorage(GL_RENDERBUFFER, format, kSize, kSize);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
    }
    glViewport(0, 0, kSize, kSize);
    const auto countRed = [&]
    {
        host.Draw();
        std::vector<std::array<std::uint8_t, 4>> pixels(kSize * kSize);
        glReadPixels(0, 0, kSize, kSize, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        return std::ranges::count(pixels, std::array<std::uint8_t, 4>{255, 0, 0, 255});
    };
    EXPECT_EQ(countRed(), 0);
    host.engine->SetSelectionMode(Mode::MeasurementPoint);
    EXPECT_TRUE(host.Pick(50, 300));
    const auto one = countRed();
    EXPECT_GT(one, 1000);
    // The picks are just 20 and 10 pixels apart. Labels that covered each other would show clearly
    // less red than two single ones; a tenth of one label is allowed.
    EXPECT_TRUE(host.Pick(70, 290));
    EXPECT_NEAR(countRed(), 2 * one, one / 10);
}

TEST(Labels, GoWithTheStock)
{
    for (const Mode mode : {Mode::MeasurementPoint, Mode::MeasurementDistance})
    {
        LabelHost host;
        host.engine->SetSelectionMode(mode);
        host.Pick(20, 30);
        host.Pick(50, 50);
        EXPECT_TRUE(host.Draw());
        host.engine->SetStockCube({0, 0, 0}, {64, 64, 4}, {}, {});
        EXPECT_FALSE(host.Draw());
    }
}

TEST(Labels, TellDistancesBetweenTwoPicks)
{
    LabelHost host;
    host.engine->SetSelectionMode(Mode::MeasurementDistance);
    // One pick only starts a distance; the label comes with the second.
    host.Pick(10, 10);
    EXPECT_FALSE(host.Draw());
    host.Pick(50, 50);
    EXPECT_TRUE(host.Draw());
    host.engine->ClearMeasurementDistances(1);
    EXPECT_TRUE(host.Draw());
    host.engine->ClearMeasurementDistances(0);
    EXPECT_FALSE(host.Draw());
}

TEST(Labels, StandAtGouges)
{
    LabelHost host;
    host.engine->SetTool(LabelHost::MakeEndMill(10, 40), 0);
    host.engine->Cut({{30, 30, 20}, {}}, {{30, 30, 5}, {}});
    // The mill has sunk to z = 5 in a stock 10 high, and the uncut stock becomes the target, so
    // the hole is a gouge.
    const auto target = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(*host.engine->GetOriginalStockMesh(nullptr));
    host.engine->SetTarget(target, false);
    host.engine->ShowGougeLabels(true);
    EXPECT_TRUE(host.Draw());
    host.engine->IncreaseZoomToBB({45, 45, 0}, {60, 60, 20}); // beside it
    EXPECT_FALSE(host.Draw());
    // Goes back to where the gouge is in view, so that the missing label below is owed to
    // ShowGougeLabels alone.
    host.engine->DecreaseZoom();
    host.engine->ShowGougeLabels(false);
    EXPECT_FALSE(host.Draw());
}

TEST(Labels, RefuseTextsThatCantShowTheirNumbers)
{
    LabelHost host;
    using Mask = VerifierUtil::qdLabelTextMask;
    for (const auto& [text, value] : {std::pair(Mask::Deviation, "%d of %d"), std::pair(Mask::Position, "%f"),
             std::pair(Mask::GougeTitle, "%s"), std::pair(Mask::Distance, "%")})
    {
        Mask mask;
        mask.texts[text] = value;
        EXPECT_NE(GetError([&] { host.engine->SetLabelTextMask(mask); }).find("VerifyForBoostFormat failed!"),
            std::string::npos)
            << value;
    }
    Mask mask;
    // The same check must let this entry pass, whatever its text; an exception here would fail the
    // test.
    mask.texts[Mask::Unused] = "%s%s";
    host.engine->SetLabelTextMask(mask);
}

TEST(ZoomByMouse, ShowsWhatIsVisible)
{
    LabelHost host;
    // Gives the largest x of the mesh that is shown, which is its width only if it starts at 0:
    // the box from 10 to 20 yields 20, not 10.
    const auto getWidth = [&] { return host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox().GetMaximum().x; };
    host.engine->SetSelectionMode(Mode::ZoomBoxCorner);
    host.Pick(10, 10);
    host.Pick(20, 40);
    host.Draw();
    host.engine->IncreaseZoom();
    EXPECT_NEAR(getWidth(), 20, 2);
    host.Draw();
    host.engine->DecreaseZoom();
    EXPECT_NEAR(getWidth(), 64, 0.1);

    host.Draw();
    host.Pick(10, 10);
    host.Pick(20, 30);
    // The box spans 10 to 20 in x and 10 to 30 in y. The pick at (40, 12) moves the side at 20 to
    // 40 and the side at 10 to 12, which leaves 30 * 18.
    host.Pick(40, 12); // moves the nearer sides
    host.engine->IncreaseZoom();
    const auto box = host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox();
    EXPECT_NEAR((box.GetMaximum() - box.GetMinimum()).x, 30, 3);
    EXPECT_NEAR((box.GetMaximum() - box.GetMinimum()).y, 18, 3);
    host.engine->DecreaseZoom();

    host.Draw();
    host.engine->SetSelectionMode(Mode::ZoomIn);
    host.Pick(5, 5); // all of it is visible, but for the bottom
    EXPECT_NEAR(getWidth(), 64, 2);

    for (const double near : {1.0, 1e-3}) // all depths are nearly the same then
    {
        SCOPED_TRACE(near);
        glMatrixMode(GL_PROJECTION);
        glLoadIdentity();
        // The half width is a tenth of the distance, whatever near is: at 200 it is 20, so x from
        // 0 to about 20 is in view. The smaller near just squeezes the depths.
        glFrustum(-near / 10, near / 10, -near / 10, near / 10, near, 1e4);
        glMatrixMode(GL_MODELVIEW);
        glLoadIdentity();
        glTranslated(0, 0, -200);
        host.Draw();
        host.engine->IncreaseZoom();
        EXPECT_NEAR(getWidth(), 20, 4);
        host.engine->DecreaseZoom();
    }
}
} // namespace
