#include "benchmarks/Engines.h"
#include "benchmarks/FinishingPath.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"

#include <cmath>

/// Mills D6 that lean, or turn on every move, finish a waved surface of 100 x 100 mm in 20,000 moves on one thread,
/// with nails in three directions that are 0.2 mm apart.
namespace
{
using namespace benchmarks;

const Tool kBall = MakeMill<cadcam::qdSpherMill>(6, 40, 20);
const Tool kFlat = MakeMill<cadcam::qdEndMill>(6, 40, 20);
const Tool kBullNose = MakeMill<cadcam::qdBullMill>(6, 40, 20, 1, cadcam::qdBullMill::Shoulder(6, 40, kMetric));

using Orientation = MATH::Quaternion<float>;

/// Turned about the y axis by an angle, and then about the x axis by another one.
Orientation Lean(float aboutY, float aboutX)
{
    const float cy = std::cos(aboutY / 2), sy = std::sin(aboutY / 2), cx = std::cos(aboutX / 2),
                sx = std::sin(aboutX / 2);
    return {cx * cy, sx * cy, cx * sy, sx * sy};
}

constexpr float kLean = 0.2618f;

Orientation Stand(const Vector&)
{
    return Lean(kLean, 0);
}

/// By about one degree on each move.
Orientation Swing(const Vector& place)
{
    return Lean(kLean + 0.2f * std::sin(place.x / 10), 0.2f * std::cos(place.y / 10));
}

void Finish(benchmark::State& state, const Tool& tool, Orientation (*orient)(const Vector&))
{
    MeasureCuts(
        state,
        [&] {
            return MakeEngine(VerifierUtil::QDV_FM_DEXELBLOCK, 2 * kSpacing, {100, 100, 30}, tool, false);
        },
        [&](qdvRecordedEngine& engine)
        {
            ForMoves(
                [&](const Vector& from, const Vector& to) {
                    engine.BufferedCut({from, orient(from)}, {to, orient(to)});
                });
            SimulateBufferedCuts(engine);
        });
}
BENCHMARK_CAPTURE(Finish, ballLeaning, kBall, Stand)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Finish, ballSwinging, kBall, Swing)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Finish, flatLeaning, kFlat, Stand)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Finish, flatSwinging, kFlat, Swing)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Finish, bullNoseLeaning, kBullNose, Stand)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Finish, bullNoseSwinging, kBullNose, Swing)->Unit(benchmark::kMillisecond);
} // namespace
