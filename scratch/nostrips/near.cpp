/*
 * Prints the strokes near a given point from a file of recorded picture edges. Each record has
 * three counts, a box, the bytes of a PictureEdges and its strokes, so the reader must share the
 * writer's memory layout. Reading ends at the first incomplete record.
 */
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier;
int main(int n, char** a)
{
    const PictureEdges::Point c(atof(a[2]), atof(a[3]), atof(a[4])); const float r = atof(a[5]);
    FILE* f = fopen(a[1], "rb"); std::uint64_t sizes[3]; int rec = 0;
    while (fread(sizes, sizeof sizes, 1, f) == 1)
    {
        geom::TAlignedBox3<float> sight; PictureEdges e; PictureEdges::Strokes s(sizes[0]);
        if (!fread((void*)&sight, sizeof sight, 1, f) || !fread((void*)&e, sizeof e, 1, f) || fread((void*)s.data(), sizeof s[0], sizes[0], f) != sizes[0]) break;
        ++rec; int i = 0;
        // The first count is of all strokes; the other two give the start and length of the range
        // that may be printed. Nearness is measured from the stroke's midpoint.
        for (auto& t : s) { const int own = i >= sizes[1] && i < sizes[1] + sizes[2]; ++i; if (Length((t.edge[0] + t.edge[1]) / 2 - c) < r && own) printf("%d: %.4f %.4f %.4f  %.4f %.4f %.4f len %.3f sharp %.3f hollow %d colors %d\n", rec, t.edge[0].x, t.edge[0].y, t.edge[0].z, t.edge[1].x, t.edge[1].y, t.edge[1].z, t.length, t.sharpness, t.isHollow, !(t.colors[0] == t.colors[1])); }
    }
}
