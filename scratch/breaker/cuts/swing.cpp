// swing FIRST COUNT [v]: finishing paths of swinging mills on three boards; how far ends of nails are from what the mill
// passes (rounded cylinders, seen at many places), square to the surface: + took too much, - left too much
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/mills/qdBullMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <array>
#include <cstdio>
#include <random>
using namespace Verifier;
using V = std::array<double, 3>;
static double dot(const V& a, const V& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }
static V unit(V a) { const double l = std::sqrt(dot(a, a)); return {a[0] / l, a[1] / l, a[2] / l}; }
// The to and b of one step are the from and a of the next, so the path has no jumps.
struct Step { V from, to, a, b; };
// Turns from A to B at even speed, as s goes from 0 to 1; both must have length 1.
static V slerp(const V& A, const V& B, double s)
{
    const double t = std::acos(std::min(1.0, dot(A, B)));
    if (t < 1e-7) return unit({A[0] + (B[0] - A[0]) * s, A[1] + (B[1] - A[1]) * s, A[2] + (B[2] - A[2]) * s});
    V v; for (int c = 0; c < 3; ++c) v[c] = (std::sin((1 - s) * t) * A[c] + std::sin(s * t) * B[c]) / std::sin(t);
    return unit(v);
}
// w is the cosine of half the lean; x and y hold the axis of the turn, square to Z and v. The z
// part is 0, so the mill does not spin about itself.
static MATH::Quaternion<float> toQ(const V& v) { const double w = std::sqrt((1 + v[2]) / 2); return {float(w), float(-v[1] / (2 * w)), float(v[0] / (2 * w)), 0.0f}; }
// Below 0 means that the mill covers p. For a flat end with R 3, a point with rho 4 and h 5 has qx
// 1 and qy -5, so it is 1 outside.
static double distance(const Step& s, double t, const V& p, double R, double c)
{
    const V ax = slerp(s.a, s.b, t);
    V d; for (int k = 0; k < 3; ++k) d[k] = p[k] - s.from[k] - (s.to[k] - s.from[k]) * t;
    const double h = dot(d, ax), rho = std::sqrt(std::max(0.0, dot(d, d) - h * h));
    const double qx = rho - (R - c), qy = c - h;
    return std::hypot(std::max(qx, 0.0), std::max(qy, 0.0)) + std::min(std::max(qx, qy), 0.0) - c;
}
// Cuts one random path for each seed and then asks, for places on every nail, how near the mill
// came. Ends should be at distance 0; places in material should not have been covered, places in
// gaps should have been.
int main(int n, char** argv)
{
    constexpr auto M = measures::qdMeasurable::Units::Metric;
    const bool verbose = n > 3;
    const double TOL = std::getenv("TOL") ? atof(std::getenv("TOL")) : 0.01;
    for (unsigned seed = atoll(argv[1]); seed < unsigned(atoll(argv[1]) + atoll(argv[2])); ++seed)
    {
        std::mt19937 dice(seed);
        const auto roll = [&](double a, double b) { return a + (b - a) * (dice() % 10001) / 10000.; };
        qdvRecordedEngine e;
        e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        const double precision = roll(0.3, 0.8);
        e.SetPrecision(float(precision));
        const double far = dice() % 4 == 0 ? 1000 : 0;
        // If far is 1000, x always has it and y and z each in half of the cases. Steps are in
        // these shifted coordinates, nails are read relative to o.
        const V o{far, dice() % 2 ? far : 0, dice() % 2 ? far : 0};
        const auto point = [&](const V& p) { return cadcam::qdTPoint3d<float>(float(p[0]), float(p[1]), float(p[2])); };
        e.SetStockCube(point(o), point({o[0] + 20, o[1] + 20, o[2] + 12}), {}, {});
        const int kind = dice() % 3;
        const double R = dice() % 2 ? roll(1, 5) : 1 + dice() % 5, c = kind == 1 ? R : kind == 2 ? std::min(R * 0.9, dice() % 2 ? 0.5 : roll(0.1, R * 0.9)) : 0;
        const auto holder = cadcam::MakeCylinderHolder(50, 30, M); const auto arbor = cadcam::MakeCylinderArbor(2 * R, 5, M);
        if (kind == 0) e.SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(2 * R, holder, 80, 60, arbor, M), 0);
        if (kind == 1) e.SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(2 * R, holder, 80, 60, arbor, M), 0);
        if (kind == 2) e.SetTool(misc::MakeAutoPointer<cadcam::qdBullMill>(2 * R, holder, 80., 60., arbor, c, cadcam::qdBullMill::Shoulder(2 * R, 80, M), M), 0);
        std::vector<Step> steps;
        // The power spreads swing evenly over magnitudes, from 0.0001 to about 0.2 rad in a move.
        const double lean = roll(0, 0.6), swing = std::pow(10, roll(-4, -0.7)), len = roll(0.3, 4);
        const int count = 1 + dice() % 25;
        const double heading = dice() % 2 ? roll(0, 6.28) : (dice() % 4) * M_PI / 2;
        // Starts half the path before the middle of the stock: 8 moves of 2 along x begin at 10 -
        // 8 = 2. Long paths begin and end outside.
        V at{o[0] + 10 - std::cos(heading) * len * count / 2, o[1] + 10 - std::sin(heading) * len * count / 2, o[2] + roll(4, 11)};
        double la = roll(-lean, lean), lb = roll(-lean, lean);
        // A third of the cases keep la fixed and a third keep lb fixed, so some paths do not swing
        // at all.
        const double sa = dice() % 3 ? roll(-swing, swing) : 0, sb = dice() % 3 ? roll(-swing, swing) : 0, wave = dice() % 2 ? roll(0, 0.5) : 0;
        const auto axis = [&] { return V{std::sin(la), -std::sin(lb) * std::cos(la), std::cos(lb) * std::cos(la)}; };
        // The steps must hold the same floats as the engine gets; at 1000 the rounding alone may
        // be 0.00003.
        const auto rounded = [](V v) { for (double& x : v) x = float(x); return v; };
        at = rounded(at);
        for (int i = 0; i < count; ++i)
        {
            Step s; s.from = at; s.a = axis();
            la += sa * roll(0.5, 1.5), lb += sb * roll(0.5, 1.5);
            at = rounded({at[0] + len * std::cos(heading), at[1] + len * std::sin(heading), at[2] + wave * std::sin(i * 0.7) * len});
            s.to = at; s.b = axis();
            steps.push_back(s);
            e.BufferedCut({point(s.from), toQ(s.a)}, {point(s.to), toQ(s.b)});
        }
        std::vector<VerifierUtil::VerificationResult> results;
        e.SimulateBufferedCuts(results);
        e.GetCurrentStockVolume();
        double most = 0, least = 0; V pm{}, pl{}; int dm = 0, dl = 0, many = 0, few = 0;
        for (const auto& nail : Programs::ReadNails(e, {o[0], o[1], o[2]}))
        {
            const double top = nail.direction == 2 ? 12 : 20;
            // ends, and places in each stretch of material and in each gap
            struct Look { double h; int kind; };
            // kind 0 is an end, 1 a place in material, -1 a place in a gap. Ends alone would not
            // show a stretch that is missing or left over as a whole.
            std::vector<Look> looks;
            for (const double h : nail.points)
                if (h > 0.02 && h < top - 0.02) looks.push_back({h, 0});
            // Borders from face to face, with the ends between them; two neighbours enclose one
            // stretch or one gap. A nail without inner ends still gives one.
            std::vector<double> all{0.02}; for (const double h : nail.points) if (h > 0.02 && h < top - 0.02) all.push_back(h); all.push_back(top - 0.02);
            for (std::size_t k = 0; k + 1 < all.size(); ++k)
                for (const double share : {0.5, roll(0, 1)})
                {
                    // The middle and one random place. These rolls come after the cutting, so they
                    // do not change the path of the seed.
                    const double h = all[k] + (all[k + 1] - all[k]) * share;
                    looks.push_back({h, nail.HasMaterial(h) ? 1 : -1});
                }
            for (const auto& [h, what] : looks)
            {
                V p{nail.foot.x + o[0], nail.foot.y + o[1], nail.foot.z + o[2]}; p[nail.direction] = h + o[nail.direction];
                double nearest = 1e9;
                for (const Step& s : steps)
                {
                    // Upper guess of how fast the distance can fall over the step. Waves climb at
                    // most 0.5 of len, which makes the way up to 1.118 len, below the 1.2; turning
                    // adds the angle on an arm of 30.
                    const double turned = std::acos(std::min(1.0, dot(s.a, s.b))), speed = len * 1.2 + turned * 30;
                    // goes on where it may come nearer
                    for (double t = 0; ; )
                    {
                        const double d = distance(s, t, p, R, c);
                        nearest = std::min(nearest, d);
                        if (t >= 1) break;
                        // With len 2 and no turn, speed is 2.4: d 1.7 and nearest 0.5 allow a
                        // stride of 0.5. Strides are at least 1/200 so that the search ends.
                        t = std::min(1.0, t + std::max((d - nearest) / speed, 1 / 200.));
                    }
                }
                // Material is wrong only where the mill passed, so a distance above 0 is no error;
                // for gaps it is the other way round.
                if (what == 1) nearest = std::min(nearest, 0.);
                if (what == -1) nearest = std::max(nearest, 0.);
                if (nearest > TOL) ++many; if (nearest < -TOL) ++few;
                if (nearest > most) most = nearest, pm = p, dm = nail.direction;
                if (nearest < least) least = nearest, pl = p, dl = nail.direction;
            }
        }
        // Between two places the mill may come a little nearer than was seen, by less than this:
        // len 4 and R 1 give 0.0004. It is allowed only for too much, since a place that was
        // looked at is really passed and cannot make left too large.
        const double room = (len / 200 * len / 200) / R;
        if (verbose || most > TOL + room || least < -TOL)
            std::printf("%u kind %d R %.2f c %.2f len %.2f x %d turn %.5f prec %.2f far %g: too much %.4f (%d) at %.3f %.3f %.3f/%d, left %.4f (%d) at %.3f %.3f %.3f/%d\n", seed, kind, R, c, len, count, std::acos(std::min(1.0, dot(steps[0].a, steps[0].b))), precision, far,
                most, many, pm[0], pm[1], pm[2], dm, -least, few, pl[0], pl[1], pl[2], dl);
        std::fflush(stdout);
    }
}
