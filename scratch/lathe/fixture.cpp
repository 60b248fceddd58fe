// fixture FIRST COUNT: boxes beside a stepped bar that turns: the safety distance that the engine reports against alternating projections.
#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "meshes/qdTMesh.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/turning/qdGenericExtrudedTool.h"
#include <cmath>
#include <cstdio>
#include <ctime>
#include <memory>
#include <random>
using namespace Verifier;
using Frame = MATH::Frame<float>; using Q = MATH::Quaternion<float>; using V = cadcam::qdTPoint3d<float>;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
// Distance between a box with half sizes in frame f and a cylinder around Z from z0 to z1. It
// projects a point onto the cylinder, then onto the box, and over again; as both are convex, the
// pair of points closes in on the nearest one. Overlapping bodies drive the distance towards zero,
// which ends in the return of 0.
double Distance(const V& half, const Frame& f, float r, float z0, float z1) {
    V p = f.position; const Frame inv = f.Inverse(); double d = 1e9;
    for (int i = 0; i < 20000; ++i) {
        // Inside the radius the place stays as it is, which also avoids dividing by zero on the
        // axis.
        const float l = std::hypot(p.x, p.y), s = l > r ? r / l : 1; V q{p.x * s, p.y * s, std::clamp(p.z, z0, z1)};
        V b = inv.Transform(q); b = {std::clamp(b.x, -half.x, half.x), std::clamp(b.y, -half.y, half.y), std::clamp(b.z, -half.z, half.z)};
        V n = f.Transform(b); d = Length(n - q); if (i > 10 && Length(n - p) < 1e-7) break; p = n; if (d < 1e-4) return 0; }
    return d; }
int main(int argc, char** argv) {
    int bad = 0, first = atoi(argv[1]), count = atoi(argv[2]); double slow = 0;
    for (int seed = first; seed < first + count; ++seed) {
        // Odd seeds give whole numbers, so that faces touch or line up exactly.
        std::mt19937 r(seed); auto real = [&](float a, float b) { float v = a + (b - a) * (r() % 100001) / 100000.f; return seed % 2 ? std::round(v) : v; };
        const int axis = r() % 3; const Q bars[] = {{0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, -0.5f, -0.5f, -0.5f}, {}}; const Q bar = bars[axis];
        auto engine = std::make_unique<qdvRecordedEngine>(); engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); engine->SetPrecision(0.5f);
        engine->SetStockCylinder(40, 15, {0, 0, 0}, bar.Rotate({0, 0, 1}), {}, {}); engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        const std::vector<cadcam::qdTPoint2d<double>> c{{0, 0}, {30, 0}, {30, 30}, {0, 30}}; cadcam::qd2dContour<double> o;
        for (size_t i = 0; i < c.size(); ++i) o.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(c[i], c[(i + 1) % c.size()]));
        engine->SetTool(misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(cadcam::qdExtrudedSolidDefinition<double>({o}, 1e-6, {0, 0, -3}, 0, kMetric)), cadcam::qdHolderDefinition<double>(cadcam::qdExtrudedSolidDefinition<double>(kMetric)), kMetric), 1);
        // Takes the bar down to radius 8 from z = 20 upwards; the expected distance below relies
        // on these numbers.
        engine->Cut({bar.Rotate({20, 0, 20}), bar}, {bar.Rotate({8, 0, 20}), bar});
        const V half{real(1, 15), real(1, 15), real(1, 15)};
        const auto mesh = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox(half * -1.f, half));
        Frame at{{real(-30, 30), real(-30, 30), real(-10, 50)}, r() % 2 ? Q{} : Q::FromAxisAngle(real(0, 90), {1, real(0, 1), real(0, 1)})};
        std::vector<float> limits; for (int i = 1; i < 30; ++i) limits.push_back(i * 0.5f);
        const double t = std::clock();
        // The box is placed in the bar's coordinates and turned along with it, so Distance can
        // keep the bar along Z whatever the axis.
        engine->AddCollisionMesh(mesh, limits, {bar.Rotate(at.position), bar * at.rotation});
        const bool hit = engine->CheckCollisionMeshes(); std::vector<VerifierUtil::MeshCollisionReport> reports; engine->GetCollidingMeshes(reports);
        slow = std::max(slow, (std::clock() - t) / 1000.);
        // The stepped bar is the union of two plain cylinders, so the smaller distance counts.
        const double d = std::min(Distance(half, at, 15, 0, 20), Distance(half, at, 8, 0, 40));
        const double got = reports.empty() ? 99 : reports.front().safetyDistance;
        // The limits run from 0.5 to 14.5 in steps of 0.5, so a report may be up to a step above
        // the distance, with 0.15 of slack: for 3.2, a report of 3.5 passes while 3 and 4 fail. 99
        // stands for no report, which is right only if the box is beyond about the last limit.
        const bool ok = got == 99 ? d > 14.3 : got >= d - 0.15 && got <= d + 0.5 + 0.15;
        if (!ok) { ++bad; std::printf("%d axis%d expected %.3f got %.2f hit%d half %g %g %g at %g %g %g\n", seed, axis, d, got, hit, half.x, half.y, half.z, at.position.x, at.position.y, at.position.z); }
    }
    std::printf("%d of %d, slowest %.0f ms\n", bad, count, slow);
}
