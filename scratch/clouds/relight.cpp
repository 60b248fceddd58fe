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
#include "qdVerifierCore/src/rendering/VertexNumbers.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <chrono>
#include <string>
using namespace Verifier;
constexpr int W = 1264, H = 948;
// Draws into a multisampled framebuffer of its own and copies the result to the pbuffer, which has
// one sample per pixel, as glReadPixels can't read a multisampled one. The context stays current
// from the constructor on, so the drawing calls need a living canvas and its thread.
struct Canvas
{
    GLuint many = 0;
    // Initialized before the constructor's body runs, which sizes both renderbuffers with it. They
    // need the same number, or the framebuffer is incomplete.
    int samples = getenv("SAMPLES") ? atoi(getenv("SAMPLES")) : 4;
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
        // Stays bound after the constructor; Draw relies on that and binds it again at its end.
        glGenFramebuffers(1, &many), glBindFramebuffer(GL_FRAMEBUFFER, many);
        glGenRenderbuffers(1, &color), glBindRenderbuffer(GL_RENDERBUFFER, color);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, W, H);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
        glGenRenderbuffers(1, &deep), glBindRenderbuffer(GL_RENDERBUFFER, deep);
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
            // Moves the pixel to the middle first, then enlarges around it. Rows count from the
            // top: 948,237 is at 0.5,0.5 in clip space and gets moved by -0.5,-0.5.
            glScaled(t, t, 1), glTranslated(1 - 2 * x / W, 2 * y / H - 1, 0);
        }
        if (getenv("PERSP"))
        {
            // half the height at distance 4 * h
            const double h = 1 / projection[5], w = 1 / projection[0], eye = 5 * h;
            // The near plane, at half the eye's distance, is half as wide and high, so at the full
            // distance the picture has the size of the parallel one. Depths from half to three
            // times that distance are kept.
            glFrustum(-w / 2, w / 2, -h / 2, h / 2, eye / 2, 3 * eye), glTranslated(0, 0, -eye);
        }
        else
            glMultMatrixd(projection);
        glMatrixMode(GL_MODELVIEW), glLoadIdentity();
        const float light[] = {-0.3f, 0.5f, 1, 0};
        // Light positions are transformed by the matrix that is current at this call. It has to
        // come before the model's is loaded, so that the light stays with the viewer and doesn't
        // turn with the part.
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
            // Started after the surface, so the time is meant for the edges; glFinish also waits
            // for whatever is still pending of the surface.
            const auto t = std::chrono::steady_clock::now();
            if (!getenv("NOEDGES")) OpenGLOutput::DrawEdges(picture, qdvColorData{0, 0, 0, 255}, {}, isSolid);
            if (getenv("TIME")) glFinish(), printf("%.2f ms\n", std::chrono::duration<double>(std::chrono::steady_clock::now() - t).count() * 1000);
        }
        glBindFramebuffer(GL_READ_FRAMEBUFFER, many), glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        // Blending the samples into one needs source and target of equal size, so nothing can be
        // scaled here.
        glBlitFramebuffer(0, 0, W, H, 0, 0, W, H, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
        std::vector<unsigned char> pixels(3 * W * H);
        // Rows follow each other without padding, as the vector and the stride of 3 * W below
        // expect.
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glReadPixels(0, 0, W, H, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
        glBindFramebuffer(GL_FRAMEBUFFER, many);
        // OpenGL's first row is the bottom one, that of a PNG the top one.
        stbi_flip_vertically_on_write(1);
        stbi_write_png_compression_level = 2;
        stbi_write_png(file.c_str(), W, H, 3, pixels.data(), 3 * W);
    }
};

#include <map>
#include <set>
#include <unordered_map>
#include <numeric>
using Pt = cadcam::qdTPoint3d<float>;
struct Hash { std::size_t operator()(const Pt& p) const { return GetNumber(p); } };
// Smooths the light where normals jump between neighbouring triangles though no line is drawn
// there. Such sides are joined into connected components, and only at places of short components
// are the corners' normals averaged, in groups that don't reach across lines. Works on copies,
// since the pieces share constant triangles, and hands them over at the end.
void Relight(StockPicture& picture, const char* name)
{
    // Differences of unit normals: 0.02 is about 1.1 degrees. No two are farther apart than 2, so
    // the default of 3 lets all of them join.
    const float least = getenv("LEAST") ? atof(getenv("LEAST")) : 0.02f, most = getenv("MOST") ? atof(getenv("MOST")) : 3;
    std::vector<Picture> all; for (auto& p : picture.pieces) all.push_back(*p.triangles);
    // Points into the copies in all, which mustn't grow or move while these are in use.
    struct Corner { std::array<PictureVertex, 3>* t; int k; };
    std::unordered_map<Pt, std::vector<Corner>, Hash> around;
    for (auto& p : all) for (auto& t : p) for (int k = 0; k < 3; ++k) around[t[k].position].push_back({&t, k});
    // Any strict order would do, but lines are stored with the lesser end first, and each lookup
    // must put its ends in that order, too.
    const auto less = [](const Pt& a, const Pt& b) { return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z); };
    const auto edgeLess = [&](const std::array<Pt, 2>& a, const std::array<Pt, 2>& b) { return less(a[0], b[0]) || (!less(b[0], a[0]) && less(a[1], b[1])); };
    std::set<std::array<Pt, 2>, decltype(edgeLess)> lines(edgeLess);
    std::size_t strokes = 0;
    for (auto& p : picture.pieces) for (auto& s : *p.edges) { auto e = s.edge; if (less(e[1], e[0])) std::swap(e[0], e[1]); lines.insert(e); ++strokes; }
    std::size_t changed = 0, split = 0;
    // Pairs of job name and number, read at the first call only.
    static std::map<std::string, float> nails; if (nails.empty()) { FILE* f = fopen("/tmp/clouds/nails.txt", "r"); char j[20]; float p; while (fscanf(f, "%19s %f", j, &p) == 2) nails[j] = p; }
    // A job that isn't in the list gets 0. Then no component is shorter than that, and all its
    // normals stay. The name needs a slash, as strrchr finds none otherwise.
    const float precision = nails[strrchr(name, '/') + 1], shortest = (getenv("SHORT") ? atof(getenv("SHORT")) : 4) * precision;
    // components of split sides without line
    std::unordered_map<Pt, int, Hash> number; std::vector<int> comp; std::vector<float> length; std::vector<bool> touches, big;
    // Numbers a place when it is first seen, as a component of its own without length. The three
    // lists grow together, so one index fits all.
    const auto num = [&](const Pt& p) { auto [i, isNew] = number.try_emplace(p, int(comp.size())); if (isNew) comp.push_back(i->second), length.push_back(0), touches.push_back(false); return i->second; };
    // Halves the path on its way up, so later searches are shorter.
    const auto root = [&](int i) { while (comp[i] != i) i = comp[i] = comp[comp[i]]; return i; };
    // Must come before the joining below, which passes this mark on to the merged component.
    for (auto& l : lines) for (auto& p : l) touches[num(p)] = true;
    for (auto& [place, corners] : around) for (std::size_t i = 0; i < corners.size(); ++i) for (std::size_t j = 0; j < i; ++j)
    {
        auto& a = *corners[i].t; auto& b = *corners[j].t; const int k = corners[i].k, l = corners[j].k;
        // Two triangles share a side if one of the other corners is at the same position, too.
        // Asking for the lesser end counts the side from one of its ends only, not from both.
        for (int s : {1, 2}) for (int r : {1, 2}) if (a[(k + s) % 3].position == b[(l + r) % 3].position && less(place, a[(k + s) % 3].position))
        {
            std::array<Pt, 2> e{place, a[(k + s) % 3].position}; if (lines.contains(e)) continue;
            // Sides whose normals agree at both ends are smooth already and neither join nor
            // lengthen anything.
            if (Length(a[k].normal - b[l].normal) < least && Length(a[(k + s) % 3].normal - b[(l + r) % 3].normal) < least) continue;
            const int x = root(num(e[0])), y = root(num(e[1])); const float len = Length(e[1] - e[0]);
            // All sums live at the root, so those of x are added to y when it is hung below. A
            // side that closes a ring just adds its length.
            if (x != y) comp[x] = y, length[y] += length[x], touches[y] = touches[x] || touches[y]; length[y] += len;
        }
    }
    const bool any = getenv("ANY");
    // Places without a number are on no split side and no line. Components that touch a line are
    // left alone unless ANY is set, as the jump may belong to the drawn edge.
    const auto isShort = [&](const Pt& p) { const auto i = number.find(p); if (i == number.end()) return false; const int r = root(i->second); return length[r] < shortest && (any || !touches[r]); };
    for (auto& [place, corners] : around)
    {
        bool isSplit = false;
        // Compares with the first corner only; that is enough to notice a place where all agree.
        for (auto& c : corners) isSplit |= Length((*c.t)[c.k].normal - (*corners[0].t)[corners[0].k].normal) > least;
        if (!isSplit || !isShort(place)) continue;
        ++split;
        std::vector<int> group(corners.size()); std::iota(group.begin(), group.end(), 0);
        // Corners end up in one group if a chain of triangles leads from one to the other across
        // sides without lines.
        const auto find = [&](int i) { while (group[i] != i) i = group[i]; return i; };
        for (std::size_t i = 0; i < corners.size(); ++i) for (std::size_t j = 0; j < i; ++j)
        {
            auto& a = *corners[i].t; auto& b = *corners[j].t; const int k = corners[i].k, l = corners[j].k;
            for (int s : {1, 2}) for (int r : {1, 2}) if (a[(k + s) % 3].position == b[(l + r) % 3].position)
            {
                std::array<Pt, 2> e{place, a[(k + s) % 3].position}; if (less(e[1], e[0])) std::swap(e[0], e[1]);
                // A line between two triangles keeps them apart here, so an edge that is drawn
                // stays sharp unless there is another way around the place.
                if (!lines.contains(e) && Length(a[k].normal - b[l].normal) < most) group[find(i)] = find(j);
            }
        }
        std::vector<Pt> sums(corners.size());
        // Weighted by the angle at the corner, so the sum doesn't depend on how a face is divided:
        // two corners of 45 degrees count as much as one of 90. Rounding may push the cosine past
        // 1, where acos gives no number, hence the clamp.
        for (std::size_t i = 0; i < corners.size(); ++i) { auto& t = *corners[i].t; const int k = corners[i].k; const Pt u = Normalized(t[(k + 1) % 3].position - place), v = Normalized(t[(k + 2) % 3].position - place); sums[find(i)] += t[k].normal * std::acos(std::clamp(Dot(u, v), -1.f, 1.f)); }
        bool did = false;
        // Normals that cancel out leave no direction to normalize, so those corners keep their
        // own.
        std::vector<Pt> fresh; for (std::size_t i = 0; i < corners.size(); ++i) fresh.push_back(sums[find(i)] == Pt() ? (*corners[i].t)[corners[i].k].normal : Normalized(sums[find(i)]));
        // All normals are replaced, but the place is only counted if one of them moved by more
        // than the limit.
        for (std::size_t i = 0; i < corners.size(); ++i) { auto& v = (*corners[i].t)[corners[i].k]; if (Length(v.normal - fresh[i]) > least) did = true; v.normal = fresh[i]; }
        changed += did;
    }
    printf("%s vertices %zu split %zu changed %zu strokes %zu\n", name, around.size(), split, changed, strokes); fflush(stdout);
    // Same order as the pieces they were copied from. This leaves the copies empty, so the corners
    // above are of no use from here on.
    for (std::size_t i = 0; i < all.size(); ++i) picture.pieces[i].triangles = std::make_shared<const Picture>(std::move(all[i]));
}
int main(int n, char** a)
{
    Canvas canvas;
    for (int job = 3; job < n; ++job)
    {
        StockPicture picture;
        FILE* f = fopen(a[job], "rb");
        if (!f) { fprintf(stderr, "no %s\n", a[job]); continue; }
        // Values are raw memory in the order of these calls, so the saving side must have the same
        // type layouts. A file that ends early stops the whole run with code 3.
        const auto read = [f](auto& v) { if (fread(&v, sizeof v, 1, f) != 1) exit(3); };
        bool isSolid; read(isSolid);
        std::size_t count; read(count);
        for (std::size_t i = 0; i < count; ++i)
        {
            StockPicture::Piece& piece = picture.pieces.emplace_back();
            read(piece.box);
            // Each piece is its box, a count and the triangles, then a count and the edges.
            std::size_t k; read(k);
            Picture triangles(k);
            if (k && fread(triangles.data(), sizeof triangles[0], k, f) != k) return 4;
            read(k);
            StockPicture::Edges edges(k);
            if (k && fread(edges.data(), sizeof edges[0], k, f) != k) return 5;
            piece.triangles = std::make_shared<const Picture>(std::move(triangles));
            piece.edges = std::make_shared<const StockPicture::Edges>(std::move(edges));
        }
        fclose(f);
        f = fopen((std::string(a[job]) + ".views").c_str(), "rb");
        if (getenv("RELIGHT")) Relight(picture, a[job]);
        // One view: 16 doubles of the model matrix, then 16 of the projection, by columns as
        // OpenGL takes them.
        double m[32];
        const char* name = strrchr(a[job], '/') + 1;
        // Letters also advance for views that aren't wanted, so a view keeps its name: with VIEWS
        // ac the first and third are drawn, as -a.png and -c.png.
        for (char c = 'a'; fread(m, sizeof m, 1, f) == 1; ++c)
            if (strchr(a[2], c)) canvas.Draw(picture, m, m + 16, isSolid, std::string(a[1]) + "/" + name + "-" + c + ".png");
        fclose(f);
    }
}
