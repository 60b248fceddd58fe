// Helices and ramps of bull-nose mills on boards: bull CASE; count cut() with callgrind.
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdBullMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cmath>
#include <cstdlib>
#include <cstdio>
using namespace Verifier;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
// The last digit of which picks the pitch and the digits before it the path: 21 is pitch 0.3 in
// steps of 10 degrees. The function isn't inlined and keeps a plain C name, so a profile can show
// its cost apart from the setup.
extern "C" __attribute__((noinline)) void cutAll(qdvRecordedEngine& engine, int which)
{
    const auto frame = [](float x, float y, float z) -> MATH::Frame<float> { return {{30 + x, 30 + y, 10 + z}, {}}; };
    const float pitch = which % 10 == 0 ? 1 : which % 10 == 1 ? 0.3f : 3;
    const int kind = which / 10;
    // Cases 90 to 99 cut nothing and so give the cost of the setup alone.
    if (kind == 9)
        return;
    if (kind == 0) // half turns
    {
        // x changes sign with each half turn, so each starts where the last one ended. Ten of
        // them, each half a pitch down, make five turns.
        float x = 5;
        for (int i = 0; i < 10; ++i, x = -x)
            engine.CircularCut(frame(x, 0, -i * pitch / 2), frame(-x, 0, -(i + 1) * pitch / 2), frame(0, 0, -i * pitch / 2).position, {0, 0, 1});
    }
    else if (kind <= 3) // short straight steps of 3, 10, 30 degrees
    {
        const int degrees = kind == 1 ? 3 : kind == 2 ? 10 : 30;
        auto last = frame(5, 0, 0);
        // 1080 degrees are three turns: 360, 108 or 36 moves, depending on the step, over the same
        // helix.
        for (int a = degrees; a <= 1080; a += degrees)
        {
            const float t = a * 0.01745329f;
            const auto next = frame(5 * std::cos(t), 5 * std::sin(t), -pitch * a / 360);
            engine.Cut(last, next);
            last = next;
        }
    }
    else // zigzag ramps
    {
        auto last = frame(-8, -3, 0);
        for (int i = 1; i <= 8; ++i)
        {
            // Odd passes go to one corner and even ones back, each sinking by half a pitch.
            const auto next = i % 2 ? frame(8, 3, -pitch * i / 2) : frame(-8, -3, -pitch * i / 2);
            engine.Cut(last, next);
            last = next;
        }
    }
    float x, y;
    (void)x; (void)y;
}
int main(int, char** argv)
{
    const auto kHolder = cadcam::MakeCylinderHolder(50, 30, kMetric);
    const auto kArbor = cadcam::MakeCylinderArbor(10, 5, kMetric);
    const misc::qdAutoPointer<const cadcam::qdTool> tool = misc::MakeAutoPointer<cadcam::qdBullMill>(
        10, kHolder, 80, 40, kArbor, 2, cadcam::qdBullMill::Shoulder(10, 80, kMetric), kMetric);
    qdvRecordedEngine engine;
    // The second argument must be given: a first letter f picks the field model, anything else
    // dexel blocks.
    engine.ForceDataModel(argv[2][0] == 'f' ? VerifierUtil::QDV_FM_FIELD : VerifierUtil::QDV_FM_DEXELBLOCK);
    engine.SetPrecision(0.1f);
    engine.SetStockCube({0, 0, 0}, {60, 60, 30}, {}, {});
    engine.SetTool(tool, 0);
    // Sinks the mill to the point that all paths are measured from. It is done here so that the
    // plunge isn't counted in cutAll.
    engine.Cut({{30, 30, 40}, {}}, {{30, 30, 10}, {}});
    cutAll(engine, std::atoi(argv[1]));
}
