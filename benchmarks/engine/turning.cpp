/*
 * Times how a cylindrical bar loses stock by turning, thread cutting and milling, with the spindle
 * on or off. Each case hands a tool, the spindle state and a function with the cuts to `Run`,
 * which passes that function and one that sets up an engine to `MeasureCuts`. Tools are made
 * before that call, so building them, even the ball mesh, isn't part of what it runs. The bar lies
 * along z, so where y is 0, x is the distance from the axis.
 */
#include "benchmarks/Engines.h"
#include "benchmarks/MakeBallMillMesh.h"
#include "geometry2d/qd2dLine.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/turning/qdGenericExtrudedTool.h"

#include <cmath>
#include <span>

/// A bar loses half of its radius: to an insert while it turns, or to a mill that goes to and fro beside it. The same
/// volume should take no longer by turning.
namespace
{
using namespace benchmarks;
using Frame = MATH::Frame<float>;

constexpr float kLength = 100;
constexpr float kRadius = 20;

cadcam::qdExtrudedSolidDefinition<double> MakeFlat(
    std::span<const cadcam::qdTPoint2d<double>> corners, double thickness)
{
    cadcam::qd2dContour<double> outline;
    for (std::size_t i = 0; i < corners.size(); ++i)
        outline.AddGeometry(
            misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % corners.size()]));
    return {{outline}, 1e-6, {0, 0, -thickness}, 0, kMetric};
}

Tool MakeInsert()
{
    const cadcam::qdTPoint2d<double> corners[] = {{0, 0}, {10, 2}, {10, 8}, {0, 6}};
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(
        cadcam::qdCuttingPartDefinition<double>(MakeFlat(corners, 3)),
        cadcam::qdHolderDefinition<double>(cadcam::qdExtrudedSolidDefinition<double>(kMetric)), kMetric);
}

template <class Mill>
Tool MakeMillWithoutHolder()
{
    return misc::MakeAutoPointer<Mill>(
        10., cadcam::MakeCylinderHolder(0, 0, kMetric), 60., 50., cadcam::MakeCylinderArbor(0, 0, kMetric), kMetric);
}

template <class CutAll>
void Run(benchmark::State& state, const Tool& tool, bool spins, const CutAll& cutAll)
{
    // Each call makes a new engine with an uncut bar, so no run starts on stock that an earlier
    // one has cut. Capturing by reference works because the arguments outlive `MeasureCuts`.
    const auto makeEngine = [&]
    {
        auto engine = std::make_unique<qdvRecordedEngine>();
        engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine->SetPrecision(0.4f);
        engine->SetStockCylinder(kLength, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
        engine->SetTurningSpindleMode(spins ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF);
        engine->SetTool(tool, 1);
        return engine;
    };
    MeasureCuts(state, makeEngine, cutAll);
}

void TurnBar(benchmark::State& state)
{
    Run(state, MakeInsert(), true,
        [](qdvRecordedEngine& engine)
        {
            // Two passes of 5 mm take the radius from 20 to 15 and then to 10. Each starts 5 mm
            // beyond one end of the bar and stops 10 mm beyond the other.
            for (const float radius : {15.f, 10.f})
                engine.Cut({{radius, 0, kLength + 5}, {}}, {{radius, 0, -10}, {}});
        });
}
BENCHMARK(TurnBar)->Unit(benchmark::kMillisecond);

/// The waves between two shoulders take 2,000 moves, most of which meet little that isn't cut yet.
void TurnInShortMoves(benchmark::State& state)
{
    Run(state, MakeInsert(), true,
        [](qdvRecordedEngine& engine)
        {
            constexpr int kMoves = 1000;
            for (const float radius : {16.f, 15.f})
            {
                const auto at = [&](int i)
                {
                    // Runs from 80 down to 20 in steps of 0.06. The sine adds up to 1 either way,
                    // so the first pass stays between radius 15 and 17 and the second between 14
                    // and 16.
                    const float length = 80 - 60.f * static_cast<float>(i) / kMoves;
                    return Frame{{radius + std::sin(length / 4), 0, length}, {}};
                };
                for (int i = 0; i < kMoves; ++i)
                    engine.BufferedCut(at(i), at(i + 1));
            }
            SimulateBufferedCuts(engine);
        });
}
BENCHMARK(TurnInShortMoves)->Unit(benchmark::kMillisecond);

/// With a holder that is checked, or without. It stays beside the bar.
void CutThread(benchmark::State& state, bool hasHolder)
{
    const cadcam::qdTPoint2d<double> insert[] = {{0, 0}, {4, 2.3}, {4, -2.3}};
    const cadcam::qdTPoint2d<double> holder[] = {{5, -2}, {60, -2}, {60, 20}, {5, 20}};
    const Tool tool = misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(
        cadcam::qdCuttingPartDefinition<double>(MakeFlat(insert, 3)),
        cadcam::qdHolderDefinition<double>(MakeFlat(holder, 15)), kMetric);
    Run(state, tool, false,
        [hasHolder](qdvRecordedEngine& engine)
        {
            VerifierUtil::qdvToolBehavior behavior;
            // Both variants carry the holder and make the same cut; just the check differs, so the
            // difference in time is its price.
            behavior.Holder.IsCollisionChecked = hasHolder;
            engine.SetToolBehavior(behavior, false);
            // The tip goes 1 mm deep, at radius 19. The holder's outline starts 5 mm from the tip,
            // at radius 24, and so keeps 4 mm from the bar.
            engine.ThreadCut({{kRadius - 1, 0, kLength}, {}}, {{kRadius - 1, 0, kLength / 2}, {}}, 2, 0, true);
        });
}
BENCHMARK_CAPTURE(CutThread, alone, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(CutThread, withHolder, true)->Unit(benchmark::kMillisecond);

/// From four sides in two layers, down to a square that holds as much as the turned bar.
void MillBar(benchmark::State& state)
{
    Run(state, MakeMillWithoutHolder<cadcam::qdEndMill>(), false,
        [](qdvRecordedEngine& engine)
        {
            for (int layer = 0; layer < 8; ++layer)
            {
                const int side = layer % 4;
                // The flats end up 8.9 from the axis, a square of 17.8 x 17.8 = 317 square mm,
                // close to the 314 of a bar turned to radius 10. The first four layers stop at
                // 14.5, which splits the depth into 5.5 and 5.6.
                const float height = layer < 4 ? 14.5f : 8.9f;
                // First lays the tool along x, then turns it about z to the side in question.
                // `place` gets the same turn about z, so tool and path stay matched on all four
                // sides.
                const auto turn = MATH::Quaternion<float>::FromAxisAngle(90.f * side, {0, 0, 1}) *
                                  MATH::Quaternion<float>::FromDirection({1, 0, 0});
                const auto at = [&](float beside, float length)
                {
                    const cadcam::qdTPoint3d<float> place{height, beside, length};
                    return Frame{MATH::Quaternion<float>::FromAxisAngle(90.f * side, {0, 0, 1}).Rotate(place), turn};
                };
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
            for (float length = 5; length < kLength - 5; ++length)
                engine.Cut({{kRadius - 2, 0, length}, turn}, {{kRadius - 2, 0, length + 1}, turn});
        });
}
const Tool kBall = MakeMillWithoutHolder<cadcam::qdSpherMill>();
BENCHMARK_CAPTURE(MillAcross, standingBar, kBall, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MillAcross, spinningBar, kBall, true)->Unit(benchmark::kMillisecond);

/// The same with an end mill that swings by 10 degrees on each step.
void SwingAcross(benchmark::State& state)
{
    Run(state, MakeMillWithoutHolder<cadcam::qdEndMill>(), true,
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
                // Even steps lean from 5 to 15 degrees and odd ones back from 15 to 5, so each
                // starts in the orientation in which the last one ended. The 30 steps of 3 mm
                // cover the same 90 mm as `MillAcross`.
                engine.Cut({{kRadius - 2, 0, length}, lean(step % 2 ? 15.f : 5.f)},
                    {{kRadius - 2, 0, length + 3}, lean(step % 2 ? 5.f : 15.f)});
            }
        });
}
BENCHMARK(SwingAcross)->Unit(benchmark::kMillisecond);

/// The same with a mesh of some thousand triangles.
void MillAcrossWithMesh(benchmark::State& state, bool spins)
{
    MillAcross(state, MakeBallMillMesh(5, 200), spins);
}
BENCHMARK_CAPTURE(MillAcrossWithMesh, standingBar, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MillAcrossWithMesh, spinningBar, true)->Unit(benchmark::kMillisecond);
} // namespace
