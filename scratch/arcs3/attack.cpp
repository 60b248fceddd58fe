// Level arcs of upright mills on a height field against chords so short that nobody sees them.
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "tests/qdVerifierCore/src/engine/programs/Mill.h"
#include <cstdio>
#include <random>
using namespace Verifier;
using namespace Verifier::Programs;
using V = cadcam::qdTPoint3d<double>;
using F = cadcam::qdTPoint3d<float>;

// Cuts the same arc twice, once as a circular move and once as many short chords, and compares the
// two height fields nail by nail. The cases come from a fixed table, or from seeds when the first
// argument starts with r. A case passes through the function that gives points on its path, which
// supplies both the ends of the circular move and every chord. Two engines with equal stock, tool
// and precision keep the comparison fair.
std::vector<std::pair<const char*, Mill>> MakeMills(double r)
{
    std::vector<std::pair<const char*, Mill>> m;
    m.emplace_back("flat", Mill().Line({r, 0}).Line({r, 20}).Line({0, 20}));
    m.emplace_back("ball", Mill().Arc({0, r}, {r, r}, false).Line({r, 20}).Line({0, 20}));
    m.emplace_back("bull", Mill().Line({r * 0.6, 0}).Arc({r * 0.6, r * 0.4}, {r, r * 0.4}, false).Line({r, 20}).Line({0, 20}));
    m.emplace_back("taper", Mill().Line({r * 0.3, 0}).Line({r, 3}).Line({r, 20}).Line({0, 20}));
    m.emplace_back("widens", Mill().Line({r * 0.5, 0}).Line({r, 20}).Line({0, 20}));
    m.emplace_back("slot", Mill().Line({r, 0}).Line({r, 2}).Line({r * 0.4, 2}).Line({r * 0.4, 20}).Line({0, 20}));
    // The arc has to end on its circle: from the centre at height r to this point it is 0.8r
    // across and 0.6r up, which is again r away.
    m.emplace_back("lolly", Mill().Arc({0, r}, {r * 0.8, r * 1.6}, false).Line({r * 0.4, r * 1.6}).Line({r * 0.4, 20}).Line({0, 20}));
    m.emplace_back("dove", Mill().Line({r, 0}).Line({r * 0.5, 4}).Line({r * 0.5, 20}).Line({0, 20}));
    m.emplace_back("cornerRound", Mill().Line({r * 0.4, 0}).Arc({r, 0}, {r, r * 0.6}, true).Line({r, 20}).Line({0, 20}));
    m.emplace_back("dome", Mill().Line({r * 0.5, 1}).Line({r * 0.5, 0}).Line({r, 0}).Line({r, 20}).Line({0, 20}));
    return m;
}

// Angles are in radians. Over the whole turn the path climbs by height along the normal and its
// radius grows by change. The level z is kept apart from the centre, whose own z stays 0 in the
// cases below.
struct Case { V center; double radius, from, turn; double height = 0, change = 0; F normal{0, 0, 1}; double z = 6; };

// Gives the point after a share of the turn, 0 for the start and 1 for the end. The sum is made in
// double and rounded to float last: with a radius of 1e6 around y = -999985, the start comes out
// at y = 15 only because the big numbers cancel first.
F At(const Case& c, double share)
{
    const double a = c.from + share * c.turn;
    const double r = c.radius + share * c.change;
    V p;
    // A level arc counts its angle from X to Y. The other two planes follow the same right-handed
    // sense about their normals, so a positive turn means the same in all three.
    if (c.normal.z != 0)
        p = V{std::cos(a) * r, std::sin(a) * r, c.z + share * c.height};
    else if (c.normal.y != 0) // XZ, about Y: from Z to X
        p = V{std::sin(a) * r, share * c.height, std::cos(a) * r + c.z};
    else
        p = V{share * c.height, std::cos(a) * r, std::sin(a) * r + c.z};
    return F(p + c.center);
}

// The height field is forced because the heights are read from it afterwards; any other workpiece
// would make the cast in Field throw.
void Prepare(qdvRecordedEngine& e, const Mill& mill, float precision)
{
    e.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    e.SetPrecision(precision);
    e.SetStockCube({0, 0, 0}, {30, 30, 15}, {}, {});
    e.SetTool(mill.Make(), 0);
}
const qdvHeightField2d& Field(qdvRecordedEngine& e) { return dynamic_cast<qdvFieldWorkpiece&>(e.GetActiveWorkpiece()).GetHeightField(); }

// Returns the number of nails that differ. A difference in volume alone is printed but does not
// count here.
int Compare(const char* name, const char* tool, const Mill& mill, const Case& c, float precision, bool usesEnds, bool verbose)
{
    qdvRecordedEngine a, b;
    Prepare(a, mill, precision);
    Prepare(b, mill, precision);
    F center(c.center);
    // A level arc takes its centre at the height of the path; in an upright plane z lifts the
    // centre itself.
    center.z = c.normal.z != 0 ? c.z : center.z + c.z;
    const F s = At(c, 0), e = At(c, 1);
    const double degrees = c.turn * 180 / std::numbers::pi;
    // With ends alone the direction lies in the normal, so a negative turn flips it. The sweep
    // takes the signed angle, and needs climb and change of radius told, which the end point
    // otherwise carries.
    if (usesEnds)
        a.CircularCut({s, {}}, {e, {}}, center, c.turn < 0 ? c.normal * -1.f : c.normal);
    else
        a.CircularSweepCut({s, {}}, degrees, center, c.normal, c.height, c.change);
    // A chord over the angle t leaves its arc by about radius * t * t / 8, here 2e-5, a hundredth
    // of the tolerance below. Radius 6 gives steps of 0.00516, so a full turn takes 1217 chords.
    // The upper limit keeps long turns on big radii from running forever, at the price of coarser
    // chords.
    const int count = std::clamp<int>(std::ceil(std::abs(c.turn) / std::sqrt(1.6e-4 / c.radius)), 1, 20000);
    F last = s;
    for (int i = 1; i <= count; ++i)
    {
        // The share is worked out from i each time instead of being added up, so that rounding
        // does not pile up and the last chord ends exactly on e.
        const F next = At(c, double(i) / count);
        b.Cut({last, {}}, {next, {}});
        last = next;
    }
    a.OnSimulationEnded(); b.OnSimulationEnded();
    const auto& p = Field(a); const auto& q = Field(b);
    int wrong = 0; double worst = 0; float wx = 0, wy = 0, wp = 0, wq = 0;
    for (int j = 0; j < p.GetSecondAxis().count; ++j)
        for (int i = 0; i < p.GetFirstAxis().count; ++i)
        {
            const float h = p.GetHeights()[p.GetIndex(i, j)], g = q.GetHeights()[q.GetIndex(i, j)];
            const double d = std::abs(h - g);
            // Written as not within the tolerance, so that a NaN counts as wrong too.
            if (!(d <= 2e-3)) { ++wrong; if (verbose) std::printf("   %.4f %.4f: %g not %g, %.4f from centre at %.2f\n", p.GetFirstAxis().GetCoordinate(i), p.GetSecondAxis().GetCoordinate(j), h, g, std::hypot(p.GetFirstAxis().GetCoordinate(i)-c.center.x, p.GetSecondAxis().GetCoordinate(j)-c.center.y), 180/3.14159*std::atan2(p.GetSecondAxis().GetCoordinate(j)-c.center.y,p.GetFirstAxis().GetCoordinate(i)-c.center.x)); if (!(d <= worst)) worst = d, wx = p.GetFirstAxis().GetCoordinate(i), wy = p.GetSecondAxis().GetCoordinate(j), wp = h, wq = g; }
        }
    const double va = a.GetCurrentStockVolume(), vb = b.GetCurrentStockVolume();
    if (wrong || verbose || std::abs(va - vb) > 0.5)
        std::printf("%-14s %-11s %s c(%g %g) r%g from%g turn%g h%g dr%g: %d wrong, worst at %g %g: %g, should be %g; volumes %.4f %.4f\n", name, tool, usesEnds ? "ends " : "sweep",
            c.center.x, c.center.y, c.radius, c.from, degrees, c.height, c.change, wrong, wx, wy, wp, wq, va, vb);
    // Flushed after each case, so that a crash in a later one does not swallow the results so far.
    std::fflush(stdout);
    return wrong;
}

int main(int argc, char** argv)
{
    const double deg = std::numbers::pi / 180;
    const double r = 3;
    const float precision = 0.25f;
    // The second argument is the first seed and the third the number of seeds. A fourth prints
    // each wrong nail.
    if (argc > 1 && argv[1][0] == 'r')
    {
        int faults = 0;
        for (int seed = std::atoi(argv[2]); seed < std::atoi(argv[2]) + std::atoi(argv[3]); ++seed)
        {
            std::mt19937 random(seed);
            // Half of the values stay as drawn and half are rounded to the step, so that exact
            // alignments such as quarter turns and centres on whole numbers turn up often.
            const auto pick = [&](double from, double to, double step) { const double x = std::uniform_real_distribution<double>(from, to)(random); return random() % 2 ? x : std::round(x / step) * step; };
            const double tr = std::max(0.5, pick(0.5, 5, 0.5));
            auto mills = MakeMills(tr); if (argc > 4) std::printf("tool %g\n", tr);
            const auto& [name, mill] = mills[random() % mills.size()];
            // One radius in four equals that of the tool, where the mill's edge passes through the
            // centre of the arc. The braces evaluate from left to right, so a seed gives the same
            // case each time.
            Case c{{pick(5, 25, 1), pick(5, 25, 1), 0}, std::max(0.25, random() % 4 ? pick(0.5, 12, 0.5) : tr), pick(0, 360, 45) * deg, pick(-360, 360, 45) * deg};
            if (random() % 8 == 0) c.change = pick(-0.01, 0.01, 0.005) * c.radius;
            // Rounding to 45 degrees can leave no turn at all.
            if (c.turn == 0) continue;
            // Ends are used only below a full turn, where they still tell how far to go. Seeds are
            // counted here, not nails.
            faults += Compare(std::to_string(seed).c_str(), name, mill, c, precision, std::abs(c.turn) < 6.28 && random() % 2, argc > 4) > 0;
        }
        std::printf("%d faulty\n", faults);
        return 0;
    }
    struct N { const char* name; Case c; };
    // Values sit on and just beside the places where an arc changes its nature: full turns,
    // quarters and the tool's own radius. The three huge arcs all start at (15, 15) and have the
    // same length, 1000 * 0.5 degrees being about 8.7, so they become ever straighter.
    const std::vector<N> cases{
        {"full", {{15, 15, 0}, 6, 0, 360 * deg}}, {"fullBack", {{15, 15, 0}, 6, 1, -360 * deg}}, {"twice", {{15, 15, 0}, 6, 1, 720 * deg}},
        {"tiny", {{15, 15, 0}, 6, 0, 0.001 * deg}}, {"tinyBack", {{15, 15, 0}, 6, 1, -0.001 * deg}}, {"half°", {{15, 15, 0}, 6, 1, 0.5 * deg}},
        {"nearly", {{15, 15, 0}, 6, 0, 359.999 * deg}}, {"past", {{15, 15, 0}, 6, 0, 360.001 * deg}},
        {"quarter", {{15, 15, 0}, 6, 0, 90 * deg}}, {"quarter-", {{15, 15, 0}, 6, 0, 89.999 * deg}}, {"quarter+", {{15, 15, 0}, 6, 0, 90.001 * deg}},
        {"half", {{15, 15, 0}, 6, 0, 180 * deg}}, {"half across", {{15, 15, 0}, 6, 45 * deg, 180 * deg}},
        {"equal", {{15, 15, 0}, r, 0, 360 * deg}}, {"equal+", {{15, 15, 0}, r + 1e-5, 0, 270 * deg}}, {"equal-", {{15, 15, 0}, r - 1e-5, 0, 270 * deg}},
        {"hair+", {{15, 15, 0}, r + 1e-3, 0, 300 * deg}}, {"hair-", {{15, 15, 0}, r - 1e-3, 0, 300 * deg}},
        {"smaller", {{15, 15, 0}, 1, 0, 200 * deg}}, {"tiny radius", {{15, 15, 0}, 0.01, 0, 200 * deg}}, {"micro", {{15, 15, 0}, 1e-4, 0, 200 * deg}},
        {"huge", {{15, 1015, 0}, 1000, -90 * deg, 0.5 * deg}}, {"huger", {{15, 100015, 0}, 100000, -90 * deg, 0.005 * deg}}, {"hugest", {{15, -1e6 + 15, 0}, 1e6, 90 * deg, -0.0005 * deg}},
        {"inches", {{25.4 * 0.59, 25.4 * 0.59, 0}, 25.4 * 0.236, 0, 90 * deg}}, {"ends on nails", {{15, 15, 0}, 5, 0, 90 * deg}},
        {"spiral", {{15, 15, 0}, 5, 0, 360 * deg, 0, 0.04}}, {"bigSpiral", {{15, 15, 0}, 5, 0, 360 * deg, 0, 3}},
        {"rises a hair", {{15, 15, 0}, 5, 0, 360 * deg, 1e-4}}, {"helix", {{15, 15, 0}, 5, 0, 360 * deg, 2}}, {"helix down", {{15, 15, 0}, 5, 0, 360 * deg, -2}},
        {"XZ", {{15, 15, 0}, 6, 0, 90 * deg, 0, 0, {0, 1, 0}}}, {"YZ", {{15, 15, 0}, 6, 0, 180 * deg, 0, 0, {1, 0, 0}}},
    };
    // Full turns and beyond are left out for ends, since start and end would coincide or hide the
    // extra turn; 359.999 degrees still goes through.
    for (const auto& [tool, mill] : MakeMills(r))
        for (const auto& [name, c] : cases)
            for (const bool usesEnds : {false, true})
                if (!usesEnds || (std::abs(c.turn) < 359.9999 * deg))
                    Compare(name, tool, mill, c, precision, usesEnds, argc > 1);
}
