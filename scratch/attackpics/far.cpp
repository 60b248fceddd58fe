// far NAILS: drawing blocks with bevels, turned faces and threads far from the spindle's axis
#define main judge_main
#include "../judgeVb/frame.inc"
#undef main
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <ctime>
// Times one drawing of a block 20 wide whose middle lies 0 to 1000 from the axis, with bevels,
// turned faces, a thread, or both of the last two. R only counts the triangles it is sent.
struct R : VerifierUtil::qdvAbstractRenderer { void DeleteGroup(std::uint32_t) override {} void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t += n; } void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {} std::size_t t = 0; };
int main(int n, char** a)
{
    const float nails = atof(a[1]);
    for (float off : {0.f, 20.f, 100.f, 1000.f})
        for (int k = 0; k < 4; ++k)
        {
            Host h; auto& e = *h.e; h.Block(nails, {off + 10, 10, 12}, {off - 10, -10, 0});
            if (k == 0) { h.Use(Cone(0.5, 45, 8), 1); for (int i = 0; i < 5; ++i) h.Cut({off - 15, 4.f * i - 8, 11}, {off + 15, 4.f * i - 7, 11}); }
            // The first stretch is a 45 degree bevel that meets the top, z 12, at radius off + 8
            // and the block's far side, off + 10, at z 10.
            if (k == 1 || k == 2) { const float r = off + 8; h.Use(Diamond(0.4), 1), h.Turn({{r - 2, 14}, {r + 3, 9}, {r + 3, -5}}); }
            if (k == 2 || k == 3) { const float r = off + 6.5f; h.Use(Vee(1.2, 0.09), 2), h.Thread(r, 16, 3, 1.5f); }
            // clock counts processor time, and h.Go() stands before it is read, so only Render is
            // timed.
            h.Go(); R r; const double s = clock(); e.Render(&r); std::printf("off %5g %s %7.0f ms  %zu triangles\n", off, k == 0 ? "bevels " : k == 1 ? "turned " : k == 2 ? "both   " : "thread ", (clock() - s) / CLOCKS_PER_SEC * 1000, r.t); std::fflush(stdout);
        }
}
