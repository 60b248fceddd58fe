// small TOLERANCE_IN_NAILS [SIZE]: the benchmark's surface of three boards on a quarter of its passes and a corner of its plate, for callgrind --toggle-collect=Measure
#include "benchmarks/FinishingPath.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cstdio>
#include <cstdlib>
#include <ctime>
using namespace Verifier;
// Times the making and the simplifying of a stock surface on a corner of the benchmark's plate.
// The program mills the corner first, so that Measure holds nothing but the two stages and can be
// profiled alone. Both stages are asked to use one thread.
extern "C" __attribute__((noinline)) void Measure(const qdvExtFieldWorkpiece& stock, float tolerance)
{
  // The triangles are counted here because ReduceSurface below changes this same surface.
  const auto a = std::clock(); Dual::StockSurface surface(stock, {benchmarks::kSpacing / 20, 1}); const auto made = surface.Get().triangles.size();
  const auto b = std::clock(); ReduceSurface(surface.Get(), {std::max(tolerance, benchmarks::kSpacing / 200), stock.GetPrecision()}, 1);
  std::printf("triangles %zu, reduced %zu; processor time %.3f %.3f\n", made, surface.Get().triangles.size(), double(b - a) / CLOCKS_PER_SEC, double(std::clock() - b) / CLOCKS_PER_SEC);
}
int main(int argc, char** argv)
{
  constexpr auto kMetric = measures::qdMeasurable::Units::Metric; qdvRecordedEngine e; const float size = argc > 2 ? atof(argv[2]) : 15;
  e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e.SetPrecision(benchmarks::kSpacing);
  e.SetStockCube({0, 0, 0}, {size, size, 30}, {}, {});
  e.SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(2 * benchmarks::kRadius, cadcam::MakeCylinderHolder(50, 30, kMetric), 40, 20, cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric), 0);
  // Moves count as near the corner if their smaller x and smaller y are both below size + 5, so
  // below 20 with the default size of 15.
  for (const auto& pass : benchmarks::GetPasses()) for (std::size_t i = 1; i < pass.size(); ++i)
    if (std::min(pass[i].x, pass[i-1].x) < size + 5 && std::min(pass[i].y, pass[i-1].y) < size + 5) e.BufferedCut({pass[i - 1], {}}, {pass[i], {}});
  std::vector<VerifierUtil::VerificationResult> r; e.SimulateBufferedCuts(r);
  // The argument is in spacings: 0.5 means half of kSpacing. Values under 1/200 have no further
  // effect, as Measure raises them to that.
  Measure(*e.GetActiveWorkpiece().FindExtended(), atof(argv[1]) * benchmarks::kSpacing);
}
