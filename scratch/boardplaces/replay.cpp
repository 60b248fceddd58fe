// replay SAVED OUT [VIEW...]: draws a saved picture again with this tree's choice of lines and drawing (no simulation).
// Saved by SAVE=FILE and a library with dump.patch. FIELD sides are saved as they were painted.
#define GL_GLEXT_PROTOTYPES
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/gl.h>
#include <GL/glext.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include <cstdio>
#include <cstdlib>
#include <string>
#include <optional>
using namespace Verifier;
// Rebuilds a picture from saved bytes, chooses which strokes to draw and renders them offscreen to
// PNG files. Main reads the pieces, lets `PictureEdges` turn their sides into strokes, adds the
// strokes between pieces, and then chooses for each piece. That order matters: a choice also
// weighs strokes of the pieces around, so these must be complete by then. Views come from a second
// file as pairs of matrices. With AT set, strokes near a pixel are printed instead; with NEAR set,
// the matrices are built from its numbers.
constexpr int W = 1264, H = 948;
struct Canvas
{
    GLuint many = 0;
    Canvas()
    {
        const auto d = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_RED_SIZE, 8,
            EGL_GREEN_SIZE, 8, EGL_BLUE_SIZE, 8, EGL_DEPTH_SIZE, 24, EGL_STENCIL_SIZE, 8, EGL_NONE};
        const EGLint size[] = {EGL_WIDTH, W, EGL_HEIGHT, H, EGL_NONE};
        EGLConfig c; EGLint n = 0;
        eglInitialize(d, nullptr, nullptr); eglBindAPI(EGL_OPENGL_API); eglChooseConfig(d, wanted, &c, 1, &n);
        const auto context = eglCreateContext(d, c, EGL_NO_CONTEXT, nullptr);
        const auto surface = eglCreatePbufferSurface(d, c, size);
        eglMakeCurrent(d, surface, surface, context);
        GLuint color, deep;
        glGenFramebuffers(1, &many), glBindFramebuffer(GL_FRAMEBUFFER, many);
        glGenRenderbuffers(1, &color), glBindRenderbuffer(GL_RENDERBUFFER, color);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, 4, GL_RGBA8, W, H);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
        glGenRenderbuffers(1, &deep), glBindRenderbuffer(GL_RENDERBUFFER, deep);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, 4, GL_DEPTH24_STENCIL8, W, H);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, deep);
        glEnable(GL_MULTISAMPLE);
    }
    void Draw(const StockPicture& picture, const double* model, const double* projection, const std::string& file)
    {
        glClearColor(1, 1, 1, 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        glEnable(GL_DEPTH_TEST);
        glMatrixMode(GL_PROJECTION), glLoadMatrixd(projection);
        glMatrixMode(GL_MODELVIEW), glLoadIdentity();
        // OpenGL transforms a light's position by the modelview matrix of the moment. Set under
        // the identity, the light stays fixed to the viewer however `model` turns the picture. The
        // last 0 makes it a direction.
        const float light[] = {-0.3f, 0.5f, 1, 0};
        glLightfv(GL_LIGHT0, GL_POSITION, light);
        glLoadMatrixd(model);
        for (const auto what : {GL_LIGHTING, GL_LIGHT0, GL_COLOR_MATERIAL, GL_NORMALIZE}) glEnable(what);
        glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, GL_TRUE);
        {
            const OpenGLStateGuard state;
            OpenGLOutput::SetShading(false);
            geom::TAlignedBox3<float> box;
            for (auto& p : picture.pieces) box.Extend(p.box);
            OpenGLOutput::DrawSection({}, box, [&] { OpenGLOutput::DrawSurface(picture); });
            OpenGLOutput::DrawEdges(picture, qdvColorData{0, 0, 0, 255}, {}, true);
        }
        // Pixels can't be read from a framebuffer with several samples, so these are first
        // resolved into the pbuffer, which has the same size.
        glBindFramebuffer(GL_READ_FRAMEBUFFER, many), glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glBlitFramebuffer(0, 0, W, H, 0, 0, W, H, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
        std::vector<unsigned char> pixels(3 * W * H);
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glReadPixels(0, 0, W, H, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
        glBindFramebuffer(GL_FRAMEBUFFER, many);
        stbi_flip_vertically_on_write(1);
        stbi_write_png(file.c_str(), W, H, 3, pixels.data(), 3 * W);
    }
};
int main(int n, char** a)
{
    const PictureEdges edges;
    StockPicture picture;
    FILE* f = fopen(a[1], "rb");
    // Fills an object with bytes as they lie in memory, so the file must come from a build with
    // the same layout of these types. A short read ends the program with 3.
    const auto read = [f](auto& v) { if (fread(&v, sizeof v, 1, f) != 1) exit(3); };
    std::size_t count; read(count);
    for (std::size_t i = 0; i < count; ++i)
    {
        StockPicture::Piece& piece = picture.pieces.emplace_back();
        read(piece.box), read(piece.shortestEdge);
        std::size_t k; read(k);
        Picture triangles(k);
        if (k && fread(triangles.data(), sizeof triangles[0], k, f) != k) return 4;
        read(piece.space); read(k);
        std::vector<PictureEdges::Side> sides(k);
        if (k && fread(sides.data(), sizeof sides[0], k, f) != k) return 5;
        PictureEdges::Strokes strokes;
        piece.border = std::make_shared<const std::vector<PictureEdges::Side>>(edges.Add(std::move(sides), strokes));
        piece.innerStrokes = std::make_shared<const PictureEdges::Strokes>(std::move(strokes));
        piece.triangles = std::make_shared<const Picture>(std::move(triangles));
    }
    auto& pieces = picture.pieces;
    for (std::size_t place = 0; place < count; ++place)
    {
        // Strokes between two pieces go to the one with the lower index, so each pair is handled
        // once. If three pieces overlap, 0 takes those with 1 and 2, 1 takes those with 2, and 2
        // keeps just its inner strokes.
        PictureEdges::Strokes strokes = *pieces[place].innerStrokes;
        for (std::size_t o = place + 1; o < count; ++o)
            if (pieces[o].space.Overlaps(pieces[place].space)) edges.AddBetween(*pieces[place].border, *pieces[o].border, strokes);
        pieces[place].strokes = std::make_shared<const PictureEdges::Strokes>(std::move(strokes));
    }
    const auto findSight = [&](const StockPicture::Piece& piece, const StockPicture::Piece& other) -> std::optional<geom::TAlignedBox3<float>>
    {
        // The reach follows the larger of the two shortest edges. For edges of 1 and 2 and a least
        // sharpness of 0.5, `longest` is 4: the box grows by 2, or by 8 once the piece sees far.
        const float longest = std::max(piece.shortestEdge, other.shortestEdge) / edges.GetLeastSharpness();
        const auto sight = piece.box.Grown(piece.seesFar ? 2 * longest : longest / 2);
        return sight.Overlaps(other.box) ? std::optional(sight) : std::nullopt;
    };
    const auto choose = [&](const StockPicture::Piece& piece)
    {
        // Own strokes are all taken, in one run that starts at `first`, so that `Choose` can tell
        // them from those of the neighbours.
        PictureEdges::Strokes strokes; std::size_t first = 0;
        for (const StockPicture::Piece& other : pieces)
        {
            const auto sight = findSight(piece, other);
            if (!sight) continue;
            if (&other == &piece) first = strokes.size();
            // Lengths are divided by the shortest edge of the piece that owns the stroke, to
            // compare pieces of different detail. This changes the copy; the AT output still needs
            // the true length.
            for (const PictureEdges::Stroke& stroke : *other.strokes)
                if (&other == &piece || sight->Overlaps(sight->Between(stroke.edge[0], stroke.edge[1])))
                    strokes.emplace_back(stroke).length /= other.shortestEdge;
        }
        return edges.Choose(std::move(strokes), first, piece.strokes->size(), *findSight(piece, piece));
    };
    for (auto& piece : pieces)
    {
        auto choice = choose(piece);
        // The assignment is intended: an unsure choice sets `seesFar`, which makes the reach four
        // times as long, and the second choice is kept whether it is sure or not.
        if ((piece.seesFar = !choice.isSure)) choice = choose(piece);
        piece.edges = std::make_shared<const StockPicture::Edges>(std::move(choice.strokes));
    }
    fclose(f);
    f = fopen((std::string(a[1]) + ".views").c_str(), "rb");
    if (const char* at = getenv("AT")) // view,x,y,r: all strokes there, drawn or not
    {
        char view; double X, Y, R, m[32];
        sscanf(at, "%c,%lf,%lf,%lf", &view, &X, &Y, &R);
        // A view is 32 doubles, modelview before projection. For view 'c' three are read over each
        // other and the last stays in `m`; if the file ends earlier, the result is 6.
        for (char c = 'a'; c <= view; ++c) if (fread(m, sizeof m, 1, f) != 1) return 6;
        const auto project = [&](const auto& p, double* s)
        {
            double v[4], w[4]; const double q[4] = {p.x, p.y, p.z, 1};
            for (int r = 0; r < 4; ++r) { v[r] = 0; for (int c = 0; c < 4; ++c) v[r] += m[4 * c + r] * q[c]; }
            for (int r = 0; r < 4; ++r) { w[r] = 0; for (int c = 0; c < 4; ++c) w[r] += m[16 + 4 * c + r] * v[c]; }
            // From -1..1 to pixels of the PNG, whose rows count from the top: (0, 0) comes to 632,
            // 474 and the corner (-1, 1) to 0, 0.
            s[0] = (w[0] / w[3] + 1) / 2 * 1264, s[1] = 948 - (w[1] / w[3] + 1) / 2 * 948, s[2] = w[2] / w[3];
        };
        for (auto& piece : pieces)
            for (auto& s : *piece.strokes)
            {
                double p[2][3]; project(s.edge[0], p[0]), project(s.edge[1], p[1]);
                if (std::hypot((p[0][0] + p[1][0]) / 2 - X, (p[0][1] + p[1][1]) / 2 - Y) > R) continue;
                bool drawn = false;
                for (auto& e : *piece.edges) drawn |= Length((e.edge[0] + e.edge[1] - s.edge[0] - s.edge[1]) * 0.5f) < 0.2f * s.length;
                const auto n0 = Normalized(s.faces[0]), n1 = Normalized(s.faces[1]);
                // Rounding may bring the cosine of two equal normals above 1, where acos gives
                // NaN, hence the limit. The factor turns radians into degrees.
                printf("%s (%.1f %.1f)-(%.1f %.1f) z%.5f sharp %.3f turn %.1f len %.3f %s %s [%.3f %.3f %.3f] n(%.2f %.2f %.2f) (%.2f %.2f %.2f)\n", drawn ? "DRAWN" : "  -  ", p[0][0], p[0][1], p[1][0], p[1][1], p[0][2], s.sharpness, std::acos(std::min(1.f, Dot(n0, n1))) * 57.3,
                    s.length / piece.shortestEdge, s.isHollow ? "hollow" : "ridge", s.colors[0] != s.colors[1] ? "colors" : "", s.edge[0].x, s.edge[0].y, s.edge[0].z, n0.x, n0.y, n0.z, n1.x, n1.y, n1.z);
            }
        return 0;
    }
    Canvas canvas;
    double m[32];
    if (const char* near = getenv("NEAR")) // x,y,z,extent,tilt,turn[;...]
    {
        int k = 0;
        for (const char* p = near; p; p = strchr(p, ';') ? strchr(p, ';') + 1 : nullptr)
        {
            double x, y, z, e, tilt, turn; sscanf(p, "%lf,%lf,%lf,%lf,%lf,%lf", &x, &y, &z, &e, &tilt, &turn);
            // An extent of 60 gives h 30, w 40, as the picture is 4 to 3, and depth 300. An extent
            // of 120 doubles all three.
            const double h = e / 2, w = h * W / H, depth = 300 * std::max(1., e / 60);
            glMatrixMode(GL_PROJECTION), glLoadIdentity(), glOrtho(-w, w, -h, h, -depth, depth), glGetDoublev(GL_PROJECTION_MATRIX, m + 16);
            // The last call acts on points first: the target moves to the origin, then the picture
            // turns about z and tilts about x.
            glMatrixMode(GL_MODELVIEW), glLoadIdentity(), glRotated(tilt, 1, 0, 0), glRotated(turn, 0, 0, 1), glTranslated(-x, -y, -z), glGetDoublev(GL_MODELVIEW_MATRIX, m);
            canvas.Draw(picture, m, m + 16, std::string(a[2]) + "-near" + std::to_string(k++) + ".png");
        }
        return 0;
    }
    // Matrices are read even for views that aren't drawn, so that letters stay in step with the
    // file. "ac" draws the first and the third; without that argument all are drawn.
    for (char c = 'a'; fread(m, sizeof m, 1, f) == 1; ++c)
        if (n < 4 || strchr(a[3], c)) canvas.Draw(picture, m, m + 16, std::string(a[2]) + "-" + c + ".png");
}
