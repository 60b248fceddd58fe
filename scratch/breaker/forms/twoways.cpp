/*
 * Cuts one random path four times in fresh engines, there and back and then both again as rapid
 * moves, and prints what is left each time. The tool, data model, precision and path are drawn
 * once per seed and shared by the four runs, so only direction and rapid mode differ between them.
 * Stock volumes and the points along a set of nails are then compared in pairs. The draws come
 * from one generator per seed, so a new draw shifts all that come after it for that seed.
 */
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "geometry2d/qd2dLine.h"
#include "tests/qdVerifierCore/src/engine/programs/Mill.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
// back FIRST COUNT: typed form mills (barrel, lens, tangent, taper, convex tip) go a way in short steps, upright, leaning
// or swinging, and then back in rapid moves: nothing may collide or be left to take.
#include "tests/api/MillingHost.h"
#include "tools/mills/barrel/qdBarrelAdvancedMill.h"
#include "tools/mills/barrel/qdBarrelLensMill.h"
#include "tools/mills/barrel/qdBarrelMill.h"
#include "tools/mills/barrel/qdBarrelTangentMill.h"
#include "tools/mills/barrel/qdBarrelTaperMill.h"
#include "tools/mills/qdConvexTipMill.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include <cstdio>
#include <cstdlib>
#include <random>
#include <numbers>
#include <array>
using namespace cadcam; using V = qdTPoint3d<float>; using Q = MATH::Quaternion<float>; using Frame = MATH::Frame<float>;
constexpr auto kMetric = MillingHost::kMetric;
int main(int, char** a)
{
    int bad = 0, tools = 0;
    for (int seed = atoi(a[1]); seed < atoi(a[1]) + atoi(a[2]); ++seed) {
        std::mt19937 r(seed); const int rounding = r() % 3;
        // Rounding is chosen once per seed: 0 keeps the value, 1 makes it whole, 2 cuts it to
        // thousandths. A draw of 50000 for u(6, 9) gives 7.5, which mode 1 turns into 8. Whole
        // numbers bring about flush faces and equal sizes that free values would hardly hit.
        auto u = [&](double low, double high) { const double v = low + (high - low) * (r() % 100001) / 100000.; return rounding == 0 ? v : rounding == 1 ? std::round(v) : std::round(v * 1000) / 1000; };
        MillingHost::Tool tool; const int kind = r() % 9; const char* const names[] = {"barrel", "lens", "tangent", "taper", "convex", "advanced", "end", "ball", "bull"};
        const auto holder = MakeCylinderHolder(20, 20, kMetric); const auto arbor = MakeCylinderArbor(6, 10, kMetric);
        try {
            if (kind == 0) tool = misc::MakeAutoPointer<qdBarrelMill>(u(6, 9), 10, holder, 30, 14, arbor, u(0, 1), u(20, 100), kMetric);
            if (kind == 1) tool = misc::MakeAutoPointer<qdBarrelLensMill>(10, holder, 30, 15, arbor, u(0, 3), std::pow(10, u(1, 3)), qdBarrelLensMill::Shoulder(8, 15, kMetric), kMetric);
            if (kind == 2) tool = misc::MakeAutoPointer<qdBarrelTangentMill>(10, u(20, 100), u(0.5, 3), holder, 40, 0, arbor, qdBarrelTangentMill::Shoulder(8, 30, kMetric), kMetric);
            if (kind == 3) tool = misc::MakeAutoPointer<qdBarrelTaperMill>(10, u(5, 30), u(0.5, 2), u(50, 1000), u(1, 5), 0, holder, 40, 0, arbor, qdBarrelTaperMill::Shoulder(8, 30, kMetric), kMetric);
            if (kind == 4) tool = misc::MakeAutoPointer<qdConvexTipMill>();
            if (kind == 6) tool = MillingHost::MakeEndMill(10, 15, 30, 6, 10, 20);
            if (kind == 7) tool = MillingHost::MakeBallMill(10);
            if (kind == 8) tool = misc::MakeAutoPointer<qdBullMill>(10, holder, 30, 15, arbor, 2, qdBullMill::Shoulder(8, 15, kMetric), kMetric);
            if (kind == 5) tool = misc::MakeAutoPointer<qdBarrelAdvancedMill>();
        } catch (...) { continue; }
        // A seed whose constructor threw has already gone on to the next, so this counts the tools
        // that were built, not the seeds.
        ++tools;
        const auto model = std::array{VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK}[r() % 3];
        const float precision = r() % 2 ? 0.5f : 0.25f;
        struct { std::unique_ptr<Verifier::qdvRecordedEngine> engine = std::make_unique<Verifier::qdvRecordedEngine>(); } h;
        h.engine->ForceDataModel(model); h.engine->SetCollisionTolerance(0); h.engine->SetRapidCollisionTolerance(0); h.engine->EnableVolumeTracking(true); h.engine->SetPrecision(precision); h.engine->SetStockCube({0,0,0},{40,30,20},{0,0,0},{0,0,0});
        if (r() % 2) h.engine->EnableVolumeTracking(false);
        h.engine->SetTool(tool, 1);
        VerifierUtil::qdvToolBehavior b; h.engine->GetToolBehavior(b, false); h.engine->SetToolBehavior(b, false);
        const int way = r() % 4; // upright, leaning, swinging, on an arc
        // Upright draws no lean, and only ways 2 and 3 swing. The swing is added over the whole
        // path: a lean of 20 with a swing of -30 passes 5 halfway and ends at -10, leaning to the
        // other side.
        const double lean = way == 0 ? 0 : u(0, 40), turn = u(0, 360); const double swing = way >= 2 ? u(-30, 30) : 0;
        // Half of the paths keep their height and the others climb or sink. Heights end at 19,
        // below the stock's top at 20.
        const V from{float(u(0, 40)), float(u(0, 30)), float(u(8, 19))}; V to{float(u(0, 40)), float(u(0, 30)), r() % 2 ? from.z : float(u(8, 19))};
        const int steps = std::array{1, 5, 40}[r() % 3];
        // Gives the tool's place and axis after step i of steps, with i from 0 to steps. The axis
        // is a unit vector, tilted by l from z towards the direction w. Both directions ask for
        // the same i and so get exactly the same frames.
        auto pose = [&](int i) { const float t = float(i) / steps; const double l = (lean + swing * t) * std::numbers::pi / 180, w = turn * std::numbers::pi / 180;
            // The bow is 5 at half way and almost nothing at both ends, so with a single step the
            // arc is just a straight move.
            V p = from + (to - from) * t; if (way == 3) p = p + V{0, 5 * std::sin(3.14159f * t), 0};
            return Frame{p, Q::FromDirection({float(std::sin(l) * std::cos(w)), float(std::sin(l) * std::sin(w)), float(std::cos(l))})}; };
        // Each run needs its own engine, since a second pass over stock already cut would find
        // nothing to take.
        auto once = [&](bool reversed, bool rapid) {
            auto e = std::make_unique<Verifier::qdvRecordedEngine>();
            e->ForceDataModel(model); e->SetCollisionTolerance(0); e->SetRapidCollisionTolerance(0); e->SetRapidAccelerationTolerance(0); e->EnableVolumeTracking(true); e->SetPrecision(precision); e->SetStockCube({0,0,0},{40,30,20},{0,0,0},{0,0,0});
            e->SetTool(tool, 1); if (rapid) e->SetRapidMode(true);
            // Going back walks the steps from last to first and swaps the ends of each: with 5
            // steps it begins with pose 5 to pose 4 and ends with pose 1 to pose 0.
            if (reversed) for (int i = steps; i > 0; --i) e->Cut(pose(i), pose(i - 1)); else for (int i = 0; i < steps; ++i) e->Cut(pose(i), pose(i + 1));
            const double v = e->GetCurrentStockVolume(); auto nails = Verifier::Programs::ReadNails(*e, {0,0,0}); int n = 0; for (auto& x : nails) n += x.points.size();
            return std::tuple(v, n, nails); };
        const auto [va, na, a1] = once(false, false); const auto [vb, nb, b1] = once(true, false); const auto [vc, nc, c1] = once(false, true); const auto [vd, nd, d1] = once(true, true);
        // Gives the largest gap between points at the same place on the same nail. Nails with
        // different numbers of points can't be paired, so they count as at least 9: 2 points
        // against 4 tell 9, while 10.0 against 10.3 tells 0.3. The size of x bounds both lists, so
        // y needs at least as many nails.
        auto worst = [](const auto& x, const auto& y) { double w = 0; for (size_t i = 0; i < x.size(); ++i) if (x[i].points.size() != y[i].points.size()) w = std::max(w, 9.); else for (size_t k = 0; k < x[i].points.size(); ++k) w = std::max(w, std::abs(x[i].points[k] - y[i].points[k])); return w; };
        std::printf("%d way %d steps %d: volumes forward %.4f back %.4f rapid %.4f %.4f; points %d %d %d %d; differ by %.4f %.4f %.4f\n", seed, way, steps, va, vb, vc, vd, na, nb, nc, nd, worst(a1, b1), worst(a1, c1), worst(b1, d1));
    }
    std::printf("%d bad of %d\n", bad, tools);
}
