// speed NAILS : processor time to draw turned bars anew, with and without threads
#define main judge_main
#include "../judgeVb/frame.inc"
#undef main
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <ctime>
// Measures the processor time of a full drawing for five turned bars and a milled block. R counts
// triangles.
struct R : VerifierUtil::qdvAbstractRenderer { void DeleteGroup(std::uint32_t) override {} void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t += n; } void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {} std::size_t t = 0; };
int main(int n, char** a)
{
    const char* names[]{"thread", "thread with bevel", "fine thread on a long bar", "bevels", "milled block", "rod of cones"};
    // A second argument from 0 to 5 picks one case, which is drawn once. Otherwise all six run,
    // three times each.
    for (int k = n > 2 ? atoi(a[2]) : 0; k < (n > 2 ? atoi(a[2]) + 1 : 6); ++k)
    {
        Host h; auto& e = *h.e; const float nails = atof(a[1]);
        if (k == 4) { h.Block(nails, {60, 60, 20}); h.Use(Cone(0.5, 45, 8), 1); for (int i = 0; i < 12; ++i) h.Cut({-5, 5.f * i, 18}, {65, 5.f * i + 3, 18}); h.Use(End(6), 2); for (int i = 0; i < 5; ++i) h.Circle(6 + 11.f * i, 30, 4, 12); }
        else
        {
            h.Bar(nails, 10, 40);
            // The 45 degree bevel cuts 1.2 off the edge of the bar: it meets the end, z 40, at
            // radius 8.8 and the side, radius 10, at z 38.8.
            if (k == 1 || k == 3 || k == 2) h.Use(Diamond(0.4), 1), h.Turn({{7.4f, 41.4f}, {12, 36.8f}});
            if (k < 2) h.Use(Vee(1.2, 0.09), 2), h.Thread(9.08f, 44, 5, 1.5f);
            if (k == 2) h.Use(Vee(0.9, 0.06), 2), h.Thread(9.4f, 44, 3, 1);
            if (k == 5) h.Use(Diamond(0.1), 1), h.Turn({{0.001f, 40}, {5, 30}, {5, 25}, {8, 24}, {9, 10}, {11, 10}});
        }
        h.Go(); double best = 1e9; R r;
        // ForceRedraw and an empty q make each round a whole drawing, and the best time is the one
        // least disturbed by other work.
        for (int i = 0; i < (n > 2 ? 1 : 3); ++i) { e.ForceRedraw(); R q; const double s = clock(); e.Render(&q); best = std::min(best, (clock() - s) / CLOCKS_PER_SEC); r.t = q.t; }
        std::printf("%-28s %7.0f ms  %zu triangles\n", names[k], best * 1000, r.t);
    }
}
