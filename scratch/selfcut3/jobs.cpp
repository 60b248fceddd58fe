// jobs KIND FIRST COUNT: a real job (m milled block, l turned bar with milled flats, grooves and holes), run as it is, in inches, and turned and moved; puts all answers side by side, before and after refining and one more cut
#include <bits/stdc++.h>
#include <gtest/gtest.h>
#include <unistd.h>
// Makes random but repeatable parts and checks the engine's answers against each other, with no
// stored results. For each number, main runs the same job three ways: as it is, in inches, and
// moved (blocks also turned). Each run sets up a stock, cuts it and asks for all answers, then,
// except for model 1, does so again after refining and after one more cut. Ask compares the
// answers within one state, and main compares volumes between the three ways once all have passed.
#define private public
// The standard headers have to be included above these macros, which would otherwise rewrite the
// access rules inside the library.
#define protected public
#include "qdVerifierCore/src/engine/qdvEngine.h"
// The source file included next defines its function under this other name, so it cannot clash
// with a definition of the usual name linked from elsewhere.
#define FindFaultInSurface FindFaultHere
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.cpp"
#undef FindFaultInSurface
#undef private
#undef protected
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
using cadcam::Length; using cadcam::Cross; using cadcam::FloatPoint; using namespace Verifier; using namespace Verifier::Programs;
// Holds the current picture by group. An update replaces the group's triangles instead of adding
// to them, so summing over all groups counts each shown triangle once. Lines are dropped, as they
// enclose nothing.
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderTriangle>> all;
    void DeleteGroup(std::uint32_t g) override { all.erase(g); }
    void UpdateTriangles(std::uint32_t g, const VerifierUtil::qdvRenderTriangle* t, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { all[g].assign(t, t + n); }
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
};
using Q = MATH::Quaternion<float>;
// One part in one of the three ways. The random generator is seeded from n alone, so all ways draw
// the same numbers as long as no draw depends on scale, shift or turn; a draw made for one way
// only would give that way another part.
struct Job
{
    char kind; unsigned n; int model; double scale; Vector shift; Q turn{}; bool isTurned = false;
    // The generator is initialized from n, so n has to stay declared before it. The arrays are
    // indexed by state: 0 after the first cuts, 1 after refining, 2 after the last cut.
    std::mt19937 r{n * 11 + 3}; qdvRecordedEngine e; double h = 0; bool isRefined = false; double volumes[3]{}, areas[3]{};
    double Pick(double a, double b) { return std::uniform_real_distribution(a, b)(r); }
    // Rounds to halves: 2.74 becomes 2.5 and 2.8 becomes 3.
    double Round(double a, double b) { return std::round(Pick(a, b) * 2) / 2; } // programs have round numbers
    // Scales and turns about zero first and shifts last, so the shift itself is not turned. It is
    // given in the part's units and scaled here.
    FloatPoint At(const Vector& p) const { FloatPoint q(p * scale); if (isTurned) q = Frame(FloatPoint(), turn).Transform(q); return q + FloatPoint(shift * scale); }
    FloatPoint Way(const Vector& p) const { FloatPoint q(p); return isTurned ? Frame(FloatPoint(), turn).Transform(q) : q; }
    Frame Place(const Vector& p, const Vector& axis = {0, 0, 1}) const { return {At(p), Q::FromDirection(Way(axis))}; }
    Vector axis{0, 0, 1}, last;
    // The radius is in the part's units, and the outline is built from the axis up. Kind 3 widens
    // from a fifth of the radius at 45 degrees: radius 5 starts at 1 and is full at height 4.
    void Tool(int kind, double radius)
    {
        if (getenv("SAY")) printf("tool %d radius %g\n", kind, radius);
        // The parameter hides the job's own kind, hence this->kind; 108 is the letter l. Flat
        // mills and all tools on bars are 14 high, the others 60.
        const double s = scale, x = radius * s, top = (kind == 0 || this->kind != 0 && this->kind == (char)108 ? 14 : 60) * s; Mill m;
        switch (kind) { case 0: m.Line({x, 0}); break; case 1: m.Arc({0, x}, {x, x}, false); break; case 2: m.Line({x - x / 4, 0}).Arc({x - x / 4, x / 4}, {x, x / 4}, false); break;
            case 3: m.Line({x / 5, 0}).Line({x, x * 0.8}); break; case 4: m.Line({x, x * 0.6}); break; }
        m.Line({x, top}).Line({0, top}); e.SetTool(m.Make(), 0);
    }
    // Cuts from the last position with the present axis at both ends, so after a change of axis
    // the tool has to be put in place with From before the next Go.
    void Go(const Vector& to) { if (getenv("SAY")) printf("  go %s -> %s axis %s\n", Print(last).c_str(), Print(to).c_str(), Print(axis).c_str()); e.Cut(Place(last, axis), Place(to, axis)); last = to; }
    void From(const Vector& p) { last = p; }

    Vector size;
    // Each row begins with From, so the step from the end of one row to the start of the next cuts
    // nothing.
    void Raster(double depth, double step, double wave) { for (double y = 0; y <= size.y; y += step) for (double x = 0; x <= size.x; x += 2) { Vector p{x, y, size.z - depth + wave * std::sin(x * 0.3) * std::cos(y * 0.2)}; x == 0 ? From(p) : Go(p); } }
    // Applies one operation to the block. The axis is reset to Z each time, since the last two
    // cases leave it tilted, and x, y and z are drawn even by operations that do not use them.
    void Mill1(int what)
    {
        const double a = size.x, b = size.y, c = size.z; const double x = Round(3, a - 3), y = Round(3, b - 3), z = c - Round(1, c);
        axis = {0, 0, 1};
        switch (what)
        {
        case 0: Tool(0, Round(1.5, 4)); From({-6, y, z}); Go({a + 6, y, z}); break; // slot through
        // The corner reached is carried on through last, so the moves close a rectangle and leave
        // its middle standing if it is wide enough for the tool.
        case 1: Tool(int(Pick(0, 3)), Round(1.5, 4)); From({x, y, c + 1}); Go({x, y, z}); Go({Round(3, a - 3), y, z}); Go({last.x, Round(3, b - 3), z}); Go({x, last.y, z}); Go({x, y, z}); break; // pocket's rim
        case 2: Tool(4, Round(1, 4)); From({x, y, c + 1}); Go({x, y, Pick(0, 1) < 0.5 ? z : -4}); break; // hole
        case 3: Tool(1, Round(1.5, 3)); Raster(Round(1, 3), 1.5, 0.7); break;
        case 4: Tool(3, 5); From({-5, 0, c - 2}); Go({a + 5, 0, c - 2}); Go({a + 5, b, c - 2}); From({a, -5, c - 2}); Go({a, b + 5, c - 2}); break; // broken edge
        case 5: Tool(0, 6); for (double v = 0; v < b + 6; v += 9) { From({-7, v, c - 0.5}); Go({a + 7, v, c - 0.5}); } break; // faced
        case 6: Tool(0, Round(2, 5)); From({x, y, c + 1}); Go({x, y, z}); { const Vector m{x + 3, y, z}; e.CircularSweepCut(Place(last), 360, At(m), Way({0, 0, 1}), 0, 0); } break;
        // Model 1 gets no tilted or sideways cuts here, and main turns it about Z only.
        case 7: if (model == 1) break; axis = cadcam::Normalized(Vector{Round(-1, 1), Round(-1, 1), 1}); Tool(int(Pick(0, 2)), Round(1.5, 3)); From({x - 8, y, z}); Go({x + 8, y, z}); break; // set at an angle
        case 8: if (model == 1) break; axis = {Pick(0, 1) < 0.5 ? 1. : 0., 0, 0}; if (axis.x == 0) axis = {0, 1, 0}; Tool(4, Round(1, 3)); { const Vector p{x, y, Round(3, c - 3)}; From(p + axis * 40); Go(p); } break; // from the side
        }
    }
    void SetStock()
    {
        // Nail distances scale with the part, so the inch run has as many nails as the plain one:
        // 0.5 becomes about 0.0197. Of the four equally likely choices two are 0.5.
        e.ForceDataModel(VerifierUtil::WorkpieceRepresentations(model)); e.SetPrecision(float(h = std::array{1., 0.7, 0.5, 0.5}[int(Pick(0, 4))] * scale)); e.SetCuttingTolerance(0);
        size = {Round(12, 24), Round(10, 18), Round(6, 10)};
        if (kind == 'l')
        {
            size = {Round(5, 8), 0, Round(14, 24)}; // radius and length, about Z
            // The bounds are sorted on each axis, so they stay a valid box however At places the
            // two corners.
            const FloatPoint a = At({-size.x - 1, -size.x - 1, -1}), b = At({size.x + 1, size.x + 1, size.z + 1}); FloatPoint lo, hi; for (int i = 0; i < 3; ++i) std::tie(lo[i], hi[i]) = std::minmax({a[i], b[i]});
            e.SetStockCylinder(float(size.z * scale), float(size.x * scale), At({0, 0, 0}), Way({0, 0, 1}), lo, hi);
            e.SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
        }
        else if (isTurned)
        {
            // Two corners cannot describe a turned block, so it is set as a mesh. The normals are
            // updated because the points were moved after the box was made.
            const auto box = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>(FloatPoint(), FloatPoint(size))); for (auto& p : box->GetPoints()) p = At(Vector(p)); box->UpdateAllTriangleNormals();
            FloatPoint lo(1e9f, 1e9f, 1e9f), hi = -lo; for (auto& p : box->GetPoints()) for (int i = 0; i < 3; ++i) lo[i] = std::min(lo[i], p[i]), hi[i] = std::max(hi[i], p[i]);
            e.SetMeshes({box}, -1, lo, hi);
        }
        else { const auto a = At({}), b = At(size); e.SetStockCube(a, b, a, b); }
    }
    std::string P(double x) { return Print(x); }
    // Returns the first disagreement as text, or an empty string if all answers agree. Volume and
    // area are stored before any check. Most limits are a share of nail distance times area, that
    // is, how far the surface may be off on average.
    std::string Ask(const char* when, int state)
    {
        const auto say = [&](const std::string& t) { return std::string(when) + ": " + t; };
        h = e.GetActiveWorkpiece().GetPrecision(); const Vector o(shift * scale);
        const auto whole = e.GetMesh(nullptr, 0, false); const double v = GetVolume(*whole, o), area = GetArea(*whole); volumes[state] = v; areas[state] = area;
        if (!IsClosed(*whole)) return say("the mesh is open");
        // With nails 0.5 apart and an area of 1000, model 3 may be off by 15 and the others by 50.
        const double nails = e.GetCurrentStockVolume(); if (std::abs(v - nails) > (model == 3 ? 0.03 : 0.1) * h * area) return say("the mesh encloses " + P(v) + ", nails " + P(nails) + " off by " + P((v - nails) / h / area));
        // AT is in the part's units from its shifted origin, while REACH is taken unscaled. This
        // only prints and does not affect the checks.
        if (const char* w = getenv("AT")) { Vector at; sscanf(w, "%lf,%lf,%lf", &at.x, &at.y, &at.z); const double r = getenv("REACH") ? atof(getenv("REACH")) : 0.6; at = o + at * scale;
            for (const auto& t : GetTriangles(*whole)) { const auto [a, b, c] = t.GetExactCorners(); if (std::min({Length(a - at), Length(b - at), Length(c - at)}) < r) { for (auto q : {a, b, c}) printf(" (%.4f %.4f %.4f)", q.x - o.x, q.y - o.y, q.z - o.z); puts(""); } }
            if (const auto* stock = e.GetActiveWorkpiece().FindExtended()) for (const auto& board : stock->GetSurfaces()) for (int i = 0; i < board.GetFirstAxis().count; ++i) for (int j = 0; j < board.GetSecondAxis().count; ++j) for (const auto& [height, data] : board.FindNail(i, j)) { const auto p = board.ToStock(i, j, height); if (Length(Vector(p) - at) < 1.6 * r) { const auto n = util::FromNewZ(board.GetDirection(), data.normal); printf("nail %d: %.4f %.4f %.4f normal %.3f %.3f %.3f\n", (int)board.GetDirection(), p.x - o.x, p.y - o.y, p.z - o.z, n.x, n.y, n.z); } } }
        for (const auto& [first, second] : Dual::FindCuts(Dual::ToSurface(*whole)))
        {
            const auto& p = whole->GetPoints(); const auto get = [&](const Dual::Corners& c) { return Triangle{Vector(p[c[0]]), Vector(p[c[1]]), Vector(p[c[2]])}; };
            // Cuts up to 0.05 nail distances are accepted. With ALLCUTS deeper ones are printed
            // and the remaining checks still run; without it the first one ends the state.
            const double d = cadcam::GetDepthOfCut(get(first), get(second)); if (d > 0.05 * h && getenv("ALLCUTS")) { printf(" cut %.4f\n", d); for (const auto& t : {get(first), get(second)}) { printf("   "); for (auto q : t) printf(" (%.4f %.4f %.4f)", (q.x - o.x) / scale, (q.y - o.y) / scale, (q.z - o.z) / scale); puts(""); } continue; } if (d > 0.05 * h) return say("cuts itself by " + P(d / h) + " nail distances at " + Print((get(first)[0] - o) / scale));
        }
        { const std::string name = "/tmp/proofjobs." + std::to_string(getpid()) + ".stl"; const misc::qdstring wide(std::wstring(name.begin(), name.end()).c_str()); e.GetMesh(&wide, 0, false); std::ifstream in(name, std::ios::binary); std::string all((std::istreambuf_iterator<char>(in)), {}); unlink(name.c_str());
          // Binary STL has 84 bytes before the triangles and 50 for each: a normal of 12 bytes,
          // three corners of 12, and 2 more. The file holds the same mesh, so the limit is
          // relative and far tighter than the others.
          double fv = 0; for (std::size_t i = 84; i + 50 <= all.size(); i += 50) { FloatPoint t[3]; for (int k = 0; k < 3; ++k) std::memcpy(&t[k].x, &all[i + 12 + 12 * k], 12); fv += Dot(Vector(t[0]) - o, Cross(Vector(t[1]) - o, Vector(t[2]) - o)) / 6; } if (std::abs(fv - v) > 1e-5 * v) return say("the file encloses " + P(fv) + " instead of " + P(v)); }
        { Renderer w; e.Render(&w); double pv = 0; Vector open; for (auto& [g, all] : w.all) for (auto& t : all) { const Vector a = Vector(t.positions[0]) - o, b = Vector(t.positions[1]) - o, c = Vector(t.positions[2]) - o; pv += Dot(a, Cross(b, c)) / 6; open += Cross(b - a, c - a) / 2; } if (Length(open) > 2e-3 * h * std::sqrt(area)) return say("the picture is open by " + Print(open / h / std::sqrt(area))); if (std::abs(pv - v) > 0.03 * h * area) return say("the picture encloses " + P(pv) + " instead of " + P(v) + " off by " + P((pv - v) / h / area)); }
        if (model != 1) { std::vector<int> ids; e.GetChunks(ids); double sum = 0; for (int id : ids) sum += GetVolume(*e.GetChunkMesh(id, nullptr, 0), o); if (std::abs(sum - v) > 2e-3 * h * area) return say(std::to_string(ids.size()) + " chunks enclose " + P(sum) + " instead of " + P(v)); }
        for (int k = 0; k < 4; ++k)
        {
            // A level where the surface runs along the plane is skipped, since rounding there
            // decides which side a whole face falls on. Both numbers are drawn before the skip, so
            // the sequence stays the same.
            const int a = int(Pick(0, 3)); const auto box = GetShownBox(e.GetActiveWorkpiece()); const float level = float(box.min[a] + (box.max[a] - box.min[a]) * Pick(0.02, 0.98)); if (RunsAlong(*whole, a, level, 0.06 * h)) continue;
            FloatPoint lo = box.min - FloatPoint(1, 1, 1), hi = box.max + FloatPoint(1, 1, 1), mid = hi; mid[a] = level; const auto below = e.GetMeshInBoundingBox(lo, mid, 0); mid = lo; mid[a] = level; const auto above = e.GetMeshInBoundingBox(mid, hi, 0);
            // Volumes are taken about a point on the dividing plane, from which triangles in that
            // plane have no volume. The sum is therefore the same whether or not the halves are
            // closed there.
            Vector on = o; on[a] = level; const double sum = GetVolume(*below, on) + GetVolume(*above, on); if (std::abs(sum - v) > 2e-3 * h * area) return say("boxes enclose " + P(sum) + " instead of " + P(v) + " at " + "XYZ"[a] + P((level - o[a]) / scale));
            // The limit grows with the outline's length but never falls below that of one nail
            // distance, so a tiny section is not held to almost nothing.
            FloatPoint normal; normal[a] = 1; const auto s = e.GetIntersectionPlanesStock(normal, {level}); const Outline out = Measure(s->front(), a); const double is = -GetAreas(*below)[a]; if (std::abs(out.area - is) > 0.1 * h * std::max(out.length, h)) return say("the section has " + P(out.area / scale / scale) + " instead of " + P(is / scale / scale) + " at " + "XYZ"[a] + P((level - o[a]) / scale));
        }
        const double t = h * std::array{0.05, 0.2, 0.5}[int(Pick(0, 3))]; const auto reduced = e.GetMesh(nullptr, float(t), false); if (!IsClosed(*reduced)) return say("the reduced mesh is open");
        // The allowance follows the tolerance asked for: with h 0.5 and t 0.1 it is 0.07 times the
        // area.
        const double rv = GetVolume(*reduced, o); if (std::abs(rv - v) > (0.6 * t + 0.02 * h) * area) return say("reduced by " + P(t) + " it encloses " + P(rv) + " instead of " + P(v));
        return "";
    }
    // Builds, cuts and questions the part, stopping at the first fault. Model 1 ends after the
    // first state, which is why main compares just one state for it.
    std::string Run()
    {
        SetStock();
        if (kind == 'l')
        {
            const double R = size.x, L = size.z;
            e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
            axis = {1, 0, 0}; Tool(3, 1); // its tip comes from the side
            const double d = Round(1, 3), l = Round(6, L - 6);
            // Halves are exact in binary, so the last pass reaches the full depth: radius 8 and
            // depth 2 give passes at 7.5, 7, 6.5 and 6. Each pass draws back beyond the bar before
            // the next.
            for (double x = R - 0.5; x >= R - d; x -= 0.5) { From({x, 0, L + 2}); Go({x, 0, L - l}); Go({R + 2, 0, L - l}); }
            From({R + 2, 0, L - l + 2}); Go({R - d - 1, 0, L - l + 2}); Go({R + 2, 0, L - l + 2}); // a groove
            e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
            for (int i = 0; i < 3; ++i)
            {
                const int what = int(Pick(0, 4)); const double a = std::round(Pick(0, 8)) * std::numbers::pi / 4; const Vector out{std::cos(a), std::sin(a), 0}, side{-std::sin(a), std::cos(a), 0}; const double z = Round(3, L - 3), f = R - Round(1, 4);
                axis = out;
                // Strips are 4 apart and the tool is 6 wide, so neighbours overlap by 2 and leave
                // no ridge.
                if (what < 2) { Tool(0, 3); for (double y = -R; y <= R; y += 4) { From(out * f + side * y + Vector{0, 0, z}); Go(out * f + side * y + Vector{0, 0, L + 4}); } } // flat
                else if (what == 2) { Tool(0, 1.5); const Vector p = out * (R - 2.5) + Vector{0, 0, z}; From(p + out * 8); Go(p); Go(p + Vector{0, 0, -Round(2, 8)}); } // key's groove
                else { Tool(4, Round(1, 2.5)); From(out * (R + 4) + Vector{0, 0, z}); Go(out * (Pick(0, 1) < 0.5 ? -R - 4 : 0.) + Vector{0, 0, z}); } // hole across
            }
        }
        else for (int i = 0, count = 2 + int(Pick(0, 5)); i < count; ++i) Mill1(int(Pick(0, 9)));
        std::string f = Ask("whole", 0); if (!f.empty()) return f;
        if (model == 1) return f;
        std::vector<VerifierUtil::RefineBox> boxes; const auto box = e.GetActiveWorkpiece().GetStockBox();
        // The centre lies anywhere in the stock and the half width is 0.2 to 0.5 of its side, so a
        // box may reach outside: centre 0.1 and half width 0.3 span -0.2 to 0.4. Factors are 2, 3
        // or 4.
        for (int k = 0; k < 2; ++k) { VerifierUtil::RefineBox b{{}, {}, 2 + int(Pick(0, 2.9)), 0}; for (int i = 0; i < 3; ++i) { const double s = box.max[i] - box.min[i], m = Pick(0, 1), w = Pick(0.2, 0.5); b.minimum[i] = float(box.min[i] + s * (m - w)); b.maximum[i] = float(box.min[i] + s * (m + w)); } boxes.push_back(b); }
        // Half of the time the second box begins exactly where the first ends in x, so two refined
        // regions share a face.
        if (Pick(0, 1) < 0.5) { boxes[1] = boxes[0]; boxes[1].minimum[0] = boxes[0].maximum[0]; boxes[1].maximum[0] += box.max[0] - box.min[0]; }
        e.Refine(boxes); isRefined = true; f = Ask("refined", 1); if (!f.empty()) return f;
        // Blocks get a slot, a pocket's rim or a hole, all cut along Z; bars get a flat cut from
        // the side.
        if (kind == 'm') Mill1(int(Pick(0, 3))); else { axis = {0, 1, 0}; Tool(0, 1.5); const double z = Round(4, size.z - 4); From({-20, size.x - 2, z}); Go({20, size.x - 2, z}); }
        return Ask("cut again", 2);
    }
};
int main(int c, char** v)
{
    // Buffering by line lets each fault appear at once, also when the output goes to a file.
    setvbuf(stdout, 0, _IOLBF, 0); const char kind = v[1][0]; const unsigned first = strtoul(v[2], 0, 10), count = strtoul(v[3], 0, 10); unsigned faults = 0;
    for (unsigned n = first; n < first + count; ++n)
    {
        // Bars use models 2 and 3 only. This generator is used again just for the third way, so
        // WAY=2 alone gives the same turn as a full run.
        std::mt19937 r(n); const int model = kind == 'l' ? 2 + r() % 2 : 1 + r() % 3; double volumes[3][3], areas[3][3]; bool isWhole = true;
        for (int way = 0; way < 3; ++way)
        {
            if (getenv("WAY") && atoi(getenv("WAY")) != way) { isWhole = false; continue; }
            Job j{kind, n, model, way == 1 ? 1 / 25.4 : 1, {}};
            // A bar is moved along Z only, which keeps it on the turning axis. Blocks turn by
            // multiples of 45, at times with 7 or 0.02 added, so that faces run along the nails,
            // nearly along them, or clearly across.
            if (way == 2) { j.shift = kind == 'l' ? Vector{0, 0, -317.3} : Vector{431.7, -1250.2, 88.1}; if (kind != 'l') { j.isTurned = true; j.turn = Q::FromAxisAngle(float(r() % 4 * 45 + (r() % 2) * 0.02 + 7 * (r() % 2)), model == 1 ? FloatPoint(0, 0, 1) : cadcam::Normalized(FloatPoint(float(r() % 3), float(r() % 3), 1))); } }
            // Exceptions become fault texts, so the remaining ways and numbers still run.
            std::string f; try { f = j.Run(); } catch (const misc::qdException& e) { f = "thrown " + e.GetMessage().ToUtf8(); } catch (const std::exception& e) { f = std::string("thrown ") + e.what(); }
            if (!f.empty()) { ++faults; isWhole = false; printf("%c %u model %d %g %s: %s\n", kind, n, model, j.h / j.scale, std::array{"", "inches", "turned"}[way], f.substr(0, 300).c_str()); }
            // Everything is brought back to the part's units. The stored area is already
            // multiplied by the nail distance, so it is the volume of a layer one nail distance
            // thick.
            for (int i = 0; i < 3; ++i) { volumes[way][i] = j.volumes[i] / std::pow(j.scale, 3); areas[way][i] = j.areas[i] / j.scale / j.scale * j.h / j.scale; }
        }
        // Compared only if all three ways ran without a fault. For area 1000 and nails 0.5 apart
        // the layer is 500, so inches may differ by 1 and the moved part by 25.
        for (int i = 0; isWhole && i < (model == 1 ? 1 : 3); ++i) for (int way : {1, 2}) if (std::abs(volumes[way][i] - volumes[0][i]) > (way == 1 ? 0.002 : 0.05) * areas[0][i]) { ++faults; printf("%c %u model %d: %s state %d %g instead of %g, off by %.3g\n", kind, n, model, way == 1 ? "inches" : "turned", i, volumes[way][i], volumes[0][i], (volumes[way][i] - volumes[0][i]) / areas[0][i]); }
    }
    printf("done %c %u +%u: %u faulty\n", kind, first, count, faults);
}
