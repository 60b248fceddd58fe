// holders FIRST COUNT [v]: inserts with real holders on a turning bar: turning, grooving, parting, boring, rapid moves and
// threads. What collides according to the engine against a raster of the half-plane beside the axis.
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "geometry2d/qd2dLine.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/turning/qdGenericExtrudedTool.h"
#include <cmath>
#include <cstdio>
#include <ctime>
#include <random>
using namespace Verifier;
using Frame = MATH::Frame<float>; using Q = MATH::Quaternion<float>; using V = cadcam::qdTPoint3d<float>; using P = cadcam::qdTPoint2d<double>;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
using Outline = std::vector<P>; // radial, along the bar; from the tip
// The raster's 200 by 75 cells of 0.2 make 40 by 15, the size of the stock cylinder set in main.
// The two must change together.
constexpr double kCell = 0.2; constexpr int kLength = 200, kRadius = 75;
struct Field { // signed distance from an outline, negative inside
    // The grid of 1000 nodes covers 100 to each side of the tip. 1e9 marks a node that hasn't been
    // worked out yet.
    static constexpr int kN = 1000; std::vector<float> d; Outline o;
    Field(const Outline& outline) : d(kN * kN, 1e9f), o(outline) {}
    // Takes the nearest node, so 1.07 is read at 1.0 and the answer can be off by about 0.14, half
    // a cell's diagonal. Outside the grid 99 stands for far away.
    float At(double x, double y) { const int i = std::lround(x / kCell) + kN / 2, j = std::lround(y / kCell) + kN / 2; if (i < 0 || j < 0 || i >= kN || j >= kN) return 99;
        // A node is computed at its first use and then kept, which pays because the same few are
        // asked for at each step of a move.
        float& f = d[i * kN + j]; if (f < 1e8f) return f;
        const P p{(i - kN / 2) * kCell, (j - kN / 2) * kCell}; bool in = false; double best = 1e9;
        for (size_t k = 0; k < o.size(); ++k) { const P a = o[k], e = o[(k + 1) % o.size()] - a;
            if ((a.y > p.y) != (o[(k + 1) % o.size()].y > p.y) && p.x < a.x + e.x * (p.y - a.y) / e.y) in = !in;
            const P q = p - a - e * std::clamp(Dot(p - a, e) / Dot(e, e), 0., 1.); best = std::min(best, std::hypot(q.x, q.y)); }
        return f = in ? -best : best; }
    // A ring of the turning bar meets the solid at several heights h below the tip's plane, where
    // its distance from the middle is the root of radius² - h². With radius 5 and thickness 6 the
    // heights are 0, 2, 4 and 6: at 4 it meets at 3 and -3, and 6 is beyond the ring. The
    // thickness must be above zero or the loop wouldn't move on.
    float AtRing(double radius, double length, const P& tip, double thick) { // the nearest of the ring's places in the solid's thickness
        float best = 99; for (double h = 0; h <= thick + 1e-9; h += thick / 3) { if (h > radius) break; const double x = std::sqrt(radius * radius - h * h);
            best = std::min({best, At(x - tip.x, length - tip.y), At(-x - tip.x, length - tip.y)}); } return best; }
};
struct Tool { const char* name; Outline flute, holder; double fluteThick, holderThick; };
const Tool kTools[] = {
    {"turn", {{0, 0}, {4, 0.4}, {4.4, 4.4}, {0.4, 4}}, {{1, 1}, {35, 1}, {35, 14}, {6, 14}, {1, 5}}, 1.5, 6},
    {"groove", {{0, 0}, {0, 2}, {8, 1.8}, {8, 0.2}}, {{6, 0.3}, {6, 1.7}, {12, 1.7}, {12, 10}, {35, 10}, {35, -4}, {12, -4}, {12, 0.3}}, 1.5, 6},
    {"bore", {{0, 0}, {-2.4, 0.3}, {-2.6, 2.6}, {-0.3, 2.4}}, {{-1, 1}, {-5, 1}, {-5, 38}, {-1, 38}}, 1, 2},
    {"face", {{0, 0}, {0.4, 4}, {4.4, 4.4}, {4, 0.4}}, {{1, 1}, {1, 30}, {12, 30}, {12, 1}}, 1.5, 6},
};
// Each outline is closed from its last corner to its first and given its thickness downwards from
// the tip's plane, the same heights that AtRing samples.
misc::qdAutoPointer<const cadcam::qdTool> Make(const Tool& t) {
    auto make = [](const Outline& c, double thick) { cadcam::qd2dContour<double> o; for (size_t i = 0; i < c.size(); ++i) o.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(c[i], c[(i + 1) % c.size()]));
        return cadcam::qdExtrudedSolidDefinition<double>({o}, 1e-6, {0, 0, -thick}, 0, kMetric); };
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(make(t.flute, t.fluteThick)), cadcam::qdHolderDefinition<double>(make(t.holder, t.holderThick)), kMetric); }
int main(int argc, char** argv)
{
    const bool verbose = argc > 3; int bad = 0, hits = 0, first = atoi(argv[1]), count = atoi(argv[2]); double slow = 0;
    for (int seed = first; seed < first + count; ++seed) {
        // Seeds take turns between tenths, whole numbers, and whole numbers off by up to 1e-5
        // either way.
        std::mt19937 r(seed); auto real = [&](float a, float b) { float v = a + (b - a) * (r() % 100001) / 100000.f; return seed % 3 == 0 ? std::round(v * 10) / 10 : seed % 3 == 1 ? std::round(v) : std::round(v) + 1e-5f * int(r() % 3 - 1); };
        const int axis = r() % 3; const Q bars[] = {{0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, -0.5f, -0.5f, -0.5f}, {}}; const Q bar = bars[axis];
        auto engine = std::make_unique<qdvRecordedEngine>(); engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); const float precision = r() % 2 ? 0.5f : 0.3f; engine->SetPrecision(precision);
        engine->SetCollisionTolerance(0); engine->SetRapidCollisionTolerance(0);
        engine->SetStockCylinder(40, 15, {0, 0, 0}, bar.Rotate({0, 0, 1}), {}, {}); engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        // One cell for each length and radius, 1 while there is stock. It lasts through the three
        // jobs, as the engine's stock does, so later tools meet what earlier ones left.
        std::vector<char> material(kLength * kRadius, 1);
        std::string text;
        for (int job = 0; job < 3; ++job) {
            const Tool& tool = kTools[r() % 4]; Field flute(tool.flute), holder(tool.holder);
            engine->SetTool(Make(tool), job + 1);
            VerifierUtil::qdvToolBehavior b; engine->GetToolBehavior(b, false); b.Flute.SimulateThicknessInTurning = b.Holder.SimulateThicknessInTurning = true; b.Holder.IsCollisionChecked = true; engine->SetToolBehavior(b, false);
            P from{real(0, 18), real(-4, 44)};
            for (int move = 0; move < 5; ++move) {
                // A move changes radius, length or both. If the radius stays, the length is drawn
                // anew, so that the tool doesn't simply stand still.
                P to = from; if (r() % 3) to.x = real(-1, 18); if (r() % 2 || to.x == from.x) to.y = real(-4, 44);
                const bool rapid = r() % 4 == 0; engine->SetRapidMode(rapid);
                const double t0 = std::clock();
                engine->Cut({bar.Rotate({float(from.x), 0, float(from.y)}), bar}, {bar.Rotate({float(to.x), 0, float(to.y)}), bar});
                slow = std::max(slow, (std::clock() - t0) / 1000.);
                const auto flags = engine->GetVerificationResult(); if (verbose) std::printf("job %d %s %s(%.9g %.9g)-(%.9g %.9g) flags %x\n", job, tool.name, rapid ? "rapid " : "", from.x, from.y, to.x, to.y, flags);
                float deepest = 99, deepestFlute = 99; P where{};
                const int steps = std::max(1., Length(to - from) / kCell);
                // Follows the move in steps of about one cell, both ends included, and at least
                // one step even for a move without length.
                for (int s = 0; s <= steps; ++s) { const P tip = from + (to - from) * (double(s) / steps);
                    for (int pass = 0; pass < 2; ++pass) // the flute takes its part first
                        for (int i = 0; i < kLength; ++i) for (int j = 0; j < kRadius; ++j) if (char& m = material[i * kRadius + j]; m) {
                            const double z = (i + 0.5) * kCell, rad = (j + 0.5) * kCell;
                            // The inserts in kTools reach at most 4.4 along the bar from the tip,
                            // so rows more than 6 away can be skipped to save time. A longer
                            // insert needs a wider band.
                            if (!pass && (z < tip.y - 6 || z > tip.y + 6 )) continue;
                            // A cell goes when its middle is within half a cell, 0.1, of the
                            // insert. Its depth is noted first, since a rapid move is judged by
                            // what the insert ran into.
                            if (!pass) { const float d = flute.AtRing(rad, z, tip, tool.fluteThick); if (d <= 0.1) { deepestFlute = std::min(deepestFlute, d); m = 0; } else if (d < deepestFlute) deepestFlute = d; }
                            else if (const float d = holder.AtRing(rad, z, tip, tool.holderThick); d < deepest) deepest = d, where = {rad, z}; } }
                // Allows for the raster's coarse cells and for the engine's precision: 0.3 at
                // precision 0.5.
                const float near = 0.25f + 0.1f * precision;
                // what the holder cut away isn't: it only collides
                auto judge = [&](const char* part, bool got, float d) { if (got) ++hits; if (got ? d > near + 0.1f : d < -near - 0.1f) { ++bad; char line[300]; std::snprintf(line, 300, "%d job %d move %d %s%s of %s (%g %g)-(%g %g) axis %d precision %g: %s, depth %.2f at radius %.2f length %.2f", seed, job, move, rapid ? "rapid " : "", part, tool.name, from.x, from.y, to.x, to.y, axis, precision, got ? "reported" : "not reported", -d, where.x, where.y); std::puts(line), std::fflush(stdout); return true; } return false; };
                bool wrong = judge("holder", flags & VerifierUtil::VerificationResult::HolderCollision, deepest);
                // In a feed move the insert is meant to meet stock, so it is judged only when
                // rapid.
                if (rapid) wrong |= judge("flute", flags & VerifierUtil::VerificationResult::FluteCollision, deepestFlute);
                // After a wrong move the raster and the engine may no longer hold the same stock,
                // so the rest of the seed would tell nothing. Setting job to 9 ends the outer loop
                // as well.
                if (wrong) { job = 9; break; }
                from = to; } } }
    std::printf("%d bad, %d hits, slowest %.0f ms\n", bad, hits, slow);
}
