// turned FIRST COUNT [v] | turned one SEED : random turned bars with bevels and threads, drawn after each move and anew.
#define main judge_main
#include "../judgeVb/frame.inc"
#undef main
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <random>
#include <set>
#include <unistd.h>
#include <sys/wait.h>
using VerifierUtil::qdvRenderTriangle; using VerifierUtil::qdvRenderLine;
// Turns, threads and drills a random bar and checks its picture. Run picks the bar and its steps
// from the seed and renders into one R after each step, so that R holds the sum of the updates. At
// the end that picture must equal one drawn afresh into an empty R, hold no NaN, and enclose about
// the volume the engine reports. main runs the seeds one after another in child processes.
struct R : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override { t.erase(g); }
    void UpdateTriangles(std::uint32_t g, const qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[g].assign(a, a + n); }
    void UpdateLines(std::uint32_t g, const qdvRenderLine* a, std::size_t n) override {}
    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> t;
};
using Tri = std::array<float, 21>;
std::vector<Tri> All(const R& r)
{
    std::vector<Tri> v;
    for (auto& [g, all] : r.t) for (auto& q : all)
    {
        Tri t; int k = 0;
        // Adding 0.f turns -0 into +0. The two compare equal, but their bytes in a dump would
        // differ.
        for (auto& p : q.positions) { t[k++] = p.x + 0.f; t[k++] = p.y + 0.f; t[k++] = p.z + 0.f; }
        for (auto& p : q.normals) { t[k++] = p.x + 0.f; t[k++] = p.y + 0.f; t[k++] = p.z + 0.f; }
        t[18] = q.colors[0].red; t[19] = q.colors[0].green; t[20] = q.colors[0].blue; v.push_back(t);
    }
    std::ranges::sort(v); return v;
}
double Volume(const std::vector<Tri>& t, float& far, int& nan)
{
    double v = 0; far = 0; nan = 0;
    for (auto& q : t)
    {
        for (int i = 0; i < 18; ++i) nan += !std::isfinite(q[i]);
        // std::max keeps far when the other value is NaN, as a comparison with NaN is false.
        for (int i = 0; i < 9; ++i) far = std::max(far, std::abs(q[i]));
        using D = cadcam::qdTPoint3d<double>; D a(q[0], q[1], q[2]), b(q[3], q[4], q[5]), c(q[6], q[7], q[8]);
        // One sixth of the triple product is the signed volume between the triangle and the
        // origin. The parts outside the body cancel only if the surface is closed and its
        // triangles wind alike.
        v += Dot(a, Cross(b, c)) / 6;
    }
    return v;
}
struct Case { int axis; float nails, radius, length, pitch, depth; std::vector<std::pair<float, float>> bevel; float from, to, tr; int more; float flat; bool left; };
// Round values and ones just beside them make surfaces meet exactly or almost. Two numbers are
// drawn from g each time, and a further draw anywhere would change what follows for the same seed.
float Round(std::mt19937& g, float lo, float hi) { float v = lo + (hi - lo) * (g() % 1000) / 1000.f; switch (g() % 4) { case 0: return v; case 1: return std::round(v * 4) / 4; case 2: return std::round(v * 4) / 4 + 1e-5f; default: return std::round(v * 10) / 10; } }
int Run(unsigned seed, bool loud)
{
    std::mt19937 g(seed); auto rnd = [&](float lo, float hi) { return Round(g, lo, hi); };
    Host h; auto& e = *h.e;
    // Without AXIS two bars in three lie along z: half at once, and a third of the rest. With AXIS
    // set g is not asked, so the same seed gives another bar.
    const int axis = std::getenv("AXIS") ? std::atoi(std::getenv("AXIS")) : g() % 6 < 3 ? 2 : g() % 3; const float nails = std::vector<float>{0.2f, 0.25f, 0.3f, 0.4f, 0.5f}[g() % 5];
    // The lower limits matter because Round can turn 0.05 into 0, and a bar needs some size.
    const float radius = std::getenv("TINY") ? std::max(0.05f, rnd(0.05f, 1.7f)) : rnd(2, 9), length = std::getenv("TINY") ? std::max(0.1f, rnd(0.1f, 3)) : rnd(6, 20);
    h.Model(VerifierUtil::QDV_FM_DEXELBLOCK, nails);
    const P way = axis == 2 ? P{0, 0, 1} : axis == 0 ? P{1, 0, 0} : P{0, 1, 0};
    const P base = g() % 4 == 0 ? P{rnd(-3, 3), rnd(-3, 3), rnd(-3, 3)} : P{};
    e.SetStockCylinder(length, radius, base, way, {}, {});
    // For x and y the spindle axis has to be named. Along z one run in five names it and the
    // others rely on the default.
    if (axis != 2 || g() % 5 == 0) e.SetStockSpindleAxis(axis == 2 ? VerifierUtil::StockSpindleAxis(2) : axis == 0 ? VerifierUtil::StockSpindleAxis(0) : VerifierUtil::StockSpindleAxis(1));
    // a frame that turns z into the axis
    const Q q = axis == 2 ? Q{} : Q::FromDirection(way);
    const Q back = Q::FromDirection({1, 0, 0}, 180);
    // Takes a radius and a height along the bar to a point. For x the radius points to -z and for
    // y to x, as a turn of z into the axis would carry it. base is not added.
    auto at = [&](float r, float z) { P p = axis == 2 ? P{r, 0, z} : axis == 0 ? P{z, 0, -r} : P{r, z, 0}; return p; };
    auto frame = [&](float r, float z, bool turned) { if (axis == 2) return F{{r, 0, z}, turned ? back : Q{}}; return F{at(r, z), q}; };
    R r; int bad = 0; int op = 1; std::vector<std::vector<Tri>> pictures;
    auto draw = [&](const char* what) { e.Render(&r); if (loud) std::printf("  %s\n", what), std::fflush(stdout); };
    // The whole path is cut before the picture is drawn once.
    auto turn = [&](std::vector<std::pair<float, float>> p) { for (std::size_t i = 1; i < p.size(); ++i) { e.Cut(frame(p[i - 1].first, p[i - 1].second, true), frame(p[i].first, p[i].second, true)); if (loud) std::printf("  turn %g %g to %g %g\n", p[i - 1].first, p[i - 1].second, p[i].first, p[i].second); } draw("turned"); };
    auto form = [&](double d, double flat) { return Vee(d, flat); };
    const int steps = (std::getenv("FULL") ? 2 : 1) + g() % 4;
    if (loud) std::printf("axis %d nails %g radius %g length %g base %g %g %g\n", axis, nails, radius, length, base.x, base.y, base.z);
    for (int s = 0; s < steps; ++s)
    {
        // FULL makes the first step a bevel, kind 0, and the second a thread, kind 3, both at the
        // bar's end. Otherwise bevels, threads and drills come 3 : 4 : 1.
        const int kind = std::getenv("FULL") && s < 2 ? 3 * s : g() % 8; const bool full = std::getenv("FULL") && s < 2;
        if (kind < 3) // bevel
        {
            const float angles[]{45, 30, 60, 90, 0.1f, 89.9f, 15, 5}; const float a = angles[g() % 8] * kPi / 180, c = rnd(0.05f, 2);
            e.SetTool(Diamond(g() % 2 ? 0.4 : 0.02), op++);
            const float z = full ? length : rnd(0, length), R0 = full ? std::max(0.f, radius - c * std::sin(a)) : rnd(0, radius);
            // The first cut is a straight line through (R0, z), and a is its angle to the axis.
            // With R0 5, z 10, c 1 and 45 degrees it runs from (4.29, 10.71) to (7.83, 7.17). Then
            // the tool leaves sideways, beyond the bar's radius.
            turn({{R0 - c * std::sin(a) , z + c * std::cos(a)}, {R0 + 4 * std::sin(a), z - 4 * std::cos(a)}, {radius + 4, z - 4 * std::cos(a)}});
        }
        else if (kind < 7)
        {
            const float pitches[]{0.5f, 1, 1.5f, 1.058f, 2, 3, 0.25f, 20}; const float pitch = pitches[g() % 8], depth = 0.61f * std::min(pitch, 4.f);
            e.SetTool(form(depth + (g() % 3 ? 0.1 : 0), g() % 3 ? 0.06 : 0.3), op++);
            // Three threads in four go to 0.9 of their depth, the others from just above the
            // surface to twice as deep. One in six has no length, and some are a single pitch
            // long.
            const float R0 = radius - depth * (g() % 4 ? 0.9f : rnd(-0.2f, 2)), from = full || g() % 2 ? length + pitch * 2 : rnd(0, length), to = g() % 6 == 0 ? from : g() % 3 ? rnd(-3, length) : from - pitch;
            if (loud) std::printf("  thread radius %g from %g to %g pitch %g depth %g\n", R0, from, to, pitch, depth), std::fflush(stdout);
            // One thread in eight is tapered, ending up to 1 nearer the axis.
            if (g() % 8 == 0) e.ThreadCut(frame(R0, from, false), frame(R0 - rnd(0, 1), to, false), pitch, rnd(0, 1), g() % 2);
            else e.ThreadCut(frame(R0, from, false), frame(R0, to, false), pitch, 0, true);
            draw("threaded");
        }
        else
        {
            // The drill starts 5 beyond the end and goes down the axis, through the bar if it ends
            // below 0.
            e.SetTool(Drill(rnd(1, radius), 118), op++); const P a = at(0, length + 5), b = at(0, rnd(-2, length));
            e.Cut({a, q}, {b, q}); draw("drilled");
        }
        if (std::getenv("MESH")) {}
    }
    auto followed = All(r); float far, far2; int nan, nan2; double v = Volume(followed, far, nan);
    // s starts empty, so it holds only what this one Render sends.
    e.ForceRedraw(); R s; e.Render(&s); auto anew = All(s); double w = Volume(anew, far2, nan2); const float own = e.GetCurrentStockVolume();
    // The layout, nails and then the sorted triangles, is what disp.cpp reads. The directory must
    // exist.
    if (const char* d = std::getenv("DUMP")) { FILE* f = std::fopen((std::string(d) + "/" + std::to_string(seed)).c_str(), "wb"); std::fwrite(&nails, 4, 1, f); std::fwrite(anew.data(), sizeof(Tri), anew.size(), f); std::fclose(f); }
    // PIC needs VIEW beside it, with up to six numbers. Those left out keep the values of h.view.
    if (const char* d = std::getenv("PIC")) { Canvas canvas; View v = h.view; std::sscanf(std::getenv("VIEW"), "%f,%f,%f,%f,%f,%f", &v.x, &v.y, &v.z, &v.extent, &v.tilt, &v.turn); e.SetToolVisibility(false); canvas.Draw(e, v, d); }
    // Both ends and the side of the uncut bar. Radius 5 and length 10 give 471, so with nails of
    // 0.25 the volume may be off by 7.1.
    const double area = 2 * kPi * radius * (radius + length);
    // set_difference needs sorted lists, which All returns. A NaN equals nothing, so a single one
    // also makes the pictures differ.
    if (followed != anew) { ++bad; std::vector<Tri> x, y; std::ranges::set_difference(followed, anew, std::back_inserter(x)); std::ranges::set_difference(anew, followed, std::back_inserter(y)); std::printf("%u: followed differs from anew: %zu %zu of %zu\n", seed, x.size(), y.size(), anew.size()); if (loud && !x.empty()) { for (float f : x[0]) std::printf("%g ", f); std::puts(""); } }
    if (nan || nan2) ++bad, std::printf("%u: %d NaN\n", seed, nan + nan2);
    if (std::abs(w - own) > 0.06 * nails * area) ++bad, std::printf("%u: volume %g instead of %g (%.3f nails of its area)\n", seed, w, own, (w - own) / nails / area);
    if (loud) std::printf("%zu triangles, volume %g, stock %g (%.4f)\n", anew.size(), w, own, (w - own) / nails / area);
    std::fflush(stdout); return bad;
}
int main(int n, char** a)
{
    // A single seed runs without a child or a time limit, and the number of failed checks becomes
    // the exit code.
    if (std::string(a[1]) == "one") return Run(strtoul(a[2], 0, 10), true);
    const unsigned first = strtoul(a[1], 0, 10), count = strtoul(a[2], 0, 10);
    for (unsigned s = first; s < first + count; ++s)
    {
        const auto start = std::chrono::steady_clock::now();
        // The parent flushes whatever it prints before the next fork, or the child would inherit
        // the text in its buffer. An exception of another type ends the child by a signal, which
        // is reported below.
        if (const pid_t p = fork(); p == 0) { alarm(40); int r = 0; try { r = Run(s, false); } catch (const misc::qdException& x) { std::printf("%u: %s\n", s, x.GetFullMessage().ToUtf8().c_str()); std::fflush(stdout); } _exit(0); }
        else { int st; waitpid(p, &st, 0); if (WIFSIGNALED(st)) std::printf("%u: signal %d\n", s, WTERMSIG(st)), std::fflush(stdout); }
        const double t = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(); if (t > 8) std::printf("%u: %.1f s\n", s, t), std::fflush(stdout);
    }
}
