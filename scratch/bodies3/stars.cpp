// stars FIRST COUNT: offset meshes of random stars: how many cut themselves
#include "api/qdVerifier.h"
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include <numbers>
#include <random>
#include <cstdio>
using Mesh = cadcam::qdTMesh<float>; using MeshPointer = misc::qdAutoPointer<Mesh>; using Point = cadcam::qdTPoint3d<float>; constexpr double kPi = std::numbers::pi;
// Builds twisted star-shaped prisms at random, offsets them and counts the results that cut
// themselves. MakeStar lays rings of corners one above the other, joins neighbouring rings with
// side triangles and closes both ends with a fan round a centre point. For each number main draws
// a shape, an offset and a tolerance, runs the offsetter and passes its mesh through ToSurface to
// FindCuts.
MeshPointer MakeStar(
    float height, std::uint32_t tips = 5, double innerRadius = 6, double twist = 1, std::uint32_t levels = 12)
{
    const std::uint32_t corners = 2 * tips;
    Mesh::Points points;
    Mesh::Triangles triangles;
    const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        triangles.push_back({.vertexIndices = {a, b, c}});
    };
    for (std::uint32_t level = 0; level <= levels; ++level)
        for (std::uint32_t i = 0; i < corners; ++i)
        {
            // A ring has 2 * tips corners, so i / tips runs from 0 to just under 2 and the angle
            // goes round once: 36 degrees a step for 5 tips. Twist is in radians and is the whole
            // turn from the bottom ring to the top one.
            const double angle = kPi * i / tips + twist * level / levels;
            const double radius = i % 2 == 0 ? 10 : innerRadius;
            points.push_back(Point(cadcam::qdTPoint3d<double>{
                radius * std::cos(angle), radius * std::sin(angle), static_cast<double>(height) * level / levels}));
        }
    // The two centres come after the rings, so top is the index of the upper one and top + 1 that
    // of the lower one.
    const auto top = static_cast<std::uint32_t>(points.size());
    points.insert(points.end(), {{0, 0, height}, {0, 0, 0}});
    for (std::uint32_t i = 0; i < corners; ++i)
    {
        const std::uint32_t next = (i + 1) % corners;
        for (std::uint32_t first = 0; first < levels * corners; first += corners)
        {
            // Adding corners to an index gives the same corner one ring higher. Both triangles
            // share the diagonal from i to the upper next, and both wind counterclockwise seen
            // from outside.
            add(first + i, first + next, first + next + corners);
            add(first + i, first + next + corners, first + i + corners);
        }
        add(top, levels * corners + i, levels * corners + next);
        // The order is reversed against the top fan so that the bottom faces down.
        add(top + 1, next, i);
    }
    return misc::MakeAutoPointer<Mesh>(points, triangles, measures::qdMeasurable::Units::Metric);
}
int main(int argc, char** argv)
{
  const int first = atoi(argv[1]), count = atoi(argv[2]); int bad = 0, strays = 0; long cuts = 0;
  for (int k = first; k < first + count; ++k)
  {
    // A fresh generator for each number lets one star be made again alone, with that number as
    // FIRST and a COUNT of 1.
    std::mt19937 rnd(k); auto pick = [&](double a, double b) { return std::uniform_real_distribution(a, b)(rnd); };
    std::unique_ptr<qdMeshOffsetterExtInf<float>, decltype(&FreeMeshOffsetter)> o(CreateMeshOffsetter(), FreeMeshOffsetter);
    // This gives 3 to 6 tips, 1 to 9 levels and an offset of 0.2 to 0.7 outwards or inwards.
    const int tips = 3 + rnd() % 4; const double inner = pick(3, 6), twist = pick(0, 1); const int levels = 1 + rnd() % 9; const float off = (rnd() % 2 ? 1 : -1) * pick(0.2, 0.7);
    o->SetTargetMesh(MakeStar(3, tips, inner, twist, levels)); o->SetOffset(off); o->SetPrecision(0.4f); o->SetOffsetMode(true); const float tol = pick(0.015, 0.05); o->SetTolerance(tol);
    const auto m = o->CalculateOffset(); const auto n = Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*m)).size(); bad += n > 0; cuts += n;
    if (n) std::printf("%d: %zu cuts\n", k, n), std::fflush(stdout);
  }
  std::printf("done %d +%d: %d cut themselves, %ld cuts\n", first, count, bad, cuts);
}
