/*
 * Times the choice of strokes for 40,000 short edges in two cases: faces that differ only in
 * colour, and faces of one colour that meet at a sharp angle.
 */
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <ctime>
#include <cstdio>
using namespace Verifier; using P = PictureEdges::Point;
int main(int, char** a)
{
    PictureEdges edges; const P up{0, 0, 1}, steep{0, 1, 0};
    for (int kind = 0; kind < 2; ++kind) // strips of a nail; sharp edges only
    {
        std::vector<PictureEdges::Stroke> s;
        for (int j = 0; j < 200; ++j) for (int i = 0; i < 200; ++i)
        { const float x = i * 0.15f, y = j * 0.15f; const PictureEdges::Edge e{{{x, y, 5}, {x + 0.15f, y, 5}}};
          const P n = kind ? steep : up; const qdvColorData c{0, 0, static_cast<std::uint8_t>(kind ? 0 : 255), 255}, d{0, 0, 0, 255};
          edges.Add({{e, {up, up}, c, j % 2 == 0}, {e, {n, n}, d, j % 2 != 0}}, s); }
        // Scales the lengths by a shortest length of 0.9.
        for (auto& t : s) t.length /= 0.9f;
        // The fastest of 30 runs is reported, in CPU time of this thread, to keep disturbances
        // out. The box covers the whole 30 by 30 field.
        double best = 1e9; for (int k = 0; k < 30; ++k) { timespec t0, t1; clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t0); auto c = edges.Choose(s, 0, s.size(), {{0, 0, 0}, {40, 40, 9}}); clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t1); best = std::min(best, (t1.tv_sec - t0.tv_sec) * 1e3 + (t1.tv_nsec - t0.tv_nsec) / 1e6); if (k == 29) std::printf("%s: %zu strokes, %zu drawn, %.2f ms\n", kind ? "sharp" : "strips", s.size(), c.strokes.size(), best); }
    }
}
