// What drills, ball mills and boring bars along the axis take from a turning bar, and how long that takes.
#include "api/qdVerifier.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/drills/qdDrill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <chrono>
#include <cstdio>
#include <cstdlib>
using Frame = MATH::Frame<float>;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
// A job number from 0 to 7 runs that job alone; without one, or with a negative one, all eight
// run.
int main(int argc, char** argv)
{
    const auto arbor = cadcam::MakeCylinderArbor(0, 0, kMetric);
    const auto holder = cadcam::MakeCylinderHolder(30, 20, kMetric);
    const int chosen = argc > 1 ? std::atoi(argv[1]) : -1;
    // The lowest bit picks the tool and job / 2 the path. Job 7 is a qdSpherMill that starts 8 off
    // the axis and drifts outwards.
    for (int job = 0; job < 8; ++job)
    {
        if (chosen >= 0 && job != chosen)
            continue;
        // A new engine for each job, so that each starts on whole stock.
        qdKinetraVerifier* engine = CreateVerifier();
        engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine->SetPrecision(0.4f);
        engine->SetStockCylinder(100, 20, {0, 0, 0}, {0, 0, 1}, {}, {});
        engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
        engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        misc::qdAutoPointer<const cadcam::qdTool> tool;
        if (job % 2)
            tool = misc::MakeAutoPointer<cadcam::qdSpherMill>(10., holder, 60., 50., arbor, kMetric);
        else
            tool = misc::MakeAutoPointer<cadcam::qdEndMill>(10., holder, 60., 50., arbor, kMetric);
        engine->SetTool(tool, 1);
        engine->SetMoveModes(true, true, true, true);
        const float beside = job / 2 == 0 ? 0 : job / 2 == 1 ? 3 : 8;
        // At 0.3 a move, 200 moves go from z 100 down to 40, and the 40 of a single job to 88.
        const int count = chosen < 0 ? 200 : 40;
        unsigned flags = 0;
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < count; ++i)
        {
            const float z = 100 - 0.3f * i;
            // Jobs 6 and 7 move out by 0.02 each time, from 8 to 12 over 200 moves.
            const float more = job / 2 == 3 ? 0.02f * i : 0;
            engine->Cut({{beside + more, 0, z}, {}}, {{beside + more + (job / 2 == 3 ? 0.02f : 0), 0, z - 0.3f}, {}});
            // Gathers the flags of all moves; the call is part of the measured time.
            flags |= engine->GetVerificationResult();
        }
        const double time = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        std::printf("%d: volume %.3f flags %x\n", job, engine->GetCurrentStockVolume(), flags);
        // Times go to stderr, so the results on stdout can be compared between runs.
        std::fprintf(stderr, "%d: %.2f ms a move\n", job, 1000 * time / count);
        FreeVerifier(engine);
    }
}
