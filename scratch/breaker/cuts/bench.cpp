// bench COUNT: the same for the path of benchmarks/fiveAxes (Swing), COUNT moves; how far ends of nails are from what the mill
// passes (rounded cylinders, seen at many places), square to the surface: + took too much, - left too much
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/mills/qdBullMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "benchmarks/FinishingPath.h"
#include <array>
#include <cstdio>
#include <random>
using namespace Verifier;
using V = std::array<double, 3>;
static double dot(const V& a, const V& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }
static V unit(V a) { const double l = std::sqrt(dot(a, a)); return {a[0] / l, a[1] / l, a[2] / l}; }
// One move: from and to are the places of the tip, a and b the unit axes there. Between them the
// tip goes straight and the axis turns evenly.
struct Step { V from, to, a, b; };
// Needs unit vectors that are not opposite. Below 1e-7 rad sin(t) is too small to divide by, so
// the straight mix takes over; min keeps a dot product rounded above 1 out of acos.
static V slerp(const V& A, const V& B, double s)
{
    const double t = std::acos(std::min(1.0, dot(A, B)));
    if (t < 1e-7) return unit({A[0] + (B[0] - A[0]) * s, A[1] + (B[1] - A[1]) * s, A[2] + (B[2] - A[2]) * s});
    V v; for (int c = 0; c < 3; ++c) v[c] = (std::sin((1 - s) * t) * A[c] + std::sin(s * t) * B[c]) / std::sin(t);
    return unit(v);
}
// Shortest turn that brings +Z to v, by half angles: {0.6, 0, 0.8} gives w 0.9487 and y 0.3162. v
// must not point straight down, where w is 0.
static MATH::Quaternion<float> toQ(const V& v) { const double w = std::sqrt((1 + v[2]) / 2); return {float(w), float(-v[1] / (2 * w)), float(v[0] / (2 * w)), 0.0f}; }
// Signed distance of p to the mill at share t of the move, negative inside. In the half plane of
// rho (off the axis) and h (above the tip) the outline is drawn in by c and then swollen by c; it
// has no upper end.
static double distance(const Step& s, double t, const V& p, double R, double c)
{
    const V ax = slerp(s.a, s.b, t);
    V d; for (int k = 0; k < 3; ++k) d[k] = p[k] - s.from[k] - (s.to[k] - s.from[k]) * t;
    const double h = dot(d, ax), rho = std::sqrt(std::max(0.0, dot(d, d) - h * h));
    const double qx = rho - (R - c), qy = c - h;
    // The first term counts outside the drawn-in outline, the second inside. With R = c = 3 and p
    // on the axis at h = 1: qx 0, qy 2, so 2 + 0 - 3 = -1, one deep.
    return std::hypot(std::max(qx, 0.0), std::max(qy, 0.0)) + std::min(std::max(qx, qy), 0.0) - c;
}

int main(int, char** argv)
{
    constexpr auto M = measures::qdMeasurable::Units::Metric;
    const int count = atoi(argv[1]);
    for (int kind = 0; kind < 3; ++kind)
    {
        // R and c must fit the tools set below, which take the diameter 6; c = R makes the ball, c
        // = 0 the flat end.
        const double R = 3, c = kind == 1 ? 3 : kind == 2 ? 1 : 0;
        qdvRecordedEngine e;
        e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        e.SetPrecision(0.2f);
        e.SetStockCube({0, 0, 0}, {100, 100, 30}, {}, {});
        const auto holder = cadcam::MakeCylinderHolder(50, 30, M); const auto arbor = cadcam::MakeCylinderArbor(10, 5, M);
        if (kind == 0) e.SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(6, holder, 80, 60, arbor, M), 0);
        if (kind == 1) e.SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(6, holder, 80, 60, arbor, M), 0);
        if (kind == 2) e.SetTool(misc::MakeAutoPointer<cadcam::qdBullMill>(6, holder, 80., 60., arbor, c, cadcam::qdBullMill::Shoulder(6, 80, M), M), 0);
        std::vector<Step> steps;
        // The lean hangs on the place alone, so two moves that meet in a point have the same axis
        // there. la stays within about 0.06 to 0.46, lb within 0.2 either way.
        const auto axis = [](const auto& p) { const double la = 0.2618f + 0.2f * std::sin(p.x / 10), lb = 0.2f * std::cos(p.y / 10); return V{std::sin(la), -std::sin(lb) * std::cos(la), std::cos(lb) * std::cos(la)}; };
        for (const auto& pass : benchmarks::GetPasses())
            for (std::size_t i = 1; i < pass.size() && int(steps.size()) < count; ++i)
            {
                steps.push_back({{pass[i - 1].x, pass[i - 1].y, pass[i - 1].z}, {pass[i].x, pass[i].y, pass[i].z}, axis(pass[i - 1]), axis(pass[i])});
                e.BufferedCut({pass[i - 1], toQ(steps.back().a)}, {pass[i], toQ(steps.back().b)});
            }
        std::vector<VerifierUtil::VerificationResult> results;
        e.SimulateBufferedCuts(results);
        int n = 0, many[8]{};
        double most = 0, least = 0;
        for (const auto& nail : Programs::ReadNails(e, {}))
            for (const double h : nail.points)
            {
                // Ends this near a face of the stock come from the block and not from the mill:
                // along direction 2 an end at 29.99 is passed over, one at 29.97 is measured.
                if (h < 0.02 || h > (nail.direction == 2 ? 30 : 100) - 0.02) continue;
                V p{nail.foot.x, nail.foot.y, nail.foot.z}; p[nail.direction] = h;
                // Stays 1e9 if no step comes within reach, so material lost far from the path
                // shows as a huge error.
                double nearest = 1e9;
                for (const Step& s : steps)
                {
                    // Grows with height because the mill leans: 0.55 is about the tangent of the
                    // greatest lean, so at z 26 it is 10.5. Only the start of a step is compared,
                    // so the 5 has to cover the radius and the length of the step.
                    const double reach = 5 + std::max(0., p[2] - 16) * 0.55;
                    if (std::abs(p[0] - s.from[0]) > reach || std::abs(p[1] - s.from[1]) > reach) continue;
                    for (double t = 0; ; )
                    {
                        const double d = distance(s, t, p, R, c);
                        nearest = std::min(nearest, d);
                        if (t >= 1) break;
                        // Takes it that the distance falls by at most 2 over a whole step: with d
                        // 1.5 and nearest 0.5 nothing nearer can come within the next 0.5. The
                        // 1/100 keeps it moving, and min makes sure that t = 1 is looked at.
                        t = std::min(1.0, t + std::max((d - nearest) / 2, 1 / 100.));
                    }
                }
                ++n; most = std::max(most, nearest), least = std::min(least, nearest);
                // The limits are nested: an end off by 0.04 counts in the first three.
                many[0] += nearest > 0.002, many[1] += nearest > 0.01, many[2] += nearest > 0.03, many[3] += nearest < -0.002, many[4] += nearest < -0.01, many[5] += nearest < -0.03;
                if (nearest > 0.01 || nearest < -0.05) std::printf("   %.4f at %.3f %.3f %.3f/%d\n", nearest, p[0], p[1], p[2], nail.direction);
            }
        std::printf("kind %d: %d ends, too much up to %.4f (%d %d %d > 0.002 0.01 0.03), left up to %.4f (%d %d %d)\n", kind, n, most, many[0], many[1], many[2], -least, many[3], many[4], many[5]);
        std::fflush(stdout);
    }
}
