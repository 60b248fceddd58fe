// lean KIND: some moves of a leaning mill (b ball, f flat, s swinging ball), to count instructions
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cmath>
#include <cstdio>
#include <memory>
using namespace Verifier;
int main(int, char** argv)
{
    using Q = MATH::Quaternion<float>;
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    auto engine = std::make_unique<qdvRecordedEngine>();
    VerifierUtil::qdvExperimentalSettings settings;
    // Work shared between threads would make the count of instructions vary from run to run.
    settings.m_disableParallelCutting = true;
    engine->SetExperimentalSettings(settings);
    engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine->SetPrecision(0.4f);
    engine->SetStockCube({0, 0, 0}, {30, 10, 15}, {}, {});
    const auto holder = cadcam::MakeCylinderHolder(50, 30, kMetric);
    const auto arbor = cadcam::MakeCylinderArbor(10, 5, kMetric);
    misc::qdAutoPointer<const cadcam::qdTool> tool;
    // Only the first letter of KIND counts. Whatever isn't f gets the ball mill, and s differs
    // from b just in how it leans.
    if (*argv[1] == 'f')
        tool = misc::MakeAutoPointer<cadcam::qdEndMill>(6., holder, 40., 20., arbor, kMetric);
    else
        tool = misc::MakeAutoPointer<cadcam::qdSpherMill>(6., holder, 40., 20., arbor, kMetric);
    engine->SetTool(tool, 0);
    // The angle stays at 15 for b and f. For s it swings with x between 5 and 25, so a move starts
    // and ends with different leans.
    const auto lean = [&](float x) { return Q::FromAxisAngle(15 + (*argv[1] == 's' ? 10 * std::sin(x / 5) : 0), {0, 1, 0.2f}); };
    for (int pass = 0; pass < 10; ++pass)
        for (int i = 0; i < 30; ++i)
        {
            // Odd passes run back from x = 30, so the path is a zigzag whose rows lie 0.5 apart,
            // from y = 1 to 5.5. The height waves between 9 and 11. As at(i + 1) is the start of
            // the next move, the moves of a pass join without gaps.
            const auto at = [&](int k) { const float x = pass % 2 ? 30 - k : k; return MATH::Frame<float>{{x, 1.f + 0.5f * pass, 10 + std::sin(x / 4)}, lean(x)}; };
            engine->BufferedCut(at(i), at(i + 1));
        }
    std::vector<VerifierUtil::VerificationResult> results;
    // The 300 buffered moves are simulated together here, so the volume must be read afterwards.
    engine->SimulateBufferedCuts(results);
    std::printf("%f\n", engine->GetCurrentStockVolume());
}
