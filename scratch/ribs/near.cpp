/*
 * Prints the strokes of a dump whose middles lie strictly within an x and y range, one a line, in
 * order of y.
 */
#include CHOOSE
#include <cstdio>
using namespace Verifier;
// After 32 doubles and six ints come 7 bytes for each of v[2] * v[3], which are skipped; v[5]
// counts the pieces.
int main(int n, char** w) { FILE* f = std::fopen(w[1], "rb"); float x0 = atof(w[2]), x1 = atof(w[3]), y0 = atof(w[4]), y1 = atof(w[5]); double m[32]; int v[6]; std::size_t r = std::fread(m, 8, 32, f) + std::fread(v, 4, 6, f); std::fseek(f, 7L * v[2] * v[3], SEEK_CUR);
 std::vector<PictureEdges::Stroke> all;
 // Both boxes go into b just to move past them.
 for (int q = 0; q < v[5]; ++q) { geom::TAlignedBox3<float> b; float s; int k; r = std::fread(&b, sizeof b, 1, f) + std::fread(&b, sizeof b, 1, f) + std::fread(&s, 4, 1, f) + std::fread(&k, 4, 1, f);
  PictureEdges::Strokes st(k); r = std::fread(st.data(), sizeof(PictureEdges::Stroke), k, f);
  for (auto& t : st) { auto c = (t.edge[0] + t.edge[1]) / 2; if (c.x > x0 && c.x < x1 && c.y > y0 && c.y < y1) all.push_back(t); } }
 // The sum of both y orders strokes as their middle would.
 std::ranges::sort(all, {}, [](auto& t) { return t.edge[0].y + t.edge[1].y; });
 for (auto& t : all) std::printf("%.3f,%.3f,%.3f  %.3f,%.3f,%.3f  len %.3f sharp %.3f  n %.2f,%.2f,%.2f  %.2f,%.2f,%.2f\n", t.edge[0].x, t.edge[0].y, t.edge[0].z, t.edge[1].x, t.edge[1].y, t.edge[1].z, t.length, t.sharpness, t.faces[0].x, t.faces[0].y, t.faces[0].z, t.faces[1].x, t.faces[1].y, t.faces[1].z); }
