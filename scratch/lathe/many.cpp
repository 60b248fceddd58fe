// many FIRST COUNT: the same random turned and mill-turned program move by move, buffered with threads, in inches,
// replayed after a restore point, and resimulated: volumes that differ by more than little.
#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/turning/qdGenericExtrudedTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cmath>
#include <cstdio>
#include <memory>
#include <random>
using namespace Verifier;
using Frame = MATH::Frame<float>; using Q = MATH::Quaternion<float>; using V = cadcam::qdTPoint3d<float>;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
using Tool = misc::qdAutoPointer<const cadcam::qdTool>;
// Makes a prism 3 thick from the corners; the remainder joins the last corner to the first, so
// don't repeat it.
Tool Insert(std::vector<cadcam::qdTPoint2d<double>> c) {
    cadcam::qd2dContour<double> o; for (size_t i = 0; i < c.size(); ++i) o.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(c[i], c[(i + 1) % c.size()]));
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(cadcam::qdExtrudedSolidDefinition<double>({o}, 1e-6, {0, 0, -3}, 0, kMetric)), cadcam::qdHolderDefinition<double>(cadcam::qdExtrudedSolidDefinition<double>(kMetric)), kMetric); }
int main(int argc, char** argv) {
    int bad = 0, first = atoi(argv[1]), count = atoi(argv[2]);
    for (int seed = first; seed < first + count; ++seed) {
        // One entry per mode. Mode 0 buffers the whole program, 1 simulates after each move, 2
        // after each tool and then resimulates the stock, and 3 works like 2 without that last
        // step but at another precision.
        float volumes[4]; unsigned flags[4]{}; 
        for (int mode = 0; mode < 4; ++mode) {
            // Seeding again gives all modes the same program. A draw that depended on mode would
            // make them cut different things.
            std::mt19937 r(seed); auto pick = [&](int a, int b) { return (int)(a + r() % (b - a + 1)); };
            const bool round = pick(0, 1); auto real = [&](float a, float b) { float v = a + (b - a) * (r() % 100001) / 100000.f; return round ? std::round(v * 2) / 2 : v; };
            auto engine = std::make_unique<qdvRecordedEngine>();
            engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); engine->SetPrecision(mode == 3 ? 0.37f : 0.5f);
            const int axis = pick(0, 2); const Q bars[] = {{0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, -0.5f, -0.5f, -0.5f}, {}}; const Q bar = bars[axis];
            engine->SetStockCylinder(40, 15, {0, 0, 0}, bar.Rotate({0, 0, 1}), {}, {});
            std::vector<VerifierUtil::VerificationResult> results;
            // Collects the collision flags over all batches of a mode and empties the list for the
            // next one.
            auto flush = [&] { engine->SimulateBufferedCuts(results); for (auto& x : results) flags[mode] |= x.collisionFlags; results.clear(); };
            const int tools = 4;
            for (int t = 0; t < tools; ++t) {
                const int kind = pick(0, 4); Tool tool;
                if (kind == 0) tool = Insert({{0, 0}, {30, 0}, {30, 3}, {0, 3}});
                if (kind == 1) tool = Insert({{-2, 0}, {0, 0}, {0, 8}, {-2, 30}});
                if (kind == 2) tool = Insert({{0, 0}, {6, 2}, {5, 5}, {1, 4}});
                if (kind == 3) tool = misc::MakeAutoPointer<cadcam::qdEndMill>(6., cadcam::MakeCylinderHolder(0, 0, kMetric), 60., 50., cadcam::MakeCylinderArbor(0, 0, kMetric), kMetric);
                if (kind == 4) tool = misc::MakeAutoPointer<cadcam::qdSpherMill>(6., cadcam::MakeCylinderHolder(0, 0, kMetric), 60., 50., cadcam::MakeCylinderArbor(0, 0, kMetric), kMetric);
                const bool mill = kind >= 3;
                // Inserts need a turning bar; mills get it on or off at random.
                engine->SetTurningSpindleMode(mill ? pick(0, 1) ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF : VerifierUtil::TURNING_SPINDLE_ON);
                engine->SetTool(tool, t + 1);
                const Q turn = mill && pick(0, 1) ? Q::FromDirection({1, 0, 0}) : Q{};
                // Mind the order of the arguments: x, z, y. Positions and tool turn with the bar,
                // so a program is the same on all three axes.
                auto at = [&](float x, float z, float y) { return Frame{bar.Rotate({x, y, z}), bar * turn}; };
                // Starts at x = 25, clear of the bar's radius of 15.
                float x = 25, z = real(0, 40), y = mill ? real(-8, 8) : 0; Frame last = at(x, z, y);
                for (int m = 0; m < 12; ++m) {
                    // Moves z or x, not both, so inserts run along the bar or square to it. Mills
                    // also change y now and then, which slants the move.
                    const bool along = pick(0, 1); if (along) z = real(-2, 42); else x = real(0, 18); if (mill && pick(0, 3) == 0) y = real(-8, 8);
                    const Frame next = at(x, z, y);
                    // Threads are for inserts, and only for moves along the bar.
                    const bool thread = !mill && along && pick(0, 5) == 0;
                    if (thread) engine->BufferedThreadCut(last, next, 3, 0, true); else engine->BufferedCut(last, next);
                    last = next; if (mode == 1) flush();
                }
                // Mode 0 carries its buffer across the tool and spindle changes; the others start
                // each tool with an empty one.
                if (mode != 0) flush();
            }
            // Here mode 0 simulates everything at once; for the other modes nothing is left to do.
            flush();
            // Running the recorded moves again should lead to the same volume.
            if (mode == 2) engine->ResimulateStock();
            volumes[mode] = engine->GetCurrentStockVolume();
        }
        // Modes 1 and 2 must match mode 0 to within 1. Mode 3 has other nails, so it gets 80,
        // about 0.3 percent of the full bar's 28274. The flags are printed but not compared.
        if (std::abs(volumes[0] - volumes[1]) > 1 || std::abs(volumes[0] - volumes[2]) > 1 || std::abs(volumes[0] - volumes[3]) > 80) {
            ++bad; std::printf("%d volumes %.2f %.2f %.2f %.2f flags %x %x %x\n", seed, volumes[0], volumes[1], volumes[2], volumes[3], flags[0], flags[1], flags[2]); std::fflush(stdout); }
    }
    std::printf("%d of %d\n", bad, count);
}
