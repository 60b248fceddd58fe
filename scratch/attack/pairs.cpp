// Random profiles of revolved tools, drawn in odd ways: the solid's volume against that of the clean drawing.
// pairs FIRST COUNT [v]: two closed outlines in one drawing, equal but for a little, or overlapping. pairs speed: fine profiles.
#include <api/qdVerifier.h>
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/parts/qdHolderDefinition.h"
#include "tools/parts/qdArborDefinition.h"
#include "tools/meshing/CreateToolMesh.h"
#include "meshes/qdTMesh.h"
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
#include <string>
using namespace cadcam;
using P = qdTPoint2d<double>;
using Random = std::mt19937;
// Puts two closed random outlines into one contour and checks that the volume of the solid lies
// between the larger of the two and their sum. Make draws the outlines, main shifts, scales or
// reverses the second, and Volume builds the solid and sums its polygon. The word speed as first
// argument runs timings on wavy profiles of growing fineness instead.
constexpr double kPi = 3.14159265358979;
// Two points alone make a line, as the defaults leave arc false. Arcs need the centre and the
// direction as well.
struct Seg { P a, b; bool arc = false; P c; bool cw = false; };
using Path = std::vector<Seg>;
double U(Random& r, double a, double b) { return std::uniform_real_distribution<>(a, b)(r); }
double Draw(Random& r, double a, double b) { double x = U(r, a, b); return r() % 2 ? std::round(x * 2) / 2 : x; }
P Rot(P v, double t) { return {v.x * std::cos(t) - v.y * std::sin(t), v.x * std::sin(t) + v.y * std::cos(t)}; }
// The sign follows the direction of travel, so a path must be measured before it is reversed. A
// cone from (0, 0) to (3, 4) gives pi/3 * 9 * 4 = 12 pi.
double VolumeOf(const Path& p)
{
    double v = 0;
    auto line = [&](P a, P b) { v += kPi / 3 * (a.x * a.x + a.x * b.x + b.x * b.x) * (b.y - a.y); };
    for (const Seg& s : p)
    {
        if (!s.arc) { line(s.a, s.b); continue; }
        double sweep = std::atan2(Cross(s.a - s.c, s.b - s.c), Dot(s.a - s.c, s.b - s.c));
        // An arc has to be followed the way cw says, so a short angle of the wrong sign is
        // replaced by the rest of the circle.
        if (s.cw && sweep > 0) sweep -= 2 * kPi;
        if (!s.cw && sweep < 0) sweep += 2 * kPi;
        const int n = 400; P last = s.a;
        for (int i = 1; i <= n; ++i) { P q = i == n ? s.b : s.c + Rot(s.a - s.c, sweep * i / n); line(last, q); last = q; }
    }
    return v;
}
// arc from a to b, bulging right (convex, ccw going up) or left, with sagitta share
Seg Arc(P a, P b, double share, bool bulgeOut)
{
    const P d = b - a;
    // A share s makes the arc leave its chord at an angle whose half has tangent 2s. Keeping that
    // angle below the slope of the chord stops the arc from dipping. At 45 degrees the cap is 0.45
    // * tan(22.5) = 0.186; on a level chord it is 0 and a line results.
    share = std::min(share, 0.45 * std::tan(std::atan2(std::abs(d.y), std::abs(d.x)) / 2)); // rises all along
    if (!bulgeOut) share = std::min(share, 0.5 * std::min(a.x, b.x) / Length(d));
    if (share < 1e-5) return {a, b}; const double l = Length(d), h = share * l, rad = (l * l / 4 + h * h) / 2 / h;
    const P n = P{d.y, -d.x} / l; // right of the direction
    const P m = (a + b) / 2;
    // The centre lies on the side of the chord away from the bulge, rad - h from its middle. An
    // outward arc going up therefore runs counterclockwise.
    return {a, b, true, bulgeOut ? m - n * (rad - h) : m + n * (rad - h), !bulgeOut};
}
// The result is open along the axis, and main adds that closing line itself once it has taken the
// volume.
Path Make(Random& r)
{
    Path p; double y = Draw(r, -5, 5); P at{0, y};
    auto go = [&](P to, int kind = 0) {
        if (Length(to - at) < 1e-9) return;
        if (kind == 0) p.push_back({at, to});
        else p.push_back(Arc(at, to, kind == 3 ? 0.003 : kind == 4 ? 0.2 : U(r, 0.02, 0.3), kind != 2));
        at = to; };
    const int n = 1 + r() % 7;
    double last = 0;
    for (int i = 0; i < n; ++i)
    {
        // About one section in five keeps the last radius, so that neighbouring sections can run
        // flush. The first has no last radius and draws a new one.
        double x = r() % 5 == 0 && last > 0 ? last : 0.5 + Draw(r, 0, 10);
        if (r() % 8 == 0) x = last + (r() % 2 ? 1e-3 : 1e-5);
        if (x <= 0.1) x = 1;
        const double h = r() % 6 == 0 ? 0.02 : 0.5 + Draw(r, 0, 6);
        switch (r() % 6)
        {
        case 0: go({x, at.y}); go({x, at.y + h}); break;                       // step
        case 1: go({x, at.y + h}); break;                                      // cone
        // f stays within 0.4 of both h and x, which leaves room for the level line before the
        // corner and the upright one after it.
        case 2: { const double f = std::min({0.4 * h, 0.4 * x, r() % 2 ? 0.05 : 1.0}); go({x - f, at.y}); const P c{x - f, at.y + f}; const P b{x, at.y + f}; p.push_back({at, b, true, c, false}); at = b; go({x, at.y + h - f}); break; } // corner
        case 3: go({x, at.y}); go({x, at.y + h}, 1 + r() % 3); if (0) break; break; // barrel, hollow
        case 4: go({x, at.y}); go({x, at.y + h / 2}); go({x + 0.01, at.y + h / 2}); go({x, at.y + h / 2}); break; // tiny land
        case 5: go({x, at.y + h}, r() % 2 ? 3 : 0); break;
        }
        last = at.x;
    }
    go({0, at.y});
    return p;
}
void Add(qd2dContour<double>& c, const Seg& s)
{
    if (s.arc) c.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(s.c, s.a, s.b, s.cw));
    else c.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(s.a, s.b));
}
Path Reverse(Path p) { std::reverse(p.begin(), p.end()); for (Seg& s : p) { std::swap(s.a, s.b); s.cw = !s.cw; } return p; }
// Scales about the origin first and shifts afterwards, so by is not scaled. f has to be positive,
// because cw is left as it is.
Path Scale(Path p, double f, P by = {}) { for (Seg& s : p) { s.a = s.a * f + by; s.b = s.b * f + by; s.c = s.c * f + by; } return p; }
Path Split(Path p, Random& r) { Path q; for (Seg& s : p) { if (s.arc) { q.push_back(s); continue; } P a = s.a; for (double t : {r() % 2 ? 1e-6 : 0.3, 0.5, 0.500001}) { P m = s.a + (s.b - s.a) * t; q.push_back({a, m}); a = m; } q.push_back({a, s.b}); } return q; }
Path Jitter(Path p, Random& r, double e, bool gaps) {
    for (std::size_t i = 0; i < p.size(); ++i) { if (p[i].arc) continue; const P d{U(r, -e, e), U(r, -e, e)}; if (gaps) { p[i].a = p[i].a + d; p[i].b = p[i].b + P{U(r, -e, e), U(r, -e, e)}; } }
    return p; }
Path Mirror(Path p) { Path q = p; for (Seg& s : q) { s.a.x = -s.a.x; s.b.x = -s.b.x; s.c.x = -s.c.x; s.cw = !s.cw; } q = Reverse(q); p.insert(p.end(), q.begin(), q.end()); return p; }

// Returns the signed sum over the polygon, or -2 with the message in text if a qdException is
// thrown.
double Volume(const Path& p, double size, std::string& text, double* took = nullptr)
{
    qd2dContour<double> c; for (const Seg& s : p) Add(c, s); double found = 0;
    try {
        // Only the constructor is timed; filling the contour and making the polygon stay outside.
        const auto t = std::chrono::steady_clock::now(); const qdRevolvedSolidDefinition<double> solid(c, measures::qdMeasurable::Units::Metric); if (took) *took = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - t).count();
        const auto polygon = solid.GetPolygon(1e-5 * size); const auto& q = polygon.GetPoints();
        for (std::size_t i = 1; i < q.size(); ++i) found += kPi / 3 * (q[i].x * q[i].x + q[i].x * q[i-1].x + q[i-1].x * q[i-1].x) * (q[i].y - q[i-1].y);
    }
    catch (const misc::qdException& e) { found = -2; text = e.GetFullMessage().ToUtf8(); }
    return found;
}
int main(int argc, char** argv)
{
    if (std::string(argv[1]) == "speed")
    {
        for (int n : {100, 1000, 4000, 16000}) for (int arcs = 0; arcs < 2; ++arcs)
        {
            // Arcs are drawn only between points off the axis, so both end faces stay straight.
            // They bulge in and out by turns, as the number of pieces so far is odd or even.
            Path p; P at{0, 0}; auto go = [&](P to) { if (arcs && at.x > 0 && to.x > 0) p.push_back(Arc(at, to, 0.02, p.size() % 2)); else p.push_back({at, to}); at = to; };
            // The radius swings between 17 and 23 over a height of 50. The wave is the same for
            // each n, so only the number of pieces changes between timings.
            for (int i = 0; i <= n; ++i) go({20 + 3 * std::sin(i * 30. / n), 50. * i / n}); go({0, 50});
            double took; std::string text; const double v = Volume(p, 50, text, &took); std::printf("%d %s: %.1f ms, volume off by %.2g %s\n", n, arcs ? "arcs" : "lines", took, v / VolumeOf(p) - 1, text.c_str());
        }
        return 0;
    }
    const int first = atoi(argv[1]), count = atoi(argv[2]); const bool v = argc > 3; int bad = 0, thrown = 0;
    for (int seed = first; seed < first + count; ++seed)
    {
        // Half the time b starts as a copy of a, so that the small offset o is all that parts
        // them; otherwise it is a profile of its own.
        Random r(seed); Path a = Make(r), b = r() % 2 ? a : Make(r); const double offs[] = {0, 1e-9, 1e-7, 3e-6, 1e-5, 1.1e-5, 1e-4, 1e-3, 0.5}; const double o = offs[r() % 9];
        // With o = 0.5 the factor is 0.95 or 1.05; with o = 0 nothing changes.
        if (r() % 3 == 0) b = Scale(b, 1 + (r() % 2 ? o : -o) / 10);
        // The shift in x is zero or outwards, which keeps b from crossing the axis, while y may go
        // either way. size covers both outlines, as the slack below depends on it.
        b = Scale(b, 1, {r() % 2 ? 0 : U(r, 0, o), U(r, -o, o)}); double size = 0; for (const Seg& s : a) size = std::max({size, s.a.x, std::abs(s.a.y)}); for (const Seg& s : b) size = std::max({size, s.a.x, std::abs(s.a.y)});
        // The volumes are taken before closing and turning. A closing line on a shifted b no
        // longer lies on the axis and would take volume away, and a reversed path would count as
        // negative.
        const double va = VolumeOf(a), vb = VolumeOf(b); a.push_back({a.back().b, a.front().a}); b.push_back({b.back().b, b.front().a}); if (r() % 2) b = Reverse(b);
        Path both = a; both.insert(both.end(), b.begin(), b.end()); std::string text; const double found = Volume(both, size, text); const double slack = 1e-3 * (va + vb) + 1e-3 * size * size;
        thrown += found == -2;
        // For volumes of 100 and 60 anything from 100 to 160 passes, plus slack. Where the overlap
        // falls in between is not checked. The upper bound widens with o.
        if (found < std::max(va, vb) - slack || found > va + vb + slack + 40 * o * size * size) { ++bad; std::printf("%d off %g: %g not from %g to %g %s\n", seed, o, found, std::max(va, vb), va + vb, text.c_str());
            if (v) for (const Seg& s : both) std::printf("   (%.9g %.9g)-(%.9g %.9g)%s\n", s.a.x, s.a.y, s.b.x, s.b.y, s.arc ? (s.cw ? " arc cw" : " arc ccw") : ""); }
    }
    // Thrown cases are counted for the printout, but the exit code holds only bad.
    std::printf("# %d bad, %d thrown\n", bad, thrown); return bad;
}
