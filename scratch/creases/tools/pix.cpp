// pix RECORDING CX,CY,CZ,EXTENT PX PY R: recorded strokes near a pixel of the first view
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier;
int main(int n, char** a)
{
    // The angles ti and tu keep their defaults of -50 and 30 when the view argument holds only
    // four numbers, because sscanf leaves the rest untouched.
    double cx, cy, cz, e, ti = -50, tu = 30; sscanf(a[2], "%lf,%lf,%lf,%lf,%lf,%lf", &cx, &cy, &cz, &e, &ti, &tu);
    // k is the model length of one pixel. An extent of 94.8 makes it 0.1, so a point 1 unit to the
    // side on the screen lands 10 pixels from the centre at (632, 474).
    const double px = atof(a[3]), py = atof(a[4]), r = atof(a[5]), k = e / 948, al = tu * M_PI / 180, b = ti * M_PI / 180, c = cos(-al), s = sin(-al), y = cos(-b), z = sin(-b);
    const auto at = [&](PictureEdges::Point p) { const double X = p.x - cx, Y = p.y - cy, Z = p.z - cz; return std::pair(632 + (X * c + Y * s) / k, 474 - (-X * s * y + Y * c * y + Z * z) / k); };
    FILE* f = fopen(a[1], "rb"); std::uint64_t sizes[3]; int rec = 0;
    while (fread(sizes, sizeof sizes, 1, f) == 1)
    {
        geom::TAlignedBox3<float> sight; PictureEdges ed; PictureEdges::Strokes st(sizes[0]);
        if (!fread((void*)&sight, sizeof sight, 1, f) || !fread((void*)&ed, sizeof ed, 1, f) || fread((void*)st.data(), sizeof st[0], sizes[0], f) != sizes[0]) break;
        ++rec; size_t i = 0;
        // i is raised before the loop can skip a stroke, so i - 1 below is the index in the
        // record. Strokes outside the call's own range appear only if another argument follows R.
        for (auto& t : st) { const bool own = i >= sizes[1] && i < sizes[1] + sizes[2]; ++i; if (!own && n < 7) continue;
            // q is the place on the stroke nearest to the pixel, clamped to its ends. A stroke
            // seen as a point has l = 0 and takes q = 0 instead of dividing by zero.
            auto [x0, y0] = at(t.edge[0]); auto [x1, y1] = at(t.edge[1]); const double dx = x1 - x0, dy = y1 - y0, l = dx * dx + dy * dy, q = l > 0 ? std::clamp(((px - x0) * dx + (py - y0) * dy) / l, 0., 1.) : 0;
            if (std::hypot(px - x0 - q * dx, py - y0 - q * dy) > r) continue;
            const double cs = Dot(t.faces[0], t.faces[1]) / std::max(1e-9f, Length(t.faces[0]) * Length(t.faces[1]));
            printf("%d/%zu: (%.0f,%.0f)-(%.0f,%.0f) %.3f %.3f %.3f  %.3f %.3f %.3f len %.3f sharp %.3f ang %.1f hollow %d colors %d %s\n", rec, i - 1, x0, y0, x1, y1, t.edge[0].x, t.edge[0].y, t.edge[0].z, t.edge[1].x, t.edge[1].y, t.edge[1].z, t.length, t.sharpness, acos(std::clamp(cs, -1., 1.)) * 180 / M_PI, t.isHollow, !(t.colors[0] == t.colors[1]), own ? "" : "other"); }
    }
}
