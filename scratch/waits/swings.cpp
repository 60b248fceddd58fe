// swings FIRST COUNT [LEAST]: mills that swing beside a spinning bar; processor ms of each move that takes at least so long, and all.
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cstdio>
#include <ctime>
#include <cmath>
#include <chrono>
#include <memory>
#include <random>
using namespace Verifier;
using Frame = MATH::Frame<float>; using Q = MATH::Quaternion<float>; using V = cadcam::qdTPoint3d<float>;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
int main(int argc, char** argv)
{
    const int first = atoi(argv[1]), count = atoi(argv[2]);
    const double least = argc > 3 ? atof(argv[3]) : 1e9; double all = 0;
    for (int seed = first; seed < first + count; ++seed)
    {
        // Each seed starts its own generator, so a seed printed as slow can be run alone with a
        // COUNT of 1.
        std::mt19937 r(seed);
        // Both ends can come up: pick(2, 6) gives 2 plus a remainder of 0 to 4.
        auto pick = [&](int a, int b) { return (int)(a + r() % (b - a + 1)); };
        const bool round = pick(0, 1);
        // Half the seeds round places and angles to the nearest half, 33.3 becoming 33.5, which
        // makes exact contacts and repeated coordinates far more likely.
        auto real = [&](float a, float b) { float v = a + (b - a) * (r() % 100001) / 100000.f; return round ? std::round(v * 2) / 2 : v; };
        auto engine = std::make_unique<qdvRecordedEngine>();
        engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine->SetPrecision(0.5f);
        engine->SetStockCylinder(40, 15, {0, 0, 0}, {0, 0, 1}, {}, {});
        engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        const double d = pick(2, 6) * 2;
        const auto holder = cadcam::MakeCylinderHolder(10, d + 4, kMetric);
        const auto arbor = cadcam::MakeCylinderArbor(10, d + 2, kMetric);
        misc::qdAutoPointer<const cadcam::qdTool> tool;
        const int kind = pick(0, 2);
        if (kind == 0) tool = misc::MakeAutoPointer<cadcam::qdEndMill>(d, holder, 40., 20., arbor, kMetric);
        if (kind == 1) tool = misc::MakeAutoPointer<cadcam::qdSpherMill>(d, holder, 40., 20., arbor, kMetric);
        if (kind == 2) tool = misc::MakeAutoPointer<cadcam::qdBullMill>(d, holder, 40, 20, arbor, 1, cadcam::qdBullMill::Shoulder(d, 40, kMetric), kMetric);
        engine->SetTool(tool, 1);
        // Either value gives a tilt of 0 to 120 degrees about Y. Only 4 adds a turn about Z; with
        // 3 the angle about Z is multiplied by zero, though its random number is still drawn.
        const int lean = 3 + pick(0, 1);
        auto orient = [&] {
            const float angle = lean == 0 ? 0 : lean == 1 ? 90 : lean == 2 ? 45 : real(0, 120);
            return Q::FromAxisAngle(real(-180, 180) * (lean == 4), {0, 0, 1}) * Q::FromAxisAngle(angle, {0, 1, 0});
        };
        // The bar has radius 15 and runs from z 0 to 40, so places go 3 beyond either end and from
        // just past the axis to just outside the wall. About half of them have y at exactly 0.
        auto place = [&] { return V{real(-2, 16), pick(0, 1) ? 0 : real(-12, 12), real(-3, 43)}; };
        Frame from{place(), orient()};
        const bool swings = true;
        for (int move = 0; move < 3; ++move)
        {
            Frame to{place(), swings ? orient() : from.rotation};
            const double start = std::clock();
            engine->Cut(from, to);
            // A clock tick is a microsecond on POSIX systems, so 2500 ticks give 2.5 ms.
            const double ms = (std::clock() - start) / 1000;
            all += ms;
            if (ms >= least) std::printf("%d k%d move %d: %.1f ms, volume %.2f\n", seed, kind, move, ms, engine->GetCurrentStockVolume());
            // The moves form a chain, each one starting where the last ended, so later moves meet
            // stock that is already cut.
            from = to;
        }
    }
    // Each seed makes three moves, hence the 3. COUNT must be above zero for the mean to exist.
    std::printf("%.1f ms a move\n", all / count / 3);
}
