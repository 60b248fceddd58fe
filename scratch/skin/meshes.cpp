// meshes: takes the mesh of a field 20 times, for callgrind; slots that cross
#include "tests/api/MillingHost.h"
#include "meshes/qdTMesh.h"
#include <cstdio>
#include <random>
int main(int, char** argv)
{
    const MillingHost host({0, 0, 0}, {60, 60, 10}, 0.5f, VerifierUtil::QDV_FM_FIELD);
    // The fixed seed gives the same slots in each run. half rounds to steps of 0.5: 3.3 becomes
    // 6.6, 7, then 3.5.
    std::mt19937 r(5); auto half = [&](double a, double b) { return float(std::round(std::uniform_real_distribution(a, b)(r) * 2) / 2); };
    for (int i = 0; i < 20; ++i) { host.engine->SetTool(i % 2 ? host.MakeBallMill(half(2, 8)) : host.MakeEndMill(half(2, 8), 60), 0); const float z = half(2, 9); host.engine->Cut(host.At(half(0, 60), half(0, 60), z), host.At(half(0, 60), half(0, 60), z)); }
    std::size_t sum = 0;
    // The argument sets how often the mesh is taken; the 20 above is the number of slots.
    for (int i = 0; i < atoi(argv[1]); ++i) sum += host.engine->GetMesh(nullptr, 0, false)->GetTrianglesCount();
    std::printf("%zu\n", sum);
}
