// near SAVED PX PY R: triangles whose projection comes within R pixels of a pixel (first view), with corner heights and normals
#include "qdVerifierCore/src/rendering/StockPicture.h"
#include <cstdio>
#include <cstdlib>
#include <string>
using namespace Verifier;
int main(int n, char** a)
{
    double px = atof(a[2]), py = atof(a[3]), r = atof(a[4]);
    // Two 4 by 4 matrices of doubles, stored column by column; project applies the first and then
    // the second.
    double m[32]; FILE* g = fopen((std::string(a[1]) + ".views").c_str(), "rb"); fread(m, sizeof m, 1, g); fclose(g);
    const auto project = [&](const cadcam::qdTPoint3d<float>& p) { double e[4] = {}, c[4] = {}; double v[4] = {p.x, p.y, p.z, 1};
        for (int i = 0; i < 4; ++i) for (int k = 0; k < 4; ++k) e[i] += m[4 * k + i] * v[k];
        for (int i = 0; i < 4; ++i) for (int k = 0; k < 4; ++k) c[i] += m[16 + 4 * k + i] * e[k];
        // Maps -1 to 1 onto 0 to 1264 across and 948 to 0 down, so y grows downwards as in a
        // picture.
        return std::array<double, 3>{(c[0] / c[3] + 1) * 632, 948 - (c[1] / c[3] + 1) * 474, c[2] / c[3]}; };
    FILE* f = fopen(a[1], "rb"); const auto read = [f](auto& v) { if (fread(&v, sizeof v, 1, f) != 1) exit(3); };
    bool s; read(s); std::size_t count; read(count);
    for (std::size_t i = 0; i < count; ++i)
    {
        geom::TAlignedBox3<float> box; read(box); std::size_t k; read(k); Picture t(k); if (k) fread(t.data(), sizeof t[0], k, f);
        // The edges aren't looked at, but must be read to reach the next box.
        read(k); StockPicture::Edges e(k); if (k) fread(e.data(), sizeof e[0], k, f);
        for (auto& q : t)
        {
            std::array<double, 3> p[3]; double x0 = 1e9, x1 = -1e9, y0 = 1e9, y1 = -1e9;
            for (int c = 0; c < 3; ++c) p[c] = project(q[c].position), x0 = std::min(x0, p[c][0]), x1 = std::max(x1, p[c][0]), y0 = std::min(y0, p[c][1]), y1 = std::max(y1, p[c][1]);
            // Compares bounding rectangles: at PX 100 and R 5, a triangle spanning 90 to 96 stays,
            // even if its own area misses the place.
            if (x1 < px - r || x0 > px + r || y1 < py - r || y0 > py + r) continue;
            // Twice the signed area. As y points down, it is negated in print: corners (0,0),
            // (1,0), (0,-1) turn counterclockwise on screen and give 0.5.
            double area = (p[1][0]-p[0][0])*(p[2][1]-p[0][1])-(p[1][1]-p[0][1])*(p[2][0]-p[0][0]);
            printf("area %.3f z %.5f |", -area / 2, p[0][2]);
            for (int c = 0; c < 3; ++c) printf(" (%.3f %.3f %.3f n %.2f %.2f %.2f s %.2f %.2f)", q[c].position.x, q[c].position.y, q[c].position.z, q[c].normal.x, q[c].normal.y, q[c].normal.z, p[c][0], p[c][1]);
            puts("");
        }
    }
}
