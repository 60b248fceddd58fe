// fixtures FIRST COUNT [v]: chuck jaws, collets, steady rests, tailstock centres and sub-spindles around a turned bar.
// The clearance that the engine tells against that of many points of the fixture from the bar's profile.
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "geometry2d/qd2dLine.h"
#include "meshes/qdTMesh.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/meshing/CreateRevolvedMesh.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/turning/qdGenericExtrudedTool.h"
#include <cmath>
#include <cstdio>
#include <ctime>
#include <random>
using namespace Verifier;
using Frame = MATH::Frame<float>; using Q = MATH::Quaternion<float>; using V = cadcam::qdTPoint3d<float>; using P = cadcam::qdTPoint2d<double>;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
using Mesh = misc::qdAutoPointer<cadcam::qdTMesh<float>>;
// Appends a moved copy of part to all. The count of points is taken before any is added, because
// the new triangles must be shifted by it: with 8 points there already, a triangle 0, 1, 2 becomes
// 8, 9, 10. Normals aren't copied, so their indices are set to -1 instead of pointing into the
// other mesh.
void Add(cadcam::qdTMesh<float>& all, const cadcam::qdTMesh<float>& part, const Frame& at)
{
    const auto first = all.GetPoints().size();
    for (auto p : part.GetPoints()) all.GetPoints().push_back(at.Transform(p));
    for (auto t : part.GetTriangles()) { for (int i = 0; i < 3; ++i) { t.vertexIndices[i] += first; t.normalIndices[i] = -1; } all.GetTriangles().push_back(t); }
}
// Points are radius first and then length, the other way round from g_profile. The solid turns
// about z, which Nearest relies on when it takes z as the length.
Mesh Revolve(const std::vector<P>& points)
{
    const auto mesh = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(kMetric);
    mesh->Assign(*cadcam::CreateRevolvedMesh(cadcam::MakeRevolvedSolidFromPoints(points, kMetric).GetPolygon(0.001), 0.001, kMetric));
    return mesh;
}
std::vector<P> g_profile; // of the bar: length, radius; closed along the axis
// Signed distance from a point at length x and radius r to the bar, negative inside. Counting the
// edges crossed tells the side, and the nearest point on each edge gives the size. At length 10,
// where the bar's radius is 15, radius 20 gives 5 and radius 12 gives -3. Edges need some length,
// as the projection divides by its square.
double ToBar(double x, double r)
{
    bool in = false; double d = 1e9; const P p{x, r};
    for (size_t i = 0; i < g_profile.size(); ++i) {
        const P a = g_profile[i], b = g_profile[(i + 1) % g_profile.size()], e = b - a;
        if ((a.y > r) != (b.y > r) && x < a.x + e.x * (r - a.y) / e.y) in = !in;
        // The edge along the axis only closes the outline and is no surface. If it counted, a
        // point at length 10 and radius 1 would seem 1 deep instead of 10.
        if (a.y == 0 && b.y == 0) continue;
        const P q = p - a - e * std::clamp(Dot(p - a, e) / Dot(e, e), 0., 1.); d = std::min(d, std::hypot(q.x, q.y)); }
    return in ? -d : d;
}
// Finds the least distance over a triangle by splitting it. All of the triangle lies within size
// of its middle, so no point of it can be nearer than d - size. If that can't beat best by more
// than 0.01, the triangle is dropped: d 6, size 2 and best 3 give 4 against 2.99. Pieces smaller
// than 0.02 end the splitting too.
double Nearest(V a, V b, V c, double best)
{
    const V m = (a + b + c) / 3.f; const double size = std::max({Length(a - m), Length(b - m), Length(c - m)});
    const double d = ToBar(m.z, std::hypot(m.x, m.y));
    best = std::min(best, d);
    if (d - size > best - 0.01 || size < 0.02) return best;
    const V ab = (a + b) / 2.f, bc = (b + c) / 2.f, ca = (c + a) / 2.f;
    // The three corner pieces and the middle one cover the whole triangle. Handing best on lets
    // each piece drop out sooner.
    for (const auto& t : {std::array{a, ab, ca}, std::array{ab, b, bc}, std::array{ca, bc, c}, std::array{ab, bc, ca}}) best = Nearest(t[0], t[1], t[2], best);
    return best;
}
int main(int argc, char** argv)
{
    int bad = 0, first = atoi(argv[1]), count = atoi(argv[2]); double slow = 0;
    for (int seed = first; seed < first + count; ++seed) {
        std::mt19937 r(seed);
        // Seeds take turns: free values, whole numbers, and whole numbers that are off by -1e-5, 0
        // or 1e-5, such as 7.00001. The last two kinds aim at faces that just meet or just miss.
        auto real = [&](float a, float b) { float v = a + (b - a) * (r() % 100001) / 100000.f; return seed % 3 == 0 ? v : seed % 3 == 1 ? std::round(v) : std::round(v) + 1e-5f * int(r() % 3 - 1); };
        // Places are written as if the bar lay along z and are then turned by bar, so the same
        // numbers serve for the three directions.
        const int axis = r() % 3; const Q bars[] = {{0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, -0.5f, -0.5f, -0.5f}, {}}; const Q bar = bars[axis];
        auto engine = std::make_unique<qdvRecordedEngine>(); engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        const float precision = r() % 2 ? 0.5f : 0.3f; engine->SetPrecision(precision);
        engine->SetStockCylinder(40, 15, {0, 0, 0}, bar.Rotate({0, 0, 1}), {}, {}); engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        const std::vector<P> c{{0, 0}, {30, 0}, {30, 30}, {0, 30}}; cadcam::qd2dContour<double> o;
        for (size_t i = 0; i < c.size(); ++i) o.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(c[i], c[(i + 1) % c.size()]));
        engine->SetTool(misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(cadcam::qdExtrudedSolidDefinition<double>({o}, 1e-6, {0, 0, -3}, 0, kMetric)), cadcam::qdHolderDefinition<double>(cadcam::qdExtrudedSolidDefinition<double>(kMetric)), kMetric), 1);
        const float neck = real(4, 12);
        engine->Cut({bar.Rotate({20, 0, 20}), bar}, {bar.Rotate({neck, 0, 20}), bar}); // above 20 only the neck is left
        // This must follow the stock and the cut above. The square insert is 30 long and so covers
        // lengths 20 to 50, past the bar's end at 40, which leaves radius 15 up to 20 and the neck
        // from there on.
        g_profile = {{0, 0}, {0, 15}, {20, 15}, {20, neck}, {40, neck}, {40, 0}};
        const int kind = r() % 5; const char* names[] = {"jaws", "collet", "steady", "centre", "sub-spindle"};
        const auto mesh = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(kMetric);
        // A value near zero can come out as -1e-5, so the gap is held at zero or more. grip is the
        // radius at which the fixture begins: a gap of 2 puts it at 17.
        const float gap = std::max(0.f, real(0, 5)), at = real(-10, 10); float grip = 15 + gap;
        const V up{0, 0, 1};
        if (kind == 0) for (int i = 0; i < 3; ++i) { // with steps
            const Q q = Q::FromAxisAngle(120.f * i + 10, up);
            Add(*mesh, cadcam::MakeBox({grip, -3, -8}, {grip + 12, 3, 4}), {{0, 0, at}, q});
            Add(*mesh, cadcam::MakeBox({grip + 6, -3, 4}, {grip + 12, 3, 9}), {{0, 0, at}, q}); }
        if (kind == 1) Add(*mesh, *Revolve({{grip, -10}, {grip + 6, -10}, {grip + 3, 5}, {grip, 5}, {grip, -10}}), {});
        if (kind == 2) { // rollers on arms in a ring
            // The neck is at most about 12, so comparing with 15 tells the two cases apart.
            // Rollers are 6 long and centred on z: they run on lengths 2 to 8 of the full bar or
            // 27 to 33 of the neck.
            const float on = r() % 2 ? neck : 15, z = on == 15 ? 5 : 30; grip = on + gap;
            Add(*mesh, *Revolve({{35, z - 4}, {45, z - 4}, {45, z + 4}, {35, z + 4}, {35, z - 4}}), {});
            for (int i = 0; i < 3; ++i) {
                const Q q = Q::FromAxisAngle(120.f * i, up);
                Add(*mesh, *Revolve({{0, 0}, {4, 0}, {4, 6}, {0, 6}}), {q.Rotate({grip + 4, 0, z - 3}), q});
                // The roller's far side is at grip + 8, so the arm starts half a unit behind it,
                // and it ends 1 inside the ring that begins at 35.
                Add(*mesh, cadcam::MakeBox({grip + 8.5f, -2, z - 2}, {36, 2, z + 2}), {{}, q}); } }
        // The cone's tip stands gap beyond the bar's end at 40. In one case of three it is also
        // moved off the axis, by up to about 3.
        if (kind == 3) Add(*mesh, *Revolve({{0, 0}, {5, 8.66}, {5, 15}, {9, 15}, {9, 40}, {0, 40}}), {{r() % 3 ? 0 : real(0, 3), 0, 40 + gap}, {}});
        // A sleeve with a bore of neck + gap, 25 deep and closed behind. It goes over the end of
        // the neck by the size of at: with at -4 it covers lengths 36 to 40 and its bottom is at
        // 61.
        if (kind == 4) Add(*mesh, *Revolve({{neck + gap, 0}, {30, 0}, {30, 40}, {0, 40}, {0, 25}, {neck + gap, 25}, {neck + gap, 0}}), {{0, 0, 40 - std::abs(at)}, {}});
        double expected = 1e9;
        // The best so far goes from triangle to triangle, so later ones are mostly dropped early.
        for (const auto& t : mesh->GetTriangles()) expected = Nearest(mesh->GetPoints()[t.vertexIndices[0]], mesh->GetPoints()[t.vertexIndices[1]], mesh->GetPoints()[t.vertexIndices[2]], expected);
        // The limits run from 0 to 5.9 in steps of 0.1, so a fixture further away than that isn't
        // expected to be told.
        std::vector<float> limits{0}; for (int i = 1; i < 60; ++i) limits.push_back(i * 0.1f);
        const double t = std::clock();
        engine->AddCollisionMesh(mesh, limits, {{}, bar});
        engine->CheckCollisionMeshes(); std::vector<VerifierUtil::MeshCollisionReport> reports; engine->GetCollidingMeshes(reports);
        slow = std::max(slow, (std::clock() - t) / 1000.);
        const double got = reports.empty() ? 99 : reports.front().safetyDistance;
        const double near = 0.1 * precision + 0.02;
        // No report is right only beyond the last limit, and zero only when touching. Otherwise
        // the answer may be high by one step of the limits, on top of near. With precision 0.5
        // near is 0.07, so an expected 2.03 allows 1.96 to 2.20.
        const bool ok = got == 99 ? expected > 5.9 - near : got == 0 ? expected < near : got >= expected - near && got <= expected + 0.1 + near;
        // A third argument prints every seed, but only the wrong ones are counted.
        if (!ok || argc > 3) { bad += !ok; std::printf("%d %s axis %d precision %g neck %g gap %g at %g: expected %.3f, got %.2f\n", seed, names[kind], axis, precision, neck, gap, at, expected, got); }
    }
    std::printf("%d of %d, slowest %.0f ms\n", bad, count, slow);
}
