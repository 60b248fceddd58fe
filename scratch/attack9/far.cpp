// far: a cut at one end of the stock changes a fresh picture at the other end (argument: bits of the step 8 that are left out; 1: SetTool, 2: cuts)
#include "api/qdVerifier.h"
#include "tests/api/MillingHost.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <cstdio>
#include <cstdlib>
#include <random>
#include <map>
using H = MillingHost;
// A fixed random job of nine steps is replayed, with steps or cuts left out on request, and one
// spot on the stock's side is watched. From step 6 on the whole picture is rendered into a new
// renderer, whose Find gives the height there. Comparing runs shows which step moves that spot.
// The renderer stores triangles by group, and an update replaces the whole group. Random numbers
// are drawn even for omitted parts, so what remains is the same job.
struct R : VerifierUtil::qdvAbstractRenderer { std::map<unsigned, std::vector<VerifierUtil::qdvRenderTriangle>> t; void DeleteGroup(std::uint32_t i) override { t.erase(i); } void UpdateTriangles(std::uint32_t i, const VerifierUtil::qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[i].assign(a, a + n); } void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
 // Looks for the lowest vertex above 9.5 on the upright line x = 50, y = 18.1464, in the stock's
 // side face. A result of 99 means that there was none.
 float Find() { float z = 99; for (auto& [i, a] : t) for (auto& k : a) for (auto& p : k.positions) if (std::abs(p.x - 50) < .001f && std::abs(p.y - 18.1464f) < .001f && p.z > 9.5f) z = std::min(z, p.z); return z; } };
int main(int c, char** v)
{
    // The second argument is a hexadecimal mask of steps: 1ff runs all nine, 100 just step 8.
    const unsigned s = 5029; const int out = c > 1 ? atoi(v[1]) : 0; unsigned steps = c > 2 ? strtoul(v[2], 0, 16) : 0xffff; const int only = c > 3 ? atoi(v[3]) : -1;
    std::mt19937 r(s); const auto u = [&](float a, float b) { return a + (b - a) * float(r() % 100000) / 100000; };
    const float nails = u(0.3f, 0.6f); std::printf("nails %g\n", nails);
    // The number thrown away at the end still counts: without it all later tools and cuts would
    // differ.
    H host({0, 0, 0}, {50, 40, 12}, nails, VerifierUtil::QDV_FM_DEXELBLOCK); auto& e = *host.engine; r();
    for (int i = 0; i < 9; ++i)
    {
        const int t = r() % 4; float d = 0; bool ball = true; switch (r() % 3) { case 0: d = u(6, 12); break; case 1: d = u(3, 12), ball = false; break; default: d = u(10, 30); }
        const bool on = steps >> i & 1;
        // SPOT replaces step 8 by one tiny move in x at a given place, prints the height and ends
        // the program. A negative size asks for a ball mill.
        if (i == 8 && getenv("SPOT")) { float a, b, g, w; std::sscanf(getenv("SPOT"), "%f,%f,%f,%f", &a, &b, &g, &w); e.SetTool(w < 0 ? H::MakeBallMill(-w) : H::MakeEndMill(w, 30), 1); e.Cut(host.At(a, b, g), host.At(a + (getenv("BY") ? atof(getenv("BY")) : .001f), b, g)); R q; e.ForceRedraw(); e.Render(&q); std::printf("spot %g\n", q.Find()); return 0; }
        if (on && !(i == 8 && (out & 1))) e.SetTool(ball ? H::MakeBallMill(d) : H::MakeEndMill(d, 30), t);
        const float x = u(-5, 55), y = u(-5, 45), z = 10 + u(-0.05f, 0.05f);
        std::printf("%d %s %g slot %d\n", i, ball ? "ball" : "end", d, t);
        // The limit is drawn anew before each pass, so taking r() out of the condition would
        // change the job. DX and DZ shift both ends of the cuts in step 8, and ONLY keeps a single
        // one of them.
        for (int k = 0; k < 1 + int(r() % 5); ++k) { const float q = y + k * 1.2f + u(-20, 20), p = x + u(-40, 40); const float dz = i == 8 && getenv("DZ") ? atof(getenv("DZ")) : 0, dx = i == 8 && getenv("DX") ? atof(getenv("DX")) : 0; if (on && !(i == 8 && (out & 2)) && !(i == 8 && getenv("ONLY") && atoi(getenv("ONLY")) != k)) e.Cut(host.At(x + dx, y + k * 1.2f, z + dz), host.At(p + dx, q, z + dz)); }
        // These draws do nothing but advance the sequence. With the next line, a 2 uses up five
        // numbers, a 3 two, and other values one.
        const int what = r() % 8; if (what == 2) { u(-1, 1), u(-1, 1), u(-5, 20), r(); } 
        if (what == 3) r(); r();
        // A forced redraw into an empty renderer keeps leftovers of earlier pictures out of the
        // result.
        if (i >= (getenv("LAST") ? 8 : 6)) { R a; e.ForceRedraw(); e.Render(&a); std::printf("after %d: %g\n", i, a.Find()); if (c > 3) for (auto& [g, l] : a.t) for (auto& k : l) { bool at = false; for (auto& p : k.positions) at |= std::abs(p.x - 50) < .001f && std::abs(p.y - 18.1464f) < .001f && p.z > 9.5f; if (at) { for (auto& p : k.positions) std::printf("(%.3f %.3f %.3f) ", p.x, p.y, p.z); std::printf(" %g %g %g\n", k.colors[0].red, k.colors[0].green, k.colors[0].blue); } } }
    }
}
