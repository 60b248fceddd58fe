// flat1 KIND [fine]: one picture of a floor (First), then 8 more after short cuts (Next); for callgrind --toggle-collect=First or Next
#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include <cstdio>
#include <cmath>
#include <cstdlib>
#include <ctime>
// Takes the lines and drops them, so that the cost measured is the engine's own.
struct Renderer : VerifierUtil::qdvIndexedAbstractRenderer
{
    std::size_t n = 0;
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLineVertex*, std::size_t, bool, const std::uint32_t*, std::size_t) override {}
};
// A plain C name that isn't inlined gives callgrind a function to toggle on. The empty asm after
// the call keeps it from becoming a tail jump, so First stays on the stack until Render returns.
extern "C" __attribute__((noinline)) void First(MillingHost& host, Renderer& renderer) { host.engine->Render(&renderer); asm(""); }
extern "C" __attribute__((noinline)) void Next(MillingHost& host, Renderer& renderer) { host.engine->Render(&renderer); asm(""); }
int main(int n, char** w)
{
    const int kind = std::atoi(w[1]);
    MillingHost host({0, 0, 0}, {100, 100, 20}, 0.15f);
    // Kind 2 takes a ball mill, 3 a narrow end mill of 4, and the others an end mill of 10.
    host.engine->SetTool(kind == 2 ? MillingHost::MakeBallMill(6) : MillingHost::MakeEndMill(kind == 3 ? 4 : 10, 30), 0);
    float lx = 8, ly = 8; int moves = 0;
    // Both ends take the new z, so moves are level. lx and ly carry the end over as the start of
    // the next move and must change after the cut is buffered.
    const auto go = [&](float x, float y, float z) { host.engine->BufferedCut(host.At(lx, ly, z), host.At(x, y, z)); lx = x, ly = y; ++moves; };
    // Kind 0 cuts four rows, at y = 14, 36, 58 and 80, of 100 loops with radius 8 that advance 0.8
    // per turn. A step of 0.08 radians makes chords of about 0.64. The other kinds cut straight
    // lines back and forth, 4, 0.4 or 2 apart for kinds 1, 2 and 3.
    if (kind == 0)
        for (float y = 14; y < 90; y += 22) for (float a = 0; a < 6.2832f * 100; a += 0.08f) go(10 + a * 0.8f / 6.2832f + 8 * std::cos(a), y + 8 * std::sin(a), 12);
    else for (float y = 8; y < 92; y += kind == 1 ? 4.f : kind == 3 ? 2.f : 0.4f) go(8, y, 12), go(92, y, 12);
    // The floor must be cut before First draws it.
    std::vector<VerifierUtil::VerificationResult> r; host.engine->SimulateBufferedCuts(r);
    Renderer renderer; auto start = std::clock(); First(host, renderer); std::printf("%d: first %.1f", kind, (std::clock() - start) * 1e3 / CLOCKS_PER_SEC);
    start = std::clock();
    // The cuts at 11 go one below the floor at 12, so every picture follows a change. The printed
    // time includes them, while callgrind toggled on Next leaves them out.
    for (int i = 0; i < 8; ++i) host.engine->Cut(host.At(40 + 0.2f * i, 50, 11), host.At(40.2f + 0.2f * i, 50, 11)), Next(host, renderer);
    std::printf(" next %.1f\n", (std::clock() - start) * 1e3 / 8 / CLOCKS_PER_SEC);
}
