// finish FIRST COUNT [v]: form mills (barrel, lens, tangent, taper, advanced, lollipop, dovetail, convex tip) finish a
// block; gouges, excess, engagement, volumes and collisions are compared with samples of the exact outlines.
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/mills/barrel/qdBarrelAdvancedMill.h"
#include "tools/mills/barrel/qdBarrelLensMill.h"
#include "tools/mills/barrel/qdBarrelMill.h"
#include "tools/mills/barrel/qdBarrelTangentMill.h"
#include "tools/mills/barrel/qdBarrelTaperMill.h"
#include "tools/mills/qdConvexTipMill.h"
#include "tools/mills/qdDoveMill.h"
#include "tools/mills/qdLolMill.h"
#include <array>
#include <cstdio>
#include <cstdlib>
#include <numbers>
#include <random>
using namespace cadcam;
using P2 = qdTPoint2d<double>; using V = qdTPoint3d<double>; using VF = qdTPoint3d<float>; using Q = MATH::Quaternion<float>; using Frame = MATH::Frame<float>;
constexpr double kPi = std::numbers::pi;
constexpr double W = 30, H = 20; // of the block

// A profile in the half plane beside the tool's axis: x is the distance from the axis, y the
// height above the tip. The points must run from the axis at the tip outward and up and back to
// the axis, since the edge normals in main take their outward side from this order. No edge along
// the axis is stored.
struct Outline // closed with the axis
{
    std::vector<P2> p; double rmax = 0, low = 1e9, high = -1e9;
    void to(P2 q) { p.push_back(q); rmax = std::max(rmax, q.x); low = std::min(low, q.y); high = std::max(high, q.y); }
    // Goes from the last point to e around c, so a point must have been added before. The radius
    // comes from that last point; e is expected at the same distance and is added exactly, so that
    // rounding doesn't open the outline.
    void arc(P2 c, P2 e) // the short way
    {
        const P2 s = p.back(); const double r = std::hypot(s.x - c.x, s.y - c.y), a = std::atan2(s.y - c.y, s.x - c.x);
        // The difference of two atan2 angles can lie anywhere between -2 pi and 2 pi; this brings
        // it to at most half a turn. 350 degrees become -10.
        double b = std::atan2(e.y - c.y, e.x - c.x) - a; if (b > kPi) b -= 2 * kPi; if (b < -kPi) b += 2 * kPi;
        // A chord over angle v leaves its arc by r (1 - cos(v / 2)), so this keeps the error near
        // 5e-4, with at most 0.5 rad per chord. For r = 10 a chord spans 0.02 rad and a quarter
        // turn takes 79. The inner min keeps acos in its range for tiny radii.
        const int n = 1 + std::abs(b) / std::min(0.5, 2 * std::acos(1 - std::min(0.5, 5e-4 / r)));
        for (int i = 1; i < n; ++i) to({c.x + r * std::cos(a + b * i / n), c.y + r * std::sin(a + b * i / n)});
        to(e);
    }
    double d(double x, double y) const // below 0 inside
    {
        // More than 2 outside the bounding box, this returns a distance that may be too short, but
        // not too long. That is enough for near(), which then only splits the way more often, and
        // it saves the loop for most of a long way.
        const double far = std::max({x - rmax, low - y, y - high}); if (far > 2) return far;
        // Parity of the edges crossed by a ray that leaves the point away from the axis. As x is
        // not negative the ray can't meet the axis, which is why the closing edge isn't needed. A
        // level edge fails the first test, so there is no division by its zero height.
        bool in = false; double n = 1e30;
        for (size_t i = 0; i + 1 < p.size(); ++i)
        {
            const P2 s{p[i + 1].x - p[i].x, p[i + 1].y - p[i].y}, t{x - p[i].x, y - p[i].y}; const double q = s.x * s.x + s.y * s.y; if (q == 0) continue;
            in ^= (t.y < 0) != (t.y < s.y) && t.x < s.x * t.y / s.y;
            // The foot of the perpendicular, clamped to the ends of the edge. Squares are
            // compared, and one root is taken at the end.
            const double u = std::clamp((t.x * s.x + t.y * s.y) / q, 0., 1.), dx = t.x - s.x * u, dy = t.y - s.y * u; n = std::min(n, dx * dx + dy * dy);
        }
        return in ? -std::sqrt(n) : std::sqrt(n);
    }
};
// part holds flute, shaft, arbor and holder in this order; main uses the same index as the bit
// number in the collision flags. Outlines are always in millimetres, while make is built in the
// engine's numbers.
struct Tool { std::string name; std::array<Outline, 4> part; MillingHost::Tool make; MillingHost::Tool inch; };
struct Pose { V tip, axis; };
// One cut: the tip runs straight from a to b while the axis swings evenly from u to w on a great
// circle. Both axes must have length 1.
struct Way
{
    V a, b, u, w; double angle; // of tip and axis
    Way(V a, V b, V u, V w) : a(a), b(b), u(u), w(w), angle(std::atan2(Length(Cross(u, w)), Dot(u, w))) {}
    // The weighted sines keep the axis at length 1 and its turning rate constant. Below 1e-9 the
    // division by sin(angle) would fail, so the axis is taken as fixed.
    Pose at(double t) const { return {a + (b - a) * t, angle < 1e-9 ? u : (u * std::sin((1 - t) * angle) + w * std::sin(t * angle)) / std::sin(angle)}; }
};
// Turns a place in space into the coordinates of an Outline. Rounding can make the difference of
// squares slightly negative for points on the axis, hence the max before the root.
static P2 locate(const Pose& s, const V& p) { const V q = p - s.tip; const double h = Dot(q, s.axis); return {std::sqrt(std::max(0., Dot(q, q) - h * h)), h}; }
// whether the outline comes nearer to a point than d
static bool near(const Way& w, const Outline& o, const V& p, double d, double t0 = 0, double t1 = 1)
{
    // Looks at the middle of the time span and splits it only if the answer isn't certain from
    // there. A negative d asks whether the point gets deeper than -d into the outline.
    const double t = (t0 + t1) / 2, h = (t1 - t0) / 2; const P2 q = locate(w.at(t), p);
    const double reserve = o.d(q.x, q.y) - d; if (reserve < 0) return true;
    // An upper bound for how far the point can move relative to the tool within half the span: the
    // tip's travel plus the swing times the greatest distance from the tip. The distance to an
    // outline can't change faster than the point moves.
    const double reach = h * (Length(w.b - w.a) * 1.0001 + w.angle * (std::hypot(q.x, q.y) + h * Length(w.b - w.a)));
    // A straight way of 10 has a reach of about 5 from its middle; with 6 in reserve it is settled
    // at once, with 3 both halves are searched. The 0.01 ends the recursion, so a contact less
    // deep than that can go unnoticed.
    if (reach <= std::max(reserve, 0.01)) return false;
    return near(w, o, p, d, t0, t) || near(w, o, p, d, t, t1);
}
static double first(const Way& w, const Outline& o, const V& p, double d) // time, or 9
{
    // 9 lies beyond the end of each way, so callers can compare with t > 1.
    if (!near(w, o, p, d)) return 9; double a = 0, b = 1;
    // Each test spans from 0 to m, not from a, and so closes in on the first contact even if the
    // point is met again later. Ten halvings give 1/1024 of the way. The later end is returned: a
    // point touched from the start gets 1/1024, not 0.
    for (int i = 0; i < 10; ++i) { const double m = (a + b) / 2; (near(w, o, p, d, 0, m) ? b : a) = m; }
    return b;
}

static Tool drawTool(std::mt19937& r, int kind, double s) // s: 1, or what makes inches of it
{
    // Steps of a thousandth with both ends included. Each call takes one number from the
    // generator, so one draw more or less changes all that follows for the same seed.
    auto u = [&](double a, double b) { return a + (b - a) * (r() % 1001) / 1000.; };
    using Units = measures::qdMeasurable::Units; 
    Tool t; Outline& f = t.part[0]; f.to({0, 0});
    // S is the height where the shaft ends and the arbor begins, so a flute has to end below the
    // smallest S, 22. The kinds below whose height is derived give up with throw 1 before they get
    // there.
    const double D = std::round(u(4, 12)), S = std::round(u(22, 34)), dh = 24, ha = 6, da = std::round(u(D, D + 4)); double L = std::round(u(10, 18)), top = D / 2; // radius of the shaft
    char text[200]; std::function<MillingHost::Tool(double, Units)> make;
    // The 20 here and the height of the last cylinder below must stay equal, or the engine and the
    // samples would see different holders.
    const auto holder = [=](double s, Units m) { return MakeCylinderHolder(dh * s, 20 * s, m); }; const auto arbor = [=](double s, Units m) { return MakeCylinderArbor(da * s, ha * s, m); };
    auto inner = [](P2 c, double R, P2 b, double q) { const double k = R / (R - q); return P2{c.x + (b.x - c.x) * k, c.y + (b.y - c.y) * k}; }; // where an arc about b touches the one about c from inside
    if (kind == 0) {
        const double Du = std::round(u(D / 2, D - 1)), R = std::round(u(15, 100)), q = u(0, 1) < .3 ? 0 : u(0.2, 1);
        // The centre lies R inside the greatest radius, and its height is chosen so that the arc
        // passes Du / 2 exactly at L. With D 10, Du 8, R 50, L 15: hu = sqrt(2500 - 2401) = 9.95,
        // so the tool is widest at 5.05.
        const double hu = std::sqrt(R * R - std::pow(R + Du / 2 - D / 2, 2)); const P2 c{D / 2 - R, L - hu}; if (!(c.y > q)) throw 1;
        // The corner's centre is q above the bottom and R - q from c, as two arcs that touch from
        // inside need. Written as !(k.x > 0), the test also drops the NaN of a negative root.
        const P2 k{c.x + std::sqrt((R - q) * (R - q) - (c.y - q) * (c.y - q)), q}; if (!(k.x > 0)) throw 1;
        // Without a corner k is the place where the barrel meets the bottom, and inner() isn't
        // needed.
        f.to({k.x, 0}); if (q > 0) f.arc(k, inner(c, R, k, q)); f.arc(c, {Du / 2, L}); top = Du / 2;
        std::snprintf(text, 200, "barrel D %g Du %g L %g R %g r %g", D, Du, L, R, q);
        make = [=](double s, Units m) -> MillingHost::Tool { return misc::MakeAutoPointer<qdBarrelMill>(Du * s, D * s, holder(s, m), S * s, L * s, arbor(s, m), q * s, R * s, m); };
    } else if (kind == 1) {
        // The exponent is drawn, so small radii come as often as large ones, from 16 to 316. The
        // centre is on the axis, which puts the lowest point at the tip. With D 10, R 20, q 1 the
        // corner's centre is at 4 and 20 - sqrt(361 - 16) = 1.43.
        const double R = std::round(std::pow(10, u(1.2, 2.5))), q = std::round(u(0.2, D / 2 - 1) * 10) / 10; const P2 c{0, R}, k{D / 2 - q, R - std::sqrt((R - q) * (R - q) - (D / 2 - q) * (D / 2 - q))};
        f.arc(c, inner(c, R, k, q)); f.arc(k, {D / 2, k.y}); f.to({D / 2, L});
        std::snprintf(text, 200, "lens D %g L %g R %g r %g", D, L, R, q);
        make = [=](double s, Units m) -> MillingHost::Tool { return misc::MakeAutoPointer<qdBarrelLensMill>(D * s, holder(s, m), S * s, L * s, arbor(s, m), q * s, R * s, qdBarrelLensMill::Shoulder(D * s, L * s, m), m); };
    } else if (kind == 2) {
        // The tip is a ball about {0, q}; c is R - q from it and R inside the wall, so the arc
        // goes over into the wall without a kink. With D 10, R 50, q 2: c.y = sqrt(48 * 48 - 45 *
        // 45) + 2 = 18.7.
        const double R = std::round(u(20, 250)), q = std::round(u(0.5, D / 2 - 0.5) * 10) / 10, m0 = R - D / 2; const P2 c{D / 2 - R, std::sqrt((R - q) * (R - q) - m0 * m0) + q}, k{0, q};
        if (c.y > 20) throw 1; f.arc(k, inner(c, R, k, q)); f.arc(c, {D / 2, c.y}); L = std::max(L, c.y); f.to({D / 2, L});
        std::snprintf(text, 200, "tangent D %g L %g R %g r %g", D, L, R, q);
        make = [=](double s, Units m) -> MillingHost::Tool { return misc::MakeAutoPointer<qdBarrelTangentMill>(D * s, R * s, q * s, holder(s, m), S * s, L * s, arbor(s, m), qdBarrelTangentMill::Shoulder(D * s, L * s, m), m); };
    } else if (kind == 3) {
        const double R = std::round(u(50, 500)), q = std::round(u(0.5, 2) * 10) / 10, T = std::round(u(8, 40)), Ru = std::round(u(0.5, D / 2) * 10) / 10, U = D / 2; if (q >= U) throw 1;
        // For a trial angle a, the centre of the barrel arc that touches the ball of the tip at a
        // + T degrees below the horizontal.
        double lo = 0, hi = 89 - T; auto centre = [&](double a) { const double g = (a + T) * kPi / 180; return P2{-(R - q) * std::cos(g), q + (R - q) * std::sin(g)}; };
        // How many degrees the chord of the barrel arc, from the tip's ball to where it reaches
        // radius U, leans more than T. The arc sought has 0 here.
        auto lean = [&](double a) { const double g = (a + T) * kPi / 180; const P2 c = centre(a), s{q * std::cos(g), q - q * std::sin(g)}; const double y = c.y - std::sqrt(std::max(0., R * R - (U - c.x) * (U - c.x))); return std::atan2(U - s.x, y - s.y) * 180 / kPi - T; };
        // Bisection on a; it relies on lean() growing with a. If there is no zero between the
        // limits it runs into one of them, which the check of lean(lo) below turns into a dropped
        // draw.
        for (int i = 0; i < 60; ++i) { const double m = (lo + hi) / 2; (lean(m) < 0 ? lo : hi) = m; } // the more it leans the ...
        const P2 c = centre(lo); const double g = (lo + T) * kPi / 180; f.arc({0, q}, {q * std::cos(g), q - q * std::sin(g)});
        const P2 k{U - Ru, c.y - std::sqrt((R - Ru) * (R - Ru) - (U - Ru - c.x) * (U - Ru - c.x))}; f.arc(c, inner(c, R, k, Ru)); f.arc(k, {U, k.y}); if (k.y > 20 || !(std::abs(lean(lo)) < 1e-6)) throw 1; L = std::max(L, k.y); f.to({U, L});
        std::snprintf(text, 200, "taper D %g L %g R %g r %g T %g Ru %g", D, L, R, q, T, Ru);
        make = [=](double s, Units m) -> MillingHost::Tool { return misc::MakeAutoPointer<qdBarrelTaperMill>(D * s, T, q * s, R * s, Ru * s, 0, holder(s, m), S * s, L * s, arbor(s, m), qdBarrelTaperMill::Shoulder(D * s, L * s, m), m); };
    } else if (kind == 4) {
        // Two arcs, so that a vertex lies exactly on the greatest radius. The ball ends where it
        // is as narrow as the neck: for D 10 and d 6 at 5 + sqrt(100 - 36) / 2 = 9.
        const double d = std::round(u(D / 3, D - 1)); f.arc({0, D / 2}, {D / 2, D / 2}); f.arc({0, D / 2}, {d / 2, D / 2 + std::sqrt(D * D - d * d) / 2}); L = std::max(L, D); f.to({d / 2, L}); top = d / 2;
        std::snprintf(text, 200, "lollipop D %g d %g L %g", D, d, L);
        make = [=](double s, Units m) -> MillingHost::Tool { return misc::MakeAutoPointer<qdLolMill>(D * s, holder(s, m), S * s, L * s, arbor(s, m), d * s, m); };
    } else if (kind == 5) {
        // The flute narrows upward: D 10, L 5 and T 20 leave a radius of 5 - 1.82 = 3.18. A neck
        // under 1 is dropped.
        L = std::round(u(3, 7)); const double T = std::round(u(5, 30)); top = D / 2 - L * std::tan(T * kPi / 180); if (top < 1) throw 1; f.to({D / 2, 0}); f.to({top, L});
        std::snprintf(text, 200, "dovetail D %g L %g T %g", D, L, T);
        make = [=](double s, Units m) -> MillingHost::Tool { return misc::MakeAutoPointer<qdDoveMill>(D * s, holder(s, m), S * s, L * s, arbor(s, m), 0, T, qdCornerRadiusType::None, m); };
    } else if (kind == 6) {
        // The lens construction moved outward by w, with a flat of radius w in the middle.
        const double R = std::round(u(15, 60)), q = u(0.5, 1), w = u(0, D / 2 - q - 0.5); const P2 c{w, R}, k{D / 2 - q, R - std::sqrt((R - q) * (R - q) - (D / 2 - q - w) * (D / 2 - q - w))};
        f.to({w, 0}); f.arc(c, inner(c, R, k, q)); f.arc(k, {D / 2, k.y}); f.to({D / 2, L});
        std::snprintf(text, 200, "convex D %g L %g R %g r %g w %g", D, L, R, q, w);
        make = [=](double s, Units m) -> MillingHost::Tool { return misc::MakeAutoPointer<qdConvexTipMill>(D * s, holder(s, m), S * s, L * s, arbor(s, m), q * s, R * s, w * s, qdConvexTipMill::Shoulder(D * s, L * s, m), m); };
    } else {
        // Here the height of the centre is drawn and L follows from it, the reverse of kind 0.
        const double R = std::round(u(12, 60)), out = D / 2 - R, yc = u(2, std::min(8., R - 2)), Du = std::round(u(D / 2, D - 0.5)); const P2 c{out, yc}; const double q = u(0.1, std::min(1.5, yc / 2)), h = yc + std::sqrt(R * R - (Du / 2 - out) * (Du / 2 - out)); if (h > 19) throw 1; L = h;
        const P2 k{c.x + std::sqrt((R - q) * (R - q) - (c.y - q) * (c.y - q)), q}; if (!(k.x > 0)) throw 1; f.to({k.x, 0}); f.arc(k, inner(c, R, k, q)); f.arc(c, {Du / 2, L}); top = Du / 2;
        std::snprintf(text, 200, "advanced D %g Du %g L %g R %g r %g yc %g", D, Du, L, R, q, yc); using A = qdBarrelAdvancedMill;
        make = [=](double s, Units m) -> MillingHost::Tool { return misc::MakeAutoPointer<A>(A::FluteHeightDefinition(0, Du * s, m), A::AxialPositionDefinition(0, yc * s, m), A::RadialPositionDefinition(0, out * s, m), qdCornerRadiusType::Corner, q * s, S * s, R * s, holder(s, m), arbor(s, m), A::Shoulder(Du * s, L * s, m), m); };
    }
    // Closes the flute with a lid. The engagement samples skip this last edge, so each kind has to
    // leave it to this line.
    f.to({0, L});
    auto cylinder = [&](Outline& o, double r, double a, double b) { o.to({0, a}); o.to({r, a}); o.to({r, b}); o.to({0, b}); };
    cylinder(t.part[1], top, L, S); cylinder(t.part[2], da / 2, S, S + ha); cylinder(t.part[3], dh / 2, S + ha, S + ha + 20);
    // The sizes are divided by 25.4 whichever unit is drawn, so the unit given to the tool varies
    // independently of its numbers. The draw happens only for s != 1.
    t.name = text; t.name += " S " + std::to_string(int(S)); t.make = s == 1 ? make(1, Units::Metric) : make(s, r() % 2 ? Units::Metric : Units::Inch); return t;
}

int main(int, char** argv)
{
    // argv ends with a null pointer, so with two numbers only argv[3] can be tested and is off.
    const int from = atoi(argv[1]), count = atoi(argv[2]); const bool verbose = argv[3] && argv[3][0] == 'v'; int faulty = 0, done = 0;
    // Each seed is a case of its own with a fresh generator, so a reported one can be repeated
    // alone with count 1 and v.
    for (int seed = from; seed < from + count; ++seed)
    {
        std::mt19937 r(seed); auto u = [&](double a, double b) { return a + (b - a) * (r() % 1001) / 1000.; };
        // All lengths here are millimetres. What goes to the engine is multiplied by s; what comes
        // back is divided by s, areas by its square and volumes by its cube.
        const double s = r() % 3 == 0 ? 1 / 25.4 : 1; const int kind = r() % 8;
        Tool tool;
        // An int means that the drawn sizes give no tool; such seeds are passed over silently and
        // don't count as done. A refusal by the engine's own tool classes is printed.
        try { tool = drawTool(r, kind, s); } catch (int) { continue; } catch (const misc::qdException& e) { std::printf("%d kind %d: %s\n", seed, kind, e.GetFullMessage().ToUtf8().c_str()); continue; }
        using enum VerifierUtil::WorkpieceRepresentations;
        const auto model = std::array{QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK}[r() % 3]; const double spacing = std::array{1., 0.5, 0.5, 0.25}[r() % 4];
        Verifier::qdvRecordedEngine engine; auto& e = static_cast<qdKinetraVerifier&>(engine);
        auto f = [s](const V& p) { return VF(p * s); };
        e.ForceDataModel(model); e.SetPrecision(spacing * s); e.SetCollisionTolerance(0.1 * s); e.SetRapidCollisionTolerance(0.1 * s); for (auto set : {&qdKinetraVerifier::SetFluteCollisionTolerance, &qdKinetraVerifier::SetShaftCollisionTolerance, &qdKinetraVerifier::SetArborCollisionTolerance, &qdKinetraVerifier::SetHolderCollisionTolerance}) (e.*set)(0.1 * s);
        // The id 7 is expected again in each gouge report.
        e.SetStockCube(f({0, 0, 0}), f({W, W, H}), f({0, 0, 0}), f({0, 0, 0})); e.EnableVolumeTracking(true); e.EnableEngagementTracking(true); e.SetTool(tool.make, 7);
        VerifierUtil::qdvToolBehavior b; b.Shaft.IsCollisionChecked = b.Arbor.IsCollisionChecked = b.Holder.IsCollisionChecked = true; e.SetToolBehavior(b, false);
        const int stance = r() % 3; // upright, leaning, swinging
        auto axis = [&](double lean, double turn) { lean *= kPi / 180, turn *= kPi / 180; return V{std::sin(lean) * std::cos(turn), std::sin(lean) * std::sin(turn), std::cos(lean)}; };
        // The tip stays within 0.65 of the flute's height below the top of the block: a flute of
        // 14 goes down to z = 10.9. With d as third argument it may go three times as deep, but
        // not below 3, which brings shaft, arbor and holder into the block.
        std::vector<Way> ways; const double lean = stance ? u(1, 45) : 0, turn = u(0, 360); const double deep = 0.65 * tool.part[0].high * (argv[3] && argv[3][0] == 'd' ? 3 : 1); V at{u(0, W), u(0, W), u(std::max(3., H - deep), H)}, up = axis(lean, turn);
        const int moves = 1 + r() % 3; for (int i = 0; i < moves; ++i) {
            // A move must not withdraw along its axis at either end. The excess is taken back
            // along the mean axis, and the factor 1.1 makes up for the angle between that and each
            // end: without a swing, 2 too much become -0.2.
            V to{u(0, W), u(0, W), r() % 2 ? at.z : u(std::max(3., H - deep), H)}; if (r() % 3 == 0) to = at + Normalized(to - at) * u(0.3, 2); V up2 = stance == 2 ? axis(lean + u(-20, 20), turn + u(-20, 20)) : up; if (const double back = std::max({Dot(to - at, up), Dot(to - at, up2), 0.}); back > 0) to = to - Normalized(up + up2) * (back * 1.1);
            ways.push_back({at, to, up, up2}); at = to; up = up2; }
        // what stands there, point by point
        const double h = 0.5; const int n = W / h, m = H / h; std::uniform_real_distribution<double> in(0, 1); std::vector<V> left; for (int i = 0; i < n; ++i) for (int j = 0; j < n; ++j) { const double x = (i + in(r)) * h, y = (j + in(r)) * h; for (int k = 0; k < m; ++k) left.push_back(model == QDV_FM_FIELD ? V{x, y, (k + in(r)) * h} : V{(i + in(r)) * h, (j + in(r)) * h, (k + in(r)) * h}); }
        // Faults are collected and printed under one heading at the end of the seed, so a seed
        // without any stays silent.
        std::string faults; char text[400]; auto fault = [&](const char* format, auto... a) { std::snprintf(text, 400, format, a...); faults += "    "; faults += text; faults += '\n'; };
        const double before = e.GetCurrentStockVolume(); bool broken = false;
        // The block has 18000 cubic millimetres, so 180 are allowed. This also shows a wrong unit
        // before any cut.
        if (std::abs(before / s / s / s / (W * W * H) - 1) > 0.01) fault("stock %g", before / s / s / s);
        for (int i = 0; i < moves; ++i)
        {
            const Way& w = ways[i]; e.SetMoveID(i + 1); auto frame = [&](const Pose& p) { return Frame{f(p.tip), Q::FromDirection(VF(p.axis))}; };
            // After an exception the engine's state can't be compared any more, so the seed ends
            // here.
            try { e.Cut(frame(w.at(0)), frame(w.at(1))); } catch (const misc::qdException& x) { std::printf("%d: %s move %d: %s\n", seed, tool.name.c_str(), i + 1, x.GetFullMessage().ToUtf8().c_str()); std::fflush(stdout); broken = true; break; }
            VerifierUtil::VerificationResult result; e.GetVerificationResult(result);
            // a height field loses all that stands above the tool
            Outline flute = tool.part[0]; double removed = 0; std::array<double, 4> deep{-9, -9, -9, -9}; std::array<int, 4> hits{};
            const bool field = model == QDV_FM_FIELD; std::vector<V> next; std::vector<double> columns(n * n, 1e9);
            // Relies on the points of a column being stored from the bottom up, and next keeps
            // that order: lowest must be known before the points above it are judged.
            for (const V& p : left)
            {
                const double t = first(w, flute, p, 0);
                double& lowest = columns[int(p.x / h) * n + int(p.y / h)]; if (field && t <= 1) lowest = std::min(lowest, p.z);
                // Each point stands for h cubed, 0.125 cubic millimetres. For the other models
                // lowest stays at 1e9 and only the flute's contact counts.
                if (t > 1 && p.z < lowest) next.push_back(p); else removed += h * h * h;
                // Counts points more than 0.4 inside a part at a time when the flute hadn't
                // removed them yet. The 0.03 covers the coarse time from first().
                for (int k = 1; k < 4; ++k) // surely, a bit before the flute
                    if (near(w, tool.part[k], p, -0.4, 0, std::min(1., t - 0.03)) && t > 0.03) ++hits[k];
            }
            std::array<bool, 4> any{}; 
            // The opposite, generous test: a reported collision is wrong only if no point standing
            // before this move came within the spacing and 0.3 of the part. Between both tests
            // either answer is accepted.
            for (int k = 1; k < 4; ++k) { for (const V& p : left) if (near(w, tool.part[k], p, spacing + 0.3)) { any[k] = true; break; } }
            for (int k = 1; k < 4; ++k) { const bool told = result.collisionFlags >> k & 1; const char* names[] = {"", "shaft", "arbor", "holder"};
                // The limit amounts to 64 times the squared spacing plus 3: 67 points at spacing
                // 1, 19 at 0.5, 7 at 0.25.
                if (!told && hits[k] > 4 / spacing * 0 + 8 * spacing * spacing * 8 + 3) fault("move %d: %s collides at %d points, but isn't told", i + 1, names[k], hits[k]);
                if (told && !any[k]) fault("move %d: %s is told to collide", i + 1, names[k]); }
            std::vector<float> volumes, areas, depths, widths; e.GetRemovedVolumes(volumes); e.GetEngagementAreas(areas); e.GetEngagementDepths(depths); e.GetEngagementWidths(widths);
            const double told = volumes.at(0) / s / s / s; const double size = std::pow(std::max(removed, told), 2. / 3);
            // Besides 1 % and a fixed 2, the allowance grows with the cube root of the volume. For
            // 1000 at spacing 0.5 it is 10 + 2.5 + 2 = 14.5.
            if (std::abs(told - removed) > 0.01 * removed + 1.0 * spacing * spacing * std::sqrt(size) + 2) fault("move %d: volume %.2f, truth %.2f", i + 1, told, removed);
            // engagement: patches of the flute's surface
            auto material = [&](const V& p) { if (!(p.x > 0 && p.x < W && p.y > 0 && p.y < W && p.z > 0 && p.z < H)) return false; for (V q = p; q.z > 0; q.z -= 0.4) { for (int k = 0; k <= i; ++k) if (near(ways[k], flute, q, 0)) return false; if (!field) break; } return true; };
            // start is a ten-thousandth of the way before the end and gives the direction of the
            // last motion. a and c span the plane across the axis; the helper axis is switched so
            // that the cross product can't vanish.
            const Pose end = w.at(1), start = w.at(1 - 1e-4); /* where a round tool went last */ const V a = Normalized(Cross(std::abs(end.axis.x) < 0.7 ? V{1, 0, 0} : V{0, 1, 0}, end.axis)), c = Cross(end.axis, a);
            // Width is measured across both axis and travel. A plunge along the axis has no such
            // direction; left1 stays zero then and the width isn't compared.
            const V sideways = Cross(end.axis, w.b - w.a); const V left1 = Length(sideways) > 1e-6 ? Normalized(sideways) : V{}; 
            // Three results for three distances from the surface at which material is looked for,
            // as contact within about a cell can't be decided exactly.
            double area[3]{}, depth[3]{}, l[3]{1e9, 1e9, 1e9}, g[3]{-1e9, -1e9, -1e9}; 
            for (size_t k = 0; k + 1 < flute.p.size(); ++k) { const P2 p0 = flute.p[k], p1 = flute.p[k + 1]; const double len = std::hypot(p1.x - p0.x, p1.y - p0.y); if (len == 0 || (p1.x == 0 && k + 2 == flute.p.size())) continue;
                const int parts = 1 + len / 0.4; for (int j = 0; j < parts; ++j) { const double share = (j + 0.5) / parts, x = p0.x + (p1.x - p0.x) * share, y = p0.y + (p1.y - p0.y) * share; const int turns = 8 + x * 2 * kPi / 0.4;
                    // The edge turned by a right angle points out of the tool: a wall going up
                    // gives out, a bottom going outward gives minus the axis.
                    for (int t = 0; t < turns; ++t) { const double z = 2 * kPi * (t + 0.5) / turns; const V out = a * std::cos(z) + c * std::sin(z), normal = out * ((p1.y - p0.y) / len) - end.axis * ((p1.x - p0.x) / len), p = end.tip + out * x + end.axis * y;
                        // The patch's own velocity, with the swing of the axis included, scaled to
                        // the whole way. Patches that stand still or don't face forward can't be
                        // cutting and are left out.
                        const V spin = Cross(start.axis, end.axis), way = (end.tip - start.tip + Cross(spin, p - end.tip)) * 1e4; if (Length(way) < 1e-6 || Dot(normal, way) / Length(way) < 1e-3) continue;
                        for (int e = 0; e < 3; ++e) if (material(p + normal * (e == 1 ? 0.6 * spacing + 0.05 : e == 2 ? 1.5 * spacing + 0.1 : 0.03))) { area[e] += len / parts * 2 * kPi * x / turns; depth[e] = std::max(depth[e], y); l[e] = std::min(l[e], Dot(out * x, left1)); g[e] = std::max(g[e], Dot(out * x, left1)); } } } }
            // off() is 0 within the range of the three results and otherwise the distance to it:
            // for 10, 12 and 15, a value of 11 gives 0 and 17 gives 2.
            const double at = areas.at(0) / s / s; auto off = [](double v, const double* a) { return std::max({std::min({a[0], a[1], a[2]}) - v, v - std::max({a[0], a[1], a[2]}), 0.}); }; const double wide[]{g[0] - l[0], g[1] - l[1], g[2] - l[2]};
            // For an area of 100 at spacing 0.5 this is 10 + 3 + 15 = 28.
            const double margin = 0.1 * std::max(area[0], area[1]) + 6 * spacing + 3 * spacing * std::sqrt(std::max(area[0], area[1]));
            if (off(at, area) > margin) fault("move %d: area %.2f, truth %.2f to %.2f", i + 1, at, area[0], area[1]);
            // Depth is the height of the highest touching patch above the tip. With hardly any
            // contact a single patch decides it, so small areas are left out.
            const double dt = depths.at(0) / s, wt = widths.at(0) / s; if (area[0] > 3 && area[1] > 3 && at > 0 && off(dt, depth) > 2 * spacing + 0.2) fault("move %d: depth %.2f, truth %.2f to %.2f", i + 1, dt, depth[0], depth[1]);
            if (left1 != V{} && area[0] > 3 && area[1] > 3 && at > 0 && off(wt, wide) > 2.5 * spacing + 0.3) fault("move %d: width %.2f, truth %.2f to %.2f", i + 1, wt, g[0] - l[0], g[1] - l[1]);
            if (verbose) fault("move %d: volume %.2f (%.2f), area %.2f (%.2f, %.2f), depth %.2f (%.2f, %.2f), width %.2f (%.2f, %.2f)", i + 1, told, removed, at, area[0], area[1], dt, depth[0], depth[1], wt, g[0] - l[0], g[1] - l[1]);
            // Only now, because the collision tests above need the material as it was before this
            // move.
            left = next;
        }
        if (broken) continue;
        // a target whose top is a plane, level or leaning: how far a place lies above it
        const double hz = u(6, 13), sx = r() % 2 ? u(-0.4, 0.4) : 0; const V normal = Normalized(V{-sx, 0, 1}); const double z0 = hz - sx * W / 2, z1 = hz + sx * W / 2; if (std::min(z0, z1) < 1) { continue; }
        // Inside the target, minus the distance to its nearest face; the bottom doesn't count for
        // a height field. Above, the distance to the top's edge line in the xz plane; y can be
        // ignored because all points lie within the block. With a level top at 10, z = 12 gives 2
        // and z = 9 gives -1.
        auto above = [&](const V& p) { const double d = Dot(p - V{W / 2, 0, hz}, normal); if (d <= 0) return -std::min({-d, p.x, W - p.x, p.y, W - p.y, model == QDV_FM_FIELD ? 99 : p.z}); const double t = std::clamp((p.x * W + (p.z - z0) * (z1 - z0)) / (W * W + (z1 - z0) * (z1 - z0)), 0., 1.); return std::hypot(p.x - t * W, p.z - z0 - t * (z1 - z0)); };
        auto mesh = MakeBox({0, 0, 0}, {1, 1, 1}); for (auto& p : mesh.GetPoints()) p = f({p.x * W, p.y * W, p.z > 0.5 ? (p.x > 0.5 ? z1 : z0) : 0.});
        e.SetTargets({{misc::MakeAutoPointer<qdTMesh<float>>(mesh), float(-0.1 * s), float(0.1 * s)}}, true, false); e.SetMaxGougeExcessReportSize(100000);
        double gouge = 0, surely = 0, excess = 0; 
        // Points that can't deepen either result are skipped before the costly search; as both
        // start at 0, this includes all points above the target.
        for (int i = 0; i < n; ++i) for (int j = 0; j < n; ++j) for (int k = 0; k < m; ++k) { const V p{(i + 0.5) * h, (j + 0.5) * h, (k + 0.5) * h}; const double d = above(p); if (d >= gouge && d >= surely) continue;
            // gouge is the deepest place the flute touches, surely the deepest one that gets at
            // least a spacing inside it, which the engine can't miss for its resolution.
            double nearest = 9; for (const Way& w : ways) if (near(w, tool.part[0], p, 0)) { nearest = -0.01; if (near(w, tool.part[0], p, -spacing)) nearest = -spacing; } if (nearest < 0) gouge = std::min(gouge, d); if (nearest <= -spacing) surely = std::min(surely, d); }
        for (const V& p : left) excess = std::max(excess, above(p));
        double g = 0, x = 0; for (const auto& report : e.GetGougeList()) { const V p{report.x / s, report.y / s, report.z / s}; const double d = report.deviation / s; g = std::min(g, d); if (std::abs(d - above(p)) > 0.01) fault("gouge %g at %g %g %g: %g", d, p.x, p.y, p.z, above(p)); if (report.toolId != 7) fault("gouge by %d at %g %g %g: %g", report.toolId, p.x, p.y, p.z, d); }
        for (const auto& report : e.GetExcessList()) { const V p{report.x / s, report.y / s, report.z / s}; const double d = report.deviation / s; x = std::max(x, d); if (std::abs(d - above(p)) > 0.01) fault("excess %g at %g %g %g: %g", d, p.x, p.y, p.z, above(p)); }
        // With gouge -3, surely -2.4 and spacing 0.5 the engine may report from -3.7 to -2.3.
        // Shallow gouges aren't demanded, as they come close to the tolerance of 0.1.
        if (g < gouge - 0.5 * h - 0.6 * spacing - 0.15 || (g > surely + 0.1 && surely < -0.2)) fault("gouge %.2f, truth %.2f to %.2f", g, gouge, surely);
        if (std::abs(x - excess) > 0.5 + 0.5 * spacing + 0.1 && model != QDV_FM_FIELD) fault("excess %.2f, truth %.2f", x, excess);
        if (verbose) fault("gouge %.2f (%.2f, %.2f), excess %.2f (%.2f)", g, gouge, surely, x, excess);
        ++done; if (faults.empty()) continue; ++faulty;
        std::printf("%d %s; model %d, spacing %g%s, %s, %d moves\n%s", seed, tool.name.c_str(), int(model), spacing, s == 1 ? "" : " inches", std::array{"upright", "leaning", "swinging"}[stance], moves, faults.c_str());
        if (verbose) for (const Way& w : ways) std::printf("      {%g, %g, %g} -> {%g, %g, %g}, axis {%g, %g, %g} -> {%g, %g, %g}\n", w.a.x, w.a.y, w.a.z, w.b.x, w.b.y, w.b.z, w.u.x, w.u.y, w.u.z, w.w.x, w.w.y, w.w.z); std::fflush(stdout);
    }
    // Faults don't change the exit code; a caller has to read this line.
    std::printf("%d faulty of %d\n", faulty, done);
}
