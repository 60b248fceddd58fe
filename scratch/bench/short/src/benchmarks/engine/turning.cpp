/*
 * Measures how long the recorded engine takes to cut one cylindrical bar with different tools,
 * spindle modes and paths. Each benchmark hands a tool, a spindle flag and a callback to the
 * shared loop, which builds a new engine for every iteration and times nothing but the callback.
 * The callbacks therefore only issue cuts, and rely on stock, precision, spindle mode and tool
 * being set before them. Turning and milling remove nearly equal volumes, so that their times can
 * be compared.
 */
#include "benchmarks/MakeBallMillMesh.h"
#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/turning/qdGenericExtrudedTool.h"

#include <benchmark/benchmark.h>

#include <memory>

/// A bar loses half of its radius: to an insert while it turns, or to a mill that goes to and fro beside it. The same
/// volume should take no longer by turning.
namespace
{
using namespace Verifier;
using Frame = MATH::Frame<float>;
using Tool = misc::qdAutoPointer<const cadcam::qdTool>;

constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
constexpr float kLength = 100;
constexpr float kRadius = 20;

// The modulo joins the last corner to the first, which closes the outline. The holder is given
// units but no outline.
Tool MakeInsert()
{
    const cadcam::qdTPoint2d<double> corners[] = {{0, 0}, {10, 2}, {10, 8}, {0, 6}};
    cadcam::qd2dContour<double> outline;
    for (int i = 0; i < 4; ++i)
        outline.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % 4]));
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(
        cadcam::qdCuttingPartDefinition<double>(
            cadcam::qdExtrudedSolidDefinition<double>({outline}, 1e-6, {0, 0, -3}, 0, kMetric)),
        cadcam::qdHolderDefinition<double>(cadcam::qdExtrudedSolidDefinition<double>(kMetric)), kMetric);
}

// Both kinds of mill get the same numbers, so runs with them differ only by the type of tool.
template <class Mill>
Tool MakeMill()
{
    return misc::MakeAutoPointer<Mill>(
        10., cadcam::MakeCylinderHolder(0, 0, kMetric), 60., 50., cadcam::MakeCylinderArbor(0, 0, kMetric), kMetric);
}

template <class CutAll>
void Run(benchmark::State& state, const Tool& tool, bool spins, const CutAll& cutAll)
{
    for (auto _ : state)
    {
        state.PauseTiming();
        // The engine lives on the heap so that it can be destroyed at a chosen moment.
        auto engine = std::make_unique<qdvRecordedEngine>();
        engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine->SetPrecision(0.4f);
        engine->SetStockCylinder(kLength, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
        engine->SetTurningSpindleMode(spins ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF);
        engine->SetTool(tool, 1);
        state.ResumeTiming();
        cutAll(*engine);
        state.PauseTiming();
        // Without this the engine would be destroyed at the end of the loop's body, when the clock
        // is running again.
        engine.reset();
        state.ResumeTiming();
    }
}

void TurnBar(benchmark::State& state)
{
    Run(state, MakeInsert(), true,
        [](qdvRecordedEngine& engine)
        {
            // Two passes, each 5 deep: from 20 to 15, then to 10.
            for (const float radius : {15.f, 10.f})
                engine.Cut({{radius, 0, kLength + 5}, {}}, {{radius, 0, -10}, {}});
        });
}
BENCHMARK(TurnBar)->Unit(benchmark::kMillisecond);

/// From four sides in two layers, down to a square that holds as much as the turned bar.
void MillBar(benchmark::State& state)
{
    Run(state, MakeMill<cadcam::qdEndMill>(), false,
        [](qdvRecordedEngine& engine)
        {
            for (int layer = 0; layer < 8; ++layer)
            {
                const int side = layer % 4;
                // The last four layers leave a square of 2 * 8.9 = 17.8, whose area of about 317
                // is close to the 314 of a circle with radius 10.
                const float height = layer < 4 ? 14.5f : 8.9f;
                const auto turn = MATH::Quaternion<float>::FromAxisAngle(90.f * side, {0, 0, 1}) *
                                  MATH::Quaternion<float>::FromDirection({1, 0, 0});
                // Places are given as for side 0 and then turned about the bar's axis by the same
                // angle as the tool, so that it faces each side alike.
                const auto at = [&](float beside, float length)
                {
                    const cadcam::qdTPoint3d<float> place{height, beside, length};
                    return Frame{MATH::Quaternion<float>::FromAxisAngle(90.f * side, {0, 0, 1}).Rotate(place), turn};
                };
                // Six lines a side, from -20 to 20, which makes 48 cuts in all.
                for (float beside = -kRadius; beside <= kRadius; beside += 8)
                    engine.Cut(at(beside, kLength + 10), at(beside, -10));
            }
        });
}
BENCHMARK(MillBar)->Unit(benchmark::kMillisecond);

/// Steps of 1 mm along the bar, 2 deep, with a ball mill that points at the axis.
void MillAcross(benchmark::State& state, const Tool& tool, bool spins)
{
    Run(state, tool, spins,
        [](qdvRecordedEngine& engine)
        {
            const auto turn = MATH::Quaternion<float>::FromDirection({1, 0, 0});
            // 90 cuts, the last of which ends at 95.
            for (float length = 5; length < kLength - 5; ++length)
                engine.Cut({{kRadius - 2, 0, length}, turn}, {{kRadius - 2, 0, length + 1}, turn});
        });
}
BENCHMARK_CAPTURE(MillAcross, standingBar, MakeMill<cadcam::qdSpherMill>(), false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MillAcross, spinningBar, MakeMill<cadcam::qdSpherMill>(), true)->Unit(benchmark::kMillisecond);

/// The same with an end mill that swings by 10 degrees on each step.
void SwingAcross(benchmark::State& state)
{
    Run(state, MakeMill<cadcam::qdEndMill>(), true,
        [](qdvRecordedEngine& engine)
        {
            const auto lean = [](float angle)
            {
                return MATH::Quaternion<float>::FromAxisAngle(angle, {0, 1, 0}) *
                       MATH::Quaternion<float>::FromDirection({1, 0, 0});
            };
            for (int step = 0; step < 30; ++step)
            {
                const float length = 5 + 3.f * step;
                // Each step starts with the lean that the one before ended with: step 0 goes from
                // 5 to 15 degrees and ends at length 8, where step 1 starts at 15 and swings back.
                engine.Cut({{kRadius - 2, 0, length}, lean(step % 2 ? 15.f : 5.f)},
                    {{kRadius - 2, 0, length + 3}, lean(step % 2 ? 5.f : 15.f)});
            }
        });
}
BENCHMARK(SwingAcross)->Unit(benchmark::kMillisecond);

/// The same with a mesh of some thousand triangles.
void MillAcrossWithMesh(benchmark::State& state, bool spins)
{
    // The mesh is made before the loop starts, so its construction isn't timed.
    MillAcross(state, benchmarks::MakeBallMillMesh(5, 200), spins);
}
BENCHMARK_CAPTURE(MillAcrossWithMesh, standingBar, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MillAcrossWithMesh, spinningBar, true)->Unit(benchmark::kMillisecond);
} // namespace
