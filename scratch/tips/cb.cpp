/*
 * Makes one small part, a milled block if the argument starts with m and a turned bar otherwise,
 * and renders it into a renderer that drops all it gets, so the run exercises cutting and drawing
 * without output.
 */
#include "/work/desk/judgeH/frame.inc"
#include <qdVerifierUtil/src/interface/qdvAbstractRenderer.h>
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override {}
    void UpdateTriangles(std::uint32_t g, const VerifierUtil::qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override {}
    void UpdateLines(std::uint32_t g, const VerifierUtil::qdvRenderLine* a, std::size_t n) override {}
};
int main(int n, char** w)
{
    Host h; const float d = 0.2f;
    if (w[1][0] == 'm') { h.Block(d, {16, 16, 6}); h.Use(Bull(3, 0.2), 1); h.Around(Rect(4, 4, 12, 11), 1.5f, 4); h.Use(Cone(0.1, 45, 4), 2); h.Path({{2, 2, 5.6f}, {14, 3, 5.6f}, {13, 14, 5.6f}, {2, 2, 5.6f}}); }
    else { const float R = 0.3f; h.Bar(d, 8, 10); h.Use(Diamond(R), 1); h.Turn({{5 + R, 16}, {5 + R, 5 + R}, {12, 5 + R}}); }
    h.Go(); h.e->OnSimulationEnded(); Renderer r; h.e->Render(&r);
}
