// redu dump FILE: the surface of finished boards, before it is reduced. redu run FILE TOLERANCE ROUNDS [CUTS]: reduces it.
#define QD_PASSES 200
#include "benchmarks/FinishingPath.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#ifndef OLD
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#endif
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <fstream>
using namespace Verifier;
// Start of a dump; the vertices and then the triangles follow as raw memory. A dump can therefore
// be read only by a build in which these types have the same layout.
struct Head { std::uint64_t vertices, triangles; float precision; };
void Dump(const char* name, const Dual::Surface& s, float precision)
{
    std::ofstream f(name, std::ios::binary);
    Head h{s.vertices.size(), s.triangles.size(), precision};
    f.write((char*)&h, sizeof h); f.write((char*)s.vertices.data(), s.vertices.size() * sizeof(Dual::Vector));
    f.write((char*)s.triangles.data(), s.triangles.size() * sizeof(Dual::Triangle));
}
// The counts in the head size both arrays before they are filled.
Dual::Surface Read(const char* name, float& precision)
{
    std::ifstream f(name, std::ios::binary); Head h; f.read((char*)&h, sizeof h); precision = h.precision;
    Dual::Surface s{std::vector<Dual::Vector>(h.vertices), std::vector<Dual::Triangle>(h.triangles)};
    f.read((char*)s.vertices.data(), s.vertices.size() * sizeof(Dual::Vector));
    f.read((char*)s.triangles.data(), s.triangles.size() * sizeof(Dual::Triangle));
    return s;
}
// Milliseconds of processor time, summed over all threads: work that is split among more threads
// doesn't get shorter by this clock.
double Now() { timespec t; clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &t); return t.tv_sec * 1e3 + t.tv_nsec * 1e-6; }
// Dumping apart from reducing lets several builds reduce the very same surface.
int main(int n, char** a)
{
    if (!std::strcmp(a[1], "dump"))
    {
        constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
        auto result = std::make_unique<qdvRecordedEngine>();
        result->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        result->SetPrecision(benchmarks::kSpacing);
        result->SetStockCube({0, 0, 0}, {100, 20, 30}, {}, {});
        result->SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(2 * benchmarks::kRadius,
                            cadcam::MakeCylinderHolder(50, 30, kMetric), 40, 20,
                            cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric), 0);
        // Joins the points within a pass; there is no cut from one pass to the next.
        for (const auto& pass : benchmarks::GetPasses())
            for (std::size_t i = 1; i < pass.size(); ++i)
                result->BufferedCut({pass[i - 1], {}}, {pass[i], {}});
        std::vector<VerifierUtil::VerificationResult> results;
        // The cuts are only buffered until here, so this must come before the workpiece is read.
        result->SimulateBufferedCuts(results);
        // A cast to a reference throws if the workpiece is of another type.
        const auto& stock = dynamic_cast<const qdvExtFieldWorkpiece&>(result->GetActiveWorkpiece());
        Dual::StockSurface surface(stock, {benchmarks::kSpacing / 20, 1});
        Dump(a[2], surface.Get(), stock.GetPrecision());
        return 0;
    }
    float precision; const Dual::Surface first = Read(a[2], precision);
    double best = 1e99;
    Dual::Surface s;
    const int threads = getenv("THREADS") ? atoi(getenv("THREADS")) : 1;
    // Keeps the fastest round, as the others were disturbed more. ROUNDS must be at least 1, or
    // the surface printed is empty.
    for (int i = 0; i < atoi(a[4]); ++i)
    {
        // The reduction changes the surface in place, so each round starts from a new copy, made
        // before the clock is read.
        s = first;
        const double t = Now();
        // TOLERANCE is a share of the precision: 0.1 at a precision of 0.5 allows 0.05.
        Dual::ReduceSurface(s, {(float)atof(a[3]) * precision, precision}, threads);
        best = std::min(best, Now() - t);
    }
    std::uint64_t hash = 1469598103934665603u;
    // Hashes the result of the last round byte by byte, in order, so equal hashes mean the same
    // vertices and corners in the same sequence. Of a triangle, only its corners count.
    const auto add = [&](const void* p, std::size_t n) { for (std::size_t i = 0; i < n; ++i) hash = (hash ^ ((const unsigned char*)p)[i]) * 1099511628211u; };
    for (auto& v : s.vertices) add(&v, sizeof v);
    for (auto& t : s.triangles) add(&t.corners, sizeof t.corners);
    std::printf("%8.1f ms %zu to %zu triangles %016lx", best, first.triangles.size(), s.triangles.size(), hash);
#ifndef OLD
    // Any fifth argument turns this on, whatever its value. Builds with OLD leave it out, as they
    // lack the header.
    if (n > 5) std::printf(" %zu cuts (before %zu)", Dual::FindCuts(s).size(), Dual::FindCuts(first).size());
#endif
    std::printf("\n");
}
