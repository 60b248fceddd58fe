/*
 * Feeds random strokes to PictureEdges::Choose, one case per number in a range, to find those that
 * crash or take too long. The number seeds the generator and so rebuilds its case. Without a third
 * argument the cases run in this process, which a crash or the alarm ends; with one, each runs in
 * a child, and the first that fails is printed.
 */
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <cstdio>
#include <cstdlib>
#include <random>
#include <unistd.h>
#include <sys/wait.h>
using namespace Verifier;
int main(int c, char** v)
{
    long first = atol(v[1]), count = atol(v[2]);
    for (long n = first; n < first + count; ++n)
    {
        static long now; now = n; alarm(2);
        if (n % 100000 == 0) fprintf(stderr, "%ld\n", n);
        std::mt19937 r(n);
        auto u = [&] { return r() / 4294967296.0f; };
        const float scale = r() % 2 ? 0.3f : 0.1f; const int places = 3 + r() % 8, strokes = 3 + r() % 24;
        PictureEdges::Strokes s;
        std::vector<PictureEdges::Point> p;
        // Only 4 by 4 by 2 different places, so strokes often share ends or coincide.
        for (int i = 0; i < places; ++i) p.push_back({float(r() % 4), float(r() % 4), float(r() % 2)});
        for (int i = 0; i < strokes; ++i)
        {
            auto a = p[r() % places], b = p[r() % places];
            if (Length(a - b) == 0) continue;
            float sharp = (r() % 3) ? 0.1f + 0.1f * u() : 0.2f + 0.05f * (r() % 8);
            PictureEdges::Stroke st{}; st.edge = {a, b}; st.length = Length(a - b) * scale; st.sharpness = sharp; st.isHollow = r() % 2;
            s.push_back(st);
        }
        if (s.empty()) continue;
        if (r() % 4 == 0) for (auto& st : s) { st.colors[0].red = r() % 3; st.colors[1].red = r() % 3; st.faces = {PictureEdges::Point{0,0,1}, PictureEdges::Point{0,0,1}}; }
        // Cases with more strokes than the third argument are skipped, which helps to find a small
        // one. The child sets its own alarm, as fork doesn't pass one on, and leaves by _exit so
        // that buffered output isn't written twice.
        if (c > 3) { if (s.size() > atoi(v[3])) continue; int pid = fork(); if (!pid) { alarm(1); PictureEdges().Choose(s, 0, s.size(), {{-1, -1, -1}, {5, 5, 3}}); _exit(0); } int st; waitpid(pid, &st, 0); if (st) { printf("%ld %zu strokes status %d\n", n, s.size(), st); for (auto& q : s) printf("  {{{{{%g, %g, %g}, {%g, %g, %g}}}}, %g, %g%s},\n", q.edge[0].x, q.edge[0].y, q.edge[0].z, q.edge[1].x, q.edge[1].y, q.edge[1].z, q.length, q.sharpness, q.isHollow ? ", true" : ""); fflush(stdout); return 0; } continue; }
        const auto k = s.size();
        PictureEdges().Choose(s, 0, k, r() % 2 ? geom::TAlignedBox3<float>{{-1, -1, -1}, {5, 5, 3}} : geom::TAlignedBox3<float>{{0, 0, 0}, {2, 2, 3}});
    }
}
