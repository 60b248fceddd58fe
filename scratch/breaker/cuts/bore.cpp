// bore FIRST COUNT [v]: bores opened on helices and finished by circles, ramps and plunges of upright mills on a height
// field, against many places of the mill
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdTaperMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cstdio>
#include <random>
using namespace Verifier;
// Cuts each random case with the engine and, beside it, lowers two bounds for every upright nail:
// high, the most that may be left, and low, the least. An end above high or below low is an error.
// Each seed has its own dice, so a case can be run again alone.
int main(int n, char** argv)
{
    constexpr auto M = measures::qdMeasurable::Units::Metric;
    const double TOL = std::getenv("TOL") ? atof(std::getenv("TOL")) : 0.03;
    for (unsigned seed = atoll(argv[1]); seed < unsigned(atoll(argv[1]) + atoll(argv[2])); ++seed)
    {
        std::mt19937 dice(seed);
        // Both ends can come up. Every call takes from the same dice, so one call more or less
        // changes all that follows in a seed.
        const auto roll = [&](double a, double b) { return a + (b - a) * (dice() % 10001) / 10000.; };
        // Half of the values go to the nearest half, as 3.3 to 3.5, so that places and radii often
        // fall together exactly.
        const auto round = [&](double x) { return dice() % 2 ? std::round(x * 2) / 2 : x; };
        qdvRecordedEngine e;
        e.ForceDataModel(std::getenv("BOARDS") ? VerifierUtil::QDV_FM_DEXELBLOCK : VerifierUtil::QDV_FM_FIELD);
        // At 1000 a float has steps of about 0.00006, so these cases also try coarse coordinates.
        // The bounds are kept without far; only what goes to the engine has it added.
        const double precision = roll(0.3, 0.6), far = dice() % 4 == 0 ? 1000 : 0;
        e.SetPrecision(float(precision));
        e.SetStockCube({float(far), 0, 0}, {float(far + 40), 40, 25}, {}, {});
        const int kind = dice() % 4;
        // c is the corner radius and draft the tangent of the taper's 10 degrees; both are 0 for
        // mills that have none, and f relies on that.
        const double R = std::max(1., round(roll(1, 8))), c = kind == 1 ? R : kind == 2 ? roll(0.2, R * 0.9) : 0, draft = kind == 3 ? std::tan(0.17453292) : 0;
        const auto holder = cadcam::MakeCylinderHolder(40, 30, M); const auto arbor = cadcam::MakeCylinderArbor(2 * R + (kind == 3) * 20, 5, M);
        if (kind == 0) e.SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(2 * R, holder, 80, 60, arbor, M), 3);
        if (kind == 1) e.SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(2 * R, holder, 80, 60, arbor, M), 3);
        if (kind == 2) e.SetTool(misc::MakeAutoPointer<cadcam::qdBullMill>(2 * R, holder, 80., 60., arbor, c, cadcam::qdBullMill::Shoulder(2 * R, 80, M), M), 3);
        if (kind == 3) e.SetTool(misc::MakeAutoPointer<cadcam::qdTaperMill>(2 * R, holder, 45., 40., arbor, 0., 10., cadcam::qdCornerRadiusType::None, M), 3);
        // The bounds are heights over x and y, so only nails along z can be held against them.
        // Origin {far, 0, 0} gives feet without the shift.
        const auto read = [&] { auto nails = Programs::ReadNails(e, {far, 0, 0}); std::erase_if(nails, [](const auto& nail) { return nail.direction != 2; }); return nails; };
        // Read before the first cut for the places of the feet. high, low and the last reading are
        // matched by index, so the order of nails must stay the same.
        const auto field = read();
        std::vector<double> high(field.size(), 25), low(field.size(), 25);
        // Height of the mill's underside above the tip at distance d from the axis. For a ball
        // with R = c = 5, d = 3 gives 5 - sqrt(25 - 9) = 1.
        const auto f = [&](double d) { return kind == 0 || d <= R - c ? 0 : kind == 3 ? std::max(0., (d - R) / draft) : c - std::sqrt(std::max(0., c * c - (d - R + c) * (d - R + c))); };
        // How far a foot may be off sideways; twice as much far out.
        const double eps = std::getenv("EPS") ? atof(std::getenv("EPS")) : far ? 0.012 : 0.006;
        // Needs feet row by row with x running fastest and more than one row: width is found where
        // y first changes, and nail k is at j * width + i.
        const double gap = field[1].foot.x - field[0].foot.x; int width = 1; while (field[width].foot.y == field[0].foot.y) ++width;
        const auto stand = [&](double x, double y, double z)
        {
            // Widest radius that can touch the stock. A taper goes on widening up to the stock's
            // top at 25: R 5 at z 15 gives about 6.86, and never more than the cone has at height
            // 40.
            const double top = kind == 3 ? std::min(R + 40 * draft, R + (25 - z) * draft + 0.1) : R;
            // Two nails to spare make up for the cut-off in int and for where the first foot
            // stands.
            const int i0 = std::max(0, int((x - top) / gap) - 2), i1 = std::min(width - 1, int((x + top) / gap) + 2);
            const int j0 = std::max(0, int((y - top) / gap) - 2), j1 = std::min(int(field.size()) / width - 1, int((y + top) / gap) + 2);
            for (int j = j0; j <= j1; ++j) for (int i = i0; i <= i1; ++i)
            {
                const int k = j * width + i;
                const double d = std::hypot(field[k].foot.x - x, field[k].foot.y - y);
                // high falls only for nails surely under the mill, low also for those perhaps
                // under it. For a flat R 5 and eps 0.006, a foot at 4.996 lowers low but not high,
                // so the engine may cut it or not.
                if (d + eps <= top) high[k] = std::min(high[k], z + f(d + eps));
                if (d - eps <= top) low[k] = std::min(low[k], z + f(std::min(top, std::max(0., d - eps))));
            }
        };
        std::string text;
        char line[200];
        double x, y, z;
        const bool buffered = dice() % 1;
        // Straight move from x, y, z, which must be set before. The engine cuts it, and the bounds
        // see the mill at places less than 0.03 apart; at the end x, y, z are the new place.
        const auto go = [&](double tx, double ty, double tz)
        {
            if (buffered) e.BufferedCut({{float(x + far), float(y), float(z)}, {}}, {{float(tx + far), float(ty), float(tz)}, {}});
            else e.Cut({{float(x + far), float(y), float(z)}, {}}, {{float(tx + far), float(ty), float(tz)}, {}});
            std::snprintf(line, 200, "  line %.3f %.3f %.3f - %.3f %.3f %.3f\n", x, y, z, tx, ty, tz); text += line;
            const int N = 2 + std::hypot(tx - x, ty - y, tz - z) / 0.03;
            for (int i = 0; i <= N; ++i) stand(x + (tx - x) * i / N, y + (ty - y) * i / N, z + (tz - z) * i / N);
            x = tx, y = ty, z = tz;
        };
        const auto turn = [&](double cx, double cy, double degrees, double drop)
        {
            std::snprintf(line, 200, "  arc from %.3f %.3f %.3f about %.3f %.3f by %.1f drop %.3f\n", x, y, z, cx, cy, degrees, drop); text += line;
            e.CircularSweepCut({{float(x + far), float(y), float(z)}, {}}, float(degrees), {float(cx + far), float(cy), float(z)}, {0, 0, 1}, float(drop), 0);
            const double r = std::hypot(x - cx, y - cy), a = std::atan2(y - cy, x - cx), w = degrees * M_PI / 180;
            // The 60 places for each radian keep small circles fine, where 0.03 of way would be a
            // large angle. A full circle with r 1 gets 588.
            const int N = 2 + std::hypot(r * w, drop) / 0.03 + std::abs(w) * 60;
            for (int i = 0; i <= N; ++i) stand(cx + r * std::cos(a + w * i / N), cy + r * std::sin(a + w * i / N), z + drop * i / N);
            x = cx + r * std::cos(a + w), y = cy + r * std::sin(a + w), z += drop;
        };
        if (std::getenv("STEEP")) // one steep helix
        {
            const double r = roll(0.3, 12), a = roll(0, 6.28), degrees = roll(30, 360) * (dice() % 2 ? 1 : -1), pitch = roll(1, atof(std::getenv("STEEP")));
            x = 20 + r * std::cos(a), y = 20 + r * std::sin(a), z = roll(12, 20);
            // pitch is for a whole turn: 4 over 90 degrees changes z by 1, downwards in two of
            // three cases.
            turn(20, 20, degrees, pitch * std::abs(degrees) / 360 * (dice() % 3 ? -1 : 1));
        }
        const int bores = std::getenv("STEEP") ? 0 : 1 + dice() % 3;
        for (int b = 0; b < bores; ++b)
        {
            const double cx = round(roll(10, 30)), cy = round(roll(10, 30)), r = std::max(0.25, round(roll(0.2, 9))), way = dice() % 2 ? 1 : -1;
            const double pitch = dice() % 3 ? roll(0.2, 3) : roll(1, 8), a = dice() % 2 ? 0 : roll(0, 6.28);
            const double turns = dice() % 2 ? 1 + dice() % 5 : roll(0.1, 4);
            x = cx + r * std::cos(a), y = cy + r * std::sin(a), z = round(roll(18, 25.5));
            const bool whole = dice() % 2;
            // One call for each turn, the last with what is left: 2.5 turns go 360, 360 and 180
            // degrees, with half the pitch in the last. The 1e-6 stops a rest from rounding
            // becoming a turn.
            for (double left = turns; left > 1e-6; left -= 1) turn(cx, cy, way * 360 * std::min(1., whole ? left : left), -pitch * std::min(1., left));
            // Goes round without drop, which takes away the slope that the helix leaves on the
            // floor; a third of these circles stay open.
            if (dice() % 3) turn(cx, cy, way * (dice() % 3 ? 360 : roll(10, 350)), 0);
            if (dice() % 3 == 0) { const double r2 = r + roll(0.1, 1); go(cx + r2, cy, z); turn(cx, cy, way * 360, 0); }
            if (dice() % 3 == 0) turn(cx + roll(-3, 3), cy + roll(-3, 3), way * roll(20, 180), roll(0, 3)); // leads out rising
            if (dice() % 3 == 0) go(round(roll(8, 32)), round(roll(8, 32)), z + roll(-1, 3)), go(round(roll(8, 32)), round(roll(8, 32)), z - roll(0, 1));
            if (dice() % 4 == 0) go(x, y, z - 1), go(x, y, 27);
        }
        std::vector<VerifierUtil::VerificationResult> results;
        e.SimulateBufferedCuts(results);
        // The value is not used. Asking for it finishes ends of ways that still wait, so it has to
        // come before read().
        e.GetCurrentStockVolume();
        double worst = 0, least = 0; int many = 0, few = 0; Programs::Vector place{}, deep{};
        const auto nails = read();
        for (std::size_t k = 0; k < nails.size(); ++k)
        {
            // The last end is the top of the nail; a nail without ends is cut through and counts
            // as 0, as do bounds below the floor.
            const double h = nails[k].points.empty() ? 0 : nails[k].points.back();
            const double more = h - std::max(0., high[k]), less = h - std::max(0., low[k]);
            if (more > worst) worst = more, place = nails[k].foot;
            if (less < least) least = less, deep = nails[k].foot;
            many += more > TOL, few += less < -TOL;
        }
        // Too low is reported from half of TOL, but few counts from the whole: with 0.03, an end
        // 0.02 too low prints with a count of 0.
        if (worst > TOL || least < -TOL / 2 || n > 3)
            std::printf("%u kind %d R %.2f c %.2f prec %.2f far %g: too high by %.4f (%d) at %.2f %.2f, too low by %.4f (%d) at %.2f %.2f\n%s", seed, kind, R, c, precision, far, worst, many, place.x, place.y, -least, few, deep.x, deep.y, n > 3 ? text.c_str() : "");
        std::fflush(stdout);
    }
}
