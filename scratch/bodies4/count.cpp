// count SIZE: CreateMeshOfBoards exact, reduced and coarse on a corner of the benchmark's plate, for callgrind
// --toggle-collect=Make --toggle-collect=Exact --toggle-collect=Reduced --toggle-collect=Coarse --dump-after=… : one count for each
#include "benchmarks/FinishingPath.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string_view>
using namespace Verifier;
using benchmarks::kSpacing;

// Mills a corner of the benchmark's plate and then runs each stage of meshing once, timed and in a
// function of its own. Make builds the surface, and Exact, Reduced and Coarse each simplify a copy
// of it and turn that into a mesh. C linkage and noinline keep these four as real functions under
// plain names, which the profiler's toggles need. With a second argument only the picture surface
// is made and hashed.
extern "C" __attribute__((noinline)) void Make(const qdvExtFieldWorkpiece& stock, Dual::Surface& out)
{ Dual::StockSurface made(stock, {kSpacing / 20, 1}); out = std::move(made.Get()); }
// The surface comes by value because ReduceSurface changes it in place. So each step starts from
// the same made surface, and its cost includes the copy.
static std::size_t Reduce(Dual::Surface surface, float tolerance, float precision)
{
  // The tolerance never falls below kSpacing / 200, so Exact, which passes 0, still reduces with
  // that much.
  ReduceSurface(surface, {std::max(tolerance, kSpacing / 200), precision}, 1);
  return qdvExtFieldTriangulator(std::move(surface)).CreateMesh()->GetTrianglesCount();
}
// The empty asm after the call keeps it from becoming a tail jump, so the named function is still
// on the stack while Reduce runs.
#define STEP(name, tolerance) extern "C" __attribute__((noinline)) std::size_t name(const Dual::Surface& s, float p) { auto n = Reduce(s, tolerance, p); asm volatile(""); return n; }
STEP(Exact, 0) STEP(Reduced, kSpacing / 2) STEP(Coarse, 10 * kSpacing)
int main(int argc, char** argv)
{
  constexpr auto kMetric = measures::qdMeasurable::Units::Metric; qdvRecordedEngine e; const float size = atof(argv[1]);
  e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e.SetPrecision(kSpacing);
  e.SetStockCube({0, 0, 0}, {size, size, 30}, {}, {});
  e.SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(2 * benchmarks::kRadius, cadcam::MakeCylinderHolder(50, 30, kMetric), 40, 20, cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric), 0);
  // Below size 100 a move is kept only if its smaller x and its smaller y are both under size + 5:
  // at size 15, under 20. The margin leaves room for the mill's radius beyond the plate's edge.
  for (const auto& pass : benchmarks::GetPasses()) for (std::size_t i = 1; i < pass.size(); ++i)
    if (size >= 100 || (std::min(pass[i].x, pass[i-1].x) < size + 5 && std::min(pass[i].y, pass[i-1].y) < size + 5)) e.BufferedCut({pass[i - 1], {}}, {pass[i], {}});
  std::vector<VerifierUtil::VerificationResult> r; e.SimulateBufferedCuts(r);
  const auto& stock = *e.GetActiveWorkpiece().FindExtended(); const float p = stock.GetPrecision();
  if (argc > 2)
  {
    Dual::StockSurface picture(stock, {.tolerance = kSpacing / 20, .threadCount = 2, .isPicture = true}); const auto& g = picture.Get();
    // The hash covers raw bytes in order, so the same triangles in another order give another
    // value.
    const auto hash = [](const auto& v) { return std::hash<std::string_view>{}({reinterpret_cast<const char*>(v.data()), v.size() * sizeof(v[0])}); };
    std::printf("picture %zu triangles, %zx %zx\n", g.triangles.size(), hash(g.vertices), hash(g.triangles)); return 0;
  }
  // Each lap returns the processor time since the one before and starts the next.
  Dual::Surface s; auto t = std::clock(); const auto lap = [&] { const auto b = t; t = std::clock(); return double(t - b) / CLOCKS_PER_SEC; };
  Make(stock, s); std::printf("made %zu (%.2f s)", s.triangles.size(), lap()); std::fflush(stdout);
  auto n = Exact(s, p); std::printf(", exact %zu (%.2f s)", n, lap()); std::fflush(stdout);
  n = Reduced(s, p); std::printf(", reduced %zu (%.2f s)", n, lap()); std::fflush(stdout);
  n = Coarse(s, p); std::printf(", coarse %zu (%.2f s)\n", n, lap());
}
