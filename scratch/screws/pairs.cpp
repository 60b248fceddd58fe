// pairs KIND FIRST COUNT [v]: the same random job done twice: mirrored, turned by 90 degrees, larger, or along short straight ways.
// KIND: a arcs, t threads by inserts, m thread mills. Lists the nails that differ by more than a nail's distance where neither stock has a surface beside.
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "geometry2d/qd2dContour.h"
#include "settings/qdDebugSettings.h"
#include "tests/qdVerifierCore/src/engine/programs/Move.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"
#include "tools/turning/qdGenericExtrudedTool.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <random>
using namespace Verifier;
using namespace Verifier::Programs;
using P = cadcam::qdTPoint3d<float>;
using Q = MATH::Quaternion<float>;
// Half the side of the stock and the distance between nails, both before a world's scale.
constexpr double kHalf = 10, kNails = 0.5;

// One way to lay out the same job: axis i goes to axis to[i] with sign[i], then everything is
// scaled. The job is drawn in the first world's coordinates and goes through these methods just
// before it reaches the engine.
struct World
{
    const char* name;
    int to[3];     // where each axis goes
    int sign[3];
    double scale = 1;
    bool chords = false;
    // 1 for a turn, -1 for a mirror. "turn x" swaps two axes (-1) and flips one (-1), which gives
    // 1. What has a sense of rotation must be multiplied by this, since a mirror reverses it.
    int Det() const
    {
        const int parity = (to[0] + 1) % 3 == to[1] ? 1 : -1;
        return parity * sign[0] * sign[1] * sign[2];
    }
    // For directions, without the scale: "turn x" takes (1, 2, 3) to (1, -3, 2).
    Vector Dir(const Vector& v) const { Vector r; for (int i = 0; i < 3; ++i) r[to[i]] = sign[i] * v[i]; return r; }
    Vector Place(const Vector& v) const { return Dir(v) * scale; }
    // Fixes only the direction of the axis, not the turn about it, which is enough for round mills
    // but not for inserts.
    Frame At(const Vector& tip, const Vector& axis) const { return {P(Place(tip)), Q::FromDirection(P(Dir(axis)))}; }
    /// For inserts, which are the same on both sides of their y.
    Frame Insert(const Vector& tip, const Vector& x, const Vector& y) const
    {
        // A quaternion can't hold a mirror. Flipping Y in mirrored worlds keeps the three axes
        // right-handed, while X and Z stay the true images. That is allowed only because the
        // insert is the same on both sides of its y.
        const Vector X = Dir(x), Y = Dir(y) * Det(), Z = Cross(X, Y);
        const double m[3][3] = {{X.x, Y.x, Z.x}, {X.y, Y.y, Z.y}, {X.z, Y.z, Z.z}};
        double q[4]; // w x y z
        // Each is four times the square of one part of the quaternion. They add up to 4, so the
        // largest is at least 1, and building on that one avoids a result made of small
        // differences. The common factor goes away when it is divided by its length.
        const double w = 1 + m[0][0] + m[1][1] + m[2][2], a = 1 + m[0][0] - m[1][1] - m[2][2], b = 1 - m[0][0] + m[1][1] - m[2][2], c = 1 - m[0][0] - m[1][1] + m[2][2];
        const double best = std::max({w, a, b, c});
        if (best == w) q[0] = w, q[1] = m[2][1] - m[1][2], q[2] = m[0][2] - m[2][0], q[3] = m[1][0] - m[0][1];
        else if (best == a) q[0] = m[2][1] - m[1][2], q[1] = a, q[2] = m[0][1] + m[1][0], q[3] = m[0][2] + m[2][0];
        else if (best == b) q[0] = m[0][2] - m[2][0], q[1] = m[0][1] + m[1][0], q[2] = b, q[3] = m[1][2] + m[2][1];
        else q[0] = m[1][0] - m[0][1], q[1] = m[0][2] + m[2][0], q[2] = m[1][2] + m[2][1], q[3] = c;
        const double n = std::sqrt(q[0] * q[0] + q[1] * q[1] + q[2] * q[2] + q[3] * q[3]);
        return {P(Place(tip)), Q{float(q[0] / n), float(q[1] / n), float(q[2] / n), float(q[3] / n)}};
    }
};
const World kSame{"same", {0, 1, 2}, {1, 1, 1}};
// The turns swap two axes and flip one sign, so their Det is 1; the mirrors have -1. The last one
// keeps the place and size but replaces arcs by short straight cuts. Argument [v] is matched
// against these names.
const World kWorlds[] = {
    {"mirror x", {0, 1, 2}, {-1, 1, 1}}, {"mirror y", {0, 1, 2}, {1, -1, 1}}, {"mirror z", {0, 1, 2}, {1, 1, -1}},
    {"turn x", {0, 2, 1}, {1, 1, -1}}, {"turn y", {2, 1, 0}, {-1, 1, 1}}, {"turn z", {1, 0, 2}, {1, -1, 1}},
    {"x 10", {0, 1, 2}, {1, 1, 1}, 10}, {"x 100", {0, 1, 2}, {1, 1, 1}, 100}, {"inches", {0, 1, 2}, {1, 1, 1}, 1 / 25.4},
    {"chords", {0, 1, 2}, {1, 1, 1}, 1, true}};

/// What inserts have taken: for a place, whether a shape that is larger by so much has passed it.
std::function<bool(const Vector&, double)> threadTruth;

// Numbers are made from the generator directly, because the standard fixes mt19937's output but
// not that of its distributions. A job is the sequence of draws, so adding or moving a draw in Run
// changes what comes after it for the same seed.
struct Dice
{
    std::mt19937 r;
    // From a up to b: the divisor is 2 to the 32nd, just above the largest number drawn.
    double In(double a, double b) { return a + (b - a) * (r() / 4294967296.); }
    int Of(int n) { return r() % n; }
};

// Draws half of the mill's outline as radius and height, from the tip up to the axis at 30. All
// lengths take the factor k, so that the mill grows with the world. The order must match kMills.
Mill MakeMill(int kind, double k)
{
    switch (kind)
    {
    case 0: return Mill().Line({2.03 * k, 0}).Line({2.03 * k, 30 * k}).Line({0, 30 * k});                                   // flat
    case 1: return Mill().Arc({0, 2.03 * k}, {2.03 * k, 2.03 * k}, false).Line({2.03 * k, 30 * k}).Line({0, 30 * k});       // ball
    // The arc's middle is at radius 1.33 and height .7, so it ends at 1.33 + .7 = 2.03, where the
    // shank goes on without a step.
    case 2: return Mill().Line({1.33 * k, 0}).Arc({1.33 * k, .7 * k}, {2.03 * k, .7 * k}, false).Line({2.03 * k, 30 * k}).Line({0, 30 * k}); // bull
    case 3: return Mill().Line({.3 * k, 0}).Line({3.1 * k, 5 * k}).Line({3.1 * k, 30 * k}).Line({0, 30 * k});              // cone
    case 4: return Mill().Line({3.1 * k, 0}).Line({3.1 * k, 1.3 * k}).Line({1.1 * k, 1.3 * k}).Line({1.1 * k, 30 * k}).Line({0, 30 * k}); // T slot
    // The neck of radius 1.1 leaves the ball of 2.2 above its middle, at 2.2 + sqrt(2.2² - 1.1²) =
    // 4.105.
    case 5: return Mill().Arc({0, 2.2 * k}, {1.1 * k, (2.2 + std::sqrt(2.2 * 2.2 - 1.1 * 1.1)) * k}, false).Line({1.1 * k, 30 * k}).Line({0, 30 * k}); // lollipop
    case 6: return Mill().Line({1.4 * k, 0}).Line({3.3 * k, 1.5 * k}).Line({1.2 * k, 3.2 * k}).Line({1.2 * k, 30 * k}).Line({0, 30 * k}); // double angle
    default: // thread mill with four teeth
    {
        Mill m; m.Line({1.9 * k, 0});
        // A tooth every 1.7, with a flat of 0.2 at radius 2.9. Tooth 1 begins at 1.7, is flat from
        // 2.45 to 2.65 and ends at 3.4, where the next begins.
        for (int i = 0; i < 4; ++i) m.Line({2.9 * k, (i * 1.7 + .75) * k}).Line({2.9 * k, (i * 1.7 + .95) * k}).Line({1.9 * k, (i + 1) * 1.7 * k});
        return m.Line({1.9 * k, 30 * k}).Line({0, 30 * k});
    }
    }
}
// Indexed by the kind given to MakeMill.
const char* kMills[] = {"flat", "ball", "bull", "cone", "T slot", "lollipop", "double angle", "thread mill"};

// Makes an insert from its corners. The remainder joins the last corner to the first, as the
// outline must be closed.
misc::qdAutoPointer<cadcam::qdGenericExtrudedTool> Form(std::vector<Point2> corners, double k)
{
    cadcam::qd2dContour<double> outline;
    for (std::size_t i = 0; i < corners.size(); ++i)
        outline.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i] * k, corners[(i + 1) % corners.size()] * k));
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    // The second definition is left empty and is passed for the holder, so only the insert has a
    // shape.
    const cadcam::qdExtrudedSolidDefinition<double> insert({outline}, 1e-6, {0, 0, -3 * k}, 0, kMetric), nothing(kMetric);
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(insert), cadcam::qdHolderDefinition<double>(nothing), kMetric);
}

// Draws the job of this seed, cuts it in world w, fills nails with what is left and returns a
// description. No draw may depend on w: the worlds can be compared only because each repeats the
// same draws. The description is in the first world's numbers whatever w is. For threads it also
// sets threadTruth.
std::string Run(char kind, unsigned seed, const World& w, std::vector<Nail>& nails)
{
    Dice d{std::mt19937(seed)};
    char what[400];
    qdvRecordedEngine e;
    const double k = w.scale;
    qdDebugSettings::SetValue(L"ParallelSolidThreadCount", L"1");
    e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    // Precision, tolerance and stock all grow with the world, so each has the same number of nails
    // at matching places.
    e.SetPrecision(float(kNails * k));
    e.SetCuttingTolerance(float(0.02 * k));
    const float h = float(kHalf * k);
    e.SetStockCube({-h, -h, -h}, {h, h, h}, {-h, -h, -h}, {h, h, h});
    if (kind == 't')
    {
        // x is the next axis after the spindle and y = z × x, so x, y and z are right-handed
        // whichever axis was drawn.
        const int along = d.Of(3); // the spindle
        Vector z{}, x{}; z[along] = 1; x[(along + 1) % 3] = 1;
        const Vector y = Cross(z, x);
        const bool inside = d.Of(2), goesDown = d.Of(2);
        const double pitch = d.In(1.5, 4), depth = d.In(.6, 1.5), taper = d.Of(2) ? 0 : d.In(-2, 2), radius = d.In(4, 8);
        const int starts = 1 + d.Of(3), hand = d.Of(2) ? 1 : -1;
        // The stock's faces are at 10 and -10. Half of the threads run to the far face or past it,
        // the others end between -5 and 5, inside the stock.
        const double from = d.In(9, 13), to = d.Of(2) ? d.In(-13, -9) : d.In(-5, 5);
        const double s = inside ? -1 : 1;
        // The insert is 0.22 wide at its tip and grows by .577 to each side per unit of depth, to
        // a half width of 1.841 at depth 3. For inside threads the body lies towards the axis
        // instead; the corners are listed anew so that both outlines run the same way round.
        const std::vector<Point2> corners = s > 0 ? std::vector<Point2>{{0, -.11}, {3, -.11 - 3 * .577}, {3, .11 + 3 * .577}, {0, .11}} : std::vector<Point2>{{-3, -.11 - 3 * .577}, {0, -.11}, {0, .11}, {-3, .11 + 3 * .577}};
        e.SetTool(Form(corners, k), 0);
        e.SetToolBehavior(MakeBehavior(kFlute, 0, false), false);
        const Vector spindle = w.Dir(z);
        // The spindle lies along one axis in every world, so one part is 1 or -1 and the others
        // are 0.
        const int axis = std::abs(spindle.x) > .5 ? 0 : std::abs(spindle.y) > .5 ? 1 : 2;
        e.SetTurningRotaryAxis(static_cast<VerifierUtil::TurningRotaryAxis>(axis));
        // The engine is given an axis without a sign, so the angle carries it: once for a spindle
        // that points backwards, once for a mirror. A thread along z in "mirror z" gets -1 * -1 =
        // 1, as a rotation about z looks the same there; in "mirror x" it gets -1.
        const double flip = spindle[axis] * w.Det();
        std::snprintf(what, 400, "thread along %c, %s, %s hand, pitch %.3f, %d starts, radius %.3f, taper %.3f, from %.2f to %.2f", "XYZ"[along], inside ? "inside" : "outside", hand > 0 ? "right" : "left", pitch, starts, radius, taper, from, to);
        struct Cut { double angle, turn; Vector a, b; };
        std::vector<Cut> cuts;
        for (int i = 0; i < starts; ++i)
        {
            Vector a = z * from + x * radius, b = z * to + x * (radius + taper);
            // Cuts from the other end. The turn takes its sign from b - a, so the hand of the
            // thread stays as drawn.
            if (goesDown) std::swap(a, b);
            // a turn for each start's pitch; both ways of telling it
            const double turns = Dot(b - a, z) / (pitch * starts) * hand, first = 2 * std::numbers::pi * i / starts + 0.37;
            // With pitch 2, 3 starts, right hand and 12 down the spindle, turns is -12 / (2 * 3) =
            // -2. The starts are spread evenly over the circle. a and b are kept without scale or
            // mirror, as threadTruth works in the first world.
            cuts.push_back({first, 2 * std::numbers::pi * turns, a, b});
            // x of the insert points away from the axis, its z along the spindle
            e.BufferMove(VerifierUtil::qdThreadMove(w.Insert(a, x, y), w.Insert(b, x, y), float(flip * first), float(flip * (first + 2 * std::numbers::pi * turns))));
        }
        // Everything is captured by value because it is called after Run has returned. A place
        // counts as passed if, at one of the angles at which it faced the insert, it lay within
        // the insert's outline.
        threadTruth = [=](const Vector& p, double growth)
        {
            const double rho = std::hypot(Dot(p, x), Dot(p, y)), phi = std::atan2(Dot(p, y), Dot(p, x));
            for (const Cut& c : cuts)
            {
                // the stock has turned by the angle, so the insert stands at minus that
                const double margin = growth / std::max(rho, 0.1), low = std::min(c.angle, c.angle + c.turn) - margin, high = std::max(c.angle, c.angle + c.turn) + margin;
                // Goes through the angles in range at which the place faces the insert, a full
                // turn apart, since a thread passes the same side many times. ceil finds the
                // first: with low 0 and phi 1 it starts at -1 + 6.283 = 5.283.
                for (double angle = -phi + 2 * std::numbers::pi * std::ceil((low + phi) / (2 * std::numbers::pi)); angle <= high; angle += 2 * std::numbers::pi)
                {
                    // The tip moves evenly with the angle. from and to are at least 4 apart, so
                    // turn is never 0.
                    const Vector tip = c.a + (c.b - c.a) * ((angle - c.angle) / c.turn);
                    const double px = (rho - Dot(tip, x)) * s, pz = std::abs(Dot(p, z) - Dot(tip, z));
                    // px is the depth behind the tip and pz the distance from the insert's middle.
                    // Moving a flank of slope .577 outwards by growth widens it along z by growth
                    // * sqrt(1 + .577²), hence 1.155. A negative growth shrinks the shape.
                    if (px > -growth && px < 3 + growth && pz < .11 + px * .577 + growth * 1.155) return true;
                }
            }
            return false;
        };
    }
    else if (kind == 'c')
    {
        // One less than there are mills: the thread mill isn't drawn here.
        const int mill = d.Of(7);
        e.SetTool(MakeMill(mill, k).Make(), 0);
        e.SetToolBehavior(MakeBehavior(kFlute, 0, false), false);
        Vector normal{}; normal[d.Of(3)] = d.Of(2) ? 1 : -1;
        // normal lies along an axis, so side is picked to be square to it, and other completes the
        // plane of the arc.
        const Vector side = std::abs(normal.x) > .5 ? Vector{0, 1, 0} : Vector{1, 0, 0}, other = Cross(normal, side);
        const Vector center{d.In(-4, 4), d.In(-4, 4), d.In(-4, 4)};
        const Vector first = Normalized(Vector{d.In(-1, 1), d.In(-1, 1), d.In(-1, 1)});
        const Vector last = Normalized(first + Vector{d.In(-1, 1), d.In(-1, 1), d.In(-1, 1)} * d.In(0, .8));
        // Rounding can lift the product of two unit vectors just above 1, where acos gives no
        // number.
        const double between = std::acos(std::clamp(Dot(first, last), -1., 1.));
        const double radius = d.In(2, 8), start = d.In(0, 6.28), sweep = d.In(.3, 6), height = d.Of(2) ? d.In(-4, 4) : 0;
        const auto at = [&](double t) { const double a = start + sweep * t; return center + (side * std::cos(a) + other * std::sin(a)) * radius + normal * (height * t); };
        // Turns the axis evenly from first to last and keeps its length at 1. For 60 degrees,
        // halfway has both weights at sin 30 / sin 60 = .577.
        const auto axis = [&](double t) { return (first * std::sin((1 - t) * between) + last * std::sin(t * between)) / std::sin(between); };
        std::snprintf(what, 400, "%s, axis %.2f %.2f %.2f to %.2f %.2f %.2f, arc about %.0f %.0f %.0f, radius %.3f, sweep %.2f, height %.3f, center %.2f %.2f %.2f", kMills[mill], first.x, first.y, first.z, last.x, last.y, last.z, normal.x, normal.y, normal.z, radius, sweep * 57.29578, height, center.x, center.y, center.z);
        // Many short cuts follow the same place and axis as the one arc. For the arc the normal
        // tells the sense of rotation, so a mirror has to flip it as well.
        if (w.chords)
            for (int i = 0; i < 200; ++i)
                e.BufferedCut(w.At(at(i / 200.), axis(i / 200.)), w.At(at((i + 1) / 200.), axis((i + 1) / 200.)));
        else
            e.BufferedCircularCut(w.At(at(0), first), w.At(at(1), last), P(w.Place(center)), P(w.Dir(normal) * w.Det()));
    }
    else
    {
        const int mill = kind == 'm' ? 7 : d.Of(7);
        e.SetTool(MakeMill(mill, k).Make(), 0);
        e.SetToolBehavior(MakeBehavior(kFlute, 0, false), false);
        Vector axis{}, normal{};
        axis[d.Of(3)] = d.Of(2) ? 1 : -1;
        normal[d.Of(3)] = d.Of(2) ? 1 : -1;
        // A thread mill stands along the axis of its helix. Of the other jobs about a quarter get
        // an axis in any direction, the rest one along x, y or z.
        if (kind == 'm') normal = axis;
        else if (d.Of(4) == 0) axis = Normalized(Vector{d.In(-1, 1), d.In(-1, 1), d.In(-1, 1)});
        const Vector center{d.In(-4, 4), d.In(-4, 4), d.In(-4, 4)};
        Vector side = std::abs(normal.x) > .5 ? Vector{0, 1, 0} : Vector{1, 0, 0};
        // The sweep may go either way and over more than two full turns. A third of the jobs
        // change their radius, by less than 1.5 from at least 2, so it never reaches the middle.
        const double radius = d.In(2, 8), start = d.In(0, 6.28), sweep = d.In(-1, 1) * (d.Of(2) ? 360 : 800), height = kind == 'm' || d.Of(2) ? d.In(-4, 4) : 0, change = d.Of(3) ? 0 : d.In(-1.5, 1.5);
        const Vector other = Cross(normal, side);
        // Where the tip is at t from 0 to 1; angle, radius and height all change evenly. The
        // chords follow this, and the sweep below has to match it.
        const auto at = [&](double t) {
            const double a = start + sweep * std::numbers::pi / 180 * t, r = radius + change * t;
            return center + (side * std::cos(a) + other * std::sin(a)) * r + normal * (height * t);
        };
        std::snprintf(what, 400, "%s, axis %.2f %.2f %.2f, arc about %.0f %.0f %.0f, radius %.3f%+.3f, sweep %.2f, height %.3f, center %.2f %.2f %.2f", kMills[mill], axis.x, axis.y, axis.z, normal.x, normal.y, normal.z, radius, change, sweep, height, center.x, center.y, center.z);
        // In a mirror the sweep changes its sign here and not the normal, because the height is
        // measured along the normal and would otherwise go the wrong way.
        if (w.chords)
        {
            // About one cut for each 1.25 degrees: a full circle has 1 + 288 = 289. The 1 keeps at
            // least one cut for a tiny sweep.
            const int n = 1 + int(std::abs(sweep) * 0.8);
            for (int i = 0; i < n; ++i)
                e.BufferedCut(w.At(at(double(i) / n), axis), w.At(at(double(i + 1) / n), axis));
        }
        else
            e.BufferedCircularSweepCut(w.At(at(0), axis), float(sweep * w.Det()), P(w.Place(center)), P(w.Dir(normal)), float(height * k), float(change * k));
    }
    // Up to here the moves were only buffered. They have to be simulated before the nails are
    // read.
    std::vector<VerifierUtil::VerificationResult> results;
    e.SimulateBufferedCuts(results);
    e.OnSimulationEnded();
    nails = ReadNails(e, {});
    return what;
}

using Key = std::array<int, 4>;
// The nails of the first world, found by direction and place. The number along the nail itself is
// set to 0 in each key, as it doesn't tell nails apart; whoever makes a key must do the same.
struct Grid
{
    std::map<Key, std::vector<double>> nails;
    // Turns a coordinate into a whole number, so feet that differ only by rounding, as after a
    // scale there and back, get the same key: 1.01 / 0.5035873 = 2.006 gives 2.
    static int Line(double x) { return int(std::lround(x / 0.5035873)); }
    bool IsIn(int direction, Vector p) const // the nearest nail
    {
        Key key{direction, Line(p.x), Line(p.y), Line(p.z)};
        key[1 + direction] = 0;
        const auto found = nails.find(key);
        // Beside the stock there is no nail and so no material.
        if (found == nails.end()) return false;
        // Points are in rising order and alternate between entering and leaving material, so an
        // odd number at or below the place means inside. With -10, 3, 5, 10 the place 4 has two
        // below it and is out, 6 has three and is in.
        return (std::ranges::upper_bound(found->second, p[direction]) - found->second.begin()) % 2 == 1;
    }
};

int main(int argc, char** argv)
{
    // With a single argument it only lists where nails stand near the middle, one line for each
    // direction and axis across it, which shows their distance.
    if (argc == 2)
    {
        std::vector<Nail> nails;
        Run('a', 1, kSame, nails);
        // k is the nail's direction and a the axis measured; 3 - k - a is the remaining one, held
        // near 0 to get a single row.
        for (int k = 0; k < 3; ++k)
            for (int a = 0; a < 3; ++a)
                for (const Nail& n : nails)
                    if (n.direction == k && a != k && std::abs(n.foot[(3 - k - a)]) < .4 && std::abs(n.foot[a]) < 1.2) std::printf("%c %c %.6f\n", "XYZ"[k], "XYZ"[a], n.foot[a]);
        return 0;
    }
    const char kind = argv[1][0];
    const unsigned first = std::strtoul(argv[2], nullptr, 10), count = std::strtoul(argv[3], nullptr, 10);
    const char* only = argc > 4 ? argv[4] : nullptr;
    int faulty = 0;
    for (unsigned n = first; n < first + count; ++n)
    {
        std::vector<Nail> nails;
        const std::string what = Run(kind, n, kSame, nails);
        Grid grid;
        for (const Nail& nail : nails)
        {
            Key key{nail.direction, Grid::Line(nail.foot.x), Grid::Line(nail.foot.y), Grid::Line(nail.foot.z)};
            key[1 + nail.direction] = 0;
            grid.nails[key] = nail.points;
        }
        // Threads are also checked against the calculated shape, which finds errors that all
        // worlds share. This must use the nails of the first world, since threadTruth has its
        // coordinates. "truth" matches no world's name, so as [v] it runs this check alone.
        if (kind == 't' && (!only || !std::strcmp(only, "truth")))
        {
            int wrong = 0; std::string where;
            for (const Nail& nail : nails)
                for (double height = -9.8; height < 9.9; height += 0.23)
                {
                    // Tests heights along the nail from just inside one face to just inside the
                    // other.
                    Vector p = nail.foot; p[nail.direction] = height;
                    // Material left is wrong only if even a shape smaller by 0.04 passed there,
                    // and material gone only if even one larger by 0.04 did not. Places within
                    // about 0.04 of the surface are therefore never counted.
                    if (const bool isThere = nail.HasMaterial(height); isThere ? threadTruth(p, -0.04) : !threadTruth(p, 0.04))
                    {
                        ++wrong;
                        char t[200]; std::snprintf(t, 200, "%c at %.3f %.3f %.3f %s", "XYZ"[nail.direction], p.x, p.y, p.z, isThere ? "left" : "gone");
                        where = t;
                    }
                }
            if (wrong) std::printf("%c %u truth: %d, %s | %s\n", kind, n, wrong, where.c_str(), what.c_str()), ++faulty, std::fflush(stdout);
        }
        for (const World& w : kWorlds)
        {
            // Run has no chords for threads, so that world would only repeat the first. [v] may be
            // a part of a name: "mirror" picks all three mirrors.
            if ((w.chords && kind == 't') || (only && !std::strstr(w.name, only))) continue;
            std::vector<Nail> others;
            Run(kind, n, w, others);
            int differing = 0, inside = 0; double most = 0; std::string text;
            for (const Nail& nail : others)
            {
                // back into the first world
                Vector foot; int direction = 0; bool isTurned = false;
                // The reverse of Place: each axis is fetched from where it went, with its sign,
                // and the scale is divided out. In "x 10" a foot at 25 returns to 2.5.
                for (int i = 0; i < 3; ++i)
                {
                    foot[i] = nail.foot[w.to[i]] * w.sign[i] / w.scale;
                    if (w.to[i] == nail.direction) direction = i, isTurned = w.sign[i] < 0;
                }
                std::vector<double> points;
                for (double p : nail.points) points.push_back((isTurned ? -p : p) / w.scale);
                // Changing the sign turns the order round, and the searches below need rising
                // points.
                if (isTurned) std::ranges::reverse(points);
                Key key{direction, Grid::Line(foot.x), Grid::Line(foot.y), Grid::Line(foot.z)};
                key[1 + direction] = 0;
                const auto found = grid.nails.find(key);
                // Counts towards the 8 differences that make a report, but not as one away from a
                // surface.
                if (found == grid.nails.end()) { text = "no such nail"; ++differing; continue; }
                const std::vector<double>& mine = found->second;
                std::vector<double> all(mine); all.insert(all.end(), points.begin(), points.end());
                // Between two neighbours in the joined list neither nail changes, so testing the
                // middle decides for the whole gap. With -10, 10 against -10, 3, 5, 10 the gap
                // from 3 to 5 is tested at 4 and differs.
                std::ranges::sort(all);
                const auto isIn = [](const std::vector<double>& v, double x) { return (std::ranges::upper_bound(v, x) - v.begin()) % 2 == 1; };
                for (std::size_t i = 0; i + 1 < all.size(); ++i)
                {
                    const double gap = all[i + 1] - all[i], middle = (all[i] + all[i + 1]) / 2;
                    // Gaps below 0.12 pass as different rounding and tolerance of the same
                    // surface.
                    if (gap < 0.12 || isIn(mine, middle) == isIn(points, middle)) continue;
                    // a nail that just touches: the neighbours across it don't all agree
                    bool isSurface = false;
                    const bool here = isIn(mine, middle);
                    int same = 0;
                    // Asks the four nails next to this one, two on each of the other axes, at the
                    // same height in the first world.
                    for (int a = 0; a < 3; ++a)
                        for (int s : {-1, 1})
                            if (a != direction)
                            {
                                Vector p = foot; p[direction] = middle; p[a] += s * kNails;
                                same += grid.IsIn(direction, p) == here;
                            }
                    // If one to three of the four agree with this nail, a surface runs by here.
                    // With none or all four it stands clear of one, and the difference can't come
                    // from a nail that just touches.
                    isSurface = same > 0 && same < 4;
                    // Along a surface a tiny shift can move a nail's end far, so up to 4 nail
                    // distances, 2 in all, are let pass.
                    if (isSurface && gap < 4 * kNails) continue;
                    ++differing; inside += !isSurface;
                    if (getenv("ALL")) { std::printf("%c at %.4f %.4f %.4f:", "XYZ"[direction], foot.x, foot.y, foot.z); for (double v : mine) std::printf(" %.4f", v); std::printf(" | "); for (double v : points) std::printf(" %.4f", v); std::puts(""); }
                    // The 100 ranks each difference away from a surface above those beside one, as
                    // no gap is longer than the stock's 20. A printed most of 101.5 thus means a
                    // gap of 1.5 away from a surface.
                    if (gap + (isSurface ? 0 : 100) > most)
                    {
                        most = gap + (isSurface ? 0 : 100);
                        char t[200]; std::snprintf(t, 200, "%c at %.2f %.2f %.2f from %.4f to %.4f, %s in the first%s", "XYZ"[direction], foot.x, foot.y, foot.z, all[i], all[i + 1], here ? "there" : "gone", isSurface ? ", beside a surface" : "");
                        text = t;
                    }
                }
            }
            // One difference away from a surface is enough for a report; beside surfaces, or for
            // missing nails, it takes 8.
            if (inside > 0 || differing >= 8)
                std::printf("%c %u %s: %d, most %.3f, %s | %s\n", kind, n, w.name, differing, most, text.c_str(), what.c_str()), ++faulty, std::fflush(stdout);
        }
    }
    // The last number counts reports, not jobs: one job can add one for each world and one for the
    // truth.
    std::printf("done %c %u +%u: %d\n", kind, first, count, faulty);
}
