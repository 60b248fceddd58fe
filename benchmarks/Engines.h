#pragma once

#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <benchmark/benchmark.h>

#include <memory>

namespace benchmarks
{
using Verifier::qdvRecordedEngine;
using Tool = misc::qdAutoPointer<const cadcam::qdTool>;

constexpr auto kMetric = measures::qdMeasurable::Units::Metric;

/// A mill in a holder D50. Some kinds take more measures.
template <class Mill, class... Measures>
Tool MakeMill(double diameter, double length, double fluteLength, const Measures&... measures)
{
    return misc::MakeAutoPointer<Mill>(diameter, cadcam::MakeCylinderHolder(50, 30, kMetric), length, fluteLength,
        cadcam::MakeCylinderArbor(10, 5, kMetric), measures..., kMetric);
}

/// With a plate for a stock, whose lower corner lies at the origin.
inline std::unique_ptr<qdvRecordedEngine> MakeEngine(VerifierUtil::WorkpieceRepresentations model, float precision,
    const cadcam::qdTPoint3d<float>& size, const Tool& tool, bool isParallel = true)
{
    auto engine = std::make_unique<qdvRecordedEngine>();
    VerifierUtil::qdvExperimentalSettings settings;
    settings.m_disableParallelCutting = !isParallel;
    engine->SetExperimentalSettings(settings);
    engine->ForceDataModel(model);
    engine->SetPrecision(precision);
    engine->SetStockCube({0, 0, 0}, size, {}, {});
    engine->SetTool(tool, 0);
    return engine;
}

/// Measures `cut(engine)`, each time with a new engine, but neither how that is made nor how it goes.
template <class Make, class Cut>
void MeasureCuts(benchmark::State& state, const Make& makeEngine, const Cut& cut)
{
    for (auto _ : state)
    {
        state.PauseTiming();
        std::unique_ptr<qdvRecordedEngine> engine = makeEngine();
        state.ResumeTiming();
        cut(*engine);
        state.PauseTiming();
        engine.reset();
        state.ResumeTiming();
    }
}

inline void SimulateBufferedCuts(qdvRecordedEngine& engine)
{
    std::vector<VerifierUtil::VerificationResult> results;
    engine.SimulateBufferedCuts(results);
}
} // namespace benchmarks
