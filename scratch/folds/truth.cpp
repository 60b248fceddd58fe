// truth MODE VIEWS SAVED...: how the lines of saved pictures agree with what is seen of their middles, four times as large.
// Prints per picture: crumbs (line pixels far from any visible middle) and gaps (visible middles without line), as groups; OUT=folder: pictures with marks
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
#include <string>
#include <filesystem>
using namespace Verifier;
// Each saved picture is drawn twice per chosen view: once four times as wide and high without
// smoothing, kept on disk as a one-bit mask, and once at normal size with four samples per pixel.
// Lines does both drawings and returns darkness per pixel. main then compares drawing and mask
// both ways, gathers the marked pixels into groups, counts short pieces of line and prints one row
// per view. Image arrays hold the bottom row first, as OpenGL reads them, so rows are turned over
// only for printed places and PNG files.
constexpr int W = 1264, H = 948, Z = 4;
// A framebuffer with its own colour and depth-stencil storage. It needs a current context, and the
// constructor leaves the new framebuffer bound. With samples 0 the storage is single-sampled and
// can be read directly.
struct Frame
{
    GLuint id; int w, h;
    Frame(int w, int h, int samples) : w(w), h(h)
    {
        GLuint color, deep;
        glGenFramebuffers(1, &id), glBindFramebuffer(GL_FRAMEBUFFER, id);
        glGenRenderbuffers(1, &color), glBindRenderbuffer(GL_RENDERBUFFER, color);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, w, h);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
        glGenRenderbuffers(1, &deep), glBindRenderbuffer(GL_RENDERBUFFER, deep);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, w, h);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, deep);
    }
};
// Returns one byte per pixel, 0 for white paper up to 255 for a full black line. plain must be
// single-sampled and as large as frame; passing the same frame twice skips the resolve.
std::vector<unsigned char> Lines(const Frame& frame, const Frame& plain, const StockPicture& picture, const double* model, const double* projection, bool isSolid)
{
    glBindFramebuffer(GL_FRAMEBUFFER, frame.id), glViewport(0, 0, frame.w, frame.h);
    glClearColor(1, 1, 1, 1), glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST), glDisable(GL_LIGHTING);
    glMatrixMode(GL_PROJECTION), glLoadMatrixd(projection), glMatrixMode(GL_MODELVIEW), glLoadMatrixd(model);
    const OpenGLStateGuard state;
    geom::TAlignedBox3<float> box;
    for (auto& p : picture.pieces) box.Extend(p.box);
    // With colour writes off the surface leaves the paper white but still fills the depth buffer,
    // so lines behind it fail the depth test. It must therefore come before the edges.
    glColorMask(0, 0, 0, 0);
    OpenGLOutput::DrawSection({}, box, [&] { OpenGLOutput::DrawSurface(picture); });
    glColorMask(1, 1, 1, 1);
    OpenGLOutput::DrawEdges(picture, qdvColorData{0, 0, 0, 255}, {}, isSolid);
    // glReadPixels can't read a multisampled framebuffer, so its samples are first resolved into
    // plain. Such a blit needs source and target rectangles of the same size.
    if (frame.id != plain.id)
    {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, frame.id), glBindFramebuffer(GL_DRAW_FRAMEBUFFER, plain.id);
        glBlitFramebuffer(0, 0, frame.w, frame.h, 0, 0, frame.w, frame.h, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, plain.id);
    std::vector<unsigned char> pixels(frame.w * frame.h);
    // Alignment 1 keeps rows free of padding, which the w * h size of the vector relies on. Red
    // alone is enough because black lines on white give only greys.
    glPixelStorei(GL_PACK_ALIGNMENT, 1), glReadPixels(0, 0, frame.w, frame.h, GL_RED, GL_UNSIGNED_BYTE, pixels.data());
    for (auto& p : pixels) p = 255 - p;
    return pixels;
}
int main(int n, char** a)
{
    const auto d = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_RED_SIZE, 8, EGL_DEPTH_SIZE, 24, EGL_STENCIL_SIZE, 8, EGL_NONE};
    // This small surface only serves to make the context current; the pictures are drawn into the
    // framebuffers below.
    const EGLint size[] = {EGL_WIDTH, 64, EGL_HEIGHT, 64, EGL_NONE};
    EGLConfig c; EGLint k = 0;
    eglInitialize(d, nullptr, nullptr), eglBindAPI(EGL_OPENGL_API), eglChooseConfig(d, wanted, &c, 1, &k);
    const auto context = eglCreateContext(d, c, EGL_NO_CONTEXT, nullptr);
    const auto surface = eglCreatePbufferSurface(d, c, size);
    eglMakeCurrent(d, surface, surface, context);
    // These need the context made current just above. plain receives the resolved image of many,
    // so both have the same size.
    const Frame plain(W, H, 0), many(W, H, 4), large(Z * W, Z * H, 0);
    const char* out = getenv("OUT");
    int allCrumbs = 0, allGaps = 0, allPieces = 0; long allDark = 0;
    // Masks are kept here by picture name and view letter and are reused by later runs. A change
    // in the drawing code doesn't reach them until their files are removed.
    const std::string truth = getenv("TRUTH") ? getenv("TRUTH") : "/tmp/folds/truth"; // made once, with the code of that time
    for (int job = 2; job < n; ++job)
    {
        StockPicture picture;
        FILE* f = fopen(a[job], "rb");
        if (!f) continue;
        // Values are raw bytes in the memory layout of this program, so the writer must use the
        // same types and sizes. A short read ends the program with code 3.
        const auto read = [f](auto& v) { if (fread(&v, sizeof v, 1, f) != 1) exit(3); };
        bool isSolid; read(isSolid);
        std::size_t count; read(count);
        for (std::size_t i = 0; i < count; ++i)
        {
            // A piece is stored as its box, a triangle count with the triangles, then an edge
            // count with the edges. Reading in any other order would shift everything after it.
            auto& piece = picture.pieces.emplace_back(); read(piece.box);
            std::size_t k; read(k); Picture triangles(k); if (k) fread(triangles.data(), sizeof triangles[0], k, f);
            read(k); StockPicture::Edges edges(k); if (k) fread(edges.data(), sizeof edges[0], k, f);
            piece.triangles = std::make_shared<const Picture>(std::move(triangles)), piece.edges = std::make_shared<const StockPicture::Edges>(std::move(edges));
        }
        fclose(f), f = fopen((std::string(a[job]) + ".views").c_str(), "rb");
        // The name starts after the last slash, so the path must hold one, such as ./part.
        double m[32]; const std::string name = strrchr(a[job], '/') + 1;
        // A view is 32 doubles: 16 for the model matrix, then 16 for the projection, in the column
        // order glLoadMatrixd takes. The letter also advances past views that are skipped, so it
        // always tells the place in the file.
        for (char v = 'a'; fread(m, sizeof m, 1, f) == 1; ++v)
        {
            // The first argument lists the wanted letters: "ac" takes the first and third view.
            if (!strchr(a[1], v)) continue;
            const std::string file = truth + "/" + name + "-" + v;
            // One bit per large pixel: 5056 * 3792 / 8 = 2396544 bytes, all zero at first.
            std::vector<unsigned char> t(Z * W * Z * H / 8);
            if (FILE* g = fopen(file.c_str(), "rb")) fread(t.data(), 1, t.size(), g), fclose(g);
            else
            {
                const auto full = Lines(large, large, picture, m, m + 16, isSolid);
                // Bits go in from the lowest up, so pixel 19 is bit 3 of byte 2. The test at the
                // top of the comparison loop must unpack them the same way.
                for (std::size_t i = 0; i < full.size(); ++i) t[i / 8] |= (full[i] > 100) << (i % 8);
                g = fopen(file.c_str(), "wb"), fwrite(t.data(), 1, t.size(), g), fclose(g);
            }
            // Drawn anew in each run, unlike the mask, so this is the side that shows what the
            // present code does.
            const auto drawn = Lines(many, plain, picture, m, m + 16, isSolid);
            // middles seen in a pixel, and near it (distance in quarters)
            std::vector<char> seen(W * H), near(W * H), marks(W * H);
            for (int y = 0; y < Z * H; ++y) for (int x = 0; x < Z * W; ++x)
            {
                const std::size_t i = std::size_t(y) * Z * W + x;
                if (!(t[i / 8] >> (i % 8) & 1)) continue;
                ++seen[y / Z * W + x / Z];
                // Reaches 5 quarters to each side: x = 8 lies in pixel 2 and marks pixels 0 to 3.
                // The bounds test drops what falls outside the picture.
                for (int v = (y - 5) / Z; v <= (y + 5) / Z; ++v) for (int u = (x - 5) / Z; u <= (x + 5) / Z; ++u) if (u >= 0 && v >= 0 && u < W && v < H) near[v * W + u] = 1;
            }
            // A crumb is a pixel clearly drawn, darker than 50 of 255, with no mask pixel near it.
            for (int i = 0; i < W * H; ++i) if (drawn[i] > 50 && !near[i]) marks[i] = 1;
            // The outermost pixels are left out because the 3 by 3 sum below needs all eight
            // neighbours.
            for (int y = 1; y < H - 1; ++y) for (int x = 1; x < W - 1; ++x)
            {
                const int i = y * W + x; int most = 0, around = 0;
                // Fewer than 3 of 16 mask pixels is too little to expect a line here.
                if (seen[i] < 3) continue;
                for (int v = -1; v < 2; ++v) for (int u = -1; u < 2; ++u) most = std::max<int>(most, drawn[i + v * W + u]), around += drawn[i + v * W + u];
                // The sum over nine pixels lets a line be shifted by one pixel or spread thinly:
                // three neighbours of 50 each already reach 150 and make no gap.
                if (around < 150) marks[i] = 2;
            }
            // Indexed by the mark, 1 for crumbs and 2 for gaps; entry 0 stays empty.
            std::vector<std::string> places[3]; // groups within 6 pixels
            std::vector<char> left = marks;
            for (int i = 0; i < W * H; ++i) if (const int kind = left[i])
            {
                // A pixel is cleared as it goes on the stack, so it is pushed and counted once,
                // and the outer loop meets a group only at its first pixel.
                std::vector<int> stack{i}; int cells = 0; left[i] = 0;
                while (!stack.empty())
                {
                    const int p = stack.back(); stack.pop_back(), ++cells;
                    for (int v = -6; v <= 6; ++v) for (int u = -6; u <= 6; ++u)
                    {
                        const int x = p % W + u, y = p / W + v; if (x < 0 || y < 0 || x >= W || y >= H || left[y * W + x] != kind) continue;
                        left[y * W + x] = 0, stack.push_back(y * W + x);
                    }
                }
                // The place is the first pixel found, in the lowest row of the group, with y
                // turned to count from the top: row 0 prints as 947. The number in brackets is the
                // pixel count.
                places[kind].push_back(std::to_string(i % W) + "," + std::to_string(H - 1 - i / W) + "(" + std::to_string(cells) + ")");
            }
            allCrumbs += places[1].size(), allGaps += places[2].size();
            // pieces of lines shorter than 10 pixels
            for (int i = 0; i < W * H; ++i) left[i] = drawn[i] > 50;
            int pieces = 0; std::string pieceText;
            for (int i = 0; i < W * H; ++i) if (left[i])
            {
                // The box starts inside out, so the first pixel popped sets all four limits.
                std::vector<int> stack{i}; left[i] = 0; int x0 = W, x1 = 0, y0 = H, y1 = 0;
                while (!stack.empty())
                {
                    const int p = stack.back(); stack.pop_back(); x0 = std::min(x0, p % W), x1 = std::max(x1, p % W), y0 = std::min(y0, p / W), y1 = std::max(y1, p / W);
                    // Only touching pixels join here, diagonals included, unlike the reach of 6
                    // above, so a break of one pixel splits a line.
                    for (int v = -1; v <= 1; ++v) for (int u = -1; u <= 1; ++u)
                    {
                        const int x = p % W + u, y = p / W + v; if (x < 0 || y < 0 || x >= W || y >= H || !left[y * W + x]) continue;
                        left[y * W + x] = 0, stack.push_back(y * W + x);
                    }
                }
                // Limits 9 apart span 10 pixels, so a piece counts when it is at most 9 pixels
                // wide and high. The printed place is the middle of its box, counted from the top.
                if (std::max(x1 - x0, y1 - y0) < 9) ++pieces, pieceText += " " + std::to_string((x0 + x1) / 2) + "," + std::to_string(H - 1 - (y0 + y1) / 2);
            }
            allPieces += pieces;
            // Darkness is summed as whole black pixels: two pixels of 127 and 128 together make
            // one.
            long dark = 0; for (auto d : drawn) dark += d; allDark += dark / 255;
            printf("%s-%c crumbs %zu gaps %zu", name.c_str(), v, places[1].size(), places[2].size());
            for (int k : {1, 2}) { printf(k == 1 ? " C" : " G"); for (auto& p : places[k]) printf(" %s", p.c_str()); }
            printf(" P %d%s", pieces, pieceText.c_str()), puts(""), fflush(stdout);
            if (!out) continue;
            std::vector<unsigned char> rgb(3 * W * H);
            // Crumbs turn red and gaps blue. Elsewhere the drawing darkens by up to 127 and the
            // mask by 60, so the least value is 255 - 127 - 60 = 68 and nothing wraps below zero.
            for (int i = 0; i < W * H; ++i) for (int k = 0; k < 3; ++k) rgb[3 * i + k] = marks[i] == 1 ? (k == 0 ? 255 : 0) : marks[i] == 2 ? (k == 2 ? 255 : 0) : 255 - drawn[i] / 2 - (seen[i] ? 60 : 0);
            // The rows start at the bottom while PNG starts at the top, hence the flip.
            stbi_flip_vertically_on_write(1), stbi_write_png((std::string(out) + "/" + name + "-" + v + ".png").c_str(), W, H, 3, rgb.data(), 3 * W);
        }
        fclose(f);
    }
    printf("all: %d crumbs, %d gaps, %d pieces, %ld black pixels\n", allCrumbs, allGaps, allPieces, allDark);
}
