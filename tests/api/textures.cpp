/*
 * Draws stocks that wear pictures into a small OpenGL view and reads single pixels back. The tests
 * write a picture file, name it in the parameters for SetTextureHandler, choose the draw mode for
 * textures and compare the colour at a relative place in the view with that of the file. A view
 * has to exist before Draw, since OpenGL needs a current context. A picture that can't be read
 * must leave the stock white or nearly so instead of making the engine fail.
 */
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <turbojpeg.h>
#include <unistd.h>

/// Images of the material on the stock.
namespace
{
/// A picture file of one colour, or of two, the second one above the first.
class ImageFile
{
public:
    ImageFile(const char* name, const OpenGLView::Color& color) : ImageFile(name, color, color) {}
    // The process number in the name keeps tests that run at the same time in other processes from
    // overwriting the file. Within one process the names have to differ.
    ImageFile(const char* name, const OpenGLView::Color& lower, const OpenGLView::Color& upper)
        : m_path(std::filesystem::temp_directory_path() / (std::to_string(getpid()) + name))
    {
        constexpr char kSide = 4;
        std::ofstream file(m_path, std::ios::binary);
        const char header[18] = {0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, kSide, 0, kSide, 0, 24, 0};
        file.write(header, sizeof header);
        // Rows go from the bottom up, so the first 8 of the 16 pixels get the lower colour.
        // Channels are written as blue, green and red, hence the order 2, 1, 0.
        for (int i = 0; i < kSide * kSide; ++i)
            for (const int channel : {2, 1, 0})
                file.put(static_cast<char>((i < kSide * kSide / 2 ? lower : upper)[channel]));
    }
    // The file is gone with the object, which therefore has to live until the engine has read it.
    ~ImageFile() { std::filesystem::remove(m_path); }
    // A copy would remove the file while the other object still stands for it.
    ImageFile(const ImageFile&) = delete;
    ImageFile& operator=(const ImageFile&) = delete;

    misc::qdstring GetName() const { return m_path.string(); }

private:
    std::filesystem::path m_path;
};

/// Round stocks wear them around their axis, as bars do.
TEST(Textures, LieAroundCylinders)
{
    const ImageFile image("bar.tga", {200, 0, 0}, {0, 200, 0});
    MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(60, 20, {0, 0, 0}, {1, 0, 0}, {}, {});
    host.engine->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); // or one sees rings
    host.engine->SetDrawMode(VerifierUtil::WDM_TEXTURE);
    VerifierUtil::qdCutMaterialTextureHandlerParameters parameters;
    // One image takes 40 of the way around the bar, whose circumference is about 126.
    parameters.uncutTileWidth = 40;
    parameters.uncutImage = image.GetName();
    host.engine->SetTextureHandler(&parameters);
    OpenGLView view(64);
    // The bar's axis lies on y = 0. This moves it to the middle of the view, which is 64 high, so
    // the bar is seen from 12 to 52.
    glTranslatef(0, 32, 0);
    view.Clear();
    host.engine->Draw();
    for (const float y : {-16.f, -12.f, -6.f, 0.f, 6.f, 17.f})
    {
        // The angle times the radius of 20 is the way along the surface, and 40 of that is one
        // image. For y = 0 this gives 1.57 * 20 / 40 = 0.79, the upper half of the image; for y =
        // -16 it gives 1.25, the lower half of the second one.
        const double turns = std::acos(y / 20) * 20 / 40; // of the image, which begins to the side
        const bool isLower = turns - std::floor(turns) < 0.5;
        const OpenGLView::Color color = view.GetColor(0.5, (32 + y) / 64);
        // Only the stronger channel is compared, so the brightness may vary around the bar.
        EXPECT_EQ(color[0] > color[1], isLower) << y;
        // Without this, a grey or white pixel would pass wherever the upper colour is expected,
        // since neither channel is greater there.
        EXPECT_NE(color[0], color[1]);
    }
}

TEST(Textures, TellCutMaterialFromTheRest)
{
    const ImageFile red("cut.tga", {200, 0, 0});
    const ImageFile green("uncut.tga", {0, 200, 0});
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        MillingHost host({0, 0, 0}, {64, 64, 10}, 1, model);
        OpenGLView view(64);
        host.engine->SetTool(MillingHost::MakeEndMill(20, 40), 0);
        // The tool is 20 wide, so the slot reaches from y = 10 to 30 over the whole length. Below,
        // y = 20 is in it and y = 50 on the untouched top.
        host.engine->Cut({{-20, 20, 5}, {}}, {{90, 20, 5}, {}});
        host.engine->SetDrawMode(VerifierUtil::WDM_TEXTURE);
        VerifierUtil::qdCutMaterialTextureHandlerParameters parameters;
        parameters.cutImage = red.GetName();
        parameters.uncutImage = green.GetName();
        host.engine->SetTextureHandler(&parameters);
        view.Clear();
        host.engine->Draw();
        EXPECT_EQ(view.GetColor(0.5, 20.0 / 64), (OpenGLView::Color{199, 0, 0}));
        EXPECT_EQ(view.GetColor(0.5, 50.0 / 64), (OpenGLView::Color{0, 200, 0}));

        // A picture that doesn't exist: the cut has to turn nearly white and must not keep the red
        // of the former one.
        parameters.cutImage = "nowhere.tga";
        host.engine->SetTextureHandler(&parameters);
        view.Clear();
        host.engine->Draw();
        EXPECT_EQ(view.GetColor(0.5, 20.0 / 64), (OpenGLView::Color{254, 254, 254}));
        // Without a handler the green has to disappear too, although the draw mode still asks for
        // textures.
        host.engine->SetTextureHandler(nullptr);
        view.Clear();
        host.engine->Draw();
        EXPECT_EQ(view.GetColor(0.5, 50.0 / 64), (OpenGLView::Color{255, 255, 255}));
    }
}

TEST(Textures, AreNotTakenForThoseOfTheHost)
{
    const ImageFile green("mine.tga", {0, 200, 0});
    // Held by pointer, so that the engine can be destroyed while the second view is still there.
    auto host = std::make_unique<MillingHost>(MillingHost::Point{0, 0, 0}, MillingHost::Point{64, 64, 10}, 1);
    host->engine->SetDrawMode(VerifierUtil::WDM_TEXTURE);
    VerifierUtil::qdCutMaterialTextureHandlerParameters parameters;
    parameters.uncutImage = green.GetName();
    host->engine->SetTextureHandler(&parameters);
    const auto draw = [&](OpenGLView& view)
    {
        view.Clear();
        host->engine->Draw();
        return view.GetColor(0.5, 0.5);
    };
    // The engine outlives the first view, so the texture names that it got there mean nothing in
    // the second one or belong to somebody else.
    for (int i = 0; i < 2; ++i) // the second context may take the place of the first one
    {
        OpenGLView view(64);
        GLuint own = 0;
        if (i > 0)
        {
            // A new context may give out the same numbers again, so this texture can get the one
            // that the engine's had in the first context. It is bound because glIsTexture knows a
            // name only after that.
            glGenTextures(1, &own);
            glBindTexture(GL_TEXTURE_2D, own);
        }
        // The first frame has to load the picture in the new context, the second one finds it
        // there.
        for (int frame = 0; frame < 2; ++frame)
            EXPECT_EQ(draw(view), (OpenGLView::Color{0, 200, 0}));
        if (i > 0)
        {
            // Done while the second context is current: the engine has to delete its own texture
            // there and leave the other one alone. The check below counts on names being given out
            // one after another.
            host.reset();
            EXPECT_TRUE(glIsTexture(own));
            EXPECT_FALSE(glIsTexture(own + 1)) << "the engine's is gone with it";
        }
    }
}

TEST(Textures, AreReadFromPhotographsToo)
{
    constexpr int kSide = 16;
    std::vector<std::uint8_t> red;
    for (int i = 0; i < kSide * kSide; ++i)
        red.insert(red.end(), {200, 0, 0});
    unsigned char* photograph = nullptr;
    unsigned long size = 0;
    const auto writer = tjInitCompress();
    // With a null buffer the library allocates one itself, which tjFree has to release at the end.
    // A pitch of 0 means rows without padding.
    ASSERT_EQ(tjCompress2(writer, red.data(), kSide, 0, kSide, TJPF_RGB, &photograph, &size, TJSAMP_444, 95, 0), 0);
    // Written only to have a name and to get the file removed afterwards. Each draw overwrites its
    // content.
    const ImageFile image("photograph.jpg", {0, 0, 0});
    // Writes only the first length bytes of the photograph and draws with a new host, so no
    // picture from an earlier call can show.
    const auto draw = [&](unsigned long length)
    {
        std::ofstream(image.GetName().ToUtf8(), std::ios::binary).write(reinterpret_cast<char*>(photograph), length);
        const MillingHost host({0, 0, 0}, {64, 64, 10}, 1);
        host.engine->SetDrawMode(VerifierUtil::WDM_TEXTURE);
        VerifierUtil::qdCutMaterialTextureHandlerParameters parameters;
        parameters.uncutImage = image.GetName();
        host.engine->SetTextureHandler(&parameters);
        OpenGLView view(64);
        view.Clear();
        host.engine->Draw();
        return view.GetColor(0.5, 0.5);
    };
    const OpenGLView::Color color = draw(size);
    // JPEG is lossy, so the colour comes back only nearly.
    EXPECT_NEAR(color[0], 200, 4);
    EXPECT_LT(color[1], 5);
    EXPECT_EQ(draw(50), (OpenGLView::Color{255, 255, 255})) << "the file ends in its header";
    tjFree(photograph);
    tjDestroy(writer);
}

/// A few bytes of a damaged file may tell of colours and sizes that nobody has.
TEST(Textures, ComeFromSoundFilesOnly)
{
    constexpr std::uint8_t kMany = 0xff;
    const std::uint8_t headers[][18] = {{0, 1, 1, 0, 0, 0, 1, kMany, 0, 0, 0, 0, 8, 0, 8, 0, 8, 0},
        {0, 0, 10, 0, 0, 0, 0, 0, 0, 0, 0, 0, kMany, 0x5f, kMany, 0x5f, 24, 0}};
    for (const auto& header : headers)
    {
        const auto path = std::filesystem::temp_directory_path() / (std::to_string(getpid()) + "damaged.tga");
        // The stream is a temporary that closes at the end of this statement, so the file is
        // complete before the engine opens it. The 20000 bytes behind the header make it more than
        // a bare header.
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(header), sizeof header)
            .write(std::string(20000, 'A').data(), 20000);
        MillingHost host({0, 0, 0}, {64, 64, 10}, 1);
        OpenGLView view(64);
        host.engine->SetDrawMode(VerifierUtil::WDM_TEXTURE);
        VerifierUtil::qdCutMaterialTextureHandlerParameters parameters;
        parameters.uncutImage = misc::qdstring(path.string());
        host.engine->SetTextureHandler(&parameters);
        std::filesystem::remove(path);
        view.Clear();
        host.engine->Draw();
        // White as without any picture: nothing of the damaged one may show.
        EXPECT_EQ(view.GetColor(0.5, 0.5), (OpenGLView::Color{255, 255, 255}));
    }
}

TEST(Textures, StandUprightOnTheStock)
{
    const ImageFile image("upright.tga", {200, 0, 0}, {0, 200, 0});
    MillingHost host({0, 0, 0}, {64, 64, 10}, 1);
    OpenGLView view(64);
    host.engine->SetDrawMode(VerifierUtil::WDM_TEXTURE);
    VerifierUtil::qdCutMaterialTextureHandlerParameters parameters;
    parameters.uncutImage = image.GetName();
    // As wide as the stock, so exactly one image covers it. The pixels at a quarter and three
    // quarters of the height lie in the middle of its halves, away from the border where colours
    // may mix.
    parameters.uncutTileWidth = 64;
    host.engine->SetTextureHandler(&parameters);
    view.Clear();
    host.engine->Draw();
    EXPECT_EQ(view.GetColor(0.5, 0.25), (OpenGLView::Color{200, 0, 0}));
    EXPECT_EQ(view.GetColor(0.5, 0.75), (OpenGLView::Color{0, 200, 0}));
}
} // namespace
