/*
 * Times how long the engine takes to clear a pocket, for two models of the workpiece, several
 * shapes of mill and three kinds of path. ClearPocket gives MeasureCuts two functions: one builds
 * an engine and plunges to the pocket's floor, the other adds the cuts to be measured. The paths
 * therefore rely on the tool standing at (30, 30, 10), and each registered benchmark is one choice
 * of model, tool and path.
 */
#include "benchmarks/Engines.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/mills/qdTaperMill.h"

/// Mills D10 clear a pocket in half circles of growing radius, in straight lines, or in half turns that go down, 20 mm
/// deep at once, on nails 0.1 mm apart: the height field, and three boards.
namespace
{
using namespace benchmarks;

const Tool kFlat = MakeMill<cadcam::qdEndMill>(10, 80, 40);
const Tool kBall = MakeMill<cadcam::qdSpherMill>(10, 80, 40);
const Tool kBullNose = MakeMill<cadcam::qdBullMill>(10, 80, 40, 2, cadcam::qdBullMill::Shoulder(10, 80, kMetric));
const Tool kTaper = MakeMill<cadcam::qdTaperMill>(10, 20, 20, 1, 10, cadcam::qdCornerRadiusType::Corner);

// Half circles that join end to end: x goes 30, 28, 34, 24, 38, 20, 42. The middles alternate
// between 29 and 31 and the radii are 1, 3, 5, 7, 9 and 11, so the path winds outwards like a
// spiral.
void CutHalfCircles(qdvRecordedEngine& engine)
{
    float x = 30;
    for (float radius = 2; radius <= 12; radius += 2)
    {
        const float next = x < 30 ? 30 + radius : 30 - radius;
        engine.CircularCut({{x, 30, 10}, {}}, {{next, 30, 10}, {}}, {(x + next) / 2, 30, 10}, {0, 0, 1});
        x = next;
    }
}

/// With the axis of the half turns, and of the tool, upright or leaning.
template <int kDegrees>
void CutHelix(qdvRecordedEngine& engine)
{
    const auto lean = MATH::Quaternion<float>::FromAxisAngle(kDegrees, {0, 1, 0});
    const auto getFrame = [&](const cadcam::qdTPoint3d<float>& place) -> MATH::Frame<float> {
        // Places are turned about (30, 30, 10), so the path and the tool lean together and the
        // tool stays parallel to the axis of its arcs.
        return {cadcam::qdTPoint3d<float>{30, 30, 10} + lean.Rotate(place), lean};
    };
    const auto normal = lean.Rotate({0, 0, 1});
    float x = 5;
    // Ten half turns, each 0.5 lower. Changing the sign of x makes the next one start where the
    // last one ended.
    for (float depth = 0; depth < 5; depth += 0.5f, x = -x)
        engine.CircularCut(
            getFrame({x, 0, -depth}), getFrame({-x, 0, -depth - 0.5f}), getFrame({0, 0, -depth}).position, normal);
}

void CutLines(qdvRecordedEngine& engine)
{
    cadcam::qdTPoint3d<float> tip{30, 30, 10};
    const auto cutTo = [&](float x, float y)
    {
        const cadcam::qdTPoint3d<float> next{x, y, 10};
        engine.Cut({tip, {}}, {next, {}});
        tip = next;
    };
    // A zigzag of six lines, 4 mm apart: the tool steps over in y, then crosses to whichever side
    // it isn't on. The very first step has no length, as the tip is already at y = 30.
    for (float y = 30; y <= 50; y += 4)
    {
        cutTo(tip.x, y);
        cutTo(tip.x < 40 ? 50 : 30, y);
    }
}

void ClearPocket(benchmark::State& state, VerifierUtil::WorkpieceRepresentations model, const Tool& tool,
    void (*cut)(qdvRecordedEngine&))
{
    // A new engine for every call, so cuts never fall into a pocket that is already empty.
    const auto plunge = [&]
    {
        auto engine = MakeEngine(model, 0.1f, {60, 60, 30}, tool);
        engine->Cut({{30, 30, 40}, {}}, {{30, 30, 10}, {}});
        return engine;
    };
    MeasureCuts(state, plunge, cut);
}
constexpr auto kField = VerifierUtil::QDV_FM_FIELD;
constexpr auto kBoards = VerifierUtil::QDV_FM_DEXELBLOCK;
BENCHMARK_CAPTURE(ClearPocket, fieldFlat, kField, kFlat, CutHalfCircles)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, fieldBullNose, kField, kBullNose, CutHalfCircles)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, boardsFlat, kBoards, kFlat, CutHalfCircles)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, boardsBall, kBoards, kBall, CutHalfCircles)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, boardsBullNose, kBoards, kBullNose, CutHalfCircles)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, boardsBallInHelix, kBoards, kBall, CutHelix<0>)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, boardsBullNoseInHelix, kBoards, kBullNose, CutHelix<0>)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, fieldBullNoseInHelix, kField, kBullNose, CutHelix<0>)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, fieldTaperInHelix, kField, kTaper, CutHelix<0>)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, boardsTaperInHelix, kBoards, kTaper, CutHelix<0>)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, boardsFlatInHelix, kBoards, kFlat, CutHelix<0>)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, boardsFlatLeaning, kBoards, kFlat, CutHelix<15>)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, fieldFlatInLines, kField, kFlat, CutLines)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, boardsFlatInLines, kBoards, kFlat, CutLines)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClearPocket, boardsBullNoseInLines, kBoards, kBullNose, CutLines)->Unit(benchmark::kMillisecond);
} // namespace
