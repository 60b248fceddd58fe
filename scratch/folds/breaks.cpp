// breaks VIEWS SAVED...: follows each line of saved pictures and counts where it comes and goes: stretches shorter than 16 pixels that are seen, or not.
// Needs a drawing whose lines take the colour of stroke.colors[0] when IDS is set (var.py)
#define GL_GLEXT_PROTOTYPES
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/gl.h>
#include <GL/glext.h>
#include <GL/glu.h>
#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <string>
using namespace Verifier;
// The size of the frames, of the viewport and of the pixels read back, which must agree.
constexpr int W = 1264, H = 948;
// Makes a frame with colour, depth and stencil and leaves it bound. With 0 samples it is an
// ordinary one, whose pixels can be read.
GLuint MakeFrame(int samples)
{
    GLuint id, color, deep;
    glGenFramebuffers(1, &id), glBindFramebuffer(GL_FRAMEBUFFER, id);
    glGenRenderbuffers(1, &color), glBindRenderbuffer(GL_RENDERBUFFER, color), glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, W, H);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
    glGenRenderbuffers(1, &deep), glBindRenderbuffer(GL_RENDERBUFFER, deep), glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, W, H);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, deep);
    return id;
}
int main(int n, char** a)
{
    setenv("IDS", "1", 1);
    const auto d = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_RED_SIZE, 8, EGL_DEPTH_SIZE, 24, EGL_STENCIL_SIZE, 8, EGL_NONE};
    // The surface only serves to make the context current; the drawing goes into the frames made
    // below.
    const EGLint size[] = {EGL_WIDTH, 64, EGL_HEIGHT, 64, EGL_NONE};
    EGLConfig c; EGLint k = 0;
    eglInitialize(d, nullptr, nullptr), eglBindAPI(EGL_OPENGL_API), eglChooseConfig(d, wanted, &c, 1, &k);
    const auto context = eglCreateContext(d, c, EGL_NO_CONTEXT, nullptr); const auto surface = eglCreatePbufferSurface(d, c, size);
    eglMakeCurrent(d, surface, surface, context);
    const GLuint plain = MakeFrame(0), many = MakeFrame(4);
    int all[2] = {};
    for (int job = 2; job < n; ++job)
    {
        StockPicture picture;
        FILE* f = fopen(a[job], "rb"); if (!f) continue;
        // Values are read as they lay in memory, so the file must come from a program with the
        // same layout of these types. A value cut short ends the run with 3.
        const auto read = [f](auto& v) { if (fread(&v, sizeof v, 1, f) != 1) exit(3); };
        bool isSolid; read(isSolid);
        std::size_t count; read(count);
        // Kept apart from the picture, whose edges are constant, until the strokes have their
        // colours.
        std::vector<StockPicture::Edges> edges(count);
        for (std::size_t i = 0; i < count; ++i)
        {
            auto& piece = picture.pieces.emplace_back(); read(piece.box);
            std::size_t k; read(k); Picture triangles(k); if (k) fread(triangles.data(), sizeof triangles[0], k, f);
            read(k); edges[i].resize(k); if (k) fread(edges[i].data(), sizeof edges[i][0], k, f);
            piece.triangles = std::make_shared<const Picture>(std::move(triangles));
        }
        fclose(f);
        // Pointers into the edges, which must not grow or move from here on.
        std::vector<PictureEdges::Stroke*> strokes; for (auto& e : edges) for (auto& s : e) strokes.push_back(&s);
        // The strokes that end at each place. Ends meet only if their coordinates are exactly
        // equal.
        std::map<std::array<float, 3>, std::vector<int>> places;
        const auto at = [&](int i, int end) -> std::vector<int>& { const auto& p = strokes[i]->edge[end]; return places[{p.x, p.y, p.z}]; };
        for (int i = 0; i < std::ssize(strokes); ++i) at(i, 0).push_back(i), at(i, 1).push_back(i);
        std::vector<std::vector<std::pair<int, int>>> lines; std::vector<char> used(strokes.size());
        // Walks from stroke to stroke until it comes to one already used, or to a place where not
        // exactly two strokes meet: a loose end or a junction. Each stroke thus lands in one line.
        const auto follow = [&](int i, int from) // the stroke begins with its end `from`
        {
            std::vector<std::pair<int, int>> line;
            while (!used[i])
            {
                used[i] = 1, line.push_back({i, from});
                const auto& next = at(i, 1 - from); if (next.size() != 2) break;
                const int j = next[0] == i ? next[1] : next[0];
                // Finds which end of the next stroke touches the far end of this one, before i
                // moves on.
                from = strokes[j]->edge[0] == strokes[i]->edge[1 - from] ? 0 : 1, i = j;
            }
            if (!line.empty()) lines.push_back(line);
        };
        // Lines with ends must be followed first. Started from a stroke in the middle, such a line
        // would fall into two, and its parts would have false ends.
        for (int i = 0; i < std::ssize(strokes); ++i) for (int e : {0, 1}) if (at(i, e).size() != 2) follow(i, e);
        // What is still unused consists of closed loops, which may begin anywhere.
        for (int i = 0; i < std::ssize(strokes); ++i) follow(i, 0);
        static const unsigned char hues[6][3] = {{255, 0, 0}, {0, 255, 0}, {0, 0, 255}, {0, 255, 255}, {255, 0, 255}, {255, 255, 0}};
        for (std::size_t l = 0; l < lines.size(); ++l) for (auto& [i, from] : lines[l]) { const auto* h = hues[l * 7 / 3 % 6]; strokes[i]->colors[0] = {h[0], h[1], h[2], 255}; }
        for (std::size_t i = 0; i < count; ++i) picture.pieces[i].edges = std::make_shared<const StockPicture::Edges>(edges[i]);
        // Each view is 32 doubles, the modelview matrix and then the projection; the views are
        // lettered from a in the order of the file.
        f = fopen((std::string(a[job]) + ".views").c_str(), "rb");
        // The path needs a slash, because the name is taken from behind the last one.
        double m[32]; const std::string name = strrchr(a[job], '/') + 1;
        for (char v = 'a'; fread(m, sizeof m, 1, f) == 1; ++v)
        {
            if (!strchr(a[1], v)) continue;
            glBindFramebuffer(GL_FRAMEBUFFER, many), glViewport(0, 0, W, H), glClearColor(0, 0, 0, 1), glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
            glEnable(GL_DEPTH_TEST), glDisable(GL_LIGHTING), glEnable(GL_MULTISAMPLE);
            glMatrixMode(GL_PROJECTION), glLoadMatrixd(m + 16), glMatrixMode(GL_MODELVIEW), glLoadMatrixd(m);
            {
                const OpenGLStateGuard state;
                geom::TAlignedBox3<float> box; for (auto& p : picture.pieces) box.Extend(p.box);
                // The surface writes only depth: it hides the lines behind it but leaves the
                // picture black, so any colour found later comes from a line.
                glColorMask(0, 0, 0, 0);
                OpenGLOutput::DrawSection({}, box, [&] { OpenGLOutput::DrawSurface(picture); });
                glColorMask(1, 1, 1, 1);
                OpenGLOutput::DrawEdges(picture, qdvColorData{0, 0, 0, 255}, {}, isSolid);
            }
            // Pixels can't be read from a frame with several samples, so these are first merged
            // into the plain one.
            glBindFramebuffer(GL_READ_FRAMEBUFFER, many), glBindFramebuffer(GL_DRAW_FRAMEBUFFER, plain), glBlitFramebuffer(0, 0, W, H, 0, 0, W, H, GL_COLOR_BUFFER_BIT, GL_NEAREST);
            glBindFramebuffer(GL_FRAMEBUFFER, plain);
            std::vector<unsigned char> pixels(3 * W * H); glPixelStorei(GL_PACK_ALIGNMENT, 1), glReadPixels(0, 0, W, H, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
            // Index 1 counts the short stretches that are seen, index 0 the short ones that are
            // not.
            int found[2] = {}; std::string text;
            const GLint viewport[] = {0, 0, W, H};
            for (auto& line : lines)
            {
                std::vector<std::array<double, 3>> at; // x, y, seen; once a pixel
                const auto h = strokes[line[0].first]->colors[0]; const int hue[3] = {h.red, h.green, h.blue};
                for (auto& [i, from] : line)
                {
                    double p[2][3];
                    // Swaps the ends of strokes that the line runs through backwards, so p[0] is
                    // where the line enters.
                    for (int e : {0, 1}) { const auto& q = strokes[i]->edge[e ^ from]; gluProject(q.x, q.y, q.z, m, m + 16, viewport, &p[e][0], &p[e][1], &p[e][2]); }
                    // About one sample a pixel, and at least one for strokes shorter than that.
                    const int steps = std::max(1, int(std::hypot(p[1][0] - p[0][0], p[1][1] - p[0][1])));
                    for (int s = 0; s < steps; ++s)
                    {
                        const double t = (s + 0.5) / steps, x = p[0][0] + t * (p[1][0] - p[0][0]), y = p[0][1] + t * (p[1][1] - p[0][1]);
                        // The margin keeps the pixels looked at around a sample inside the
                        // picture.
                        if (x < 2 || y < 2 || x > W - 3 || y > H - 3) continue;
                        // Many tiny strokes would give several samples in one pixel and make a
                        // stretch seem longer than it is.
                        if (!at.empty() && std::hypot(x - at.back()[0], y - at.back()[1]) < 0.7) continue;
                        int most = 0, any = 0; // of its colour, within half a pixel or so
                        for (double u : {-0.5, 0.5}) for (double w : {-0.5, 0.5})
                        {
                            const unsigned char* q = &pixels[3 * (int(y + w) * W + int(x + u))];
                            // The weakest channel that the hue has, against the strongest that it
                            // lacks. A pixel of (0, 200, 180) gives 180 for cyan, but only 200 -
                            // 180 = 20 for green, which is below the 60 needed.
                            int own = 255, other = 0; for (int k = 0; k < 3; ++k) if (hue[k]) own = std::min<int>(own, q[k]); else other = std::max<int>(other, q[k]);
                            most = std::max(most, own - other), any = std::max<int>({any, q[0], q[1], q[2]});
                        }
                        // The sample is dropped and not taken as hidden, since a crossing line
                        // would otherwise look like a gap.
                        if (most < 60 && any >= 60) continue; // another line lies here
                        at.push_back({x, y, double(most >= 60)});
                    }
                }
                std::size_t begin = 0;
                // Runs one step past the last sample, so that the last stretch is closed too; a
                // line without samples is passed over.
                for (std::size_t i = 1; i <= at.size(); ++i)
                {
                    // The stretch goes on as long as the samples agree. The first and the last of
                    // a line are not counted below, as they have a neighbour on one side only.
                    if (i < at.size() && at[i][2] == at[begin][2]) continue;
                    const bool isSeen = at[begin][2] > 0;
                    // seen for a moment, or hidden for a moment between two seen stretches
                    if (i - begin < 16 && (isSeen ? begin > 0 && i < at.size() : begin > 0 && i < at.size() && i - begin > 1))
                        ++found[isSeen], text += (isSeen ? " +" : " -") + std::to_string(int(at[(begin + i) / 2][0])) + "," + std::to_string(H - 1 - int(at[(begin + i) / 2][1]));
                    // The next stretch begins with the sample that differed.
                    begin = i;
                }
            }
            all[0] += found[0], all[1] += found[1];
            printf("%s-%c dashes %d gaps %d:%s\n", name.c_str(), v, found[1], found[0], text.c_str()), fflush(stdout);
        }
        fclose(f);
    }
    printf("all: %d dashes, %d gaps\n", all[1], all[0]);
}
