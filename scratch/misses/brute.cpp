// brute FIRST COUNT: heights that upright mills leave on one helix, against thousands of places on it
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
int main(int, char** argv)
{
    constexpr auto M = measures::qdMeasurable::Units::Metric;
    for (unsigned n = atoi(argv[1]); n < atoi(argv[1]) + atoi(argv[2]); ++n)
    {
        std::mt19937 dice(n);
        const auto roll = [&](double a, double b) { return a + (b - a) * (dice() % 10001) / 10000.; };
        qdvRecordedEngine e;
        e.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
        e.SetPrecision(0.7);
        e.SetStockCube({0, 0, 0}, {40, 40, 25}, {}, {});
        const int kind = dice() % 4;
        // c is the corner radius: R for the ball mill, between 0.2 and 0.9 R for the bull mill, 0
        // for the flat and tapered ones. The taper's draft is the tangent of 10 degrees.
        const double R = roll(2, 8), c = kind == 1 ? R : kind == 2 ? roll(0.2, R * 0.9) : 0, draft = kind == 3 ? std::tan(0.17453292) : 0;
        const auto holder = cadcam::MakeCylinderHolder(40, 30, M); const auto arbor = cadcam::MakeCylinderArbor(2 * R + (kind == 3) * 20, 5, M);
        if (kind == 0) e.SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(2 * R, holder, 80, 60, arbor, M), 3);
        if (kind == 1) e.SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(2 * R, holder, 80, 60, arbor, M), 3);
        if (kind == 2) e.SetTool(misc::MakeAutoPointer<cadcam::qdBullMill>(2 * R, holder, 80., 60., arbor, c, cadcam::qdBullMill::Shoulder(2 * R, 80, M), M), 3);
        if (kind == 3) e.SetTool(misc::MakeAutoPointer<cadcam::qdTaperMill>(2 * R, holder, 45., 40., arbor, 0., 10., cadcam::qdCornerRadiusType::None, M), 3);
        // STEEP scales the drop after it is rolled, so the same n keeps its tool, radius and turn.
        const double r = roll(0.3, 12), from = roll(5, 20), drop = roll(-4, 4) * (getenv("STEEP") ? atof(getenv("STEEP")) : 1), turn = roll(20, 800) * (dice() % 2 ? 1 : -1), at = roll(0, 6.28);
        e.CircularSweepCut({{float(20 + r * std::cos(at)), float(20 + r * std::sin(at)), float(from)}, {}}, float(turn), {20, 20, float(from)}, {0, 0, 1}, float(drop), 0);
        e.GetCurrentStockVolume();
        // Takes 2001 places along the helix, both ends included; the constant turns degrees into
        // radians. At the extremes, r = 12 and 800 degrees, neighbours are about 168 / 2000 =
        // 0.084 apart in the plane.
        std::vector<double> cs(2001), sn(2001); for (int i = 0; i <= 2000; ++i) { const double a = at + i / 2000. * turn * 0.017453292519943295; cs[i] = 20 + r * std::cos(a); sn[i] = 20 + r * std::sin(a); }
        double worst = 0, least = 0; Programs::Vector place{}, low{};
        for (const auto& nail : Programs::ReadNails(e, {}))
        {
            // Both start at the top of the stock, 25, which stays for nails that the mill does not
            // reach.
            double high = 25, low0 = 25;
            // Height of the mill's underside above its tip at distance d from the axis: flat up to
            // R - c, then a slope or an arc. A ball mill with R = c = 5 gives 5 - sqrt(25 - 9) = 1
            // at d = 3.
            const auto f = [&](double d) { return kind == 0 || d <= R - c ? 0 : kind == 3 ? std::max(0., (d - R) / draft) : c - std::sqrt(std::max(0., c * c - (d - R + c) * (d - R + c))); };
            for (int i = 0; i <= 2000; ++i)
            {
                const double t = i / 2000.;
                const double d = std::sqrt((nail.foot.x - cs[i]) * (nail.foot.x - cs[i]) + (nail.foot.y - sn[i]) * (nail.foot.y - sn[i]));
                const double z = from + t * drop, top = kind == 3 ? R + 25 * draft : R;
                // f never falls as d grows, so adding 0.004 leans towards a higher result and
                // taking away 0.008 towards a lower one. The smallest height over all places
                // counts, as a later pass can only remove more.
                if (d + 0.004 <= top) high = std::min(high, z + f(d + 0.004));
                if (d - 0.008 <= top) low0 = std::min(low0, z + f(std::min(top, std::max(0., d - 0.008))));
            }
            // The floor of the stock at 0 limits any deeper cut. Tapered mills go no further than
            // this, so nothing is printed for them.
            high = std::max(high, 0.); low0 = std::max(low0, 0.); if (kind == 3) continue;
            if (nail.points[1] - high > worst) worst = nail.points[1] - high, place = nail.foot;
            if (nail.points[1] - low0 < least) least = nail.points[1] - low0, low = nail.foot;
        }
        if (worst > 0.01 || least < -0.01)
        std::printf("%u kind %d R %.2f c %.2f r %.2f drop %.2f turn %.0f: too high by %.4f at %.2f %.2f, too low by %.4f at %.2f %.2f\n", n, kind, R, c, r, drop, turn, worst, place.x, place.y, -least, low.x, low.y);
    }
}
