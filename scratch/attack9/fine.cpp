// fine FIRST COUNT [KIND]: how far pictures of random small jobs are from ones with nails four times finer: surface, colours, missing and needless lines. Run with two libraries and compare (fine.py)
#define GL_GLEXT_PROTOTYPES
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/gl.h>
#include <GL/glext.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#include <stb/stb_image_write.h>
#include "api/qdVerifier.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdTaperMill.h"
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
#include <unordered_map>
#include <unordered_set>
using H = MillingHost; using P = H::Point;
// Each seed gives a random small job that is run twice, with ordinary nails and with nails a third
// as wide, and the fine picture serves as the truth. Run makes the cuts and collects triangles and
// lines, Sample turns them into thinned clouds of points, and main sums up how far each cloud
// strays from the other. The totals come out in nails and square nails, so jobs with different
// nails compare. With VIEW set, Run also draws the part to a picture through Canvas.
constexpr auto kMetric = H::kMetric;
// Holds the picture as it stands: an update replaces its whole group, and a deleted group loses
// both triangles and lines.
struct R : VerifierUtil::qdvAbstractRenderer
{
    std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderTriangle>> t; std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderLine>> l;
    void DeleteGroup(std::uint32_t i) override { t.erase(i); l.erase(i); }
    void UpdateTriangles(std::uint32_t i, const VerifierUtil::qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[i].assign(a, a + n); }
    void UpdateLines(std::uint32_t i, const VerifierUtil::qdvRenderLine* a, std::size_t n) override { l[i].assign(a, a + n); }
    struct Sum { std::size_t t = 0, l = 0; double area = 0, x = 0, length = 0; std::array<double, 64> cell{}; };
    Sum Get(double s) const
    {
        Sum r;
        for (auto& [i, a] : t) for (auto& k : a) { ++r.t; const auto p = k.positions; r.area += Length(Cross(p[1] - p[0], p[2] - p[0])) / s / s; r.x += (p[0].x + 2 * p[1].y + 3 * p[2].z) / s; }
        for (auto& [i, a] : l) for (auto& k : a) { ++r.l; r.length += Length(k.end - k.start) / s; }
        return r;
    }
};

// Points are hashed by cubes of edge cell, so a search looks into 27 cubes instead of at all
// points. Thinning in Add bounds the density, which lets main take each kept point for a fixed
// piece of surface or line.
struct Cloud // points with a tag, and who is near
{
        double cell; std::unordered_map<std::uint64_t, std::vector<std::pair<P, int>>> m; std::vector<std::pair<P, int>> all; std::unordered_set<std::uint64_t> seen;
    // Packs three cube numbers into 14 bits each. The shift by 5000 makes negatives fit, so
    // numbers from -5000 to 11383 stay distinct; beyond that they would run into each other.
    static std::uint64_t Key(int x, int y, int z) { return (std::uint64_t(x + 5000) << 28) | (std::uint64_t(y + 5000) << 14) | std::uint64_t(z + 5000); }
    int C(double v) const { return int(std::floor(v / cell)); }
    // Drops a point if one with the same tag is already kept in the same small cube, of edge 0.4
    // cell. Multiplying the key by 1024 leaves ten bits for the tag, enough for the 512 colours
    // that Sample makes. Points of different tags in one cube are both kept.
    void Add(const P& p, int tag) { const double f = 2.5 / cell; if (!seen.insert(Key(int(std::floor(p.x * f)), int(std::floor(p.y * f)), int(std::floor(p.z * f))) * 1024 + tag).second) return; m[Key(C(p.x), C(p.y), C(p.z))].push_back({p, tag}); all.push_back({p, tag}); }
    // Distance to the closest point with this tag, or with any tag if it is negative. Points
    // within one cell are sure to be found, as they lie in the cubes searched.
    double Near(const P& p, int tag) const
    {
        // The search starts from two cells, squared, so that is the answer when nothing is near.
        double best = 4 * cell * cell;
        for (int x = -1; x < 2; ++x) for (int y = -1; y < 2; ++y) for (int z = -1; z < 2; ++z)
            if (auto i = m.find(Key(C(p.x) + x, C(p.y) + y, C(p.z) + z)); i != m.end())
                for (auto& [q, t] : i->second) if (tag < 0 || t == tag) { const P d = q - p; best = std::min(best, double(Dot(d, d))); }
        return std::sqrt(best);
    }
};
struct Shown { Cloud surface, lines; };
Shown Sample(const R& r, double nails)
{
    // Samples lie a third of a nail apart, closer than the 0.4 at which the cloud thins them, so a
    // flat face is covered without gaps.
    Shown s{{nails}, {nails}}; const float step = nails / 3;
    for (auto& [i, a] : r.t) for (auto& k : a)
    {
        // The longest edge sets the number of parts for both directions. With nails of 0.5 an edge
        // of 1.1 gives 6.6 steps and so 7 parts.
        const auto& p = k.positions; const P u = p[1] - p[0], v = p[2] - p[0]; const int n = 1 + int(std::max({Length(u), Length(v), Length(u - v)}) / step);
        // The first corner's colour, with eight levels for each channel. Red 1, green 0.5 and blue
        // 0 give 7 + 8 * 4 = 39.
        const int tag = int(k.colors[0].red * 7 + .5) + 8 * int(k.colors[0].green * 7 + .5) + 64 * int(k.colors[0].blue * 7 + .5);
        // Slivers with next to no area are left out, since they would add points where there is
        // hardly any surface. In the loop below, the offset of .33 keeps each sample inside its
        // triangle, also at the slanted edge.
        if (Length(Cross(u, v)) < 1e-6 * nails * nails) continue;
        // thin out what lies dense: by area
        for (int x = 0; x < n; ++x) for (int y = 0; x + y < n; ++y) s.surface.Add(p[0] + u * ((x + .33f) / n) + v * ((y + .33f) / n), tag);
    }
    // Samples sit at the middles of equal parts, so a line of no length still gives one point.
    // Lines share the tag 0, as their colour is not compared.
    for (auto& [i, a] : r.l) for (auto& k : a) { const P d = k.end - k.start; const int n = 1 + int(Length(d) / step); for (int x = 0; x < n; ++x) s.lines.Add(k.start + d * ((x + .5f) / n), 0); }
    return s;
}
// The centre of the view, the height it shows in model units, and two angles in degrees. Fields
// that VIEW leaves out keep these defaults.
struct View { float x = 0, y = 0, z = 0, extent = 0, tilt = -50, turn = 30; };

// An offscreen OpenGL context with a multisampled framebuffer, which writes what the engine draws
// to a PNG. The constructor makes the context current and binds the framebuffer, and Draw relies
// on both.
class Canvas
{
public:
    static constexpr int W = 1264, H = 948; // the viewer shows them as they are
    Canvas()
    {
        // The surfaceless platform needs no window system, so pictures can be made on a machine
        // without a display.
        d = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_RED_SIZE, 8,
            EGL_GREEN_SIZE, 8, EGL_BLUE_SIZE, 8, EGL_DEPTH_SIZE, 24, EGL_STENCIL_SIZE, 8, EGL_NONE};
        const EGLint size[] = {EGL_WIDTH, W, EGL_HEIGHT, H, EGL_NONE};
        EGLConfig c;
        EGLint n = 0;
        eglInitialize(d, nullptr, nullptr);
        eglBindAPI(EGL_OPENGL_API);
        eglChooseConfig(d, wanted, &c, 1, &n);
        const auto context = eglCreateContext(d, c, EGL_NO_CONTEXT, nullptr);
        // The pbuffer has the size of the multisampled buffer, because the resolving blit in Draw
        // needs equal rectangles.
        const auto surface = eglCreatePbufferSurface(d, c, size);
        eglMakeCurrent(d, surface, surface, context);
        GLuint color, deep; // as hosts draw: with four samples for each pixel
        glGenFramebuffers(1, &many), glBindFramebuffer(GL_FRAMEBUFFER, many);
        glGenRenderbuffers(1, &color), glBindRenderbuffer(GL_RENDERBUFFER, color);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, 4, GL_RGBA8, W, H);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
        glGenRenderbuffers(1, &deep), glBindRenderbuffer(GL_RENDERBUFFER, deep);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, 4, GL_DEPTH24_STENCIL8, W, H);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, deep);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) std::fprintf(stderr, "no samples\n");
        glEnable(GL_MULTISAMPLE);
    }
    ~Canvas() { eglTerminate(d); }
    // Clears, sets up the camera and light, lets the engine draw and saves the result. It leaves
    // the multisampled framebuffer bound for the next call.
    void Draw(qdKinetraVerifier& engine, const View& v, const std::string& file)
    {
        glClearColor(1, 1, 1, 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        glEnable(GL_DEPTH_TEST);
        // The depth range grows with the view: 300 each way up to an extent of 60, and 600 at 120,
        // so that large views are not clipped.
        const double h = v.extent / 2, w = h * W / H, depth = 300 * std::max(1.f, v.extent / 60);
        glMatrixMode(GL_PROJECTION), glLoadIdentity();
        glOrtho(-w, w, -h, h, -depth, depth);
        glMatrixMode(GL_MODELVIEW), glLoadIdentity();
        const float light[] = {-0.3f, 0.5f, 1, 0};
        // The position is fixed while the modelview matrix is still the identity, so the light
        // stays with the viewer. After the rotations below it would turn with the part. The last
        // component, 0, makes it a direction.
        glLightfv(GL_LIGHT0, GL_POSITION, light);
        // The calls apply to a point in reverse order: it is first moved to the centre of the
        // view, then turned about z, then tilted about x.
        glRotated(v.tilt, 1, 0, 0), glRotated(v.turn, 0, 0, 1), glTranslated(-v.x, -v.y, -v.z);
        for (const auto what : {GL_LIGHTING, GL_LIGHT0, GL_COLOR_MATERIAL, GL_NORMALIZE})
            glEnable(what);
        glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, GL_TRUE);
        // NEAR swaps the parallel view for a perspective one from that distance. The frustum is
        // scaled so that the plane through the centre shows the same width and height as before:
        // at distance q, w / q * .02 grows back to w.
        if (const char* p = std::getenv("NEAR")) { const double q = std::atof(p); glMatrixMode(GL_PROJECTION), glLoadIdentity(), glFrustum(-w / q * .02, w / q * .02, -h / q * .02, h / q * .02, .02, 500), glTranslated(0, 0, -q), glMatrixMode(GL_MODELVIEW); }
        if (std::getenv("PLAIN")) glDisable(GL_MULTISAMPLE);
        if (const char* p = std::getenv("WIDTH")) glLineWidth(std::atof(p));
        engine.Draw();
        // Multisampled pixels cannot be read directly, so they are first resolved into the pbuffer
        // and read from there.
        glBindFramebuffer(GL_READ_FRAMEBUFFER, many), glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glBlitFramebuffer(0, 0, W, H, 0, 0, W, H, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
        std::vector<unsigned char> pixels(3 * W * H);
        // Rows are packed without padding, as the stride 3 * W given to the PNG writer expects. A
        // row of 3792 bytes happens to be a multiple of 4, but another W might not be.
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glReadPixels(0, 0, W, H, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
        // The next Draw clears and draws into whatever is bound, so this must be the multisampled
        // buffer again.
        glBindFramebuffer(GL_FRAMEBUFFER, many);
        // OpenGL delivers the bottom row first, PNG wants the top one.
        stbi_flip_vertically_on_write(1);
        stbi_write_png(file.c_str(), W, H, 3, pixels.data(), 3 * W);
    }

private:
    GLuint many = 0;
    EGLDisplay d;
};


// The kind of job from the command line; while negative, each seed picks its own.
int kind = -1;
// Builds and cuts the job of a seed and returns its picture. The cuts must not depend on fine, or
// the two pictures would show different parts; it affects the engine's nails and the picture's
// name alone. The nails handed back are the ordinary ones, also for the fine run.
R Run(unsigned seed, float fine, float& nails)
{
    std::mt19937 g(seed);
    // Three draws in four are rounded to steps of 0.25, 0.1 or 0.001, which makes edges and planes
    // of different cuts meet exactly or nearly so. For example 3.37 becomes 3.25 or 3.4. Rounding
    // can leave the range: a draw near 0.05 may turn into 0.
    auto u = [&](double a, double b) { const double q = std::array{0.0, 0.25, 0.1, 0.001}[g() % 4]; double v = a + (b - a) * (g() % 100000) / 100000; return q > 0 ? std::round(v / q) * q : v; };
    const auto model = seed % 4 == 3 ? VerifierUtil::QDV_FM_FIELD : VerifierUtil::QDV_FM_DEXELBLOCK;
    nails = std::array{0.5f, 0.4f, 0.6f, 0.45f}[g() % 4];
    H h(P{0, 0, 0}, P{24, 18, 6}, nails / fine, model); auto& e = *h.engine;
    auto holder = [&](double d) { return cadcam::MakeCylinderHolder(40, 30, kMetric); };
    const auto end = [&](double d) -> H::Tool { return misc::MakeAutoPointer<cadcam::qdEndMill>(d, holder(d), 80, 60, cadcam::MakeCylinderArbor(d, 5, kMetric), kMetric); };
    const auto ball = [&](double d) -> H::Tool { return misc::MakeAutoPointer<cadcam::qdSpherMill>(d, holder(d), 80, 60, cadcam::MakeCylinderArbor(d, 5, kMetric), kMetric); };
    const auto bull = [&](double d, double r) -> H::Tool { return misc::MakeAutoPointer<cadcam::qdBullMill>(d, holder(d), 80, 60, cadcam::MakeCylinderArbor(d, 5, kMetric), r, cadcam::qdBullMill::Shoulder(d, 80, kMetric), kMetric); };
    const auto cone = [&](double tip, double angle, double out) -> H::Tool { return misc::MakeAutoPointer<cadcam::qdChamferMill>(tip, holder(out), 60, 4, cadcam::MakeCylinderArbor(out, 5, kMetric), 0, angle, out, cadcam::qdCornerRadiusType::None, kMetric); };
    const auto at = [&](double x, double y, double z) { return P(float(x), float(y), float(z)); };
    MATH::Quaternion<float> q;
    // Lean 0 can tilt the tool far over, lean 1 by about 19 degrees at most, and the other two
    // values leave it upright. The field model gets upright tools in any case.
    const int lean = g() % 4; const P way(u(-1, 1), u(-1, 1), lean == 0 ? u(0.1, 1) : 4);
    if (lean < 2 && model != VerifierUtil::QDV_FM_FIELD) q = MATH::Quaternion<float>::FromDirection(Normalized(way));
    // The draw is made even if the command line sets the kind, so the numbers after it stay the
    // same. Kind 5 can come from the command line alone, as the draw ends at 4.
    const int which = g() % 5, job = kind < 0 ? which : kind;
    const int color = 1;
    if (job == 0) // strokes
        for (int i = 0; i < 8; ++i)
        {
            // Sizes are counted in nails, so features come out only a few nails wide, where a
            // coarse grid has the most trouble.
            const double d = nails * u(1, 5); const int t = g() % 4; e.SetTool(t == 0 ? end(d) : t == 1 ? ball(d) : t == 2 ? bull(d, d * 0.2) : cone(0.1, 45, d + 2), color + i % 2);
            // The strokes are centred on a grid of four by two: stroke 5 has its middle at x = 9,
            // y = 13.5. The length is 2 * r, and r may be 0.
            const double x = 3 + 6 * (i % 4), y = 4.5 + 9 * (i / 4), z = 6 - nails * u(0.6, 4), a = u(0, 6.28), r = u(0, 2.5);
            e.Cut({at(x - r * std::cos(a), y - r * std::sin(a), z), q}, {at(x + r * std::cos(a), y + r * std::sin(a), z), q});
        }
    else if (job == 1) // countersinks and holes
        for (int i = 0; i < 12; ++i)
        {
            // Four columns and three rows, 6 apart, each place moved by up to 1 so that neighbours
            // may overlap.
            const double d = nails * u(1, 6), x = 3 + 6 * (i % 4) + u(-1, 1), y = 3 + 6 * (i / 4) + u(-1, 1), z = 6 - nails * u(0.6, 4);
            // The added .01 keeps the tip above zero when the draw gives 0.
            e.SetTool(g() % 3 ? cone(nails * u(0, 1) + .01, std::array{45., 30., 60.}[g() % 3], 8) : g() % 2 ? ball(d) : end(d), color + i % 2);
            e.Cut({at(x, y, 9), q}, {at(x, y, z), q});
        }
    else if (job == 2) // level by level around an island, or in a pocket
    {
        // The radius r is that of the island, down the step between levels, and grow how much
        // farther out each deeper level runs. The .01 keeps the corner radius positive when the
        // draw is rounded to 0.
        const double r = u(2, 6), down = nails * u(0.6, 3), grow = u(0, 0.15), d = u(2, 8); e.SetTool(g() % 3 ? bull(d, d * u(0.05, 0.45) + 0.01) : ball(d), color);
        const double x = u(10, 14), y = u(8, 10); const bool round = g() % 2;
        for (int i = 0; i < 4; ++i)
        {
            // The centre runs half a diameter outside r, so the tool's edge touches the island: r
            // = 4 and d = 6 give a path of radius 7.
            const double z = 6 - down * (i + 1), w = r + d / 2 + grow * i; P last;
            // A round path has 60 chords, a square one 4, slightly turned by grow. The first point
            // only sets last, and the final one comes back to it and closes the loop.
            for (int k = 0; k <= (round ? 60 : 4); ++k) { const double a = k * 6.2831853 / (round ? 60 : 4) + (round ? 0 : grow * 3); const P p = at(x + w * std::cos(a), y + w * std::sin(a), z); if (k) e.Cut({last, q}, {p, q}); last = p; }
        }
    }
    else if (job == 3) // faces of two tools
        for (int i = 0; i < 6; ++i)
        {
            // Heights are exactly 4 or within 0.05 of it, so faces of different tools coincide or
            // lie a hair apart.
            const double d = u(1, 9), z = 4 + (g() % 2 ? u(-0.05, 0.05) : 0); e.SetTool(g() % 3 ? end(d) : ball(d + 6), color + i % 3);
            // Three passes lie 0.7 * d apart in y, so those of an end mill moving along x overlap
            // by 30%.
            const double x = u(0, 24), y = u(0, 18), x1 = u(0, 24), y1 = u(0, 18); for (int k = 0; k < 3; ++k) e.Cut({at(x, y + k * d * .7, z), q}, {at(x1, y1 + k * d * .7, z), q});
        }
    else if (job == 5) { e.SetTool(end(2), 1); for (int i = 0; i < 9; ++i) e.Cut({at(1.5 + 2.6 * i, -3, 2), q}, {at(1.5 + 2.6 * i, 21, 2), q}); e.SetTool(end(1.5), 2); for (int i = 0; i < 4; ++i) e.Cut({at(-3, 3 + 4 * i, 4), q}, {at(30, 3 + 4 * i, 4), q}); }
    else // anything on anything
        for (int i = 0; i < 8; ++i)
        {
            const double d = nails * u(1, 12); const int t = g() % 4; e.SetTool(t == 0 ? end(d) : t == 1 ? ball(d) : t == 2 ? bull(d, d * 0.3) : cone(0.1, 45, d + 3), color + i % 2);
            const double x = u(0, 24), y = u(0, 18), z = 6 - u(0.3, 2.5); e.Cut({at(x, y, z), q}, {at(u(0, 24), u(0, 18), z - u(0, 1)), q});
        }
    // The picture comes from the engine's own Draw, while the comparison uses Render below.
    if (const char* const view = std::getenv("VIEW")) // x,y,z,size,tilt,turn: a picture in OUT
    {
        // The canvas is static, so its context is created at the first use and kept for later
        // runs. The tool is hidden because it would cover the part.
        static Canvas canvas; View w; std::sscanf(view, "%f,%f,%f,%f,%f,%f", &w.x, &w.y, &w.z, &w.extent, &w.tilt, &w.turn); e.SetToolVisibility(false); e.SetMeshColor(.6f, .6f, .65f, 1);
        // OUT must be set whenever VIEW is. The name does not contain the seed, so with several
        // seeds the last picture stays.
        canvas.Draw(e, w, std::string(std::getenv("OUT")) + (fine > 1 ? ".fine.png" : ".png"));
    }
    R p; e.Render(&p); return p;
}
int main(int c, char** v)
{
    // Without buffering, the finished lines are out even if a later seed crashes. Any fourth
    // argument also prints where lines differ.
    setbuf(stdout, nullptr); if (c > 3) kind = atoi(v[3]); const bool where = c > 4;
    for (unsigned n = atoi(v[1]); n < unsigned(atoi(v[1]) + atoi(v[2])); ++n)
        try
        {
            float nails; const auto t0 = std::chrono::steady_clock::now();
            const Shown a = Sample(Run(n, 1, nails), nails), b = Sample(Run(n, 3, nails), nails);
            // A kept point stands for a square of 0.4 by 0.4 nails, about 1/6, or for 0.4 nails of
            // a line.
            double far = 0, hole = 0, tint = 0, extra = 0, less = 0; const double w = 1.0 / 6, wl = 1.0 / 2.5; // in nails squared and nails
            // Up to 0.6 nails count as agreement, since thinned samples do not fall on the same
            // places. A point 1.6 nails off adds 1/6 to far. Tint counts points with no fine point
            // of the same colour within 1.2 nails, so surface that is missing from the fine
            // picture counts there too.
            for (auto& [p, t] : a.surface.all) { const double d = b.surface.Near(p, -1) / nails; far += w * std::max(0., d - 0.6) ; if (b.surface.Near(p, t) > 1.2 * nails) tint += w; }
            // The other direction: fine surface with nothing near it in the coarse picture. Both
            // are needed, as a hole in the coarse surface does not make its remaining points
            // stray.
            for (auto& [p, t] : b.surface.all) if (&t - &b.surface.all[0].second, true) { const double d = a.surface.Near(p, -1) / nails; hole += w * std::max(0., d - 0.6); }
            auto tell = [&](const char* what, const P& p) { if (where) std::printf("  %s %.2f %.2f %.2f\n", what, p.x, p.y, p.z); };
            // Coarse lines with no fine line within a nail are needless; the loop below finds the
            // fine lines that the coarse picture lacks.
            for (auto& [p, t] : a.lines.all) if (b.lines.Near(p, -1) > 1.0 * nails) extra += wl, tell("extra", p);
            for (auto& [p, t] : b.lines.all) if (a.lines.Near(p, -1) > 1.0 * nails) less += wl, tell("less", p);
            std::printf("%u far %.1f hole %.1f tint %.1f extra %.1f less %.1f\n", n, far, hole, tint, extra, less);
            // The time covers both runs and the comparison.
            const double t = std::chrono::duration<double>(std::chrono::steady_clock::now() - t0).count(); if (t > 20) std::printf("%u took %.1f s\n", n, t);
        } catch (const misc::qdException& x) { std::printf("%u threw %s\n", n, x.GetFullMessage().ToUtf8().c_str()); }
}
