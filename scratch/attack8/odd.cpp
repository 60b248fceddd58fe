// odd FIRST COUNT: degenerate stocks (thin, coarse, far away) on all models; pictures, gouges, engagement, restore points, saving; tells NaN, crashes, time-outs
#define main judge_main
#include "../judgeVb/frame.inc"
#undef main
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/meshes/MeshTesting.h"
#include <random>
#include <thread>
#include <sys/wait.h>
#include <unistd.h>
// Random jobs on extreme stocks are run one per forked child, and trouble is told by seed. Run
// picks the model, nail size, stock and tools, then mixes cuts with rendering, restore points,
// gouge lists and saving and loading. The renderer counts coordinates that are not finite, and Run
// adds bad gouge values and volumes to the same counter. The parent reports children ended by a
// signal and cases that take over ten seconds.
struct R : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t) override {}
    // One test covers three numbers, as a NaN or an infinity in any of them makes the sum not
    // finite.
    void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { for (std::size_t i = 0; i < n; ++i) for (int k = 0; k < 3; ++k) for (auto* p : {&a[i].positions[k], &a[i].normals[k]}) nan += !std::isfinite(p->x + p->y + p->z); t += n; }
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine* a, std::size_t n) override { for (std::size_t i = 0; i < n; ++i) nan += !std::isfinite(a[i].start.x + a[i].start.y + a[i].start.z + a[i].end.x + a[i].end.y + a[i].end.z); l += n; }
    std::size_t t = 0, l = 0, nan = 0;
};
// Global, so that the handler in main can still name the stock after an exception has left Run.
std::string what;
void Run(unsigned seed, bool loud)
{
    std::mt19937 g(seed); auto pick = [&](std::vector<float> v) { return v[g() % v.size()]; };
    // Repeated entries are weights: half of the draws leave the stock at the origin.
    const int model = 1 + g() % 3; const float off = pick({0, 0, 0, 0, 1000, 1e5f, 1e6f, -3333.333f}), nails = pick({0.5f, 1, 1, 0.3f, 5, 40, 1000});
    // Sides scale with the nails, but by 2 at most. With nails of 1000 the longest side is 40, far
    // less than one nail; with 0.3 the shortest is 0.003.
    const P size{pick({0.01f, 0.5f, 1, 3, 10, 20}) * std::min(nails, 2.f), pick({0.01f, 0.5f, 1, 3, 10, 20}) * std::min(nails, 2.f), pick({0.01f, 0.5f, 1, 3, 10, 20}) * std::min(nails, 2.f)};
    // Half of the time z stays at 0 while x and y are moved away.
    const P low{off, off, g() % 2 ? 0 : off};
    char t[200]; std::snprintf(t, 200, "model %d nails %g size %g %g %g at %g %g %g", model, nails, size.x, size.y, size.z, low.x, low.y, low.z); what = t; if (loud) std::puts(t), std::fflush(stdout);
    Host h; auto& e = *h.e; h.Model(static_cast<VerifierUtil::WorkpieceRepresentations>(model), nails);
    e.SetStockCube(low, low + size, low, low);
    // The number is drawn before the model is looked at, so all models use up the same amount of
    // the sequence here.
    if (g() % 5 == 0 && model == 3) e.SetStockCylinder(size.z, std::max(size.x, size.y) / 2, low, {0, 0, 1}, {}, {});
    // The target is the middle of the stock, from 20% to 80% of each side.
    if (g() % 3 == 0) e.SetTarget(misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>(low + size * 0.2f, low + size * 0.8f)), g() % 2);
    R r; std::vector<misc::qdstring> points;
    const int n = 4 + g() % 8;
    for (int i = 0; i < n; ++i)
    {
        // The diameter follows the larger of the x and y sides, but that side counts as 0.1 at
        // least.
        const float d = std::max({size.x, size.y, 0.1f}) * pick({0.05f, 0.3f, 0.5f, 1, 3});
        // Factors 0 and 1 lie on the stock's faces, others outside it, and 0.5001 next to 0.5
        // gives positions that nearly coincide.
        auto place = [&] { return low + P{size.x * pick({-1, 0, 0.25f, 0.5f, 0.5001f, 1, 2}), size.y * pick({-1, 0, 0.25f, 0.5f, 0.5001f, 1, 2}), size.z * pick({-0.5f, 0, 0.5f, 0.5f, 0.9f, 1})}; };
        // One cut in six gets equal ends, a move of no length.
        const P a = place(), b = g() % 6 ? place() : a;
        if (loud) std::printf("  d %g from %g %g %g to %g %g %g\n", d, a.x, a.y, a.z, b.x, b.y, b.z), std::fflush(stdout);
        switch (g() % 4) { case 0: e.SetTool(Ball(d), i); break; case 1: e.SetTool(Cone(d / 5, 45, d), i); break; default: e.SetTool(End(d), i); }
        // A refused cut does not end the job: the steps after it go on with the engine as the
        // exception left it.
        try { switch (g() % 6)
        {
        // The centre is midway between the ends, which makes a half circle. Ends with the same x
        // and y are skipped, since the radius would be zero.
        case 0: if (a.x != b.x || a.y != b.y) e.CircularCut({a, {}}, {{b.x, b.y, a.z}, {}}, (a + P{b.x, b.y, a.z}) / 2, {0, 0, 1}); break;
        // Models other than 3 fall through to the straight cut.
        case 1: if (model == 3) { e.SetTool(Vee(d / 4, 0.05), i); e.ThreadCut({{low.x + size.x / 2, low.y, low.z + size.z}, {}}, {{low.x + size.x / 2, low.y, low.z}, {}}, std::max(0.1f, size.z / 3), 0, true); break; } [[fallthrough]];
        default: e.Cut({a, {}}, {b, {}});
        } } catch (const misc::qdException& x) { if (loud) std::printf("%s\n", x.GetFullMessage().ToUtf8().c_str()); }
        if (g() % 2) e.Render(&r);
        if (g() % 4 == 0 && model != 1) points.push_back(e.GetExperimentalMethods().CreateRestorePoint());
        // The name is copied first because the assignment destroys the list it came from. Other
        // points are dropped after a restore.
        if (g() % 6 == 0 && !points.empty()) { const auto p = points[g() % points.size()]; e.GetExperimentalMethods().Restore(p); points = {p}; }
        if (g() % 4 == 0) { for (auto& x : e.GetGougeList()) r.nan += !std::isfinite(x.deviation + x.x + x.y + x.z); e.GetExcessList(); }
        // The stream must be rewound before it is loaded. Points made before the load are
        // forgotten and not restored later.
        if (g() % 8 == 0) { misc::qdMemoryIOStream s; e.SaveSimulation(s, nullptr); s.SetPosition(0); e.LoadSimulation(s, nullptr); points.clear(); }
        if (g() % 8 == 0) { r.nan += !std::isfinite(e.GetCurrentStockVolume()) || e.GetCurrentStockVolume() < 0; }
    }
    // A forced full redraw sends the final state through the same checks, even if no step rendered
    // it.
    e.ForceRedraw(); e.Render(&r); if (loud) std::printf("  %zu triangles %zu lines\n", r.t, r.l);
    if (r.nan) std::printf("%u: %zu bad numbers (%s)\n", seed, r.nan, t);
}
int main(int n, char** a)
{
    const unsigned first = strtoul(a[1], 0, 10), count = strtoul(a[2], 0, 10);
    for (unsigned s = first; s < first + count; ++s)
    {
        const auto start = std::chrono::steady_clock::now();
        // A third argument of any kind turns on the loud log, which shows the last step before a
        // crash.
        if (const pid_t p = fork(); p == 0) { alarm(60); try { Run(s, n > 3); } catch (const misc::qdException& x) { std::printf("%u: %s (%s)\n", s, x.GetFullMessage().ToUtf8().c_str(), what.c_str()); } std::fflush(stdout); _exit(0); }
        else { int st; waitpid(p, &st, 0); if (WIFSIGNALED(st)) std::printf("%u: signal %d\n", s, WTERMSIG(st)), std::fflush(stdout); }
        // This is wall time and includes the fork and the wait.
        const double t = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(); if (t > 10) std::printf("%u: %.1f s\n", s, t), std::fflush(stdout);
    }
    std::puts("done");
}
