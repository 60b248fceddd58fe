// Random profiles of revolved tools, drawn in odd ways: the solid's volume against that of the clean drawing.
// outlines FIRST COUNT [v]; SCALE=0.03937 for inches
#include <api/qdVerifier.h>
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/parts/qdHolderDefinition.h"
#include "tools/parts/qdArborDefinition.h"
#include "tools/meshing/CreateToolMesh.h"
#include "meshes/qdTMesh.h"
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
#include <string>
using namespace cadcam;
using P = qdTPoint2d<double>;
using Random = std::mt19937;
// Makes a random profile per seed, redraws it in sixteen ways and checks that the solid built from
// each drawing keeps the volume of the clean one. Make builds the clean path, VolumeOf gives the
// reference, and the path helpers distort a copy that Add then feeds into a contour. The volume
// found comes from the polygon of the solid, and with TOOL=mesh also from a tool mesh, which is
// checked for open edges too. Failures are tallied by kind and printed at the end.
constexpr double kPi = 3.14159265358979;
// A directed piece from a to b. For a line c and cw mean nothing; for an arc c is the centre, and
// cw picks which of the two ways round from a to b is meant.
struct Seg { P a, b; bool arc = false; P c; bool cw = false; };
using Path = std::vector<Seg>;
double U(Random& r, double a, double b) { return std::uniform_real_distribution<>(a, b)(r); }
// About half the draws snap to a multiple of 0.5 (3.3 becomes 3.5), so that equal radii and
// heights turn up, which plain random reals would hardly give.
double Draw(Random& r, double a, double b) { double x = U(r, a, b); return r() % 2 ? std::round(x * 2) / 2 : x; }
P Rot(P v, double t) { return {v.x * std::cos(t) - v.y * std::sin(t), v.x * std::sin(t) + v.y * std::cos(t)}; }
// Sums signed cone frustums, positive going up and negative going down. Level pieces and pieces on
// the axis add nothing, so the path need not be closed. A line from (5, 0) to (5, 20) gives pi/3 *
// 75 * 20 = 500 pi.
double VolumeOf(const Path& p)
{
    double v = 0;
    auto line = [&](P a, P b) { v += kPi / 3 * (a.x * a.x + a.x * b.x + b.x * b.x) * (b.y - a.y); };
    for (const Seg& s : p)
    {
        if (!s.arc) { line(s.a, s.b); continue; }
        // atan2 gives the short way round. The next two lines add or take a full turn when that
        // goes against cw: a clockwise arc measured as +90 degrees becomes -270.
        double sweep = std::atan2(Cross(s.a - s.c, s.b - s.c), Dot(s.a - s.c, s.b - s.c));
        if (s.cw && sweep > 0) sweep -= 2 * kPi;
        if (!s.cw && sweep < 0) sweep += 2 * kPi;
        const int n = 400; P last = s.a;
        // The last chord ends on s.b itself, not on a rotated point, so rounding leaves no gap
        // before the next piece.
        for (int i = 1; i <= n; ++i) { P q = i == n ? s.b : s.c + Rot(s.a - s.c, sweep * i / n); line(last, q); last = q; }
    }
    return v;
}
// arc from a to b, bulging right (convex, ccw going up) or left, with sagitta share
Seg Arc(P a, P b, double share, bool bulgeOut)
{
    const P d = b - a;
    share = std::min(share, 0.45 * std::tan(std::atan2(std::abs(d.y), std::abs(d.x)) / 2)); // rises all along
    // An inward arc may go at most half as deep as its smaller end radius, which keeps it off the
    // axis. With an end on the axis the share becomes 0 and a line results.
    if (!bulgeOut) share = std::min(share, 0.5 * std::min(a.x, b.x) / Length(d));
    // The early return also keeps h from being zero in the division. For l = 10 and share = 0.1, h
    // is 1 and the radius (25 + 1) / 2 = 13, so the centre lies 12 from the middle of the chord.
    if (share < 1e-5) return {a, b}; const double l = Length(d), h = share * l, rad = (l * l / 4 + h * h) / 2 / h;
    const P n = P{d.y, -d.x} / l; // right of the direction
    const P m = (a + b) / 2;
    return {a, b, true, bulgeOut ? m - n * (rad - h) : m + n * (rad - h), !bulgeOut};
}
// Starts on the axis, stacks one to seven sections and returns to the axis. y does not fall along
// the way, so VolumeOf is positive. The side along the axis is left undrawn.
Path Make(Random& r)
{
    Path p; double y = Draw(r, -5, 5); P at{0, y};
    // Moves at to the new point, and skips steps under 1e-9 so that no piece of zero length gets
    // in. Kind 0 is a line, 2 an arc bulging inwards, the others arcs bulging outwards.
    auto go = [&](P to, int kind = 0) {
        if (Length(to - at) < 1e-9) return;
        if (kind == 0) p.push_back({at, to});
        else p.push_back(Arc(at, to, kind == 3 ? 0.003 : kind == 4 ? 0.2 : U(r, 0.02, 0.3), kind != 2));
        at = to; };
    const int n = 1 + r() % 7;
    double last = 0;
    for (int i = 0; i < n; ++i)
    {
        double x = r() % 5 == 0 && last > 0 ? last : 0.5 + Draw(r, 0, 10);
        // A radius that differs from the last by a hair makes a tiny step or a very slight cone.
        // In the first section last is 0, so the next line turns the result into 1.
        if (r() % 8 == 0) x = last + (r() % 2 ? 1e-3 : 1e-5);
        if (x <= 0.1) x = 1;
        const double h = r() % 6 == 0 ? 0.02 : 0.5 + Draw(r, 0, 6);
        switch (r() % 6)
        {
        case 0: go({x, at.y}); go({x, at.y + h}); break;                       // step
        case 1: go({x, at.y + h}); break;                                      // cone
        // With x = 5, h = 1 and the limit 1.0, f is 0.4: level to 4.6, a quarter circle up to (5,
        // 0.4) above the start, then straight up to height 1. at must be set by hand since the arc
        // bypasses go.
        case 2: { const double f = std::min({0.4 * h, 0.4 * x, r() % 2 ? 0.05 : 1.0}); go({x - f, at.y}); const P c{x - f, at.y + f}; const P b{x, at.y + f}; p.push_back({at, b, true, c, false}); at = b; go({x, at.y + h - f}); break; } // corner
        case 3: go({x, at.y}); go({x, at.y + h}, 1 + r() % 3); if (0) break; break; // barrel, hollow
        // Each go moves at.y before the next one reads it, so the section rises three times h / 2
        // and the 0.01 ridge sits at height h.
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
// Both the order and each piece must turn, and cw flips with the ends, or an arc would take the
// other way round its circle.
Path Reverse(Path p) { std::reverse(p.begin(), p.end()); for (Seg& s : p) { std::swap(s.a, s.b); s.cw = !s.cw; } return p; }
Path Scale(Path p, double f, P by = {}) { for (Seg& s : p) { s.a = s.a * f + by; s.b = s.b * f + by; s.c = s.c * f + by; } return p; }
// Cuts each line at three points on it, so the volume stays. The third piece is only a millionth
// of the line long, and the first may be as well. Arcs pass through whole.
Path Split(Path p, Random& r) { Path q; for (Seg& s : p) { if (s.arc) { q.push_back(s); continue; } P a = s.a; for (double t : {r() % 2 ? 1e-6 : 0.3, 0.5, 0.500001}) { P m = s.a + (s.b - s.a) * t; q.push_back({a, m}); a = m; } q.push_back({a, s.b}); } return q; }
// Each end of a line gets its own offset, so neighbours that met can end up to 2e apart in x and
// in y. Arcs stay where they are.
Path Jitter(Path p, Random& r, double e, bool gaps) {
    for (std::size_t i = 0; i < p.size(); ++i) { if (p[i].arc) continue; const P d{U(r, -e, e), U(r, -e, e)}; if (gaps) { p[i].a = p[i].a + d; p[i].b = p[i].b + P{U(r, -e, e), U(r, -e, e)}; } }
    return p; }
// Mirroring flips the sense of arcs and Reverse flips it back. The left half then runs down from
// the top to the start, which closes the outline.
Path Mirror(Path p) { Path q = p; for (Seg& s : q) { s.a.x = -s.a.x; s.b.x = -s.b.x; s.c.x = -s.c.x; s.cw = !s.cw; } q = Reverse(q); p.insert(p.end(), q.begin(), q.end()); return p; }
// Indexed by kind, so the order must match the switch in main, and the loop over kinds needs
// sixteen entries.
const char* kNames[] = {"clean", "reversed", "open ends", "closed on axis", "split", "gaps 1e-7", "gaps 4e-6", "some turned", "both sides", "shifted 1e-7", "shifted 1e-5", "shifted 1e-3", "open reversed", "chain closed start elsewhere", "left side", "polygon"};
int main(int argc, char** argv)
{
    const double scale = getenv("SCALE") ? atof(getenv("SCALE")) : 1;
    const int first = atoi(argv[1]), count = atoi(argv[2]); const bool v = argc > 3; std::map<int, int> bad;
    for (int seed = first; seed < first + count; ++seed)
    {
        // All randomness of a seed comes from this one generator, so a reported seed can be rerun
        // alone with COUNT 1. Kinds share it in turn: a change in the draws of one kind alters
        // those after it.
        Random r(seed); const Path clean = Scale(Make(r), scale); const double expected = VolumeOf(clean);
        // Starting points are enough, since each piece ends where the next begins and the last one
        // runs level to the axis.
        double size = 0; for (const Seg& s : clean) size = std::max({size, s.a.x, std::abs(s.a.y - clean[0].a.y)});
        for (int kind = 0; kind < 16; ++kind)
        {
            Path p = clean; double add = 0; qd2dContour<double> c;
            // Drops the level lines that join the profile to the axis. They carry no volume, so
            // the expected value still holds if the solid closes the ends level.
            auto strip = [&] { if (!p.front().arc && p.front().a.x == 0 && p.front().a.y == p.front().b.y) p.erase(p.begin()); if (!p.back().arc && p.back().b.x == 0 && p.back().a.y == p.back().b.y) p.pop_back(); };
            switch (kind)
            {
            case 1: p = Reverse(p); break;
            case 2: strip(); break;
            case 3: p.push_back({p.back().b, p.front().a}); break;
            case 4: p = Split(p, r); break;
            case 5: p = Jitter(p, r, 1e-7, true); break;
            case 6: p = Jitter(p, r, 4e-6 * 0.7, true); break;
            // Pieces are turned one by one but keep their places, so the end of one no longer
            // leads to the start of the next.
            case 7: for (Seg& s : p) if (r() % 2) { std::swap(s.a, s.b); s.cw = !s.cw; } break;
            case 8: p = Mirror(p); break;
            case 9: p = Scale(p, 1, {(r() % 2 ? -1e-7 : 1e-7), 0}); break;
            case 10: p = Scale(p, 1, {(r() % 2 ? -1e-5 : 1e-5), 0}); break;
            case 11: p = Scale(p, 1, {(r() % 2 ? -1e-3 : 1e-3), 0}); break;
            case 12: strip(); p = Reverse(p); break;
            case 13: p.push_back({p.back().b, p.front().a}); std::rotate(p.begin(), p.begin() + r() % p.size(), p.end()); break;
            case 14: p = Mirror(p); std::rotate(p.begin(), p.begin() + r() % p.size(), p.end()); break;
            }
            if (p.empty()) continue;
            for (const Seg& s : p) Add(c, s);
            // Negative values stand for failure: -1 stays if a std::exception comes before the
            // polygon, and -2 marks a qdException.
            double found = -1; std::string text;
            try
            {
                const qdRevolvedSolidDefinition<double> solid(c, measures::qdMeasurable::Units::Metric);
                const auto polygon = solid.GetPolygon(1e-5 * size + 1e-9);
                found = 0; const auto& q = polygon.GetPoints();
                for (std::size_t i = 1; i < q.size(); ++i) found += kPi / 3 * (q[i].x * q[i].x + q[i].x * q[i-1].x + q[i-1].x * q[i-1].x) * (q[i].y - q[i-1].y);
                if (getenv("TOOL"))
                {
                    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
                    const qdGenericRevolvedTool tool(qdHolderDefinition<double>{kMetric}, qdArborDefinition<double>{kMetric}, qdToolShaft::Shaft{misc::MakeAutoPointer<qdCuttingPartDefinition<double>>(solid)}, kMetric);
                    if (std::string(getenv("TOOL")) == "mesh")
                    {
                        const auto mesh = CreateToolMesh(tool, kCuttingPart, 1e-4 * size);
                        const auto& pts = mesh->GetPoints(); double w = 0; std::map<std::pair<unsigned, unsigned>, int> edges;
                        // Each triangle spans a signed tetrahedron with the origin, and for a
                        // closed, evenly wound mesh these sum to its volume.
                        for (const auto& t : mesh->GetTriangles()) { const auto a = pts[t.vertexIndices[0]], b = pts[t.vertexIndices[1]], c = pts[t.vertexIndices[2]]; w += Dot(a, Cross(b, c)) / 6;
                            // An edge counts +1 in one direction and -1 in the other under the
                            // same key. Triangles using 3 to 7 and 7 to 3 cancel; whatever is not
                            // 0 at the end is open.
                            for (int i = 0; i < 3; ++i) { unsigned x = t.vertexIndices[i], y = t.vertexIndices[(i + 1) % 3]; if (x < y) ++edges[{x, y}]; else --edges[{y, x}]; } }
                        int open = 0; for (auto& [k, n] : edges) open += n != 0;
                        if (open) { ++bad[100 + kind]; if (v) std::printf("%d %s: mesh has %d open edges\n", seed, kNames[kind], open); }
                        if (std::abs(w - expected) > 0.003 * expected + 1e-3 * size * size) { ++bad[200 + kind]; std::printf("%d %s: mesh %g instead of %g\n", seed, kNames[kind], w, expected); }
                    }
                }
            }
            catch (const misc::qdException& e) { found = -2; text = e.GetFullMessage().ToUtf8(); }
            catch (const std::exception& e) { text = e.what(); }
            // Allows a share of the volume plus a thin skin over 4 pi size^2, the surface of a
            // cylinder with radius and height size. The skin is thicker for the larger shifts. At
            // size 10 an ordinary kind gets about 0.038 for it.
            const double allowed = 2e-4 * expected + (kind == 11 ? 2e-3 : kind == 10 ? 6e-5 : 3e-5) * 2 * kPi * size * size * 2;
            if (std::abs(found - expected) > allowed)
            {
                ++bad[kind];
                std::printf("%d %s: %.6g instead of %.6g %s\n", seed, kNames[kind], found, expected, text.c_str());
                if (v) for (const Seg& s : p) std::printf("   (%.9g %.9g)-(%.9g %.9g)%s\n", s.a.x, s.a.y, s.b.x, s.b.y, s.arc ? (s.cw ? " arc cw" : " arc ccw") : "");
            }
        }
    }
    // Keys carry the check and the kind: below 100 the polygon volume, from 100 open meshes, from
    // 200 mesh volumes. 203 is the mesh volume of kind 3.
    for (auto [k, n] : bad) std::printf("# %s%s: %d bad of %d\n", k >= 200 ? "mesh volume " : k >= 100 ? "open mesh " : "", kNames[k % 100], n, count);
    return !bad.empty();
}
