// search COUNT: pairs of cuts into a height field after which the mesh cuts itself
#include "tests/api/MillingHost.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/Surface.h"
#include "tests/meshes/MeshTesting.h"
#include <cstdio>
#include <random>
using namespace std;
int main(int, char** argv)
{
    // ONE is where the count starts, not where it ends, so COUNT must be greater than ONE for that
    // pair to run.
    for (unsigned n = getenv("ONE") ? atoi(getenv("ONE")) : 0; n < (unsigned)atoi(argv[1]); ++n)
    {
        // Seeding by n makes a pair depend on its number alone, so ONE gives it again without
        // those before it.
        mt19937 r(n); auto half = [&](double a, double b) { return float(round(uniform_real_distribution(a, b)(r) * 2) / 2); };
        const MillingHost host({0, 0, 0}, {16, 16, 10}, 1, VerifierUtil::QDV_FM_FIELD);
        double d[2]; float p[2][5]; int k[2];
        for (int i = 0; i < 2; ++i)
        {
            d[i] = half(2, 8); k[i] = r() % 2;
            // The order is x and y of the start, then of the end; the height in p[i][4] serves
            // both, so the cut is level.
            for (int j = 0; j < 4; ++j) p[i][j] = half(0, 16);
            p[i][4] = half(2, 9);
            host.engine->SetTool(k[i] ? host.MakeBallMill(d[i]) : host.MakeEndMill(d[i], 60), 0);
            host.engine->Cut(host.At(p[i][0], p[i][1], p[i][4]), host.At(p[i][2], p[i][3], p[i][4]));
        }
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        const auto found = Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*mesh)); const auto cuts = found.size(); double deepest = 0;
        // Looks up the corners of both triangles by index and keeps the greatest depth of all
        // crossings in this mesh.
        for (auto& [a, b] : found) { using D = cadcam::qdTPoint3d<double>; const auto get = [&](auto& c) { return std::array<D, 3>{D(mesh->GetPoints()[c[0]]), D(mesh->GetPoints()[c[1]]), D(mesh->GetPoints()[c[2]])}; }; const double q = cadcam::GetDepthOfCut(get(a), get(b)); deepest = std::max(deepest, q);
            if (getenv("ONE") && n == (unsigned)atoi(getenv("ONE"))) { printf("cut %.5f\n", q); for (auto& t : {get(a), get(b)}) { for (auto v : t) printf(" (%.4f %.4f %.4f)", v.x, v.y, v.z); puts(""); } } }
        // Tells tool, diameter and the five numbers, enough to make the pair by hand.
        if (cuts) { printf("%u: %zu cuts, %.5f", n, cuts, deepest); for (int i = 0; i < 2; ++i) { printf(" | %s %g:", k[i] ? "ball" : "flat", d[i]); for (float v : p[i]) printf(" %g", v); } puts(""); }
    }
}
