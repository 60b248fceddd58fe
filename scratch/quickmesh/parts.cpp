// Meshes of stocks with refined parts: prints their size, volume, open edges and a hash, to compare two builds.
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cstdio>
#include <cstring>
#include <map>
#include <random>
using namespace Verifier;
using Point = cadcam::qdTPoint3d<float>;
// The hash takes the bits of each corner's coordinates in the order of the triangles, so a mere
// change of order alters it, while other vertex numbers for the same points don't.
template <class M> void Print(const char* what, int seed, int k, const M& mesh)
{
    if (!mesh) { printf("%d %s %d none\n", seed, what, k); return; }
    double volume = 0; std::uint64_t hash = 1469598103934665603ull; std::map<std::pair<unsigned, unsigned>, int> edges;
    const auto& p = mesh->GetPoints();
    for (const auto& t : mesh->GetTriangles())
    {
        const auto& [a, b, c] = t.vertexIndices;
        volume += double(Dot(p[a], Cross(p[b], p[c]))) / 6;
        for (auto i : {a, b, c}) for (float f : {p[i].x, p[i].y, p[i].z}) { unsigned u; memcpy(&u, &f, 4); hash = (hash ^ u) * 1099511628211ull; }
        // An edge counts +1 in one direction and -1 in the other, so neighbours that are wound
        // alike cancel out. What isn't 0 at the end is a border, or triangles that are wound
        // against each other.
        for (auto [x, y] : {std::pair(a, b), std::pair(b, c), std::pair(c, a)}) edges[std::minmax(x, y)] += x < y ? 1 : -1;
    }
    int open = 0; for (auto& [e, n] : edges) open += n != 0;
    printf("%d %s %d triangles %zu volume %.3f open %d hash %llx\n", seed, what, k, (size_t)mesh->GetTriangles().size(), volume, open, (unsigned long long)hash);
}
int main(int argc, char** argv)
{
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    for (int seed = atoi(argv[1]); seed < atoi(argv[1]) + atoi(argv[2]); ++seed)
    {
        // About half of the numbers are rounded, to get both whole and odd positions. Each call
        // draws from the same generator, so one more or one less changes all that follows for the
        // seed.
        std::mt19937 r(seed); const auto u = [&](float a, float b) { float x = std::uniform_real_distribution<float>(a, b)(r); return r() % 2 ? std::round(x) : x; };
        qdvRecordedEngine engine;
        // Three of four seeds use dexel blocks; only these are asked for chunks below.
        const bool level = seed % 4 != 3;
        engine.ForceDataModel(level ? VerifierUtil::QDV_FM_DEXELBLOCK : VerifierUtil::QDV_FM_EXTFIELD);
        engine.SetPrecision(0.5f);
        engine.SetStockCube({0, 0, 0}, {60, 50, 20}, {}, {});
        engine.SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(3, cadcam::MakeCylinderHolder(50, 30, kMetric), 40, 30, cadcam::MakeCylinderArbor(3, 5, kMetric), kMetric), 0);
        for (int i = 0; i < 4; ++i)
        {
            // The first two cuts go below the stock's floor and so part its corner off; the other
            // two leave a floor of 5 to 15.
            const float x = u(5, 55), y = u(5, 45), z = i < 2 ? -1 : u(5, 15);
            engine.Cut({{x, -5, z}, {}}, {{x, y, z}, {}}); engine.Cut({{x, y, z}, {}}, {{-5, y, z}, {}});
        }
        engine.MarkChunks();
        const float x = u(0, 40), y = u(0, 30);
        engine.Refine({{{x, y, 0}, {x + u(5, 20), y + u(5, 20), 20}, 2, 0}});
        // This box starts 3 inside the first one, which is at least 5 wide, so the two always
        // overlap and refinements meet.
        if (seed % 2) engine.Refine({{{x + 3, y, 0}, {x + 12, y + 9, u(5, 20)}, 4, 0}});
        Print("all", seed, 0, engine.GetMesh(nullptr, 0, false));
        // The ids are tried without knowing how many chunks there are; `Print` accepts a null
        // mesh.
        if (level) for (int id = 0; id < 6; ++id) Print("chunk", seed, id, engine.GetChunkMesh(id, nullptr, 0));
        for (int k = 0; k < 6; ++k) { const Point a{u(0, 50), u(0, 40), u(0, 15)}; Print("box", seed, k, engine.GetMeshInBoundingBox(a, a + Point{u(2, 20), u(2, 20), u(2, 10)}, 0)); }
    }
}
