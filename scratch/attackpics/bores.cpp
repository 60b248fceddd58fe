// turned FIRST COUNT [v] | turned one SEED : random turned bars with bevels and threads, drawn after each move and anew.
#define main judge_main
#include "../judgeVb/frame.inc"
#undef main
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <random>
#include <set>
#include <unistd.h>
#include <sys/wait.h>
using VerifierUtil::qdvRenderTriangle; using VerifierUtil::qdvRenderLine;
// Mills a bore, a bevel and one to three threads into a block, chosen by a seed, and checks the
// picture. Run renders into one R after each move, so that R holds what a viewer who only follows
// updates would show: a group sent again replaces its old triangles, a deleted one goes. That
// picture must equal a second one drawn afresh, and the volume the second encloses must match the
// engine's own. main gives each seed a child process.
struct R : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override { t.erase(g); }
    void UpdateTriangles(std::uint32_t g, const qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[g].assign(a, a + n); }
    void UpdateLines(std::uint32_t g, const qdvRenderLine* a, std::size_t n) override {}
    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> t;
};
using Tri = std::array<float, 21>;
// Group numbers are dropped and the list is sorted, so the same triangles compare equal however
// they were grouped. The order of corners within a triangle still counts.
std::vector<Tri> All(const R& r)
{
    std::vector<Tri> v;
    for (auto& [g, all] : r.t) for (auto& q : all)
    {
        Tri t; int k = 0;
        for (auto& p : q.positions) { t[k++] = p.x + 0.f; t[k++] = p.y + 0.f; t[k++] = p.z + 0.f; }
        for (auto& p : q.normals) { t[k++] = p.x + 0.f; t[k++] = p.y + 0.f; t[k++] = p.z + 0.f; }
        t[18] = q.colors[0].red; t[19] = q.colors[0].green; t[20] = q.colors[0].blue; v.push_back(t);
    }
    std::ranges::sort(v); return v;
}
// Sums the signed tetrahedra between the origin and the triangles, which is a volume only if the
// surface is closed and winds outwards. The corners (1,0,0), (0,1,0), (0,0,1) add 1/6. Infinite
// values count as nan too.
double Volume(const std::vector<Tri>& t, float& far, int& nan)
{
    double v = 0; far = 0; nan = 0;
    for (auto& q : t)
    {
        for (int i = 0; i < 18; ++i) nan += !std::isfinite(q[i]);
        for (int i = 0; i < 9; ++i) far = std::max(far, std::abs(q[i]));
        using D = cadcam::qdTPoint3d<double>; D a(q[0], q[1], q[2]), b(q[3], q[4], q[5]), c(q[6], q[7], q[8]);
        v += Dot(a, Cross(b, c)) / 6;
    }
    return v;
}
#include "shaped.inc"
Tool Teeth(double d, double pitch, int n = 1)
{
    const double r = d / 2, in = r - 0.75 * pitch; std::vector<P2> p{{0, 0}, {in, 0}};
    for (int i = 0; i < n; ++i) p.push_back({r, (i + 0.433) * pitch}), p.push_back({r, (i + 0.558) * pitch}), p.push_back({in, (i + 0.991) * pitch});
    p.push_back({in, 50}), p.push_back({0, 50}); return Shaped(p);
}
struct Case { int axis; float nails, radius, length, pitch, depth; std::vector<std::pair<float, float>> bevel; float from, to, tr; int more; float flat; bool left; };
// Picks a plain value, a quarter, a hair above a quarter, or a tenth: 8.238 gives 8.238, 8.25,
// 8.25001 or 8.2. Rounding can leave the range, as 0.05 may become 0.
float Round(std::mt19937& g, float lo, float hi) { float v = lo + (hi - lo) * (g() % 1000) / 1000.f; switch (g() % 4) { case 0: return v; case 1: return std::round(v * 4) / 4; case 2: return std::round(v * 4) / 4 + 1e-5f; default: return std::round(v * 10) / 10; } }
int Run(unsigned seed, bool loud)
{
    std::mt19937 g(seed); auto rnd = [&](float lo, float hi) { return Round(g, lo, hi); };
    Host h; auto& e = *h.e; const float nails = std::vector<float>{0.2f, 0.25f, 0.3f, 0.4f, 0.5f}[g() % 5]; const float size = 20, top = rnd(6, 12);
    h.Block(nails, {size, size, top}); R r; int bad = 0, op = 1; auto draw = [&] { e.Render(&r); };
    const float x = rnd(8, 12), y = g() % 2 ? 10 : rnd(8, 12), R0 = rnd(1.5f, 6); const float radius = 5, length = 20;
    if (loud) std::printf("nails %g top %g bore %g at %g %g\n", nails, top, R0, x, y);
    if (g() % 5) e.SetTool(End(2 * R0), op++), e.Cut({{x, y, 30}, {}}, {{x, y, g() % 2 ? -1 : rnd(0, top)}, {}}), draw();
    // The cone's tip goes so deep that its radius at the top face is R0 + c. With R0 3, c 1 and 45
    // degrees it stops 4 below the top and meets the bore's wall 1 below it.
    if (g() % 4) { const float angles[]{45, 30, 60, 89, 1, 15}; const float angle = angles[g() % 6], c = rnd(0.05f, 2.5f); const float tan = std::tan(angle * kPi / 180); e.SetTool(Cone(0, angle, 2 * (R0 + c + 1)), op++); const float z = top - (R0 + c) / tan; if (loud) std::printf("bevel %g of %g\n", c, angle); e.Cut({{x, y, 40}, {}}, {{x, y, z}, {}}), draw(); }
    const int steps = 1 + g() % 3;
    for (int s = 0; s < steps; ++s)
    {
        const float pitches[]{0.5f, 1, 1.5f, 1.75f, 2, 3, 0, -1.5f}; const float pitch = pitches[g() % 8], p = std::max(0.5f, std::abs(pitch)), d = std::min(1.5f * R0, 8.f), depth = 0.6f * p;
        // way is the radius of the mill's path, chosen so that the teeth reach R0 + depth. With R0
        // 4 and pitch 1 the mill is 6 wide, depth is 0.6 and way is 1.6, so they reach 4.6.
        const float turns[]{1, 1, 2, 5, 0.25f, 1.02f, 0.001f, -1}; const float n = turns[g() % 8], z = g() % 3 ? top - rnd(0, 4) : top - p * (g() % 3), way = (R0 + depth * (g() % 4 ? 1 : rnd(-0.5f, 1.5f))) - d / 2;
        e.SetTool(Teeth(d, p, 8), op++); const float a = g() % 2 ? 0 : rnd(0, 6);
        if (loud) std::printf("thread pitch %g turns %g from z %g on radius %g, mill %g, angle %g\n", pitch, n, z, way, d, a), std::fflush(stdout);
        // The rise goes with the turns: two turns of pitch 1.5 are 720 degrees and 3 up. Pitch 0
        // mills a flat ring.
        e.CircularSweepCut({{x + way * std::cos(a), y + way * std::sin(a), z}, {}}, 360 * n, {x, y, z}, {0, 0, 1}, pitch * n, 0); draw();
    }
    auto followed = All(r); float far, far2; int nan, nan2; double v = Volume(followed, far, nan);
    e.ForceRedraw(); R s; e.Render(&s); auto anew = All(s); double w = Volume(anew, far2, nan2); const float own = e.GetCurrentStockVolume();
    if (const char* d = std::getenv("DUMP")) { FILE* f = std::fopen((std::string(d) + "/" + std::to_string(seed)).c_str(), "wb"); std::fwrite(&nails, 4, 1, f); std::fwrite(anew.data(), sizeof(Tri), anew.size(), f); std::fclose(f); }
    if (const char* d = std::getenv("PIC")) { Canvas canvas; View v = h.view; std::sscanf(std::getenv("VIEW"), "%f,%f,%f,%f,%f,%f", &v.x, &v.y, &v.z, &v.extent, &v.tilt, &v.turn); e.SetToolVisibility(false); canvas.Draw(e, v, d); }
    const double area = 1200;
    if (followed != anew) { ++bad; std::vector<Tri> x, y; std::ranges::set_difference(followed, anew, std::back_inserter(x)); std::ranges::set_difference(anew, followed, std::back_inserter(y)); std::printf("%u: followed differs from anew: %zu %zu of %zu\n", seed, x.size(), y.size(), anew.size()); if (loud && !x.empty()) { for (float f : x[0]) std::printf("%g ", f); std::puts(""); } }
    if (nan || nan2) ++bad, std::printf("%u: %d NaN\n", seed, nan + nan2);
    // The limit is a mean shift of the surface by 0.06 nails, with area as a fixed round figure:
    // 18 cubic units for nails of 0.25.
    if (std::abs(w - own) > 0.06 * nails * area) ++bad, std::printf("%u: volume %g instead of %g (%.3f nails of its area)\n", seed, w, own, (w - own) / nails / area);
    if (loud) std::printf("%zu triangles, volume %g, stock %g (%.4f)\n", anew.size(), w, own, (w - own) / nails / area);
    std::fflush(stdout); return bad;
}
int main(int n, char** a)
{
    if (std::string(a[1]) == "one") return Run(strtoul(a[2], 0, 10), true);
    const unsigned first = strtoul(a[1], 0, 10), count = strtoul(a[2], 0, 10);
    for (unsigned s = first; s < first + count; ++s)
    {
        const auto start = std::chrono::steady_clock::now();
        // The child ends with _exit, which flushes no stdio buffers, so Run and the handler flush
        // themselves. A hang ends after 40 seconds by SIGALRM and is reported as a signal.
        if (const pid_t p = fork(); p == 0) { alarm(40); int r = 0; try { r = Run(s, false); } catch (const misc::qdException& x) { std::printf("%u: %s\n", s, x.GetFullMessage().ToUtf8().c_str()); std::fflush(stdout); } _exit(0); }
        else { int st; waitpid(p, &st, 0); if (WIFSIGNALED(st)) std::printf("%u: signal %d\n", s, WTERMSIG(st)), std::fflush(stdout); }
        const double t = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(); if (t > 8) std::printf("%u: %.1f s\n", s, t), std::fflush(stdout);
    }
}
