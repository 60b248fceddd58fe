// The loop of the benchmark pictures DrawAfterEveryMove/100/1, for callgrind --toggle-collect=Next
#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/api/MillingHost.h"
// Mills rows across a block, then makes 60 short cuts, each followed by a render through Next,
// where a profiler can collect the engine's work alone because the renderer drops all it is given.
struct Renderer : VerifierUtil::qdvIndexedAbstractRenderer
{
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLineVertex*, std::size_t, bool, const std::uint32_t*, std::size_t) override {}
};
// The asm after the call keeps Render from becoming a tail jump, so Next stays on the stack until
// it returns.
extern "C" __attribute__((noinline)) void Next(MillingHost& host, Renderer& renderer) { host.engine->Render(&renderer); asm(""); }
int main()
{
    const float size = 100;
    MillingHost host({0, 0, 0}, {size, size, 40}, 0.5f, static_cast<VerifierUtil::WorkpieceRepresentations>(3));
    host.engine->SetTool(MillingHost::MakeEndMill(8, 60), 0);
    for (float y = 8; y < size; y += 12)
        host.engine->Cut(MillingHost::At(-5, y, 20), MillingHost::At(size + 5, y + 3, 20));
    Renderer renderer;
    host.engine->Render(&renderer);
    for (int move = 0; move < 60; ++move)
    {
        const auto x = static_cast<float>(20 + 2 * (move % 30));
        // Moves 0 to 29 go from x 20 to 80 at z 19; moves 30 to 59 repeat the path at 18.99.
        const auto z = 19 - 0.01f * static_cast<float>(move / 30);
        host.engine->Cut(MillingHost::At(x, 30, z), MillingHost::At(x + 2, 30, z));
        Next(host, renderer);
    }
}
