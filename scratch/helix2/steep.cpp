// steep FIRST COUNT: heights that upright mills of all forms leave on one helix, against thousands of places on it. LEAST=0.005 STEEP=1 ONLY=kind
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <random>
using namespace Verifier; using namespace Verifier::Programs;
// One piece of a mill's outline, from (r0, z0) to (r1, z1), radius first. With arc 0 it is
// straight; otherwise arc is its radius about (cr, cz).
struct Side { double r0, z0, r1, z1, arc = 0, cr = 0, cz = 0; };
// Height of the outline above the tip at distance d from the axis. Where pieces meet, the lowest
// counts, and an upright piece gives its start; 1e9 means that no piece reaches d. Pieces that run
// back to the axis, such as the mill's top, never match.
static double Height(const std::vector<Side>& sides, double d)
{
    double z = 1e9;
    for (const Side& s : sides)
        if (d >= s.r0 && d <= s.r1)
            z = std::min(z, s.arc > 0 ? s.cz - std::sqrt(std::max(0., s.arc * s.arc - (d - s.cr) * (d - s.cr))) : s.r1 > s.r0 ? s.z0 + (s.z1 - s.z0) * (d - s.r0) / (s.r1 - s.r0) : s.z0);
    return z;
}
int main(int, char** argv)
{
    const auto number = [](const char* n, double d) { return getenv(n) ? atof(getenv(n)) : d; };
    const double least = number("LEAST", 0.005), steep = number("STEEP", 1), only = number("ONLY", -1);
    int count[9]{}, bad[9]{}; double top[9]{};
    for (unsigned n = atoi(argv[1]); n < atoi(argv[1]) + atoi(argv[2]); ++n)
    {
        // Each case has its own seed, so one can be run again by its number, and skipping kinds
        // leaves the other cases as they were.
        std::mt19937 dice(n);
        const auto roll = [&](double a, double b) { return a + (b - a) * (dice() % 10001) / 10000.; };
        const int kind = dice() % 8; if (only >= 0 && kind != only) continue;
        const double R = dice() % 2 ? roll(2, 8) : 1 + dice() % 8;
        std::vector<Side> sides; Mill mill; double r = 0, z = 0;
        // Both lambdas feed the engine's mill and the sides for Height, so the two describe the
        // same form.
        const auto line = [&](double r1, double z1) { if (r1 == r && z1 == z) return; mill.Line({r1, z1}); sides.push_back({r, z, r1, z1}); r = r1; z = z1; };
        const auto arc = [&](double cr, double cz, double r1, double z1) { mill.Arc({cr, cz}, {r1, z1}, false); sides.push_back({r, z, r1, z1, std::hypot(r - cr, z - cz), cr, cz}); r = r1; z = z1; };
        if (kind == 0) line(R, 0);
        if (kind == 1) arc(0, R, R, R);
        if (kind == 2) { const double c = roll(0.05, 0.95) * R; line(R - c, 0); arc(R - c, c, R, c); }
        if (kind == 3) { line(R * roll(0.1, 0.8), 0); line(R, (R - r) * roll(0.3, 8)); }
        if (kind == 4) line(R, R * roll(0.1, 3)); // pointed
        // The barrel's centre lies on the line from the touching point through the ball's centre,
        // at the distance big from that point, so both arcs share a tangent there. The barrel ends
        // at cr + big, its widest place.
        if (kind == 5) { const double c = R * roll(0.1, 0.5), a = roll(0.1, 0.8), big = R * roll(1.5, 6); // a ball's end, then a barrel that touches it
            arc(0, c, c * std::cos(a), c - c * std::sin(a)); const double cr = -(big - c) * std::cos(a), cz = c + (big - c) * std::sin(a); arc(cr, cz, cr + big, cz); }
        // The last of the three cones takes all the width left, so the outline ends at R.
        if (kind == 6) { line(R * roll(0, 0.4), 0); double t = roll(0.05, 0.5); for (int i = 0; i < 3; ++i) { const double w = (R - r) * (i == 2 ? 1 : roll(0.2, 0.7)); line(r + w, z + w * t); t *= roll(1.2, 4); } }
        if (kind == 7) { line(R * roll(0.2, 0.7), 0); line(r, roll(1, 4)); line(R, z + roll(0, 1)); } // with a step
        const double rim = r; line(r, z + 60); line(0, z);
        const double h = (dice() % 2 ? roll(0.3, 12) : 0.5 * (1 + dice() % 24)), from = roll(5, 20), turn = (dice() % 2 ? roll(20, 800) : 45. * (1 + dice() % 16)) * (dice() % 2 ? 1 : -1);
        // The drop comes in three scales, before STEEP: up to 10 in all, up to 10 a turn, or up to
        // 1 in all.
        const double drop = steep * (dice() % 3 == 0 ? roll(-10, 10) : dice() % 2 ? roll(-10, 10) * std::abs(turn) / 360 : roll(-1, 1)), at = roll(0, 6.28);
        qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_FIELD); e.SetPrecision(0.7); e.SetStockCube({0, 0, 0}, {40, 40, 25}, {}, {}); e.SetTool(mill.Make(), 3);
        e.CircularSweepCut({{float(20 + h * std::cos(at)), float(20 + h * std::sin(at)), float(from)}, {}}, float(turn), {20, 20, float(from)}, {0, 0, 1}, float(drop), 0);
        e.GetCurrentStockVolume();
        constexpr int kPlaces = 8000; const double slack = 0.004;
        std::vector<double> cs, sn; for (int i = 0; i <= kPlaces; ++i) { const double a = at + i * turn / kPlaces * 0.017453292519943295; cs.push_back(20 + h * std::cos(a)); sn.push_back(20 + h * std::sin(a)); }
        // One entry more than the rim needs, because high reads the index after that of its
        // distance.
        constexpr int kFine = 4000; std::vector<double> heights(kFine + 2); for (int i = 0; i <= kFine + 1; ++i) heights[i] = Height(sides, std::min(rim, i * rim / kFine)); // upper bound below
        double worst = 0, deep = 0; Programs::Vector place{}, low{};
        for (const auto& nail : Programs::ReadNails(e, {}))
        {
            // Two limits for the height that should stay, both starting at the stock's top. high
            // counts places where the mill surely covers the nail and reads the outline a little
            // farther out; low0 reads it nearer in. The outlines never sink outward, so the first
            // errs upward and the second downward.
            double high = 25, low0 = 25;
            for (int i = 0; i <= kPlaces; ++i)
            {
                const double d = std::hypot(nail.foot.x - cs[i], nail.foot.y - sn[i]); if (d - 0.008 > rim) continue;
                const double tip = from + drop * i / kPlaces;
                if (d + slack <= rim) high = std::min(high, tip + heights[int((d + slack) / rim * kFine) + 1]);
                low0 = std::min(low0, tip + heights[int(std::max(0., d - 0.008) / rim * kFine)]);
            }
            // The stock's bottom is 0, and a nail with fewer than two points has nothing left.
            // Between two places the mill may be up to one step lower, so low0 gives that much up.
            high = std::max(high, 0.); low0 = std::max(low0, 0.) - std::abs(drop / kPlaces); const double stays = nail.points.size() < 2 ? 0 : nail.points[1];
            if (stays - high > worst) worst = stays - high, place = nail.foot;
            if (low0 - stays > deep) deep = low0 - stays, low = nail.foot;
        }
        if (getenv("WAY") && worst > least) { int b = 0; double lowest = 1e9; for (int i = 0; i <= kPlaces; ++i) { const double d = std::hypot(place.x - cs[i], place.y - sn[i]), z = d > rim ? 1e9 : from + drop * i / kPlaces + heights[int(d / rim * kFine)]; if (z < lowest) lowest = z, b = i; }
            // Prints the start, half way to the lowest place, that place with its neighbours 80
            // places (1% of the turn) off, and the end.
            for (int i : {0, b / 2, b - 80, b, b + 80, kPlaces}) if (i >= 0 && i <= kPlaces) { const double d = std::hypot(place.x - cs[i], place.y - sn[i]); std::printf("   at %.1f of %.0f degrees: d %.4f of %.4f, z %.4f; axis %.1f, nail %.1f\n", i * turn / kPlaces, turn, d, rim, d > rim ? 99 : from + drop * i / kPlaces + heights[int(d / rim * kFine)], std::remainder((at + i * turn / kPlaces / 57.29578) * 57.29578, 360), 57.29578 * std::atan2(place.y - 20, place.x - 20)); } }
        ++count[kind]; bad[kind] += worst > least || deep > least; top[kind] = std::max({top[kind], worst, deep});
        if (worst > least || deep > least)
            std::printf("%u kind %d R %.2f r %.2f drop %.2f turn %.0f: high by %.4f at %.2f %.2f, deep by %.4f at %.2f %.2f %s\n", n, kind, R, h, drop, turn, worst, place.x, place.y, deep, low.x, low.y, mill.GetText().c_str());
    }
    for (int k = 0; k < 8; ++k) std::printf("kind %d: %d of %d, worst %.4f\n", k, bad[k], count[k], top[k]);
}
