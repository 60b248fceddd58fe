// near SAVED X Y R [VIEW]: triangles of a saved picture that touch the circle around a pixel, and where they lie
#include "qdVerifierCore/src/rendering/StockPicture.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <algorithm>
using namespace Verifier;
// Finds which triangles of a saved stock picture appear at or near a given pixel. It loads one
// pair of matrices from the .views file beside the picture, projects each stored triangle to
// pixels with them, keeps those that contain the pixel or pass within R of it, and prints the ones
// nearest the viewer.
int main(int n, char** a)
{
    FILE* f = fopen((std::string(a[1]) + ".views").c_str(), "rb");
    // Each view holds two 4x4 matrices. Reading on until the wanted letter leaves the last one
    // read in m, so c reads three.
    double m[32]; for (int i = 0; i <= (n > 5 ? a[5][0] - 'a' : 0); ++i) fread(m, sizeof m, 1, f);
    fclose(f);
    const double X = atof(a[2]), Y = atof(a[3]), R = atof(a[4]);
    const auto project = [&](const auto& p, double* s)
    {
        double v[4], w[4]; const double q[4] = {p.x, p.y, p.z, 1};
        // The matrices are stored by columns, and the first is applied before the second.
        for (int r = 0; r < 4; ++r) { v[r] = 0; for (int c = 0; c < 4; ++c) v[r] += m[4 * c + r] * q[c]; }
        for (int r = 0; r < 4; ++r) { w[r] = 0; for (int c = 0; c < 4; ++c) w[r] += m[16 + 4 * c + r] * v[c]; }
        // The picture is 1264 by 948 with y counted from the top, so a point at 0, 0 after the
        // division lands on 632, 474.
        s[0] = (w[0] / w[3] + 1) / 2 * 1264, s[1] = 948 - (w[1] / w[3] + 1) / 2 * 948, s[2] = w[2] / w[3];
    };
    f = fopen(a[1], "rb");
    const auto read = [f](auto& v) { if (fread(&v, sizeof v, 1, f) != 1) exit(3); };
    std::size_t count; read(count);
    struct T { double z; std::string s; }; std::vector<T> out;
    for (std::size_t i = 0; i < count; ++i)
    {
        StockPicture::Piece piece; read(piece.box), read(piece.shortestEdge); std::size_t k; read(k);
        Picture triangles(k); fread(triangles.data(), sizeof triangles[0], k, f); read(piece.space); read(k);
        // The edges aren't used, but the file position has to end at the next piece.
        fseek(f, k * sizeof(PictureEdges::Side), SEEK_CUR);
        for (auto& t : triangles)
        {
            double s[3][3]; for (int c = 0; c < 3; ++c) project(t[c].position, s[c]);
            const double area = (s[1][0] - s[0][0]) * (s[2][1] - s[0][1]) - (s[2][0] - s[0][0]) * (s[1][1] - s[0][1]);
            double best = 1e9; bool in = true;
            for (int c = 0; c < 3; ++c)
            {
                const double *p = s[c], *q = s[(c + 1) % 3]; const double dx = q[0] - p[0], dy = q[1] - p[1];
                // The 1e-12 keeps an edge of no length from dividing by zero; u is then 0.
                const double u = std::clamp(((X - p[0]) * dx + (Y - p[1]) * dy) / (dx * dx + dy * dy + 1e-12), 0., 1.);
                best = std::min(best, std::hypot(p[0] + u * dx - X, p[1] + u * dy - Y));
                in &= (dx * (Y - p[1]) - dy * (X - p[0])) * area > 0;
            }
            if (!in && best > R) continue;
            char b[900]; int l = sprintf(b, "%s %02x%02x%02x kind %d", area < 0 ? "front" : "back ", t[0].color.red, t[0].color.green, t[0].color.blue, (int)t[0].kind);
            const auto face = Cross(t[1].position - t[0].position, t[2].position - t[0].position);
            const auto unit = Normalized(face);
            l += sprintf(b + l, " area %.4f face (%.2f %.2f %.2f)", Length(face) / 2, unit.x, unit.y, unit.z);
            for (int c = 0; c < 3; ++c) l += sprintf(b + l, "\n      (%.2f %.2f) [%.3f %.3f %.3f] n(%.2f %.2f %.2f)", s[c][0], s[c][1], t[c].position.x, t[c].position.y, t[c].position.z, t[c].normal.x, t[c].normal.y, t[c].normal.z);
            out.push_back({std::min({s[0][2], s[1][2], s[2][2]}), b});
        }
    }
    std::sort(out.begin(), out.end(), [](auto& x, auto& y) { return x.z < y.z; });
    const double first = out.empty() ? 0 : out[0].z;
    // Depths are printed relative to the nearest triangle found.
    for (auto& t : out) if (t.z < first + 0.02) printf("z%+.5f %s\n", t.z - first, t.s.c_str());
}
