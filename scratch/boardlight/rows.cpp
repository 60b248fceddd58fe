// rows: a ball mill's rows on a form, drawn after every move
#include "tests/api/MillingHost.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <cmath>
using H = MillingHost;
// Moves a ball mill along parallel rows over a chosen height function and renders after each step
// of 4, while R throws away what it is handed, so no picture is kept.
struct R : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t) override {}
    void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t, const VerifierUtil::qdvRenderAttributeArrays&) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
};
int main(int n, char** a)
{
    const int job = atoi(a[1]); const int rows = atoi(a[2]);
    H h({0, 0, 0}, {60, 50, 25}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK); R r; auto& e = *h.engine;
    e.SetTool(h.MakeBallMill(8), 0);
    // Job 0 waves between 18 and 22, job 1 stays at 20 and others at 26, above the stock's height
    // of 25.
    auto form = [&](float x, float y) { return job == 0 ? 20 + 2 * std::sin(x / 9) * std::cos(y / 7) : job == 1 ? 20.f : 26.f; };
    for (int i = 0; i < rows; ++i) for (float x = 10; x < 50; x += 4)
    { const float y = 20 + 0.6f * i; e.Cut(h.At(x, y, form(x, y)), h.At(x + 4, y, form(x + 4, y))); e.Render(&r); }
}
