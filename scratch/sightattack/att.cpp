/*
 * Draws a machined part under awkward views, framebuffers and GL settings and reports what the
 * engine's Draw does to them. main collects the Cases by name, builds each wanted one twice, as a
 * height field and as a block, lets Part cut it and hands it to Frame. Frame sets up the view,
 * runs the case's hook, compares State before and after Draw, times it and writes a PNG. Part
 * learns what to cut from three globals, so main must set them before it calls Part.
 */
#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>
#include <GL/glu.h>
#include "/work/desk/judgeVb/frame.inc"
#include <sys/resource.h>
// att OUTDIR [SCENARIO…]: draws each hard case and tells errors, changed state and the time of a frame.
struct Case
{
    // samples 0 gives a plain renderbuffer and depth 0 leaves the depth attachment out; window
    // draws to framebuffer 0 instead, and then neither counts.
    int W = 800, H = 600, samples = 4; GLenum depth = GL_DEPTH24_STENCIL8; bool window = false;
    // A width or height of 0 stands for the whole W or H.
    int vp[4] = {0, 0, 0, 0};
    // At fov 0 these numbers go unused and view sets up a parallel projection.
    float eye[3] = {0, 0, 0}, at[3] = {0, 0, 0}; float fov = 0, near = 0.5f, far = 1000; // fov: perspective
    View view;
    // before runs once, after Part has cut. host runs in each frame ahead of the State snapshot,
    // so its changes are the baseline Draw must leave alone; after runs at the frame's end.
    std::function<void(Host&)> before = [](Host&) {};
    std::function<void()> host = [] {};
    std::function<void()> after = [] {};
};
// Folds up to four numbers of a setting into one, so that two snapshots compare by key. Equal
// settings give equal numbers: the viewport 300, 150, 400, 300 gives 300 + 150000450 + 3167600 +
// 300 = 153168650.
static std::map<std::string, long> State()
{
    std::map<std::string, long> s;
#define G(x) { GLint v[16] = {}; glGetIntegerv(x, v); s[#x] = v[0] + 1000003L * v[1] + 7919L * v[2] + v[3]; }
    G(GL_READ_FRAMEBUFFER_BINDING) G(GL_DRAW_FRAMEBUFFER_BINDING) G(GL_RENDERBUFFER_BINDING) G(GL_PIXEL_PACK_BUFFER_BINDING)
    G(GL_PACK_ALIGNMENT) G(GL_PACK_ROW_LENGTH) G(GL_PACK_SKIP_ROWS) G(GL_PACK_SKIP_PIXELS) G(GL_SCISSOR_TEST) G(GL_SCISSOR_BOX) G(GL_VIEWPORT)
    G(GL_DEPTH_TEST) G(GL_DEPTH_FUNC) G(GL_DEPTH_WRITEMASK) G(GL_BLEND) G(GL_READ_BUFFER) G(GL_DRAW_BUFFER) G(GL_ARRAY_BUFFER_BINDING) G(GL_CULL_FACE) G(GL_POLYGON_OFFSET_FILL) G(GL_PACK_SWAP_BYTES) G(GL_DEPTH_SCALE) G(GL_DEPTH_BIAS) G(GL_STENCIL_TEST) G(GL_COLOR_WRITEMASK) G(GL_POLYGON_MODE) G(GL_SHADE_MODEL) G(GL_BLEND_SRC) G(GL_BLEND_DST) G(GL_CULL_FACE_MODE) G(GL_LIGHTING) G(GL_MATRIX_MODE) G(GL_CLIP_PLANE0) G(GL_CLIP_PLANE1) G(GL_STENCIL_FUNC) G(GL_STENCIL_WRITEMASK) G(GL_STENCIL_FAIL) G(GL_SAMPLE_SHADING) G(GL_POLYGON_OFFSET_FACTOR) G(GL_LINE_WIDTH) G(GL_COLOR_MATERIAL)
    return s;
}
// Draws the case repeats times into one framebuffer and reports errors and changed state for the
// first frame only; later frames serve the timing and the memory reading. The PNG shows the last
// frame.
static void Frame(qdKinetraVerifier& e, const Case& c, const std::string& file, int repeats)
{
    GLuint fb = 0, rb[2] = {};
    if (!c.window)
    {
        glGenFramebuffers(1, &fb), glBindFramebuffer(GL_FRAMEBUFFER, fb), glGenRenderbuffers(2, rb);
        glBindRenderbuffer(GL_RENDERBUFFER, rb[0]), glRenderbufferStorageMultisample(GL_RENDERBUFFER, c.samples, GL_RGBA8, c.W, c.H);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, rb[0]);
        if (c.depth)
        {
            glBindRenderbuffer(GL_RENDERBUFFER, rb[1]), glRenderbufferStorageMultisample(GL_RENDERBUFFER, c.samples, c.depth, c.W, c.H);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, c.depth == GL_DEPTH24_STENCIL8 || c.depth == GL_DEPTH32F_STENCIL8 ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, rb[1]);
        }
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) std::printf("  incomplete frame\n");
    }
    else glBindFramebuffer(GL_FRAMEBUFFER, 0);
    // Keeps depth, stencil, clip plane and line settings of one case out of the next. The pop
    // comes after the last frame, so a later frame starts with what the hook set in the one
    // before.
    glPushAttrib(GL_ALL_ATTRIB_BITS), glPushClientAttrib(GL_CLIENT_ALL_ATTRIB_BITS);
    double best = 1e9;
    long memory = 0;
    for (int i = 0; i < repeats; ++i)
    {
        // glClear obeys scissor and masks, so those left by the hook in the last frame must go
        // first, or old colours and depths would stay.
        glDisable(GL_SCISSOR_TEST), glDepthMask(GL_TRUE), glColorMask(1, 1, 1, 1), glClearDepth(1);
        glClearColor(1, 1, 1, 1), glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        glEnable(GL_DEPTH_TEST), glEnable(GL_MULTISAMPLE);
        const int vw = c.vp[2] ? c.vp[2] : c.W, vh = c.vp[3] ? c.vp[3] : c.H;
        glViewport(c.vp[0], c.vp[1], vw, vh);
        glMatrixMode(GL_PROJECTION), glLoadIdentity();
        const float light[] = {-0.3f, 0.5f, 1, 0};
        if (c.fov)
        {
            gluPerspective(c.fov, double(vw) / vh, c.near, c.far);
            // GL transforms the light by the modelview of this moment. Set at identity, before the
            // view, it stays fixed to the eye.
            glMatrixMode(GL_MODELVIEW), glLoadIdentity(), glLightfv(GL_LIGHT0, GL_POSITION, light);
            // The up vector leans a little off z, so that a look straight down isn't parallel to
            // it.
            gluLookAt(c.eye[0], c.eye[1], c.eye[2], c.at[0], c.at[1], c.at[2], 0.01, 0.02, 1);
        }
        else
        {
            // extent is the height shown: 80 at 800 x 600 gives h = 40, w = 53.3 and a depth of
            // 400 to either side; below 60 the depth stays 300.
            const double h = c.view.extent / 2, w = h * vw / vh, depth = 300 * std::max(1.f, c.view.extent / 60);
            glOrtho(-w, w, -h, h, -depth, depth);
            glMatrixMode(GL_MODELVIEW), glLoadIdentity(), glLightfv(GL_LIGHT0, GL_POSITION, light);
            // GL applies the last call first: the point moves to the origin, turns about z, then
            // tilts about x.
            glRotated(c.view.tilt, 1, 0, 0), glRotated(c.view.turn, 0, 0, 1), glTranslated(-c.view.x, -c.view.y, -c.view.z);
        }
        for (const auto what : {GL_LIGHTING, GL_LIGHT0, GL_COLOR_MATERIAL, GL_NORMALIZE}) glEnable(what);
        glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, GL_TRUE);
        c.host();
        // Finishes the clear and the hook's drawing, so that they don't count in Draw's time.
        glFinish();
        const auto s = State();
        timespec a, b;
        // Above 50 repeats the wall clock counts; otherwise the CPU time of this thread, which
        // leaves out waiting and other threads.
        clock_gettime(repeats > 50 ? CLOCK_MONOTONIC : CLOCK_THREAD_CPUTIME_ID, &a);
        try { e.Draw(); } catch (const std::exception& x) { std::printf("  EXCEPTION %s\n", x.what()); }
        glFinish();
        clock_gettime(repeats > 50 ? CLOCK_MONOTONIC : CLOCK_THREAD_CPUTIME_ID, &b);
        best = std::min(best, (b.tv_sec - a.tv_sec) * 1e3 + (b.tv_nsec - a.tv_nsec) / 1e6);
        // GL keeps an error until it is asked for, so one raised by the hook or by State shows
        // here too.
        const GLenum error = glGetError();
        if (error && i == 0) std::printf("  ERROR %x\n", error);
        if (i == 0) for (const auto& [k, v] : State()) if (s.at(k) != v) std::printf("  CHANGED %s %ld -> %ld\n", k.c_str(), s.at(k), v);
        rusage u; getrusage(RUSAGE_SELF, &u);
        // ru_maxrss is a peak and never falls. Read halfway, at frame 1500 of 3000, it leaves out
        // what the first half built up.
        if (i == repeats / 2) memory = u.ru_maxrss;
        if (repeats > 50 && i == repeats - 1) std::printf("  memory grew by %ld KB in %d frames\n", u.ru_maxrss - memory, repeats / 2);
        c.after();
    }
    std::printf("  %.1f ms\n", best);
    glPopClientAttrib(), glPopAttrib();
    GLuint one = 0, r1 = 0;
    // With a pack buffer bound glReadPixels would take the pointer as an offset into it, and a
    // scissor would crop the blit.
    glBindBuffer(GL_PIXEL_PACK_BUFFER, 0), glDisable(GL_SCISSOR_TEST);
    glGenFramebuffers(1, &one), glGenRenderbuffers(1, &r1), glBindFramebuffer(GL_DRAW_FRAMEBUFFER, one);
    glBindRenderbuffer(GL_RENDERBUFFER, r1), glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, c.W, c.H);
    glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, r1);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, fb);
    // glReadPixels can't read a multisampled framebuffer, so the blit first merges the samples
    // into a plain one of the same size.
    glBlitFramebuffer(0, 0, c.W, c.H, 0, 0, c.W, c.H, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, one);
    std::vector<unsigned char> pixels(3 * c.W * c.H);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, c.W, c.H, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
    stbi_flip_vertically_on_write(1);
    stbi_write_png(file.c_str(), c.W, c.H, 3, pixels.data(), 3 * c.W);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDeleteFramebuffers(1, &one), glDeleteRenderbuffers(1, &r1);
    if (fb) glDeleteFramebuffers(1, &fb), glDeleteRenderbuffers(2, rb);
}
// main sets all three before it calls Part. fins wins over many and many over uncut; with none set
// the usual part of pocket, holes, slots and ball cuts is made.
static bool uncut = false, many = false, fins = false;
static void Part(Host& h)
{
    if (fins)
    {
        h.Use(End(4), 2); // fins of 0.2 to 0.8 with 4 between them, before a step
        float x = 6;
        for (const float fin : {0.2f, 0.3f, 0.4f, 0.5f, 0.6f, 0.7f, 0.8f, 0.6f, 0.5f, 0.4f})
        {
            // The step of 34 ends the loop after one turn, so each x gets a single slot from y =
            // -4 to 30.
            for (float y = -4; y < 30; y += 34) h.Cut({x, y, 6}, {x, 30, 6});
            // Slots 4 wide at x = 6 and 10.2 reach to 8 and from 8.2, which leaves the first fin
            // 0.2 thick.
            x += 4 + fin;
        }
        h.Use(End(6), 3), h.Cut({-5, 38, 12}, {85, 38, 12}), h.Cut({-5, 44, 8}, {85, 44, 8});
        h.Use(End(4), 4), h.Cut({-5, 25, 15}, {85, 25, 15});
        h.Go(), h.e->OnSimulationEnded();
        return;
    }
    if (many)
    {
        h.Use(Cone(0.2, 30, 10), 2); // veins in both ways: pyramids
        for (float x = 1; x < 80; x += 1.5f) h.Cut({x, -5, 19}, {x, 53, 19});
        for (float y = 1; y < 48; y += 1.5f) h.Cut({-5, y, 19}, {85, y, 19});
        h.Go(), h.e->OnSimulationEnded();
        return;
    }
    if (uncut) { h.Use(Drill(8), 3), h.Hole(70, 12, -3), h.Go(), h.e->OnSimulationEnded(); return; }
    h.Use(End(10), 2), h.Pocket(8, 8, 52, 40, 5, 5, 20, 8, 4);
    h.Use(Drill(8), 3), h.Hole(70, 12, -3), h.Hole(70, 36, -3);
    h.Use(End(8), 4), h.Cut({60, -5, 14}, {60, 55, 14}), h.Cut({85, -10, 10}, {85, 60, 10});
    h.Use(Ball(6), 5), h.Circle(30, 24, 8, 6), h.Cut({0, 44, 18}, {60, 44, 18});
    h.Go(), h.e->OnSimulationEnded();
}
int main(int count, char** words)
{
    Canvas canvas;
    glDisable(GL_MULTISAMPLE);
    const View v{40, 24, 10, 80, -50, 30};
    // The map sorts by name, so cases run in that order, and a name added twice keeps the last
    // Case.
    std::map<std::string, Case> all;
    // change runs at once and may capture by reference. The hooks it stores run much later, so
    // they must capture by value.
    const auto add = [&](const std::string& name, auto change) { Case c; c.view = v; change(c); all[name] = c; };
    const auto eye = [](Case& c, P e, P a, float fov) { c.eye[0] = e.x, c.eye[1] = e.y, c.eye[2] = e.z, c.at[0] = a.x, c.at[1] = a.y, c.at[2] = a.z, c.fov = fov; };
    add("plain", [](Case&) {});
    add("persp", [&](Case& c) { eye(c, {-40, -70, 80}, {40, 24, 5}, 45); });
    add("close", [&](Case& c) { eye(c, {30, 20, 24}, {90, 30, 8}, 70); c.near = 0.1f; });
    add("over", [&](Case& c) { eye(c, {50, 2, 26}, {52, 50, 14}, 70); c.near = 0.1f; });
    add("inpocket", [&](Case& c) { eye(c, {14, 14, 12}, {45, 35, 10}, 80); c.near = 0.1f; });
    add("inhole", [&](Case& c) { eye(c, {70, 12, 2}, {70.2f, 12.2f, 20}, 80); c.near = 0.1f; });
    add("vpoff", [](Case& c) { c.vp[0] = 300, c.vp[1] = 150, c.vp[2] = 400, c.vp[3] = 300; });
    add("vpout", [](Case& c) { c.vp[0] = -200, c.vp[1] = -100, c.vp[2] = 1200, c.vp[3] = 900; });
    add("vpout2", [](Case& c) { c.vp[0] = 200, c.vp[1] = 100, c.vp[2] = 1200, c.vp[3] = 900; });
    add("vpout2s1", [](Case& c) { c.samples = 0; c.vp[0] = 200, c.vp[1] = 100, c.vp[2] = 1200, c.vp[3] = 900; });
    add("vpouts1", [](Case& c) { c.samples = 0; c.vp[0] = -200, c.vp[1] = -100, c.vp[2] = 1200, c.vp[3] = 900; });
    for (int n : {1, 2, 3}) add("vp" + std::to_string(n), [&](Case& c) { c.vp[0] = 300, c.vp[1] = 150, c.vp[2] = n, c.vp[3] = n; });
    add("vpthin", [](Case& c) { c.vp[0] = 300, c.vp[1] = 150, c.vp[2] = 2, c.vp[3] = 400; });
    for (auto [n, d] : {std::pair("d16", GL_DEPTH_COMPONENT16), {"d24", GL_DEPTH_COMPONENT24}, {"d32", GL_DEPTH_COMPONENT32}, {"d32f", GL_DEPTH_COMPONENT32F}, {"d32fs", GL_DEPTH32F_STENCIL8}, {"d0", 0}})
        for (int s : {0, 4}) add(std::string(n) + "x" + std::to_string(s), [&](Case& c) { c.depth = d, c.samples = s; });
    add("d16persp", [&](Case& c) { eye(c, {-40, -70, 80}, {40, 24, 5}, 45); c.depth = GL_DEPTH_COMPONENT16; });
    add("d16px0", [&](Case& c) { eye(c, {-40, -70, 80}, {40, 24, 5}, 45); c.depth = GL_DEPTH_COMPONENT16; c.samples = 0; });
    add("window", [](Case& c) { c.window = true; });
    add("noalpha", [](Case& c) { c.host = [] { glDisable(GL_DEPTH_TEST); }; });
    add("greater", [](Case& c) { c.host = [] { glDepthFunc(GL_GREATER); }; });
    add("rangehalf", [](Case& c) { c.host = [] { glDepthRange(0, 0.5); }; });
    add("rangeback", [](Case& c) { c.host = [] { glDepthRange(0.1, 1); }; });
    add("rangeupper", [](Case& c) { c.host = [] { glDepthRange(0.5, 1); }; });
    add("reversed", [](Case& c) { c.host = [] { glDepthRange(1, 0); }; });
    add("depthmask", [](Case& c) { c.host = [] { glDepthMask(GL_FALSE); }; });
    add("scissor", [](Case& c) { c.host = [] { glEnable(GL_SCISSOR_TEST); glScissor(300, 200, 250, 250); }; });
    // A read by Draw that kept this state would land in a buffer of 16 bytes, with rows of 5000
    // pixels.
    add("pack", [](Case& c) { c.host = [] { static GLuint b = 0; if (!b) glGenBuffers(1, &b); glBindBuffer(GL_PIXEL_PACK_BUFFER, b), glBufferData(GL_PIXEL_PACK_BUFFER, 16, nullptr, GL_STREAM_READ); glPixelStorei(GL_PACK_ROW_LENGTH, 5000), glPixelStorei(GL_PACK_SKIP_ROWS, 7), glPixelStorei(GL_PACK_SWAP_BYTES, 1); }; });
    // Depth read back would come scaled and shifted: 0.8 reads as 0.8 * 0.5 + 0.1 = 0.5.
    add("transfer", [](Case& c) { c.host = [] { glPixelTransferf(GL_DEPTH_SCALE, 0.5f), glPixelTransferf(GL_DEPTH_BIAS, 0.1f); }; c.after = [] { glPixelTransferf(GL_DEPTH_SCALE, 1), glPixelTransferf(GL_DEPTH_BIAS, 0); }; });
    add("otherread", [](Case& c) { c.host = [] { glBindFramebuffer(GL_READ_FRAMEBUFFER, 0); }; });
    // A framebuffer without attachments is incomplete, so reading from it is a GL error.
    add("readempty", [](Case& c) { c.host = [] { static GLuint f = 0; if (!f) glGenFramebuffers(1, &f); glBindFramebuffer(GL_READ_FRAMEBUFFER, f); }; });
    add("stencil", [](Case& c) { c.host = [] { glEnable(GL_STENCIL_TEST), glStencilFunc(GL_NEVER, 0, 1); }; c.after = [] { glDisable(GL_STENCIL_TEST); }; });
    add("wide", [](Case& c) { c.host = [] { glLineWidth(6); }; });
    add("wide0", [](Case& c) { c.samples = 0; c.host = [] { glLineWidth(6); }; });
    // Keeps x >= 30 in the part's coordinates, since GL takes the plane through the current
    // modelview.
    add("hostclip", [](Case& c) { c.host = [] { const double p[] = {1, 0, 0, -30}; glClipPlane(GL_CLIP_PLANE0, p), glEnable(GL_CLIP_PLANE0); }; });
    // x becomes 80 - x: the part keeps its place but its triangles wind the other way.
    add("mirror", [](Case& c) { c.host = [] { glScalef(-1, 1, 1), glTranslatef(-80, 0, 0); }; });
    add("scaled", [](Case& c) { c.host = [] { glScalef(0.01f, 0.01f, 0.01f); }; c.view = {0.4f, 0.24f, 0.1f, 0.8f, -50, 30}; });
    const auto section = [](bool caps, bool wedge, bool second) { return [=](Host& h) { h.e->SetSectionPlane({0, 1, 0}, -24, true), h.e->SetSecondarySectionPlane({1, 0, 0}, -35, second), h.e->SetSectionParameters({0.9f, 0.3f, 0.3f}, 1, caps, wedge); }; };
    // A wedge without the second plane is left out, which makes 6 cases of 8.
    for (const bool caps : {false, true}) for (const bool second : {false, true}) for (const bool wedge : {false, true})
        if (second || !wedge) add(std::string("sec") + (caps ? "C" : "") + (second ? "2" : "1") + (wedge ? "W" : ""), [&](Case& c) { c.before = section(caps, wedge, second); });
    add("translucent", [](Case& c) { c.before = [](Host& h) { h.e->SetMeshColor(0.72f, 0.74f, 0.78f, 0.4f); }; c.host = [] { glEnable(GL_BLEND), glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA); }; });
    add("tool", [](Case& c) { c.before = [](Host& h) { h.Use(End(12), 6); h.Cut({20, 10, 30}, {20, 10, 22}); h.Go(); h.e->SetToolVisibility(true); }; });
    // With the range turned round the nearest point has the greatest depth, so GL_GREATER needs a
    // buffer cleared to 0; Frame had cleared it to 1.
    add("revall", [](Case& c) { c.host = [] { glDepthRange(1, 0), glDepthFunc(GL_GREATER), glClearDepth(0), glClear(GL_DEPTH_BUFFER_BIT); }; });
    add("range32f", [](Case& c) { c.depth = GL_DEPTH_COMPONENT32F; c.host = [] { glDepthRange(0.2, 0.5); }; });
    add("range32f0", [](Case& c) { c.samples = 0; c.depth = GL_DEPTH_COMPONENT32F; c.host = [] { glDepthRange(0.2, 0.5); }; });
    add("along", [&](Case& c) { eye(c, {50, 20, 24}, {55, 60, 14}, 70); c.near = 0.1f; c.before = [](Host& h) { h.e->SetSectionPlane({0, 0, 1}, 0, false); }; });
    add("along2", [&](Case& c) { eye(c, {30, -4, 24}, {60, -3, 14}, 80); c.near = 0.1f; });
    add("along3", [&](Case& c) { eye(c, {62, 20, 15}, {61, 40, 14}, 80); c.near = 0.1f; });
    add("along4", [&](Case& c) { eye(c, {82, 30, 24}, {79, 10, 15}, 80); c.near = 0.1f; });
    add("cube1", [&](Case& c) { eye(c, {30, -4, 24}, {60, -3, 14}, 80); c.near = 0.1f; });
    add("cube2", [&](Case& c) { eye(c, {40, 24, 24}, {75, 26, 14}, 80); c.near = 0.1f; });
    add("cube3", [&](Case& c) { eye(c, {40, -10, 30}, {30, 60, 10}, 90); c.near = 0.1f; });
    for (auto [n, e, a] : {std::tuple("q1", P{30, -4, 24}, P{60, -3, 14}), {"q2", P{62, 20, 15}, P{61, 40, 14}}, {"q3", P{50, 20, 24}, P{55, 60, 14}}, {"q4", P{82, 30, 24}, P{79, 10, 15}}, {"cubeq", P{30, -4, 24}, P{60, -3, 14}}})
        add(n, [&](Case& c) { eye(c, e, a, 80); c.near = 0.1f; c.before = [](Host& h) { h.e->SetMeshQuality(5); }; });
    add("many", [](Case& c) { c.W = 3840, c.H = 2160; });
    add("many0", [](Case& c) { c.W = 3840, c.H = 2160, c.samples = 0; });
    add("manyhd", [](Case& c) { c.W = 1264, c.H = 948; });
    for (float d : {0.3f, 0.6f, 1.f, 1.5f}) add("thintool" + std::to_string(int(10 * d)), [&](Case& c) { c.before = [=](Host& h) { h.Use(misc::MakeAutoPointer<cadcam::qdEndMill>(d, cadcam::MakeCylinderHolder(20, 10, kMetric), 60., 50., cadcam::MakeCylinderArbor(d, 5, kMetric), kMetric), 7); h.Cut({30, 5, 30}, {30, 5, 20.5f}); h.Go(); h.e->SetToolVisibility(true); }; });
    for (const int width : {1, 2, 3, 4, 5, 6, 8, 10}) add("wirefront" + std::to_string(width), [=](Case& c) { c.host = [=] { // a net of the host's before the part, drawn first
        glPushAttrib(GL_ALL_ATTRIB_BITS), glDisable(GL_LIGHTING), glColor3f(1, 0, 0), glLineWidth(width), glBegin(GL_LINES);
        for (int i = -20; i < 100; i += 10) glVertex3f(i, -20, 60), glVertex3f(i + 5, 100, 60), glVertex3f(-20, i, 60), glVertex3f(100, i + 4, 60);
        glEnd(), glPopAttrib(); }; });
    add("fins", [](Case& c) { c.view = {26, 20, 10, 50, -60, 20}; });
    add("fins2", [](Case& c) { c.view = {26, 20, 10, 60, -75, 50}; });
    add("fins3", [](Case& c) { c.view = {26, 20, 10, 90, -70, 10}; });
    add("frames", [](Case& c) { c.W = 400, c.H = 300; });
    add("uhd", [](Case& c) { c.W = 3840, c.H = 2160; });
    add("uhd0", [](Case& c) { c.W = 3840, c.H = 2160, c.samples = 0; });
    for (const auto& [name, c] : all)
    {
        bool wanted = count == 2;
        for (int i = 2; i < count; ++i) wanted = wanted || name == words[i];
        if (!wanted) continue;
        for (const bool field : {true, false})
        {
            Host h;
            // COARSE replaces the step for both kinds. Otherwise the field's step is half the
            // block's, and the fins cases, whose thinnest fin is 0.2, get finer steps than the
            // rest.
            field ? h.Field(std::getenv("COARSE") ? std::atof(std::getenv("COARSE")) : name.starts_with("fins") ? 0.1f : 0.25f, {80, 48, 20}) : h.Block(std::getenv("COARSE") ? std::atof(std::getenv("COARSE")) : name.starts_with("fins") ? 0.2f : 0.5f, {80, 48, 20});
            // The flags come first, as Part reads them; before comes last, as it works on the
            // finished part and may cut on, as in tool.
            many = name.starts_with("many"), fins = name.starts_with("fins"), uncut = name.starts_with("cube"), Part(h), c.before(h);
            const std::string n = name + (field ? "-f" : "-b");
            std::printf("%s\n", n.c_str());
            // Puts the name out even if the case then crashes.
            std::fflush(stdout);
            Frame(*h.e, c, std::string(words[1]) + "/" + n + ".png", name == "frames" ? 3000 : name.starts_with("uhd") || name.starts_with("many") ? 12 : 1);
        }
    }
}
