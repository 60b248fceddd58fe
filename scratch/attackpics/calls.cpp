// calls MODEL NAILS FIRST COUNT [one]: random calls drawn after each, against an engine that draws once, and one that never did what was undone.
#include "tests/api/MillingHost.h"
#include "tools/mills/qdBullMill.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
#include <string>
#include <unistd.h>
#include <vector>
#include <sys/wait.h>
using H = MillingHost; using P = H::Point;
using VerifierUtil::qdvRenderTriangle; using VerifierUtil::qdvRenderLine;
using Tri = std::array<float, 21>;
// Checks that an engine drawn after each call ends with the same picture as one drawn once, and as
// one that never made the cuts that were undone. Program turns a seed into a list of calls, Draw
// plays such a list on a new engine and collects the picture in an R, and Differ compares two of
// these. With a further argument main shortens a failing list before printing it. Each seed runs
// in its own child process.
struct R : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override { t.erase(g); l.erase(g); }
    void UpdateTriangles(std::uint32_t g, const qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[g].assign(a, a + n); }
    void UpdateLines(std::uint32_t g, const qdvRenderLine* a, std::size_t n) override { l[g].assign(a, a + n); }
    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> t; std::map<std::uint32_t, std::vector<qdvRenderLine>> l;
};
std::vector<Tri> All(const R& r)
{
    std::vector<Tri> v;
    for (auto& [g, all] : r.t) for (auto& q : all)
    {
        Tri t; int k = 0;
        for (auto& p : q.positions) { t[k++] = p.x + 0.f; t[k++] = p.y + 0.f; t[k++] = p.z + 0.f; }
        // Normals are rounded to steps of 0.02, so 0.7071 becomes 0.7 and tiny differences in
        // shading do not count. Positions are compared exactly.
        for (auto& p : q.normals) { for (float c : {p.x, p.y, p.z}) t[k++] = std::round(c * 50) / 50 + 0.f; }
        t[18] = q.colors[0].red; t[19] = q.colors[0].green; t[20] = q.colors[0].blue; v.push_back(t);
    }
    // Lines share the list with the triangles. The 9999 in front marks them, and sorts them behind
    // triangles whose first x is smaller.
    for (auto& [g, all] : r.l) for (auto& q : all) { Tri t{}; t[0] = 9999; int k = 1; for (auto& p : {q.start, q.end}) t[k++] = p.x + 0.f, t[k++] = p.y + 0.f, t[k++] = p.z + 0.f; v.push_back(t); }
    std::ranges::sort(v); return v;
}
// number depends on kind: the restore point for 's' and 'u', the factor for 'f', the plane's
// distance for 'p'. 'i' and 'f' use a and b as the corners of a box, 'p' uses a as its normal.
struct Op { char kind; int tool; P a, b; int number; };
// main sets model and nails before it forks, so the children inherit them.
static VerifierUtil::WorkpieceRepresentations model; static float nails; static const P kStock{24, 20, 10}; static unsigned allow = ~0u;
H::Tool Make(int t)
{
    switch (t)
    {
    case 0: return H::MakeEndMill(8, 30);
    case 1: return H::MakeBallMill(6);
    case 2: return H::MakeEndMill(0.5, 30);
    case 3: return misc::MakeAutoPointer<cadcam::qdBullMill>(8, cadcam::MakeCylinderHolder(50, 30, H::kMetric), 80, 60, cadcam::MakeCylinderArbor(8, 4, H::kMetric), 2, cadcam::qdBullMill::Shoulder(8, 60, H::kMetric), H::kMetric);
    case 4: return H::MakeEndMill(60, 30);
    default: return H::MakeBallMill(2);
    }
}
// The list depends on the seed and also on model, ZOOM and REFINE, so a failure repeats only with
// the same settings. A step that fits no branch adds nothing, so a list may be shorter than n.
std::vector<Op> Program(unsigned seed)
{
    std::mt19937 g(seed); auto rnd = [&](float lo, float hi) { float v = lo + (hi - lo) * (g() % 1000) / 1000.f; switch (g() % 3) { case 0: return v; case 1: return std::round(v); default: return std::round(v * 2) / 2 + 1e-5f * (g() % 3); } };
    std::vector<Op> o; P at{4, 4, 8}; int points = 0; int tool = 0; bool zoomed = false;
    const int n = 12 + g() % 20;
    for (int i = 0; i < n; ++i)
    {
        const int k = g() % 24;
        if (k < 14)
        {
            if (g() % 3 == 0) tool = g() % 40 == 0 ? 4 : std::array{0, 1, 2, 3, 5}[g() % 5];
            // Half the moves go on from where the last one ended. One in eight has no length, and
            // others may end up to 3 outside the stock.
            P a = g() % 2 ? at : P{rnd(0, 24), rnd(0, 20), rnd(7, 10)}, b = g() % 8 == 0 ? a : P{rnd(-3, 27), rnd(-3, 23), g() % 3 ? a.z : rnd(6, 10)};
            // An arc needs ends more than 1 apart, as Draw takes half their distance for its
            // radius.
            o.push_back({g() % 10 == 0 ? 'r' : g() % 6 == 0 && Length(b - a) > 1 ? 'a' : 'c', tool, a, b}); at = b;
        }
        else if (k < 17 && !zoomed && model != 1) o.push_back({'s', 0, {}, {}, points++});
        else if (k < 20 && points) { const int p = g() % points; o.push_back({'u', 0, {}, {}, p}); points = p + 1; }
        else if (k == 20 && std::getenv("ZOOM")) o.push_back({zoomed ? 'o' : 'i', 0, {6, 5, 0}, {15, 14, 10}}), zoomed = !zoomed;
        else if (k == 21 && std::getenv("REFINE")) o.push_back({'f', 0, {rnd(0, 10), rnd(0, 10), 0}, {rnd(12, 24), rnd(12, 20), 10}, 2 + int(g() % 2)});
        else if (k == 22) o.push_back({'p', 0, {rnd(-1, 1), rnd(-1, 1), 1}, {}, int(g() % 12)});
        else if (k == 23) o.push_back({'m'});
    }
    return o;
}
/// Without what was undone.
std::vector<Op> Surviving(const std::vector<Op>& all)
{
    std::vector<Op> o; std::map<int, std::size_t> points;
    for (auto& op : all) { if (op.kind == 'u') { auto keep = std::vector<Op>(); for (std::size_t i = points[op.number]; i < o.size(); ++i) if (o[i].kind != 'c' && o[i].kind != 'a' && o[i].kind != 'r' && o[i].kind != 's') keep.push_back(o[i]); o.resize(points[op.number]); o.insert(o.end(), keep.begin(), keep.end()); o.push_back({'x'}); } else { o.push_back(op); if (op.kind == 's') points[op.number] = o.size(); } }
    return o;
}
// With each set, R follows the updates after every call. Otherwise it gets a single picture at the
// end.
std::vector<Tri> Draw(const std::vector<Op>& ops, bool each)
{
    H h({0, 0, 0}, kStock, nails, model); auto& e = *h.engine; R r; int last = -1; std::map<int, misc::qdstring> points;
    for (auto& c : ops)
    {
        // The tool is set only when it changes. 'u' and 'x' both clear last, so the list with the
        // undo and the one without it set their tools at the same places.
        if ((c.kind == 'c' || c.kind == 'r' || c.kind == 'a') && c.tool != last) e.SetTool(Make(last = c.tool), c.tool);
        switch (c.kind)
        {
        case 'c': e.Cut({c.a, {}}, {c.b, {}}); break;
        case 'r': e.SetRapidMode(true); e.Cut({c.a, {}}, {c.b, {}}); e.SetRapidMode(false); break;
        // A level half circle: the centre is midway and the end is brought to the height of a.
        // From (4,4,8) to (10,4,7) it runs round (7,4,8) and ends at (10,4,8).
        case 'a': { auto m = (c.a + c.b) / 2; e.CircularCut({c.a, {}}, {{c.b.x, c.b.y, c.a.z}, {}}, {m.x, m.y, c.a.z}, {0, 0, 1}); break; }
        case 's': points[c.number] = e.GetExperimentalMethods().CreateRestorePoint(); break;
        case 'u': e.GetExperimentalMethods().Restore(points[c.number]); last = -1; break;
        case 'i': e.IncreaseZoomToBB(c.a, c.b); break;
        case 'o': e.DecreaseZoom(); break;
        case 'f': e.Refine(std::vector<VerifierUtil::RefineBox>{{{c.a.x, c.a.y, c.a.z}, {c.b.x, c.b.y, c.b.z}, c.number, 0}}); break;
        case 'p': e.SetSectionPlane(c.a, c.number, c.number % 2); break;
        case 'x': last = -1; break;
        // Only the engine drawn each time makes meshes, so a mesh that disturbs later pictures
        // shows up as a difference.
        case 'm': if (each) e.GetMesh(nullptr, 0.01f, false); break;
        }
        if (each) e.Render(&r);
    }
    e.Render(&r); return All(r);
}
// Nine digits are enough to give back the same float, which keeps the offsets of 1e-5.
void Print(const std::vector<Op>& o) { for (auto& c : o) std::printf("  {'%c', %d, {%.9gf, %.9gf, %.9gf}, {%.9gf, %.9gf, %.9gf}, %d},\n", c.kind, c.tool, c.a.x, c.a.y, c.a.z, c.b.x, c.b.y, c.b.z, c.number); std::fflush(stdout); }
bool Differ(const std::vector<Op>& o, int how) { return Draw(o, true) != (how == 0 ? Draw(o, false) : Draw(Surviving(o), false)); }
int main(int n, char** a)
{
    model = static_cast<VerifierUtil::WorkpieceRepresentations>(atoi(a[1])); nails = atof(a[2]);
    const unsigned first = strtoul(a[3], 0, 10), count = strtoul(a[4], 0, 10);
    for (unsigned s = first; s < first + count; ++s)
    {
        const auto start = std::chrono::steady_clock::now();
        const pid_t p = fork();
        if (p == 0)
        {
            // Shortening a list plays it many times, hence the longer limit.
            alarm(n > 5 ? 300 : 40);
            try
            {
                auto ops = Program(s);
                for (int how : {0, 1})
                    if (Differ(ops, how))
                    {
                        std::printf("%u differs from %s\n", s, how ? "one without what was undone" : "one drawn once"); std::fflush(stdout);
                        if (n > 5)
                        {
                            auto o = ops;
                            // Leaving out calls can remove a restore point but not its undo. Such
                            // a list is refused before it is played, and one that throws does not
                            // count as differing, so the search keeps to differing pictures.
                            auto differ = [&](const std::vector<Op>& o) { std::map<int, int> k; for (auto& c : o) { if (c.kind == 's') k[c.number] = 1; if (c.kind == 'u' && !k[c.number]) return false; } try { return Differ(o, how); } catch (...) { return false; } };
                            // Tries to leave out 8 calls at a time, then 4, 2 and 1. After a
                            // success i stays, because the next calls have moved up to it.
                            for (std::size_t step = 8; step; step /= 2) for (std::size_t i = 0; i < o.size();) { auto c = o; c.erase(c.begin() + i, c.begin() + std::min(i + step, c.size())); if (differ(c)) o = c; else i += step; }
                            Print(o); auto p = Draw(o, true), q = how ? Draw(Surviving(o), false) : Draw(o, false); std::vector<Tri> x, y; std::ranges::set_difference(p, q, std::back_inserter(x)); std::ranges::set_difference(q, p, std::back_inserter(y));
                            for (auto* v : {&x, &y}) { std::printf("  %zu\n", v->size()); for (size_t i = 0; i < v->size() && i < 4; ++i) { std::printf("   "); for (float f : (*v)[i]) std::printf("%.5g ", f); std::puts(""); } }
                        }
                    }
            }
            catch (const misc::qdException& x) { std::printf("%u: %s\n", s, x.GetFullMessage().ToUtf8().c_str()); }
            // _exit does not flush stdio, so without this line the child's last output could be
            // lost.
            std::fflush(stdout); _exit(0);
        }
        int st; waitpid(p, &st, 0); if (WIFSIGNALED(st)) std::printf("%u: signal %d\n", s, WTERMSIG(st)), std::fflush(stdout);
        const double t = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(); if (t > 20) std::printf("%u: %.1f s\n", s, t), std::fflush(stdout);
    }
    std::puts("done");
}
