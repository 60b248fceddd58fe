// Drills and bores along a spinning bar in short moves, beside its axis and on it.
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cstdio>
#include <memory>
using namespace Verifier;
int main(int argc, char** argv)
{
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    auto engine = std::make_unique<qdvRecordedEngine>();
    engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine->SetPrecision(0.4f);
    engine->SetStockCylinder(40, 15, {0, 0, 0}, {0, 0, 1}, {}, {});
    engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    // Both holes go into the same stock, the one on the axis first. The second volume therefore
    // includes what the first hole removed.
    for (const float x : {0.f, 6.f})
    {
        engine->SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(8., cadcam::MakeCylinderHolder(10, 20, kMetric), 60., 50., cadcam::MakeCylinderArbor(10, 10, kMetric), kMetric), 1);
        // Each move starts where the last one ended: 60 steps of 0.5 take the tool from z = 41
        // down to 11. They are cut one by one, not buffered.
        for (int i = 0; i < 60; ++i)
            engine->Cut({{x, 0, 41 - i * 0.5f}, {}}, {{x, 0, 40.5f - i * 0.5f}, {}});
        std::printf("%f\n", engine->GetCurrentStockVolume());
    }
}
