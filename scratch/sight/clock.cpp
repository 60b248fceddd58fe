// replay OUTDIR VIEWS SAVED...: draws saved pictures again with this tree's OpenGLOutput. Saved by SAVE=FILE and a library with dump.py.
// SAMPLES=0: without multisampling; ZOOM=x,y,times: enlarged around a pixel; PERSP=1: with perspective; NOEDGES=1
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
#include <cstring>
#include <chrono>
#include <string>
using namespace Verifier;
// Rebuilds each saved picture from raw bytes and draws it off screen once per chosen view, timing
// the preparation and the drawing of its edges. Canvas makes the GL context current, so it has to
// exist before anything is drawn. Each Draw fills a multisampled framebuffer, resolves it into the
// pbuffer, reads the pixels back and writes a PNG.
static const int W = getenv("BIG") ? 3840 : 1264, H = getenv("BIG") ? 2160 : 948;
struct Canvas
{
    GLuint many = 0;
    int samples = getenv("SAMPLES") ? atoi(getenv("SAMPLES")) : 4;
    Canvas()
    {
        // The surfaceless platform needs no window system, so this runs without a display server.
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
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, W, H);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
        glGenRenderbuffers(1, &deep), glBindRenderbuffer(GL_RENDERBUFFER, deep);
        // Depth and stencil share one buffer, whose sample count must equal that of the color
        // buffer or the framebuffer is incomplete.
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, W, H);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, deep);
        glEnable(GL_MULTISAMPLE);
        if (getenv("EXT")) puts((const char*)glGetString(GL_VERSION)), puts((const char*)glGetString(GL_EXTENSIONS));
    }
    void Draw(const StockPicture& picture, const double* model, const double* projection, bool isSolid, const std::string& file)
    {
        glClearColor(1, 1, 1, 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        glEnable(GL_DEPTH_TEST);
        glMatrixMode(GL_PROJECTION), glLoadIdentity();
        if (const char* zoom = getenv("ZOOM"))
        {
            double x, y, t; sscanf(zoom, "%lf,%lf,%lf", &x, &y, &t);
            // Moves the pixel, counted from the top left, to the center and then enlarges. With W
            // 1264 and x 316 the pixel lies at -0.5, so the shift is +0.5.
            glScaled(t, t, 1), glTranslated(1 - 2 * x / W, 2 * y / H - 1, 0);
        }
        if (getenv("PERSP"))
        {
            // half the height at distance 4 * h
            const double h = 1 / projection[5], w = 1 / projection[0], eye = 5 * h;
            // Only the scales of the saved projection are used. If projection[5] is 0.02, h is 50,
            // the eye stands 250 away and the near plane at 125 is 50 high, so at distance 250 the
            // view is 100 high, as in the parallel picture.
            glFrustum(-w / 2, w / 2, -h / 2, h / 2, eye / 2, 3 * eye), glTranslated(0, 0, -eye);
        }
        else
            glMultMatrixd(projection);
        glMatrixMode(GL_MODELVIEW), glLoadIdentity();
        const float light[] = {-0.3f, 0.5f, 1, 0};
        // Set while the modelview matrix is still the identity, so the light stays fixed to the
        // viewer when the model turns. The last 0 makes it a direction, not a place.
        glLightfv(GL_LIGHT0, GL_POSITION, light);
        glLoadMatrixd(model);
        for (const auto what : {GL_LIGHTING, GL_LIGHT0, GL_COLOR_MATERIAL, GL_NORMALIZE}) glEnable(what);
        glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, GL_TRUE);
        {
            const OpenGLStateGuard state;
            OpenGLOutput::SetShading(false);
            geom::TAlignedBox3<float> box;
            for (auto& p : picture.pieces) box.Extend(p.box);
            // The static drawer is built on the first call, when the context is already current,
            // and serves all pictures. Begin runs 20 times and the shortest CPU time of this
            // thread counts, in milliseconds.
            static OpenGLOutput::EdgeDrawer edges; glFinish(); timespec s0, s1; double first = 1e9; for (int k = 0; k < 20; ++k) { clock_gettime(CLOCK_THREAD_CPUTIME_ID, &s0); edges.Begin(picture); clock_gettime(CLOCK_THREAD_CPUTIME_ID, &s1); first = std::min(first, (s1.tv_sec - s0.tv_sec) * 1e3 + (s1.tv_nsec - s0.tv_nsec) / 1e6); }
            // The surface is drawn once, before the edges and outside both timings.
            printf("begin %.2f ", first); OpenGLOutput::DrawSection({}, box, [&] { OpenGLOutput::DrawSurface(picture); });
            glFinish(); timespec t0, t1; double best = 1e9;
            // Each round draws the edges again over the same picture. With REP=0 no edges are
            // drawn and the time printed stays at 1e9.
            for (int k = 0; k < (getenv("REP") ? atoi(getenv("REP")) : 5); ++k) {
            glFinish(); clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t0);
            if (!getenv("NOEDGES")) edges.Draw(picture, qdvColorData{0, 0, 0, 255}, {}, isSolid);
            // The glFinish calls keep earlier work out of the measure and this round's work in it.
            // From 1 s 900000000 ns to 2 s 100000000 ns gives 1000 - 800 = 200 ms.
            glFinish(); clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t1); best = std::min(best, (t1.tv_sec - t0.tv_sec) * 1e3 + (t1.tv_nsec - t0.tv_nsec) / 1e6); }
            printf("%s %.2f ms\n", file.c_str(), best);
        }
        glBindFramebuffer(GL_READ_FRAMEBUFFER, many), glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        // glReadPixels can't read a multisampled framebuffer, so the samples are first resolved
        // into the pbuffer. Such a blit needs rectangles of equal size, hence W and H for both.
        glBlitFramebuffer(0, 0, W, H, 0, 0, W, H, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
        std::vector<unsigned char> pixels(3 * W * H);
        // Without row padding, each row takes exactly 3 * W bytes, as the vector and the PNG
        // writer expect.
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glReadPixels(0, 0, W, H, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
        // Binds both drawing and reading back, so the next Draw clears and fills the multisampled
        // buffer again.
        glBindFramebuffer(GL_FRAMEBUFFER, many);
        // GL delivers the bottom row first, while a PNG starts at the top.
        stbi_flip_vertically_on_write(1);
        stbi_write_png_compression_level = 2;
        stbi_write_png(file.c_str(), W, H, 3, pixels.data(), 3 * W);
    }
};
int main(int n, char** a)
{
    Canvas canvas;
    for (int job = 3; job < n; ++job)
    {
        StockPicture picture;
        FILE* f = fopen(a[job], "rb");
        if (!f) { fprintf(stderr, "no %s\n", a[job]); continue; }
        // Takes the bytes as they lie in memory, so the saving program must have used the same
        // type sizes and layouts. The order of the reads below is the file format; a short file
        // ends the run with code 3.
        const auto read = [f](auto& v) { if (fread(&v, sizeof v, 1, f) != 1) exit(3); };
        bool isSolid; read(isSolid);
        std::size_t count; read(count);
        for (std::size_t i = 0; i < count; ++i)
        {
            StockPicture::Piece& piece = picture.pieces.emplace_back();
            read(piece.box);
            std::size_t k; read(k);
            Picture triangles(k);
            // An empty piece has no bytes to read, so fread is skipped for a count of 0.
            if (k && fread(triangles.data(), sizeof triangles[0], k, f) != k) return 4;
            read(k);
            StockPicture::Edges edges(k);
            if (k && fread(edges.data(), sizeof edges[0], k, f) != k) return 5;
            piece.triangles = std::make_shared<const Picture>(std::move(triangles));
            piece.edges = std::make_shared<const StockPicture::Edges>(std::move(edges));
        }
        fclose(f);
        f = fopen((std::string(a[job]) + ".views").c_str(), "rb");
        double m[32];
        const char* name = strrchr(a[job], '/') + 1;
        // Each record holds 32 doubles, the model matrix and then the projection. The letter
        // advances for skipped views too, so VIEWS "ac" draws the first and third records and
        // names them a and c.
        for (char c = 'a'; fread(m, sizeof m, 1, f) == 1; ++c)
            if (strchr(a[2], c)) canvas.Draw(picture, m, m + 16, isSolid, std::string(a[1]) + "/" + name + "-" + c + ".png");
        fclose(f);
    }
}
