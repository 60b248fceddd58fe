// judge FIRST COUNT [v]: random tools beside a spinning bar; each nail end and random places against a search for the
// deepest place that the tool comes to. Prints programs with faults.
#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/turning/qdGenericExtrudedTool.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "geometry2d/qd2dPolyLine.h"
#include <cstdio>
#include <cmath>
#include <chrono>
#include <memory>
#include <ctime>
#include <queue>
#include <random>
using namespace Verifier;
using Frame = MATH::Frame<float>; using Q = MATH::Quaternion<float>; using V = cadcam::qdTPoint3d<float>;
using P = cadcam::qdTPoint2d<double>; using D = cadcam::qdTPoint3d<double>;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
constexpr double kPi = 3.14159265358979;
// A tool as a closed outline. If round, x is the radius and y the height along the axis; otherwise
// the outline lies in x and z and reaches from low to high in y.
struct Body {
    std::vector<P> outline; bool round; double low = 0, high = 0; // extruded: x,z outline? see ToLocal
    // Signed distance to the outline, positive inside. The sign comes from counting the edges
    // crossed by a ray, the size from the nearest edge.
    double Depth2(const P& p) const {
        bool in = false; double d = 1e9;
        for (size_t i = 0; i < outline.size(); ++i) {
            P a = outline[i], b = outline[(i + 1) % outline.size()];
            // Comparing both ends in the same way counts a shared corner once and leaves out level
            // edges, so the division has no zero below it.
            if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) in = !in;
            P e = b - a; double l = Dot(e, e); double t = l > 0 ? std::clamp(Dot(p - a, e) / l, 0., 1.) : 0;
            // An edge on the axis is no surface of the turned body, so it must not limit the
            // depth: in the middle of a cylinder of radius 5 the depth is 5, not 0. The skip comes
            // after the crossing test, because the edge still closes the outline.
            if (round && a.x == 0 && b.x == 0) continue;
            P q = p - a - e * t; d = std::min(d, std::hypot(q.x, q.y));
        }
        return in ? d : -d;
    }
    // Positive inside the tool, negative outside, and a true distance in both cases, which the
    // search in IsDeeper depends on.
    double Depth(const D& p) const { // in the tool's frame
        if (round) return Depth2({std::hypot(p.x, p.y), p.z});
        double a = Depth2({p.x, p.z}), b = std::min(p.y - low, high - p.y);
        // Beyond both the outline and the thickness the nearest place is on a rim: 3 and 4 outside
        // give -5. With one of them inside, the smaller value is already the distance.
        return a > 0 || b > 0 ? std::min(a, b) : -std::hypot(a, b);
    }
    // Radius of a ball around the tool's origin that holds the whole body; it turns an angle into
    // the longest way that a point of the tool can go.
    double Reach() const { double r = 0; for (auto& p : outline) r = std::max(r, std::hypot(p.x, p.y)); return std::hypot(r, std::max(std::abs(low), std::abs(high))); }
};
struct Move { Frame from, to; };
// in spindle coordinates: bar along Z
struct Oracle {
    // Despite its name, inverse holds the poses as they are; At does the inverting. way bounds how
    // far the tool's surface moves per unit of time, the whole move being one unit.
    const Body* body; std::vector<MATH::Frame<double>> inverse; double way = 0; bool stands = false;
    static constexpr int kTimes = 1 << 12;
    Oracle(const Body& b, const Frame& from, const Frame& to) : body(&b) {
        qdvGeneralLinearToolTrace trace(from, to);
        // The poses come from the engine's own trace, so both sides judge the same path. The float
        // rotation is normalized again in double, or its rounding would stretch distances.
        auto get = [&](double t) { Frame f = trace.GetPositionAt((float)t); MATH::Quaternion<double> q{f.rotation.w, f.rotation.x, f.rotation.y, f.rotation.z};
            return MATH::Frame<double>{D(f.position), q.Normalized()}; };
        stands = from.position == to.position && from.rotation == to.rotation;
        MATH::Frame<double> last = get(0);
        for (int i = 0; i <= kTimes; ++i) {
            auto f = get(double(i) / kTimes);
            // A quaternion and its negative are the same rotation; the absolute value of w picks
            // the shorter angle. The first pose has no predecessor and is only stored.
            if (i) { auto r = f.rotation * last.rotation.Conjugated(); double angle = 2 * std::atan2(std::sqrt(r.x*r.x+r.y*r.y+r.z*r.z), std::abs(r.w));
                way = std::max(way, (Length(f.position - last.position) + angle * b.Reach() * 1.0) ); }
            last = f; inverse.push_back(f);
        }
        // Scales the longest step up to the whole move, with 2 percent to spare.
        way *= kTimes * 1.02; // per unit of time; reach isn't the place's, but the surface's
    }
    // Depth of a place on the bar, turned by angle, at one of the stored times. Undoing the pose
    // brings the place into the tool's frame.
    double At(double radius, double length, double angle, int time) const {
        const auto& f = inverse[time];
        return body->Depth(f.rotation.Conjugated().Rotate(D{radius * std::cos(angle), radius * std::sin(angle), length} - f.position));
    }
    // A stretch of the circle, angle plus or minus half, over the time steps first to last.
    // Ordering by bound makes the queue hand out the most promising cell first.
    struct Cell { double bound, angle, half; int first, last; bool operator<(const Cell& o) const { return bound < o.bound; } };
    // whether some place on the circle is deeper than the limit
    bool IsDeeper(double radius, double length, double limit) const {
        // Branch and bound over angle and time: a cell is measured at its middle, dropped if its
        // bound stays within the limit, and otherwise split. One sample above the limit settles
        // the answer.
        std::priority_queue<Cell> cells;
        bool found = false;
        auto add = [&](double angle, double half, int first, int last) {
            int mid = (first + last) / 2; double d = At(radius, length, angle, mid);
            if (d > limit) found = true;
            // A distance changes no faster than the place moves, so the depth in a cell exceeds
            // the middle's by at most the arc to its end plus the tool's way to its farther time.
            // With half 0.1, radius 10 and a standing tool that is 1.
            double bound = d + half * radius + way * std::max(mid - first, last - mid) / double(kTimes);
            if (bound > limit) cells.push({bound, angle, half, first, last});
        };
        // Eight sectors with half width kPi / 8 cover the circle. A tool that stands needs a
        // single pose.
        for (int i = 0; i < 8; ++i) add(kPi * (i + 0.5) / 4, kPi / 8, 0, stands ? 0 : kTimes);
        int n = 0;
        // The cap on the cells bounds the run time; reaching it gives the same answer as finding
        // nothing.
        while (!found && !cells.empty() && ++n < 200000) {
            Cell c = cells.top(); cells.pop();
            double da = c.half * radius, dt = way * (c.last - c.first) / 2. / kTimes;
            // Such a cell is down to a tiny arc and neighbouring poses, and its middle was already
            // measured when it was added.
            if (da < 1e-4 && c.last - c.first <= 1) continue;
            // Halves whichever side adds more to the bound, as that brings it down fastest. Time
            // can't be split below one step.
            if (da >= dt || c.last - c.first <= 1) { add(c.angle - c.half / 2, c.half / 2, c.first, c.last); add(c.angle + c.half / 2, c.half / 2, c.first, c.last); }
            else { int mid = (c.first + c.last) / 2; add(c.angle, c.half, c.first, mid); add(c.angle, c.half, mid, c.last); }
        }
        return found;
    }
};
// Each seed makes a tool, a stock and one move, lets the engine cut it and compares nails with the
// Oracle. Environment variables change the run: PREC varies the precision, ECC uses a cube and an
// eccentric axis, BACK checks the way back instead, and CUTONLY just prints volume and time.
int main(int argc, char** argv)
{
    const int first = atoi(argv[1]), count = atoi(argv[2]); const bool verbose = argc > 3;
    int bad = 0; double slowest = 0; int slowestSeed = 0; double total = 0;
    for (int seed = first; seed < first + count; ++seed)
    {
        std::mt19937 r(seed);
        // Both ends are included. Taking the remainder of the raw generator keeps a seed's numbers
        // independent of the library's distributions; adding or moving a draw changes all the
        // programs after it.
        auto pick = [&](int a, int b) { return (int)(a + r() % (b - a + 1)); };
        const int roundness = pick(0, 3); // 0 random, 1 exact, 2 nearly, 3 inch-like
        // Apart from roundness 0, values snap to halves first. Roundness 2 then adds a tiny offset
        // to get faces that almost coincide, and 3 goes to thousandths of an inch: 12.5 becomes
        // 0.492 inches, which is 12.4968.
        auto real = [&](float a, float b) -> float { float v = a + (b - a) * (r() % 100001) / 100000.f;
            if (!roundness) return v; v = std::round(v * 2) / 2;
            const float off[] = {0, 1e-7f, 1e-5f, 1e-3f, -1e-5f, -1e-3f, 1e-4f, 0.01f};
            if (roundness == 2) v += off[pick(0, 7)];
            if (roundness == 3) v = std::round(v / 25.4f * 1000) / 1000 * 25.4f;
            return v; };
        Body body; body.round = pick(0, 2) > 0;
        const int kind = body.round ? pick(0, 6) : pick(0, 2);
        // R runs from 1 to 6 in halves, H from 10 to 30.
        const double R = std::max(1., std::round(real(2, 12)) / 2.0 * 1.0), H = 10 + pick(0, 20);
        if (body.round) {
            if (kind == 0) body.outline = {{0, 0}, {R, 0}, {R, H}, {0, H}};
            // Ball end: a quarter circle in 24 chords from the tip up to the full radius. The Body
            // and the engine's tool share these points, so the chords make no difference between
            // them.
            if (kind == 1) { for (int i = 0; i <= 24; ++i) body.outline.push_back({i == 0 ? 0 : R * std::sin(kPi / 48 * i), R - R * std::cos(kPi / 48 * i)}); body.outline.push_back({R, H + R}); body.outline.push_back({0, H + R}); }
            if (kind == 2) body.outline = {{0, 0}, {R, R}, {R, H + R}, {0, H + R}}; // drill
            if (kind == 3) body.outline = {{0, 0}, {R, 0}, {R, 2}, {R / 2, 2}, {R / 2, H}, {0, H}}; // T-slot
            if (kind == 4) body.outline = {{0, 0}, {1, 0}, {R + 1, R}, {1, 2 * R}, {1, H + 2 * R}, {0, H + 2 * R}}; // lollipop
            if (kind == 5) body.outline = {{R / 2, 0}, {R, 0}, {R, H}, {R / 2, H}}; // core drill
            if (kind == 6) body.outline = {{0, 2}, {R, 0}, {R, H}, {0, H}}; // dish
        } else {
            if (kind == 0) body.outline = {{0, 0}, {R + 1, 0}, {R + 1, H}, {0, H}};
            if (kind == 1) body.outline = {{0, 0}, {8, 0}, {8, 6}, {5, 6}, {5, 3}, {3, 3}, {3, 6}, {0, 6}}; // fork
            if (kind == 2) body.outline = {{0, 0}, {6, 2}, {5, 5}, {1, 4}};
            // The face is at y = 0 and the body reaches back to low; the solid below is extruded
            // by the same amount.
            body.high = 0; body.low = -double(pick(1, 6));
        }
        auto engine = std::make_unique<qdvRecordedEngine>();
        engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        const float precisions[] = {0.5f, 1, 0.25f, 2}; const float precision = getenv("PREC") ? precisions[seed % 4] : 0.5f; engine->SetPrecision(precision);
        const int axis = pick(0, 2);
        const Q bars[] = {{0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, -0.5f, -0.5f, -0.5f}, {}};
        const bool ecc = getenv("ECC"); Q bar = bars[axis]; V middle{0, 0, 0};
        // Two seeds of three get a slanting axis, and it no longer passes through the origin.
        if (ecc) { bar = seed % 3 ? Q::FromAxisAngle(real(-180, 180), {0, 0, 1}) * Q::FromAxisAngle(real(0, 180), {0, 1, 0}) : bar; middle = V{real(-5, 5), real(-5, 5), real(-5, 5)}; }
        const double length = 40, radius = 15;
        // A quarter of the bars sit 1000 along the axis, where neighbouring floats are about
        // 0.00006 apart, to show rounding trouble. pick comes before the test of ecc, so both ways
        // use up the same random numbers.
        const float base = pick(0, 3) == 0 && !ecc ? 1000 : 0; const V low = middle + bar.Rotate({0, 0, 20}) - V{12, 12, 12}, high = low + V{24, 24, 24};
        engine->SetStockCylinder(length, radius, bar.Rotate({0, 0, base}), bar.Rotate({0, 0, 1}), {}, {});
        if (ecc) engine->SetStockCube(low, high, {}, {});
        else engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        misc::qdAutoPointer<const cadcam::qdTool> tool;
        if (body.round) {
            // The core drill's outline doesn't end on the axis like the others, so it is closed by
            // repeating its first point.
            std::vector<P> points = body.outline; if (kind == 5) points.push_back(points.front());
            tool = misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric), cadcam::MakeCylinderArbor(0, 0, kMetric),
                cadcam::qdNonCuttingPartDefinition<double>(kMetric), cadcam::qdCuttingPartDefinition<double>(cadcam::MakeRevolvedSolidFromPoints(points, kMetric)), kMetric);
        } else {
            cadcam::qd2dContour<double> outline;
            for (size_t i = 0; i < body.outline.size(); ++i) outline.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(body.outline[i], body.outline[(i + 1) % body.outline.size()]));
            tool = misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(
                cadcam::qdExtrudedSolidDefinition<double>({outline}, 1e-6, {0, 0, body.low}, 0, kMetric)), cadcam::qdHolderDefinition<double>(cadcam::qdExtrudedSolidDefinition<double>(kMetric)), kMetric);
        }
        engine->SetTool(tool, 1);
        // Body counts the whole thickness of the insert, so the engine has to cut with it too.
        VerifierUtil::qdvToolBehavior behavior; behavior.Flute.SimulateThicknessInTurning = true;
        // The same axis that toStock maps the spindle's Z onto; the two must agree.
        if (ecc) { const V d = bar.Rotate({0, 0, 1}); behavior.EccentricMode = 1; behavior.EccentricPosition = {middle.x, middle.y, middle.z}; behavior.EccentricDirection = {d.x, d.y, d.z}; }
        engine->SetToolBehavior(behavior, false);
        // orientation
        const int lean = pick(0, 6);
        auto orient = [&]() -> Q {
            switch (lean) {
            case 0: return Q{};
            case 1: return Q::FromAxisAngle(90, {0, 1, 0});
            case 2: return Q::FromAxisAngle(90, {1, 0, 0});
            case 3: return Q::FromAxisAngle(pick(0, 1) ? 45.f : 30.f, {0, 1, 0});
            case 4: return Q::FromAxisAngle(90.02f, {0, 1, 0}) * Q::FromAxisAngle(0.02f * pick(-1, 1), {0, 0, 1});
            case 5: return Q::FromAxisAngle(180, {1, 0, 0});
            default: return Q::FromAxisAngle(real(-180, 180), {0, 0, 1}) * Q::FromAxisAngle(real(0, 180), {0, 1, 0});
            } };
        const bool swings = pick(0, 3) == 0;
        // Offset beside the axis: none, exactly one R so that a round tool's side can pass through
        // the axis, or random.
        auto across = [&]() -> float { switch (pick(0, 4)) { case 0: case 1: return 0; case 2: return (float)R; case 3: return -(float)R; default: return real(-12, 12); } };
        // The ranges reach a little past the axis, the radius of 15 and both ends of the bar, so
        // that some tools miss or just graze it.
        auto place = [&](const Q& q) { V at{pick(0, 3) == 0 ? 0.f : real(-2, 18), across(), real(-3, 43)}; if (pick(0, 3) == 0) at = at + q.Rotate({0, 0, -(float)pick(0, 10)}); return at; };
        Q q = orient(); Frame from{place(q), q};
        Q q2 = q; if (swings) q2 = lean == 6 ? orient() : q * Q::FromAxisAngle(real(-90, 90), pick(0, 1) ? V{0, 1, 0} : V{1, 0, 0});
        Frame to{place(q2), q2};
        // Ends that share two coordinates give straight moves along one axis, even with a value
        // borrowed from another coordinate.
        if (pick(0, 3) == 0) { V p = from.position; p[pick(0, 2)] = to.position[pick(0, 2)]; to.position = p; }
        // A move without length, which the Oracle treats as standing.
        if (pick(0, 9) == 0 && !swings) to = from;
        // From spindle to stock coordinates; check goes the opposite way and has to undo the same
        // steps in reverse.
        auto toStock = [&](const Frame& f) { return Frame{middle + bar.Rotate(f.position + V{0, 0, base}), bar * f.rotation}; };
        const double t0 = std::clock();
        engine->Cut(toStock(from), toStock(to));
        const double ms = (std::clock() - t0) / 1000;
        total += ms; if (ms > slowest) slowest = ms, slowestSeed = seed;
        // Goes back over the path just cut, in rapid mode and without tolerance. The tool has
        // already cleared that room, so a collision or more than 1 of lost volume is a fault.
        // Splitting at 0.4 makes two moves that don't match the cut's ends.
        if (getenv("BACK")) { const double b0 = std::clock();
            std::vector<VerifierUtil::VerificationResult> results; engine->SetRapidCollisionTolerance(0); engine->SetCollisionTolerance(0);
            const float before = engine->GetCurrentStockVolume();
            const qdvGeneralLinearToolTrace trace(toStock(from), toStock(to)); const Frame mid = trace.GetPositionAt(0.4f);
            engine->SetRapidMode(true);
            engine->BufferedCut(toStock(to), mid); engine->BufferedCut(mid, toStock(from)); engine->SimulateBufferedCuts(results);
            bool hit = false; for (auto& x : results) hit |= x.collisionFlags != 0;
            const float lost = before - engine->GetCurrentStockVolume();
            if (hit || lost > 1) { ++bad; std::printf("%d %s%d R%g lean%d%s round%d axis%d (%g %g %g)-(%g %g %g) hit%d lost %.2f\n", seed, body.round ? "r" : "x", kind, R, lean, swings ? "s" : "", roundness, axis, from.position.x, from.position.y, from.position.z, to.position.x, to.position.y, to.position.z, hit, lost); }
            const double bms = (std::clock() - b0) / 1000; if (bms > 1000) std::printf("%d slow %.0f (cut %.0f)\n", seed, bms, ms); std::fflush(stdout); continue; }
        if (getenv("CUTONLY")) { std::printf("%d %s%d R%g lean%d%s (%g %g %g)-(%g %g %g) volume %.2f %.1fms\n", seed, body.round ? "r" : "x", kind, R, lean, swings ? "s" : "", from.position.x, from.position.y, from.position.z, to.position.x, to.position.y, to.position.z, engine->GetCurrentStockVolume(), ms); continue; }
        Oracle oracle(body, from, to);
        // Tolerance in depth: 0.04 up to precision 0.5 and in proportion above, so 0.16 at
        // precision 2; double for swinging tools.
        const double kNear = (swings ? 0.08 : 0.04) * std::max(1.f, 2 * precision);
        int over = 0, under = 0; double worst = 0; std::string text;
        const Q back = bar.Conjugated();
        for (const qdvListSurface& board : engine->GetActiveWorkpiece().FindExtended()->GetSurfaces()) {
            const uint32_t dir = board.GetDirection();
            const int n1 = board.GetFirstAxis().count, n2 = board.GetSecondAxis().count;
            for (int sample = 0; sample < 60; ++sample) {
                int i = r() % n1, j = r() % n2; 
                // Half of the samples go within two nails of the middle, where circles around the
                // spindle are small.
                if (sample % 2) { // near the axis's plane
                    if ((dir + 1) % 3 != (uint32_t)axis) i = n1 / 2 + pick(-2, 2); 
                    if ((dir + 2) % 3 != (uint32_t)axis) j = n2 / 2 + pick(-2, 2); }
                const qdvNail& nail = board.GetNail(i, j);
                V at; at[(dir + 1) % 3] = board.GetFirstAxis().GetCoordinate(i); at[(dir + 2) % 3] = board.GetSecondAxis().GetCoordinate(j);
                // Brings a place on a nail into spindle coordinates, where its radius and height
                // name the circle that it runs through as the bar turns.
                auto check = [&](double height, int what) { // 0 border, 1 material, -1 none
                    V p = at; p[dir] = board.GetBase() + (float)height; const V s = back.Rotate(p - middle) - V{0, 0, base};
                    const double rad = std::hypot(s.x, s.y);
                    const double inside = ecc ? std::min({p.x - low.x, p.y - low.y, p.z - low.z, high.x - p.x, high.y - p.y, high.z - p.z}) : std::min({radius - rad, (double)s.z, length - s.z});
                    // Close to the stock's own surface or outside it, a border or a gap needs no
                    // tool to explain it. Material is still checked, since it must not remain
                    // anywhere the tool has been.
                    if (what != 1 && inside < 0.05 * std::max(1.f, 2 * precision)) return;
                    // Under means that something remains where the tool came deeper than the
                    // tolerance. Over, below, means that something is gone though the tool stayed
                    // farther away than the tolerance. A border takes both tests, so the deepest
                    // visit there must be near zero.
                    if (what >= 0 && oracle.IsDeeper(rad, s.z, kNear)) { ++under; char b[100]; if (under < 4) snprintf(b, 100, " under(%d r%.3f z%.3f d%d)", what, rad, s.z, dir), text += b; }
                    if (what <= 0 && !oracle.IsDeeper(rad, s.z, -kNear)) { ++over; char b[100]; if (over < 4) snprintf(b, 100, " over(%d r%.3f z%.3f d%d)", what, rad, s.z, dir), text += b; }
                };
                for (size_t k = 0; k < nail.size(); ++k) check(nail[k].height, 0);
                for (int k = 0; k < 3; ++k) {
                    const double h = (ecc ? 24 : axis == (int)dir ? length : 2 * radius) * (r() % 10001) / 10000.;
                    // Borders alternate between entering and leaving material, so an odd number at
                    // or below h means material: with borders at 2 and 9, 5 is inside and 12 is
                    // not.
                    bool has = false; for (size_t m = 0; m < nail.size(); ++m) has ^= nail[m].height <= h;
                    check(h, has ? 1 : -1);
                }
            }
        }
        if (over || under || verbose) {
            ++bad;
            std::printf("%d %s%d R%g H%g lean%d%s round%d axis%d base%g (%g %g %g)-(%g %g %g): over %d under %d%s %.1fms\n", seed, body.round ? "r" : "x", kind, R, H, lean, swings ? "s" : "", roundness, axis, base,
                from.position.x, from.position.y, from.position.z, to.position.x, to.position.y, to.position.z, over, under, text.c_str(), ms);
            std::fflush(stdout);
        }
    }
    std::printf("%d of %d; cuts %.0f ms, slowest %.0f (%d)\n", bad, count, total, slowest, slowestSeed);
}
