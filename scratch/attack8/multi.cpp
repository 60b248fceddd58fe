// multi: four threads, each with an engine of its own that is cut, drawn, asked for gouges and saved; one target mesh is shared
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <cstdio>
#include <thread>
#include <random>
using H = MillingHost;
// Twelve seeded jobs are run one after another and then again spread over four threads, and their
// logs are compared. Run builds its own engine, target and counting renderer and returns a text of
// gouge and triangle counts after each cut. A difference between the two logs of a seed means that
// engines in different threads affect one another.
struct R : VerifierUtil::qdvAbstractRenderer { void DeleteGroup(std::uint32_t) override {} void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t += n; } void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t n) override { l += n; } std::size_t t = 0, l = 0; };
std::string Run(unsigned seed)
{
    // The language leaves the order of draws within one argument list open, so logs are comparable
    // within one build of the program.
    std::mt19937 g(seed); auto r = [&](float a, float b) { return a + (b - a) * (g() % 100) / 100.f; };
    H h({0, 0, 0}, {30, 20, 10}, 0.5f, VerifierUtil::WorkpieceRepresentations(1 + seed % 3)); auto& e = *h.engine; R p; std::string s;
    e.SetTarget(misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({5, 5, 2}, {25, 15, 8})), seed % 2);
    for (int i = 0; i < 12; ++i)
    {
        // The tool changes at cuts 0, 3, 6 and 9: end mill 2, ball 6, end mill 3, ball 4.
        if (i % 3 == 0) e.SetTool(i % 2 ? h.MakeBallMill(3 + i % 4) : h.MakeEndMill(2 + i % 5, 30), i);
        e.Cut(h.At(r(0, 30), r(0, 20), r(-1, 9)), h.At(r(0, 30), r(0, 20), r(-1, 9))); e.Render(&p);
        // The renderer's counts are running totals, so a deviation in one Render also shows in the
        // entries after it.
        const auto gouges = e.GetGougeList(); char t[100]; std::snprintf(t, 100, "%zu %g %zu %zu;", gouges.size(), gouges.empty() ? 0 : gouges[0].deviation, p.t, p.l); s += t;
    }
    return s;
}
int main()
{
    std::vector<std::string> alone(12), together(12); for (int i = 0; i < 12; ++i) alone[i] = Run(i);
    // Thread k takes seeds k, k + 4 and k + 8 and writes to those elements alone, so the vector
    // needs no lock.
    std::vector<std::thread> t; for (int k = 0; k < 4; ++k) t.emplace_back([&, k] { for (int i = k; i < 12; i += 4) together[i] = Run(i); }); for (auto& x : t) x.join();
    for (int i = 0; i < 12; ++i) if (alone[i] != together[i]) std::printf("%d differs\n%s\n%s\n", i, alone[i].c_str(), together[i].c_str());
    std::puts("done");
}
